#pragma once

#include "store/velmora5.h"

/// A session that ends with the test, and short forms of common calls.
class TestSession {
  public:
    TestSession() : handle(VM5_newSession()) { VM5_addRefCount(handle); }
    ~TestSession() { VM5_remRefCount(handle); }
    TestSession(const TestSession&) = delete;
    TestSession& operator=(const TestSession&) = delete;

    operator VM5_SessionHandle() const { return handle; }
    VM5_ItemHandle root() const { return VM5_getRoot(handle); }
    uint32_t error() const { return VM5_lastError(handle); }

  private:
    VM5_SessionHandle handle;
};

/// Appends a child with this TID, and returns it.
inline VM5_ItemHandle append(VM5_ItemHandle item, uint16_t tid) {
    return VM5_appendItems(item, tid, 1) ? nullptr : VM5_getItem(item, tid, 0xFFFF);
}
