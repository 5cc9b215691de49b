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
    const unsigned before = current.history().position();
    qwx::DragValueController::dragStarted().emit();
    for (const char* name : {"1", "2", "3"}) {
        const SetupUndoScope scope(*current.get(), "Rename");
        current.get()->getInfoItem()->setString(VID_NAME, name);
    }
    qwx::DragValueController::dragFinished().emit();
    EXPECT_EQ(before + 1, current.history().position());
    EXPECT_EQ(quor::String("Rename"), current.history().getText(current.history().currentIndex()));

    qwx::DragValueController::dragStarted().emit();
    qwx::DragValueController::dragFinished().emit();
    EXPECT_EQ(before + 1, current.history().position()) << "nothing was changed";
    current.history().undo();
    EXPECT_FALSE(current.history().canUndo());
    current.set(nullptr);
}

} // namespace
