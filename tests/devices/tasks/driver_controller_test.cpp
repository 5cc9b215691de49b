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
#include "widgets/grid/model_grid.h"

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
    saveAs("car12.jw24.qvn");
    controller.selectDriver(factoryOf(second));
    user.doesFirst = [this] { saveAs("car17.jw24.qvn"); };
    ASSERT_TRUE(controller.uploadSetup({}));
    EXPECT_EQ(selected(), "2");
}

TEST_F(SetupsOfSeveralCars, GetTheirDisplayBackUnlessTheyWereSentToAnotherOne) {
    controller.selectDriver(factoryOf(second));
    for (const bool isForSetup : {false, true}) {
        auto* const list = new DeviceListUI(frame, controller.deviceModel(), isForSetup);
        list->grid->setSelection(quor::ModelSelection(list->grid->indexOf(0, 0)));
        EXPECT_EQ(selected(), "1");
        list->Destroy();
        EXPECT_TRUE(runUntil([this] { return selected() == "2"; })) << isForSetup;
    }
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
        EXPECT_EQ(selected(), "2") << "it sends one setup after the other";
        controller.selectDriver(factoryOf(first));
        save("car18.jw24.qvn");
        EXPECT_EQ(selected(), "1");
    }
    new DeviceListUI(frame, controller.deviceModel(), true);
    EXPECT_EQ(selected(), "none");
    controller.selectDriver(factoryOf(first));
    const quor::MessageSuppression script;
    CurrentSetup::instance().set(::Setup::openShared(quor::fromSystemPath(folder.path / "car12.jw24.qvn")));
    EXPECT_TRUE(runUntil([this] { return selected() == "2"; })) << "whose list is open";
}
