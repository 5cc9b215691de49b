/*
 * Drives a VelmoraUndoProxy whose changes are recorded in a CommandHistory and checks what undo
 * and redo make of the store. Setup that must leave no step is written through the Velmora5
 * functions directly, past the proxy; the changes under test go through the proxy. Two tests
 * replay long random sequences and compare the tree with the one saved for the same revision
 * number. The others check single edits: the name of the step, the tree after undo and redo, and
 * the messages that reach the listeners. A Recorder turns those messages into text, so that their
 * order and number can be compared at once.
 */
#include "setup/store/velmora_undo_proxy.h"

#include <functional>
#include <map>
#include <random>
#include <utility>

#include <gtest/gtest.h>

#include "framework/models/command_history.h"
#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"
#include "setup/store/velmora_error.h"

using Velmora5::ItemHandle;

namespace {

/// Records the changes of undo and redo in their order.
class Recorder : public VelmoraUndoListener {
  public:
    // One line for each message. Tests empty it with std::exchange between replays, so that a
    // surplus message shows up in the next comparison.
    std::string log;

    void valueChanged(const ItemPath& item, uint16_t vid) override { note("value", item, {vid}); }
    void itemsRemoved(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) override {
        note("removed", parent, {tid, first, last});
    }
    void itemsInserted(const ItemPath& parent, uint16_t tid, uint32_t first, uint32_t last) override {
        note("inserted", parent, {tid, first, last});
    }
    void itemMoved(const ItemPath& parent, uint16_t tid, uint32_t from, uint32_t to) override {
        note("moved", parent, {tid, from, to});
    }

  private:
    // Writes what happened, the path as "tid.index" steps, a colon and the numbers. A value 1002
    // changed in the first item of type 107 gives "value 107.0: 1002". The root has no steps, so a
    // removal directly below it gives "removed: 107 2 2".
    void note(const char* what, const ItemPath& path, std::initializer_list<uint32_t> numbers) {
        log += what;
        for (const auto& [tid, index] : path.steps())
            log += " " + std::to_string(tid) + "." + std::to_string(index);
        log += ":";
        for (const uint32_t number : numbers) log += " " + std::to_string(number);
        log += "\n";
    }
};

// The order of the members matters: `root` is read from the session of `proxy` and must follow it,
// and `history` is destroyed before the proxy it was connected to.
class VelmoraUndoProxyTest : public testing::Test {
  protected:
    VelmoraUndoProxyTest() { proxy.setUndoHandler(&history); }

    VelmoraUndoProxy proxy;
    quor::CommandHistory history;
    ItemHandle root = proxy.session().root();

    /// Appends named children without recording them for undo.
    ItemHandle addOutputs(std::initializer_list<const char*> names) {
        // Writing past the proxy leaves the history empty and the revision at 1, which the tests
        // rely on when they count steps afterwards.
        for (const char* name : names)
            Velmora5::setUtf8(Velmora5::appendItem(root, TID_OUTPUT), VID_NAME, name);
        // This is the first output of the root, which is the first of `names` only if there was no
        // output before.
        return VM5_getItem(root, TID_OUTPUT, 0);
    }
    // A space follows each name, even the last, so an item without a name still shows: "a b " and
    // one unnamed item give "a b  ".
    std::string outputs() const {
        std::string all;
        for (const ItemHandle item : Velmora5::ItemIterator(root, TID_OUTPUT))
            all += Velmora5::getUtf8String(item, VID_NAME) + " ";
        return all;
    }
    std::string lastStep() const { return history.getText(history.currentIndex()).toUtf8(); }

    // The span covers the characters without a terminating zero, so "1" is one byte. It refers to
    // the text and copies nothing.
    static std::span<const char> bytesOf(std::string_view text) { return {text.data(), text.size()}; }
};

/// Edits items of the first three levels at random. The sequence is the same in each run.
class RandomEditor {
  public:
    // Both random tests also draw their own choices from pick(), so edits and choices come from
    // one sequence, and an added draw changes whatever follows it.
    explicit RandomEditor(VelmoraUndoProxy& proxy) : proxy(proxy) {}

    // Returns 0 to count - 1; `count` must not be 0.
    uint32_t pick(uint32_t count) { return static_cast<uint32_t>(random() % count); }

    void edit() {
        // Each step goes down one level, or stays where the drawn child doesn't exist. `parent`
        // may therefore be the root, and `item` may be the same as `parent`. New items are put
        // below the root or `parent` only, which keeps the tree from growing deeper than these
        // levels.
        const ItemHandle root = proxy.session().root(), parent = childOrSelf(root),
                         item = childOrSelf(parent);
        // Gives 0 to 39 times the same letter. The empty text matters too, because writing no
        // bytes can delete a value.
        const std::string text(pick(40), static_cast<char>('a' + pick(3)));
        // Appending gets three of the twelve numbers, so that the tree doesn't stay empty under
        // the deletions.
        switch (pick(12)) {
            case 0:
            case 1:
            case 2:
                proxy.appendItem(parent, pickTid());
                break;
            case 3:
                proxy.appendCopyOf(root, parent);
                break;
            case 4:
                // The index often points past the last item, so refused calls are part of the
                // sequence as well.
                proxy.deleteItem(parent, pickTid(), pick(3));
                break;
            case 5:
                proxy.deleteItems(item, pickTid());
                break;
            case 6:
                moveToFront(item);
                break;
            case 7:
                proxy.setUtf8(item, VID_NAME, text);
                break;
            case 8:
                proxy.setRawString(item, VID_NAME, text);
                break;
            case 9:
                proxy.setValue(item, VID_IDNUM, {text.data(), text.size()});
                break;
            case 10:
                proxy.deleteValue(item, pick(2) ? VID_NAME : VID_IDNUM);
                break;
            case 11:
                proxy.insertData(item, {text.data(), text.size()});
                break;
        }
    }

  private:
    uint16_t pickTid() { return pick(2) ? TID_OUTPUT : TID_GROUP; }
    ItemHandle childOrSelf(ItemHandle item) {
        const ItemHandle child = VM5_getItem(item, pickTid(), pick(5));
        return child ? child : item;
    }
    void moveToFront(ItemHandle item) {
        // The root has no parent and thus no place among siblings that could change.
        if (VM5_getParent(item)) proxy.moveCurrentItem(item, 0);
    }

    VelmoraUndoProxy& proxy;
    std::mt19937 random{5};
};

/// Expects that the same revision always comes with the same tree.
class RevisionCheck {
  public:
    explicit RevisionCheck(const VelmoraUndoProxy& proxy) : proxy(proxy) {}

    // The first call for a revision saves the tree as bytes. That call and later ones open the
    // saved bytes in a session of their own and compare it with the live tree. The assertions
    // leave only this function, so callers wrap it in ASSERT_NO_FATAL_FAILURE to stop as well.
    void check() {
        const auto [state, isNew] = states.try_emplace(proxy.revision());
        if (isNew) state->second = proxy.session().toBytes();
        Velmora5::Session before;
        ASSERT_EQ(before.openBytes(state->second), 0u);
        ASSERT_TRUE(VM5_areValuesEqual(before.root(), proxy.session().root())) << proxy.revision();
        ASSERT_TRUE(Velmora5::areSubtreesEqual(before.root(), proxy.session().root())) << proxy.revision();
    }

  private:
    const VelmoraUndoProxy& proxy;
    // The saved tree of each revision seen so far.
    std::map<uint64_t, std::vector<char>> states;
};

} // namespace

TEST_F(VelmoraUndoProxyTest, UndoAndRedoLeadThroughTheSameStates) {
    RandomEditor editor(proxy);
    RevisionCheck revisions(proxy);
    // Saves the empty tree as revision 1, to which the undo loop must come back.
    revisions.check();
    for (int step = 0; step < 300; ++step) {
        const bool isMacro = editor.pick(3) == 0;
        if (isMacro) history.beginMacro("several");
        // A macro takes five edits but is undone as one step, so the revisions between its edits
        // are not checked here.
        for (uint32_t edits = isMacro ? 5 : 1; edits > 0; --edits) editor.edit();
        if (isMacro) history.endMacro();
        ASSERT_NO_FATAL_FAILURE(revisions.check());
    }
    const uint64_t last = proxy.revision();
    const unsigned steps = history.position();
    // Edits that are refused or change nothing leave no step. This makes sure that enough of the
    // 300 rounds did, or the loops below would prove little.
    EXPECT_GT(steps, 100u);
    // Checks before each undo, so the state after the last one is left to the first check of the
    // redo loop. In the same way, the state after the last redo is checked at the end of the test.
    for (; history.canUndo(); history.undo()) ASSERT_NO_FATAL_FAILURE(revisions.check());
    EXPECT_EQ(proxy.revision(), 1u);
    EXPECT_TRUE(Velmora5::getTypeList(root).empty());
    for (; history.canRedo(); history.redo()) ASSERT_NO_FATAL_FAILURE(revisions.check());
    EXPECT_EQ(proxy.revision(), last);
    revisions.check();
}

TEST_F(VelmoraUndoProxyTest, NoOtherStateGetsTheRevisionOfASavedOne) {
    RandomEditor editor(proxy);
    RevisionCheck revisions(proxy);
    for (int step = 0; step < 3000; ++step) {
        // Of ten numbers, 0 makes an edit without recording, 1 to 4 make a recorded one, 5 to 7
        // undo, and 8 and 9 redo.
        const uint32_t choice = editor.pick(10);
        proxy.setRecording(choice != 0); // an unrecorded change may remove items that commands need
        try {
            if (choice < 5) editor.edit();
            if (choice >= 5 && choice < 8) history.undo();
            if (choice >= 8) history.redo();
        } catch (const quor::Exception&) {
        }
        // Runs after a failed replay too: even if undo or redo threw halfway, the revision must
        // not stand for a tree other than the saved one.
        ASSERT_NO_FATAL_FAILURE(revisions.check()) << step;
    }
}

TEST_F(VelmoraUndoProxyTest, ValuesComeBackToTheirLastByte) {
    // Two-byte characters in UTF-8. The raw string below holds the single byte E9 instead, which
    // is not valid UTF-8 and must come back unchanged all the same.
    const std::string accented = "\xC3\xA9t\xC3\xA9";
    // The test expects no particular length in the store: it compares with the bytes found right
    // after the write, whatever was kept of the 300.
    const std::string tooLong(300, 'x');
    struct Write {
        uint16_t vid;
        std::function<bool(ItemHandle)> write;
        const char* name;
    };
    // The order counts, since each write starts from what the one before left: "1" replaces eight
    // bytes, for example, and its undo must bring back all eight. The last write for each vid
    // removes its value, so that the item ends up without values.
    const Write writes[] = {
        {VID_NAME, [&](ItemHandle item) { return proxy.setUtf8(item, VID_NAME, accented); }, "Insert String"},
        {VID_NAME, [&](ItemHandle item) { return proxy.setRawString(item, VID_NAME, "\xE9"); },
         "Insert String"},
        {VID_NAME, [&](ItemHandle item) { return proxy.setUtf8(item, VID_NAME, accented + "s"); },
         "Insert String"},
        {VID_NAME, [&](ItemHandle item) { return proxy.setUtf8(item, VID_NAME, tooLong); }, "Insert String"},
        {VID_NAME, [&](ItemHandle item) { return proxy.setUtf8(item, VID_NAME, ""); }, "Insert String"},
        {VID_NAME, [&](ItemHandle item) { return proxy.deleteValue(item, VID_NAME); }, "Delete Value (1002)"},
        {VID_MAX, [&](ItemHandle item) { return proxy.setValue(item, VID_MAX, bytesOf("12345678")); },
         "Set Value (1006)"},
        {VID_MAX, [&](ItemHandle item) { return proxy.setValue(item, VID_MAX, bytesOf("1")); },
         "Set Value (1006)"},
        {VID_MAX, [&](ItemHandle item) { return proxy.setValue(item, VID_MAX, {}); }, "Delete Value (1006)"},
        {VID_DATA, [&](ItemHandle item) { return proxy.insertData(item, bytesOf("data")); },
         "Insert Data (4 bytes)"},
        {VID_DATA, [&](ItemHandle item) { return proxy.insertData(item, bytesOf("more data")); },
         "Insert Data (9 bytes)"},
        {VID_DATA, [&](ItemHandle item) { return proxy.insertData(item, {}); }, "Insert Data (0 bytes)"},
    };
    const ItemHandle item = addOutputs({"first"});
    Recorder recorder;
    proxy.addListener(&recorder);
    for (const Write& write : writes) {
        const auto before = Velmora5::findBytes(item, write.vid);
        ASSERT_TRUE(write.write(item)) << write.name;
        const auto after = Velmora5::findBytes(item, write.vid);
        EXPECT_EQ(lastStep(), write.name);
        // Listeners are told about replays, not about the direct change, which the caller knows of
        // already.
        EXPECT_EQ(recorder.log, "");
        history.undo();
        EXPECT_EQ(Velmora5::findBytes(item, write.vid), before) << write.name;
        history.redo();
        EXPECT_EQ(Velmora5::findBytes(item, write.vid), after) << write.name;
        // Undo and redo send the same message, because it names the place of the value and not its
        // content. Hence the text is expected twice.
        const std::string told = "value 107.0: " + std::to_string(write.vid) + "\n";
        EXPECT_EQ(std::exchange(recorder.log, ""), told + told);
    }
    EXPECT_EQ(Velmora5::getValueList(item).size(), 0u);
}

TEST_F(VelmoraUndoProxyTest, ItemsComeBackToTheirPlace) {
    addOutputs({"a", "b", "c", "d"});
    const ItemHandle third = VM5_getItem(root, TID_OUTPUT, 2);
    // Gives "c" a child, so that deleting and restoring it has to bring back a subtree and not
    // just the item.
    Velmora5::setUtf8(Velmora5::appendItem(third, TID_GROUP), VID_NAME, "below");
    Velmora5::Session library;
    const ItemHandle source = Velmora5::appendItem(library.root(), TID_OUTPUT);
    Velmora5::setUtf8(source, VID_NAME, "copy");
    struct Edit {
        std::function<bool()> edit;
        const char* name;
        const char* outputs;
        const char* undone;
        const char* redone;
    };
    // Each edit starts from "a b c d". The undo of a move swaps its two positions: moving 0 to 2
    // gives "b c a d", and its undo is told as 2 to 0. Deleting the whole block is told from the
    // last item to the first and its undo from the first to the last, so each index is valid at
    // the moment it is told.
    const Edit edits[] = {
        {[&] { return proxy.deleteItem(root, TID_OUTPUT, 2); }, "Delete Item (107)", "a b d ",
         "inserted: 107 2 2\n", "removed: 107 2 2\n"},
        {[&] { return proxy.moveItem(root, TID_OUTPUT, 0, 2); }, "Move Item (107) from 0 to 2", "b c a d ",
         "moved: 107 2 0\n", "moved: 107 0 2\n"},
        {[&] { return proxy.moveCurrentItem(VM5_getItem(root, TID_OUTPUT, 3), 1); },
         "Move Item (107) from 3 to 1", "a d b c ", "moved: 107 1 3\n", "moved: 107 3 1\n"},
        {[&] { return proxy.appendItem(root, TID_OUTPUT) != nullptr; }, "Insert Items (107)", "a b c d  ",
         "removed: 107 4 4\n", "inserted: 107 4 4\n"},
        {[&] { return proxy.appendCopyOf(root, source) != nullptr; }, "Insert Item (107)", "a b c d copy ",
         "removed: 107 4 4\n", "inserted: 107 4 4\n"},
        {[&] { return proxy.deleteItems(root, TID_OUTPUT); }, "Delete item blocks (107)", "",
         "inserted: 107 0 0\ninserted: 107 1 1\ninserted: 107 2 2\ninserted: 107 3 3\n",
         "removed: 107 3 3\nremoved: 107 2 2\nremoved: 107 1 1\nremoved: 107 0 0\n"},
    };
    Recorder recorder;
    proxy.addListener(&recorder);
    for (const Edit& edit : edits) {
        ASSERT_TRUE(edit.edit()) << edit.name;
        EXPECT_EQ(outputs(), edit.outputs);
        EXPECT_EQ(lastStep(), edit.name);
        history.undo();
        EXPECT_EQ(outputs(), "a b c d ") << edit.name;
        EXPECT_EQ(std::exchange(recorder.log, ""), edit.undone);
        history.redo();
        EXPECT_EQ(outputs(), edit.outputs);
        EXPECT_EQ(std::exchange(recorder.log, ""), edit.redone);
        // Goes back to the common start for the next edit; the messages of this undo were compared
        // before.
        history.undo();
        recorder.log.clear();
    }
    // Looks the item up again instead of using `third`, a handle taken before "c" was deleted and
    // inserted again.
    const ItemHandle below = VM5_getItem(VM5_getItem(root, TID_OUTPUT, 2), TID_GROUP, 0);
    EXPECT_EQ(Velmora5::getUtf8String(below, VID_NAME), "below");
}

TEST_F(VelmoraUndoProxyTest, WhatIsRefusedOrChangesNothingLeavesNoStep) {
    const ItemHandle item = addOutputs({"a", "b"});
    VelmoraUndoProxy other;
    // Belongs to the session of another proxy, so this one must not change it or record a command
    // for it.
    const ItemHandle stranger = Velmora5::appendItem(other.session().root(), TID_OUTPUT);
    const ItemHandle detached = Velmora5::appendItem(root, TID_GROUP);
    VM5_detachItem(detached);
    // No item, an item of another session, and an item that was taken out of its tree.
    for (const ItemHandle unfit : {ItemHandle{}, stranger, detached}) {
        EXPECT_FALSE(proxy.setValue(unfit, VID_IDNUM, bytesOf("1")));
        EXPECT_FALSE(proxy.setUtf8(unfit, VID_NAME, "x"));
        EXPECT_FALSE(proxy.insertData(unfit, bytesOf("x")));
        EXPECT_FALSE(proxy.appendItem(unfit, TID_OUTPUT));
        EXPECT_FALSE(proxy.appendCopyOf(unfit, item));
        EXPECT_FALSE(proxy.deleteItems(unfit, TID_OUTPUT));
    }
    // The outputs have the indexes 0 and 1, and there is no gauge at all. A missing item is
    // refused, whereas deleting an empty block further down succeeds without a step.
    EXPECT_FALSE(proxy.deleteItem(root, TID_OUTPUT, 2));
    EXPECT_FALSE(proxy.deleteItem(root, TID_GAUGE, 0));
    EXPECT_FALSE(proxy.deleteValue(item, VID_IDNUM));
    EXPECT_FALSE(proxy.setUtf8(item, VID_IDNUM, "a number"));
    EXPECT_FALSE(proxy.appendCopyOf(root, other.session().root()));
    EXPECT_FALSE(proxy.moveCurrentItem(root, 0));
    // Two kinds of refusal are told apart: the calls above return false, while a target index past
    // the end or a vid in place of a tid throws.
    EXPECT_THROW(proxy.moveItem(root, TID_OUTPUT, 0, 2), VelmoraError);
    EXPECT_THROW(proxy.appendItem(root, VID_NAME), VelmoraError);

    // These calls return true because the wanted state is reached, though it was there before.
    // They must not leave a step that undoes nothing.
    EXPECT_TRUE(proxy.setUtf8(item, VID_NAME, "a"));
    EXPECT_TRUE(proxy.moveItem(root, TID_OUTPUT, 1, 1));
    EXPECT_TRUE(proxy.deleteItems(root, TID_GAUGE));
    EXPECT_EQ(outputs(), "a b ");
    EXPECT_FALSE(history.canUndo());
    EXPECT_EQ(proxy.revision(), 1u);
}

TEST_F(VelmoraUndoProxyTest, WritesOfOneValueInAMacroBecomeOne) {
    const ItemHandle item = addOutputs({"a"});
    // The pointer is used after endMacro(), so it relies on the history keeping the macro.
    const auto* const macro = history.beginMacro("Edit");
    for (const char* text : {"b", "c", "d"}) proxy.setUtf8(item, VID_NAME, text);
    for (const char* bytes : {"1", "2"}) proxy.setValue(item, VID_IDNUM, bytesOf(bytes));
    proxy.deleteValue(item, VID_IDNUM);
    // Writing after the deletion starts a new command, whereas the writes before it were merged.
    proxy.setValue(item, VID_IDNUM, bytesOf("3"));
    history.endMacro();
    ASSERT_EQ(macro->commands().size(), 3u); // the text, the deleted number, and the new number
    history.undo();
    EXPECT_EQ(outputs(), "a ");
    EXPECT_EQ(proxy.revision(), 1u);
    history.redo();
    EXPECT_EQ(outputs(), "d ");
    // Merging doesn't change the count: three texts, two numbers, one deletion and one more number
    // are seven changes after revision 1. Redo leads back to 8 in one go.
    EXPECT_EQ(proxy.revision(), 8u);
}

TEST_F(VelmoraUndoProxyTest, ANewItemTakesInWhatIsWrittenIntoItNext) {
    const auto* const macro = history.beginMacro("Add");
    const ItemHandle item = proxy.appendItem(root, TID_OUTPUT);
    proxy.setUtf8(item, VID_NAME, "a");
    proxy.setUtf8(proxy.appendItem(item, TID_GROUP), VID_NAME, "below");
    history.endMacro();
    // The insertion covers the name, the child and the name of the child, so redo must restore the
    // item with what was written later.
    EXPECT_EQ(macro->commands().size(), 1u);

    // Opens the finished macro again. The name "b" must stay apart from the insertion recorded
    // earlier, or cancelling could not go back to "a" while keeping the item.
    ASSERT_TRUE(history.openPriorUndoMacro());
    proxy.setUtf8(item, VID_NAME, "b");
    history.cancelMacro();
    EXPECT_EQ(outputs(), "a ") << "only what was done since is cancelled";

    history.undo();
    EXPECT_EQ(outputs(), "");
    history.redo();
    EXPECT_EQ(outputs(), "a ");
    const ItemHandle below = VM5_getItem(VM5_getItem(root, TID_OUTPUT, 0), TID_GROUP, 0);
    EXPECT_EQ(Velmora5::getUtf8String(below, VID_NAME), "below");
}

TEST_F(VelmoraUndoProxyTest, SignalsEncloseAReplayAndListenersComeLast) {
    const ItemHandle item = addOutputs({"a"});
    Recorder recorder;
    proxy.addListener(&recorder);
    // Adding a listener twice must not make it hear twice: the log below holds a single value
    // line.
    proxy.addListener(&recorder);
    // Returns a slot that logs the revision and the outputs at the time of the signal. `what` is
    // captured by value because the parameter is gone when the slot runs.
    const auto note = [&](const char* what) {
        return
            [&, what] { recorder.log += what + std::to_string(proxy.revision()) + " " + outputs() + "\n"; };
    };
    proxy.replayStarting.connect(note("starting "));
    proxy.replayFinished.connect(note("finished "));
    proxy.setUtf8(item, VID_NAME, "b");
    EXPECT_EQ(recorder.log, "");
    history.undo();
    // The first signal still sees revision 2 and "b", the second sees revision 1 and "a", and the
    // listener is told after both. It can therefore rely on a finished replay.
    EXPECT_EQ(std::exchange(recorder.log, ""), "starting 2 b \nfinished 1 a \nvalue 107.0: 1002\n");

    // Removes the item behind the back of the proxy, so that the redo finds nothing to write to.
    // Then neither the second signal nor a message follows, and the revision stays.
    VM5_deleteItem(item);
    EXPECT_THROW(history.redo(), VelmoraError);
    EXPECT_EQ(recorder.log, "starting 1 \n");
    EXPECT_EQ(proxy.revision(), 1u);
}

TEST_F(VelmoraUndoProxyTest, ValuesAndGroupsComeBackToTheirPlaces) {
    const ItemHandle item = addOutputs({"A"});
    Velmora5::insertData(item, std::string_view("data"));
    Velmora5::setUtf8(item, VID_UNITS, "bar");
    Velmora5::appendItem(root, TID_GROUP);
    // The hash covers the whole tree, so one comparison at the end is enough for the three undone
    // steps.
    const uint64_t before = VM5_getTreeHash(root);
    // The name was written before the other two values and the output was appended before the
    // group. Undo thus has to restore things that others follow, not just append them.
    proxy.insertData(item, {});
    proxy.deleteValue(item, VID_NAME);
    proxy.deleteItem(root, TID_OUTPUT, 0);
    history.moveTo(0);
    EXPECT_EQ(VM5_getTreeHash(root), before);
}

TEST_F(VelmoraUndoProxyTest, LongerDataWithTheSameBeginningAreAChange) {
    const ItemHandle item = addOutputs({"A"});
    Velmora5::insertData(item, std::string_view("ab"));
    proxy.setValue(item, VID_DATA, std::string_view("ab"));
    EXPECT_EQ(history.position(), 0u);
    // The new data begin with the old "ab". A comparison over the old length of two bytes would
    // find them equal and lose the write.
    proxy.setValue(item, VID_DATA, std::string_view("abcd"));
    EXPECT_EQ(Velmora5::findBytes(item, VID_DATA)->size(), 4u);
    history.undo();
    EXPECT_EQ(Velmora5::findBytes(item, VID_DATA)->size(), 2u);
}
