/*
 * Checks that HeldKeySteps joins the steps which a held key makes by repeating, and leaves other
 * steps alone. The fixture turns key presses on a focused panel into renames of the current setup,
 * so the position in the history tells how many steps remain. HeldKey holds a key for the length
 * of a block, and its destructor lets go, after which the steps are joined.
 */
#include "setup/panels/held_key_steps.h"

#include <gdk/gdkkeysyms.h>

#include "framework/base/numbers.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/current_setup.h"
#include "setup/store/ids.h"
#include "support/held_key.h"
#include "support/window_test.h"
#include "widgets/windows/panel.h"

namespace {

/// A window in which F2 redoes a step, and each other key renames the setup.
class HeldKeys : public WindowTest {
  protected:
    HeldKeys() {
        CurrentSetup::instance().set(::Setup::createNew(DISPLAY_JW34));
        panel->Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
            if (event.GetKeyCode() == WXK_F2) return history().redo();
            // std::exchange empties typed, so only one key ends the text, and its Type step comes
            // before that key's own Rename.
            if (!typed.empty()) rename("Type", std::exchange(typed, {}));
            rename("Rename", quor::toString(++edits));
        });
        panel->SetFocus();
    }
    ~HeldKeys() override { CurrentSetup::instance().set(nullptr); }

    static void rename(const char* step, const quor::String& name) {
        const SetupUndoScope scope(*CurrentSetup::instance().get(), step);
        CurrentSetup::instance().get()->getInfoItem()->setString(VID_NAME, name);
    }
    static quor::CommandHistory& history() { return *CurrentSetup::instance().history(); }

    const HeldKeySteps steps;
    qwx::Panel* const panel = new qwx::Panel(frame, wxWANTS_CHARS);
    int edits = 0;
    quor::String typed; // the next key ends the editing of this text
};

TEST_F(HeldKeys, MakeOneStepOfAllThatTheyRepeat) {
    {
        const HeldKey key(GDK_KEY_Right);
        EXPECT_TRUE(runUntil([this] { return edits > 5; }));
    }
    // The steps may be joined some time after the key is released, so this waits for position 1
    // instead of checking it at once.
    EXPECT_TRUE(runUntil([] { return history().position() == 1; }));
    EXPECT_EQ(history().getText(history().currentIndex()), "Rename");
    // Single presses aren't joined: the one step from before and these two make 3.
    press(WXK_RIGHT);
    press(WXK_RIGHT);
    EXPECT_EQ(history().position(), 3u);

    while (history().canUndo()) history().undo();
    {
        const HeldKey redo(GDK_KEY_F2);
        EXPECT_TRUE(runUntil([] { return !history().canRedo(); }));
    }
    runPosted();
    EXPECT_EQ(history().position(), 3u) << "steps that are redone stay separate";
}

TEST_F(HeldKeys, TellHowManyTheyDelete) {
    // wxWidgets asks the handler that was bound last first. This one doesn't skip the event, so
    // the one bound in the constructor no longer runs.
    panel->Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent&) {
        ++edits;
        rename(("Remove " + std::to_string(edits)).c_str(), quor::toString(edits));
    });
    {
        const HeldKey key(GDK_KEY_Delete);
        EXPECT_TRUE(runUntil([this] { return edits > 5; }));
    }
    EXPECT_TRUE(runUntil([] { return history().position() == 1; }));
    // The first step gives the name and the others are counted: 7 repeats become "Remove 1 and 6
    // more".
    EXPECT_EQ(history().getText(history().currentIndex()),
              quor::String("Remove 1 and %0 more").arg(edits - 1).text());
}

TEST_F(HeldKeys, LeaveTheStepOfATextThatTheyEnd) {
    typed = "Car";
    press(WXK_RIGHT);
    EXPECT_EQ(history().position(), 2u);
    typed = "Bike";
    {
        const HeldKey key(GDK_KEY_Right);
        EXPECT_TRUE(runUntil([this] { return edits > 5; }));
    }
    // Two steps were there before. Type for Bike and one Rename for all the repeats make 4, so
    // undoing the last one leaves the text that the key ended.
    EXPECT_TRUE(runUntil([] { return history().position() == 4; }));
    history().undo();
    EXPECT_EQ(CurrentSetup::instance().get()->getInfoItem()->getString(VID_NAME), "Bike");
}

} // namespace
