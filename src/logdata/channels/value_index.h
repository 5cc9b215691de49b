#pragma once

#include <optional>
#include <vector>

#include "framework/base/tagged_number.h"

namespace qtr {

class LogChannel;

/// Some samples of a channel whose values rise, such as time or distance. They show roughly where a value is.
struct ValueIndex {
    struct Entry {
        quor::TaggedNumber value;
        uint64_t index;
    };

    std::vector<Entry> entries;

    /// Returns the sample from which to search for the value.
    std::optional<uint64_t> find(const quor::TaggedNumber& value) const;
};

/// Builds an index of at most about 1024 samples. The index ends where the values fall.
ValueIndex buildValueIndex(LogChannel& channel);

} // namespace qtr
