#pragma once

#include <boost/container/small_vector.hpp>
#include <cstdint>
#include <map>
#include <unordered_map>
#include <vector>

namespace Velmora5 {

class Item;
class Value;

/// Finds items by their values without a search. It begins to file the values of a VID when it is first asked
/// for one; from then on the tree tells it of every change. It files nothing that isn't part of the tree
/// (Item::isDetached), though it is told of values there too, and it takes no notice when something leaves
/// that it never filed. References whose keys it has filed forget where they lead once that may have changed.
class FindIndex {
  public:
    /// The items of a TID whose value is equivalent to this one, in no order. Throws FileError.
    std::vector<Item*> find(uint16_t tid, Value& value);
    /// Whether there is such an item, of any TID if it is 0. Throws FileError.
    bool contains(uint16_t tid, Value& value);
    /// Another one whenever items or groups of the tree have changed places; never 0.
    uint64_t order() const { return currentOrder; }

    /// The item has become part of the tree, with all that is attached below it.
    void itemArrived(Item& item) noexcept;
    /// It is about to leave the tree or to change its TID.
    void itemLeaving(Item& item) noexcept;
    /// A value was set.
    void valueArrived(Value& value) noexcept;
    /// It is about to change or to be deleted.
    void valueLeaving(Value& value) noexcept;
    /// Items or groups of the tree have changed places.
    void orderChanged() noexcept { ++currentOrder; }
    /// The whole tree is about to be destroyed.
    void clear() noexcept;

  private:
    /// Values with the same hash. Each knows its place here, so that one of many leaves as quickly as the
    /// only one.
    using Shelf = boost::container::small_vector<Value*, 1>;
    using Shelves = std::unordered_map<uint64_t, Shelf>;
    /// By TID.
    using Entry = std::map<uint16_t, Shelves>;
    using Entries = std::unordered_map<uint16_t, Entry>;

    Entry& entryFor(const Value& value);
    static void file(Entry& entry, Value& value);
    static void fileAll(Entry& entry, uint16_t vid, Item& item);
    void tryToFile(Value& value) noexcept;
    void drop(Entries::iterator entry) noexcept;
    static void forgetTargets(const Entry& entry, const Value& value) noexcept;

    Entries entries; ///< by VID
    uint64_t currentOrder = 1;
};

} // namespace Velmora5
