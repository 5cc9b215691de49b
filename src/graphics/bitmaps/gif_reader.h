#pragma once

#include <optional>
#include <string_view>

#include <wx/image.h>

struct GifFileType;

/// Reads the frames of a GIF file one after the other, each as the file has it. The toolkit's own reader
/// writes past its buffers when a file is damaged.
class GifReader {
  public:
    /// What becomes of a frame's area before the next one is drawn.
    enum class Disposal { Keep, Clear, Restore };
    struct Frame {
        wxRect area;
        int delayMs = 0;
        Disposal disposal = Disposal::Keep;
    };

    /// The bytes outlive the reader.
    explicit GifReader(std::string_view bytes);
    GifReader(const GifReader&) = delete;
    GifReader& operator=(const GifReader&) = delete;
    ~GifReader();

    /// The file is no GIF, or what was last read of it is damaged. Nothing more is read then.
    bool hasFailed() const { return failed; }
    wxSize screenSize() const;

    /// Nothing at the end. One of the two below comes next.
    std::optional<Frame> nextFrame();
    /// With an alpha channel if the frame has a transparent colour. Invalid when it fails.
    wxImage readPixels();
    void skipPixels();

  private:
    bool succeeds(int result);

    std::string_view rest;
    GifFileType* const gif;
    bool failed;
    int transparentIndex = -1;
};
