#include "can/layout/can_message_layout.h"

#include <map>

using Mask = quor::CanBitField::Mask;

namespace {

/// The bits that a set of fields uses.
struct BitUsage {
    Mask once; ///< used by at least one field
    Mask twice;

    void add(const Mask& bits) {
        twice |= once & bits;
        once |= bits;
    }
};

} // namespace

std::vector<int> CanMessageLayout::overlapsOf(int field) const {
    const std::optional<uint32_t> value = fields[field].multiplexValue;
    const Mask bits = fields[field].bits.mask();
    std::vector<int> found;
    for (int other = 0; other < int(fields.size()); ++other) {
        const std::optional<uint32_t> otherValue = fields[other].multiplexValue;
        const bool shareFrames = !value || !otherValue || value == otherValue;
        if (other != field && shareFrames && (bits & fields[other].bits.mask()).any()) found.push_back(other);
    }
    return found;
}

bool CanMessageLayout::cross(int field, int other) const {
    const Mask own = fields[field].bits.mask(), others = fields[other].bits.mask();
    return (own & ~others).any() && (others & ~own).any();
}

std::vector<bool> CanMessageLayout::findOverlapping() const {
    BitUsage all;
    std::map<std::optional<uint32_t>, BitUsage> byValue;
    std::vector<Mask> masks;
    for (const Field& field : fields) {
        const Mask& bits = masks.emplace_back(field.bits.mask());
        all.add(bits);
        byValue[field.multiplexValue].add(bits);
    }
    const Mask inEveryFrame = byValue[std::nullopt].once;
    std::vector<bool> overlapping;
    for (size_t field = 0; field < fields.size(); ++field) {
        const std::optional<uint32_t> value = fields[field].multiplexValue;
        const Mask shared = value ? inEveryFrame | byValue[value].twice : all.twice;
        overlapping.push_back((masks[field] & shared).any());
    }
    return overlapping;
}
