/*
 * Turns encoded pictures into images and images into PNG bytes. Files pass a signature check
 * before they are read whole, and JPEG files also a scan for their end mark and orientation; then
 * `decodeImage` tries one decoder after another. Both `EncodedPicture` constructors end with an
 * image, its PNG bytes and their hash. `copyPixels` ties these paths together: it separates the
 * memory and turns a mask into an alpha channel, which the PNG writer relies on.
 */
#include "graphics/bitmaps/image_files.h"

#include <algorithm>
#include <csetjmp>
#include <vector>

#include <png.h>
#include <wx/log.h>
#include <wx/mstream.h>

#include "framework/base/exception.h"
#include "framework/base/hex.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/file_stream.h"
#include "framework/services/digests.h"
#include "framework/services/files.h"
#include "framework/services/work_progress.h"
#include "graphics/bitmaps/gif_reader.h"
#include "widgets/graphics/picture_limit.h"

namespace {

// `CanRead` puts the stream back to its start, so `LoadFile` sees the signature again. The image
// is dropped if loading fails, even if some rows were decoded.
template <class Handler>
wxImage decodeWith(std::string_view bytes) {
    Handler handler;
    wxMemoryInputStream stream(bytes.data(), bytes.size());
    wxImage image;
    return handler.CanRead(stream) && handler.LoadFile(&image, stream, false) ? image : wxImage();
}

// Takes the first frame of an animation.
wxImage decodeGif(std::string_view bytes) {
    GifReader reader(bytes);
    return reader.nextFrame() ? reader.readPixels() : wxImage();
}

} // namespace

wxImage decodeImage(std::string_view bytes) {
    // The limit is checked on the encoded bytes, before a decoder allocates memory for the pixels:
    // a tiny file can declare a huge picture.
    if (bytes.empty() || qwx::asksForTooManyPixels(bytes)) return {};
    // Without this, a decoder that fails would write to the log or show a message, although an
    // invalid image is a normal result here.
    const wxLogNull quiet;
    // Tries only formats with a real signature: raw pixels could pass for a picture in another format.
    for (const auto decode : {decodeWith<wxPNGHandler>, decodeWith<wxJPEGHandler>, decodeGif,
                              decodeWith<wxBMPHandler>, decodeWith<wxTIFFHandler>}) {
        const wxImage image = decode(bytes);
        if (!image.IsOk()) continue;
        // Each side must fit in 16 bits, so 65535 pixels pass and 65536 don't. The copy replaces a
        // mask from the decoder by an alpha channel.
        return std::max(image.GetWidth(), image.GetHeight()) <= UINT16_MAX ? copyPixels(image) : wxImage();
    }
    return {};
}

namespace {

/// The facts about a JPEG file that the decoder doesn't report.
struct JpegLayout {
    bool hasEnd = false;
    uint32_t orientation = 1; ///< as numbered by EXIF; 1 is upright
};

// Reads a number of up to four bytes; the bytes 01 02 give 258 in big-endian order and 513 in
// little-endian order. A number that reaches past the end is 0, so callers needn't check offsets
// from the file. The test subtracts instead of adding, as `offset + size` could overflow.
uint32_t numberAt(std::string_view bytes, size_t offset, size_t size, bool isBigEndian = true) {
    if (offset > bytes.size() || size > bytes.size() - offset) return 0;
    uint32_t number = 0;
    for (size_t at = 0; at < size; ++at)
        number = number << 8 | uint8_t(bytes[offset + (isBigEndian ? at : size - 1 - at)]);
    return number;
}

// Walks the first directory of a TIFF block: its offset is at byte 4, and it starts with a
// two-byte count of entries. Each entry has its tag at byte 0 and its value at byte 8. Entries
// past the end read as tag 0 and never match, and a block without the tag counts as upright.
uint32_t exifOrientation(std::string_view tiff) {
    constexpr size_t entrySize = 12;
    constexpr uint32_t orientationTag = 0x112;
    const bool isBigEndian = tiff.starts_with("MM");
    const size_t directory = numberAt(tiff, 4, 4, isBigEndian);
    const size_t entries = numberAt(tiff, directory, 2, isBigEndian);
    for (size_t entry = directory + 2; entry < directory + 2 + entries * entrySize; entry += entrySize)
        if (numberAt(tiff, entry, 2, isBigEndian) == orientationTag)
            return numberAt(tiff, entry + 8, 2, isBigEndian);
    return 1;
}

// Walks from marker to marker, starting after the two bytes of the start mark. In the compressed
// data, FF 00 and the restart marks D0 to D7 have no length, so just their two bytes are skipped.
JpegLayout layoutOfJpeg(std::string_view file) {
    using namespace std::string_view_literals;
    constexpr auto exifSignature = "Exif\0\0"sv;
    constexpr uint8_t endOfImage = 0xD9, applicationData = 0xE1;
    JpegLayout layout;
    // Skips whole segments, as a thumbnail in a segment has an end mark of its own.
    for (size_t at = file.find('\xFF', 2); at < file.size() - 1; at = file.find('\xFF', at)) {
        const auto marker = uint8_t(file[at + 1]);
        layout.hasEnd = marker == endOfImage;
        if (layout.hasEnd) break;
        const bool isFill = marker == 0xFF;
        const bool hasLength = !isFill && marker >= 0xC0 && (marker < 0xD0 || marker > endOfImage);
        const size_t length = hasLength ? numberAt(file, at + 2, 2) : 0;
        const std::string_view segment = file.substr(std::min(at + 4, file.size()), length);
        if (marker == applicationData && segment.starts_with(exifSignature))
            layout.orientation = exifOrientation(segment.substr(exifSignature.size()));
        // The length counts its own two bytes but not the marker: a segment at 2 with length 100
        // ends at 104. After a fill byte the step is 1, as the next FF may begin the real marker.
        at += isFill ? 1 : 2 + length;
    }
    return layout;
}

// Undoes the orientation that the camera noted. With 6, a picture of 4000 x 3000 becomes 3000 x
// 4000. Values 5 and 7 are reflections across a diagonal, made here from a quarter turn and a
// mirroring. Other values, including the 0 of a truncated entry, leave the picture as it is.
wxImage turnUpright(const wxImage& image, uint32_t orientation) {
    switch (orientation) {
        case 2:
            return image.Mirror(true);
        case 3:
            return image.Rotate180();
        case 4:
            return image.Mirror(false);
        case 5:
            return image.Rotate90(true).Mirror(true);
        case 6:
            return image.Rotate90(true);
        case 7:
            return image.Rotate90(true).Mirror(false);
        case 8:
            return image.Rotate90(false);
        default:
            return image;
    }
}

} // namespace

namespace {

std::string startOfFile(const quor::String& path) {
    constexpr int64_t longestSignature = 4;
    // Shares the file fully, so that a picture still opens while another program has it open. A
    // file shorter than four bytes gives a shorter text, and an empty one gives none.
    quor::FileStream file(path, quor::FileMode::Read | quor::FileMode::ShareAll);
    return file.readSizedString(uint32_t(std::min(file.size(), longestSignature)));
}

// Must cover each format that `decodeImage` tries, or files of that format are refused before
// decoding. The `sv` suffix keeps the zero bytes in the TIFF signatures, where a plain literal
// would end early.
bool hasKnownSignature(std::string_view file) {
    using namespace std::string_view_literals;
    constexpr std::string_view signatures[] = {"\x89PNG"sv, "\xFF\xD8"sv, "GIF"sv,   "BM"sv,
                                               "II*\0"sv,   "MM\0*"sv,    "II+\0"sv, "MM\0+"sv};
    return std::ranges::any_of(signatures,
                               [file](std::string_view signature) { return file.starts_with(signature); });
}

} // namespace

wxImage readImageFile(const quor::String& path) {
    if (!quor::isRegularFile(path)) return {};
    try {
        // Checks the signature first: a video with the name of a picture may be larger than the memory.
        if (!hasKnownSignature(startOfFile(path))) return {};
        const std::string bytes = quor::readFileBytes(path);
        if (!bytes.starts_with("\xFF\xD8")) return decodeImage(bytes);
        const JpegLayout layout = layoutOfJpeg(bytes);
        // The JPEG library fills the missing part of a cut-off photo with grey instead of failing,
        // so the end mark decides whether the file is complete.
        const wxImage image = layout.hasEnd ? decodeImage(bytes) : wxImage();
        return image.IsOk() ? turnUpright(image, layout.orientation) : image;
    } catch (const quor::Exception&) {
        return {}; // the log has the reason
    }
}

namespace {

/// Returns a text that tells whether the file is empty, damaged, or of another format.
quor::String whyNoPicture(const quor::String& path) {
    std::string start;
    try {
        start = startOfFile(path);
    } catch (const quor::Exception& error) {
        return error.message();
    }
    // This comes first, as an empty text has no known signature and would be reported as another
    // format.
    if (start.empty()) return quor::translate("The file is empty.");
    return quor::translate(hasKnownSignature(start) ? "The picture is damaged, incomplete or too large."
                                                    : "It is no PNG, JPEG, GIF, BMP or TIFF file.");
}

} // namespace

wxImage loadImageFile(const quor::String& path) {
    const wxImage image = readImageFile(path);
    if (image.IsOk()) return image;
    const quor::String text = quor::translate("Failed to load image from file: %0").arg(path);
    throw quor::Exception(quor::isRegularFile(path) ? text + "\n\n" + whyNoPicture(path) : text);
}

namespace {

// Owns the libpng structures and collects the output. If an allocation fails, `info` stays null,
// which is what `writeRows` tests. The library holds a pointer to `bytes`, so a copy would write
// into the wrong object and free the structures twice.
struct PngWriter {
    std::string bytes;
    png_infop info = nullptr;
    png_structp handle = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, ignoreWarning);

    PngWriter() {
        if (handle) info = png_create_info_struct(handle);
        if (handle) png_set_write_fn(handle, &bytes, append, nullptr);
    }
    PngWriter(const PngWriter&) = delete;
    ~PngWriter() { png_destroy_write_struct(&handle, &info); }

  private:
    static void ignoreWarning(png_structp, png_const_charp) {}
    static void append(png_structp writer, png_bytep bytes, size_t count) {
        static_cast<std::string*>(png_get_io_ptr(writer))
            ->append(reinterpret_cast<const char*>(bytes), count);
    }
};

/// Writes the PNG file, and returns false if that fails. No local variable may have a destructor, as the
/// library leaves this function by longjmp.
bool writeRows(const PngWriter& writer, const unsigned char* colours, const unsigned char* alphas, int width,
               int height, unsigned char* row, quor::WorkProgress* progress) {
    // An error in a later libpng call jumps back here with a value other than 0.
    if (!writer.info || setjmp(png_jmpbuf(writer.handle)) != 0) return false;
    constexpr int depth = 8;
    png_set_IHDR(writer.handle, writer.info, width, height, depth,
                 alphas ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_RGB, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_write_info(writer.handle, writer.info);
    for (int y = 0; y < height; ++y) {
        if (progress) {
            // Cancelling throws from this function itself, not through the library, and the
            // caller's objects are then destroyed as usual.
            progress->throwIfCancelled();
            progress->setFraction(double(y) / height);
        }
        // wxImage keeps colours and alpha in separate planes, while PNG wants RGBA pixels, so rows
        // with alpha are merged in `row`. `alphas` runs on through all rows. The cast to `size_t`
        // keeps the offset from overflowing an int.
        const unsigned char* const line = colours + size_t(y) * 3 * width;
        for (int x = 0; alphas && x < width; ++x) {
            std::copy_n(line + 3 * x, 3, row + 4 * x);
            row[4 * x + 3] = *alphas++;
        }
        png_write_row(writer.handle, alphas ? row : line);
    }
    png_write_end(writer.handle, writer.info);
    return true;
}

} // namespace

std::string encodePng(const wxImage& image, quor::WorkProgress* progress) {
    // `writeRows` knows no masks, so a masked image is converted first.
    const wxImage plain = image.IsOk() && image.HasMask() ? copyPixels(image) : image;
    PngWriter writer;
    // The buffer lives here because a longjmp out of `writeRows` would skip its destructor.
    std::vector<unsigned char> row(plain.IsOk() ? 4 * size_t(plain.GetWidth()) : 0);
    if (!plain.IsOk() || !writeRows(writer, plain.GetData(), plain.GetAlpha(), plain.GetWidth(),
                                    plain.GetHeight(), row.data(), progress))
        throw quor::Exception(quor::translate("Failed to encode image"));
    // A member isn't moved by a plain return, so the move is explicit.
    return std::move(writer.bytes);
}

// The members are initialized in the order of their declaration, each from the one before:
// reordering them in the struct would break this. An invalid source makes `encodePng` throw.
EncodedPicture::EncodedPicture(const wxImage& source, quor::WorkProgress* progress)
    : image(copyPixels(source)), png(encodePng(image, progress)), hash(quor::toHex(quor::Sha1::of(png))) {}

namespace {

/// True if the bytes are a PNG file of the kind that `encodePng` writes.
bool isStoredForm(std::string_view bytes) {
    // Offsets into the file: 8 bytes of signature, 8 of chunk length and type, and 8 of width and
    // height put the bit depth at 24. Palette, grey, 16-bit and interlaced files don't match and
    // are encoded again.
    constexpr size_t depth = 24, colours = 25, interlacing = 28;
    return isPngSignature(bytes) && bytes.size() > interlacing && bytes[depth] == 8 &&
           (bytes[colours] == PNG_COLOR_TYPE_RGB || bytes[colours] == PNG_COLOR_TYPE_RGB_ALPHA) &&
           bytes[interlacing] == PNG_INTERLACE_NONE;
}

} // namespace

EncodedPicture::EncodedPicture(std::string bytes, quor::WorkProgress* progress) : image(decodeImage(bytes)) {
    if (!image.IsOk()) throw quor::Exception(quor::translate("Load failed"));
    if (progress) progress->throwIfCancelled();
    // The image was decoded before the bytes are moved away. Bytes kept as they are spare the slow
    // encoding, and the hash is then that of the given file.
    png = isStoredForm(bytes) ? std::move(bytes) : encodePng(image, progress);
    hash = quor::toHex(quor::Sha1::of(png));
}

// Copies the pixels themselves, since assigning a wxImage just shares them. If there is an alpha
// channel, a mask is ignored.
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
        // Must follow `SetMaskColour`: it makes the pixels of the mask colour transparent and
        // removes the mask.
        copy.InitAlpha();
    }
    return copy;
}

// An alpha channel in which each value is 255 counts as opaque.
bool hasTranslucentPixels(const wxImage& image) {
    if (!image.IsOk() || !image.HasAlpha()) return false;
    const std::string_view alphas(reinterpret_cast<const char*>(image.GetAlpha()),
                                  size_t(image.GetWidth()) * image.GetHeight());
    return alphas.find_first_not_of('\xFF') != std::string_view::npos;
}

bool isPngSignature(std::string_view bytes) {
    return bytes.starts_with("\x89PNG\r\n\x1a\n");
}
