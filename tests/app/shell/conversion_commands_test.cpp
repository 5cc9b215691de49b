/*
 * Checks the findings on new setups and the commands that convert a setup to another display type,
 * for the most part through the real main window. The tests share the current setup, a singleton,
 * which a successful conversion replaces. A command blocks in its modal dialogs, so convert()
 * starts a timer that plays the user and answers them while the command runs. The tests then look
 * at which setup is open, what it is called and whether the user was asked about the old one.
 */
#include "app/main_frame.h"
#include "app/plug_ins.h"
#include "app/settings/user_settings.h"
#include "app/shell/new_setup_dialog.h"
#include "checks/conversion/convert_setup_dialog.h"
#include "checks/setup_check_frame.h"
#include "checks/setup_check_status_panel.h"
#include "checks/setup_check_view.h"
#include "exchange/setup_saver.h"
#include "framework/base/paths.h"
#include "framework/services/file_handling.h"
#include "screens/editor/screen_panel.h"
#include "screens/editor/screens_tab_panel.h"
#include "screens/screen_page.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/current_setup.h"
#include "setup/store/ids.h"
#include "support/edit_checks.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/files/file_browser_panel.h"
#include "widgets/grid/model_grid.h"

namespace {

class CheckAndConvert : public ModalDialogTest {
  protected:
    CheckAndConvert() { plugIntoSetups(); }
    // The singleton outlives the test, so it has to let go of the setup here, or the next test
    // would start with it.
    ~CheckAndConvert() override { CurrentSetup::instance().set(nullptr); }

    // This asks anew at each call, as a conversion puts another setup in place.
    static const std::shared_ptr<::Setup>& open() { return CurrentSetup::instance().get(); }
    static void run(const char* command) {
        qwx::ActionHandler::instance().findByName(quor::String("actions/") + command)->trigger();
    }
    /// Runs a command, and answers each of its dialogs as a user would. They follow one another at once.
    void convert(const char* command, uint16_t displayType, const quor::String& path = {}) {
        // The timer fires within the event loops of the modal dialogs, while run() below has yet
        // to return. It and what it captures live on the stack, so it can't fire after this method
        // has ended.
        wxTimer user;
        user.Bind(wxEVT_TIMER, [&](wxTimerEvent&) {
            // The newest top-level window is last in the list. If it isn't a dialog, or not yet
            // modal and active, the timer keeps running and looks again at the next tick.
            auto* const dialog = dynamic_cast<qwx::Dialog*>(wxTopLevelWindows.GetLast()->GetData());
            if (!dialog || !dialog->IsModal() || !dialog->IsActive()) return;
            // While a dialog is being answered no tick may come in between, as it could answer the
            // same dialog a second time.
            user.Stop();
            if (auto* const choice = dynamic_cast<NewSetupDialog*>(dialog)) {
                EXPECT_EQ(dialog->GetTitle(), L"Convert JW24 Setup To");
                EXPECT_TRUE(findIn<qwx::ModelGrid>(*choice)->IsDescendant(wxWindow::FindFocus()));
                choice->selectDisplayType(displayType);
                choice->accept();
            } else if (dynamic_cast<qwx::TaskDialog*>(dialog)) {
                // The answer is always No, so the changes to the open setup aren't saved, and the
                // count tells the test how often it was asked.
                ++questions;
                dynamic_cast<qwx::ButtonBase&>(*dialog->FindWindow(wxID_NO)).press();
            } else if (const auto* const conversion = dynamic_cast<ConvertSetupDialog*>(dialog)) {
                // As long as the button is disabled nothing is done, and a later tick tries again.
                if (conversion->okButton->IsEnabled()) dialog->accept();
            } else if (auto* const files = findIn<qwx::FileBrowserPanel>(*dialog)) { // not the progress
                files->setNameText(path);
                dialog->accept();
            }
            // This is also reached when no case applied, as with a progress dialog, so the timer
            // goes on until a dialog comes that it can answer.
            user.Start(50);
        });
        user.Start(50);
        run(command);
    }

    const TemporaryFolder folder;
    int questions = 0; ///< counts the questions whether to save the open setup
};

// Only errors count here; a new setup may well have findings of lower severity.
TEST_F(CheckAndConvert, NewSetupsAreSoundWithAllFeatures) {
    for (const uint16_t type : selectableDisplayTypes()) {
        const std::shared_ptr<::Setup> setup = ::Setup::createNew(type);
        EXPECT_EQ(setup->getSetupCheck().countBySeverity()[size_t(SetupCheckSeverity::Error)], 0u) << type;
        EXPECT_TRUE(reopensUnmodified(*setup)) << type;
    }
}

TEST_F(CheckAndConvert, TheStatusBarLeadsToTheListAndThatToTheGauge) {
    const auto window = std::make_unique<AppMainFrame>();
    window->Show();
    CurrentSetup::instance().set(::Setup::createNew(DISPLAY_KLX_JW7));
    open()->getSetupCheck().clear();
    {
        const SetupUndoScope scope(*open(), "Add gauge");
        getPageItem(*open(), 3)->appendItem(TID_GAUGE)->insertValueT<uint16_t>(VID_GAUGE, GAUGE_VALUE);
    }
    auto* const status = findIn<SetupCheckStatusPanel>(*window);
    // The text follows the edit with a delay, so the test waits for it instead of reading it at
    // once. The same goes for the list below.
    ASSERT_TRUE(runUntil([&] { return status->text() == L"1 Warning(s)"; }));
    doubleClick(*status);
    const auto* const list = findIn<SetupCheckFrame>(*window);
    ASSERT_TRUE(list);
    ASSERT_TRUE(runUntil([&] { return list->view->grid().cellText(0, 0) == L"Warning"; }));
    // This stands for activating the first row, the one whose first cell has just been found to
    // read "Warning".
    list->view->grid().activated.emit({0, 1});
    const auto* const design = dynamic_cast<ScreensTabPanel*>(window->currentPage());
    ASSERT_TRUE(design);
    // Page 3 is where the gauge was added, so the finding has led to its origin.
    EXPECT_EQ(design->canvas().page()->number(), 3);
}

TEST_F(CheckAndConvert, TheConvertedSetupTakesThePlaceOfTheOpenOne) {
    const auto window = std::make_unique<AppMainFrame>();
    window->Show();
    const quor::String path = quor::fromSystemPath(folder.path / "Race.jw24.qvn");
    const std::shared_ptr<::Setup> source = ::Setup::createNew(DISPLAY_JW24);
    source->saveAs(path);
    CurrentSetup::instance().set(source);
    window->updateActions();
    // Cancelling has to leave the very same setup object open, not an equal copy.
    inNextDialog([](wxDialog& dialog) { dynamic_cast<qwx::Dialog&>(dialog).cancel(); });
    run("fileConvertCurrentSetup");
    EXPECT_EQ(open(), source);

    // The name is made from that of the source: "Race.jw24.qvn" gives "Race Converted.jw6.qvn",
    // with the extension of the new display type.
    convert("fileConvertCurrentSetup", DISPLAY_JW6);
    EXPECT_EQ(open()->getFileName(), "Race Converted.jw6.qvn");
    EXPECT_EQ(UserSettings::instance().recentFiles.lastFile(), open()->getFilePath());

    // This command asks for a file, and convert() types the path into that dialog. It converts the
    // JW24 setup saved at the start rather than the open JW6 one, so the title that convert()
    // expects fits again.
    convert("fileConvertSetup", DISPLAY_MVK4, path);
    EXPECT_EQ(open()->getDisplayType().id, DISPLAY_MVK4);
}

TEST_F(CheckAndConvert, ARestoredSetupGivesItsNameToTheConvertedOne) {
    const auto window = std::make_unique<AppMainFrame>();
    window->Show();
    const std::shared_ptr<::Setup> restored = ::Setup::createNew(DISPLAY_JW24);
    // The restored setup has no file of its own yet, just a path that is proposed for it. The
    // converted one has to derive its proposal from that.
    restored->attach(
        std::make_shared<ProposedSetupPath>(quor::fromSystemPath(folder.path / "Race.jw24.qvn")));
    CurrentSetup::instance().set(restored);
    window->updateActions();
    // The change gives the setup something to lose, so the command has a reason to ask before it
    // replaces it.
    setSetupName(*restored, "Car 7");
    // The question has to come even while file handling is marked as automated.
    const quor::FileHandlingScope discarding(quor::FileHandlingFlags::Automated);
    convert("fileConvertCurrentSetup", DISPLAY_JW6);
    EXPECT_EQ(questions, 1) << "who has answered the other dialogs can answer this, too";
    EXPECT_EQ(proposedSetupPath(*open()), quor::fromSystemPath(folder.path / "Race Converted.jw6.qvn"));
    EXPECT_TRUE(open()->getFilePath().empty() && open()->isModified()) << "only the user saves it";
}

} // namespace
