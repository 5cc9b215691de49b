#include "graphics/bitmaps/image_files.h"

#include <algorithm>

#include <wx/log.h>
#include <wx/mstream.h>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "graphics/bitmaps/gif_reader.h"
#include "widgets/graphics/picture_limit.h"

namespace {

template <class Handler>
wxImage decodeWith(std::string_view bytes) {
    Handler handler;
    wxMemoryInputStream stream(bytes.data(), bytes.size());
    wxImage image;
    return handler.CanRead(stream) && handler.LoadFile(&image, stream, false) ? image : wxImage();
}

wxImage decodeGif(std::string_view bytes) {
    GifReader reader(bytes);
    return reader.nextFrame() ? reader.readPixels() : wxImage();
}

} // namespace

wxImage decodeImage(std::string_view bytes) {
    if (bytes.empty() || qwx::asksForTooManyPixels(bytes)) return {};
    const wxLogNull quiet;
    // Only formats with a real signature: the toolkit would take raw pixels for one of the others.
    for (const auto decode : {decodeWith<wxPNGHandler>, decodeWith<wxJPEGHandler>, decodeGif,
                              decodeWith<wxBMPHandler>, decodeWith<wxTIFFHandler>}) {
        const wxImage image = decode(bytes);
        if (!image.IsOk()) continue;
        return std::max(image.GetWidth(), image.GetHeight()) <= UINT16_MAX ? copyPixels(image) : wxImage();
    }
    return {};
}

wxImage readImageFile(const quor::String& path) {
    if (!quor::isRegularFile(path)) return {};
    try {
        return decodeImage(quor::readFileBytes(path));
    } catch (const quor::Exception&) {
        return {}; // the log has the reason
    }
}

wxImage loadImageFile(const quor::String& path) {
    const wxImage image = readImageFile(path);
    if (!image.IsOk()) throw quor::Exception(quor::translate("Failed to load image from file: %0").arg(path));
    return image;
}

std::string encodePng(const wxImage& image) {
    const wxLogNull quiet;
    wxImage plain = copyPixels(image);
    wxMemoryOutputStream stream;
    if (!plain.IsOk() || !wxPNGHandler().SaveFile(&plain, stream, false))
        throw quor::Exception(quor::translate("Failed to encode image"));
    std::string bytes(stream.GetSize(), '\0');
    stream.CopyTo(bytes.data(), bytes.size());
    return bytes;
}

wxImage copyPixels(const wxImage& image) {
    if (!image.IsOk()) return {};
    wxImage copy(image.GetSize(), false);
    if (!copy.IsOk()) return {};
    const size_t count = size_t(image.GetWidth()) * image.GetHeight();
    std::copy_n(image.GetData(), 3 * count, copy.GetData());
    if (image.HasAlpha()) {
        copy.SetAlpha();
        std::copy_n(image.GetAlpha(), count, copy.GetAlpha());
    } else if (image.HasMask()) {
        copy.SetMaskColour(image.GetMaskRed(), image.GetMaskGreen(), image.GetMaskBlue());
        copy.InitAlpha();
    }
    return copy;
}

bool hasTranslucentPixels(const wxImage& image) {
    if (!image.IsOk() || !image.HasAlpha()) return false;
    const std::string_view alphas(reinterpret_cast<const char*>(image.GetAlpha()),
                                  size_t(image.GetWidth()) * image.GetHeight());
    return alphas.find_first_not_of('\xFF') != std::string_view::npos;
}

bool isPngSignature(std::string_view bytes) {
    return bytes.starts_with("\x89PNG\r\n\x1a\n");
}
