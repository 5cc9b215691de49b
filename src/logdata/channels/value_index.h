#pragma once

#include <optional>
#include <vector>

#include "framework/base/tagged_number.h"

namespace qtr {

class LogChannel;

/// Some samples of a channel that rises, such as time or distance: enough to find a value roughly.
struct ValueIndex {
    struct Entry {
        quor::TaggedNumber value;
        uint64_t index;
    };

    std::vector<Entry> entries;

    /// The sample of the first entry with this value, or of the last one below it, or else of the first.
    std::optional<uint64_t> find(const quor::TaggedNumber& value) const;
};

/// Of about 1024 samples, at most every 64th. It ends where the channel falls.
ValueIndex buildValueIndex(LogChannel& channel);

} // namespace qtr
