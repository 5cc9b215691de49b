#pragma once

#include "framework/base/rc_object.h"
#include "setup/store/value_interface.h"

/// An item of an open setup, with the functions that SetupItemAdaptor needs. Every change can be undone, and
/// views are notified of it.
class ItemNode : public ValueInterface, public virtual quor::LocalRCObject {
  public:
    using Pointer = quor::RCPtr<ItemNode>;

    /// Returns the item above this one. Null for the root, and for an item that was removed.
    virtual Pointer parentNode() const = 0;
    /// Returns the child of this TID at an index, or null past the end.
    virtual Pointer childNode(uint16_t tid, uint32_t index) const = 0;
    /// Appends a child and returns it, or null if this item was removed.
    virtual Pointer appendNode(uint16_t tid) = 0;
    /// Deletes the item from its setup.
    virtual void remove() = 0;

    /// Returns the item that the reference with this number leads to, or null.
    virtual Pointer referencedNode(uint16_t number) const = 0;
    /// Creates or replaces a reference, which finds its target by the value of `keyVid`. Throws
    /// quor::Exception if the target lacks this value.
    virtual void createReference(uint16_t number, uint16_t keyVid, const ValueInterface& target) = 0;
    virtual void removeReference(uint16_t number) = 0;
};
