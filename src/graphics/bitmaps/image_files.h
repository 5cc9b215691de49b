#pragma once

#include <string>
#include <string_view>

#include <wx/image.h>

#include "framework/base/string.h"

namespace quor {
class WorkProgress;
}

// Pictures from and to the bytes of files, on any thread and without a message of the toolkit. Transparency
// always comes as an alpha channel, never as a mask.

/// Reads PNG, JPEG, GIF, BMP and TIFF. An invalid image for anything else, and for one with a side of more
/// than the 65535 pixels that a setup can tell.
wxImage decodeImage(std::string_view bytes);
/// A photo stands upright. An invalid image when the file is missing, cut off, or holds no picture.
wxImage readImageFile(const quor::String& path);
/// The same, but throws a quor::Exception then.
wxImage loadImageFile(const quor::String& path);
/// Throws a quor::Exception when that fails. A photo takes seconds: whoever waits is told how far it is, and
/// can end it.
std::string encodePng(const wxImage& image, quor::WorkProgress* progress = nullptr);

/// A picture with the bytes by which a setup keeps it.
struct EncodedPicture {
    explicit EncodedPicture(const wxImage& image, quor::WorkProgress* progress = nullptr);
    /// Of the bytes of a file, which are kept if they are as `encodePng` writes them. Throws a
    /// quor::Exception when they hold no picture.
    explicit EncodedPicture(std::string bytes, quor::WorkProgress* progress = nullptr);

    wxImage image; ///< shares nothing with the one that it was made from
    std::string png;
    std::string hash; ///< the SHA-1 of the bytes, as 40 hexadecimal digits
};

/// A copy of the pixels alone, which shares nothing with the image and so may go to another thread.
wxImage copyPixels(const wxImage& image);
/// Whether any pixel lets something shine through.
bool hasTranslucentPixels(const wxImage& image);
bool isPngSignature(std::string_view bytes);
