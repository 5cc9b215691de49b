#pragma once

#include <cstdint>
#include <vector>

#include "framework/base/string.h"

class SetupItemAdaptor;

namespace quor {
class Archive;
}

struct BitStringEntry {
    uint16_t priority = 0; ///< entries with lower numbers are tried first
    uint64_t mask = 0;
    quor::String string;

    void serialize(quor::Archive& archive);
};

/// A table of texts for the bits of a number.
struct BitStringTable {
    std::vector<BitStringEntry> items; ///< in the user's order
    bool matchOnValue = false;         ///< masks are whole values, not just bits that must be set
    uint64_t mask = 0;                 ///< only these bits of the number are compared; 0 for all

    /// Returns the text for a number, or null if no entry fits.
    const quor::String* find(uint64_t value) const;
    /// True if the entries are tried in descending order of their masks.
    bool masksDescending() const;

    /// Reads the texts of a sensor. If the item has no entries, keeps the present ones and returns false.
    /// Older items don't store `matchOnValue`: it is then true if the masks are descending.
    bool load(const SetupItemAdaptor& item);
    /// Writes the texts to a sensor. Throws quor::narrow_cast_error for more than 65535 entries, before the
    /// item is changed.
    void save(SetupItemAdaptor item) const;
    /// Loads or saves the texts in the archive's current element.
    void serialize(quor::Archive& archive);
};
