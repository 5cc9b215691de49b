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

using Display::SimulatedDisplay;

using DisplayStatus = ModalDialogTest;

TEST_F(DisplayStatus, TheMainWindowFollowsTheDisplayAndAsksBeforeItCutsOffATask) {
    quor::setAppSettings(&UserSettings::instance());
    SimulatedDisplay display(SimulatedDisplay::recordOf("MVK35"));
    display.change([](auto& state) { state.faults.busyAnswers = INT_MAX; });
    const wxWeakRef<AppMainFrame> window = new AppMainFrame;
    window->Show();
    const int command = window->GetMenuBar()->FindMenuItem(wxS("Tools"), wxS("Program Clock..."));
    wxCommandEvent chosen(wxEVT_MENU, command);
    window->GetMenuBar()->FindItem(command)->GetMenu()->ProcessEvent(chosen);
    auto* const dialog = findIn<ProgramClockDialog>(*window);
    ASSERT_TRUE(dialog);

    // No scan may end between here and the start, or it would drop a display that isn't announced.
    auto& model = dynamic_cast<Display::DeviceModel&>(*dialog->deviceList->grid->model());
    model.append(factoryOf(display));
    model.selectDevice(model.rows().back());
    EXPECT_EQ(findIn<AttachedDisplayPanel>(*window)->GetLabel(), wxS("MVK35"));
    EXPECT_FALSE(window->canDisplayLog());
    dialog->start();
    ASSERT_TRUE(dialog->isRunning());

    for (const int answer : {wxID_CANCEL, wxID_ABORT}) {
        inNextDialog([answer](wxDialog& question) {
            dynamic_cast<qwx::ButtonBase&>(*question.FindWindow(answer)).press();
        });
        EXPECT_EQ(window->Close(), answer == wxID_ABORT);
    }
    EXPECT_TRUE(runUntil([&] { return !window; }));
    quor::setAppSettings(nullptr);
}
