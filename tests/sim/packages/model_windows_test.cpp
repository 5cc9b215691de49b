/*
 * Drives the windows around a model package: the import dialog, the notices about changed files,
 * the setup page and the project dialog that runs the build tool. Most tests act through
 * ModelCommands or press real controls, then look at the setup, its undo steps and the notices. An
 * answer to a modal dialog is prepared before the call that opens it, since that call returns only
 * after the dialog has closed. Package files and a shell script in a temporary folder take the
 * place of a real build.
 */
#include <gmock/gmock.h>
#include <gtk/gtk.h>

#include "devices/attached_display.h"
#include "devices/device_list_ui.h"
#include "setup/model/can_port_items.h"
#include "setup/model/installed_model.h"
#include "setup/panels/current_setup.h"
#include "sim/packages/jwx_model_import_dialog.h"
#include "sim/packages/jwx_model_setup_panel.h"
#include "sim/packages/model_changes.h"
#include "sim/packages/test_package.h"
#include "sim/project/jwx_display_select_dialog.h"
#include "sim/project/model_commands.h"
#include "sim/project/tool_output_view.h"
#include "support/edit_checks.h"
#include "support/modal_dialog_test.h"
#include "support/new_setup.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/dir_browse_edit.h"
#include "widgets/dialogs/notification.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/radio_button.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/app.h"

using namespace JwModelPackageLocal;
using quor::String;
using testing::HasSubstr;

namespace {

class ModelWindows : public ModalDialogTest, protected NewSetup {
  protected:
    // The commands work on the current setup and notices belong to a main window, so both are set
    // before a test begins.
    ModelWindows() : NewSetup(DISPLAY_JW6) {
        add(ChannelKind::Scalar, "Engine Speed");
        qwx::NotificationController::instance().setMainWindow(frame);
        CurrentSetup::instance().set(setup);
    }
    ~ModelWindows() override {
        // Setup and theme are shared by the whole process, so the next test would otherwise begin
        // with those of this one.
        CurrentSetup::instance().set(nullptr);
        qwx::App::useTheme(qwx::ThemeMode::Native);
    }

    // Searches by name through the open windows, so a control must exist before it is asked for. A
    // control of another type throws std::bad_cast.
    template <class Window = wxWindow>
    Window& control(const std::string& name) {
        return dynamic_cast<Window&>(*wxWindow::FindWindowByName(String(name)));
    }
    qwx::Button& projectButton(const std::string& key) {
        return control<qwx::Button>("JwxProjectDialog/" + key);
    }
    std::string status() { return String(control("JwxProjectDialog/status").GetLabel()).toUtf8(); }
    static qwx::NotificationPtr notice(const char* key) {
        return qwx::NotificationController::instance().find(key);
    }
    // Runs the first action even if the notice is no longer shown, which lets a test choose an
    // outdated one.
    static void choose(const qwx::NotificationPtr& notification) { notification->actions.front().callback(); }
    // Must be called before the command that opens the dialog.
    void acceptNextDialog() {
        inNextDialog([this](wxDialog&) { press(WXK_RETURN); });
    }
    String epk() const { return installedModelItem(*setup)->getString(VID_EPK); }

    /// Opens a project with a build tool that prints the file "said" and waits for the file "go". The tool's
    /// exit code is the content of "go".
    JwxProjectDialog& openProject() {
        std::filesystem::create_directories(folder.path / "rt/bin");
        std::filesystem::create_directories(folder.path / ".jwx");
        // The runtime folder "rt" is where the tool is looked for, as rt/bin/jwx. The release file
        // below names the package that the build yields, the same path as the member "file".
        std::ofstream(folder.path / "jwx-project.json") << R"({"runtime": "rt"})";
        std::ofstream(folder.path / ".jwx/cm4-release.json") << R"({"package": "model.jwxmodel"})";
        // Waits until "go" has content and not just until it exists, so the exit code is not read
        // before it is written. The file is removed afterwards, which makes the next run wait
        // again.
        std::ofstream(folder.path / "rt/bin/jwx")
            << "#!/bin/sh\necho \"$@\"; cat said >&2\n"
               "until [ -s go ]; do sleep 0.01; done; code=$(cat go); rm go; exit $code\n";
        std::filesystem::permissions(folder.path / "rt/bin/jwx", std::filesystem::perms::owner_all);
        changeProjectLocation(*setup, folder.path.string());
        // Opening the project must not touch the setup.
        EXPECT_TRUE(changesNothing(*setup, [&] {
            commands.showModelProject();
            settle();
        }));
        return *findIn<JwxProjectDialog>(*frame);
    }
    // Lets the waiting tool exit with this code and returns once the dialog has noticed. A run has
    // to be in progress.
    void endRun(JwxProjectDialog& dialog, int code) {
        std::ofstream(folder.path / "go") << code;
        ASSERT_TRUE(runUntil([&] { return !dialog.isBusy(); }));
    }

    const TemporaryFolder folder;
    // The folder must be declared first, because this path is made from it.
    const std::filesystem::path file = folder.path / "model.jwxmodel";
    std::string programmed;
    // The callbacks replace what would need a display: the firmware to program is kept for
    // comparison, and the serial is fixed.
    ModelCommands commands{{.window = frame,
                            .showModelPage = [] {},
                            .showFirmwareDialog = [this](std::string_view bytes) { programmed = bytes; },
                            .chooseSerial = [](wxWindow*) { return String("4711"); }}};
};

TEST_F(ModelWindows, LoadAPackageAsItAndTheUserSay) {
    const TestPackage made{.fields = {{"protected", "true"}}};
    inNextDialog([&](wxDialog& shown) {
        auto& dialog = dynamic_cast<JwxModelImportDialog&>(shown);
        // Programming at once goes with independent storage only, so the box is disabled until
        // that is chosen, and choosing embedded storage below clears it again.
        EXPECT_FALSE(dialog.programs->IsEnabled());
        click(*dialog.independent);
        click(*dialog.programs);
        keepPicture(dialog, "model_import");
        dialog.accept();
    });
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { commands.installModelPackage(made.write(file)); }));
    // The dialog was accepted with the box ticked, so the image goes on to the firmware dialog
    // although the setup does not embed it.
    EXPECT_EQ(programmed, made.image());
    EXPECT_TRUE(isCanPortProtected(*setup, modelCanPort) && !hasEmbeddedModelFirmware(*setup));

    EXPECT_TRUE(changesNothing(*setup, [&] {
        inNextDialog([&](wxDialog& shown) {
            auto& dialog = dynamic_cast<JwxModelImportDialog&>(shown);
            // The dialog now starts with the storage of the installed model.
            EXPECT_EQ(dialog.storage(), FirmwareStorage::Independent);
            click(*dialog.programs);
            click(*dialog.embedded);
            EXPECT_FALSE(dialog.programs->GetValue());
            dialog.cancel();
        });
        commands.installModelPackage(file.string());
        inNextDialog([&](wxDialog& dialog) {
            EXPECT_THAT(String(dialog.GetTitle()).toUtf8(), HasSubstr("JWX Model Package Errors"));
            keepPicture(dialog, "model_errors");
            dialog.Close();
        });
        // A package with errors opens a list of them in place of the import dialog, and the setup
        // stays as it is.
        commands.installModelPackage(
            TestPackage{.words = {{0, 1}, {0x400, 2}}}.write(folder.path / "bad.jwxmodel"));
        answerNextNativeDialog(GTK_RESPONSE_NO);
        commands.removeModelPackage();
    }));
    answerNextNativeDialog(GTK_RESPONSE_YES);
    commands.removeModelPackage();
    EXPECT_FALSE(installedModelItem(*setup));
}

TEST_F(ModelWindows, OfferToReloadAPackageThatHasChanged) {
    const char* const key = "jwx-model-file-changed";
    acceptNextDialog();
    commands.installModelPackage(TestPackage().write(file));
    // The file was written just before it was installed, which must not count as a change.
    EXPECT_FALSE(notice(key));
    TestPackage{.epk = "build 2"}.write(file);
    ASSERT_TRUE(runUntil([&] { return notice(key) != nullptr; }));
    // Keeps the notice about build 2, which the one about build 3 replaces. Choosing the outdated
    // notice must do nothing, so build 1 stays until the current one is chosen.
    const qwx::NotificationPtr older = notice(key);
    TestPackage{.epk = "build 3"}.write(file);
    ASSERT_TRUE(runUntil([&] { return notice(key) != older; }));
    choose(older);
    EXPECT_EQ(epk(), "build 1");
    choose(notice(key));
    EXPECT_EQ(epk(), "build 3");
    EXPECT_FALSE(notice(key));

    // Deletes the file in the middle of the reload, while the setup tells its events. The package
    // has been read by then, so build 4 is installed, but the loss of the file must still lead to
    // a notice.
    const auto duringReload = setup->eventsTold.connect(&commands, [&] { std::filesystem::remove(file); });
    TestPackage{.epk = "build 4"}.write(file);
    commands.reloadModelPackage();
    duringReload.disconnect();
    EXPECT_EQ(epk(), "build 4");
    EXPECT_TRUE(notice(key));
    // The notice belongs to the model of the setup, so it goes when that setup is closed.
    CurrentSetup::instance().set(nullptr);
    EXPECT_FALSE(notice(key));
}

TEST_F(ModelWindows, MissNoBuildWhileTheUserIsAskedOrItsFolderIsAway) {
    const char* const key = "jwx-model-file-changed";
    // Lies two folders deep, so that the folder of the package can vanish together with its
    // parent.
    const std::filesystem::path built = folder.path / "out/jwx/model.jwxmodel";
    const auto build = [&](const char* epk) {
        std::filesystem::create_directories(built.parent_path());
        return TestPackage{.epk = epk}.write(built);
    };
    build("build 1");
    inNextDialog([&](wxDialog& dialog) {
        // Writes the next build while the dialog for the first is open. The dialog installs what
        // it had read, and the newer file must be offered right afterwards without a further
        // change.
        build("build 2");
        dynamic_cast<qwx::Dialog&>(dialog).accept();
    });
    commands.installModelPackage(built.string());
    EXPECT_EQ(epk(), "build 1");
    ASSERT_TRUE(notice(key));
    choose(notice(key));
    EXPECT_EQ(epk(), "build 2");

    // With the folder gone there is nothing left to watch in it, so the watch has to survive until
    // the folders are made again. Build 3 then replaces the notice about the missing file.
    std::filesystem::remove_all(folder.path / "out");
    ASSERT_TRUE(runUntil([&] { return notice(key) != nullptr; }));
    const qwx::NotificationPtr missing = notice(key);
    settle();
    build("build 3");
    ASSERT_TRUE(runUntil([&] { return notice(key) != missing; }));
    choose(notice(key));
    EXPECT_EQ(epk(), "build 3");
}

TEST_F(ModelWindows, ShowAndChangeTheModelOnItsPage) {
    // The frame owns the panel and deletes it.
    auto* const panel = new JwxModelSetupPanel(frame);
    frame->SetClientSize(900, 640);
    panel->setSetup(setup);
    const auto text = [&](const std::string& key) {
        return control<qwx::TextEdit>("JwxModelSetupPanel/" + key).text();
    };
    auto& protection = control<qwx::CheckBox>("JwxModelSetupPanel/protection");
    auto& erase = control<qwx::Button>("JwxModelSetupPanel/eraseEmbeddedFirmware");
    EXPECT_EQ(text("name"), "No model installed");
    EXPECT_FALSE(protection.IsEnabled() || erase.IsEnabled());

    TestPackage().inMemory().install(*setup);
    // Lets the page take up the new model, which must not write to the setup.
    EXPECT_TRUE(changesNothing(*setup, [&] { settle(); }));
    EXPECT_EQ(text("bytes"), "1536");
    // Received are Grip, Mode and Slip; transmitted are Engine Speed and Grip.
    EXPECT_EQ(String(control("JwxModelSetupPanel/rxHeading").GetLabel()), "Receive From Model - 3");
    EXPECT_EQ(String(control("JwxModelSetupPanel/txHeading").GetLabel()), "Transmit To Model - 2");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(protection); }));
    // From here on the protection can't be lifted, so the box ends up ticked but disabled, even
    // after the firmware has been erased.
    setup->latchProtection();
    answerNextNativeDialog(GTK_RESPONSE_YES);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { erase.press(); }));
    settle();
    EXPECT_EQ(text("storage"), "Independent on display");
    EXPECT_TRUE(protection.GetValue() && !protection.IsEnabled());
}

TEST_F(ModelWindows, BuildAProjectAndOfferItsPackage) {
    const char* const key = "jwx-project-model-built";
    JwxProjectDialog& dialog = openProject();
    EXPECT_EQ(status(), "Project loaded.");
    TestPackage().write(file);
    std::ofstream(folder.path / "said") << "a.c:1: warning: careful";
    click(projectButton("selectDisplay"));
    // A run that deploys asks first; No must leave the tool unstarted.
    answerNextNativeDialog(GTK_RESPONSE_NO);
    projectButton("run").press();
    EXPECT_FALSE(dialog.isBusy());
    answerNextNativeDialog(GTK_RESPONSE_YES);
    projectButton("run").press();
    ASSERT_TRUE(dialog.isBusy());
    // While the tool runs, neither the dialog nor the application may close, and the application
    // tells the user so.
    EXPECT_FALSE(dialog.Close());
    answerNextNativeDialog(GTK_RESPONSE_OK);
    EXPECT_FALSE(commands.mayClose());
    endRun(dialog, 0);
    // The exit code is 0, so the status comes from the warning in the printed text.
    EXPECT_THAT(status(), HasSubstr("completed with warnings"));
    auto& output = control<ToolOutputView>("JwxProjectDialog/output");
    // The script repeats its arguments, which shows the chosen steps and the serial that the
    // callback returned.
    EXPECT_THAT(String(output.GetText()).toUtf8(), HasSubstr("\n\nbuild+embed+deploy --project " +
                                                             folder.path.string() + " --serial 4711\na.c:1"));
    EXPECT_EQ(output.GetStyleAt(output.GetLength() - 1), int(ToolOutput::Kind::Warning));

    const qwx::NotificationPtr older = notice(key);
    ASSERT_TRUE(older);
    // Takes deployment out of the next run, which then starts without a question.
    click(control("JwxProjectDialog/deploy"));
    click(projectButton("run"));
    endRun(dialog, 0);
    // The second run has made a newer notice, so the first one no longer installs anything.
    EXPECT_TRUE(changesNothing(*setup, [&] { choose(older); }));
    acceptNextDialog();
    choose(notice(key));
    EXPECT_EQ(epk(), "build 1");
    EXPECT_EQ(getModelProjectFolder(*setup), folder.path.string());

    // Two lines with 1.2 million characters in all exceed what the view keeps, so it must end up
    // at exactly its limit.
    std::ofstream(folder.path / "said") << std::string(600'000, 'x') << '\n'
                                        << std::string(600'000, 'y') << '\n';
    projectButton("configure").press();
    endRun(dialog, 3);
    EXPECT_THAT(status(), HasSubstr("exit code 3"));
    EXPECT_EQ(output.GetLength(), ToolOutputView::mostPositions);
    output.clear();

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(control("JwxProjectDialog/remember")); }));
    click(projectButton("save"));
    EXPECT_THAT(status(), HasSubstr("Preferences saved"));
    projectButton("run").press();
    // Changes the setup during the run. The result belongs to the former setup, so it must not be
    // offered to the new one, which has no project either.
    CurrentSetup::instance().set(::Setup::createNew(DISPLAY_JW6));
    endRun(dialog, 0);
    EXPECT_FALSE(notice(key));
    EXPECT_EQ(control<qwx::DirBrowseEdit>("JwxProjectDialog/project").text(), "");
    EXPECT_TRUE(commands.mayClose());
}

TEST_F(ModelWindows, StayAliveWhileAToolPrintsWithoutPause) {
    JwxProjectDialog& dialog = openProject();
    // Overwriting keeps the permissions that openProject() gave the file, so it stays executable.
    // The printing goes on in the background until "go" has content; the exit code is then that of
    // kill, not the number in the file.
    std::ofstream(folder.path / "rt/bin/jwx")
        << "#!/bin/sh\nyes 'a.c:1: note: nothing new' &\nuntil [ -s go ]; do sleep 0.01; done\nkill $!\n";
    projectButton("configure").press();
    auto& output = control<ToolOutputView>("JwxProjectDialog/output");
    // Can only succeed if the window still gets its turn between the floods of output.
    EXPECT_TRUE(runUntil([&] { return output.GetLength() == ToolOutputView::mostPositions; }));
    endRun(dialog, 0);
    EXPECT_THAT(status(), HasSubstr("completed with warnings"));
}

TEST_F(ModelWindows, TakeTheSerialOfAnAttachedDisplay) {
    AttachedDisplay attached(frame);
    JwxDisplaySelectDialog dialog(frame, attached.controller->deviceModel());
    dialog.Show();
    ASSERT_TRUE(runUntil([&] { return dialog.selectButton->IsEnabled(); }));
    EXPECT_EQ(dialog.selectedSerial(), "4711");
    keepPicture(dialog, "model_display");
    // Leaves the list of displays empty, so there is no longer a serial to select.
    attached.listed->attach({});
    ASSERT_TRUE(runUntil([&] { return !dialog.selectButton->IsEnabled(); }));
    // An activation that arrives after the display has gone must not close the dialog.
    dialog.devices->deviceActivated.emit();
    EXPECT_FALSE(dialog.hasEnded());
}

TEST_F(ModelWindows, AreShownInBothThemes) {
    TestPackage().inMemory().install(*setup);
    // Progress, a warning and a failure give the pictures lines of different kinds.
    std::ofstream(folder.path / "said") << "[1/2] Building\na.c:1: warning: unused\nFAILED: a.o\n";
    frame->SetClientSize(900, 640);
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        const std::string theme = mode == qwx::ThemeMode::Dark ? "dark" : "light";
        qwx::App::useTheme(mode);
        // The colours depend on the theme, so they are registered again before the windows of this
        // round are made.
        qwx::registerThemeColours();
        auto* const panel = new JwxModelSetupPanel(frame);
        panel->SetSize(frame->GetClientSize());
        panel->setSetup(setup);
        settle();
        keepPicture(*panel, "model_page_" + theme);
        panel->Destroy();

        JwxProjectDialog& dialog = openProject();
        projectButton("doctor").press();
        endRun(dialog, 0);
        settle();
        keepPicture(dialog, "model_project_" + theme);
        dialog.Close();
        // A closed window is deleted a little later. Without this wait, openProject() could find
        // the dialog of the former theme in the next round.
        ASSERT_TRUE(runUntil([&] {
            settle();
            return !findIn<JwxProjectDialog>(*frame);
        }));
    }
}

} // namespace
