/*
 * Takes values of a channel at even distances while they rise, and finds the sample position that
 * belongs to the entry nearest below a value.
 */
#include "logdata/channels/value_index.h"

#include <algorithm>

#include "logdata/channels/math_channel_reader.h"

namespace qtr {

std::optional<uint64_t> ValueIndex::find(const quor::TaggedNumber& value) const {
    if (entries.empty()) return std::nullopt;
    const auto found =
        std::ranges::partition_point(entries, [&](const Entry& entry) { return entry.value < value; });
    // An equal entry is taken itself, and a value below all entries gets the first; otherwise the
    // entry before is the last one below the value.
    const bool isRight = found == entries.begin() || (found != entries.end() && found->value == value);
    return (isRight ? found : std::prev(found))->index;
}

ValueIndex buildValueIndex(LogChannel& channel) {
    MathChannelReader reader(&channel, MathChannelReader::Leading::Omitted, 1);
    // With fewer than 64 samples the index stays empty. 1000 samples give 15 steps of 66.
    const uint64_t count = reader.sampleCount(), steps = std::min<uint64_t>(count / 64, 1024);
    ValueIndex index;
    if (steps == 0) return index;
    for (bool hasSample = reader.seek(0); hasSample; hasSample = reader.advance(count / steps)) {
        const quor::TaggedNumber value = reader.valueAtCursor();
        if (value.isInvalid()) continue; // an invalid value can't be sorted
        // find needs ascending entries, so the index ends where the values first fall.
        if (!index.entries.empty() && value < index.entries.back().value) break;
        index.entries.push_back({value, reader.position()});
    }
    return index;
}

} // namespace qtr
