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

    /// Returns the sample of the first entry with this value. Without such an entry, returns the sample of
    /// the last entry below the value or, if there is none, of the first entry.
    std::optional<uint64_t> find(const quor::TaggedNumber& value) const;
};

/// Builds an index of at most about 1024 samples, which are at least 64 samples apart. The index ends where
/// the values fall.
ValueIndex buildValueIndex(LogChannel& channel);

} // namespace qtr
