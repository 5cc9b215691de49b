#include "can/ports/can_ports_window.h"

#include <fstream>

#include <gmock/gmock.h>
#include <wx/modalhook.h>

#include "can/can_setup.h"
#include "can/ports/asc_file_sender_dialog.h"
#include "can/ports/can_ports_activity_list.h"
#include "can/ports/clear_capture_setting.h"
#include "can/ports/left_captures.h"
#include "can/ports/lost_capture_questions.h"
#include "can/ports/port_fixtures.h"
#include "framework/base/paths.h"
#include "framework/base/value_scope.h"
#include "framework/services/file_handling.h"
#include "framework/services/message_suppression.h"
#include "framework/services/temporary_files.h"
#include "setup/model/can_port_items.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/last_folder.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/app.h"

using quor::String;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

/// Answers the desktop's dialog for saving with `path`. The dialog isn't shown.
class AnsweredSaveDialog final : private wxModalDialogHook {
  public:
    // The hook works from here until the object is destroyed, so its scope must enclose the call
    // that opens the dialog.
    explicit AnsweredSaveDialog(std::string path) : path(std::move(path)) { Register(); }

  private:
    // wxID_NONE lets a dialog appear as usual. Another value becomes the result of ShowModal at
    // once, so questions and messages pass through and only file choosers are answered.
    int Enter(wxDialog* dialog) override {
        if (!GTK_IS_FILE_CHOOSER(dialog->GetHandle())) return wxID_NONE;
        gtk_file_chooser_set_current_name(GTK_FILE_CHOOSER(dialog->GetHandle()), path.c_str());
        return wxID_OK;
    }
    void Exit(wxDialog*) override {}

    const std::string path;
};

// The members' order matters: the ports are destroyed before the adapter and the folder. The
// guarded pointer becomes null when its window is destroyed, which is how tests notice a closed
// window.
class PortWindows : public ModalDialogTest {
  protected:
    PortWindows() {
        qwx::registerThemeColours();
        ports.configure(0, StandInAdapter::settings(), adapter);
        show(0);
    }
    ~PortWindows() override {
        frame->DestroyChildren(); // the windows must be destroyed before the ports
        // One test changes the theme of the whole application, so it is put back after each.
        qwx::App::useTheme(qwx::ThemeMode::Native);
    }

    void show(size_t index) {
        window = &CanPortsWindow::showForPort(frame, index, ports);
        // The open button is disabled while the port can't be opened, so this wait suits ports
        // that are closed and not blocked.
        EXPECT_TRUE(runUntil([&] { return window->IsActive() && control("open").IsEnabled(); }));
    }
    template <class Control = qwx::Button>
    Control& control(const std::string& name, const wxWindow* in = nullptr) {
        // Dialogs use the same prefix for their controls, so `in` is enough to search one of them.
        // A missing name throws, and so does a control of another class.
        wxWindow* const found = (in ? in : window.get())->FindWindow(String("CanPortsWindow/" + name));
        if (!found) throw std::out_of_range(name);
        return dynamic_cast<Control&>(*found);
    }
    std::string text(const std::string& name) {
        const auto& label = control<wxWindow>(name);
        // A hidden label reads as empty. Mnemonics and line breaks are removed, so that
        // expectations hold the words as the user reads them.
        String shown = label.IsShown() ? wxControl::RemoveMnemonics(label.GetLabel()) : wxString();
        shown.Replace(L"\n", L" ");
        return shown.toUtf8();
    }
    // Compares only the beginning, so counters can be checked without the rest of their line.
    // Every text begins with an empty string, so an empty expectation is taken to mean that
    // nothing is shown.
    testing::AssertionResult shows(const std::string& name, const std::string& beginning) {
        if (runUntil(
                [&] { return beginning.empty() ? text(name).empty() : text(name).starts_with(beginning); }))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << name << " shows " << text(name);
    }
    CanPortsActivityList& list() { return control<CanPortsActivityList>("activity"); }
    // Message boxes are suppressed during the action, which would otherwise wait for a click, and
    // the last text is returned.
    static std::string refusalOf(const std::function<void()>& action) {
        const quor::MessageSuppression quiet;
        action();
        return quor::MessageSuppression::lastMessage().toUtf8();
    }

    void openWithTraffic() {
        click(control("open"));
        ASSERT_TRUE(shows("status", "Open"));
        // Of 60 frames, 40 have identifier 0x123 and two bytes. The other 20 are extended, half
        // with 16 bytes and half with 8. Tests with filters rely on the 40.
        for (uint8_t count = 0; count < 60; ++count)
            adapter->deliver(count % 3 ? frameOf(0x123, {count, 0xF0})
                                       : frameOf(0x38FEF100, ByteList(count % 2 ? 8 : 16, count)));
        ASSERT_TRUE(shows("counters", "RX 60   TX 0   Dropped 0   Records 60   Skipped 0"));
        ASSERT_TRUE(runUntil([&] { return list().rowCount() == 60; }));
    }
    void saveFile(const char* button, const std::string& path) {
        // The answer must live until the press returns, since the dialog is opened and answered
        // within it.
        const AnsweredSaveDialog answer(path);
        control(button).press();
    }
    void openFile(const char* button, const std::string& path) {
        // Unlike saving, this goes through the real dialog, which is operated once it is on the
        // screen.
        inNextNativeDialog([this, path](GtkDialog* dialog) { chooseFile(dialog, path); });
        control(button).press();
    }

    const TemporaryFolder folder;
    const StandInAdapterPtr adapter = new StandInAdapter;
    CanPortsManager ports;
    quor::GuardedPtr<CanPortsWindow> window;
};

} // namespace

TEST_F(PortWindows, FollowTheirPortWhileItOpensFailsAndIsBlocked) {
    EXPECT_EQ(text("synopsis"), "Stand-in | 1000000 bit/s | Simulator: RX TX");
    EXPECT_FALSE(control("otherPort").IsShown());
    // A port has one window. Asking again returns the one that exists.
    EXPECT_EQ(&CanPortsWindow::showForPort(frame, 0, ports), window.get());
    openWithTraffic();
    // The list has followed the traffic down to its newest row.
    EXPECT_TRUE(list().isCellVisible(59, 0));
    click(control<qwx::CheckBox>("captureEnabled"));
    // The setting is stored with the click and not when the window closes.
    EXPECT_FALSE(quor::appSettings().getValue("CanPorts/0/captureEnabled", true).toBool());
    adapter->deliver({}, quor::CanStatus::BusOff);
    EXPECT_TRUE(shows("error", "Port error: CAN1: CAN1 receive failed (error 16)."));
    EXPECT_TRUE(shows("status", "Closed"));

    CanSetup car;
    car.addSignal("Boost");
    car.edit([&] {
        getCanPortItem(*car.setup, 0)
            ->itemAt(TID_SOURCE, 0)
            ->insertValueT<uint16_t>(VID_PROTECTED_CANCODE, 5);
    });
    ports.applyProtectedBuses(car.setup.get());
    // A protected bus disables both ways to transmit and offers the way to another port, which was
    // hidden before.
    EXPECT_TRUE(shows("protectedBus", "Physical CAN access and capture are blocked"));
    EXPECT_FALSE(control("open").IsEnabled() || control("sendAsc").IsEnabled());
    EXPECT_TRUE(control("otherPort").IsShown());
    click(control("dismiss"));
    // The window is destroyed some time after the click, so the test waits for the pointer to
    // become null.
    EXPECT_TRUE(runUntil([&] { return !window; }));
}

TEST_F(PortWindows, AFilterThatIsTypedWhilePausedWaitsAndAWrongOneKeepsTheLast) {
    openWithTraffic();
    click(control<qwx::CheckBox>("pause"));
    click(control<qwx::TextEdit>("filter"));
    type("123");
    EXPECT_EQ(text("filterGuidance"), "Display paused; filter applies on resume.");
    // While the display is paused the counters go on and the list stands still.
    adapter->deliver(frameOf(0x123));
    EXPECT_TRUE(shows("counters", "RX 61"));
    EXPECT_EQ(list().rowCount(), 60);

    // The filter now reads 123g, which isn't a valid identifier. On resuming, the last valid text
    // applies: 40 earlier frames and the one delivered during the pause make 41.
    type("g");
    click(control<qwx::CheckBox>("pause"));
    EXPECT_TRUE(runUntil([&] { return list().rowCount() == 41; }));
    EXPECT_THAT(text("filterGuidance"), StartsWith("Invalid CAN ID."));
    // An export would use a filter other than the one shown, so it is disabled until the text is
    // valid again.
    EXPECT_FALSE(control("exportAsc").IsEnabled());
    control<qwx::TextEdit>("filter").setText({});
    EXPECT_EQ(list().rowCount(), 61);
    EXPECT_EQ(text("filterGuidance"), "");
}

TEST_F(PortWindows, ClearingAsksUntilTheUserHasHadEnough) {
    openWithTraffic();
    inNextDialog([this](wxDialog& dialog) {
        keepPicture(dialog, "can_ports_clear");
        // Return takes the default button, which keeps the capture.
        press(WXK_RETURN);
    });
    control("clear").press();
    EXPECT_EQ(list().rowCount(), 60);
    inNextDialog([this](wxDialog& dialog) {
        // Ticking the box counts only together with the answer. From then on clearing doesn't ask.
        click(*findIn<qwx::CheckBox>(dialog));
        click(*dialog.FindWindow(wxID_YES));
    });
    control("clear").press();
    EXPECT_TRUE(shows("counters", "RX 0   TX 0   Dropped 0   Records 0"));
    EXPECT_TRUE(runUntil([&] { return list().rowCount() == 0; }));
    EXPECT_FALSE(confirmClearCanCapture());
    // The setting belongs to the application, and other tests expect the question.
    setConfirmClearCanCapture(quor::appSettings(), true);
}

TEST_F(PortWindows, LeavingAsksWhileACaptureIsNotSaved) {
    const auto leaves = [&] { return confirmLeavingCaptures(frame, ports); };
    // No dialog is prepared here: with nothing captured there must be no question.
    EXPECT_TRUE(leaves());
    openWithTraffic();
    inNextDialog([this](wxDialog& dialog) {
        EXPECT_TRUE(wxWindow::FindWindowByLabel(L"Discard what CAN1 captured?", &dialog));
        keepPicture(dialog, "can_ports_leave");
        press(WXK_RETURN);
    });
    EXPECT_FALSE(leaves());
    // Under a script nobody can answer, so the flags decide without a dialog. Captures are given
    // up only when discarding is allowed.
    for (const auto files : {quor::FileHandlingFlags::None, quor::FileHandlingFlags::DiscardModifiedFiles}) {
        const quor::FileHandlingScope script(files);
        EXPECT_EQ(leaves(), files != quor::FileHandlingFlags::None);
    }
    // The filter lets 40 of the 60 frames into the export. A partial export doesn't count as
    // saving, so the question comes again.
    control<qwx::TextEdit>("filter").setText("123");
    saveFile("exportAsc", folder.path / "part.asc");
    inNextDialog([this](wxDialog& dialog) { click(*dialog.FindWindow(wxID_YES)); });
    EXPECT_TRUE(leaves());
    // The complete capture is now on disk, and leaving needs no question until the next frame
    // arrives.
    saveFile("saveQcap", folder.path / "all.qcap");
    EXPECT_TRUE(leaves());
    adapter->deliver(frameOf(1));
    ASSERT_TRUE(shows("counters", "RX 61"));
    inNextDialog([this](wxDialog&) { press(WXK_ESCAPE); });
    EXPECT_FALSE(leaves());
}

TEST_F(PortWindows, WhatACrashHasLeftIsOfferedUntilItIsSavedOrDiscarded) {
    quor::setConfiguredTemporaryFolder(quor::fromSystemPath(folder.path));
    const auto left = folder.path / "QVNTMP-CD9A7FEB-30B2-4506-9CF4-3CD5626BD0B6-left";
    std::filesystem::create_directory(left);
    // Makes a capture and gives it up as a crash would: the file stays after its object is gone.
    // The cleaning that follows spares files of this pattern, so the capture is still there to be
    // offered.
    const auto leave = [&](const char* name, int records) {
        using quor::qcap::FileOptions;
        quor::qcap::File capture({FileOptions::Mode::Write, (left / name).string(), 1 << 20});
        for (int time = 0; time < records; ++time) capture.append(frameRecord(frameOf(1), time));
        capture.leave();
        quor::deleteTemporaryFiles(scratchCapturePattern);
        return left / name;
    };
    // Each call prepares for one dialog, checks which capture it names and clicks a button. Cancel
    // keeps the capture for the next offer.
    const auto answer = [&](const char* question, int button) {
        inNextDialog([=, this](wxDialog& dialog) {
            EXPECT_TRUE(wxWindow::FindWindowByLabel(String(question), &dialog));
            if (button == wxID_CANCEL) keepPicture(dialog, "can_ports_left");
            click(*dialog.FindWindow(button));
        });
        offerLeftCaptures(frame);
    };
    // Only the second capture holds records. The empty one is deleted without a question, so the
    // first dialog is already about CAN2.
    const auto empty = leave("CAN1-x.tmp", 0), full = leave("CAN2-x.tmp", 3);
    answer("Save What CAN2 Captured?", wxID_CANCEL);
    EXPECT_FALSE(exists(empty));
    EXPECT_TRUE(exists(full));
    const std::string saved = folder.path / "saved.qcap";
    {
        const AnsweredSaveDialog path(saved);
        answer("Save What CAN2 Captured?", wxID_SAVEAS);
    }
    // The left file is deleted only after its records are in the saved one.
    EXPECT_EQ(canmonitor::importCapture(saved)->recordCount(), 3u);
    EXPECT_FALSE(exists(full));
    leave("CAN3-x.tmp", 1);
    answer("Save What CAN3 Captured?", wxID_NO);
    EXPECT_TRUE(is_empty(left));
    // Nothing is left, so no dialog may appear.
    offerLeftCaptures(frame);
    quor::setConfiguredTemporaryFolder({});
}

TEST_F(PortWindows, AFullCaptureTellsWhatItHasOverwritten) {
    const auto capture = ports.captureFile(0);
    // The records go straight into the capture, so RX stays at 0. Appending continues until the
    // oldest records have been overwritten to make room.
    const std::vector<uint8_t> record = frameRecord(frameOf(1, ByteList(64)), 0);
    while (capture->firstRecord() == 0) capture->append(record);
    // The index of the first surviving record is also the number of lost ones. If it were 100 of
    // 1,000 appended records, 900 would be held.
    const uint64_t lost = capture->firstRecord(), held = capture->recordCount() - lost;
    const std::string first = std::to_string(lost);
    EXPECT_TRUE(shows("counters", "RX 0   TX 0   Dropped 0   Records " + std::to_string(held) +
                                      " (the first " + first + " were overwritten)"));
    // The save succeeds, but the user learns that the beginning is missing.
    EXPECT_EQ(
        refusalOf([&] { saveFile("saveQcap", folder.path / "full.qcap"); }),
        "The capture was full: its first " + first + " records were overwritten and aren't in the file.");
}

TEST_F(PortWindows, TheConfigurationKeepsAnUnpluggedAdapterAndStaysOpenOverMistakes) {
    inNextDialog([this](wxDialog& dialog) {
        auto& physical = control<qwx::ComboBox>("physicalPort", &dialog);
        EXPECT_TRUE(runUntil([&] { return physical.GetValue() == L"Stand-in (not currently detected)"; }));
        auto& point = control<qwx::TextEdit>("samplePoint", &dialog);
        auto& apply = control("apply", &dialog);
        // A decimal comma isn't understood. The dialog says so itself and moves the focus to the
        // field. The 40 below is a number, and it is the ports manager that refuses it.
        point.setText("87,5");
        EXPECT_THAT(refusalOf([&] { apply.press(); }), StartsWith("Enter a nominal sample point"));
        EXPECT_TRUE(runUntil([&] { return point.HasFocus(); }));
        point.setText("40");
        EXPECT_THAT(refusalOf([&] { apply.press(); }), StartsWith("CAN1 has invalid timing."));
        point.setText("75");
        control<qwx::ComboBox>("dataBitrate", &dialog).setValue("2500000");
        click(control<qwx::CheckBox>("forwardRx", &dialog));
        // Refreshing the adapters must not lose the changes already made in the dialog.
        click(control("refresh", &dialog));
        click(apply);
    });
    control("configure").press();
    CanPortSettings expected = StandInAdapter::settings();
    expected.timing = {1'000'000, 2'500'000, 75};
    expected.rx = false;
    EXPECT_EQ(ports.portSettings(0), expected);
    // The space where RX stood remains, hence the two before TX.
    EXPECT_EQ(text("synopsis"), "Stand-in | 1000000 bit/s | FD 2500000 bit/s | Simulator:  TX");
}

TEST_F(PortWindows, OpeningAnUnboundPortAsksForItsAdapterFirst) {
    show(1);
    // The refusal comes before a file is asked for.
    EXPECT_THAT(refusalOf([&] { control("sendAsc").press(); }),
                StartsWith("CAN2 has no playback destination."));
    // Cancelling the configuration also cancels the opening that asked for it.
    inNextDialog([this](wxDialog&) { press(WXK_ESCAPE); });
    control("open").press();
    EXPECT_FALSE(ports.status(1).active);
    inNextDialog([this](wxDialog& dialog) {
        auto& physical = control<qwx::ComboBox>("physicalPort", &dialog);
        // The list is filled after the dialog appears, so the entry can't be selected at once.
        EXPECT_TRUE(runUntil([&] { return physical.GetCount() > 1; }));
        physical.selectItem("CAN over UDP");
        click(control("apply", &dialog));
    });
    // Once the interface is applied, the opening continues without a second click.
    control("open").press();
    EXPECT_TRUE(shows("status", "Open"));

    // The window closes while its own modal dialog is running. Both must end, and the call that
    // opened the dialog must return normally.
    inNextDialog([this](wxDialog&) { window->Close(); });
    control("configure").press();
    EXPECT_TRUE(runUntil([&] { return !window; }));
}

TEST_F(PortWindows, ACaptureIsSavedOpenedInPagesAndExportedOnAnotherChannel) {
    ports.ensurePorts(2);
    // Identifiers 0 and 1 alternate, and each record's time in microseconds equals its index, so a
    // row's time tells which record it is.
    for (int time = 0; time < 3000; ++time)
        ports.captureFile(0)->append(frameRecord(frameOf(time % 2), time));
    const std::string saved = folder.path / "R&D.qcap", trace = folder.path / "stint.asc";
    saveFile("saveQcap", saved);
    EXPECT_EQ(quor::getLastFolder("asc", {}), String(folder.path)) << "the next dialog begins there";
    // Overwrites one byte to damage the capture. The stream is closed at the end of the statement,
    // before the file is opened again.
    std::fstream(saved, std::ios::in | std::ios::out | std::ios::binary).seekp(3) << '3';
    openFile("openCapture", saved);
    window->Close();
    // The window for a capture is a new child of the frame and so the last in its list.
    window = dynamic_cast<CanPortsWindow*>(frame->GetChildren().GetLast()->GetData());
    ASSERT_EQ(String(window->GetTitle()), "Capture: R&D.qcap");
    EXPECT_TRUE(runUntil([&] { return window->IsActive(); }));
    // The ampersand must survive in the label, where a single one would be taken for a mnemonic.
    EXPECT_EQ(text("synopsis"), saved);
    EXPECT_EQ(text("page"), "Records 1-1536 of 3000");
    EXPECT_THAT(text("error"), StartsWith("Parts of this capture are damaged (1)."));
    click(control("nextPage"));
    EXPECT_EQ(text("page"), "Records 1537-3000 of 3000");
    // A page holds 1,536 records. The second begins with index 1536, which has the time 0.001536.
    EXPECT_EQ(list().cellText(0, 0), "0.001536");
    EXPECT_FALSE(control("nextPage").IsEnabled());
    EXPECT_TRUE(control("nextPage").HasFocus()) << "Escape needs the focus";
    keepPicture(*window, "can_ports_file");

    control<qwx::TextEdit>("filter").setText("1");
    // A new filter starts at the first page again. Identifier 1 belongs to the odd times, so the
    // first row is 0.000001. The page label keeps counting all records, filtered or not.
    EXPECT_TRUE(runUntil([&] { return list().cellText(0, 0) == "0.000001"; }));
    EXPECT_EQ(text("page"), "Records 1-1536 of 3000");
    control<qwx::DataBoundComboBox<int>>("ascChannel").selectValue(2);
    saveFile("exportAsc", trace);
    std::ifstream file(trace);
    // The export uses the filter and the chosen channel 2: time 0.000002 is left out between the
    // two lines.
    EXPECT_THAT(std::string(std::istreambuf_iterator<char>(file), {}),
                HasSubstr("omitted.\n 0.000001 2 001 Rx d 0\n 0.000003 2 001"));
}

TEST_F(PortWindows, ATracePlaysUntilItsOwnWindowCloses) {
    openWithTraffic();
    const std::string trace = folder.path / "lap.asc";
    std::ofstream(trace) << "// lap\n 0 1 10 Rx d 0\n 0.01 1 11 Rx d 0\n";
    openFile("sendAsc", trace);
    const quor::GuardedPtr sender = findIn<AscFileSenderDialog>(*frame);
    ASSERT_TRUE(sender);
    // Playback starts as soon as the trace is chosen, with one pass over its two frames.
    EXPECT_TRUE(shows("counters", "RX 60   TX 2 "));
    EXPECT_TRUE(
        runUntil([&] { return sender->IsActive() && wxWindow::FindWindowByLabel(L"3", sender.get()); }));
    click(*wxWindow::FindWindowByLabel(L"Loop", sender.get()));
    click(*wxWindow::FindWindowByLabel(L"Restart", sender.get()));
    // A pass sends two frames, so more than ten prove that the loop repeats.
    EXPECT_TRUE(runUntil([&] { return adapter->sent().size() > 10; }));
    keepPicture(*sender, "can_ports_sender");
    window->Close();
    EXPECT_TRUE(runUntil([&] { return !window; }));
    // The sender belongs to the frame and not to the port's window, so it goes on playing after
    // that has closed.
    const size_t sentBefore = adapter->sent().size();
    EXPECT_TRUE(runUntil([&] { return adapter->sent().size() > sentBefore + 10; }));
    // Closing the port takes away the destination. The sender must show the reason itself, as no
    // port window is left to do it.
    ports.close(0);
    const auto tellsFailure = [&] {
        for (const wxWindow* const child : sender->GetChildren())
            if (child->IsShown() && child->GetLabel().Contains(L"ASC playback stopped")) return true;
        return false;
    };
    EXPECT_TRUE(runUntil(tellsFailure));
    keepPicture(*sender, "can_ports_sender_failure");
    sender->Close();
    EXPECT_TRUE(runUntil([&] { return !sender; }));
}

/// Buses use the same identifiers for different frames.
TEST_F(PortWindows, ATraceOfSeveralBusesPlaysTheOneThatTheUserMeans) {
    openWithTraffic();
    const std::string trace = folder.path / "buses.asc";
    // The first frame is on channel 2, yet channel 1 is played at first, so the choice doesn't
    // simply follow the first line.
    std::ofstream(trace) << " 0 2 20 Rx d 0\n 0.01 1 10 Rx d 0\n 0.02 3 30 Rx d 0\n 0.03 1 11 Rx d 0\n";
    openFile("sendAsc", trace);
    auto* const sender = findIn<AscFileSenderDialog>(*frame);
    ASSERT_TRUE(sender);
    // The whole sequence is compared, so a frame from another channel would make it fail.
    const auto sends = [&](const std::vector<uint32_t>& expected) {
        return runUntil([&] {
            std::vector<uint32_t> identifiers;
            for (const quor::CanFrame& frame : adapter->sent()) identifiers.push_back(frame.identifier);
            return identifiers == expected;
        });
    };
    EXPECT_TRUE(sends({0x10, 0x11}));
    keepPicture(*sender, "can_ports_sender_channels");
    findIn<qwx::DataBoundComboBox<int>>(*sender)->selectValue(3);
    // The new channel is played from the beginning, and its single frame 0x30 is added to the two
    // sent before.
    click(*wxWindow::FindWindowByLabel(L"Restart", sender));
    EXPECT_TRUE(sends({0x10, 0x11, 0x30}));
}

TEST_F(PortWindows, AreShownInBothThemes) {
    ports.ensurePorts(2);
    openWithTraffic();
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        const std::string theme = mode == qwx::ThemeMode::Dark ? "dark" : "light";
        // The window is closed and made anew for each theme, after the colours have been
        // registered again.
        window->Close();
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        window = &CanPortsWindow::showForPort(frame, 0, ports);
        // The new window must load the 60 records captured earlier and scroll to the last, as no
        // traffic arrives now.
        EXPECT_TRUE(runUntil([&] { return window->IsActive() && list().isCellVisible(59, 0); }));
        keepPicture(*window, "can_ports_" + theme);
        inNextDialog([&](wxDialog& dialog) {
            keepPicture(dialog, "can_port_configuration_" + theme);
            press(WXK_ESCAPE);
        });
        control("configure").press();
    }
}
