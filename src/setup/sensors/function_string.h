#pragma once

#include <vector>

#include "framework/base/string.h"
#include "framework/base/tagged_number.h"

class SetupItemAdaptor;

namespace quor {
class Archive;
}

/// Texts for numbers.
struct FunctionString {
    struct Entry {
        quor::TaggedNumber input;
        quor::TaggedNumber output; ///< may be none
        quor::String text;
    };

    std::vector<Entry> entries;
    quor::String errorText; ///< for numbers without an entry

    void sortEntries();

    /// Reads the texts of a sensor, in the order of their inputs. An item without entries leaves those of the
    /// table, and gives false.
    bool load(const SetupItemAdaptor& item);
    /// Throws quor::narrow_cast_error for more than 65535 entries, and leaves the item alone then.
    void save(SetupItemAdaptor item) const;
    /// Moves the texts in the current element, in their order.
    void serialize(quor::Archive& archive);
};
