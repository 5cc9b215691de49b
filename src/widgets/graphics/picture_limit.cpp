/*
 * Reads the width and height from the first bytes of an encoded picture, without decoding it, and
 * compares their product with a fixed limit. The format is recognised by its signature, and a
 * function for that format finds the two sides. All reads go through one bounds-checked reader, so
 * a truncated header yields 0 pixels and passes the limit.
 */
#include "widgets/graphics/picture_limit.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>

namespace qwx {

namespace {

constexpr uint64_t mostPicturePixels = 128'000'000;

/// Reads numbers from a file's bytes. A number that isn't wholly inside the file is 0.
struct PictureHeader {
    std::string_view bytes;
    bool isBigEndian;

    // Builds the number from its highest byte down, for sizes up to 8. The bytes 01 02 give 258 in
    // big-endian order and 513 in little-endian order.
    uint64_t number(size_t offset, size_t size) const {
        if (offset + size > bytes.size()) return 0;
        uint64_t value = 0;
        for (size_t at = 0; at < size; ++at)
            value = value << 8 | uint8_t(bytes[offset + (isBigEndian ? at : size - 1 - at)]);
        return value;
    }
};

bool isPng(std::string_view file) {
    return file.starts_with("\x89PNG");
}

uint64_t pngPixels(std::string_view file) {
    const PictureHeader header{file, true};
    // The signature, the chunk length and the chunk type take 16 bytes; width and height follow.
    // The product of two 32-bit numbers fits into 64 bits.
    return header.number(16, 4) * header.number(20, 4);
}

uint64_t jpegPixels(std::string_view file) {
    const PictureHeader header{file, true};
    // Walks from segment to segment, starting after the two bytes of the start marker.
    for (size_t at = 2; at < file.size();) {
        const uint64_t marker = header.number(at, 2);
        const bool hasLength = marker >= 0xFFC0 && marker != 0xFFFF && (marker < 0xFFD0 || marker > 0xFFD9);
        // Frame headers have the markers FFC0 to FFCF, except for these three, which have other
        // uses.
        const bool isFrame = marker >> 4 == 0xFFC && marker != 0xFFC4 && marker != 0xFFC8 && marker != 0xFFCC;
        // Marker, length and sample precision take 5 bytes, then come height and width.
        if (isFrame) return header.number(at + 5, 2) * header.number(at + 7, 2);
        // The length counts its own two bytes but not the marker: a segment at 2 with length 16
        // ends at 20. Anything else is skipped by one byte, so the loop moves forward in either
        // case.
        at += hasLength ? 2 + header.number(at + 2, 2) : 1;
    }
    return 0;
}

/// Returns the number of pixels of a BMP file without its file header, or of a frame of an ICO file.
uint64_t deviceBitmapPixels(std::string_view bitmap) {
    const PictureHeader header{bitmap, false};
    constexpr uint64_t sizeOfOldestHeader = 12;
    if (header.number(0, 4) == sizeOfOldestHeader) return header.number(4, 2) * header.number(6, 2);
    // A negative height marks rows stored from the top down. Widening to 64 bits first keeps the
    // absolute value of -2^31 representable.
    const auto side = [&](size_t offset) { return std::llabs(int32_t(header.number(offset, 4))); };
    return uint64_t(side(4) * side(8));
}

uint64_t icoPixels(std::string_view file) {
    const PictureHeader header{file, false};
    uint64_t most = 0;
    for (size_t index = 0; index < header.number(4, 2); ++index) {
        // Directory entries of 16 bytes start at 6, and each holds its frame's offset at byte 12,
        // hence 18. `substr` throws beyond the end, so a bad offset is cut to the file's size and
        // gives an empty frame.
        const auto frame = file.substr(std::min<size_t>(header.number(18 + 16 * index, 4), file.size()));
        most = std::max(most, isPng(frame) ? pngPixels(frame) : deviceBitmapPixels(frame));
    }
    return most;
}

uint64_t tiffPixels(std::string_view file) {
    const PictureHeader header{file, file.starts_with("MM")};
    constexpr uint64_t widthTag = 256, heightTag = 257, shortType = 3;
    const size_t directory = header.number(4, 4);
    uint64_t sides[2] = {};
    for (size_t index = 0; index < header.number(directory, 2); ++index) {
        const size_t entry = directory + 2 + 12 * index;
        const uint64_t tag = header.number(entry, 2);
        if (tag != widthTag && tag != heightTag) continue;
        // A short fills the first two bytes of the four-byte field. In big-endian order, 640 is
        // stored as 02 80 00 00, which would read as 41943040 if all four were taken.
        const uint64_t side = header.number(entry + 8, header.number(entry + 2, 2) == shortType ? 2 : 4);
        sides[tag - widthTag] = std::max(sides[tag - widthTag], side);
    }
    return sides[0] * sides[1];
}

uint64_t announcedPixels(std::string_view file) {
    using namespace std::string_view_literals;
    const PictureHeader little{file, false};
    if (isPng(file)) return pngPixels(file);
    if (file.starts_with("\xFF\xD8")) return jpegPixels(file);
    if (file.starts_with("GIF8")) return little.number(6, 2) * little.number(8, 2);
    if (file.starts_with("BM")) return deviceBitmapPixels(file.substr(std::min<size_t>(14, file.size())));
    // The `sv` suffix keeps the null byte in the signature; a plain literal would end after "MM".
    if (file.starts_with("II*") || file.starts_with("MM\0*"sv)) return tiffPixels(file);
    // This test looks at a mere two bytes, so it comes after the more distinctive signatures.
    return little.number(2, 2) == 1 ? icoPixels(file) : 0;
}

} // namespace

bool asksForTooManyPixels(std::string_view file) {
    // The limit itself is allowed: 16000 x 8000 passes, 16000 x 8001 doesn't.
    return announcedPixels(file) > mostPicturePixels;
}

} // namespace qwx
