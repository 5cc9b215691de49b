/*
 * Checks the reading of animated GIFs against ImageMagick, which makes the files and also puts
 * their frames together for comparison. The tests cover the composed pixels, the timing, damaged
 * files, and the cost of small frames in a huge picture. Frames are asked for in mixed order,
 * since frame() has to give the right picture whichever was asked for before.
 */
#include "graphics/bitmaps/gif_frames.h"

#include <ctime>

#include "graphics/image_magick.h"
#include "support/damaged_input.h"

using namespace std::chrono_literals;

namespace {

class GifFiles : public ImageMagickTest {
  protected:
    /// Makes an animation with four frames of different sizes and palettes. One has transparent pixels, and
    /// one reaches past the edge.
    std::string animation(const std::string& options) {
        return convert(
            "-dispose " + options +
                " -delay 10 \\( rose: -resize 40x26! -repage 48x32+2+2 \\) "
                "-delay 20 \\( -size 20x20 xc:none +antialias -fill blue -draw 'circle 9,9 9,1' "
                "-repage 48x32+10+5 \\) -delay 5 \\( -size 12x30 gradient:red-yellow -repage 48x32+40+9 \\) "
                "-delay 0 \\( -size 3x3 xc:lime -repage 48x32+0+0 \\)",
            "made.gif");
    }
    static std::string pixelsOf(const wxImage& image) {
        return {reinterpret_cast<const char*>(image.GetData()),
                3 * size_t(image.GetWidth()) * image.GetHeight()};
    }

    GifFrames gif;
};

} // namespace

TEST_F(GifFiles, HaveTheFramesThatImageMagickPutsTogether) {
    // Each text follows "-dispose" on the command line, so the last one can add interlacing as
    // well.
    for (const char* options : {"None", "Background", "Previous", "Undefined -interlace GIF"}) {
        ASSERT_TRUE(gif.load(animation(options))) << options;
        // Reads the file that animation() has just written. Appending stacks the frames, so the
        // raw bytes are those of frames 0 to 3 in turn.
        const std::string expected =
            convert("made.gif -background black -coalesce -alpha remove -append -depth 8", "rgb:frames");
        ASSERT_EQ(gif.frameCount(), 4);
        std::vector<wxImage> kept(4);
        // Goes backwards, repeats a frame and ends at the first. The images are kept to see that
        // drawing later ones does not alter them.
        for (const int index : {2, 1, 3, 3, 0}) kept[index] = gif.frame(index);
        std::string frames;
        for (const wxImage& frame : kept) frames += pixelsOf(frame);
        EXPECT_TRUE(frames == expected) << options;
        EXPECT_FALSE(gif.frame(4).IsOk());
    }
}

TEST_F(GifFiles, ShowEachFrameForItsDelay) {
    gif.load(animation("None"));
    // GIF delays are hundredths of a second: 10, 20, 5 and 0 add up to 100, 300, 350 and 350 ms.
    EXPECT_EQ(gif.endTimes(), (std::vector{100ms, 300ms, 350ms, 350ms}));
    // An end time already belongs to the next frame. The fourth frame has no duration and is
    // skipped, and at 350 ms the animation starts over.
    for (const auto& [time, frame] : {std::pair{99ms, 0}, {100ms, 1}, {299ms, 1}, {349ms, 2}, {350ms, 0}})
        EXPECT_EQ(gif.frameAt(time), frame);
    // With a total length of zero there is nothing to take a remainder by.
    gif.load(convert("-delay 0 xc:red xc:blue", "hasty.gif"));
    EXPECT_EQ(gif.frameAt(77ms), 0);
}

TEST_F(GifFiles, AreRefusedWhenCutOffOrHuge) {
    const std::string sound = animation("None");
    // The last byte just marks the end of the file, so its loss is tolerated.
    EXPECT_TRUE(gif.load(sound.substr(0, sound.size() - 1)));
    EXPECT_FALSE(gif.load(sound.substr(0, sound.size() / 2)));
    EXPECT_FALSE(gif.isLoaded() || gif.frame(0).IsOk() || gif.load({}));
    // Bytes 6 to 9 hold the width and height of the whole picture, here made 65535 each. Below,
    // the same is done to the first frame, whose size follows its position (2, 2).
    EXPECT_FALSE(gif.load(std::string(sound).replace(6, 4, "\xFF\xFF\xFF\xFF")));
    const size_t firstFrame = sound.find(std::string(",\2\0\2\0", 5));
    EXPECT_FALSE(gif.load(std::string(sound).replace(firstFrame + 5, 4, "\xFF\xFF\xFF\xFF")));
}

TEST_F(GifFiles, TakeTimeForTheirFramesAndNotForThePictureAround) {
    using namespace std::string_literals;
    // A picture of 4096 x 4096 pixels. Each frame has one white pixel, and restores the picture under it.
    std::string bytes = "GIF89a\0\x10\0\x10\x80\0\0\xFF\xFF\xFF\0\0\0"s;
    for (int count = 0; count < 400; ++count) bytes += "!\xF9\4\x0C\1\0\0\0,\0\0\0\0\1\0\1\0\0\2\2\x44\1\0"s;
    ASSERT_TRUE(gif.load(bytes));
    // Processor time does not depend on how busy the machine is. One copy of the picture takes
    // 4096 * 4096 * 3 bytes, or 48 MiB, so copying it for each of 400 frames would take far too
    // long.
    const std::clock_t before = std::clock();
    EXPECT_EQ(gif.frame(399).GetRed(0, 0), 255);
    EXPECT_LT(std::clock() - before, CLOCKS_PER_SEC);
}

TEST_F(GifFiles, KeepTheFramesBeforeADamagedOne) {
    std::string bytes = animation("None");
    // The frame claims more rows than it has pixels for.
    bytes[bytes.find(std::string(",\x28\0\x09\0", 5)) + 7] = 99;
    ASSERT_TRUE(gif.load(bytes));
    // The frame at index 2 is damaged, so the one after it fails too. Asking for 3 first shows
    // that a failure does not spoil the good frames before it.
    for (const int index : {3, 2, 1, 2, 0}) EXPECT_EQ(gif.frame(index).IsOk(), index < 2) << index;

    EXPECT_TRUE(survivesDamage(animation("Previous"), [this](const std::string& damaged) {
        gif.load(damaged);
        gif.frame(gif.frameCount() - 1);
    }));
}
