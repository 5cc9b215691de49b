/*
 * Takes model packages through the main window, from the drop of a file to the programming of a
 * display. The first test drops a package, accepts the import, finds the firmware dialog filled
 * in, then reloads the changed package and asks to erase the model. The second programs a
 * simulated display and checks that the command afterwards opens a fresh dialog, though it returns
 * to the same one before the upload. Imports, reloads and buttons all act on the current setup,
 * which the fixture clears at the end.
 */
#include <wx/dnd.h>

#include "app/main_frame.h"
#include "app/plug_ins.h"
#include "devices/attached_display.h"
#include "devices/device_list_ui.h"
#include "devices/dialogs/upload_firmware_dialog.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "setup/model/installed_model.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "sim/packages/jwx_model_import_dialog.h"
#include "sim/packages/jwx_model_setup_panel.h"
#include "sim/packages/test_package.h"
#include "support/edit_checks.h"
#include "support/modal_dialog_test.h"
#include "widgets/actions/action_handler.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/file_browse_edit.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/radio_button.h"

namespace {

class ModelsInTheMainWindow : public ModalDialogTest {
  protected:
    ModelsInTheMainWindow() { plugIntoSetups(); }
    ~ModelsInTheMainWindow() override { CurrentSetup::instance().set(nullptr); }

    // Finds the button by its window name, whatever window it is in. A failed assertion leaves
    // just this helper, so the calling test is marked as failed but goes on.
    static void pressButton(const char* key) {
        auto* const button =
            dynamic_cast<qwx::Button*>(wxWindow::FindWindowByName(quor::String("JwxModelSetupPanel/") + key));
        ASSERT_TRUE(button && button->IsEnabled()) << key;
        button->press();
    }
};

TEST_F(ModelsInTheMainWindow, AreDroppedProgrammedAndReloaded) {
    const TemporaryFolder folder;
    // The text is in DBC format: the signal takes 16 bits from bit 0, unsigned and with a factor
    // of 2, so a raw 3 means 6.
    TestPackage made{.tx = "BO_ 1 In: 8 Dash\n SG_ grip : 0|16@1+ (2,0) [0|0] \"\" Model\n"};
    const wxString dropped = made.write(folder.path / "a.JWXMODEL");
    const auto window = std::make_unique<AppMainFrame>();
    const std::shared_ptr<::Setup> setup = ::Setup::createNew(DISPLAY_JW6);
    CurrentSetup::instance().set(setup);
    window->Show();

    // The answer is prepared before the drop, as the dialog is modal and would otherwise wait for
    // a user.
    inNextDialog([](wxDialog& shown) {
        auto& dialog = dynamic_cast<JwxModelImportDialog&>(shown);
        // With these choices the import goes on to the firmware dialog, which the test awaits
        // below.
        dialog.independent->SetValue(true);
        dialog.programs->SetValue(true);
        dialog.accept();
    });
    // Calls the drop target directly, as the toolkit does at the end of a drag.
    dynamic_cast<wxFileDropTarget&>(*window->GetDropTarget()).OnDropFiles(0, 0, wxArrayString(1, &dropped));
    ASSERT_TRUE(runUntil([&] { return findIn<UploadFirmwareDialog>(*window) != nullptr; }));
    auto* const programming = findIn<UploadFirmwareDialog>(*window);
    // The dialog has to offer a file with just the image from the package, not the package itself.
    EXPECT_EQ(quor::readFileBytes(programming->picker->path()), made.image());
    programming->Close();
    // The closed dialog goes away with a delay. It has to be gone before the end of the test,
    // where a search for the same type would otherwise find this old one.
    ASSERT_TRUE(runUntil([&] {
        settle();
        return !findIn<UploadFirmwareDialog>(*window);
    }));
    EXPECT_TRUE(findIn<JwxModelSetupPanel>(*window)->IsShownOnScreen());

    made.epk = "build 2";
    // The path stays the same and only the content changes, so the reload has to read the file
    // again to come by "build 2".
    made.write(folder.path / "a.JWXMODEL");
    window->updateActions();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { pressButton("reloadModel"); }));
    EXPECT_EQ(installedModelItem(*setup)->getString(VID_EPK), "build 2");

    pressButton("eraseIndependentModel");
    ASSERT_TRUE(findIn<UploadFirmwareDialog>(*window));
    // Erasing takes no file from the user, so there is nothing to pick.
    EXPECT_FALSE(findIn<UploadFirmwareDialog>(*window)->picker->IsShown());
}

/// In the same window, the report of the last model's firmware would look like that of the next one.
TEST_F(ModelsInTheMainWindow, AreProgrammedInANewWindowEachTime) {
    // Declared before the window, the display is also destroyed after it.
    const Display::SimulatedDisplay display{Display::SimulatedDisplay::recordOf("JW6", 12)};
    const TemporaryFolder folder;
    const quor::String file = quor::fromSystemPath(folder.path / "model.bin");
    quor::writeFileBytes(file, "firmware");
    const auto window = std::make_unique<AppMainFrame>();
    CurrentSetup::instance().set(::Setup::createNew(DISPLAY_JW6));
    window->Show();
    ASSERT_TRUE(runUntil([&] { return window->IsActive(); }));
    // Prepares a Yes for the native question, brings the actions up to date and triggers the
    // command. The result is the first dialog of this type in the window, or null.
    const auto showDialog = [&] {
        answerNextNativeDialog(GTK_RESPONSE_YES);
        window->updateActions();
        window->parts().actions.find("programModelProcessor")->trigger();
        return findIn<UploadFirmwareDialog>(*window);
    };

    UploadFirmwareDialog* const first = showDialog();
    ASSERT_TRUE(first);
    EXPECT_EQ(showDialog(), first);
    Display::DeviceModel& devices = window->parts().devices.deviceModel();
    // A scan that ended later would remove the display again, as it isn't really attached.
    ASSERT_TRUE(runUntil([&] { return !devices.isBusy(); }));
    devices.append(factoryOf(display));
    first->picker->setPath(file);
    first->deviceList->grid->setSelection(
        quor::ModelSelection(first->deviceList->grid->indexOf(devices.rowCount() - 1, 0)));
    first->start();
    ASSERT_TRUE(runUntil([&] { return first->isFinished(); }));
    // The result is ignored, as the search may still come upon the finished dialog. The loop below
    // waits until it finds one that isn't finished.
    showDialog();
    EXPECT_TRUE(runUntil([&] {
        settle();
        const auto* const next = findIn<UploadFirmwareDialog>(*window);
        return next && !next->isFinished();
    }));
}

} // namespace
