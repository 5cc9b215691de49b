/*
 * Checks that a session with an undo hook hands changes to the hook and returns the hook's answer,
 * without changing the tree itself. The fixture sets up two items and installs a strict mock, so a
 * call that a test doesn't expect makes it fail. That is how the tests also prove when the hook is
 * left out: for changes that are impossible or have no effect, for changes to another session, and
 * after the hook is removed. A hook that wants the change made has to disable undo and call the
 * store again.
 */
#include "store/undo_hook.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "store/session.h"

namespace {

using namespace Velmora5;
using testing::Return;

class Hook : public IUndoHook {
  public:
    MOCK_METHOD(int32_t, version, (), (override));
    MOCK_METHOD(uint32_t, setValue, (ItemHandle, uint16_t, const void*, uint32_t), (override));
    MOCK_METHOD(uint32_t, setUtf8, (ItemHandle, uint16_t, const char*), (override));
    MOCK_METHOD(uint32_t, setUtf16, (ItemHandle, uint16_t, const char16_t*), (override));
    MOCK_METHOD(uint32_t, allocData, (ItemHandle, uint32_t), (override));
    MOCK_METHOD(uint32_t, insertData, (ItemHandle, const VM5_FileParams*, uint64_t), (override));
    MOCK_METHOD(uint32_t, deleteValue, (ItemHandle, uint16_t), (override));
    MOCK_METHOD(uint32_t, deleteItem, (ItemHandle), (override));
    MOCK_METHOD(uint32_t, deleteItems, (ItemHandle, uint16_t), (override));
    MOCK_METHOD(uint32_t, moveItem, (ItemHandle, uint32_t), (override));
    MOCK_METHOD(uint32_t, appendItems, (ItemHandle, uint16_t, uint32_t), (override));
    MOCK_METHOD(ItemHandle, copyItem, (ItemHandle, ItemHandle), (override));
    MOCK_METHOD(uint32_t, copyContents, (ItemHandle, ItemHandle), (override));
    MOCK_METHOD(uint32_t, copyValues, (ItemHandle, ItemHandle), (override));
    MOCK_METHOD(uint32_t, copyValue, (uint16_t, ItemHandle, ItemHandle), (override));
    MOCK_METHOD(uint32_t, changeTid, (ItemHandle, uint16_t), (override));
    MOCK_METHOD(ItemHandle, createReference, (ItemHandle, uint16_t, uint16_t, ItemHandle), (override));
    MOCK_METHOD(uint32_t, removeReference, (ItemHandle, uint16_t), (override));
    MOCK_METHOD(uint32_t, writeValue, (SessionHandle, ValueHandle, uint32_t, const void*, uint32_t),
                (override));
    MOCK_METHOD(uint32_t, detachItem, (ItemHandle), (override));
    MOCK_METHOD(uint32_t, restoreItem, (ItemHandle), (override));
};

class UndoHook : public testing::Test {
  protected:
    // The name is set before the hook is installed, otherwise the strict mock would report it. The
    // store asks for the hook's version while installing it, so that expectation has to come
    // first.
    UndoHook() {
        VM5_setUtf8(item, 1002, "name");
        VM5_getValueSize(item, 1007);
        EXPECT_CALL(hook, version).WillOnce(Return(0));
        EXPECT_EQ(VM5_setUndoHook(session, &hook), 0u);
    }

    TestSession session, other;
    // These initialisers use `session`, which therefore has to be declared before them.
    VM5_ItemHandle item = append(session.root(), 100);
    VM5_ItemHandle second = append(session.root(), 100);
    testing::StrictMock<Hook> hook;
};

} // namespace

TEST_F(UndoHook, GetsEachChangeInPlaceOfTheStore) {
    // Serves mostly as an address to recognise: the hook must get the very pointers that the
    // caller passed.
    const VM5_FileParams data{VM5_FILE_MEMORY, 4, "data", nullptr, nullptr};
    VM5_ValueHandle value = VM5_valueHandle(item, 1002);
    // Leaves error 7 in the session, which is checked at the end.
    VM5_getValueSize(item, 1007);

    // Each call gets its own result, from 101 to 120, so a call that reached the wrong method or
    // dropped the result would show. 111 and 116 are left out, since `copyItem` and
    // `createReference` return items.
    EXPECT_CALL(hook, setValue(item, 1018, &data, 4)).WillOnce(Return(101));
    EXPECT_EQ(VM5_setValue(item, 1018, &data, 4), 101u);
    // Compares the text, since two equal literals need not have the same address.
    EXPECT_CALL(hook, setUtf8(item, 1002, testing::StrEq("a"))).WillOnce(Return(102));
    EXPECT_EQ(VM5_setUtf8(item, 1002, "a"), 102u);
    // One variable for both calls, because this expectation compares the pointers.
    const char16_t* text = u"a";
    EXPECT_CALL(hook, setUtf16(item, 1002, text)).WillOnce(Return(103));
    EXPECT_EQ(VM5_setUtf16(item, 1002, text), 103u);
    EXPECT_CALL(hook, allocData(item, 5)).WillOnce(Return(104));
    EXPECT_EQ(VM5_allocData(item, 5), 104u);
    EXPECT_CALL(hook, insertData(item, &data, 6)).WillOnce(Return(105));
    EXPECT_EQ(VM5_insertData(item, &data, 6), 105u);
    EXPECT_CALL(hook, deleteValue(item, 1002)).WillOnce(Return(106));
    EXPECT_EQ(VM5_deleteValue(item, 1002), 106u);
    EXPECT_CALL(hook, deleteItem(item)).WillOnce(Return(107));
    EXPECT_EQ(VM5_deleteItem(item), 107u);
    EXPECT_CALL(hook, deleteItems(session.root(), 100)).WillOnce(Return(108));
    EXPECT_EQ(VM5_deleteItems(session.root(), 100), 108u);
    EXPECT_CALL(hook, moveItem(item, 1)).WillOnce(Return(109));
    EXPECT_EQ(VM5_moveItem(item, 1), 109u);
    EXPECT_CALL(hook, appendItems(item, 200, 2)).WillOnce(Return(110));
    EXPECT_EQ(VM5_appendItems(item, 200, 2), 110u);
    EXPECT_CALL(hook, copyItem(item, second)).WillOnce(Return(item));
    EXPECT_EQ(VM5_copyItem(item, second), item);
    EXPECT_CALL(hook, copyContents(item, second)).WillOnce(Return(112));
    EXPECT_EQ(VM5_copyContents(item, second), 112u);
    EXPECT_CALL(hook, copyValues(item, second)).WillOnce(Return(113));
    EXPECT_EQ(VM5_copyValues(item, second), 113u);
    EXPECT_CALL(hook, copyValue(1002, item, second)).WillOnce(Return(114));
    EXPECT_EQ(VM5_copyValue(1002, item, second), 114u);
    EXPECT_CALL(hook, changeTid(item, 300)).WillOnce(Return(115));
    EXPECT_EQ(VM5_changeTid(item, 300), 115u);
    EXPECT_CALL(hook, createReference(item, 7, 1002, second)).WillOnce(Return(second));
    EXPECT_EQ(VM5_createReference(item, 7, 1002, second), second);
    EXPECT_CALL(hook, removeReference(item, 7)).WillOnce(Return(117));
    EXPECT_EQ(VM5_removeReference(item, 7), 117u);
    // The hook gets the plain handle, not the test's wrapper, hence the conversion.
    EXPECT_CALL(hook, writeValue(SessionHandle(session), value, 1, &data, 2)).WillOnce(Return(118));
    EXPECT_EQ(VM5_writeValue(session, value, 1, &data, 2), 118u);
    EXPECT_CALL(hook, detachItem(item)).WillOnce(Return(119));
    EXPECT_EQ(VM5_detachItem(item), 119u);
    EXPECT_CALL(hook, restoreItem(item)).WillOnce(Return(120));
    EXPECT_EQ(VM5_restoreItem(item), 120u);

    // Still the error from before the first change: calls that go to the hook don't reset it. The
    // two items and the single value show that the store itself did nothing.
    EXPECT_EQ(session.error(), 7u);
    EXPECT_EQ(VM5_getItemCount(session.root(), 100), 2);
    EXPECT_EQ(VM5_getValueList(item, nullptr, 0), 1);
}

// No call is expected, so the strict mock fails the test if the hook hears of one of these. The
// root can be neither deleted nor moved (5), and position 2 is out of range for two items (12).
// Deleting items of a type that has none succeeds without a change.
TEST_F(UndoHook, IsSparedWhatCannotBeDone) {
    EXPECT_EQ(VM5_deleteItem(session.root()), 5u);
    EXPECT_EQ(VM5_moveItem(session.root(), 0), 5u);
    EXPECT_EQ(VM5_moveItem(item, 2), 12u);
    EXPECT_EQ(session.error(), 12u);
    EXPECT_EQ(VM5_deleteItems(session.root(), 200), 0u);
    EXPECT_EQ(session.error(), 0u);
}

TEST_F(UndoHook, MakesTheChangeWithUndoDisabled) {
    EXPECT_CALL(hook, appendItems).WillOnce([&](ItemHandle parent, uint16_t tid, uint32_t count) {
        // Without this, the append below would come back to the hook instead of reaching the
        // store.
        VM5_enableUndo(session, false);
        const uint32_t result = VM5_appendItems(parent, tid, count);
        VM5_enableUndo(session, true);
        return result;
    });
    EXPECT_EQ(VM5_appendItems(item, 200, 2), 0u);
    EXPECT_EQ(VM5_getItemCount(item, 200), 2);
}

TEST_F(UndoHook, BelongsToTheSessionThatChanges) {
    // The changed session is `other`, which has no hook. The hook of the session that is only read
    // must stay silent, here and for `copyValue`.
    VM5_ItemHandle copy = VM5_copyItem(item, other.root());
    ASSERT_NE(copy, nullptr);
    EXPECT_EQ(VM5_copyValue(1002, item, copy), 0u);
    // Now the target is in the session with the hook, so the hook is asked although the source is
    // elsewhere.
    EXPECT_CALL(hook, copyValues(copy, item)).WillOnce(Return(9));
    EXPECT_EQ(VM5_copyValues(copy, item), 9u);
}

TEST_F(UndoHook, StaysWhenAnotherIsRefused) {
    testing::StrictMock<Hook> refused;
    // A negative version makes the store refuse the hook with 23 and keep the one it has.
    EXPECT_CALL(refused, version).WillOnce(Return(-1));
    EXPECT_EQ(VM5_setUndoHook(session, &refused), 23u);
    EXPECT_EQ(VM5_getUndoHook(session), &hook);
    EXPECT_EQ(VM5_setUndoHook(session, nullptr), 0u);
    // Null has removed the hook, so the store deletes the item itself. The strict mock would
    // report a call.
    EXPECT_EQ(VM5_deleteItem(item), 0u);
}
