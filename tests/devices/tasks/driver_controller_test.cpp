/*
 * Checks which display a DriverController keeps selected while setups are saved, replaced and
 * uploaded, with two simulated JW24 displays attached. The fixture installs its setup as the
 * current one and waits until the device model lists both displays. The tests then act through
 * SetupSaver, CurrentSetup or the controller, and compare selected(), which gives a serial number
 * or "none".
 */
#include "devices/tasks/driver_controller.h"

#include "devices/attached_display.h"
#include "exchange/browse_setup_dialog.h"
#include "exchange/setup_saver.h"
#include "framework/base/paths.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/fonts/embedded_fonts.h"
#include "screens/screen.h"
#include "setup/panels/current_setup.h"
#include "support/modal_dialog_test.h"
#include "support/new_setup.h"
#include "support/temporary_folder.h"

using namespace Display;

namespace {

class SetupsOfSeveralCars : public ModalDialogTest, protected NewSetup {
  protected:
    SetupsOfSeveralCars() : NewSetup(DISPLAY_JW24, {plugInFonts, plugInGraphics, plugInScreens}) {
        CurrentSetup::instance().set(setup);
        listed->attach({factoryOf(first), factoryOf(second)});
        EXPECT_TRUE(runUntil([this] {
            const DeviceModel& model = controller.deviceModel();
            return model.rowCount() == 2 && !model.isBusy();
        }));
    }
    // The current setup is shared by the whole program, so it is reset before the fixture's own
    // setup goes away.
    ~SetupsOfSeveralCars() override { CurrentSetup::instance().set(nullptr); }

    void saveAs(const char* name) {
        // The answer has to be prepared first, because saveAs() below doesn't return until its
        // dialog has been closed.
        inNextDialog([&](wxDialog& window) {
            auto& dialog = dynamic_cast<BrowseSetupDialog&>(window);
            dialog.setPath(quor::fromSystemPath(folder.path / name));
            dialog.accept();
        });
        EXPECT_EQ(SetupSaver::instance().saveAs(task), UserTaskResult::Proceed);
    }

    /// Runs a task to its end, and returns its state.
    Task::State run(const std::shared_ptr<Task>& task) {
        bool hasFinished = false;
        task->finished.connect(&controller, [&] { hasFinished = true; });
        task->start();
        EXPECT_TRUE(runUntil([&] { return hasFinished; }));
        return task->state();
    }

    std::string selected() const {
        return controller.hasDriver() ? controller.selectedDriver()->serialNumber().toUtf8() : "none";
    }

    const TemporaryFolder folder;
    SimulatedDisplay first{SimulatedDisplay::recordOf("JW24", 1)},
        second{SimulatedDisplay::recordOf("JW24", 2)};
    ScriptedUser user;
    // The controller below takes ownership; this pointer is kept so that tests can attach displays
    // and count searches. It must be declared before the controller, which is built from it.
    ListedDevices* const listed = new ListedDevices;
    DriverController controller{frame, user, std::unique_ptr<ListedDevices>(listed)};
    const UserTask task{frame, "Save Setup As", setup};
};

} // namespace

TEST_F(SetupsOfSeveralCars, KeepTheirDisplayUnlessTheyBecomeAnotherCars) {
    DeviceModel& displays = controller.deviceModel();
    displays.selectDevice(factoryOf(second));
    // Going from no name to car12, and then to a new version of car12, keeps display 2. Going to
    // car17 drops it, and so does a newly created setup.
    saveAs("car12.jw24.qvn");
    EXPECT_EQ(selected(), "2") << "it had no name before";
    SetupSaver::instance().saveNewVersion(task);
    EXPECT_EQ(selected(), "2");
    saveAs("car17.jw24.qvn");
    EXPECT_EQ(selected(), "none");
    displays.selectDevice(factoryOf(second));
    CurrentSetup::instance().set(Setup::createNew(DISPLAY_JW24));
    EXPECT_EQ(selected(), "none");
}

TEST_F(SetupsOfSeveralCars, GoToNoDisplayThatAScriptHasChosen) {
    controller.deviceModel().selectDevice(factoryOf(second));
    std::shared_ptr<Task> upload;
    {
        // The script's choice lasts for this block. The upload is made inside it but run after it,
        // and display 2 must still be selected at the end.
        const DriverController::Asker script(controller, nullptr, factoryOf(first));
        upload = controller.uploadSetup({.checkFirmwareUpdate = false});
    }
    EXPECT_EQ(run(upload), Task::State::Completed);
    EXPECT_EQ(selected(), "2");
}

TEST_F(SetupsOfSeveralCars, GoToDisplaysThatAnswerWhenAScriptLooksForThem) {
    const int searches = listed->searches;
    std::vector<DriverFactoryPtr> found;
    // The search starts at once, but the two displays already listed aren't handed over: the
    // result holds the one display attached afterwards.
    controller.findDisplays(&controller, [&](const auto& displays) { found = displays; });
    EXPECT_EQ(listed->searches, searches + 1);
    listed->attach({factoryOf(second)});
    EXPECT_TRUE(runUntil([&] { return !found.empty(); }));
    EXPECT_EQ(found.size(), 1u);
}
