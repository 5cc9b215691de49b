#pragma once

#include <string_view>

#include "setup/store/item_node.h"
#include "setup/store/store_items.h"

/// An item that is passed on by value: one of a bare store, or one of an open setup, where every change can
/// be undone. Code that serves both takes a SetupItemAdaptor.
///
/// An adaptor of a store's item is valid as long as that item. One of an open setup's item keeps it alive,
/// though without values once it was removed. An empty adaptor stands for no item: it has no values and no
/// children.
class SetupItemAdaptor final : public ValueInterface {
  public:
    class ChildRange;

    SetupItemAdaptor() = default;
    SetupItemAdaptor(Velmora5::ItemHandle item) : item(item) {}
    SetupItemAdaptor(ItemNode::Pointer node) : node(std::move(node)) {}
    SetupItemAdaptor(ItemNode* node) : node(node) {}

    /// Whether it stands for an item.
    explicit operator bool() const { return item || node; }
    bool operator==(const SetupItemAdaptor& other) const { return item == other.item && node == other.node; }
    /// The item of the open setup; null for one of a bare store.
    const ItemNode::Pointer& setupNode() const { return node; }

    Velmora5::ItemHandle storeItem() const override { return node ? node->storeItem() : item; }
    bool setValue(uint16_t vid, std::span<const char> bytes) override;
    bool deleteValue(uint16_t vid) override;
    bool setUtf8(uint16_t vid, const std::string& text) override;
    bool setRawString(uint16_t vid, const std::string& text) override;
    bool insertData(std::span<const char> bytes) override;
    /// Makes a file the item's data, which is read whenever the data are asked for. An item of an open setup
    /// can't depend on a file: it throws std::runtime_error.
    bool insertFile(const quor::String& name);

    /// 0 for no item.
    uint16_t getTid() const;
    /// Empty at the top.
    SetupItemAdaptor getParent() const;
    uint16_t itemCount(uint16_t tid) const;
    /// The child of a TID at an index; empty past the end.
    SetupItemAdaptor getItem(uint16_t tid, uint32_t index) const;
    /// All children of a TID that stand there now: `for (SetupItemAdaptor child : item.childRange(tid))`.
    ChildRange childRange(uint16_t tid) const;
    /// A new last child; empty when there can't be one.
    SetupItemAdaptor appendItem(uint16_t tid);
    /// Appends or deletes last children until there are so many of a TID. Throws quor::narrow_cast_error for
    /// more than an item can have, and changes nothing then.
    void setItemCount(uint16_t tid, size_t count);
    /// Deletes the item with all below it. The adaptor is empty afterwards.
    void remove();

    /// The item that a numbered reference leads to, or none.
    SetupItemAdaptor getReference(uint16_t number) const;
    /// Refers to an item by its TID and its value of the key VID. Throws quor::Exception when that fails.
    void createReference(uint16_t number, uint16_t keyVid, const ValueInterface& target);
    void removeReference(uint16_t number);
    /// The child that holds a reference; empty without one.
    SetupItemAdaptor findReferenceItem(uint16_t number) const;
    /// Refers to an item that may not exist yet, by its TID and the text that it has as its key VID.
    void setReferenceByText(uint16_t number, uint16_t tid, uint16_t keyVid, const quor::String& key);

    /// The first child of a TID with this name.
    SetupItemAdaptor findChild(uint16_t tid, const std::string& name) const;
    /// The first gauge of this name among the children.
    SetupItemAdaptor findGauge(const std::string& name) const;
    /// The entry at an index of the list that this item keeps.
    SetupItemAdaptor getGroupItem(uint32_t index) const;
    /// The entry at an index below the first child gauge with this font.
    SetupItemAdaptor findFontGroup(const quor::String& font, uint32_t index) const;

  private:
    SetupItemAdaptor childAdaptor(Velmora5::ItemHandle child) const;

    Velmora5::ItemHandle item = nullptr; // at most one of the two is set
    ItemNode::Pointer node;
};

/// Walks over an item's children of one TID, those that stood there when it was made.
class SetupItemAdaptor::ChildRange {
  public:
    using value_type = SetupItemAdaptor;
    using difference_type = std::ptrdiff_t;

    ChildRange(SetupItemAdaptor parent, uint16_t tid)
        : parent(std::move(parent)), items(this->parent.storeItem(), tid) {}

    /// Empty behind the last child.
    SetupItemAdaptor next();

    ChildRange begin() const;
    std::default_sentinel_t end() const { return {}; }
    SetupItemAdaptor operator*() const { return parent.childAdaptor(*items); }
    ChildRange& operator++() {
        ++items;
        return *this;
    }
    void operator++(int) { ++items; }
    bool operator==(std::default_sentinel_t end) const { return items == end; }

  private:
    SetupItemAdaptor parent;
    Velmora5::ItemIterator items;
};
