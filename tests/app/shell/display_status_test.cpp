/*
 * Checks that the main window follows the selected display and deals properly with a task that
 * still runs on it. The tests use a simulated display and the dialog that programs its clock: they
 * choose the menu command, select the display in the dialog and start the task. Two of them then
 * try to close the window during the task, and the last one chooses the command again after the
 * task has ended. The fixture owns the window by a weak reference, as the window deletes itself.
 */
#include "app/shell/display_status.h"

#include "app/main_frame.h"
#include "app/settings/user_settings.h"
#include "devices/attached_display.h"
#include "devices/attached_display_panel.h"
#include "devices/device_list_ui.h"
#include "devices/dialogs/program_clock_dialog.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/page_container.h"

using Display::SimulatedDisplay;

namespace {

class DisplayStatus : public ModalDialogTest {
  protected:
    DisplayStatus() {
        // The settings have to be there before the window is built, and are taken away only when
        // it is gone.
        quor::setAppSettings(&UserSettings::instance());
        window = new AppMainFrame;
        window->Show();
    }
    ~DisplayStatus() override {
        if (window) window->Close();
        // wxWidgets destroys a closed top-level window later, from the event loop, so this waits
        // until the weak reference is empty.
        EXPECT_TRUE(runUntil([&] { return !window; }));
        quor::setAppSettings(nullptr);
    }

    // Sends the event of the menu item as a click on it would, and returns the last matching child
    // of the window. Children are listed in the order in which they were added, so that is the
    // newest dialog, or null if there is none.
    ProgramClockDialog* chooseCommand() {
        const int command = window->GetMenuBar()->FindMenuItem(wxS("Tools"), wxS("Program Clock..."));
        wxCommandEvent chosen(wxEVT_MENU, command);
        window->GetMenuBar()->FindItem(command)->GetMenu()->ProcessEvent(chosen);
        ProgramClockDialog* newest = nullptr;
        for (wxWindow* const child : window->GetChildren())
            if (auto* const dialog = dynamic_cast<ProgramClockDialog*>(child)) newest = dialog;
        return newest;
    }
    /// Selects the display. If a scan ended between this call and the start, it would remove the display,
    /// which isn't attached.
    void selectDisplay(ProgramClockDialog& dialog) {
        auto& model = dynamic_cast<Display::DeviceModel&>(*dialog.deviceList->grid->model());
        model.append(factoryOf(display));
        model.selectDevice(model.rows().back());
        qwx::AbstractModelGrid& list = *dialog.deviceList->grid;
        // The row just appended is the last one, hence the row count less one.
        list.setSelection(quor::ModelSelection(list.indexOf(model.rowCount() - 1, 0)));
    }

    SimulatedDisplay display{SimulatedDisplay::recordOf("MVK35")};
    wxWeakRef<AppMainFrame> window;
};

} // namespace

TEST_F(DisplayStatus, TheMainWindowFollowsTheDisplayAndAsksBeforeItCutsOffATask) {
    // The display answers that it is busy practically without end, so the task can't finish while
    // the test looks at it.
    display.change([](auto& state) { state.faults.busyAnswers = INT_MAX; });
    ProgramClockDialog* const dialog = chooseCommand();
    ASSERT_TRUE(dialog);
    selectDisplay(*dialog);
    EXPECT_EQ(findIn<AttachedDisplayPanel>(*window)->GetLabel(), wxS("MVK35"));
    EXPECT_FALSE(window->canDisplayLog());
    dialog->start();
    ASSERT_TRUE(dialog->isRunning());
    // While its task runs, the command brings back the same dialog instead of a second one.
    EXPECT_EQ(chooseCommand(), dialog);

    // The order matters: Cancel keeps the window and the task, so the question can be asked again,
    // whereas Abort lets the window close.
    for (const int answer : {wxID_CANCEL, wxID_ABORT}) {
        inNextDialog([answer](wxDialog& question) {
            dynamic_cast<qwx::ButtonBase&>(*question.FindWindow(answer)).press();
        });
        EXPECT_EQ(window->Close(), answer == wxID_ABORT);
    }
}

TEST_F(DisplayStatus, TheQuestionWhetherToCutOffATaskGoesWhenThatEndsByItself) {
    display.change([](auto& state) { state.faults.busyAnswers = INT_MAX; });
    ProgramClockDialog* const dialog = chooseCommand();
    ASSERT_TRUE(dialog);
    selectDisplay(*dialog);
    dialog->start();
    // Nobody presses a button here. The task ends beneath the question, which has to disappear by
    // itself, or Close() would not return.
    inNextDialog([this](wxDialog&) { window->parts().devices.cancelTasks(); });
    EXPECT_FALSE(window->Close()) << "the user sees what came of it";
    EXPECT_FALSE(dialog->isRunning());
}

TEST_F(DisplayStatus, ACommandThatIsChosenAgainStartsAnewRatherThanShowTheLastReport) {
    ProgramClockDialog* const first = chooseCommand();
    ASSERT_TRUE(first);
    selectDisplay(*first);
    first->start();
    ASSERT_TRUE(runUntil([&] { return !first->isRunning(); }));
    // Events that the end of the task has left behind are handled before the command is chosen
    // again.
    settle();
    const ProgramClockDialog* const second = chooseCommand();
    EXPECT_NE(second, first);
    EXPECT_EQ(second->pages->currentPage(), second->optionsPage);
}
