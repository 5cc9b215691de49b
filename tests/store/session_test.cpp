/*
 * Checks what a session keeps beside its tree: its reference count, its last error and its
 * bookmarks.
 */
#include "store/session.h"

#include <gtest/gtest.h>

#include <stdexcept>

TEST(Session, LivesAsLongAsItIsReferredTo) {
    VM5_SessionHandle session = VM5_newSession();
    // A new session starts at zero references. The refused call must leave the count alone, so the
    // next one gives 1.
    EXPECT_THROW(VM5_remRefCount(session), std::runtime_error);
    EXPECT_EQ(VM5_addRefCount(session), 1u);
    EXPECT_EQ(VM5_addRefCount(session), 2u);
    EXPECT_EQ(VM5_remRefCount(session), 1u);
    EXPECT_EQ(VM5_remRefCount(session), 0u);
}

TEST(Session, TellsItsLastError) {
    TestSession session;
    EXPECT_STREQ(VM5_lastErrorString(session), "Velmora Error 0: No error");
    VM5_getValueSize(session.root(), 1002);
    EXPECT_EQ(session.error(), 7u);
    EXPECT_STREQ(VM5_lastErrorString(session), "Velmora Error 7: The specified value could not be found");
}

TEST(Session, BookmarksLeadToAnItemWhileItExists) {
    TestSession session;
    VM5_ItemHandle item = append(session.root(), 100);
    EXPECT_EQ(VM5_createBookmark(item), 1);
    EXPECT_EQ(VM5_createBookmark(item), 2);
    EXPECT_EQ(VM5_getBookmark(session, 2), item);
    EXPECT_EQ(VM5_removeBookmark(session, 2), 0u);
    EXPECT_EQ(VM5_removeBookmark(session, 2), 13u);
    // The bookmark outlives its item: it leads to null, yet can still be removed once.
    VM5_deleteItem(item);
    EXPECT_EQ(VM5_getBookmark(session, 1), nullptr);
    EXPECT_EQ(VM5_removeBookmark(session, 1), 0u);
}
