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
    bool matchOnValue = false;         ///< a number must equal the mask, not only have its bits
    uint64_t mask = 0;                 ///< only these bits of the number are compared; 0 for all

    /// Returns the text for a number, or null if no entry fits.
    const quor::String* find(uint64_t value) const;
    /// True if the entries are tried in descending order of their masks.
    bool masksDescending() const;

    /// Reads the texts of a sensor. Keeps the present entries and returns false if the item has none.
    bool load(const SetupItemAdaptor& item);
    /// Writes the texts to a sensor.
    void save(SetupItemAdaptor item) const;
    /// Loads or saves the texts in the archive's current element.
    void serialize(quor::Archive& archive);
};
