#pragma once

namespace Velmora5 {

class Item;
class Value;

/// Finds items by their values, and references by what they refer to. The tree tells it of every change. It
/// files nothing that isn't part of the tree (Item::isDetached), though it is told of values there too, and
/// it takes no notice when something leaves that it never filed.
class FindIndex {
  public:
    /// The item has become part of the tree, with all that is attached below it.
    void itemArrived(Item& item);
    /// It is about to leave the tree or to change its TID.
    void itemLeaving(Item& item) noexcept;
    /// A value was set.
    void valueArrived(Value& value);
    /// It is about to change or to be deleted.
    void valueLeaving(Value& value) noexcept;
    /// The whole tree is about to be destroyed.
    void clear() noexcept;
};

} // namespace Velmora5
