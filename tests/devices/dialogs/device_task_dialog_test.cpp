/*
 * Drives the dialogs for device tasks with real clicks, keys and event loops against simulated
 * displays. A test attaches displays, opens a dialog with show, selects a device, starts the task
 * and reads the text of the progress page with outcome. Questions open modal loops that block the
 * caller, so the code that answers them has to be registered before the step that makes them
 * appear. The device model is shared by the dialogs of a test, while each dialog keeps a selection
 * of its own. Tests that set the current setup clear it at their end, as it outlives them.
 */
#include "devices/dialogs/device_task_dialog.h"

#include <gmock/gmock.h>
#include <gtk/gtk.h>
#include <wx/timer.h>

#include "checks/setup_check_status_panel.h"
#include "devices/attached_display.h"
#include "devices/attached_display_panel.h"
#include "devices/default_user_task_delegate.h"
#include "devices/device_list_ui.h"
#include "devices/dialogs/download_setup_dialog.h"
#include "devices/dialogs/program_clock_dialog.h"
#include "devices/dialogs/upload_firmware_dialog.h"
#include "devices/dialogs/upload_setup_dialog.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/paths.h"
#include "framework/models/settings.h"
#include "framework/services/files.h"
#include "framework/services/message_suppression.h"
#include "framework/services/timer_service.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/fonts/embedded_fonts.h"
#include "screens/screen.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_file.h"
#include "setup/panels/current_setup.h"
#include "support/answering_user.h"
#include "support/modal_dialog_test.h"
#include "support/new_setup.h"
#include "support/temporary_folder.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/file_browse_edit.h"
#include "widgets/dialogs/last_folder.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/dialogs/task_progress_page.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/windows/app.h"
#include "widgets/windows/modal_dialogs.h"

using namespace Display;
using quor::String;
using testing::HasSubstr;

namespace {

// The id must belong to a button inside the dialog, as the cast to a reference throws for other
// windows.
void pressButton(wxDialog& dialog, wxWindowID id) {
    dynamic_cast<qwx::ButtonBase&>(*dialog.FindWindow(id)).press();
}

// Collects the labels of the window and of its children at any depth, one to a line, so a test can
// look for a text without knowing which control shows it.
std::string labelsIn(const wxWindow& window) {
    std::string labels = String(window.GetLabel()).toUtf8() + '\n';
    for (const wxWindow* const child : window.GetChildren()) labels += labelsIn(*child);
    return labels;
}

// ModalDialogTest comes first among the bases, because its frame has to exist when it is passed to
// AttachedDisplay.
class DeviceDialogs : public ModalDialogTest, protected AttachedDisplay {
  protected:
    DeviceDialogs() : AttachedDisplay(frame) { quor::setAppSettings(&settings); }
    ~DeviceDialogs() override {
        // The dialogs use the controller and the settings, so they are destroyed while both still
        // exist. The members and the AttachedDisplay base only go after this body has run.
        frame->DestroyChildren();
        quor::setAppSettings(nullptr);
        qwx::App::useTheme(qwx::ThemeMode::Native);
    }

    template <class Dialog, class... Arguments>
    Dialog& show(Arguments... arguments) {
        auto* const dialog = new Dialog(frame, *controller, arguments...);
        dialog->Show();
        bool hasBegun = false;
        // The dialog counts as ready when timeToAnswer has passed since it was shown, it is the
        // active window, and the scan has ended. Keys sent earlier could go to another window, and
        // rows could still change.
        quor::TimerService::instance().singleShot(DriverEnumerator::timeToAnswer)->fired.connect(dialog, [&] {
            hasBegun = true;
        });
        EXPECT_TRUE(runUntil([&] { return hasBegun && dialog->IsActive(); }));
        awaitScan();
        return *dialog;
    }
    void awaitScan() {
        EXPECT_TRUE(runUntil([this] { return !controller->deviceModel().isBusy(); }));
        settle();
    }
    // Waits for the end of the task, whether it succeeds, fails or is aborted, and returns what
    // the progress page then shows.
    std::string outcome(DeviceTaskDialog& dialog) {
        EXPECT_TRUE(runUntil([&] { return !dialog.isRunning(); }));
        return String(dialog.progressPage->output->GetValue()).toUtf8();
    }
    // The device must be in the model at this moment, as its row there is also its row in the
    // grid.
    void select(DeviceTaskDialog& dialog, const DriverFactoryPtr& device) {
        qwx::AbstractModelGrid& grid = *dialog.deviceList->grid;
        const int row = controller->deviceModel().rowOf(*device);
        grid.setSelection(quor::ModelSelection(grid.indexOf(row, 0)));
    }
    static std::string selectedIn(DeviceTaskDialog& dialog) {
        const DriverFactoryPtr device = dialog.deviceList->selectedDevice();
        return device ? device->serialNumber().toUtf8() : "none";
    }
    // Returns the middle of a row's cell, relative to the client area of the grid, as the clicks
    // expect it.
    static wxPoint card(DeviceTaskDialog& dialog, int row) {
        const wxRect cell = dialog.deviceList->grid->cellClientRect(row, 0);
        return cell.GetPosition() + cell.GetSize() / 2;
    }
    std::string setting(const char* key) { return settings.getValue(key, String()).toString().toUtf8(); }

    quor::Settings settings;
    const SimulatedDisplay plain{SimulatedDisplay::recordOf("JW24", 12)};
    const TemporaryFolder folder;
};

} // namespace

TEST_F(DeviceDialogs, ADoubleClickStartsOneTask) {
    listed->attach({});
    auto* const field = new AttachedDisplayPanel(frame);
    field->setDeviceModel(&controller->deviceModel());
    auto& dialog = show<ProgramClockDialog>();
    // The list has no display now, only the row that says so, and a double click on that must not
    // start a task.
    doubleClick(dialog.deviceList->grid->viewport(),
                card(dialog, 0) + wxPoint(50, 0)); // away from the places of the next clicks
    EXPECT_FALSE(dialog.actionButton->IsEnabled());
    EXPECT_EQ(field->GetLabel(), String("Disconnected"));

    listed->attach({factoryOf(*display), factoryOf(plain)});
    awaitScan();
    select(dialog, factoryOf(plain));
    EXPECT_FALSE(dialog.actionButton->IsEnabled()) << "it has no clock";
    EXPECT_EQ(field->GetLabel(), String("Not chosen"));
    // Row 0 is the JW6. The first click of the two selects it in place of the JW24, and the second
    // starts the task.
    doubleClick(dialog.deviceList->grid->viewport(), card(dialog, 0));
    EXPECT_THAT(outcome(dialog), HasSubstr("Program clock completed successfully"));
    EXPECT_EQ(field->GetLabel(), String("Not chosen")) << "no setup was sent";
    // A second start after the task has ended does nothing, and the cancel button now serves to
    // close the dialog.
    dialog.start();
    EXPECT_FALSE(dialog.actionButton->IsEnabled() || dialog.isRunning());
    EXPECT_EQ(quor::helpIdOf(*dialog.cancelButton), "ProgramClock/closeOk");

    const quor::Guard open(&dialog);
    click(*dialog.cancelButton);
    EXPECT_TRUE(runUntil([&] { return !open.isAlive(); }));
}

TEST_F(DeviceDialogs, ASetupIsOnlyDownloadedFromDisplaysThatKeepOne) {
    listed->attach({factoryOf(*display), factoryOf(plain)});
    auto& dialog = show<DownloadSetupDialog>();
    select(dialog, factoryOf(plain));
    EXPECT_FALSE(dialog.actionButton->IsEnabled());
    select(dialog, factoryOf(*display));
    EXPECT_TRUE(dialog.actionButton->IsEnabled());
}

TEST_F(DeviceDialogs, TheSelectionFollowsItsDisplayWhenOthersGo) {
    const SimulatedDisplay third(SimulatedDisplay::recordOf("JW35"));
    listed->attach({factoryOf(plain), factoryOf(*display), factoryOf(third)});
    auto& dialog = show<ProgramClockDialog>();
    select(dialog, factoryOf(plain));
    // The selected display is listed in another place than before and one of its neighbours has
    // gone, so a selection that was kept as a row number could now point to the wrong display.
    listed->attach({factoryOf(third), factoryOf(plain)});
    awaitScan();
    EXPECT_EQ(dialog.deviceList->selectedDevice()->name(), "JW24");
}

TEST_F(DeviceDialogs, BeginWithTheSetupsDisplayAndKeepWhatIsSelectedWhateverOthersDo) {
    const SimulatedDisplay second(SimulatedDisplay::recordOf("JW6", 4712));
    const std::vector both{factoryOf(*display), factoryOf(second)};
    const NewSetup source(DISPLAY_JW6, {plugInFonts, plugInGraphics, plugInScreens});
    CurrentSetup::instance().set(source.setup);
    listed->attach(both);
    auto& first = show<UploadSetupDialog>();
    // Both displays are of the setup's type and none was chosen for this setup, so the dialog
    // doesn't pick one.
    EXPECT_EQ(selectedIn(first), "none");
    select(first, both[0]);
    auto& clock = show<ProgramClockDialog>();
    select(clock, both[1]);
    clock.start();
    EXPECT_THAT(outcome(clock), HasSubstr("completed"));
    EXPECT_EQ(selectedIn(first), "4711") << "the clock was that of the other one";
    // Two displays are attached, so the controller has a driver only after a choice. Programming a
    // clock makes none, but the upload below does, and later dialogs begin with its display.
    EXPECT_FALSE(controller->hasDriver()) << "no setup was sent";
    first.start();
    EXPECT_THAT(outcome(first), HasSubstr("completed"));
    EXPECT_EQ(selectedIn(show<UploadFirmwareDialog>(FirmwareType::Display)), "4711");

    auto& upload = show<UploadSetupDialog>();
    EXPECT_EQ(selectedIn(upload), "4711");
    // The other display is now the only one, but it doesn't inherit the selection. Enter then has
    // nothing to start, and the selection returns together with its display.
    listed->attach({both[1]});
    awaitScan();
    EXPECT_EQ(selectedIn(upload), "none");
    press(WXK_RETURN);
    EXPECT_FALSE(upload.isRunning());
    listed->attach(both);
    awaitScan();
    EXPECT_EQ(selectedIn(upload), "4711");
    CurrentSetup::instance().set(::Setup::createNew(DISPLAY_JW6));
    EXPECT_EQ(selectedIn(upload), "none") << "it was chosen for the other setup";
    CurrentSetup::instance().set(nullptr);
}

TEST_F(DeviceDialogs, AnAbortedUploadChoosesNoDisplay) {
    const SimulatedDisplay second(SimulatedDisplay::recordOf("JW6", 4712));
    const NewSetup source(DISPLAY_JW6, {plugInFonts, plugInGraphics, plugInScreens});
    CurrentSetup::instance().set(source.setup);
    listed->attach({factoryOf(*display), factoryOf(second)});
    // The display keeps answering that it is busy, so the upload can't end before the test aborts
    // it.
    display->change([](State& state) { state.faults.busyAnswers = INT_MAX; });
    const auto chosen = [this] {
        // Reads the choice that the model remembers for the setup, which is not the same as the
        // selection in a dialog.
        const DriverFactoryPtr& device = controller->deviceModel().choice();
        return device ? device->serialNumber() : String("none");
    };
    const auto abortUpload = [&](const std::function<void()>& meanwhile) {
        auto& upload = show<UploadSetupDialog>();
        select(upload, factoryOf(*display));
        // The count is taken before the start. Once it has grown, the upload has reached the
        // display, so the abort comes in the middle of it.
        const size_t before = display->state().changes.size();
        upload.start();
        EXPECT_TRUE(runUntil([&] { return display->state().changes.size() > before; }));
        // The display is already chosen while the upload runs, so an abort has to undo that.
        EXPECT_EQ(chosen(), "4711");
        meanwhile();
        upload.cancel();
        EXPECT_THAT(outcome(upload), HasSubstr("aborted"));
    };
    const auto nothing = [] {};
    abortUpload(nothing);
    EXPECT_EQ(chosen(), "none");

    controller->deviceModel().selectDevice(factoryOf(second));
    abortUpload(nothing);
    // The abort brings back the choice from before the upload, here the second display.
    EXPECT_EQ(chosen(), "4712") << "as before";
    const NewSetup other(DISPLAY_JW6);
    // If the setup changes during the upload, the earlier choice belongs to a setup that is no
    // longer open, so it must not come back.
    abortUpload([&] { CurrentSetup::instance().set(other.setup); });
    EXPECT_EQ(chosen(), "none") << "that was another setup's";
    CurrentSetup::instance().set(nullptr);
}

TEST_F(DeviceDialogs, TheOnlyDisplayIsNotSelectedAnyMoreWhenOthersCome) {
    const SimulatedDisplay second(SimulatedDisplay::recordOf("JW6", 4712));
    auto& dialog = show<ProgramClockDialog>();
    EXPECT_EQ(selectedIn(dialog), "4711");
    // The first display was selected because it was alone. That ends when a second one comes, and
    // the second isn't taken when it is left alone. Once the first is back by itself, it is
    // selected again.
    for (const auto& [attached, selected] :
         {std::pair{std::vector{factoryOf(*display), factoryOf(second)}, "none"},
          {std::vector{factoryOf(second)}, "none"},
          {std::vector{factoryOf(*display)}, "4711"}}) {
        listed->attach(attached);
        awaitScan();
        EXPECT_EQ(selectedIn(dialog), selected);
    }
}

TEST_F(DeviceDialogs, TheSelectedOneOfManyDisplaysIsInSight) {
    std::vector<std::unique_ptr<SimulatedDisplay>> cars;
    std::vector<DriverFactoryPtr> found;
    for (uint32_t serial = 1; serial <= 9; ++serial) {
        // The displays are held by pointers, so each one stays in its place while the vector
        // grows.
        cars.push_back(std::make_unique<SimulatedDisplay>(SimulatedDisplay::recordOf("JW6", serial)));
        found.push_back(factoryOf(*cars.back()));
    }
    moveMouse(*frame, {0, 0});
    attach(found);
    controller->deviceModel().selectDevice(found.back());
    auto* const field = new AttachedDisplayPanel(frame);
    field->setDeviceModel(&controller->deviceModel());
    EXPECT_EQ(field->GetLabel(), String("JW6 (9)"));
    auto& dialog = show<ProgramClockDialog>();
    EXPECT_EQ(selectedIn(dialog), "9");
    const wxWindow& list = dialog.deviceList->grid->viewport();
    // Row 8 belongs to the ninth display. Its middle has to lie within the visible part of the
    // list, so the grid must have scrolled there if the list is too long.
    EXPECT_TRUE(runUntil([&] { return wxRect(list.GetClientSize()).Contains(card(dialog, 8)); }));
}

TEST_F(DeviceDialogs, ShowTheEndOfEachSerialNumberInANarrowWindow) {
    // The two numbers differ in their last digit alone, so a text that is cut off at its end would
    // look the same in both rows.
    const SimulatedDisplay first(SimulatedDisplay::recordOf("JW6", 20351234)),
        second(SimulatedDisplay::recordOf("JW6", 20351235));
    listed->attach({factoryOf(first), factoryOf(second)});
    auto& dialog = show<ProgramClockDialog>();
    dialog.SetMinSize({100, 100});
    dialog.SetSize(230, 420);
    // A selected row would be painted in other colours, and the pictures would differ even if the
    // digits were cut off.
    dialog.deviceList->grid->clearSelection();
    settle();
    const auto pixels = [&](int row) {
        const wxImage list = picture(dialog.deviceList->grid->viewport());
        // The edges are left out, so that only the content of the cells is compared and not their
        // borders.
        const wxImage shown = list.GetSubImage(dialog.deviceList->grid->cellClientRect(row, 0).Deflate(4));
        const auto* const bytes = shown.GetData();
        // A wxImage holds three bytes for each pixel, without padding between the rows.
        return std::string(bytes, bytes + 3 * shown.GetWidth() * shown.GetHeight());
    };
    keepPicture(dialog, "narrow_device_list");
    // Compared inside EXPECT_TRUE, so that a failure doesn't print thousands of bytes of pixels.
    EXPECT_TRUE(pixels(0) != pixels(1));
}

TEST_F(DeviceDialogs, NoOtherDisplayTakesThePlaceOfOneThatHasGone) {
    listed->attach({factoryOf(plain), factoryOf(*display)});
    auto& dialog = show<ProgramClockDialog>();
    select(dialog, factoryOf(plain));
    listed->attach({factoryOf(*display)});
    awaitScan();
    // The remaining display could do the task, but the user had selected another one. It has to be
    // clicked before the task can start.
    EXPECT_FALSE(dialog.deviceList->hasSelection() || dialog.actionButton->IsEnabled());
    EXPECT_EQ(dialog.deviceList->errorLabel->GetLabel(), L"Choose a display");
    listed->attach({factoryOf(*display), factoryOf(plain)});
    awaitScan();
    // The selection returns with its display, and so does the reason why the task can't start: the
    // JW24 has no clock to program.
    EXPECT_EQ(dialog.deviceList->errorLabel->GetLabel(), L"Not possible with a JW24");
    ASSERT_TRUE(dialog.deviceList->hasSelection());
    EXPECT_EQ(dialog.deviceList->selectedDevice()->name(), "JW24");

    listed->attach({factoryOf(*display)});
    awaitScan();
    click(dialog.deviceList->grid->viewport(), card(dialog, 0));
    EXPECT_TRUE(dialog.actionButton->IsEnabled());
    EXPECT_EQ(dialog.deviceList->errorLabel->GetLabel(), L"");
}

TEST_F(DeviceDialogs, AClickBelowTheDisplaysSelectsNone) {
    listed->attach({factoryOf(*display), factoryOf(plain)});
    auto& dialog = show<ProgramClockDialog>();
    const wxRect last = dialog.deviceList->grid->cellClientRect(1, 0);
    // The point lies 20 pixels below the last row, still inside the grid but on no cell.
    click(dialog.deviceList->grid->viewport(), {last.x + 50, last.GetBottom() + 20});
    EXPECT_EQ(selectedIn(dialog), "none");
}

TEST_F(DeviceDialogs, ClosingAsksWhileTheTaskRuns) {
    display->change([](State& state) { state.faults.busyAnswers = INT_MAX; });
    auto& dialog = show<ProgramClockDialog>();
    dialog.start();
    // The first answer lets the task go on, the second aborts it.
    for (const int answer : {wxID_CANCEL, wxID_ABORT}) {
        EXPECT_TRUE(dialog.isRunning());
        inNextDialog([answer](wxDialog& question) {
            EXPECT_THAT(labelsIn(question), HasSubstr("Abort Programming?"));
            pressButton(question, answer);
        });
        // The dialog refuses to close in both cases. After an abort it stays open too, so that the
        // user can read the outcome.
        EXPECT_FALSE(dialog.Close());
        settle();
    }
    EXPECT_THAT(outcome(dialog),
                testing::AllOf(HasSubstr("Program clock aborted"), testing::Not(HasSubstr("Errors"))));
    EXPECT_EQ(quor::helpIdOf(*dialog.cancelButton), "ProgramClock/closeError");
}

TEST_F(DeviceDialogs, StartAndAreCancelledByKeys) {
    display->change([](State& state) { state.faults.busyAnswers = INT_MAX; });
    // Escape and Alt+C both have to work as the cancel button, and each gets a new dialog with a
    // new task.
    for (const auto& [key, modifiers] : {std::pair(int(WXK_ESCAPE), int(wxMOD_NONE)), {'C', wxMOD_ALT}}) {
        auto& dialog = show<ProgramClockDialog>();
        press(WXK_RETURN);
        EXPECT_TRUE(runUntil([&] { return dialog.isRunning(); }));
        press(WXK_RETURN); // Enter does nothing now
        EXPECT_TRUE(dialog.isRunning());
        press(key, modifiers);
        EXPECT_THAT(outcome(dialog), HasSubstr("Program clock aborted"));
        dialog.Close();
    }
}

TEST_F(DeviceDialogs, AskNoLongerOnceTheTaskHasEnded) {
    // The display is busy for 20 answers only, so the task ends by itself while the question is
    // still open.
    display->change([](State& state) { state.faults.busyAnswers = 20; });
    auto& dialog = show<ProgramClockDialog>();
    dialog.start();
    dialog.Close(); // returns even though the question isn't answered
    EXPECT_THAT(outcome(dialog), HasSubstr("Program clock completed successfully"));
    // The weak reference becomes null when the dialog is destroyed, which shows that Enter has
    // closed it.
    const wxWeakRef<wxWindow> shown(&dialog);
    EXPECT_TRUE(runUntil([&] { return dialog.IsActive(); }));
    press(WXK_RETURN);
    EXPECT_TRUE(runUntil([&] { return !shown; }));
}

TEST_F(DeviceDialogs, AskNoLongerBelowWhatComesAfterTheTask) {
    const NewSetup source(DISPLAY_JW6);
    const String original = quor::fromSystemPath(folder.path / "sent.jw6.qvn");
    source.setup->saveCopy(original);
    display->change([&](State& state) {
        state.files[Opcode::SourceSetup] = quor::readFileBytes(original);
        // The late answers stretch the download, so that the question is on the screen for a while
        // before the task ends.
        state.faults = {.answers = SimulatedDisplay::Answers::Late,
                        .lateness = std::chrono::milliseconds(300)};
    });
    auto& dialog = show<DownloadSetupDialog>();
    dialog.start();
    // Looks through the open modal dialogs for a task dialog that is visible, which is how the
    // question is shown.
    const auto isAsking = [] {
        return std::ranges::any_of(qwx::openModalDialogs(), [](const wxDialog* each) {
            return dynamic_cast<const qwx::TaskDialog*>(each) && each->IsShown();
        });
    };
    bool wasAsking = false;
    wxTimer next;
    // Close blocks in the loop of the question, so the timer has to do the watching. It notes
    // whether the question was seen, and prepares for the file chooser when the task is over.
    next.Bind(wxEVT_TIMER, [&](wxTimerEvent&) {
        wasAsking = wasAsking || isAsking();
        if (dialog.isRunning()) return;
        // The timer is stopped first, so that only one handler waits for the chooser.
        next.Stop();
        inNextNativeDialog([&](GtkDialog* chooser) {
            // The question must have gone by the time the chooser opens, or the user would face
            // both.
            EXPECT_FALSE(isAsking());
            gtk_dialog_response(chooser, GTK_RESPONSE_CANCEL);
        });
    });
    next.Start(20);
    dialog.Close();
    EXPECT_THAT(outcome(dialog), HasSubstr("The downloaded setup has not been saved."));
    EXPECT_TRUE(wasAsking);
}

TEST_F(DeviceDialogs, AskNoScriptThatEndsTheTask) {
    display->change([](State& state) { state.faults.busyAnswers = INT_MAX; });
    auto& dialog = show<ProgramClockDialog>();
    dialog.start();
    // While messages are suppressed nobody can answer, so Close aborts the task without a
    // question. The object has to exist before Close is called.
    const quor::MessageSuppression script;
    dialog.Close();
    EXPECT_THAT(outcome(dialog), HasSubstr("Program clock aborted"));
}

TEST_F(DeviceDialogs, AskOverThemselves) {
    auto& dialog = show<UploadSetupDialog>();
    dialog.start();
    // No setup is open, so the upload gets no further than reporting that. The report belongs over
    // the dialog, not over the frame that the controller was given.
    EXPECT_THAT(user.asked, testing::ElementsAre("not open"));
    EXPECT_EQ(user.lastParent, &dialog);
}

TEST_F(DeviceDialogs, AnUploadShowsTheErrorsOfItsSetup) {
    const NewSetup source(DISPLAY_JW6);
    CurrentSetup::instance().set(source.setup);
    auto& dialog = show<UploadSetupDialog>();
    auto* const count =
        dynamic_cast<SetupCheckStatusPanel*>(wxWindow::FindWindowByName(L"SetupCheckStatusPanel", &dialog));
    ASSERT_TRUE(count);
    // The panel only shows itself when there is an error to count, and it hides again when no
    // setup is open.
    EXPECT_FALSE(count->IsShown());
    source.setup->getSetupCheck().addAdhocError("No oil");
    EXPECT_TRUE(runUntil([&] { return count->IsShown(); }));
    EXPECT_EQ(count->text(), String("1 Error(s)"));
    settle();
    keepPicture(dialog, "upload_errors");
    CurrentSetup::instance().set(nullptr);
    EXPECT_TRUE(runUntil([&] { return !count->IsShown(); }));
}

TEST_F(DeviceDialogs, ABoxThatTheDisplayCannotHonourKeepsItsSetting) {
    // This attach also selects the first display, in contrast to the one of listed.
    attach({factoryOf(*display), factoryOf(plain)});
    auto& dialog = show<UploadSetupDialog>();
    // Clicks 8 pixels from the left, on the box itself, at half the height.
    click(*dialog.uploadOriginal, {8, dialog.uploadOriginal->GetSize().y / 2});
    ASSERT_TRUE(runUntil([&] { return dialog.uploadOriginal->GetValue(); }));
    select(dialog, factoryOf(plain));
    // For the JW24 the box is shown empty and disabled. That must not be stored, so the next
    // dialog for the JW6 has it ticked again.
    EXPECT_FALSE(dialog.uploadOriginal->IsEnabled() || dialog.uploadOriginal->GetValue());
    dialog.Close();
    EXPECT_TRUE(show<UploadSetupDialog>().uploadOriginal->GetValue());
}

TEST_F(DeviceDialogs, ADownloadIsSavedWhereTheUserWants) {
    const NewSetup source(DISPLAY_JW6);
    const String base = quor::fromSystemPath(folder.path);
    const String original = withFileExtension(*source.setup, quor::appendPath(base, "sent"));
    // The name holds a dot of its own. The text after it must not be taken for an extension, so
    // \"Spa 1.5\" has to become \"Spa 1.5.jw6.qvn\".
    const String saved = quor::appendPath(base, "Spa 1.5.jw6.qvn");
    source.setup->saveCopy(original);
    display->change([&](State& state) { state.files[Opcode::SourceSetup] = quor::readFileBytes(original); });
    quor::setLastFolder("last_setup", base);
    auto& dialog = show<DownloadSetupDialog>();
    const NewSetup open(DISPLAY_JW6);
    // The open setup gets a path in the same folder, which the download must not be allowed to
    // take.
    open.setup->saveAs(quor::appendPath(base, "open.jw6.qvn"));
    quor::deleteFile(open.setup->getFilePath()); // otherwise, the file chooser would ask too
    CurrentSetup::instance().set(open.setup);

    std::string refusal;
    wxTimer next;
    const auto choose = [&](GtkDialog* chooser, const char* offered, const char* name) {
        // The caller owns the string that GTK returns here, so it is released with g_free.
        const std::unique_ptr<char, void (*)(void*)> present(
            gtk_file_chooser_get_current_name(GTK_FILE_CHOOSER(chooser)), g_free);
        EXPECT_STREQ(present.get(), offered);
        gtk_file_chooser_set_current_name(GTK_FILE_CHOOSER(chooser), name);
        GtkWidget* const save = gtk_dialog_get_widget_for_response(chooser, GTK_RESPONSE_ACCEPT);
        // The chooser enables its save button some time after the name has changed, and a click
        // before that would be lost.
        EXPECT_TRUE(runUntil([save] { return gtk_widget_get_sensitive(save); }));
        gtk_button_clicked(GTK_BUTTON(save));
    };
    // The dialogs open one after the other. The test waits for the next one only when the last is closed.
    const auto readMessage = [&](GtkDialog* message) {
        g_autofree char* text = nullptr;
        g_object_get(message, "text", &text, nullptr);
        refusal = text;
        gtk_dialog_response(message, GTK_RESPONSE_OK);
    };
    // The name of the open setup is refused with a message, after which the chooser opens again
    // with that name. The second name is accepted.
    const std::vector<std::function<void(GtkDialog*)>> steps{
        [&](GtkDialog* chooser) { choose(chooser, "Downloaded 4711.jw6.qvn", "open"); }, readMessage,
        [&](GtkDialog* chooser) { choose(chooser, "open.jw6.qvn", "Spa 1.5"); }};
    size_t step = 0;
    GtkDialog* last = nullptr; // null once it is closed
    bool isLooking = false;
    next.Bind(wxEVT_TIMER, [&](wxTimerEvent&) {
        // Waits while the download runs, while the last dialog is still open, and while a handler
        // is already waiting for the next one. Without this, a step could be given to a dialog
        // that isn't its own.
        if (dialog.isRunning() || last || isLooking) return;
        if (step == steps.size()) return next.Stop();
        isLooking = true;
        // The step is copied and counted at once, so the next tick can't take it a second time.
        inNextNativeDialog([&, act = steps[step++]](GtkDialog* shown) {
            // GTK sets last to null when the dialog is destroyed, which allows the next step.
            g_set_weak_pointer(&last, shown);
            isLooking = false;
            act(shown);
        });
    });
    next.Start(20);
    dialog.start();
    EXPECT_THAT(outcome(dialog), HasSubstr("Saved as"));
    EXPECT_EQ(refusal, "'open.jw6.qvn' is open. Choose another name for the downloaded setup.");
    CurrentSetup::instance().set(nullptr);
    // The saved file has to equal the one that the display held, byte for byte.
    EXPECT_TRUE(quor::filesEqual(original, saved));
}

TEST_F(DeviceDialogs, PackagedFirmwareIsProgrammedAndNeverRemembered) {
    auto& dialog = show<UploadFirmwareDialog>(FirmwareType::ModelProcessor);
    for (const auto& [path, refusal] : {std::pair{"", "No firmware file selected"},
                                        {"/none/mine.bin", "Selected firmware file does not exist"}}) {
        // Suppressed messages are kept instead of shown, so the refusal can be read without a
        // dialog to close.
        const quor::MessageSuppression quiet;
        dialog.picker->setPath(path);
        dialog.start();
        EXPECT_EQ(quor::MessageSuppression::lastMessage(), refusal);
    }
    // The second firmware replaces the first, and it alone reaches the display.
    dialog.setPackagedFirmware("first");
    dialog.setPackagedFirmware("second");
    // Committing a path normally puts it in the history, so this checks that the packaged file is
    // left out even then.
    dialog.picker->commit();
    const String packaged = dialog.picker->path();
    EXPECT_THROW(dialog.enterEraseMode(), quor::Exception);
    dialog.start();
    // The firmware can't be exchanged while the task is using it.
    EXPECT_THROW(dialog.setPackagedFirmware("third"), quor::Exception);
    EXPECT_THAT(outcome(dialog), HasSubstr("completed successfully"));
    EXPECT_EQ(display->file(Opcode::ModelFirmware), "second");
    dialog.Close();
    // The packaged firmware lies in a file of its own, which is deleted with the dialog.
    EXPECT_TRUE(runUntil([&] { return !quor::pathExists(packaged); }));
    // What is remembered is the last path that was set as a user would, although there is no such
    // file.
    EXPECT_EQ(setting("UploadModelFirmwareOptions/filename"), "/none/mine.bin");
    EXPECT_EQ(setting("UploadModelFirmwareOptions/history"), "/none/mine.bin");
    EXPECT_EQ(show<UploadFirmwareDialog>(FirmwareType::ModelProcessor).picker->path(), "/none/mine.bin");
}

TEST_F(DeviceDialogs, ASetupIsNotProgrammedAsFirmware) {
    const String path = quor::fromSystemPath(folder.path / "road.jw6.qvn");
    NewSetup(DISPLAY_JW6).setup->saveCopy(path);
    auto& dialog = show<UploadFirmwareDialog>(FirmwareType::Display);
    dialog.picker->setPath(path);
    // The name doesn't promise firmware for this display, so the dialog asks first. No starts
    // nothing. Yes starts the task, which then finds a setup in the file and leaves the display
    // unchanged.
    answerNextNativeDialog(GTK_RESPONSE_NO);
    dialog.start();
    EXPECT_FALSE(dialog.isRunning());
    answerNextNativeDialog(GTK_RESPONSE_YES);
    dialog.start();
    EXPECT_THAT(outcome(dialog), HasSubstr("'road.jw6.qvn' is a setup, not firmware."));
    EXPECT_TRUE(display->state().changes.empty());
}

TEST_F(DeviceDialogs, AskAboutFirmwareThatIsNotNamedForTheDisplay) {
    // For display firmware the name must start with the model: noise.bin names none and
    // JW24_02V15.bin another one, so both are questioned. Firmware for the model processor isn't
    // checked in this way.
    for (const auto& [type, name, isAsked] : {std::tuple{FirmwareType::Display, "noise.bin", true},
                                              {FirmwareType::Display, "JW24_02V15.bin", true},
                                              {FirmwareType::Display, "JW6_02V15.bin", false},
                                              {FirmwareType::ModelProcessor, "model.bin", false}}) {
        const String path = quor::fromSystemPath(folder.path / name);
        quor::writeFileBytes(path, noise(2000));
        auto& dialog = show<UploadFirmwareDialog>(type);
        dialog.picker->setPath(path);
        const quor::MessageSuppression quiet; // the answer is No
        dialog.start();
        EXPECT_EQ(dialog.isRunning(), !isAsked) << name;
        if (isAsked)
            EXPECT_THAT(quor::MessageSuppression::lastMessage().toUtf8(),
                        HasSubstr("isn't firmware for the JW6"));
        // Waits for a task that has started, so that the next dialog finds the display idle.
        outcome(dialog);
    }
}

TEST_F(DeviceDialogs, ErasingNeedsAModelProcessorAndAYes) {
    // Only the firmware of the model processor can be erased, so the mode is refused in a dialog
    // for display firmware.
    EXPECT_THROW(show<UploadFirmwareDialog>(FirmwareType::Display).enterEraseMode(), quor::Exception);
    listed->attach({factoryOf(*display), factoryOf(plain)});
    auto& dialog = show<UploadFirmwareDialog>(FirmwareType::ModelProcessor);
    dialog.enterEraseMode();
    // Erasing and programming exclude each other: a dialog in this mode takes no firmware, just as
    // one with packaged firmware can't enter the mode.
    EXPECT_THROW(dialog.setPackagedFirmware("x"), quor::Exception);
    select(dialog, factoryOf(plain));
    EXPECT_FALSE(dialog.actionButton->IsEnabled());
    EXPECT_EQ(dialog.deviceList->errorLabel->GetLabel(), L"Not possible with a JW24");
    select(dialog, factoryOf(*display));
    EXPECT_EQ(dialog.deviceList->errorLabel->GetLabel(), L"");
    for (const int answer : {GTK_RESPONSE_NO, GTK_RESPONSE_YES}) {
        answerNextNativeDialog(answer);
        dialog.start();
        EXPECT_EQ(dialog.isRunning(), answer == GTK_RESPONSE_YES);
    }
    EXPECT_THAT(outcome(dialog), HasSubstr("Erase independent model firmware completed successfully"));
    // The display records a single change, so the answer No has sent nothing to it.
    EXPECT_EQ(display->state().changes, std::vector{Opcode::ModelFirmware});
}

TEST_F(DeviceDialogs, QuestionsTellWhatTheyAreAbout) {
    using enum UserTaskResult;
    DefaultUserTaskDelegate asker;
    const UserTask task(frame, "Upload setup");
    // legacy has no more than a model name, and its other fields keep their defaults. The question
    // about a required update then speaks of a legacy bootloader.
    const DeviceInfo info = SimulatedDisplay::recordOf("JW6"), legacy{.model = "JW6"};
    const FirmwareFileInfo file{String("/a/JW-02V10.bin")};
    const auto offer = [&] { return asker.offerFirmwareUpdate(task, info, file); };
    // Each case holds the question, the button to press, the expected answer and a part of the
    // text. 3 << 20 is 3145728 bytes, shown as 3.00 MiB. The type 999 belongs to no display, so
    // that text can't name one.
    const std::tuple<std::function<UserTaskResult()>, int, UserTaskResult, const char*> cases[] = {
        {offer, wxID_OK, Proceed, "Update JW6 Firmware to 02V10"},
        {offer, wxID_IGNORE, Skip, "Continue Without Update"},
        {[&] { return asker.confirmRequiredFirmwareUpdate(task, legacy, file); }, wxID_CANCEL, Cancel,
         "legacy bootloader"},
        {[&] { return asker.confirmSetupMemory(task, 3 << 20, 2 << 20); }, wxID_OK, Proceed,
         "(3.00 MiB)\nthan the display has available (2.00 MiB)"},
        {[&] { return asker.confirmDisplayTypeMismatch(task, info, DISPLAY_JW24); }, wxID_OK, Proceed,
         "The JW24 setup may not be compatible with the JW6 display."},
        {[&] { return asker.confirmDisplayTypeMismatch(task, info, 999); }, wxID_CANCEL, Cancel,
         "The setup may not be"}};
    for (const auto& [ask, button, answer, text] : cases) {
        inNextDialog([&](wxDialog& question) {
            EXPECT_THAT(labelsIn(question), HasSubstr(text));
            EXPECT_TRUE(question.FindWindow(wxID_CANCEL)->HasFocus()) << "Enter may still be down";
            pressButton(question, button);
        });
        EXPECT_EQ(ask(), answer) << text;
    }

    const quor::Signal<> connected;
    // Posted rather than emitted at once, so that the signal comes when the question is already
    // open and connected to it.
    quor::MessageDelegateServer::instance().post([&] { connected.emit(); });
    EXPECT_EQ(asker.waitForDisplayConnection(task, connected), Proceed);

    for (const int button : {wxID_CANCEL, wxID_OK}) {
        inNextDialog([&](wxDialog& question) {
            // The box is ticked both times, but only together with OK may it silence the question.
            // After Cancel, the next call has to ask again.
            findIn<qwx::CheckBox>(question)->SetValue(true);
            pressButton(question, button);
        });
        EXPECT_EQ(asker.confirmEraseLog(task), button == wxID_OK ? Proceed : Cancel);
    }
    // No answer is prepared here, as the question is no longer shown.
    EXPECT_EQ(asker.confirmEraseLog(task), Proceed);
}

TEST_F(DeviceDialogs, AreShownInBothThemes) {
    listed->attach({factoryOf(*display), factoryOf(plain)}, {"Libusb driver is not installed"});
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        // The theme and its colours are set before the dialog is made, so that its controls are
        // created with them. The fixture goes back to the native theme.
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        auto& dialog = show<UploadFirmwareDialog>(FirmwareType::Display);
        keepPicture(dialog, mode == qwx::ThemeMode::Dark ? "upload_firmware_dark" : "upload_firmware_light");
        dialog.Close();
    }
}
