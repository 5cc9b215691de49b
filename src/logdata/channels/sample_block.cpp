/*
 * Fetches raw samples into cells and decodes them. `fetch` and `fetchAll` both use `fetchSamples`,
 * which picks a fetcher by the value's size and then runs the layout's bit operations;
 * `convertGeneric` adds the conversion to numbers. The layout must be set before `resize`, which
 * takes the sample size from it.
 */
#include "logdata/channels/sample_block.h"

#include <algorithm>
#include <cstring>
#include <span>

namespace qtr {

using quor::TaggedNumber;

namespace {

TaggedNumber::Tag tagOfStorage(RawType type) {
    if (type >= recordRawType) return TaggedNumber::UInt64;
    // A 3-byte sample becomes a 4-byte number, since `fetchWords` has already extended its sign.
    return TaggedNumber::Tag((type & TaggedNumber::sizeMask) == 3 ? type + 1 : type);
}

/// Fetches raw samples. `size` is a template parameter to make this fast.
template <size_t size>
void fetchWords(const uint8_t* bytes, size_t stride, RawType type, std::span<TaggedNumber> cells) {
    const TaggedNumber::Tag tag = tagOfStorage(type);
    const uint64_t signBit = tag & TaggedNumber::signedFlag ? uint64_t(1) << (8 * size - 1) : 0;
    for (size_t index = 0; index < cells.size(); ++index) {
        uint64_t word = 0;
        // Copies to the low end of the word, which needs a little-endian machine. The upper bytes
        // stay 0 until the sign is extended.
        std::memcpy(&word, bytes + index * stride, size);
        cells[index] = {extendSign(word, signBit), tag};
    }
}
static_assert(std::endian::native == std::endian::little);

constexpr decltype(&fetchWords<1>) wordFetchers[] = {fetchWords<1>, fetchWords<2>, fetchWords<3>,
                                                     fetchWords<4>, fetchWords<5>, fetchWords<6>,
                                                     fetchWords<7>, fetchWords<8>};

void fetchSamples(const SampleBlock& block, size_t first, std::span<TaggedNumber> cells) {
    const RawSampleLayout& layout = block.layout;
    const bool isRecord = layout.decodeType == recordRawType;
    const size_t stride = layout.rawBytes(), size = isRecord ? layout.byteLength : stride;
    const size_t start = first * stride + (isRecord ? layout.byteOffset : 0);
    const bool hasAny = stride != 0 && size >= 1 && size <= 8 && start + size <= block.raw.size();
    // The last record needs just its value's bytes, not a full stride: 10 raw bytes with stride 4
    // and size 2 give (10 - 2) / 4 + 1 = 3 samples. `hasAny` keeps the subtraction from wrapping.
    const size_t count = hasAny ? std::min(cells.size(), (block.raw.size() - start - size) / stride + 1) : 0;

    if (hasAny) wordFetchers[size - 1](&block.raw[start], stride, layout.decodeType, cells.first(count));
    if (!layout.operations.empty())
        for (TaggedNumber& cell : cells.first(count)) cell.payload = layout.decode(cell.payload);
    std::ranges::fill(cells.subspan(count), TaggedNumber());
}

} // namespace

void SampleBlock::resize(size_t count, bool withTimes) {
    raw.resize(count * layout.rawBytes());
    cells.resize(count);
    times.resize(withTimes ? count : 0);
}

void SampleBlock::fillTimes(uint64_t firstIndex, size_t count, LogTime period) {
    // Multiplying by the index avoids a sum that would carry errors along.
    for (size_t index = 0; index < std::min(count, times.size()); ++index)
        times[index] = LogTime((firstIndex + index) * uint64_t(period));
}

TaggedNumber SampleBlock::fetch(size_t index) const {
    TaggedNumber sample;
    fetchSamples(*this, index, {&sample, 1});
    return sample;
}

void SampleBlock::fetchAll() {
    fetchSamples(*this, 0, cells);
}

void SampleBlock::convertGeneric() {
    if (!hasRaw()) return;
    fetchAll();
    // `toNumber` would return unsigned samples unchanged.
    if (layout.arithmetic == Arithmetic::Unsigned) return;
    for (TaggedNumber& cell : cells) cell = layout.toNumber(cell);
}

} // namespace qtr
