/*
 * Checks that CurrentSetup joins the edits of a drag into one step, and that each setup has a
 * history which edits to another don't disturb. Drags are imitated by emitting the start and
 * finish signals of DragValueController around ordinary SetupUndoScope edits. The harder cases
 * replace the current setup while a step or a drag is still open. The instance is shared, so both
 * tests end with no current setup.
 */
#include "setup/panels/current_setup.h"

#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"
#include "support/ui_thread.h"
#include "widgets/inputs/drag_value_controller.h"

namespace {

class CurrentSetups : public UiThread {};

TEST_F(CurrentSetups, TakeADraggedValueAsOneStep) {
    CurrentSetup& current = CurrentSetup::instance();
    current.set(Setup::createNew(DISPLAY_JW34));
    const unsigned before = current.history()->position();
    // Three renames would move the position by 3. Between the start and the end of a drag they are
    // joined, so it moves by 1.
    qwx::DragValueController::dragStarted().emit();
    for (const char* name : {"1", "2", "3"}) {
        const SetupUndoScope scope(*current.get(), "Rename");
        current.get()->getInfoItem()->setString(VID_NAME, name);
    }
    qwx::DragValueController::dragFinished().emit();
    EXPECT_EQ(before + 1, current.history()->position());
    EXPECT_EQ(quor::String("Rename"), current.history()->getText(current.history()->currentIndex()));

    qwx::DragValueController::dragStarted().emit();
    qwx::DragValueController::dragFinished().emit();
    EXPECT_EQ(before + 1, current.history()->position()) << "nothing was changed";
    current.history()->undo();
    EXPECT_FALSE(current.history()->canUndo());
    current.set(nullptr);
}

TEST_F(CurrentSetups, EachHaveAHistoryThatNoOtherDisturbs) {
    CurrentSetup& current = CurrentSetup::instance();
    const auto rename = [](::Setup& setup, const char* name) {
        const SetupUndoScope scope(setup, "Rename");
        setup.getInfoItem()->setString(VID_NAME, name);
    };
    // Renames, undoes and redoes through the setup's own history. The last undo puts the old name
    // back, so the caller can go on from the state it had.
    const auto expectToWork = [&](::Setup& setup) {
        const quor::String before = setup.getInfoItem()->getString(VID_NAME);
        rename(setup, "Edited");
        setup.getUndoHistory()->undo();
        EXPECT_EQ(before, setup.getInfoItem()->getString(VID_NAME));
        setup.getUndoHistory()->redo();
        EXPECT_EQ(quor::String("Edited"), setup.getInfoItem()->getString(VID_NAME));
        setup.getUndoHistory()->undo();
    };
    const std::shared_ptr<::Setup> first = Setup::createNew(DISPLAY_JW34);
    current.set(first);
    rename(*first, "First");
    {
        const SetupUndoScope step(*first, "Import");
        first->getInfoItem()->setString(VID_NAME, "Half");
        current.set(Setup::createNew(DISPLAY_MVK4)); // as when another program opens a file here
        expectToWork(*current.get());
        first->getInfoItem()->setString(VID_NAME, "Whole");
    }
    // The two steps are First and Import. Half and Whole both belong to Import, although another
    // setup was opened and edited between them, so one undo leads back to First.
    EXPECT_EQ(2u, first->getUndoHistory()->position());
    first->getUndoHistory()->undo();
    EXPECT_EQ(quor::String("First"), first->getInfoItem()->getString(VID_NAME));
    expectToWork(*first);

    // Weak, so that the check after the switch can show that an unfinished drag doesn't keep a
    // replaced setup alive.
    const std::weak_ptr<::Setup> dragged = current.get();
    qwx::DragValueController::dragStarted().emit();
    rename(*current.get(), "Dragged");
    current.set(first);
    EXPECT_TRUE(dragged.expired());
    expectToWork(*first);
    // By now the setup on which the drag began is gone, and finishing has to cope with that.
    qwx::DragValueController::dragFinished().emit();

    current.set(Setup::createNew(DISPLAY_JW34));
    {
        // The step is still open when its setup stops being the current one; the scope ends only
        // after that.
        const SetupUndoScope step(*current.get(), "Import");
        current.set(nullptr);
    }
    EXPECT_FALSE(current.history());
}

} // namespace
