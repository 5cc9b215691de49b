/*
 * Tests how Undo turns changes of a store into steps of a command history and reports them to
 * listeners. The tests call plain store functions; the Undo object notices them through a hook in
 * the session and records them. The history is then moved back and forth, and descriptions of the
 * tree and the logged notifications are compared with what is expected. Other tests cover calls
 * that leave no step, merged writes, disabled recording, and steps that outlive the Undo object or
 * the items they need.
 */
#include "setup/store/undo.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <utility>

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/models/command_history.h"
#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"
#include "setup/store/velmora_error.h"

using namespace Velmora5;

namespace {

/// Records all notifications.
class Recorder : public UndoListener {
  public:
    // Also empties the log, so each check sees only what has happened since the previous take().
    std::string take() { return std::exchange(log, ""); }

    void valueChanged(ItemHandle, uint16_t vid) override { log += "value " + std::to_string(vid) + "; "; }
    void itemsRemoved(const ItemRange& range) override { log += "removed " + text(range); }
    void itemsInserted(const ItemRange& range) override { log += "inserted " + text(range); }
    void itemMoved(ItemHandle, int32_t from) override { log += "moved from " + std::to_string(from) + "; "; }
    void tidChanged(ItemHandle, uint16_t before) override {
        log += "TID was " + std::to_string(before) + "; ";
    }
    void beginUndo() override { log += "undo("; }
    void endUndo() override { log += ") "; }
    void beginRedo() override { log += "redo("; }
    void endRedo() override { log += ") "; }

  private:
    // Both ends are part of the range: three outputs appended behind three others give "107: 3-5;
    // ".
    static std::string text(const ItemRange& range) {
        return std::to_string(VM5_groupTid(range.group)) + ": " + std::to_string(range.first) + "-" +
               std::to_string(range.last) + "; ";
    }

    std::string log;
};

/// Describes all items below an item, with the order of its groups. Ignores the order of values.
std::string describe(ItemHandle item) {
    std::string text = "(";
    std::vector<uint16_t> vids = getValueList(item);
    std::ranges::sort(vids);
    // A hash stands in for the value, cut to at most three digits so that a failed comparison
    // stays readable.
    for (const uint16_t vid : vids)
        text += std::to_string(vid) + "=" + std::to_string(VM5_getValueHash(item, vid) % 1000) + " ";
    for (const uint16_t tid : getTypeList(item)) {
        text += std::to_string(tid) + ":";
        // Each child adds its own parentheses, so the nesting shows: an output without values or
        // children becomes "107:()".
        for (const ItemHandle child : ItemIterator(item, tid)) text += describe(child);
    }
    return text + ")";
}

/// A root with the outputs a, b and c, and with a group that refers to b and c.
class UndoTest : public testing::Test {
  protected:
    UndoTest() {
        for (const char* name : {"a", "b", "c"}) setUtf8(appendItem(root, TID_OUTPUT), VID_NAME, name);
        VM5_createReference(group, RID_INPUT, VID_NAME, output(1));
        VM5_createReference(group, RID_SENSOR, VID_NAME, output(2));
        setValueT<double>(output(0), VID_MAX, 5);
        // Attached only after the tree is complete, so building it leaves neither steps nor
        // notifications and a test starts with canUndo() false.
        undo = std::make_unique<Undo>(session, &history);
        undo->addListener(&recorder);
    }

    // Looks the item up anew at each call. After a move or a deletion the same index can mean
    // another item, so keep the handle where the item itself matters.
    ItemHandle output(uint32_t index) const { return VM5_getItem(root, TID_OUTPUT, index); }

    // The order of these members matters. Root and group are made from the session before the
    // constructor's body uses them, and undo, declared last, is destroyed first, while the
    // session, history and recorder that it was given still exist.
    Session session;
    const ItemHandle root = session.root();
    const ItemHandle group = appendItem(root, TID_GROUP);
    quor::CommandHistory history;
    Recorder recorder;
    std::unique_ptr<Undo> undo;
};

} // namespace

TEST_F(UndoTest, EveryCallIsUndoneAndRedone) {
    Session library;
    setUtf8(library.root(), VID_NAME, "library");
    setUtf8(appendItem(appendItem(library.root(), TID_OUTPUT), TID_GROUP), VID_NAME, "below");
    const ItemHandle source = library.root();
    const ItemHandle copied = VM5_getItem(source, TID_OUTPUT, 0);
    const VM5_FileParams data{VM5_FILE_MEMORY, 4, "data", nullptr, nullptr};
    // The store returns an error for a name this long but changes the value all the same, so the
    // call must be recorded and undone like one that succeeds.
    const std::string tooLong(300, 'x');
    // Set by the last step. The checks after the loop need the handle, because output(2) can't
    // find a detached item.
    ItemHandle detached = nullptr;
    struct Step {
        std::function<bool()> call;
        const char* name;
        // The log expected from the call itself and again from redo; the next field is the one
        // expected from undo.
        const char* told;
        const char* toldByUndo;
    };
    // Each step starts from the fixture's tree. Steps with two notifications about items are
    // undone in reverse: a new RID_INPUT reference replaces the old one, so index 0 is removed and
    // the new one lands at 1, and undo removes 1 before it inserts 0 again.
    const Step steps[] = {
        {[&] { return VM5_copyValues(output(0), group) == 0; }, "Copy Multiple Values",
         "value 1002; value 1006; ", "value 1002; value 1006; "},
        {[&] { return VM5_setValue(output(0), VID_MAX, "12345678", 8) == 0; }, "Set Value (VID: 1006)",
         "value 1006; ", "value 1006; "},
        {[&] { return VM5_setUtf8(output(0), VID_UNITS, "rpm") == 0; }, "Insert String", "value 1004; ",
         "value 1004; "},
        {[&] { return VM5_setUtf8(output(0), VID_NAME, tooLong.c_str()) == VM5_ERROR_UNKNOWN_DATA_SIZE; },
         "Insert String", "value 1002; ", "value 1002; "},
        {[&] { return VM5_setUtf16(output(0), VID_NAME, u"\u00E9") == 0; }, "Insert String", "value 1002; ",
         "value 1002; "},
        {[&] { return VM5_deleteValue(output(0), VID_NAME) == 0; }, "Delete Value (VID: 1002)",
         "value 1002; ", "value 1002; "},
        {[&] { return VM5_insertData(group, &data, 0) == 0; }, "Insert Data (4 bytes)",
         "value 1063; value 1066; ", "value 1063; value 1066; "},
        {[&] { return VM5_allocData(group, 9) == 0; }, "Insert Data (9 bytes)", "value 1063; value 1066; ",
         "value 1063; value 1066; "},
        {[&] { return VM5_copyValue(VID_NAME, output(0), group) == 0; }, "Copy Value (VID: 1002)",
         "value 1002; ", "value 1002; "},
        {[&] { return VM5_appendItems(root, TID_OUTPUT, 3) == 0; }, "Insert Items (TID: 107)",
         "inserted 107: 3-5; ", "removed 107: 3-5; "},
        {[&] { return VM5_copyItem(copied, root) != nullptr; }, "Copy Item (TID: 107)", "inserted 107: 3-3; ",
         "removed 107: 3-3; "},
        {[&] { return VM5_copyContents(source, root) == 0; }, "Copy Item Contents",
         "value 1002; inserted 107: 3-3; ", "value 1002; removed 107: 3-3; "},
        {[&] { return VM5_copyItem(source, root) == root; }, "Copy Item Contents",
         "value 1002; inserted 107: 3-3; ", "value 1002; removed 107: 3-3; "},
        {[&] { return VM5_deleteItem(output(1)) == 0; }, "Delete Item (TID: 107)", "removed 107: 1-1; ",
         "inserted 107: 1-1; "},
        {[&] { return VM5_deleteItem(group) == 0; }, "Delete Item (TID: 110)", "removed 110: 0-0; ",
         "inserted 110: 0-0; "},
        {[&] { return VM5_deleteItems(root, TID_OUTPUT) == 0; }, "Delete Items (TID: 107)",
         "removed 107: 0-2; ", "inserted 107: 0-2; "},
        {[&] { return VM5_moveItem(output(0), 2) == 0; }, "Move Item (TID: 107) from 0 to 2",
         "moved from 0; ", "moved from 2; "},
        {[&] { return VM5_changeTid(output(1), TID_GROUP) == 0; }, "Change TID to (TID: 110)",
         "TID was 107; ", "TID was 110; "},
        {[&] { return VM5_changeTid(group, TID_GAUGE) == 0; }, "Change TID to (TID: 109)", "TID was 110; ",
         "TID was 109; "},
        {[&] { return VM5_createReference(group, RID_INPUT, VID_NAME, output(0)) != nullptr; },
         "Create Reference", "removed 112: 0-0; inserted 112: 1-1; ",
         "removed 112: 1-1; inserted 112: 0-0; "},
        {[&] { return VM5_removeReference(group, RID_INPUT) == 0; }, "REmove Reference", "removed 112: 0-0; ",
         "inserted 112: 0-0; "},
        {[&] { return VM5_detachItem(detached = output(2)) == 0; }, "Detach Item (TID: 107)",
         "removed 107: 2-2; ", "inserted 107: 2-2; "},
    };
    for (const Step& step : steps) {
        const std::string before = describe(root);
        ASSERT_TRUE(step.call()) << step.name;
        EXPECT_EQ(recorder.take(), step.told) << step.name;
        EXPECT_EQ(history.getText(history.currentIndex()), step.name);
        const std::string after = describe(root);
        // A call without effect would pass the comparisons with before and after below and prove
        // nothing.
        EXPECT_NE(before, after) << step.name;
        history.undo();
        EXPECT_EQ(describe(root), before) << step.name;
        // The listeners hear of the changes only after endUndo(): the log reads "undo() value
        // 1006; ", with nothing between the parentheses.
        EXPECT_EQ(recorder.take(), std::string("undo() ") + step.toldByUndo) << step.name;
        history.redo();
        EXPECT_EQ(describe(root), after) << step.name;
        EXPECT_EQ(recorder.take(), std::string("redo() ") + step.told) << step.name;
        // Puts the fixture's tree back for the next step. The log of this undo is dropped, or it
        // would mix with that step's own.
        history.undo();
        recorder.take();
    }
    // The loop ended with the detachment undone. Redoing it gives VM5_restoreItem() a detached
    // item to work on.
    history.redo();
    EXPECT_EQ(VM5_restoreItem(detached), 0u);
    EXPECT_EQ(history.getText(history.currentIndex()), "Restore Item (TID: 107)");
    history.undo();
    // Undoing the restoration detaches the item again, and recording must still be enabled after
    // all the undos and redos.
    EXPECT_TRUE(VM5_isItemDetached(detached));
    EXPECT_TRUE(VM5_isUndoEnabled(session.handle()));
}

TEST_F(UndoTest, WhatFailsOrChangesNothingLeavesNoStep) {
    const std::string before = describe(root);
    const VM5_FileParams file{VM5_FILE_NAME, 4, "data.bin", nullptr, nullptr};
    // Writes the name that the item already has.
    setUtf8(output(0), VID_NAME, "a");
    EXPECT_EQ(VM5_deleteValue(output(1), VID_MAX), uint32_t{VM5_ERROR_VALUE_NOT_FOUND});
    EXPECT_EQ(VM5_appendItems(root, VID_NAME, 1), uint32_t{VM5_ERROR_INVALID_PARAMETER});
    EXPECT_EQ(VM5_removeReference(root, RID_INPUT), uint32_t{VM5_ERROR_BLOCK_NOT_FOUND});
    // Output 0 has no VID_MIN that could serve as the key.
    EXPECT_EQ(VM5_createReference(group, RID_INPUT, VID_MIN, output(0)), nullptr);
    // The target is the RID_INPUT reference itself, the very item that a new reference would
    // replace. Both attempts are refused, and the old reference must remain.
    EXPECT_EQ(VM5_createReference(group, RID_INPUT, VID_RID, VM5_getItem(group, TID_REFERENCE, 0)), nullptr);
    EXPECT_EQ(VM5_createReference(group, RID_INPUT, VID_NAME, VM5_getItem(group, TID_REFERENCE, 0)), nullptr);
    // This call and the next succeed, but the index and the TID are already as requested, so no
    // step may appear.
    EXPECT_EQ(VM5_moveItem(output(0), 0), 0u);
    EXPECT_EQ(VM5_changeTid(output(0), TID_OUTPUT), 0u);
    // Data from a named file is refused with an exception, unlike data from memory, and so is a
    // direct write through a value handle. Both must leave the tree unchanged and recording
    // enabled.
    EXPECT_THROW(VM5_insertData(group, &file, 0), quor::InternalException);
    EXPECT_THROW(VM5_writeValue(session.handle(), VM5_valueHandle(output(0), VID_MAX), 0, "1", 1),
                 quor::InternalException);
    EXPECT_EQ(describe(root), before);
    EXPECT_EQ(recorder.take(), "");
    EXPECT_FALSE(history.canUndo());
    EXPECT_TRUE(VM5_isUndoEnabled(session.handle()));
}

TEST_F(UndoTest, OnlyWritesOfOneValueBecomeOne) {
    const std::string before = describe(root);
    const quor::MacroCommand* const macro = history.beginMacro("Edit");
    for (const double number : {1., 2., 3.}) setValueT<double>(output(0), VID_MAX, number);
    VM5_deleteValue(output(0), VID_MAX); // merges the three writes
    setValueT<double>(output(0), VID_MAX, 4);
    setValueT<double>(output(1), VID_MAX, 4);
    for (const char* name : {"x", "y"}) setUtf8(output(0), VID_NAME, name);
    history.endMacro();
    // Eight edits have become four commands.
    EXPECT_EQ(macro->commands().size(), 4u);
    // The macro is one step of the history, so a single undo takes back all eight edits.
    history.undo();
    EXPECT_EQ(describe(root), before);
}

TEST_F(UndoTest, RecordsOnlyWhileItIsEnabled) {
    VM5_enableUndo(session.handle(), false);
    setUtf8(output(0), VID_NAME, "unseen");
    VM5_enableUndo(session.handle(), true);
    // The edit made in between stays in the store, but the history knows nothing of it.
    EXPECT_FALSE(history.canUndo());

    // The old object has to go first. With the assignment alone, the new one would be made while
    // the old one was still attached, and the old one's destructor would run after that.
    undo.reset();
    undo = std::make_unique<Undo>(session, nullptr);
    // Without a history the call still goes through, and b moves up to index 0.
    EXPECT_EQ(VM5_deleteItem(output(0)), 0u);
    EXPECT_EQ(getUtf8String(output(0), VID_NAME), "b");
}

TEST_F(UndoTest, AMoveToAnIndexThatIsGoneCannotBeUndone) {
    VM5_moveItem(output(2), 0);
    VM5_enableUndo(session.handle(), false);
    // The move made the order c, a, b. Deleting b unrecorded leaves two outputs, so index 2, to
    // which undo would return c, no longer exists.
    VM5_deleteItem(output(2));
    VM5_enableUndo(session.handle(), true);
    recorder.take();
    EXPECT_THROW(history.undo(), VelmoraError);
    // The exception comes before endUndo(), so the parenthesis stays open and no move is reported.
    EXPECT_EQ(recorder.take(), "undo(");
}

TEST_F(UndoTest, UndoneStepsEndTheirItemsUnlessTheyCameFromElsewhere) {
    const ItemHandle kept = output(0);
    VM5_enableUndo(session.handle(), false);
    // Detached while recording is off, so no step of the history accounts for this item being out
    // of the tree.
    VM5_detachItem(kept);
    VM5_enableUndo(session.handle(), true);
    VM5_restoreItem(kept);
    VM5_appendItems(appendItem(root, TID_GAUGE), TID_GAUGE, 2);
    while (history.canUndo()) history.undo();
    // Dropping the undone steps ends the items that they had appended. The restored item came from
    // outside the history, so its handle must stay valid.
    history.discardRedo();
    EXPECT_EQ(getUtf8String(kept, VID_NAME), "a");
    EXPECT_EQ(VM5_restoreItem(kept), 0u);
    // Only b and c were left, so the restored item is appended behind them at index 2.
    EXPECT_EQ(getUtf8String(output(2), VID_NAME), "a");
}

TEST_F(UndoTest, StepsMayOutliveTheirRecorder) {
    appendItem(root, TID_OUTPUT);
    history.undo();
    undo.reset();
    // The destructor has taken the hook out of the session, and the step that remains can only
    // report that its recorder is gone.
    EXPECT_EQ(VM5_getUndoHook(session.handle()), nullptr);
    EXPECT_THROW(history.redo(), quor::ObjectExpiredException);
    session.close();
    // Destroys the remaining step after both the Undo object and the session are gone, which must
    // not fail.
    history.clear();
}
