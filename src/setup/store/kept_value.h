#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "setup/store/store_values.h"

namespace Velmora5 {

/// An item's value as undo commands keep it: its bytes, and its position among the other values. Empty if the
/// item lacks the value.
class KeptValue {
  public:
    /// Copies the item's present value.
    KeptValue(ItemHandle item, uint16_t vid);

    uint16_t vid() const { return number; }
    /// True if the item's value is still the same.
    bool isHeldBy(ItemHandle item) const { return findBytes(item, number) == bytes; }

    /// Writes the kept values to an item, and keeps the item's former values instead. Throws VelmoraError.
    static void exchange(ItemHandle item, std::span<KeptValue> values);

  private:
    void writeTo(ItemHandle item) const;

    uint16_t number;
    uint16_t place = 0;
    std::optional<StoredBytes> bytes;
};

} // namespace Velmora5
