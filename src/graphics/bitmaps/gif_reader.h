#pragma once

#include <optional>
#include <string_view>

#include <wx/image.h>

struct GifFileType;

/// Reads the frames of a GIF file one after the other, as they are stored. The toolkit's own reader isn't
/// used: it writes past its buffers when a file is damaged.
class GifReader {
  public:
    /// What happens to a frame's area before the next frame is drawn. `Restore` brings back the pixels from
    /// before the frame.
    enum class Disposal { Keep, Clear, Restore };
    struct Frame {
        wxRect area;
        int delayMs = 0;
        Disposal disposal = Disposal::Keep;
    };

    /// The bytes must outlive the reader.
    explicit GifReader(std::string_view bytes);
    GifReader(const GifReader&) = delete;
    GifReader& operator=(const GifReader&) = delete;
    ~GifReader();

    /// True if the file is no GIF, or a damaged part was read.
    bool hasFailed() const { return failed; }
    wxSize screenSize() const;

    /// Returns the next frame, or nothing at the end of the file. After each frame, call either `readPixels`
    /// or `skipPixels`.
    std::optional<Frame> nextFrame();
    /// Returns the frame's pixels, with an alpha channel if the frame has a transparent colour. The image is
    /// invalid if the pixels are damaged.
    wxImage readPixels();
    void skipPixels();

  private:
    bool succeeds(int result);

    std::string_view rest;
    GifFileType* const gif;
    bool failed;
    int transparentIndex = -1;
};
