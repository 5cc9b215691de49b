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

/// An item of an open setup: its values, the groups of its children and its references to other items. Every
/// change is a step that can be undone, and an event for whoever listens.
///
/// A removed item reads as empty and takes no values. Whatever else needs the store throws
/// quor::ObjectExpiredException then.
class SetupItem final : public SetupNode, public ItemNode {
  public:
    ~SetupItem() override;

    // Where it stands

    quor::RCPtr<SetupItem> getParent() const override;
    /// The group that holds it. Null for the root and a removed item.
    quor::RCPtr<SetupGroup> getGroup() const;
    /// Its position in that group; -1 for the root and a removed item.
    int indexInGroup() const;
    /// False when there is no such position.
    bool moveTo(uint32_t index);
    void remove() override;
    /// The nearest item of a TID on the way up, beginning with this one; null when there is none.
    quor::RCPtr<SetupItem> findAncestorOfTid(uint16_t tid);
    /// Whether this is the other item or stands below it.
    bool isDescendantOf(const SetupItem& other) const;

    // Its children

    /// The TIDs of all children, in the store's order.
    std::vector<uint16_t> getTypeList() const;
    /// Groups are known in ascending order of TIDs. A group may be empty.
    uint32_t groupCount() const { return static_cast<uint32_t>(groups.size()); }
    quor::RCPtr<SetupGroup> groupAt(uint32_t index) const;
    /// Null when nobody needed the group so far.
    quor::RCPtr<SetupGroup> findGroup(uint16_t tid) const;
    /// Makes a group that is missing. The store isn't changed before the group gets its first item.
    quor::RCPtr<SetupGroup> getGroup(uint16_t tid);

    uint32_t itemCount(uint16_t tid) const;
    /// Null past the end.
    quor::RCPtr<SetupItem> itemAt(uint16_t tid, uint32_t index) const;
    /// A new last child.
    quor::RCPtr<SetupItem> appendItem(uint16_t tid);
    /// A new child at an index; past the end it becomes the last one.
    quor::RCPtr<SetupItem> insertItem(uint16_t tid, uint32_t index);
    /// The first child, which is made when there is none.
    quor::RCPtr<SetupItem> firstItem(uint16_t tid);
    /// Nothing happens when there is no such child.
    void removeItemAt(uint16_t tid, uint32_t index);
    void deleteItems(uint16_t tid);
    void deleteChildren();
    void deleteValuesExcept(std::span<const uint16_t> keptVids);
    /// Deletes all children and values.
    void clear();
    /// Deletes the last child of TID_GROUP.
    void removeLastGroup();

    /// The first child of a TID with this number. Throws quor::InternalException when the VID's values have
    /// another size.
    template <Velmora5::StoredNumber T>
    quor::RCPtr<SetupItem> findLocal(uint16_t tid, uint16_t vid, std::type_identity_t<T> number) const {
        return findLocalNumber(tid, vid, &number, sizeof number);
    }
    /// The first child of a TID with this text.
    quor::RCPtr<SetupItem> findLocalUtf8(uint16_t tid, uint16_t vid, const std::string& text) const;
    /// The same among all items below this one.
    quor::RCPtr<SetupItem> findUtf8(uint16_t tid, uint16_t vid, const std::string& text) const;

    // Copies. The other item may stand in any store.

    /// A new last child with all that the other item holds.
    quor::RCPtr<SetupItem> appendCopyOf(const ValueInterface& source);
    /// Takes over all values of the other item. Own values that it lacks stay.
    void copyValuesFrom(const ValueInterface& source);
    /// Takes over all values, and appends copies of all children.
    void copyFrom(const ValueInterface& source);
    /// Copies this item with all below it to the end of a store's item. Nobody is told of it.
    void copyInto(Velmora5::ItemHandle destination) const;
    /// A copy behind the last item of the group, with a name and an identifier of its own.
    quor::RCPtr<SetupItem> duplicate(const quor::String& name);

    // Comparison. None of these asks where the items stand.

    bool isValueEqual(uint16_t vid, const ValueInterface& other) const;
    bool areValuesEqual(const ValueInterface& other) const;
    /// Whether all below both items is equal.
    bool isTreeEqual(const ValueInterface& other) const;
    bool isEqual(const ValueInterface& other) const;
    /// 0 for a value that the item lacks.
    uint64_t getValueHash(uint16_t vid) const;

    // References to other items, by numbers. setup/model/item_references.h has more.

    /// The item that a reference leads to; null without one.
    quor::RCPtr<SetupItem> getReference(uint16_t number) const;
    /// The value by which a reference finds its target; 0 without one.
    uint16_t getReferenceVid(uint16_t number) const;
    /// Whether there is such a reference, even if it leads nowhere.
    bool hasReference(uint16_t number) const { return bool(findReferenceItem(number)); }
    /// The child that holds a reference; null without one.
    quor::RCPtr<SetupItem> findReferenceItem(uint16_t number) const;
    /// Refers to an item by its name, or removes the reference for null. What fits already isn't written.
    void setReference(uint16_t number, const quor::RCPtr<SetupItem>& target);
    void createReference(uint16_t number, uint16_t keyVid, const ValueInterface& target) override;
    void removeReference(uint16_t number) override;

    /// The children of other items by which these refer to this one.
    std::vector<quor::RCPtr<SetupItem>> getReferrers() const;
    /// Whether one of them is accepted. Those behind it aren't looked at.
    bool hasReferrer(const std::function<bool(SetupItem&)>& accepts) const;
    bool isUnreferenced() const;
    /// Whether nothing but the listed references leads here.
    bool areReferrersAllIn(std::span<const quor::RCPtr<SetupItem>> listed) const;
    /// Whether there was a reference to remove.
    bool removeReferrers();
    /// Whether the item is gone now.
    bool removeIfUnreferenced();

    // Values

    /// Changes the name, also where references use it to find this item.
    void setName(const quor::String& name);
    bool isPredefined() const;
    /// What lists of findings call it: a screen by its title, anything else an item.
    quor::String displayName() const;

    Velmora5::ItemHandle storeItem() const override { return handle; }
    bool setValue(uint16_t vid, std::span<const char> bytes) override;
    bool deleteValue(uint16_t vid) override;
    bool setUtf8(uint16_t vid, const std::string& text) override;
    bool setRawString(uint16_t vid, const std::string& text) override;
    bool insertData(std::span<const char> bytes) override;

    /// The channel that stands over this item, if any. Throws quor::InternalException when another one still
    /// does.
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

    /// Makes the nodes of all items below this one.
    void load();
    /// Leaves the setup with all below it, whose store items are gone.
    void expire();
    void raiseValueChanged();

    template <class Write>
    bool change(Write write);
    quor::RCPtr<SetupItem> findLocalNumber(uint16_t tid, uint16_t vid, const void* number,
                                           uint32_t size) const;
    std::vector<quor::RCPtr<SetupGroup>>::const_iterator groupPlace(uint16_t tid) const;
    Velmora5::ItemHandle requireStoreItem() const;

    SetupGroup* group;           // null for the root and a removed item
    Velmora5::ItemHandle handle; // null once it was removed
    std::vector<quor::RCPtr<SetupGroup>> groups;
    quor::GuardedPtr<SetupChannel> channel;
};
