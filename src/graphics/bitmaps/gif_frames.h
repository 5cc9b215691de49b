#pragma once

#include <chrono>
#include <memory>
#include <string>
#include <vector>

#include "graphics/bitmaps/gif_reader.h"

/// An animated GIF file in memory, which returns each frame as the viewer sees it. A step back is slow, since
/// it decodes from the first frame again. Only one thread at a time may use an object.
class GifFrames {
  public:
    /// The most pixels that a picture may have, since a small file can claim gigabytes.
    static constexpr int64_t mostPixels = 4096 * 4096;

    GifFrames() = default;
    GifFrames(const GifFrames&) = delete;
    GifFrames& operator=(const GifFrames&) = delete;

    /// Replaces the file. Returns false, and holds no file, if the bytes are no valid GIF or claim too many
    /// pixels.
    bool load(std::string fileBytes);
    void reset();
    bool isLoaded() const { return !file.empty(); }
    const std::string& bytes() const { return file; }

    wxSize size() const { return screen; }
    int frameCount() const { return static_cast<int>(ends.size()); }
    /// When each frame ends, counted from the start of the animation.
    const std::vector<std::chrono::milliseconds>& endTimes() const { return ends; }
    /// Returns the index of the frame at a time. The animation loops.
    int frameAt(std::chrono::milliseconds time) const;

    /// Returns a frame, with black instead of transparent pixels. The image is invalid if the frame can't be
    /// decoded.
    wxImage frame(int index);

  private:
    void restart();
    bool decodeNext();
    void dispose();

    std::string file;
    wxSize screen;
    std::vector<std::chrono::milliseconds> ends;

    std::unique_ptr<GifReader> reader;
    int shownIndex = -1;
    GifReader::Frame shown;
    wxImage canvas;
    wxImage covered; ///< the pixels under the shown frame, if they are to be restored
};
