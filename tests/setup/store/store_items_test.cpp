/*
 * Tests the helpers over the store: sessions, error texts, iteration, subtree comparison, renewed
 * identifiers and the item adaptor. Each test builds a small tree in a session of its own, calls
 * the helper and compares what is left or what was visited. Several tests join the names of the
 * items into one string, which shows in a single comparison both which items were met and in which
 * order.
 */
#include "setup/store/store_items.h"

#include <fstream>
#include <string>

#include <gtest/gtest.h>

#include "framework/base/uuid.h"
#include "plain_node.h"
#include "setup/store/ids.h"
#include "setup/store/item_uuid.h"
#include "setup/store/library_item.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"
#include "setup/store/store_tree_cursor.h"
#include "setup/store/velmora_error.h"
#include "support/temporary_folder.h"

using namespace Velmora5;

namespace {

ItemHandle appendNamed(ItemHandle parent, uint16_t tid, const char* name) {
    const ItemHandle item = appendItem(parent, tid);
    setUtf8(item, VID_NAME, name);
    return item;
}

// Joins the names without a separator in the order of the iterator; without children the result is
// empty.
std::string namesOf(ItemHandle parent, uint16_t tid) {
    std::string names;
    for (const ItemHandle item : ItemIterator(parent, tid)) names += getUtf8String(item, VID_NAME);
    return names;
}

} // namespace

TEST(Session, OpeningGoesIntoASessionOfItsOwn) {
    Session session;
    // A second Session over the same handle keeps the first store reachable after the other one
    // has moved on.
    const Session former(session.handle());
    appendItem(session.root(), TID_OUTPUT);
    // The open fails, yet session has already left its old store: it has a new handle and a root,
    // and the output stays with former.
    EXPECT_NE(session.openFile("/no/such/file"), uint32_t{VM5_ERROR_NONE});
    EXPECT_NE(session.handle(), former.handle());
    EXPECT_NE(session.root(), nullptr);
    EXPECT_EQ(VM5_getItemCount(former.root(), TID_OUTPUT), 1);
    session.close();
    // A second close must do no harm. Afterwards root() is null and saving reports an invalid
    // session.
    session.close();
    EXPECT_EQ(session.root(), nullptr);
    EXPECT_EQ(session.saveFile("/no/such/file"), uint32_t{VM5_ERROR_INVALID_SESSION});
}

TEST(VelmoraError, TellsWhatTheStoreTells) {
    const Session session;
    // Fails on purpose, as a new root has no name. This leaves the error that both objects below
    // take from the session.
    VM5_getValueSize(session.root(), VID_NAME);
    const VelmoraError plain(session), described("Reading the name", session);
    EXPECT_EQ(plain.code(), uint32_t{VM5_ERROR_VALUE_NOT_FOUND});
    // Without a description the general prefix takes its place, so "Velmora Error" occurs twice.
    EXPECT_EQ(plain.message(), "Velmora Error: Velmora Error 7: The specified value could not be found");
    EXPECT_EQ(described.message(),
              "Reading the name: Velmora Error 7: The specified value could not be found");
}

TEST(ItemIterator, DeletesWhileItWalksAndSkipsNothing) {
    const Session session;
    const ItemHandle root = session.root();
    for (const char* name : {"a", "b", "c", "d", "e"}) appendNamed(root, TID_OUTPUT, name);
    std::string visited;
    ItemIterator outputs(root, TID_OUTPUT);
    // Appended after the iterator was made, so the walk ends at e and doesn't visit this one.
    appendNamed(root, TID_OUTPUT, "late");
    while (const ItemHandle output = outputs.next()) {
        const std::string name = getUtf8String(output, VID_NAME);
        visited += name;
        // Each erased item moves the later ones down by one index. The walk must still meet b
        // after a is gone, and e after d; only c and the late item remain.
        if (name != "c") outputs.eraseCurrent();
    }
    EXPECT_EQ(visited, "abcde");
    EXPECT_EQ(namesOf(root, TID_OUTPUT), "clate");
    EXPECT_EQ(namesOf(root, TID_GROUP), "");
}

TEST(StoreItems, AnItemThatIsMissingHasNoChildren) {
    const Session session;
    // A null parent gives null instead of a failure, so a missing item can be passed on.
    EXPECT_EQ(appendItem(nullptr, TID_OUTPUT), nullptr);
    EXPECT_EQ(getItemAt(session.root(), TID_OUTPUT, 0), nullptr);
    const ItemHandle made = firstOrAppend(session.root(), TID_OUTPUT);
    EXPECT_NE(made, nullptr);
    // The second call finds the item that the first one made. That index 1 is empty shows that
    // nothing was appended twice.
    EXPECT_EQ(firstOrAppend(session.root(), TID_OUTPUT), made);
    EXPECT_EQ(getItemAt(session.root(), TID_OUTPUT, 1), nullptr);
}

TEST(StoreItems, ChildrenThatOnlyOneItemHasAreADifference) {
    const Session session;
    const ItemHandle one = appendNamed(session.root(), TID_GROUP, "one");
    const ItemHandle other = appendNamed(session.root(), TID_GROUP, "other");
    // The names of the two tops differ, and the result is still true: what is compared here lies
    // below them.
    EXPECT_TRUE(areSubtreesEqual(one, other));
    const ItemHandle child = appendNamed(other, TID_OUTPUT, "rpm");
    EXPECT_FALSE(areSubtreesEqual(one, other));
    // Asked both ways, because a walk over the children of the first item alone would miss an
    // extra child of the second.
    EXPECT_FALSE(areSubtreesEqual(other, one));
    VM5_copyItem(child, one);
    EXPECT_TRUE(areSubtreesEqual(one, other));
    // Changes the child in one tree but not its copy in the other, so the difference lies two
    // levels below the tops.
    appendItem(child, TID_NOTES);
    EXPECT_FALSE(areSubtreesEqual(one, other));
}

TEST(StoreTreeCursor, VisitsItemsBeforeTheirChildrenAndStaysBelowItsTop) {
    const Session session;
    const ItemHandle top = appendNamed(session.root(), TID_GROUP, "top ");
    const ItemHandle first = appendNamed(top, TID_OUTPUT, "a ");
    // After a11 the cursor has to climb back to the children of a and go on in another group, with
    // a2.
    appendNamed(appendNamed(first, TID_GROUP, "a1 "), TID_GROUP, "a11 ");
    appendNamed(first, TID_NOTES, "a2 ");
    appendNamed(top, TID_OUTPUT, "b ");
    appendNamed(top, TID_GAUGE, "c ");
    // A sibling of the top. The walk must end after c instead of climbing out to it.
    appendNamed(session.root(), TID_GROUP, "beside ");
    std::string visited;
    for (StoreTreeCursor cursor(top); cursor.item(); cursor.next())
        visited += getUtf8String(cursor.item(), VID_NAME);
    EXPECT_EQ(visited, "top a a1 a11 a2 b c ");
}

TEST(ItemUuid, CopiesGetNewIdentifiersThatTheirReferencesFollow) {
    const Session session;
    const ItemHandle page = appendItem(session.root(), TID_SCREEN_PAGES);
    const ItemHandle gauge = appendItem(page, TID_GAUGE), twin = appendItem(page, TID_GAUGE);
    const ItemHandle inner = appendItem(page, TID_REFERENCE), outer = appendItem(gauge, TID_REFERENCE);
    // The gauge, its twin and the inner reference share one identifier, so all three must end with
    // the same new one. The outer reference names an identifier that neither gauge has, and must
    // keep it.
    for (const ItemHandle item : {gauge, twin, inner}) setUtf8(item, VID_UUID_STR, "old");
    setUtf8(outer, VID_UUID_STR, "elsewhere");
    UuidRemap remap;
    refreshUuids(page, remap);
    const std::string renewed = getUtf8String(gauge, VID_UUID_STR);
    // 16 bytes as hexadecimal digits, without hyphens.
    EXPECT_EQ(renewed.size(), 32u);
    EXPECT_EQ(remap, (UuidRemap{{"old", renewed}}));
    EXPECT_EQ(getUtf8String(twin, VID_UUID_STR), renewed);
    EXPECT_EQ(getUtf8String(inner, VID_UUID_STR), renewed);
    EXPECT_EQ(getUtf8String(outer, VID_UUID_STR), "elsewhere");
    // The page had no identifier, and the refresh must not give it one.
    EXPECT_FALSE(VM5_valueHandle(page, VID_UUID_STR));
}

TEST(LibraryItem, OnlyTheTopIgnoresIdentifiersAndNotes) {
    const Session library, setup;
    const ItemHandle sensor = appendNamed(library.root(), TID_SCALAR, "Öl");
    const ItemHandle used = appendItem(setup.root(), TID_SCALAR);
    setUtf8(used, VID_UUID_STR, newUuidText());
    setRawString(used, VID_NAME, "\xD6l"); // the same text in Windows-1252
    appendItem(used, TID_NOTES);
    const ItemHandle entry = appendItem(sensor, TID_GROUP), usedEntry = appendItem(used, TID_GROUP);
    // The tops differ in their identifier, their notes and the encoding of the name, and still
    // count as equal.
    EXPECT_TRUE(libraryItemEquals(sensor, used));

    // One level down the same kind of difference counts: the items are unequal until both entries
    // have the identifier "1", and again once only one entry has notes.
    setUtf8(entry, VID_UUID_STR, "1");
    EXPECT_FALSE(libraryItemEquals(sensor, used));
    setUtf8(usedEntry, VID_UUID_STR, "1");
    EXPECT_TRUE(libraryItemEquals(sensor, used));
    appendItem(usedEntry, TID_NOTES);
    EXPECT_FALSE(libraryItemEquals(sensor, used));
}

TEST(LibraryItem, ValuesStandInTheSameOrder) {
    const Session library, setup;
    const ItemHandle sensor = appendItem(library.root(), TID_SCALAR),
                     used = appendItem(setup.root(), TID_SCALAR);
    for (const uint16_t vid : {VID_MIN, VID_MAX}) setValueT<double>(sensor, vid, 1);
    // The same two values in reverse order. VM5_areValuesEqual() ignores that order,
    // libraryItemEquals() doesn't.
    for (const uint16_t vid : {VID_MAX, VID_MIN}) setValueT<double>(used, vid, 1);
    EXPECT_TRUE(VM5_areValuesEqual(sensor, used));
    EXPECT_FALSE(libraryItemEquals(sensor, used));
}

TEST(SetupItemAdaptor, BothFormsLeadToTheSameItems) {
    const Session session;
    const ItemHandle root = session.root();
    // "Sans Serif" stands first and begins with "Sans", so a lookup that compared only the
    // beginning would return gauge 0 instead of gauge 1.
    for (const char* font : {"Sans Serif", "Sans"}) {
        const ItemHandle gauge = appendNamed(root, TID_GAUGE, font);
        setUtf8(gauge, VID_FONT, font);
        for (const char* face : {"regular", "bold"}) appendNamed(gauge, TID_GROUP, face);
    }
    // One pass over the bare handle, one over a node. Each pass removes the output that it
    // appends, so the second finds the same tree as the first.
    for (SetupItemAdaptor top : {SetupItemAdaptor(root), SetupItemAdaptor(new PlainNode(root))}) {
        std::string names;
        for (const SetupItemAdaptor gauge : top.childRange(TID_GAUGE)) names += gauge.getUtf8String(VID_NAME);
        EXPECT_EQ(names, "Sans SerifSans");
        const SetupItemAdaptor bold = top.findFontGroup("Sans", 1);
        EXPECT_EQ(bold.storeItem(), getItemAt(getItemAt(root, TID_GAUGE, 1), TID_GROUP, 1));
        EXPECT_EQ(bold.getParent().getParent().storeItem(), root);
        // The root has no parent, so the climb ends in an adaptor that converts to false.
        EXPECT_FALSE(bold.getParent().getParent().getParent());
        EXPECT_FALSE(top.findFontGroup("Sans", 2));
        EXPECT_FALSE(top.findFontGroup("San", 0));
        EXPECT_FALSE(top.getItem(TID_OUTPUT, 0));
        const SetupItemAdaptor sans = top.findGauge("Sans");
        EXPECT_EQ(sans.storeItem(), getItemAt(root, TID_GAUGE, 1));
        EXPECT_FALSE(top.findGauge("San"));

        SetupItemAdaptor output = top.appendItem(TID_OUTPUT);
        EXPECT_EQ(output.storeItem(), getItemAt(root, TID_OUTPUT, 0));
        output.createReference(1, VID_NAME, sans);
        EXPECT_EQ(output.getReference(1).storeItem(), sans.storeItem());
        output.removeReference(1);
        EXPECT_FALSE(output.getReference(1));
        output.remove();
        // Removing through the adaptor also empties the adaptor itself, in both forms.
        EXPECT_FALSE(output);
        EXPECT_EQ(top.itemCount(TID_OUTPUT), 0);
    }
}

TEST(SetupItemAdaptor, AFileBecomesTheItemsData) {
    const TemporaryFolder folder;
    const std::string file = folder.path / "data";
    // The temporary stream closes at the end of this statement, so the content is written out
    // before insertFile() reads it.
    std::ofstream(file) << "content";
    const Session session;
    SetupItemAdaptor item = appendItem(session.root(), TID_BITMAP);
    EXPECT_FALSE(item.insertFile(file + "?"));
    EXPECT_TRUE(item.insertFile(file));
    const StoredBytes data = item.getBytes(VID_DATA);
    EXPECT_EQ(std::string(data.begin(), data.end()), "content");
}

TEST(StoreTreeCursor, PassesOverEmptyGroups) {
    const Session made;
    for (const uint16_t tid : {TID_GROUP, TID_NOTES}) appendItem(made.root(), tid);
    // Only files have empty groups. The test adds one before each of the two groups: a TID and a count of 0.
    std::vector<char> file = made.toBytes();
    // 0x6E is 110, the number of TID_GROUP, followed by a count of 1. The length is passed because
    // the zero bytes would otherwise end the text early.
    const std::string_view groups("\x6E\0\1\0", 4);
    const auto first = std::ranges::search(file, groups).begin() - file.begin();
    // A search without a match gives the end of the file, and the inserts below would then go to
    // the wrong place.
    ASSERT_LT(first, std::ssize(file));
    // The later position comes first: an insert at first would shift the bytes behind it and make
    // first + 4 wrong.
    file.insert(file.begin() + first + 4, {char(TID_GAUGE), 0, 0, 0});
    file.insert(file.begin() + first, {char(TID_OUTPUT), 0, 0, 0});
    // Two inserts of four bytes each make 8. The length stands before both of them, so its index
    // hasn't moved.
    file[first - 4] += 8; // the length of the root
    Session session;
    ASSERT_EQ(session.openBytes(file), 0u);
    std::vector<uint16_t> visited;
    // The cursor starts on the root. Calling next() in the condition leaves the root out of the
    // list.
    for (StoreTreeCursor cursor(session.root()); cursor.next();)
        visited.push_back(VM5_getTid(cursor.item(), nullptr));
    EXPECT_EQ(visited, (std::vector<uint16_t>{TID_GROUP, TID_NOTES}));
}
