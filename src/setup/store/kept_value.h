#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "setup/store/store_values.h"

namespace Velmora5 {

/// A value of an item, or that it had none, to its last byte and with its place among the others: what undo
/// needs.
class KeptValue {
  public:
    /// Keeps the present one.
    KeptValue(ItemHandle item, uint16_t vid);

    uint16_t vid() const { return number; }
    /// Whether the item's value is still the same.
    bool isHeldBy(ItemHandle item) const { return findBytes(item, number) == bytes; }

    /// Gives an item the kept values, and keeps those that it had. Throws VelmoraError.
    static void exchange(ItemHandle item, std::span<KeptValue> values);

  private:
    void writeTo(ItemHandle item) const;

    uint16_t number;
    uint16_t place = 0;
    std::optional<StoredBytes> bytes;
};

} // namespace Velmora5
