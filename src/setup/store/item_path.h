#pragma once

#include <cstdint>

#include <boost/container/small_vector.hpp>

#include "store/velmora5.h"

/// Where an item stands below the root of its store. Undo and redo find it there again, also after it was
/// destroyed and made anew.
class ItemPath {
  public:
    struct Step {
        uint16_t tid;
        uint32_t index; ///< among the items of that TID
        bool operator==(const Step&) const = default;
    };
    using Steps = boost::container::small_vector<Step, 5>;

    /// The root's path.
    ItemPath() = default;
    explicit ItemPath(Velmora5::ItemHandle item);

    /// From the root down to the item.
    const Steps& steps() const { return stepsDown; }
    /// Null when no item stands there.
    Velmora5::ItemHandle find(Velmora5::ItemHandle root) const;

    bool operator==(const ItemPath&) const = default;

  private:
    Steps stepsDown;
};
