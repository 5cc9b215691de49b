#include "devices/tasks/driver_controller.h"

#include "devices/attached_display.h"
#include "devices/device_list_ui.h"
#include "exchange/browse_setup_dialog.h"
#include "exchange/setup_saver.h"
#include "framework/base/paths.h"
#include "framework/services/message_suppression.h"
#include "setup/panels/current_setup.h"
#include "support/modal_dialog_test.h"
#include "support/new_setup.h"
#include "support/temporary_folder.h"

using namespace Display;

namespace {

class SetupsOfSeveralCars : public ModalDialogTest, protected NewSetup {
  protected:
    SetupsOfSeveralCars() {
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

    std::string selected() const {
        return controller.ensureDriver() ? controller.selectedDriver()->serialNumber().toUtf8() : "none";
    }

    const TemporaryFolder folder;
    const SimulatedDisplay first{SimulatedDisplay::recordOf("JW24", 1)},
        second{SimulatedDisplay::recordOf("JW24", 2)};
    ScriptedUser user;
    ListedDevices* const listed = new ListedDevices;
    DriverController controller{frame, user, std::unique_ptr<ListedDevices>(listed)};
    const UserTask task{frame, "Save Setup As", setup};
};

} // namespace

TEST_F(SetupsOfSeveralCars, KeepTheirDisplayUnlessTheyBecomeAnotherCars) {
    controller.selectDriver(factoryOf(second));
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
    const auto upload = [this](const DriverFactoryPtr& device) {
        controller.setAsker(frame, device);
        const std::shared_ptr<Task> task = controller.uploadSetup({});
        controller.setAsker(nullptr);
        if (!task) return;
        bool hasFinished = false;
        task->finished.connect(&controller, [&] { hasFinished = true; });
        task->start();
        EXPECT_TRUE(runUntil([&] { return hasFinished; }));
    };
    saveAs("car12.jw24.qvn");
    upload(factoryOf(first));
    EXPECT_EQ(selected(), "1");
    user.answers["save"] = UserTaskResult::Cancel;
    upload(factoryOf(second));
    EXPECT_EQ(selected(), "1") << "nothing was sent";
    user.answers.clear();
    user.doesFirst = [this] {
        user.doesFirst = {};
        saveAs("car17.jw24.qvn");
    };
    upload(factoryOf(second));
    EXPECT_EQ(selected(), "2");
    CurrentSetup::instance().set(::Setup::openShared(quor::fromSystemPath(folder.path / "car12.jw24.qvn")));
    EXPECT_EQ(selected(), "1");
}

TEST_F(SetupsOfSeveralCars, KeepTheDisplayToWhichTheyGoWhileTheyGetTheirName) {
    user.answers["save"] = UserTaskResult::Skip;
    controller.setAsker(frame, factoryOf(second));
    const std::shared_ptr<Task> upload = controller.uploadSetup({});
    controller.setAsker(nullptr);
    ASSERT_TRUE(upload);
    bool hasFinished = false;
    upload->finished.connect(&controller, [&] { hasFinished = true; });
    saveAs("car20.jw24.qvn");
    upload->start();
    EXPECT_TRUE(runUntil([&] { return hasFinished; }));
    EXPECT_EQ(selected(), "2");
}

TEST_F(SetupsOfSeveralCars, GoToNoDisplayThatAScriptHasSelected) {
    controller.selectDriver(factoryOf(second));
    const auto save = [&](const char* name) {
        SetupSaver::instance().saveTo(task, quor::fromSystemPath(folder.path / name));
    };
    save("car12.jw24.qvn");
    {
        const quor::MessageSuppression script;
        save("car17.jw24.qvn");
        EXPECT_EQ(selected(), "none");
        controller.selectDriver(factoryOf(first));
        save("car18.jw24.qvn");
        EXPECT_EQ(selected(), "1") << "it sends one setup after the other";
    }
    EXPECT_EQ(selected(), "none");
    controller.selectDriver(factoryOf(first));
    const auto* const list = new DeviceListUI(frame, controller.deviceModel());
    EXPECT_EQ(list->selectedDevice()->serialNumber(), "1");
    const quor::MessageSuppression script;
    CurrentSetup::instance().set(::Setup::openShared(quor::fromSystemPath(folder.path / "car12.jw24.qvn")));
    EXPECT_EQ(list->selectedDevice()->serialNumber(), "2") << "nobody has chosen one in it";
}
