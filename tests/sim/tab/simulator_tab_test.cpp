#include "sim/tab/simulator_tab.h"

#include <gmock/gmock.h>
#include <signal.h>

#include "can/ports/port_fixtures.h"
#include "exchange/export/export_setup.h"
#include "framework/models/settings.h"
#include "framework/services/files.h"
#include "framework/services/framed_messages.h"
#include "framework/services/known_folders.h"
#include "framework/services/message_suppression.h"
#include "setup/panels/item_form.h"
#include "setup/sensors/bit_string_table.h"
#include "sim/channels/sim_channel_properties_dialog.h"
#include "sim/channels/sim_channels_panel.h"
#include "sim/host/simulator.h"
#include "sim/host/stand_in_host.h"
#include "sim/sim_setup.h"
#include "sim/tab/simulator_firmware_report.h"
#include "sim/tab/simulator_options_dialog.h"
#include "sim/tab/simulator_screen.h"
#include "support/edit_checks.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/notification.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/properties.h"
#include "widgets/windows/app.h"

#include <boost/asio/io_context.hpp>

using quor::String;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// A screen of 320 by 200 in one colour, with two buttons given by position and size: the first
// covers 10 to 60 and the second 40 to 140 in both directions. They overlap from 40 to 60. The
// numbers 1000 and 1001 come back in the events that the host gets for them.
constexpr const char* blueDisplay = R"(share_screen(320, 200, [(10, 10, 50, 50), (40, 40, 100, 100)])
draw(10, 60, 200)
configure(layout={'buttons': [{'a2d': 1000}, {'a2d': 1001}]})
)";

// The setup is in a base class, so it exists before the members and outlives them; oil needs it at
// once. The members in turn are ready when the constructor's body uses host and oil.
class SimulatorTabs : public WindowTest, protected SimSetup {
  protected:
    SimulatorTabs() {
        quor::setAppSettings(&settings);
        quor::overrideKnownFolder(quor::ProgramFolder::UserData, host.pathOf("settings"));
        // The folder must be redirected before this, as the path of the override file is derived
        // from it.
        quor::writeFileBytes(
            quor::getAppDataFolder(quor::ProgramFolder::UserData) + "/simulator.override.xml",
            "<simulator><host>" + StandInHost::program().toUtf8() + "</host><firmware>" +
                host.folder.path.string() + "</firmware></simulator>");
        qwx::NotificationController::instance().setMainWindow(frame);
        showOnPage(oil.channelItem());
    }

    // The tab goes first, while the settings and the redirected folder are still in place. The
    // rest takes back global state, including the theme that one test changes, so that nothing
    // reaches the next test.
    ~SimulatorTabs() override {
        delete tab;
        quor::overrideKnownFolder(quor::ProgramFolder::UserData, {});
        quor::setAppSettings(nullptr);
        qwx::App::useTheme(qwx::ThemeMode::Native);
    }

    // May be called again within a test: the old tab is deleted and the new one gets the same
    // setup. The firmware is written first, so that it is there when the tab starts.
    void open(const std::string& firmware = blueDisplay) {
        delete tab;
        host.writeFirmware(firmware, "QUOR_DISPLAY.99x00.so");
        tab = new SimulatorTab(frame);
        tab->setSetup(setup);
        settle();
    }

    // The window must exist, since the result isn't checked. The search covers all windows, which
    // is why open() deletes the old tab before it makes another with the same names.
    static wxWindow& named(const char* name) { return *wxWindow::FindWindowByName(String(name)); }
    SimulatorScreenScrolled& view() { return *findIn<SimulatorScreenScrolled>(*tab); }

    bool gets(const std::string& message) {
        return runUntil([&] { return host.got(message); });
    }

    bool start() {
        click(named("SimulatorTab/start"));
        return gets("start");
    }

    // Converts a pixel of the simulated display to a position in the window that shows it.
    // toWindow() places the pixel in the whole picture, and the scroll offset is then taken off.
    // Tests can so name the same display pixels after zooming or scrolling, but must call this
    // again after either.
    wxPoint onScreen(wxPoint pixel) {
        return view().CalcScrolledPosition(view().toWindow({pixel, pixel}).GetPosition());
    }

    // Looks at one pixel, 200, 20, which lies to the right of both buttons. Each try takes a new
    // picture, as the host draws in its own time.
    bool shows(const wxColour& colour) {
        return runUntil([&] {
            const wxImage image = picture(*view().screen);
            const wxPoint place = onScreen({200, 20});
            return wxColour(image.GetRed(place.x, place.y), image.GetGreen(place.x, place.y),
                            image.GetBlue(place.x, place.y)) == colour;
        });
    }

    void clickCell(int row, int column) {
        qwx::AbstractModelGrid& grid = tab->channelsPanel().grid();
        const wxRect cell = grid.cellClientRect(row, column);
        click(grid.viewport(), cell.GetPosition() + cell.GetSize() / 2);
    }

    /// Returns the visible buttons with this label, such as those of notifications.
    std::vector<qwx::Button*> buttonsCalled(const char* label) {
        settle();
        std::vector<qwx::Button*> found;
        // A std::function and not auto, because the lambda calls itself for the child windows.
        const std::function<void(wxWindow&)> search = [&](wxWindow& window) {
            auto* const button = dynamic_cast<qwx::Button*>(&window);
            if (button && button->IsShownOnScreen() && String(button->GetLabel()) == label)
                found.push_back(button);
            for (wxWindow* const child : window.GetChildren()) search(*child);
        };
        // Starts at the frame and not at the tab, because the constructor made the frame the main
        // window for notifications.
        search(*frame);
        return found;
    }

    // Waits for the exact number, so a count of 1 also fails if a second notification stays on
    // show.
    bool showsButtons(const char* label, size_t count) {
        return runUntil([&] { return buttonsCalled(label).size() == count; });
    }

    struct MemorySettings : quor::Settings {
        // Nothing is saved, so what a tab stores here lasts for one test, but does outlive a tab
        // that open() replaces.
        MemorySettings() { setSaveEnabled(false); }
    } settings;
    const quor::MessageSuppression quiet; // otherwise a message box would stay open
    const StandInHost host;
    // Sent as "can 0 101" and one byte in hex: port 0, the id 0x101, and a field of 8 bits.
    const CanSetupSignal oil = addSignal("Oil");
    // Deleted by open() and the destructor, also when a test has made the tab itself.
    SimulatorTab* tab = nullptr;
};

TEST_F(SimulatorTabs, RunTheSetupAndShowItsDisplay) {
    EXPECT_TRUE(changesNothing(*setup, [&] {
        // The script goes on to the second colour once the button 1001 has been pressed, so that
        // colour proves that the press arrived.
        open(std::string(blueDisplay) + "run('event 1001 1')\ndraw(250, 120, 0)");
        // A failed assertion leaves just this lambda, not the test.
        ASSERT_TRUE(start());
    }));
    // The image that the host was given must equal an export of the setup as it is now, byte for
    // byte.
    setup->saveCopy(host.pathOf("copy"));
    EXPECT_TRUE(quor::readFileBytes(host.pathOf("setup.img")) == exportSetup(host.pathOf("copy")).image);
    EXPECT_FALSE(named("SimulatorTab/start").IsEnabled());
    EXPECT_TRUE(shows({10, 60, 200}));

    // Where two buttons overlap, the first one is pressed. It is released wherever the mouse is then.
    holdMouse(*view().screen, onScreen({45, 45}), onScreen({300, 190}));
    ASSERT_TRUE(gets("event 1000 1"));
    releaseMouse();
    // Zooms and scrolls between the two presses, to show that mouse positions are converted back
    // to display pixels. The pixel 130, 130 belongs to the second button alone.
    view().setZoom(2);
    settle();
    view().Scroll(4, 0);
    settle();
    click(*view().screen, onScreen({130, 130}));
    EXPECT_TRUE(shows({250, 120, 0}));
    // The beacon serves as a marker: its message follows those of the buttons, so once it has
    // come, theirs are complete.
    click(named("SimulatorTab/beaconPin"));
    ASSERT_TRUE(gets("event 1 0"));
    // The prefix takes in both 1000 and 1001. The first four messages come before the presses and
    // are dropped; a press and a release of each button must remain, in this order.
    std::vector<std::string> events = host.messages("event 100");
    events.erase(events.begin(), events.begin() + 4);
    EXPECT_THAT(events, ElementsAre("event 1000 1 0", "event 1000 0 0", "event 1001 1 0", "event 1001 0 0"));

    click(named("SimulatorTab/stop"));
    EXPECT_TRUE(gets("goodbye"));
    EXPECT_TRUE(named("SimulatorTab/start").IsEnabled());
}

TEST_F(SimulatorTabs, ShowSomeChannelsInALowWindow) {
    open();
    tab->SetSize(900, 200);
    settle();
    const qwx::AbstractModelGrid& grid = tab->channelsPanel().grid();
    // The list must keep room for two rows although the whole tab is 200 high.
    EXPECT_GE(grid.viewport().GetSize().y, 2 * int(grid.rowAxis().defaultItemSize()));
}

TEST_F(SimulatorTabs, SendWhatIsTypedAndWhatWaveformsMake) {
    open();
    ASSERT_TRUE(start());
    SimChannelsPanel& panel = tab->channelsPanel();
    clickCell(0, 1);
    press(WXK_F2);
    typeOver("66");
    press(WXK_RETURN);
    // 66 is 0x42.
    ASSERT_TRUE(gets("can 0 101 42"));

    panel.showProperties();
    settle();
    Properties& shown = findIn<ItemForm>(panel)->properties();
    ASSERT_EQ(shown.list().rowCount(), 8);
    // The first row holds the waveform. Maximum keeps the channel at its upper end, here 100,
    // which is sent as 0x64.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { shown.list().rows()[0].property->setStringValue("Maximum"); }));
    EXPECT_TRUE(gets("can 0 101 64"));
    // Choosing a waveform is an undo step in the setup, yet it must not ask for a restart.
    EXPECT_TRUE(buttonsCalled("Restart Simulator").empty());
    shown.list().rows()[0].property->setStringValue("Sine");
    settle();
    const wxWindow* const label = wxWindow::FindWindowByLabel(wxS("Waveform Step"), findIn<ItemForm>(panel));
    ASSERT_TRUE(label);
    // The editor is the window after its label. For a sine the step is an angle, so the text ends
    // in a degree sign.
    EXPECT_EQ(dynamic_cast<const qwx::TextEdit&>(*label->GetNextSibling()).endText(), L"\u00B0");
    keepPicture(*findIn<SimChannelPropertiesDialog>(panel), "simulator_channel_properties");

    tab->Hide();
    EXPECT_FALSE(panel.areWaveformsRunning());
    // Added while the tab is hidden. setChannelValue() must find the channel by its name, with
    // upper and lower case told apart, and refuse a channel that has no input.
    showOnPage(addSignal("Late").channelItem());
    runPosted();
    EXPECT_TRUE(panel.setChannelValue("Late", 3)) << "listed or not";
    EXPECT_FALSE(panel.setChannelValue("late", 3));
    addChannel(*setup, ChannelKind::Scalar, "Without an input");
    EXPECT_FALSE(panel.setChannelValue("Without an input", 3));
    EXPECT_EQ(SimChannel(*setup->part<UnifiedChannelModel>().findByName("Late")).valueText(), "3");
    tab->Show();
    EXPECT_TRUE(panel.areWaveformsRunning());

    const auto sum = addChannelWithTID(*setup, TID_MATHS, "Sum");
    auto& dialog = *findIn<SimChannelPropertiesDialog>(panel);
    // A maths channel computes its value, so there is nothing to simulate and the form is hidden.
    dialog.setChannels({std::make_shared<SimChannel>(*sum->getChannel()->unifiedChannel())});
    EXPECT_FALSE(findIn<ItemForm>(dialog)->IsShown());
}

TEST_F(SimulatorTabs, KeepAnEditorWhileOtherValuesMove) {
    showOnPage(addSignal("Flag", quor::CanId(0x300), {0, 1}).channelItem());
    const CanSetupSignal lambda = addSignal("Lambda", quor::CanId(0x301), {0, 32});
    lambda.place().setDbcDataType(CanDataType::Float);
    showOnPage(lambda.channelItem());
    SimChannel(*oil.unifiedChannel()).setWaveformType(WaveformType::SawUp);
    open();
    ASSERT_TRUE(start());

    // The rows go by name: Flag, Lambda, Oil. Lambda is edited while the waveform of Oil changes
    // the model.
    clickCell(1, 1);
    press(WXK_F2);
    type("0.");
    int ticks = 0;
    // Two changes must pass with "0." in the editor. If one of them closed the editor or reset its
    // text, the "5" would no longer make 0.5. The connection is cut afterwards because the lambda
    // refers to a local variable.
    const auto counting = tab->channelsPanel().model().changed.connect([&] { ++ticks; });
    EXPECT_TRUE(runUntil([&] { return ticks >= 2; }));
    counting.disconnect();
    type("5");
    press(WXK_RETURN);
    // 0.5 as a 32-bit float is 3F000000, sent with the low byte first.
    EXPECT_TRUE(gets("can 0 301 0000003f"));

    clickCell(0, 1);
    press(WXK_F2);
    // A field of one bit is edited with a list of choices, and the choice is sent without Return.
    auto* const choice = findIn<qwx::ComboBox>(tab->channelsPanel());
    ASSERT_TRUE(choice);
    choice->selectItem("On");
    EXPECT_TRUE(gets("can 0 300 01"));
}

TEST_F(SimulatorTabs, SendTheNumberOfTheChosenText) {
    // The table of texts holds 64-bit unsigned numbers, so -1 is written with all 64 bits set. A
    // field sends just its own bits of it: ff for 8 bits, and sixteen digits for 64. The same
    // number 255 in an unsigned byte also gives ff.
    const struct {
        CanDataType type;
        uint8_t bits;
        uint64_t number;
        const char* sent;
    } cases[] = {{CanDataType::Signed, 8, uint64_t(-1), "can 0 300 ff"},
                 {CanDataType::Signed, 8, 1, "can 0 301 01"},
                 {CanDataType::Unsigned, 8, 255, "can 0 302 ff"},
                 {CanDataType::Unsigned, 64, uint64_t(-1), "can 0 303 ffffffffffffffff"}};
    uint32_t id = 0x300;
    for (const auto& [type, bits, number, sent] : cases) {
        // The names run from "Mode 768" to "Mode 771" and come before "Oil", so the index of a
        // case is also its row.
        const std::string name = "Mode " + std::to_string(id);
        const CanSetupSignal mode = addSignal(name.c_str(), quor::CanId(id++), {0, bits});
        mode.place().setDbcDataType(type);
        const SetupUndoScope scope(*setup, "Name values");
        const BitStringTable texts{.items = {{0, 0, "N"}, {1, number, "OFF"}}, .matchOnValue = true};
        texts.save(mode.unifiedChannel()->changeSensorType(TID_BIT_STRING).get());
        addGauge(GAUGE_TEXT_INPUT, name.c_str());
    }
    open();
    ASSERT_TRUE(start());
    for (const auto& each : cases) {
        clickCell(int(&each - cases), 1);
        press(WXK_F2);
        findIn<qwx::ComboBox>(tab->channelsPanel())->selectItem("OFF");
        EXPECT_TRUE(gets(each.sent)) << each.sent;
        // Closes the editor, so that the next search finds the list of the next row and not this
        // one.
        press(WXK_ESCAPE);
    }
}

TEST_F(SimulatorTabs, HoldADisplayButtonUntilTheMouseLetsGo) {
    open();
    ASSERT_TRUE(start());
    // Presses inside the button and moves the mouse out above it. The button must stay down until
    // the mouse is released.
    holdMouse(*buttonsCalled("2").at(0), {5, 5}, {5, -100});
    ASSERT_TRUE(gets("event 20001 1 1"));
    releaseMouse();
    // The press has already come, so the list has a last message to look at.
    EXPECT_TRUE(runUntil([&] { return host.messages("event 20001 1").back() == "event 20001 1 0"; }));
}

TEST_F(SimulatorTabs, LetAnUnwatchedChannelGo) {
    SimChannel(*oil.unifiedChannel()).setWatched(true);
    open();
    click(named("SimulatorTab/showWatchedOnly"), {8, 10});
    SimChannelsModel& model = tab->channelsPanel().model();
    ASSERT_EQ(model.rowCount(), 1);
    // Clears the tick in the row, and the filter must then drop the channel. The row may go later
    // than this call, hence the wait.
    model.setValue(model.index(0, 0), quor::ValueRole::CheckState, false);
    EXPECT_TRUE(runUntil([&] { return model.rowCount() == 0; }));
    // The new tab must take the filter over from the old one.
    open();
    EXPECT_TRUE(tab->channelsPanel().model().filter.showWatchedOnly);
}

TEST_F(SimulatorTabs, KeepTheSelectedChannelsInAShorterList) {
    const CanSetupSignal water = addSignal("Water");
    showOnPage(water.channelItem());
    SimChannel(*water.unifiedChannel()).setWatched(true);
    open();
    const auto selectedRows = [&] { return tab->channelsPanel().grid().modelSelection().rows(); };
    const auto toggleWatched = [&] {
        click(named("SimulatorTab/showWatchedOnly"), {8, 10});
        settle();
    };
    // Selects Water, which is watched. It is row 1 in the full list and row 0 among the watched
    // channels, so the selection has to follow the channel and not the row number.
    clickCell(1, 2);
    toggleWatched();
    EXPECT_THAT(selectedRows(), ElementsAre(0));
    toggleWatched();
    EXPECT_THAT(selectedRows(), ElementsAre(1));
    // Oil isn't watched, so it leaves the list and nothing stays selected.
    clickCell(0, 2);
    toggleWatched();
    EXPECT_THAT(selectedRows(), ElementsAre());
    toggleWatched();
    clickCell(0, 2);
    // Written out because clickCell() has no modifier keys; Control adds the second row to the
    // selection.
    const wxRect cell = tab->channelsPanel().grid().cellClientRect(1, 2);
    click(tab->channelsPanel().grid().viewport(), cell.GetPosition() + cell.GetSize() / 2, wxMOUSE_BTN_LEFT,
          wxMOD_CONTROL);
    EXPECT_THAT(selectedRows(), ElementsAre(0, 1));
}

TEST_F(SimulatorTabs, PulseTheBeaconOnceForPulsesThatOverlap) {
    open();
    ASSERT_TRUE(start());
    // The second pulse begins before the first has ended, so it must prolong the beacon: two
    // messages switch it on and one switches it off.
    for (int pulse = 0; pulse < 2; ++pulse) tab->channelsPanel().setChannelValues({true, {}});
    ASSERT_TRUE(gets("event 1 0"));
    // Waits for the end of the run, so that a second release would be in the list too.
    tab->stopSimulator();
    ASSERT_TRUE(gets("goodbye"));
    EXPECT_THAT(host.messages("event 1 "), ElementsAre("event 1 1 0", "event 1 1 0", "event 1 0 0"));
}

TEST_F(SimulatorTabs, TellOnceThatTheSetupHasChanged) {
    open();
    ASSERT_TRUE(start());
    // A restart shows in a new process id.
    const int first = tab->simulator()->processId();
    // Two changes in a row must give a single notification.
    oil.scaling().setMultiplier(2);
    oil.scaling().setMultiplier(3);
    ASSERT_TRUE(showsButtons("Restart Simulator", 1));
    oil.scaling().setMultiplier(4);
    buttonsCalled("Restart Simulator").at(0)->press();
    // There may be no simulator for a while between the old process and the new one.
    ASSERT_TRUE(runUntil([&] { return tab->simulator() && tab->simulator()->processId() != first; }));
    EXPECT_TRUE(showsButtons("Restart Simulator", 0));

    {
        // A cancelled scope takes the change back, so the running simulator still matches the
        // setup.
        SetupUndoScope preparation(*setup, "Prepare");
        oil.scaling().setMultiplier(5);
        preparation.cancel();
    }
    settle();
    EXPECT_TRUE(showsButtons("Restart Simulator", 0)) << "the setup is as it was";
    oil.scaling().setMultiplier(5);
    ASSERT_TRUE(showsButtons("Stop Simulator", 1));
    // Once the simulator has stopped, the notification must go, and a further change must not
    // bring it back.
    tab->stopSimulator();
    oil.scaling().setMultiplier(6);
    EXPECT_TRUE(showsButtons("Stop Simulator", 0));
}

TEST_F(SimulatorTabs, TellWhyTheyDoNotStart) {
    // Made without open(), so the tab has no setup yet and the firmware folder is still empty.
    // Both failures are thrown, as no callback is given.
    tab = new SimulatorTab(frame);
    EXPECT_EQ(messageThrownBy([&] { tab->startSimulator(); }),
              "Open a display setup before starting the simulator.");
    tab->setSetup(setup);
    EXPECT_THAT(messageThrownBy([&] { tab->startSimulator(); }),
                testing::StartsWith("No simulator firmware found\n\nLooked in:\n/"));

    open();
    std::vector<std::string> answers;
    const auto note = [&](const String& failure) { answers.push_back(failure.toUtf8()); };
    tab->startSimulator(note);
    EXPECT_TRUE(tab->isActive());
    // Taking the setup away during the start aborts it. The callback gets that as the first
    // answer.
    tab->setSetup(nullptr);
    EXPECT_FALSE(tab->isActive());

    // This override names no host, so the tab falls back to its own path for it, which appears in
    // the second answer.
    quor::writeFileBytes(quor::getAppDataFolder(quor::ProgramFolder::UserData) + "/simulator.override.xml",
                         "<simulator><firmware>" + host.folder.path.string() + "</firmware></simulator>");
    tab->setSetup(setup);
    tab->startSimulator(note);
    ASSERT_TRUE(runUntil([&] { return answers.size() == 2; }));
    EXPECT_THAT(answers, ElementsAre("Operation Aborted", HasSubstr("sim/DurIvov")));
    EXPECT_FALSE(tab->simulator());
    EXPECT_TRUE(named("SimulatorTab/start").IsEnabled());
}

TEST_F(SimulatorTabs, TakeOptionsWhileTheyAreStopped) {
    open();
    const String debugFirmware = host.writeFirmware(blueDisplay, "debug.so");
    click(named("SimulatorTab/launchOptions"));
    settle();
    auto* const dialog = findIn<SimulatorOptionsDialog>(*tab);
    auto& delay = dynamic_cast<qwx::TextEdit&>(named("SimulatorOptionsDialog/startupDelay"));
    // Typed keys go to the active window, so the dialog must be active first.
    ASSERT_TRUE(runUntil([&] { return dialog->IsActive(); }));
    click(named("SimulatorOptionsDialog/firmwareDll"), {20, 10});
    type(debugFirmware.toUtf8());
    keepPicture(*dialog, "simulator_options");
    // The field takes a bare number. The unit makes accept() fail, which leaves the dialog open
    // and its message in quiet.
    delay.setText("5 ms");
    dialog->accept();
    EXPECT_FALSE(dialog->hasEnded());
    EXPECT_THAT(quiet.lastMessage().toUtf8(), HasSubstr("Startup delay must be"));
    delay.setText("5");
    click(named("SimulatorOptionsDialog/ok"));
    ASSERT_EQ(tab->options(), (SimulatorOptions{.firmwareDll = debugFirmware, .startupDelay = 5}))
        << quiet.lastMessage();
    ASSERT_TRUE(runUntil([&] { return frame->IsActive(); }));

    ASSERT_TRUE(start());
    EXPECT_EQ(messageThrownBy([&] { tab->setOptions({}); }),
              "Stop the simulator before changing its launch options.");
    // The script firmware tells no version, which gives a warning and so a report to view.
    ASSERT_TRUE(showsButtons("View Report", 1));
    buttonsCalled("View Report")[0]->press();
    ASSERT_TRUE(runUntil([&] { return findIn<SimulatorFirmwareReportDialog>(*tab); }));
    settle();
    EXPECT_THAT(findIn<qwx::RichTextEdit>(*tab)->text().toUtf8(),
                HasSubstr("\nWarning: Cannot determine the firmware version"));
    keepPicture(*findIn<SimulatorFirmwareReportDialog>(*tab), "simulator_report");

    // A new tab keeps the startup delay but not the chosen firmware, which ends with the tab it
    // was set for.
    open();
    EXPECT_EQ(tab->options(), SimulatorOptions{.startupDelay = 5});
}

TEST_F(SimulatorTabs, GoOnWhenTheHostDiesWithTheLock) {
    // After the beacon's press the host takes the lock and draws black while holding it. The tab
    // must neither hang nor show the black picture.
    open(std::string(blueDisplay) + "run('event 1 1')\ntake_lock()\ndraw(0, 0, 0)");
    ASSERT_TRUE(start());
    ASSERT_TRUE(shows({10, 60, 200}));
    click(named("SimulatorTab/beaconPin"));
    ASSERT_TRUE(gets("event 1 0"));
    EXPECT_TRUE(shows({10, 60, 200}));
    // SIGKILL can't be caught, so the host has no chance to release the lock. The tab must notice
    // its end, and a new start must succeed all the same.
    kill(tab->simulator()->processId(), SIGKILL);
    ASSERT_TRUE(runUntil([&] { return named("SimulatorTab/start").IsEnabled(); }));
    settle();
    keepPicture(*tab, "simulator_alert");
    host.writeFirmware(blueDisplay, "QUOR_DISPLAY.99x00.so");
    EXPECT_TRUE(start());
}

TEST_F(SimulatorTabs, TellWhenTheAnalysisProgramHasGone) {
    open();
    auto& box = dynamic_cast<qwx::CheckBox&>(named("SimulatorTab/connectToTR"));
    boost::asio::io_context context;
    // The test plays the analysis program: it listens on the pipe to which the tab connects when
    // the box is ticked.
    Message::Connection::Socket program(context);
    Message::PipeAcceptor acceptor(context, QtrTelemetry::pipeName);
    acceptor.accept([&](const auto&, auto accepted) { program = std::move(accepted); });
    click(box, {8, box.GetSize().y / 2});
    // Returns when the one accept has been handled, since the context then has no more work.
    context.run();
    settle();
    EXPECT_TRUE(box.GetValue());
    program.close();
    EXPECT_TRUE(runUntil([&] { return !box.GetValue(); }));
}

TEST_F(SimulatorTabs, RunWaveformsOnceTheWindowAroundThemIsShown) {
    SimChannel(*oil.unifiedChannel()).setWaveformType(WaveformType::Maximum);
    open();
    frame->Hide();
    // Called directly because a hidden window can't be clicked. The waveform has to wait for the
    // frame, although the tab itself was not hidden.
    tab->startSimulator();
    ASSERT_TRUE(gets("start"));
    EXPECT_FALSE(tab->channelsPanel().areWaveformsRunning());
    frame->Show();
    EXPECT_TRUE(gets("can 0 101 64"));
}

TEST_F(SimulatorTabs, AreShownInBothThemes) {
    showOnPage(addSignal("Water temperature").channelItem());
    SimChannel(*oil.unifiedChannel()).setWaveformType(WaveformType::Sine);
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        // The colours depend on the theme, so they are registered again before open() builds the
        // tab.
        qwx::registerThemeColours();
        const std::string name = mode == qwx::ThemeMode::Dark ? "simulator_dark" : "simulator_light";
        open();
        keepPicture(*tab, name + "_stopped");
        ASSERT_TRUE(start());
        ASSERT_TRUE(shows({10, 60, 200}));
        keepPicture(*tab, name);
        tab->stopSimulator();
    }
}

} // namespace
