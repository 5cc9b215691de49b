#pragma once

#include "store/velmora5.h"

namespace Velmora5 {

/// Receives each undoable call on a session's tree, and returns the call's result. To make the change, the
/// hook disables undo, repeats the call, and enables undo again. The store never deletes a hook.
class IUndoHook {
  public:
    /// A hook with a version below 0 can't be installed.
    virtual int32_t version() = 0;
    virtual uint32_t setValue(ItemHandle item, uint16_t vid, const void* bytes, uint32_t length) = 0;
    virtual uint32_t setUtf8(ItemHandle item, uint16_t vid, const char* text) = 0;
    virtual uint32_t setUtf16(ItemHandle item, uint16_t vid, const char16_t* text) = 0;
    virtual uint32_t allocData(ItemHandle item, uint32_t size) = 0;
    virtual uint32_t insertData(ItemHandle item, const VM5_FileParams* source, uint64_t offset) = 0;
    virtual uint32_t deleteValue(ItemHandle item, uint16_t vid) = 0;
    virtual uint32_t deleteItem(ItemHandle item) = 0;
    virtual uint32_t deleteItems(ItemHandle item, uint16_t tid) = 0;
    virtual uint32_t moveItem(ItemHandle item, uint32_t index) = 0;
    virtual uint32_t appendItems(ItemHandle item, uint16_t tid, uint32_t count) = 0;
    virtual ItemHandle copyItem(ItemHandle source, ItemHandle destination) = 0;
    virtual uint32_t copyContents(ItemHandle source, ItemHandle destination) = 0;
    virtual uint32_t copyValues(ItemHandle source, ItemHandle destination) = 0;
    virtual uint32_t copyValue(uint16_t vid, ItemHandle source, ItemHandle destination) = 0;
    virtual uint32_t changeTid(ItemHandle item, uint16_t tid) = 0;
    virtual ItemHandle createReference(ItemHandle item, uint16_t number, uint16_t keyVid,
                                       ItemHandle target) = 0;
    virtual uint32_t removeReference(ItemHandle item, uint16_t number) = 0;
    virtual uint32_t writeValue(SessionHandle session, ValueHandle value, uint32_t offset, const void* bytes,
                                uint32_t length) = 0;
    virtual uint32_t detachItem(ItemHandle item) = 0;
    virtual uint32_t restoreItem(ItemHandle item) = 0;

  protected:
    ~IUndoHook() = default;
};

} // namespace Velmora5
