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
    ~SetupsOfSeveralCars() override { CurrentSetup::instance().set(nullptr); }

    void saveAs(const char* name) {
        inNextDialog([&](wxDialog& window) {
            auto& dialog = dynamic_cast<BrowseSetupDialog&>(window);
            dialog.setPath(quor::fromSystemPath(folder.path / name));
            dialog.accept();
        });
        EXPECT_EQ(SetupSaver::instance().saveAs(task), UserTaskResult::Proceed);
    }

    /// The task, or null when the user thinks better of it. Who is no user has no window.
    std::shared_ptr<Task> makeUpload(const SimulatedDisplay& display, wxWindow* asker) {
        const DriverController::Asker user(controller, asker, factoryOf(display));
        return controller.uploadSetup({.checkFirmwareUpdate = false});
    }

    Task::State run(const std::shared_ptr<Task>& task) {
        bool hasFinished = false;
        task->finished.connect(&controller, [&] { hasFinished = true; });
        task->start();
        EXPECT_TRUE(runUntil([&] { return hasFinished; }));
        return task->state();
    }

    void upload(const SimulatedDisplay& display) {
        const std::shared_ptr<Task> task = makeUpload(display, frame);
        ASSERT_TRUE(task);
        EXPECT_EQ(run(task), Task::State::Completed) << task->errorText();
    }

    void open(const char* name) {
        CurrentSetup::instance().set(::Setup::openShared(quor::fromSystemPath(folder.path / name)));
    }

    std::string selected() const {
        return controller.ensureDriver() ? controller.selectedDriver()->serialNumber().toUtf8() : "none";
    }

    const TemporaryFolder folder;
    SimulatedDisplay first{SimulatedDisplay::recordOf("JW24", 1)},
        second{SimulatedDisplay::recordOf("JW24", 2)};
    ScriptedUser user;
    ListedDevices* const listed = new ListedDevices;
    DriverController controller{frame, user, std::unique_ptr<ListedDevices>(listed)};
    const UserTask task{frame, "Save Setup As", setup};
};

} // namespace

TEST_F(SetupsOfSeveralCars, KeepTheirDisplayUnlessTheyBecomeAnotherCars) {
    upload(second);
    saveAs("car12.jw24.qvn");
    EXPECT_EQ(selected(), "2") << "it had no name before";
    SetupSaver::instance().saveNewVersionInBackground(task);
    SetupSaver::instance().finish();
    EXPECT_EQ(selected(), "2");
    CurrentSetup::instance().set(Setup::createNew(DISPLAY_JW24));
    EXPECT_EQ(selected(), "none");
    CurrentSetup::instance().set(setup);
    EXPECT_EQ(selected(), "2");
    saveAs("car17.jw24.qvn");
    EXPECT_EQ(selected(), "none");
}

TEST_F(SetupsOfSeveralCars, KeepTheDisplayToWhichTheyWentWhenTheyWereSaved) {
    saveAs("car12.jw24.qvn");
    upload(first);
    EXPECT_EQ(selected(), "1");
    user.answers["save"] = UserTaskResult::Cancel;
    EXPECT_FALSE(makeUpload(second, frame));
    EXPECT_EQ(selected(), "1");
    user.answers.clear();
    user.doesFirst = [this] {
        user.doesFirst = {};
        saveAs("car17.jw24.qvn");
    };
    upload(second);
    EXPECT_EQ(selected(), "2");
    open("car12.jw24.qvn");
    EXPECT_EQ(selected(), "1");
}

TEST_F(SetupsOfSeveralCars, KeepTheDisplayToWhichTheyGoWhileTheyGetTheirName) {
    user.answers["save"] = UserTaskResult::Skip;
    const std::shared_ptr<Task> running = makeUpload(second, frame);
    ASSERT_TRUE(running);
    saveAs("car20.jw24.qvn");
    saveAs("car21.jw24.qvn");
    EXPECT_EQ(run(running), Task::State::Completed);
    EXPECT_EQ(selected(), "none") << "it is another car's";
    open("car20.jw24.qvn");
    EXPECT_EQ(selected(), "2");
}

/// "To send the setup again" means the same display.
TEST_F(SetupsOfSeveralCars, BelongToADisplayOnceItHasLostItsOldSetup) {
    saveAs("car12.jw24.qvn");
    upload(first);
    const auto fail = [this](const SimulatedDisplay::Faults& faults) {
        second.change([&faults](auto& state) { state.faults = faults; });
        EXPECT_EQ(run(makeUpload(second, frame)), Task::State::Failed);
    };
    fail({.breaksOffAfter = 0});
    EXPECT_EQ(selected(), "1") << "nothing was sent";
    second.change([](auto& state) { state.faults = {.busyAnswers = INT_MAX}; });
    const std::shared_ptr<Task> mistaken = makeUpload(second, frame);
    mistaken->start();
    EXPECT_TRUE(runUntil([this] { return second.state().changes.size() > 0; }));
    mistaken->cancel();
    EXPECT_TRUE(runUntil([&] { return mistaken->hasEnded(); }));
    settle();
    EXPECT_EQ(selected(), "1") << "the user has thought better of it";
    fail({.refuses = Opcode::SetupImage});
    EXPECT_EQ(selected(), "2");
}

TEST_F(SetupsOfSeveralCars, GoToNoDisplayThatAScriptHasChosen) {
    saveAs("car12.jw24.qvn");
    upload(second);
    EXPECT_EQ(run(makeUpload(first, nullptr)), Task::State::Completed);
    EXPECT_EQ(selected(), "2");
}

TEST_F(SetupsOfSeveralCars, GoToDisplaysThatAnswerWhenAScriptLooksForThem) {
    const int searches = listed->searches;
    std::vector<DriverFactoryPtr> found;
    controller.findDisplays(&controller, [&](const auto& displays) { found = displays; });
    EXPECT_EQ(listed->searches, searches + 1);
    listed->attach({factoryOf(second)});
    EXPECT_TRUE(runUntil([&] { return !found.empty(); }));
    EXPECT_EQ(found.size(), 1u);
}
