#include "ecu/model/dimensions.h"

#include <algorithm>

#include "framework/base/exception.h"

namespace quorcom {

namespace {

bool isKnownMode(IndexMode mode) {
    return mode == IndexMode::FirstVariesFastest || mode == IndexMode::LastVariesFastest;
}

} // namespace

Dimensions::Dimensions(std::initializer_list<uint32_t> numbers) {
    for (const uint32_t number : numbers) append(number);
}

void Dimensions::append(uint32_t number) {
    entries.at(count) = number;
    ++count;
}

uint32_t Dimensions::fastest(uint32_t rank, IndexMode mode) const {
    return mode == IndexMode::FirstVariesFastest ? rank : count - 1 - rank;
}

std::optional<uint64_t> Dimensions::toOffset(const Dimensions& position, IndexMode mode) const {
    if (empty()) return 0;
    if (position.count != count) throw quor::Exception("Dimensions::toOffset axis count mismatch");
    if (!isKnownMode(mode)) throw quor::Exception("Dimensions::toOffset IndexMode not supported");
    uint64_t offset = 0, stride = 1;
    for (uint32_t rank = 0; rank < count; ++rank) {
        const uint32_t dimension = fastest(rank, mode);
        if (position[dimension] >= entries[dimension]) return std::nullopt;
        offset += stride * position[dimension];
        stride *= entries[dimension];
    }
    return offset;
}

Dimensions Dimensions::offsetToAxes(uint64_t offset, IndexMode mode) const {
    if (!isKnownMode(mode)) throw quor::Exception("Dimensions::offsetToAxes IndexMode not supported");
    Dimensions position = *this;
    for (uint32_t rank = 0; rank < count; ++rank) {
        const uint32_t dimension = fastest(rank, mode);
        const uint32_t length = std::max(entries[dimension], 1U);
        position.entries[dimension] = uint32_t(offset % length);
        offset /= length;
    }
    return position;
}

uint32_t Dimensions::product() const {
    uint64_t elements = 1;
    for (const uint32_t length : *this) elements = std::min<uint64_t>(elements * length, UINT32_MAX);
    return uint32_t(elements);
}

} // namespace quorcom
