#pragma once

#include <boost/container/small_vector.hpp>
#include <cstdint>
#include <map>
#include <unordered_map>
#include <vector>

namespace Velmora5 {

class Item;
class Value;

/// Finds items by their values without a search. The values of a VID are indexed when the VID is first looked
/// for. From then on, the tree reports every change. Detached items aren't indexed. When a change may give a
/// reference another target, the index clears the target that the reference remembers.
class FindIndex {
  public:
    /// Returns the items of a TID whose value is equivalent to this one, in no particular order. Throws
    /// FileError.
    std::vector<Item*> find(uint16_t tid, Value& value);
    /// True if an item of a TID has an equivalent value. TID 0 stands for any TID. Throws FileError.
    bool contains(uint16_t tid, Value& value);
    /// A number that changes whenever items or groups of the tree change places; never 0.
    uint64_t order() const { return currentOrder; }

    /// Call after an item has joined the tree, with all that is attached below it.
    void itemArrived(Item& item) noexcept;
    /// Call before an item leaves the tree or changes its TID.
    void itemLeaving(Item& item) noexcept;
    /// Call after a value has been set.
    void valueArrived(Value& value) noexcept;
    /// Call before a value changes or is deleted.
    void valueLeaving(Value& value) noexcept;
    /// Call after items or groups of the tree have changed places.
    void orderChanged() noexcept { ++currentOrder; }
    /// Call before the whole tree is destroyed.
    void clear() noexcept;

  private:
    /// Values with the same hash.
    using Shelf = boost::container::small_vector<Value*, 1>;
    using Shelves = std::unordered_map<uint64_t, Shelf>;
    /// The shelves of one VID, by TID.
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
