/*
 * Encodes an animation of 20 frames in memory, then times loading it and getting each frame, with
 * GifFrames and with wxGIFDecoder. Both get the same bytes, made before the loop, and start each
 * iteration with a new decoder, so that parsing counts each time.
 */
#include "graphics/bitmaps/gif_frames.h"

#include <benchmark/benchmark.h>
#include <wx/anidecod.h>
#include <wx/gifdecod.h>
#include <wx/imaggif.h>
#include <wx/mstream.h>
#include <wx/palette.h>

// Compares reading all frames of an animation with the toolkit's decoder, which doesn't combine the frames.

namespace {

std::string stripedAnimation() {
    wxImageArray frames;
    for (int frame = 0; frame < 20; ++frame) {
        wxImage image(400, 240);
        for (int y = 0; y < 240; ++y)
            for (int x = 0; x < 400; ++x) image.SetRGB(x, y, (x * x / 64 + y + 8 * frame) % 256, 0, 0);
        unsigned char reds[256];
        const unsigned char none[256] = {};
        for (int index = 0; index < 256; ++index) reds[index] = index;
        // GIF stores palette indices, and the toolkit's handler expects frames that already have a
        // palette.
        image.SetPalette(wxPalette(256, reds, none, none));
        frames.Add(image);
    }
    wxMemoryOutputStream stream;
    wxGIFHandler().SaveAnimation(frames, &stream);
    // CopyTo fills existing memory, so the string must have its full size first.
    std::string bytes(stream.GetSize(), '\0');
    stream.CopyTo(bytes.data(), bytes.size());
    return bytes;
}

void playGif(benchmark::State& state) {
    const std::string bytes = stripedAnimation();
    for (auto _ : state) {
        GifFrames gif;
        if (!gif.load(bytes)) state.SkipWithError("No GIF");
        for (int index = 0; index < gif.frameCount(); ++index) benchmark::DoNotOptimize(gif.frame(index));
    }
}

void playGifByToolkit(benchmark::State& state) {
    const std::string bytes = stripedAnimation();
    for (auto _ : state) {
        wxMemoryInputStream stream(bytes.data(), bytes.size());
        wxGIFDecoder gif;
        if (!gif.Load(stream)) state.SkipWithError("No GIF");
        wxImage frame;
        for (unsigned index = 0; index < gif.GetFrameCount(); ++index) gif.ConvertToImage(index, &frame);
    }
}

BENCHMARK(playGif)->Unit(benchmark::kMillisecond);
BENCHMARK(playGifByToolkit)->Unit(benchmark::kMillisecond);

} // namespace
