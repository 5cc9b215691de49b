#pragma once

#include <cstdint>
#include <vector>

#include "framework/base/string.h"

class SetupItemAdaptor;

namespace quor {
class Archive;
}

struct BitStringEntry {
    uint16_t priority = 0; ///< lower ones are tried first
    uint64_t mask = 0;
    quor::String string;

    void serialize(quor::Archive& archive);
};

/// Texts for the bits of a number.
struct BitStringTable {
    std::vector<BitStringEntry> items; ///< in the user's order
    bool matchOnValue = false;         ///< an entry's mask is the whole value, not bits that must be set
    uint64_t mask = 0;                 ///< the bits of the number that count; 0 for all

    /// The text for a number; null when no entry fits.
    const quor::String* find(uint64_t value) const;
    /// Whether no entry has a greater mask than one that is tried before it.
    bool masksDescending() const;

    /// Reads the texts of a sensor. An item without entries leaves those of the table, and gives false. Older
    /// items don't tell how to match: there, descending masks are whole values.
    bool load(const SetupItemAdaptor& item);
    /// Throws quor::narrow_cast_error for more than 65535 entries, and leaves the item alone then.
    void save(SetupItemAdaptor item) const;
    /// Moves the texts in the current element.
    void serialize(quor::Archive& archive);
};
