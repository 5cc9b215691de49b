#pragma once

#include <vector>

#include "framework/base/string.h"
#include "framework/base/tagged_number.h"

class SetupItemAdaptor;

namespace quor {
class Archive;
}

/// A table of texts for numbers.
struct FunctionString {
    struct Entry {
        quor::TaggedNumber input;
        quor::TaggedNumber output; ///< may be None
        quor::String text;
    };

    std::vector<Entry> entries;
    quor::String errorText; ///< for numbers without an entry

    void sortEntries();

    /// Reads the texts of a sensor, sorted by their inputs. If the item has no entries, keeps the present
    /// ones and returns false.
    bool load(const SetupItemAdaptor& item);
    /// Writes the texts to a sensor. Throws quor::narrow_cast_error for more than 65535 entries, before the
    /// item is changed.
    void save(SetupItemAdaptor item) const;
    /// Loads or saves the texts in the archive's current element.
    void serialize(quor::Archive& archive);
};
