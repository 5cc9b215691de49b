#include "graphics/bitmaps/image_files.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

#include <gif_lib.h>
#include <wx/log.h>
#include <wx/mstream.h>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"

namespace {

template <class Handler>
wxImage decodeWith(std::string_view bytes) {
    Handler handler;
    wxMemoryInputStream stream(bytes.data(), bytes.size());
    wxImage image;
    return handler.CanRead(stream) && handler.LoadFile(&image, stream, false) ? image : wxImage();
}

int readGifBytes(GifFileType* gif, GifByteType* buffer, int wanted) {
    auto& rest = *static_cast<std::string_view*>(gif->UserData);
    const size_t count = rest.copy(reinterpret_cast<char*>(buffer), wanted);
    rest.remove_prefix(count);
    return static_cast<int>(count);
}

/// Reads up to the pixels of the first frame. Nothing when there is none.
std::optional<GraphicsControlBlock> readToFirstGifFrame(GifFileType* gif) {
    GraphicsControlBlock control{};
    control.TransparentColor = NO_TRANSPARENT_COLOR;
    GifRecordType record;
    while (DGifGetRecordType(gif, &record) == GIF_OK && record != TERMINATE_RECORD_TYPE) {
        if (record == IMAGE_DESC_RECORD_TYPE)
            return DGifGetImageDesc(gif) == GIF_OK ? std::optional(control) : std::nullopt;
        int code = 0;
        GifByteType* block = nullptr;
        if (DGifGetExtension(gif, &code, &block) != GIF_OK) return std::nullopt;
        if (block && code == GRAPHICS_EXT_FUNC_CODE) DGifExtensionToGCB(block[0], block + 1, &control);
        while (block)
            if (DGifGetExtensionNext(gif, &block) != GIF_OK) return std::nullopt;
    }
    return std::nullopt;
}

std::vector<int> gifRowOrder(const GifImageDesc& frame) {
    using Passes = std::vector<std::pair<int, int>>; // the first row, and the step
    std::vector<int> rows;
    for (const auto& [first, step] :
         frame.Interlace ? Passes{{0, 8}, {4, 8}, {2, 4}, {1, 2}} : Passes{{0, 1}})
        for (int y = first; y < frame.Height; y += step) rows.push_back(y);
    return rows;
}

/// The toolkit's own reader writes past its buffers when a file is damaged.
wxImage decodeGif(std::string_view bytes) {
    const auto close = [](GifFileType* gif) { DGifCloseFile(gif, nullptr); };
    const std::unique_ptr<GifFileType, decltype(close)> gif(DGifOpen(&bytes, readGifBytes, nullptr));
    const std::optional<GraphicsControlBlock> control = gif ? readToFirstGifFrame(gif.get()) : std::nullopt;
    if (!control) return {};
    const GifImageDesc& frame = gif->Image;
    const ColorMapObject* const palette = frame.ColorMap ? frame.ColorMap : gif->SColorMap;
    wxImage image;
    if (!palette || frame.Width <= 0 || frame.Height <= 0 || !image.Create(frame.Width, frame.Height, false))
        return {};
    if (control->TransparentColor != NO_TRANSPARENT_COLOR) image.SetAlpha();

    std::vector<GifPixelType> row(frame.Width);
    for (const int y : gifRowOrder(frame)) {
        if (DGifGetLine(gif.get(), row.data(), frame.Width) != GIF_OK) return {};
        for (int x = 0; x < frame.Width; ++x) {
            const GifColorType colour =
                row[x] < palette->ColorCount ? palette->Colors[row[x]] : GifColorType{};
            image.SetRGB(x, y, colour.Red, colour.Green, colour.Blue);
            if (image.HasAlpha()) image.SetAlpha(x, y, row[x] == control->TransparentColor ? 0 : 255);
        }
    }
    return image;
}

} // namespace

wxImage decodeImage(std::string_view bytes) {
    if (bytes.empty()) return {};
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

bool isPngSignature(std::string_view bytes) {
    return bytes.starts_with("\x89PNG\r\n\x1a\n");
}
