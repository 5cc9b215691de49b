/*
 * Plays back a GIF by composing its frames on one canvas. load() scans the whole file without
 * decoding pixels, to check sizes and collect the end times. frame() then decodes forwards from
 * the frame last shown, and starts again for an earlier one.
 */
#include "graphics/bitmaps/gif_frames.h"

#include <algorithm>

using std::chrono::milliseconds;

namespace {

bool hasTooManyPixels(wxSize size) {
    // Multiplies in 64 bits, since two 16-bit sides can exceed the range of an int.
    return int64_t(size.x) * size.y > GifFrames::mostPixels;
}

/// Draws those pixels of the frame that lie on the canvas and aren't transparent.
void layFrameOver(wxImage& canvas, const wxImage& frame, wxPoint position) {
    // Pixels are read from the frame's left and top edges, so the position must not be negative.
    // GIF files store it unsigned.
    const wxRect area = wxRect(position, frame.GetSize()).Intersect(wxRect(canvas.GetSize()));
    for (int row = 0; row < area.height; ++row) {
        const size_t first = size_t(row) * frame.GetWidth();
        const unsigned char* const from = frame.GetData() + 3 * first;
        unsigned char* const to = canvas.GetData() + 3 * (size_t(area.y + row) * canvas.GetWidth() + area.x);
        if (!frame.HasAlpha()) {
            std::copy_n(from, 3 * area.width, to);
            continue;
        }
        const unsigned char* const alphas = frame.GetAlpha() + first;
        for (int column = 0; column < area.width; ++column)
            if (alphas[column] != 0) std::copy_n(from + 3 * column, 3, to + 3 * column);
    }
}

} // namespace

bool GifFrames::load(std::string fileBytes) {
    reset();
    GifReader scan(fileBytes);
    wxSize whole = scan.screenSize();
    std::vector<milliseconds> times;
    while (const std::optional<GifReader::Frame> next = scan.nextFrame()) {
        if (hasTooManyPixels(next->area.GetSize())) return false;
        // Without a screen size, the first frame determines it: a frame of 100 x 50 at (10, 5)
        // gives 110 x 55.
        if (whole.x == 0 || whole.y == 0) whole = {next->area.GetRight() + 1, next->area.GetBottom() + 1};
        // Delays of 100 and 50 ms become the end times 100 and 150.
        times.push_back((times.empty() ? milliseconds() : times.back()) + milliseconds(next->delayMs));
        scan.skipPixels();
    }
    if (scan.hasFailed() || hasTooManyPixels(whole)) return false;
    // Nothing is stored until the scan has succeeded, so a failed load leaves the object empty.
    file = std::move(fileBytes);
    screen = whole;
    ends = std::move(times);
    return true;
}

void GifFrames::reset() {
    reader.reset();
    file = {};
    screen = {};
    ends.clear();
    canvas = covered = wxImage();
}

int GifFrames::frameAt(milliseconds time) const {
    // A total duration of 0 would make the remainder below divide by zero.
    if (ends.empty() || ends.back().count() == 0) return 0;
    // With the end times 100 and 150, time 100 belongs to frame 1, and time 160 wraps to 10 and
    // gives frame 0.
    return static_cast<int>(std::ranges::upper_bound(ends, time % ends.back()) - ends.begin());
}

wxImage GifFrames::frame(int index) {
    if (index < 0 || index >= frameCount()) return {};
    if (!reader || index < shownIndex) restart();
    while (shownIndex < index)
        if (!decodeNext()) return {};
    return canvas;
}

void GifFrames::restart() {
    reader = std::make_unique<GifReader>(file);
    shownIndex = -1;
    shown = {};
    canvas = screen.x > 0 && screen.y > 0 ? wxImage(screen) : wxImage();
}

bool GifFrames::decodeNext() {
    const std::optional<GifReader::Frame> next = reader->nextFrame();
    const wxImage pixels = next ? reader->readPixels() : wxImage();
    if (!pixels.IsOk() || !canvas.IsOk()) return false;
    canvas.UnShare(); // images that were returned before must not change
    // Needs the previous frame in `shown`, so it runs before that is replaced.
    dispose();
    shown = *next;
    ++shownIndex;
    const wxRect area = shown.area.Intersect(wxRect(screen));
    // The pixels must be saved before the new frame covers them.
    if (shown.disposal == GifReader::Disposal::Restore && !area.IsEmpty()) covered = canvas.GetSubImage(area);
    layFrameOver(canvas, pixels, shown.area.GetPosition());
    return true;
}

void GifFrames::dispose() {
    const wxRect area = shown.area.Intersect(wxRect(screen));
    if (area.IsEmpty()) return;
    if (shown.disposal == GifReader::Disposal::Restore) layFrameOver(canvas, covered, area.GetPosition());
    if (shown.disposal == GifReader::Disposal::Clear) canvas.SetRGB(area, 0, 0, 0);
}
