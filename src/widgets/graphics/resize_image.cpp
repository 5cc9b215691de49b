/*
 * Shrinks opaque images by averaging a block of source pixels for each target pixel, and leaves
 * all other cases to wxImage. The source rows of a block are first added up column by column;
 * these sums are then added up across each block's columns. So the vertical work is done once per
 * target row, not once per target pixel.
 */
#include "widgets/graphics/resize_image.h"

#include <algorithm>
#include <cstdint>
#include <vector>

namespace qwx {

namespace {

/// The pixels whose average becomes one pixel. Neighbouring spans may overlap, as in the toolkit.
struct Span {
    int first, last;
    int length() const { return last - first + 1; }
};

// Rounds the start of each span down and includes each pixel that it touches. Reducing 5 pixels to
// 2 gives 0 to 2 and 2 to 4, so pixel 2 counts in both. The 64-bit `place` keeps the products from
// overflowing.
std::vector<Span> spansOf(int oldLength, int newLength) {
    std::vector<Span> spans(newLength);
    for (int64_t place = 0; place < newLength; ++place)
        spans[place] = {int(place * oldLength / newLength), int(((place + 1) * oldLength - 1) / newLength)};
    return spans;
}

} // namespace

wxImage resizeImage(const wxImage& image, wxSize size) {
    const wxSize old = image.GetSize();
    // Averaging needs both sides to shrink and has no notion of alpha or masks.
    if (image.HasAlpha() || image.HasMask() || size.x >= old.x || size.y >= old.y || size.x < 1 || size.y < 1)
        return image.Scale(size.x, size.y, wxIMAGE_QUALITY_HIGH);

    // The memory isn't cleared, as the loops below write each byte once, in order.
    wxImage result(size, false);
    const std::vector<Span> columns = spansOf(old.x, size.x);
    const size_t rowLength = size_t(old.x) * 3;
    // One sum per channel of a source row. 32 bits are enough for over 16 million rows of value
    // 255.
    std::vector<uint32_t> sums(rowLength);
    unsigned char* target = result.GetData();
    for (const Span& rows : spansOf(old.y, size.y)) {
        std::ranges::fill(sums, 0);
        for (int row = rows.first; row <= rows.last; ++row) {
            const unsigned char* const source = image.GetData() + row * rowLength;
            for (size_t place = 0; place < rowLength; ++place) sums[place] += source[place];
        }
        for (const Span& part : columns) {
            uint64_t colour[3] = {};
            for (int column = part.first; column <= part.last; ++column)
                for (int channel = 0; channel < 3; ++channel) colour[channel] += sums[column * 3 + channel];
            const uint64_t count = uint64_t(part.length()) * rows.length();
            for (const uint64_t sum : colour) *target++ = static_cast<unsigned char>(sum / count);
        }
    }
    return result;
}

} // namespace qwx
