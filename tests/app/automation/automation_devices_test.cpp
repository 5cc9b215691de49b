/*
 * Python scripts drive the displays through the automation server, and the tests compare the
 * printed output with the expected text, then look at the state of the simulated displays. In the
 * scripts, `display` is the second one in the list, which is `other` in C++, while the C++
 * `display` is the one that the user has selected. A task that reached the selected display by
 * mistake would therefore show.
 */
#include "app/automation/automation_devices.h"

#include "app/automation/automated_window.h"
#include "framework/base/paths.h"
#include "framework/services/message_suppression.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"

using Display::Opcode;
using Display::SimulatedDisplay;
using quor::String;

namespace {

/// A client that works with the display that isn't selected.
class AutomatedDisplays : public AutomatedWindow {
  protected:
    // Hides the inherited function to put the list and the second display into variables before
    // the script starts.
    std::string client(const std::string& script) {
        return AutomatedWindow::client(
            "displays = Object(varneth.CreateDeviceList(), \"IVarnDeviceList\")\n"
            "display = Object(displays.Get(1), \"IVarnDevice\")\n" +
            script);
    }
};

} // namespace

// The indices -1 and 2 lie just outside a list of two. Where only the part before the colon is
// printed, the test depends on the kind of error and not on its wording. After `Release`, the
// object is no longer on the bus, so even reading its name fails.
TEST_F(AutomatedDisplays, AreListedAndTellWhatTheyAre) {
    EXPECT_EQ(client(R"(
print(displays.get("Count"), displays.NameAt(0), displays.SerialNumberAt(1), displays.IsUsbAt(0))
print(displays.UsbVidAt(0) == display.get("UsbVid"), displays.UsbPidAt(1) == display.get("UsbPid"))
for index in -1, 2: print(failure(displays.NameAt, index))
print(failure(display.DownloadSetup, "", {}).split(":")[0])
print(Object(varneth.get("SelectedDevice"), "IVarnDevice").get("SerialNumber"))
varneth.put("SelectedDevice", dbus.ObjectPath("/"))
varneth.put("SelectedDevice", dbus.ObjectPath(display.proxy.object_path))
print(Object(varneth.get("SelectedDevice"), "IVarnDevice").get("SerialNumber"))
display.Release()
print(failure(display.get, "name").split(":")[0])
)"),
              R"(2 JW6 4712 0
True True
QuorVarneth.Error.InvalidArgument: An argument is missing, or means nothing here.
QuorVarneth.Error.InvalidArgument: An argument is missing, or means nothing here.
QuorVarneth.Error.Failed
4711
4712
org.freedesktop.DBus.Error.UnknownMethod
)");
    // The script has selected 4712 by now, but the user's selection must still be 4711.
    EXPECT_EQ(controller->selectedDriver()->serialNumber(), "4711") << "the client selects for itself alone";
}

// The script selects 4712 and scans twice. The first scan finds another display with the same
// serial number in place of `other`, and the erase must reach that one. The second scan finds
// neither, so the selection becomes the empty path "/".
TEST_F(AutomatedDisplays, AreFoundAgainAtAnotherAddress) {
    SimulatedDisplay again{SimulatedDisplay::recordOf("JW6", 4712)};
    // The scans are taken from the back: first `display` with `again`, then `display` alone. A
    // script may scan no more than twice, as the list is empty after that.
    std::vector<std::vector<Display::DriverFactoryPtr>> scans{{factoryOf(*display)},
                                                              {factoryOf(*display), factoryOf(again)}};
    for (SimulatedDisplay* each : {&other, &again}) each->change([](auto& state) { state.logEntries = 3; });
    bool isScanning = false;
    wxTimer nextScan;
    // The file "scan" is the signal between the script and the test. The script creates it and
    // waits until it is gone. The first tick that sees it attaches the next displays, and a later
    // tick removes it once the device model is no longer busy.
    nextScan.Bind(wxEVT_TIMER, [&](wxTimerEvent&) {
        if (!std::filesystem::exists(folder.path / "scan")) return;
        if (!std::exchange(isScanning, true)) {
            listed->attach(scans.back());
            scans.pop_back();
        } else if (!controller->deviceModel().isBusy()) {
            isScanning = false;
            std::filesystem::remove(folder.path / "scan");
        }
    });
    nextScan.Start(10);
    EXPECT_EQ(client(R"(
def scan():
    open("scan", "w").close()
    while os.path.exists("scan"): time.sleep(0.01)
varneth.put("SelectedDevice", dbus.ObjectPath(display.proxy.object_path))
scan()
Object(Object(varneth.get("SelectedDevice"), "IVarnDevice").EraseLog({}), "IVarnJob").Wait()
scan()
print(varneth.get("SelectedDevice"))
)"),
              "/\n");
    // The log of the display that went away is untouched, so the erase went to its successor.
    EXPECT_EQ(other.state().logEntries, 3);
    EXPECT_EQ(again.state().logEntries, 0);
}

/// If the wrong display were erased, another car's log would be lost.
TEST_F(AutomatedDisplays, OnlyTheOneThatIsMeantLosesItsLog) {
    // Both logs start with three entries, so the counts afterwards tell which display was erased.
    for (SimulatedDisplay* each : {&*display, &other})
        each->change([](auto& state) { state.logEntries = 3; });
    EXPECT_EQ(client(R"(
job = Object(display.EraseLog({}), "IVarnJob")
job.Wait()
print(job.get("Completed"), job.get("Failed"), job.get("Progress"), job.get("Error"))
print(job.get("AllMessages").split("\n")[:2])
)"),
              "1 0 1.0 \n['Info: Starting task: Erase log', 'Info: Opening display driver']\n");
    EXPECT_EQ(display->state().logEntries, 3);
    EXPECT_EQ(other.state().logEntries, 0);
}

TEST_F(AutomatedDisplays, TellWhyATaskFailed) {
    // The display refuses the erase command, so the job starts and then fails. Such a job counts
    // as completed and as failed, and `Wait` raises its error. The empty file name is different:
    // the call itself fails and there is no job, yet `LastErrorString` changes as well.
    other.change([](auto& state) {
        state.logEntries = 3;
        state.faults.refuses = Opcode::EraseLog;
    });
    EXPECT_EQ(client(R"(
job = Object(display.EraseLog({}), "IVarnJob")
print(failure(job.Wait) == "QuorVarneth.Error.Failed: " + varneth.get("LastErrorString"))
print(job.get("Completed"), job.get("Failed"), varneth.get("LastErrorString") == job.get("Error"))
print(failure(display.UploadSetupUnattended, "", {}))
print(varneth.get("LastErrorString"))
)"),
              R"(True
1 1 True
QuorVarneth.Error.InvalidArgument: Unattended upload requires a saved native setup filename.
Unattended upload requires a saved native setup filename.
)");
}

TEST_F(AutomatedDisplays, FailWhereAUserWouldBeAsked) {
    // The setup is for a JW35 and the display is a JW6, which leads to the question about the
    // type.
    const auto setup = Setup::createNew(DISPLAY_JW35);
    // The scripts take the first name in the folder, so the setup must be the only file there.
    setup->saveAs(withFileExtension(*setup, quor::fromSystemPath(folder.path / "setup")));
    user.answers["type"] = UserTaskResult::Cancel;
    // Checks that messages are suppressed at the moment of the question, and leaves a text that
    // must come back as the job's error.
    user.doesFirst = [] {
        EXPECT_TRUE(quor::MessageSuppression::isActive());
        quor::MessageSuppression::setLastMessage("Another type?");
    };
    EXPECT_EQ(client(R"(
job = Object(display.UploadSetup(os.path.abspath(os.listdir()[0]), {"checkFirmwareUpdate": False}), "IVarnJob")
while not job.get("Completed"): time.sleep(0.01)
print(job.get("Failed"), job.get("Error"), varneth.get("LastErrorString"))
print(failure(job.Wait), varneth.get("LastErrorString"))
)"),
              "1 Another type? Another type?\nQuorVarneth.Error.Failed: Another type? Another type?\n");
    // Cancelling must leave the display as it was.
    EXPECT_TRUE(other.state().changes.empty());
}

TEST_F(AutomatedDisplays, GetNoFirmwareOfOtherModels) {
    // The file name says MVK4, and the call is refused at once, without a job to wait for.
    EXPECT_EQ(
        client(R"(
open("MVK4_02V15.bin", "w").write("x" * 2000)
print(failure(display.UploadFirmware, os.path.abspath("MVK4_02V15.bin"), {}))
)"),
        "QuorVarneth.Error.Failed: \"MVK4_02V15.bin\" is named as firmware of the MVK4, and the display "
        "is a JW6.\n");
}

/// Who uploads to thirty cars reads only the script's output.
TEST_F(AutomatedDisplays, TellTheErrorsOfAFileThatTheyGet) {
    const auto setup = Setup::createNew(DISPLAY_JW6);
    // A new logic channel has no valid inputs, so the setup check warns about it. The script keeps
    // only the lines that name the channel.
    setup->part<UnifiedChannelModel>().createChannel(ChannelKind::Logic, "Wet");
    setup->saveAs(withFileExtension(*setup, quor::fromSystemPath(folder.path / "setup")));
    EXPECT_EQ(client(R"(
job = Object(display.UploadSetupUnattended(os.path.abspath(os.listdir()[0]), {}), "IVarnJob")
job.Wait()
print([line for line in job.get("AllMessages").split("\n") if "Wet" in line])
)"),
              "['Warning: Setup Check: Logic Channel \"Wet\" has invalid inputs.']\n");
}

/// An interrupted upload would leave half a setup on the display, so the program ends only after it.
TEST_F(AutomatedDisplays, GetAWholeSetupFromAClientThatIsKilled) {
    // Replaces the fixture's server by one that counts as started by the bus, since the program
    // should end by itself here once its client is gone.
    server.emplace(*shell, AutomationServer::Start::Bus);
    const auto setup = Setup::createNew(DISPLAY_JW6);
    setup->saveAs(withFileExtension(*setup, quor::fromSystemPath(folder.path / "setup")));
    // The display answers that it is busy until the faults are cleared below, which holds the
    // upload open while the client dies. The script flushes its output because a killed process
    // loses what is still buffered.
    other.change([](auto& state) { state.faults.busyAnswers = INT_MAX; });
    EXPECT_EQ(client(R"(
job = Object(display.UploadSetupUnattended(os.path.abspath(os.listdir()[0]), {}), "IVarnJob")
while "setup" not in job.get("AllMessages"): time.sleep(0.01)
print(job.get("Completed"), flush=True)
os.kill(os.getpid(), 9)
)"),
              "0\nKilled\n");
    // The client is dead, but its upload must go on.
    EXPECT_TRUE(controller->hasRunningTasks());
    other.change([](auto& state) { state.faults = {}; });
    // The window closes without help from the test. It may do so only after the upload, so the
    // display must have a setup by then.
    EXPECT_TRUE(runUntil([&] { return !window; }));
    EXPECT_FALSE(other.file(Opcode::SetupImage).empty());
}
