/*
 * Wraps giflib to read a GIF from memory. The library pulls its bytes through a callback that
 * shortens `rest`, so `rest` always shows how much is left. nextFrame() reads up to a frame's
 * header, after which the pixel data must be read or skipped before the next call. The first error
 * sets `failed`, which stops further reading.
 */
#include "graphics/bitmaps/gif_reader.h"

#include <vector>

#include <gif_lib.h>

namespace {

int readGifBytes(GifFileType* gif, GifByteType* buffer, int wanted) {
    auto& rest = *static_cast<std::string_view*>(gif->UserData);
    // Copies fewer bytes than wanted at the end of the data, and the smaller count tells the
    // library so.
    const size_t count = rest.copy(reinterpret_cast<char*>(buffer), wanted);
    rest.remove_prefix(count);
    return static_cast<int>(count);
}

// Returns the row numbers in the order in which the file stores them. An interlaced frame of 10
// rows gives 0, 8, 4, 2, 6, 1, 3, 5, 7, 9.
std::vector<int> gifRowOrder(const GifImageDesc& frame) {
    using Passes = std::vector<std::pair<int, int>>; // the first row, and the step
    std::vector<int> rows;
    for (const auto& [first, step] :
         frame.Interlace ? Passes{{0, 8}, {4, 8}, {2, 4}, {1, 2}} : Passes{{0, 1}})
        for (int y = first; y < frame.Height; y += step) rows.push_back(y);
    return rows;
}

GifReader::Disposal gifDisposal(int mode) {
    if (mode == DISPOSE_BACKGROUND) return GifReader::Disposal::Clear;
    return mode == DISPOSE_PREVIOUS ? GifReader::Disposal::Restore : GifReader::Disposal::Keep;
}

} // namespace

GifReader::GifReader(std::string_view bytes)
    : rest(bytes), gif(DGifOpen(&rest, readGifBytes, nullptr)), failed(!gif) {}

GifReader::~GifReader() {
    if (gif) DGifCloseFile(gif, nullptr);
}

bool GifReader::succeeds(int result) {
    failed = failed || result != GIF_OK;
    return !failed;
}

wxSize GifReader::screenSize() const {
    return gif ? wxSize(gif->SWidth, gif->SHeight) : wxSize();
}

std::optional<GifReader::Frame> GifReader::nextFrame() {
    // Starts afresh for each frame, since a graphics control block applies only to the image that
    // follows it.
    GraphicsControlBlock control{};
    control.TransparentColor = NO_TRANSPARENT_COLOR;
    GifRecordType record;
    // Many files end without the record that marks the end.
    while (!failed && !rest.empty() && succeeds(DGifGetRecordType(gif, &record)) &&
           record != TERMINATE_RECORD_TYPE) {
        if (record == IMAGE_DESC_RECORD_TYPE) {
            if (!succeeds(DGifGetImageHeader(gif))) break;
            // Kept for readPixels(), which has no access to the control block.
            transparentIndex = control.TransparentColor;
            // GIF delays are in hundredths of a second, so 5 becomes 50 ms.
            return Frame{{gif->Image.Left, gif->Image.Top, gif->Image.Width, gif->Image.Height},
                         10 * control.DelayTime,
                         gifDisposal(control.DisposalMode)};
        }
        int code = 0;
        GifByteType* block = nullptr;
        if (!succeeds(DGifGetExtension(gif, &code, &block))) break;
        // The first byte of a block is its length, and the content follows.
        if (block && code == GRAPHICS_EXT_FUNC_CODE) DGifExtensionToGCB(block[0], block + 1, &control);
        while (block && succeeds(DGifGetExtensionNext(gif, &block))) continue;
    }
    return std::nullopt;
}

wxImage GifReader::readPixels() {
    if (failed) return {};
    const GifImageDesc& frame = gif->Image;
    // A frame's own palette takes precedence over the shared one.
    const ColorMapObject* const palette = frame.ColorMap ? frame.ColorMap : gif->SColorMap;
    // Rejects a frame that has more pixels than the remaining bytes can hold: at most 4096 for each byte.
    const size_t count = size_t(frame.Width) * frame.Height;
    wxImage image;
    // The image is created last, so a rejected frame allocates nothing. A frame of 4096 x 4096
    // pixels needs at least 4096 remaining bytes.
    failed = !palette || count == 0 || count / 4096 > rest.size() ||
             !image.Create(frame.Width, frame.Height, false);
    if (failed) return {};
    if (transparentIndex != NO_TRANSPARENT_COLOR) image.SetAlpha();

    std::vector<GifPixelType> row(frame.Width);
    for (const int y : gifRowOrder(frame)) {
        if (!succeeds(DGifGetLine(gif, row.data(), frame.Width))) return {};
        const size_t first = size_t(y) * frame.Width;
        unsigned char* colours = image.GetData() + 3 * first;
        unsigned char* alphas = image.HasAlpha() ? image.GetAlpha() + first : nullptr;
        for (const GifPixelType index : row) {
            // An index beyond the palette gives black instead of reading past its end.
            const GifColorType colour = index < palette->ColorCount ? palette->Colors[index] : GifColorType{};
            *colours++ = colour.Red;
            *colours++ = colour.Green;
            *colours++ = colour.Blue;
            if (alphas) *alphas++ = index == transparentIndex ? 0 : 255;
        }
    }
    return image;
}

void GifReader::skipPixels() {
    int codeSize = 0;
    GifByteType* block = nullptr;
    // Passes over the compressed blocks without decoding them, so damage within the pixels shows
    // only in readPixels().
    if (failed || !succeeds(DGifGetCode(gif, &codeSize, &block))) return;
    while (block && succeeds(DGifGetCodeNext(gif, &block))) continue;
}
