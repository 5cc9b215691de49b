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

    /// Reads the texts of a sensor, sorted by their inputs. Keeps the present entries and returns false if
    /// the item has none.
    bool load(const SetupItemAdaptor& item);
    /// Writes the texts to a sensor.
    void save(SetupItemAdaptor item) const;
    /// Loads or saves the texts in the archive's current element.
    void serialize(quor::Archive& archive);
};
