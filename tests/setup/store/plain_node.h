/*
 * Forwards the item interface to store calls on one handle, so code written against ItemNode can
 * run over a bare session. Navigation wraps the handle it finds in a new node, and a null handle
 * becomes a null pointer.
 */
#pragma once

#include <utility>

#include "setup/store/item_node.h"
#include "setup/store/store_items.h"

/// Stands in for an item of an open setup, over a store that the test owns. Counts the writes.
class PlainNode : public ItemNode {
  public:
    explicit PlainNode(Velmora5::ItemHandle item) : item(item) {}

    // Shared by all nodes and never reset here, so compare differences. The value writers raise it
    // before their call, so failed writes count too; structural changes such as appendNode()
    // don't.
    static inline int writes = 0;

    Velmora5::ItemHandle storeItem() const override { return item; }
    bool setValue(uint16_t vid, std::span<const char> bytes) override {
        ++writes;
        return Velmora5::writeBytes(item, vid, bytes.data(), static_cast<uint32_t>(bytes.size()));
    }
    bool deleteValue(uint16_t vid) override {
        ++writes;
        return item && VM5_deleteValue(item, vid) == VM5_ERROR_NONE;
    }
    bool setUtf8(uint16_t vid, const std::string& text) override {
        ++writes;
        return Velmora5::setUtf8(item, vid, text);
    }
    bool setRawString(uint16_t vid, const std::string& text) override {
        ++writes;
        return Velmora5::setRawString(item, vid, text);
    }
    bool insertData(std::span<const char> bytes) override {
        ++writes;
        return Velmora5::insertData(item, bytes);
    }

    Pointer parentNode() const override { return over(item ? VM5_getParent(item) : nullptr); }
    Pointer childNode(uint16_t tid, uint32_t index) const override {
        return over(Velmora5::getItemAt(item, tid, index));
    }
    Pointer appendNode(uint16_t tid) override { return over(Velmora5::appendItem(item, tid)); }
    // Clears the handle first, so later calls on this node see null instead of a deleted item.
    // Other nodes over the same item keep their handle.
    void remove() override { VM5_deleteItem(std::exchange(item, nullptr)); }

    Pointer referencedNode(uint16_t number) const override { return over(VM5_getReference(item, number)); }
    void createReference(uint16_t number, uint16_t keyVid, const ValueInterface& target) override {
        VM5_createReference(item, number, keyVid, target.storeItem());
    }
    void removeReference(uint16_t number) override { VM5_removeReference(item, number); }

  private:
    // Two lookups of one item give two nodes; compare storeItem() to tell whether they mean the
    // same item.
    static Pointer over(Velmora5::ItemHandle item) { return item ? new PlainNode(item) : nullptr; }

    Velmora5::ItemHandle item;
};
