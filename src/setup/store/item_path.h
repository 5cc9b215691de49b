#pragma once

#include <cstdint>

#include <boost/container/small_vector.hpp>

#include "store/velmora5.h"

/// The position of an item below the root of its store. Undo and redo use it to find the item, even after the
/// item was deleted and created again.
class ItemPath {
  public:
    struct Step {
        uint16_t tid;
        uint32_t index; ///< among the items of this TID
        bool operator==(const Step&) const = default;
    };
    using Steps = boost::container::small_vector<Step, 5>;

    /// Makes the path of the root.
    ItemPath() = default;
    explicit ItemPath(Velmora5::ItemHandle item);

    /// Returns the steps from the root down to the item.
    const Steps& steps() const { return stepsDown; }
    /// Returns the item at this path, or null if there is none.
    Velmora5::ItemHandle find(Velmora5::ItemHandle root) const;

    bool operator==(const ItemPath&) const = default;

  private:
    Steps stepsDown;
};
