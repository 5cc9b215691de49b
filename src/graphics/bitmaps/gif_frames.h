#pragma once

#include <chrono>
#include <memory>
#include <string>
#include <vector>

#include "graphics/bitmaps/gif_reader.h"

/// An animated GIF file in memory, which hands out its frames as they are seen: each over what its
/// predecessors have left. Playing forwards decodes one frame at a time; a step back begins at the first.
/// It serves any one thread at a time.
class GifFrames {
  public:
    /// Of the whole picture, and of each frame. A few bytes can claim gigabytes.
    static constexpr int64_t mostPixels = 4096 * 4096;

    GifFrames() = default;
    GifFrames(const GifFrames&) = delete;
    GifFrames& operator=(const GifFrames&) = delete;

    /// Replaces the file, and decodes no pixels yet. False for one that is no GIF, is cut off or is too
    /// large; it holds none then.
    bool load(std::string fileBytes);
    void reset();
    bool isLoaded() const { return !file.empty(); }
    const std::string& bytes() const { return file; }

    wxSize size() const { return screen; }
    int frameCount() const { return static_cast<int>(ends.size()); }
    /// When each frame gives way to the next one, from the start of the animation.
    const std::vector<std::chrono::milliseconds>& endTimes() const { return ends; }
    /// The frame at a time of an animation that loops. 0 for one that takes no time.
    int frameAt(std::chrono::milliseconds time) const;

    /// Without alpha: what is transparent is black. Invalid past the end, and from a damaged frame on.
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
    wxImage covered; ///< what the shown frame hides, if that is to come back
};
