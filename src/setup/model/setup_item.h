#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "framework/base/guarded_object.h"
#include "setup/model/setup_node.h"
#include "setup/store/item_node.h"

class SetupChannel;
class SetupGroup;
class VelmoraUndoProxy;

/// An item of an open setup, with its values, the groups of its children, and its references to other items.
/// Every change can be undone, and causes an event.
///
/// A removed item is empty, and writing values to it fails. Many other functions then throw
/// quor::ObjectExpiredException.
class SetupItem final : public SetupNode, public ItemNode {
  public:
    ~SetupItem() override;

    // Its position

    quor::RCPtr<SetupItem> getParent() const override;
    /// Returns the group that contains this item. Null for the root and for a removed item.
    quor::RCPtr<SetupGroup> getGroup() const;
    /// Returns the position of this item in its group. -1 for the root and for a removed item.
    int indexInGroup() const;
    /// Moves the item within its group. False if there is no such position.
    bool moveTo(uint32_t index);
    void remove() override;
    /// Returns this item or its nearest ancestor that has this TID. Null if there is none.
    quor::RCPtr<SetupItem> findAncestorOfTid(uint16_t tid);
    /// True if this is the other item, or is below it.
    bool isDescendantOf(const SetupItem& other) const;

    // Its children

    /// Returns the TIDs of all children, in the store's order.
    std::vector<uint16_t> getTypeList() const;
    /// Returns the number of groups. They are sorted by TID, and may be empty.
    uint32_t groupCount() const { return static_cast<uint32_t>(groups.size()); }
    quor::RCPtr<SetupGroup> groupAt(uint32_t index) const;
    /// Returns null if the group hasn't been created yet.
    quor::RCPtr<SetupGroup> findGroup(uint16_t tid) const;
    /// Returns a group, and creates it if needed.
    quor::RCPtr<SetupGroup> getGroup(uint16_t tid);

    uint32_t itemCount(uint16_t tid) const;
    /// Returns null past the end.
    quor::RCPtr<SetupItem> itemAt(uint16_t tid, uint32_t index) const;
    quor::RCPtr<SetupItem> appendItem(uint16_t tid);
    /// Inserts a child at an index, or at the end if the index is past the end.
    quor::RCPtr<SetupItem> insertItem(uint16_t tid, uint32_t index);
    /// Returns the first child of this TID. Appends one if there is none.
    quor::RCPtr<SetupItem> firstItem(uint16_t tid);
    /// Does nothing if there is no such child.
    void removeItemAt(uint16_t tid, uint32_t index);
    void deleteItems(uint16_t tid);
    void deleteChildren();
    void deleteValuesExcept(std::span<const uint16_t> keptVids);
    /// Deletes all children and values.
    void clear();
    /// Deletes the last child of TID_GROUP.
    void removeLastGroup();

    /// Returns the first child of this TID with this number, or null.
    template <Velmora5::StoredNumber T>
    quor::RCPtr<SetupItem> findLocal(uint16_t tid, uint16_t vid, std::type_identity_t<T> number) const {
        return findLocalNumber(tid, vid, &number, sizeof number);
    }
    /// Returns the first child of this TID with this text, or null.
    quor::RCPtr<SetupItem> findLocalUtf8(uint16_t tid, uint16_t vid, const std::string& text) const;
    /// Returns the first item below this one with this TID and text, or null.
    quor::RCPtr<SetupItem> findUtf8(uint16_t tid, uint16_t vid, const std::string& text) const;

    // Copies. The other item may belong to any store.

    /// Appends a copy of the other item with all items below it.
    quor::RCPtr<SetupItem> appendCopyOf(const ValueInterface& source);
    /// Copies all values of the other item. Values that the other item lacks stay unchanged.
    void copyValuesFrom(const ValueInterface& source);
    /// Copies all values of the other item, and appends copies of all its children.
    void copyFrom(const ValueInterface& source);
    /// Appends a copy of this item and all items below it to an item of a store. Causes no events.
    void copyInto(Velmora5::ItemHandle destination) const;
    /// Appends a copy to this item's group, with another name and a new identifier.
    quor::RCPtr<SetupItem> duplicate(const quor::String& name);

    // Comparisons. They ignore the positions of the two items.

    bool isValueEqual(uint16_t vid, const ValueInterface& other) const;
    bool areValuesEqual(const ValueInterface& other) const;
    /// True if the items below both are equal.
    bool isTreeEqual(const ValueInterface& other) const;
    bool isEqual(const ValueInterface& other) const;
    /// Returns 0 if the item lacks the value.
    uint64_t getValueHash(uint16_t vid) const;

    // References to other items. Each has a number. setup/model/item_references.h has more functions.

    /// Returns the item that a reference leads to, or null.
    quor::RCPtr<SetupItem> getReference(uint16_t number) const;
    /// True if the reference exists, even if its target doesn't.
    bool hasReference(uint16_t number) const { return bool(findReferenceItem(number)); }
    /// Returns the child that holds a reference, or null.
    quor::RCPtr<SetupItem> findReferenceItem(uint16_t number) const;
    /// Creates a reference by the target's name, or removes the reference if the target is null.
    void setReference(uint16_t number, const quor::RCPtr<SetupItem>& target);
    void createReference(uint16_t number, uint16_t keyVid, const ValueInterface& target) override;
    void removeReference(uint16_t number) override;

    /// Returns the references that lead to this item. Each is a child of the item that refers to this one.
    std::vector<quor::RCPtr<SetupItem>> getReferrers() const;
    /// True if `accepts` returns true for one of the references to this item.
    bool hasReferrer(const std::function<bool(SetupItem&)>& accepts) const;
    bool isUnreferenced() const;
    /// Removes all references to this item. True if there were any.
    bool removeReferrers();
    /// Removes this item if there are no references to it. True if it was removed.
    bool removeIfUnreferenced();

    // Values

    /// Changes the name, and updates the references that find this item by its name.
    void setName(const quor::String& name);
    bool isPredefined() const;
    /// Returns the title of a screen, or "Item" for any other item.
    quor::String displayName() const;

    Velmora5::ItemHandle storeItem() const override { return handle; }
    bool setValue(uint16_t vid, std::span<const char> bytes) override;
    bool deleteValue(uint16_t vid) override;
    bool setUtf8(uint16_t vid, const std::string& text) override;
    bool setRawString(uint16_t vid, const std::string& text) override;
    bool insertData(std::span<const char> bytes) override;

    /// Returns the channel object of this item, or null.
    SetupChannel* getChannel() const { return channel.get(); }
    void linkChannel(const quor::GuardedPtr<SetupChannel>& channel);

  private:
    friend class Setup;
    friend class SetupGroup;

    /// The group is null for the root.
    SetupItem(Setup& setup, SetupGroup* group, uint16_t tid, Velmora5::ItemHandle handle);

    Pointer parentNode() const override { return getParent(); }
    Pointer childNode(uint16_t tid, uint32_t index) const override { return itemAt(tid, index); }
    Pointer appendNode(uint16_t tid) override;
    Pointer referencedNode(uint16_t number) const override { return getReference(number); }
    SetupNode* nodeAbove() const override;

    /// Creates the nodes for all items below this one.
    void load();
    /// Marks this node and all nodes below it as removed. Doesn't change the store.
    void expire();
    void raiseValueChanged();

    template <class Write>
    bool change(Write write);
    quor::RCPtr<SetupItem> findLocalNumber(uint16_t tid, uint16_t vid, const void* number,
                                           uint32_t size) const;
    std::vector<quor::RCPtr<SetupGroup>>::const_iterator groupPlace(uint16_t tid) const;
    Velmora5::ItemHandle requireStoreItem() const;

    SetupGroup* group;           // null for the root and for a removed item
    Velmora5::ItemHandle handle; // null if the item was removed
    std::vector<quor::RCPtr<SetupGroup>> groups;
    quor::GuardedPtr<SetupChannel> channel;
};
