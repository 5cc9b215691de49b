#pragma once

#include <string_view>

#include "setup/store/item_node.h"
#include "setup/store/store_items.h"

/// Refers to an item of a bare store or of an open setup, for code that works with both. Changes to an item
/// of an open setup can be undone.
///
/// An adaptor of a bare store's item is valid as long as that item exists. An empty adaptor has no values and
/// no children.
class SetupItemAdaptor final : public ValueInterface {
  public:
    class ChildRange;

    SetupItemAdaptor() = default;
    SetupItemAdaptor(Velmora5::ItemHandle item) : item(item) {}
    SetupItemAdaptor(ItemNode::Pointer node) : node(std::move(node)) {}
    SetupItemAdaptor(ItemNode* node) : node(node) {}

    /// True if the adaptor refers to an item.
    explicit operator bool() const { return item || node; }
    bool operator==(const SetupItemAdaptor& other) const { return item == other.item && node == other.node; }
    /// Returns the item of the open setup, or null for an item of a bare store.
    const ItemNode::Pointer& setupNode() const { return node; }

    Velmora5::ItemHandle storeItem() const override { return node ? node->storeItem() : item; }
    bool setValue(uint16_t vid, std::span<const char> bytes) override;
    bool deleteValue(uint16_t vid) override;
    bool setUtf8(uint16_t vid, const std::string& text) override;
    bool setRawString(uint16_t vid, const std::string& text) override;
    bool insertData(std::span<const char> bytes) override;
    /// Uses a file as the item's data, and reads it each time the data are needed. Throws std::runtime_error
    /// for an item of an open setup.
    bool insertFile(const quor::String& name);

    /// Returns 0 if the adaptor is empty.
    uint16_t getTid() const;
    /// Returns an empty adaptor for the root.
    SetupItemAdaptor getParent() const;
    uint16_t itemCount(uint16_t tid) const;
    /// Returns the child of this TID at an index, or an empty adaptor past the end.
    SetupItemAdaptor getItem(uint16_t tid, uint32_t index) const;
    /// Returns the present children of this TID: `for (SetupItemAdaptor child : item.childRange(tid))`.
    ChildRange childRange(uint16_t tid) const;
    /// Appends a child and returns it, or an empty adaptor if that fails.
    SetupItemAdaptor appendItem(uint16_t tid);
    /// Appends or deletes children at the end until there are `count` of this TID.
    void setItemCount(uint16_t tid, size_t count);
    /// Deletes the item and all items below it. The adaptor is empty afterwards.
    void remove();

    /// Returns the item that the reference with this number leads to, or an empty adaptor.
    SetupItemAdaptor getReference(uint16_t number) const;
    /// Creates a reference, which finds its target by the value of `keyVid`. Throws quor::Exception.
    void createReference(uint16_t number, uint16_t keyVid, const ValueInterface& target);
    void removeReference(uint16_t number);
    /// Returns the child that holds the reference with this number, or an empty adaptor.
    SetupItemAdaptor findReferenceItem(uint16_t number) const;
    /// Creates a reference to the item of this TID whose value of `keyVid` is `key`. The item may be
    /// created later.
    void setReferenceByText(uint16_t number, uint16_t tid, uint16_t keyVid, const quor::String& key);

    /// Returns the first child of this TID with this name.
    SetupItemAdaptor findChild(uint16_t tid, const std::string& name) const;
    /// Returns the first child gauge with this name.
    SetupItemAdaptor findGauge(const std::string& name) const;
    /// Returns the child with TID_GROUP at an index, or an empty adaptor.
    SetupItemAdaptor getGroupItem(uint32_t index) const;
    /// Returns `getGroupItem(index)` of the first child gauge with this font.
    SetupItemAdaptor findFontGroup(const quor::String& font, uint32_t index) const;

  private:
    SetupItemAdaptor childAdaptor(Velmora5::ItemHandle child) const;

    Velmora5::ItemHandle item = nullptr; // at most one of `item` and `node` is set
    ItemNode::Pointer node;
};

/// Iterates over the children of one TID that an item had when the range was made.
class SetupItemAdaptor::ChildRange {
  public:
    using value_type = SetupItemAdaptor;
    using difference_type = std::ptrdiff_t;

    ChildRange(SetupItemAdaptor parent, uint16_t tid)
        : parent(std::move(parent)), items(this->parent.storeItem(), tid) {}

    /// Returns the next child, or an empty adaptor after the last one.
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
