/*
 * Checks an undo history whose steps act on a shared text, so that the text shows which steps are
 * in effect. Steps are added one by one or gathered in macros, and the history moves back and
 * forth through them. Each state has a stamp, which tells whether the document equals one seen
 * earlier, such as a saved one. Further tests cover views, listeners, edits from within a running
 * step and a long random sequence.
 */
#include "framework/models/command_history.h"

#include <random>
#include <stdexcept>

#include <gtest/gtest.h>

using quor::CommandHistory;
using quor::MacroCommand;
using quor::String;

namespace {

/// The document of these tests is a text; each step appends a character.
class Append : public quor::Command {
  public:
    // The step takes effect on construction, so addCommand must not run it again, or each
    // character would appear twice.
    Append(String& document, char character) : document(document), character(character) { redo(); }

    void redo() override { document += character; }
    void undo() override {
        // Undo only works in reverse order. A character other than its own at the end means that
        // the history mixed up its steps.
        if (document.empty() || document.Last() != character) throw std::runtime_error("Wrong order");
        document.RemoveLast();
    }
    String getName() const override { return String(wxString(character)); }

  private:
    String& document;
    const char character;
};

/// Its undo and redo call a given function.
class Calling : public quor::Command {
  public:
    // Unlike Append it does nothing on construction, so the callback first runs on undo.
    explicit Calling(std::function<void()> callback) : callback(std::move(callback)) {}

    void redo() override { callback(); }
    void undo() override { callback(); }
    String getName() const override { return "Calling"; }

  private:
    std::function<void()> callback;
};

struct CommandHistoryTest : testing::Test {
    CommandHistory history;
    String document;

    void append(const char* characters) {
        // Makes each character a step of its own, so "abc" adds three rows.
        for (; *characters; ++characters) history.addCommand(std::make_unique<Append>(document, *characters));
    }
    // Row 0 is the state before the first step, so there is one row more than there are steps.
    String rows() const {
        String texts;
        for (int row = 0; row < history.rowCount(); ++row) texts += history.getText({row, 0}) + "|";
        return texts;
    }
};

struct ScopeCounter : quor::UndoHandlerListener {
    void notifyScopeBegun() override { ++begun; }
    void notifyScopeEnded() override { ++ended; }
    int begun = 0;
    int ended = 0;
};

} // namespace

TEST_F(CommandHistoryTest, ANewStepReplacesThoseThatWereUndone) {
    EXPECT_EQ("Original State|", rows());
    append("abc");
    // The three steps got the stamps 1 to 3, and two undos lead back to 1. The new step gets 4,
    // not 2, because a stamp must never stand for two different texts.
    history.undo();
    history.undo();
    EXPECT_EQ("a", document);
    EXPECT_EQ(1u, history.currentStamp());
    append("d");
    EXPECT_EQ("Original State|a|d|", rows());
    EXPECT_EQ(4u, history.currentStamp());
    EXPECT_FALSE(history.canRedo());
}

TEST_F(CommandHistoryTest, AMacroIsOneStepAndAnEmptyOneNone) {
    history.beginMacro("Outer");
    append("a");
    history.beginMacro("Inner");
    append("bc");
    history.endMacro();
    history.undo();
    EXPECT_EQ("abc", document) << "nothing is undone while a macro is open";
    EXPECT_THROW(history.moveTo(1), quor::Exception);
    // Closes the outer macro under a new name. The inner one has become part of it, so a single
    // undo takes back all three characters.
    history.endMacro("Both");
    history.beginMacro("Empty");
    history.endMacro();
    EXPECT_EQ("Original State|Both|", rows());
    history.undo();
    EXPECT_EQ("", document);
}

TEST_F(CommandHistoryTest, ACancelledMacroLeavesNoTrace) {
    append("a");
    history.beginMacro("Edit");
    append("bc");
    // Cancelling undoes the steps of the macro, drops them without leaving anything to redo and
    // returns to the earlier stamp.
    history.cancelMacro();
    EXPECT_EQ("a", document);
    EXPECT_EQ("Original State|a|", rows());
    EXPECT_FALSE(history.canRedo());
    EXPECT_EQ(1u, history.currentStamp());

    history.beginMacro("Stuck");
    append("d");
    // Undo starts with the newest step, which throws, so d stays in the text. The macro has to
    // remain as a step, or d could no longer be accounted for.
    history.addCommand(std::make_unique<Calling>([] { throw std::runtime_error("Stuck"); }));
    EXPECT_THROW(history.cancelMacro(), std::runtime_error);
    EXPECT_EQ("ad", document);
    EXPECT_EQ("Original State|a|Stuck|", rows()) << "what can't be undone remains a step";
}

TEST_F(CommandHistoryTest, TheLastMacroCanBeOpenedAgain) {
    append("a");
    EXPECT_FALSE(history.openPriorUndoMacro()) << "a single command is no macro";
    history.beginMacro("Edit");
    append("b");
    history.endMacro();
    const auto saved = history.currentStamp();

    ASSERT_TRUE(history.openPriorUndoMacro());
    EXPECT_EQ("Original State|a|Edit|", rows());
    history.endMacro();
    EXPECT_EQ(saved, history.currentStamp()) << "nothing was added";

    // Cancelling a reopened macro takes back only what was added since: c goes, while b and the
    // saved stamp stay.
    ASSERT_TRUE(history.openPriorUndoMacro());
    append("c");
    EXPECT_NE(saved, history.currentStamp());
    history.cancelMacro();
    EXPECT_EQ("ab", document);
    EXPECT_EQ(saved, history.currentStamp());

    ASSERT_TRUE(history.openPriorUndoMacro());
    append("d");
    history.endMacro();
    EXPECT_NE(saved, history.currentStamp());
    // The b from the first round and the d from the reopening belong to one step, so a single undo
    // removes both.
    history.undo();
    EXPECT_EQ("a", document);
}

TEST_F(CommandHistoryTest, CombinedStepsKeepTheStateTheyLedTo) {
    append("abcde");
    history.undo();
    const auto saved = history.currentStamp();
    // Position 4 holds "abcd". Everything after position 1 becomes one step made of b, c and d,
    // and the undone e is dropped. The text does not change, so the stamp must not either.
    history.combineUndo(1, "Rest");
    EXPECT_EQ("Original State|a|Rest|", rows());
    EXPECT_EQ(saved, history.currentStamp());
    history.undo();
    EXPECT_EQ("a", document);
    // The history now stands at position 1, so there is nothing after it to combine.
    EXPECT_THROW(history.combineUndo(1, "None"), quor::InternalException);
}

TEST_F(CommandHistoryTest, AClearedHistoryKeepsTheStampOfItsState) {
    append("ab");
    const auto saved = history.currentStamp();
    history.undo();
    history.clear();
    EXPECT_EQ("Original State|", rows());
    EXPECT_NE(saved, history.currentStamp()) << "the document isn't the saved one";
    // The saved state had stamp 2 and the cleared one keeps 1. Counting on from there would give 2
    // to the text "ac", which would then pass for the saved "ab".
    append("c");
    EXPECT_NE(saved, history.currentStamp());
}

TEST_F(CommandHistoryTest, ViewsMoveThroughItAndFollowIt) {
    append("abc");
    int row = -1;
    const quor::GuardedObject view;
    // The connection is tied to view, which stands for a window showing the rows.
    history.positionChanged.connect(
        &view, [&](const quor::ModelSelection& selection) { row = selection.first().row(); });
    // Views that select their old row during a change move nothing.
    history.changed.connect(&view, [&] { history.moveTo(3); });
    history.moveToSelection(quor::ModelSelection(quor::ModelIndex(1, 0)));
    EXPECT_EQ("a", document);
    EXPECT_EQ(1, row);
    // A position past the end is cut to the last row.
    history.moveTo(100);
    EXPECT_EQ("abc", document);
    history.undo();
    row = -1;
    // The position stays at 2, but the views are told again, since the rows behind it have gone.
    history.discardRedo();
    EXPECT_EQ(2, row);
    EXPECT_EQ(3, history.rowCount());
}

TEST_F(CommandHistoryTest, EditsFromWithinAStepAreIgnoredOrRefused) {
    // Both arrays go by the same index: each edit has the message of its refusal at its own place.
    const std::function<void()> edits[] = {
        [&] { history.addCommand(std::make_unique<MacroCommand>()); },
        [&] { history.beginMacro(std::make_unique<MacroCommand>()); },
        [&] { history.endMacro(); },
        [&] { history.cancelMacro(); },
        [&] { history.openPriorUndoMacro(); },
    };
    const char* const refusals[] = {
        "Cannot add undo command whilst executing commands",
        "Cannot begin undo macro whilst executing commands",
        "Cannot end undo macro whilst executing commands",
        "Cannot cancel undo macro whilst executing commands",
        "Cannot openPriorUndoMacro whilst executing commands",
    };
    for (std::size_t each = 0; each < std::size(edits); ++each) {
        history.clear();
        history.addCommand(std::make_unique<Calling>(edits[each]));
        // Without this flag an edit made by a running step is passed over silently, and the undo
        // completes.
        history.throwWhileExecuting = false;
        history.undo();
        EXPECT_EQ("Original State|Calling|", rows());
        EXPECT_FALSE(history.isMacroOpen());
        // With the flag the same edit throws out of redo. The history must then stand where it was
        // and no longer count as executing, or it would refuse everything that follows.
        history.throwWhileExecuting = true;
        try {
            history.redo();
            ADD_FAILURE() << refusals[each];
        } catch (const std::domain_error& error) {
            EXPECT_STREQ(refusals[each], error.what());
        }
        EXPECT_EQ(0u, history.position()) << "the step was not redone";
        EXPECT_FALSE(history.isExecuting());
    }
}

TEST_F(CommandHistoryTest, ListenersHearOfManyChangesOnce) {
    append("abc");
    ScopeCounter listener;
    history.addListener(&listener);
    // Adding a listener twice has no further effect: each scope is counted once, and one removal
    // is enough.
    history.addListener(&listener);
    history.moveTo(0);
    {
        const CommandHistory::NotifyScope outer(history);
        // Both moves fall into the scope already open, so the end is announced once, when the
        // scope closes.
        history.moveTo(3);
        history.undo();
        EXPECT_EQ(1, listener.ended);
    }
    EXPECT_EQ(2, listener.begun);
    EXPECT_EQ(2, listener.ended);
    // An end without a beginning is an error, so the calls have to come in pairs.
    EXPECT_THROW(history.endNotifyScope(), quor::InternalException);
    history.removeListener(&listener);
    history.undo();
    EXPECT_EQ(2, listener.begun);
}

TEST_F(CommandHistoryTest, RandomEditsLeadBackToEqualDocuments) {
    // The fixed seed repeats the same sequence in each run, so a failing round can be reproduced.
    std::mt19937 random(1);
    // Remembers the text that was first seen with each stamp.
    std::map<std::uint64_t, String> documents = {{history.currentStamp(), document}};
    const auto pick = [&](unsigned count) { return static_cast<unsigned>(random() % count); };
    for (int round = 0; round < 3000; ++round) {
        switch (pick(7)) {
            case 0:
                history.moveTo(pick(history.rowCount()));
                break;
            case 1:
                // pick returns less than the position, so there is at least one step to combine.
                if (history.position() > 1) history.combineUndo(pick(history.position()), "Combined");
                break;
            case 2:
                history.discardRedo();
                // This fails if the last step is no macro, and then nothing may be ended or
                // cancelled.
                if (history.openPriorUndoMacro()) {
                    append("z");
                    pick(2) ? history.endMacro() : history.cancelMacro();
                }
                break;
            case 3:
                history.beginMacro("Macro");
                append("xy");
                pick(3) ? history.endMacro() : history.cancelMacro();
                break;
            case 4:
                // Clearing comes up about once in 350 rounds, which leaves the history time to
                // grow.
                if (pick(50) == 0) history.clear();
                break;
            default:
                append(pick(2) ? "a" : "b");
        }
        // try_emplace keeps an older entry. When a stamp turns up again, the current text must
        // equal the one stored with it.
        const auto [known, isNew] = documents.try_emplace(history.currentStamp(), document);
        ASSERT_EQ(known->second, document) << "round " << round << ", stamp " << known->first;
    }
}
