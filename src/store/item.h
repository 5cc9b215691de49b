#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "store/number_index.h"
#include "store/outcome.h"
#include "store/velmora5.h"

struct VM5_Item {};

namespace Velmora5 {

class Group;
class TreeSession;
class Value;
struct ResolvedReference;

/// An item of the tree: its values and the groups of its children, both in their order. Functions that change
/// the item return an error code. Unless the code is 0, nothing has changed.
class Item : public VM5_Item {
  public:
    /// Makes an item outside of the tree, without a group.
    explicit Item(TreeSession& session);
    ~Item();

    TreeSession& session() const { return owner; }
    /// The item's group, also for a detached item; null for the root.
    Group* group() const { return holder; }
    Item* parent() const;
    uint16_t tid() const;
    /// The index in its group. A detached item has its former index.
    int32_t position() const;
    /// True if the item, or an item above it, is detached.
    bool isDetached() const;

    const std::vector<Group*>& groups() const { return attachedGroups; }
    Group* findGroup(uint16_t tid) const;
    const std::vector<Value*>& values() const { return ownValues; }
    Value* findValue(uint16_t vid) const;

    uint32_t appendItems(uint16_t tid, uint32_t count);
    /// Appends a copy of the source to the children with the source's TID. Throws FileError.
    Outcome<Item*> appendCopy(const Item& source);
    /// Copies the source's values and children into this item. Throws FileError.
    uint32_t copyContents(const Item& source);
    uint32_t checkMove(uint32_t index) const;
    uint32_t move(uint32_t index);
    uint32_t changeTid(uint16_t tid);
    /// Destroys the item. If the session doesn't destroy removed items, an attached item is only detached.
    uint32_t remove();
    uint32_t removeItems(uint16_t tid);
    uint32_t detach();
    /// Attaches a detached item again, at the end of its group.
    uint32_t restore();

    /// Calls write(value) to change a value. A missing value is added first. If `write` throws, the item
    /// stays as it was.
    template <typename Write>
    void changeValue(uint16_t vid, Write write) {
        const Change change = beginChange(vid);
        try {
            write(change.value);
        } catch (...) {
            abandonChange(change);
            throw;
        }
        endChange(change);
    }
    uint32_t removeValue(uint16_t vid);
    /// Loads the values of this item and of all items below it, including detached ones, into memory. Throws
    /// FileError.
    void loadValues();
    /// Loads only the values of detached items, and of the items below them.
    void loadDetachedValues();

    /// The number of bytes that the item takes in a file, without its length field.
    uint64_t bodyLength() const { return lengthInFile; }
    /// True if the saved item has a VID_DATA_SIZE. Saving adds it if the item only has VID_DATA.
    bool hasDataSizeInFile() const;

    uint64_t valuesHash = 0; ///< 0 while it isn't known
    uint64_t treeHash = 0;   ///< 0 while it isn't known, and then also in all items and groups above
    std::unique_ptr<ResolvedReference> resolved; ///< where a reference leads; null while it isn't known
    void* clientPointer = nullptr;
    uint64_t fileOffset = 0;        ///< where the body begins in the file from which the item was read
    uint32_t storedBlockLength = 0; ///< the body's length, as that file tells it
    bool isBookmarked = false;      ///< true if a bookmark may lead to the item

  private:
    friend class Group;

    struct Change {
        Value& value;
        bool isNew;
        uint64_t lengthBefore;
    };
    Change beginChange(uint16_t vid);
    void abandonChange(const Change& change);
    void endChange(const Change& change);
    void valuesChanged(uint64_t lengthBefore, uint64_t lengthAfter) noexcept;
    uint64_t valueLengthInFile(uint16_t vid) const;

    struct Release;
    using LooseItem = std::unique_ptr<Item, Release>;
    LooseItem makeCopy(const Item& source) const;

    uint32_t roomFor(uint16_t tid) const;
    Group& groupFor(uint16_t tid);
    void attach(Group& group, LooseItem item);
    void detachGroup(Group& group);
    void destroyGroup(Group& group) noexcept;
    void treeChanged() noexcept;
    void bodyGrew(uint64_t difference) noexcept;

    TreeSession& owner;
    Group* holder = nullptr;
    std::vector<Group*> attachedGroups;
    std::vector<Group*> detachedGroups;
    std::vector<Value*> ownValues;
    NumberIndex<Group> groupsByTid; // only attached groups
    NumberIndex<Value> valuesByVid;
    uint64_t lengthInFile = 2;
    int32_t detachedPosition = -1;
    mutable uint32_t lastPosition = 0;
};

} // namespace Velmora5
