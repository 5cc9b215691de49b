/*
 * Converts images to 16-bit pixels and back. Both converters take the field layout from one table
 * and pass their words through `unlikePng` at the end. The dithering one works row by row with two
 * error rows that swap roles, so rows must be handled from the top.
 */
#include "graphics/bitmaps/rgb565.h"

#include <algorithm>
#include <array>

#include "graphics/bitmaps/image_files.h"

namespace {

struct Rgb565Field {
    int bits;
    int shift;
};
// In the order of the channels in a wxImage, as the loops advance through the colours in step with
// this table.
constexpr std::array<Rgb565Field, 3> rgb565Fields = {{{5, 11}, {6, 5}, {5, 0}}};

/// The rounding errors of a row's pixels times 16, with a spare entry at either end.
using ErrorRow = std::vector<std::array<int32_t, 3>>;

// The errors of pixel x are kept at index x + 1, so the neighbours on both sides exist even at the
// borders. `next` must come in zeroed, and so must `words`, as the fields are combined by OR.
void ditherRow(const unsigned char* colours, std::span<uint16_t> words, const ErrorRow& current,
               ErrorRow& next) {
    std::array<int32_t, 3> carried{};
    for (size_t x = 0; x < words.size(); ++x) {
        for (size_t channel = 0; channel < rgb565Fields.size(); ++channel) {
            const auto [bits, shift] = rgb565Fields[channel];
            // The sum is divided by 16 just here, so that small errors add up first. For a red of
            // 100 without errors, `kept` is 12, which shows as 98; the error of 2 passes on 14, 6,
            // 10 and 2 sixteenths.
            const int32_t wanted = (carried[channel] + current[x + 1][channel]) / 16 + *colours++;
            const int32_t kept = std::clamp(wanted, 0, 255) >> (8 - bits);
            const int32_t error = wanted - kept * 255 / ((1 << bits) - 1);
            carried[channel] = 7 * error;
            next[x][channel] += 3 * error;
            next[x + 1][channel] += 5 * error;
            // Assigns, as this pixel is the first to reach that entry.
            next[x + 2][channel] = error;
            words[x] |= static_cast<uint16_t>(kept << shift);
        }
    }
}

// Raw words that happen to begin with the PNG signature would pass `isPngSignature`. The first
// word is then 0x5089 and becomes 0x508A, one step of blue.
std::vector<uint16_t> unlikePng(std::vector<uint16_t> words) {
    if (words.size() >= 8 && isPngSignature(rgb565Bytes(std::span(words).first(4)))) ++words.front();
    return words;
}

} // namespace

std::vector<uint16_t> ditherToRgb565(const wxImage& image) {
    if (!image.IsOk()) return {};
    const size_t width = image.GetWidth(), height = image.GetHeight();
    std::vector<uint16_t> words(width * height);
    ErrorRow current(width + 2), next;
    for (size_t y = 0; y < height; ++y) {
        next.assign(width + 2, {});
        ditherRow(image.GetData() + 3 * y * width, std::span(words).subspan(y * width, width), current, next);
        current.swap(next);
    }
    return unlikePng(std::move(words));
}

std::vector<uint16_t> truncateToRgb565(const wxImage& image) {
    if (!image.IsOk()) return {};
    std::vector<uint16_t> words(size_t(image.GetWidth()) * image.GetHeight());
    const unsigned char* colours = image.GetData();
    for (uint16_t& word : words)
        for (const auto [bits, shift] : rgb565Fields) word |= uint16_t(*colours++ >> (8 - bits) << shift);
    return unlikePng(std::move(words));
}

std::string rgb565Bytes(std::span<const uint16_t> words) {
    std::string bytes;
    bytes.reserve(2 * words.size());
    for (const uint16_t word : words) bytes += {static_cast<char>(word), static_cast<char>(word >> 8)};
    return bytes;
}

wxImage imageFromRgb565(std::string_view bytes, wxSize size) {
    if (size.x <= 0 || size.y <= 0) return {};
    // Counted in 64 bits, as the product may overflow an int. Surplus bytes are ignored.
    const uint64_t count = uint64_t(size.x) * uint64_t(size.y);
    if (bytes.size() / 2 < count) return {};
    wxImage image(size, false);
    if (!image.IsOk()) return {};
    unsigned char* colours = image.GetData();
    for (size_t index = 0; index < count; ++index) {
        const unsigned word = uint8_t(bytes[2 * index]) | uint8_t(bytes[2 * index + 1]) << 8;
        // The cast cuts off the higher fields. The low bits stay 0, so white comes back as 248,
        // 252, 248.
        for (const auto [bits, shift] : rgb565Fields)
            *colours++ = static_cast<unsigned char>(word >> shift << (8 - bits));
    }
    return image;
}
