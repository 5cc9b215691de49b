#pragma once

#include "framework/base/rc_object.h"
#include "setup/store/value_interface.h"

/// An item of an open setup, as far as code needs it that serves items of bare stores too. Whatever changes
/// here can be undone and is told to whoever shows it.
///
/// It is counted by a base that all bases of the open setup's items share.
class ItemNode : public ValueInterface, public virtual quor::LocalRCObject {
  public:
    using Pointer = quor::RCPtr<ItemNode>;

    /// Null at the top of the setup, and for an item that was removed.
    virtual Pointer parentNode() const = 0;
    /// The child of a TID at an index; null past the end.
    virtual Pointer childNode(uint16_t tid, uint32_t index) const = 0;
    /// A new last child; null when the item was removed.
    virtual Pointer appendNode(uint16_t tid) = 0;
    /// Deletes the item from its setup.
    virtual void remove() = 0;

    /// The item that a numbered reference leads to, or null.
    virtual Pointer referencedNode(uint16_t number) const = 0;
    /// Refers to an item by its TID and its value of the key VID, in place of a former reference of the same
    /// number. Throws quor::Exception when the target lacks that value.
    virtual void createReference(uint16_t number, uint16_t keyVid, const ValueInterface& target) = 0;
    virtual void removeReference(uint16_t number) = 0;
};
