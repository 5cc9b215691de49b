#include "app/automation/automated_window.h"
#include "app/shell/configure_tab.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "setup/model/installed_model.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "setup/store/ids.h"
#include "sim/packages/test_package.h"
#include "sim/sim_setup.h"
#include "sim/tab/simulator_tab.h"
#include "support/edit_checks.h"

using quor::String;

namespace {

class AutomatedSimulator : public AutomatedWindow {
  protected:
    // Clears the setup even if a test has stopped early. The destructor of the base class runs
    // later, so the window still exists at this point.
    ~AutomatedSimulator() override { CurrentSetup::instance().set(nullptr); }

    static void open(uint16_t displayType) { CurrentSetup::instance().set(Setup::createNew(displayType)); }
    // Reads the options from the page itself, which shows what the server has really stored. The
    // reference is valid only as long as the page is.
    const SimulatorOptions& options() const {
        return dynamic_cast<SimulatorTab*>(shell->pages.ensurePage("simulator"))->options();
    }
};

} // namespace

TEST_F(AutomatedSimulator, NeedsASetup) {
    // Without a setup there is no process, so its id is 0. Of the descriptors asked for, 4 is
    // supported, while 0 and 5 are not. An empty file name is reported as such although no setup
    // is open, so the name is checked before the setup.
    EXPECT_EQ(client(R"(
print(varneth.get("SimulatorProcessId"), varneth.SupportsJwxModelImageDescriptor(4),
      varneth.SupportsJwxModelImageDescriptor(0), varneth.SupportsJwxModelImageDescriptor(5))
print(failure(varneth.put, "SimulatorRunning", 1))
print(failure(varneth.ConfigureSimulator, {}))
print(failure(varneth.EmbedJwxModel, "/model.jwxmodel"))
print(failure(varneth.EmbedJwxModel, ""))
)"),
              R"(0 1 0 0
QuorVarneth.Error.NoObject: No simulator view is available. Open a display setup first.
QuorVarneth.Error.Failed: No simulator view is available. Open a display setup first.
QuorVarneth.Error.Failed: No display setup is open. Call OpenSetup with an editable JW6 setup before calling EmbedJwxModel.
QuorVarneth.Error.InvalidArgument: The JWX Model filename is empty or contains a null character. Specify the full path to a readable .jwxmodel package.
)");
}

TEST_F(AutomatedSimulator, TakesOptionsOnlyIfAllAreRight) {
    open(DISPLAY_JW6);
    // Each wrong option comes together with a valid firmware_dll, which must not be stored either.
    // The delay has to fit into 32 bits: 4294967296 is one more than the largest value. It may be
    // a number or a text, and paths must be absolute.
    EXPECT_EQ(client(R"(
model = os.getcwd() + "/model.so"
open(model, "w").close()
print(failure(varneth.ConfigureSimulator, {"model_dll": model, "startup_delay_ms": 5000}))
for wrong in {"model_dll": 5}, {"startup_delay_ms": "-1"}, {"startup_delay_ms": "4294967296"}, {"model_dll": "x"}:
    print(failure(varneth.ConfigureSimulator, {"firmware_dll": model, **wrong}))
)"),
              R"(no failure
QuorVarneth.Error.InvalidArgument: Simulator file paths must be strings.
QuorVarneth.Error.Failed: Startup delay must be an integer from 0 to 4294967295 milliseconds.
QuorVarneth.Error.Failed: Startup delay must be an integer from 0 to 4294967295 milliseconds.
QuorVarneth.Error.Failed: Specify an existing file using its absolute path: x
)");
    EXPECT_EQ(options().startupDelay, 5000u);
    EXPECT_EQ(options().modelDll, quor::fromSystemPath(folder.path / "model.so"));
    // Still empty after four refused calls, so the options are checked completely before the first
    // one is taken.
    EXPECT_EQ(options().firmwareDll, "");
    // An empty path is accepted without a search for the file, and it removes the model.
    EXPECT_EQ(client("varneth.ConfigureSimulator({\"model_dll\": \"\"})"), "");
    EXPECT_EQ(options().modelDll, "");
}

TEST_F(AutomatedSimulator, BindsThePortsThatTheListNames) {
    // NameAt counts from 0, so Count itself is one too far and must fail. The flag set to 2 reads
    // back as 1. A port may be given by its identifier, its name or an empty text. Channels also
    // count from 0, while messages count from 1: channel 1 is called CAN2.
    EXPECT_EQ(client(R"(
ports = Object(varneth.ListCANPorts(), "IVarnCANPorts")
last = ports.get("Count") - 1
print(ports.NameAt(last), ports.get("IncludePCAN_ISA"), ports.get("IncludeKvaserVirtual"))
ports.put("IncludeKvaserVirtual", 2)
ports.Refresh()
print(ports.get("IncludeKvaserVirtual"), failure(ports.NameAt, ports.get("Count")).split(":")[0])
for port in ports.IdentifierAt(last), ports.NameAt(last), "":
    print(failure(varneth.BindSimuatorCANPort, 0, port, {"enable_tx": False}))
print(failure(varneth.BindSimuatorCANPort, 256, "", {}))
print(failure(varneth.BindSimuatorCANPort, 1, "none", {}))
)"),
              R"(CAN over UDP 0 0
1 QuorVarneth.Error.InvalidArgument
no failure
no failure
no failure
QuorVarneth.Error.InvalidArgument: There is no CAN port 256.
QuorVarneth.Error.Failed: CAN2 interface 'none' was not found. Connect the interface and check its name or identifier in CAN Ports.
)");
}

TEST_F(AutomatedSimulator, RunsUntilAClientStopsIt) {
    const std::string host = folder.path;
    quor::writeFileBytes(
        quor::getAppDataFolder(quor::ProgramFolder::UserData) + "/simulator.override.xml",
        "<simulator><host>" STAND_IN_HOST "</host><firmware>" + host + "</firmware></simulator>");
    quor::writeFileBytes(host + "/QUOR_DISPLAY.99x00.so", "configure(layout={'buttons': []})");
    SimSetup made;
    made.showOnPage(made.addSignal("Oil").channelItem());
    CurrentSetup::instance().set(made.setup);
    // The process id is compared to show that a second start leaves the running process alone.
    // Options are refused meanwhile. The value 66 is 42 in hexadecimal, 4 * 16 + 2, as at the end
    // of the awaited message. The host writes it some time after the call, so the script has to
    // poll the file. Stopping is complete when the call returns, as the state is read right after
    // it.
    EXPECT_EQ(client(R"(
def state(): return varneth.get("SimulatorRunning"), varneth.get("SimulatorProcessId") != 0
print(*state())
varneth.put("SimulatorRunning", 1)
process = varneth.get("SimulatorProcessId")
varneth.put("SimulatorRunning", 1)
print(*state(), varneth.get("SimulatorProcessId") == process)
print(failure(varneth.ConfigureSimulator, {}))
varneth.SetSimulationChannel("Oil", 66.0)
print(failure(varneth.SetSimulationChannel, "No such channel", 1))
def got(message): return os.path.exists("messages.txt") and message in open("messages.txt").read()
while not got("can 0 101 42"): time.sleep(0.05)
varneth.put("SimulatorRunning", 0)
print(*state())
)"),
              R"(0 False
1 True True
QuorVarneth.Error.Failed: Stop the simulator before changing its launch options.
QuorVarneth.Error.InvalidArgument: The simulator can't set the channel 'No such channel'.
0 False
)");
}

TEST_F(AutomatedSimulator, GetsAModelInOneUndoStep) {
    open(DISPLAY_JW6);
    // Holds on to the setup, so the checks below look at the very object that was open when the
    // client called.
    const std::shared_ptr<::Setup> setup = CurrentSetup::instance().get();
    TestPackage{.tx = "BO_ 1 In: 8 Dash\n SG_ grip : 0|16@1+ (2,0) [0|0] \"\" Model\n"}.write(
        folder.path / "good.jwxmodel");
    // The target differs from the JW6 setup that is open, so this package has to be refused.
    TestPackage{.fields = {{"target", "\"JW24\""}}}.write(folder.path / "bad.jwxmodel");
    // Keeps only the part before the first colon, the name of the error, so the test doesn't
    // depend on the wording of the message.
    const std::string embed =
        "print(failure(varneth.EmbedJwxModel, os.getcwd() + \"/NAME.jwxmodel\").split(\":\")[0])";
    const auto run = [&](const std::string& name) {
        // Works on a copy, so that NAME is still there for the next call.
        return client(std::string(embed).replace(embed.find("NAME"), 4, name));
    };
    EXPECT_EQ(run("bad"), "QuorVarneth.Error.Failed\n");
    // A refused package must leave no trace in the setup.
    EXPECT_FALSE(installedModelItem(*setup));
    // Embedding changes several things in the setup, but the user must be able to take it back
    // with one undo.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { EXPECT_EQ(run("good"), "no failure\n"); }));
    EXPECT_TRUE(hasEmbeddedModelFirmware(*setup));
}
