#pragma once

#include <string>
#include <string_view>

#include <wx/image.h>

#include "framework/base/string.h"

namespace quor {
class WorkProgress;
}

// Any thread may call these functions. Transparency is always in an alpha channel, never in a mask.

/// Decodes PNG, JPEG, GIF, BMP and TIFF. Returns an invalid image for other bytes, and for pictures that are
/// too large.
wxImage decodeImage(std::string_view bytes);
/// Reads a picture, and turns a photo upright. Returns an invalid image if the file is missing, cut off, or
/// holds no picture.
wxImage readImageFile(const quor::String& path);
/// Reads a picture like `readImageFile`, but throws a quor::Exception if that fails.
wxImage loadImageFile(const quor::String& path);
/// Encodes an image, which takes seconds for a photo. Throws a quor::Exception if that fails.
std::string encodePng(const wxImage& image, quor::WorkProgress* progress = nullptr);

/// A picture, and the PNG bytes that a setup stores for it.
struct EncodedPicture {
    explicit EncodedPicture(const wxImage& image, quor::WorkProgress* progress = nullptr);
    /// Decodes the bytes of a file, and converts them to PNG if necessary. Throws a quor::Exception if they
    /// hold no picture.
    explicit EncodedPicture(std::string bytes, quor::WorkProgress* progress = nullptr);

    wxImage image; ///< shares no memory with the image that it was made from
    std::string png;
    std::string hash; ///< the SHA-1 of the bytes, as 40 hexadecimal digits
};

/// Returns a copy that shares no memory with the image, so that another thread may use it.
wxImage copyPixels(const wxImage& image);
/// True if any pixel isn't fully opaque.
bool hasTranslucentPixels(const wxImage& image);
bool isPngSignature(std::string_view bytes);
