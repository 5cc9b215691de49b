/*
 * Lets clients run the simulator of the open setup, set its channels, connect CAN ports, choose
 * its files and embed a model package. Functions that work on the simulator page get it in one of
 * two ways: `requireSimulatorTab` throws if there is none, while `findSimulatorTab` returns null
 * and leaves the decision to the caller. Refusals reach the client as AutomationErrors with a
 * translated text or the text of the original exception. The table at the end ties the functions
 * to the names that clients use.
 */
#include "app/automation/automation_simulator.h"

#include "app/automation/automation_can_ports.h"
#include "app/shell/configure_tab.h"
#include "app/shell/shell.h"
#include "can/ports/can_ports_manager.h"
#include "framework/base/log.h"
#include "framework/base/translate.h"
#include "framework/services/message_suppression.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "sim/channels/sim_channels_panel.h"
#include "sim/host/simulator.h"
#include "sim/packages/firmware_image.h"
#include "sim/packages/package.h"
#include "sim/tab/simulator_tab.h"

using quor::String;
using quor::translate;
using quor::Variant;

namespace {

using Kind = AutomationError::Kind;

/// Runs a function, and turns a quor::Exception or a lack of memory into an AutomationError.
template <class Function>
void runRefusable(const char* outOfMemory, const Function& function) {
    // Exceptions of other types pass through unchanged; `embedModel` relies on this to add its own
    // text to them.
    try {
        function();
    } catch (const quor::Exception& error) {
        throw AutomationError(Kind::Failed, error.message());
    } catch (const std::bad_alloc&) {
        throw AutomationError(Kind::NoMemory, translate(outOfMemory));
    }
}

/// Returns null if no setup is open, or if the open one has no simulator page.
SimulatorTab* findSimulatorTab(const Shell& shell) {
    constexpr const char* key = "simulator";
    const bool isThere = CurrentSetup::instance().get() && shell.pages.isOffered(key);
    // The cast also gives null if the page is of another type, so callers have a single case to
    // check.
    return isThere ? dynamic_cast<SimulatorTab*>(shell.pages.ensurePage(key)) : nullptr;
}

// The caller picks the kind of error: access to the running state reports NoObject, configuring
// reports Failed.
SimulatorTab& requireSimulatorTab(const Shell& shell, Kind otherwise) {
    if (SimulatorTab* const tab = findSimulatorTab(shell)) return *tab;
    throw AutomationError(otherwise,
                          translate("No simulator view is available. Open a display setup first."));
}

bool supportsDescriptor(int32_t version) {
    // A negative version wraps around in the conversion: -1 is looked up as 4294967295.
    return JwModelPackageLocal::isSupportedDescriptorVersion(uint32_t(version));
}

uint32_t simulatorProcess(const Shell& shell) {
    const SimulatorTab* const tab = findSimulatorTab(shell);
    // Unlike the running state, the process ID doesn't need a page: without a page or a simulator
    // the client reads 0 instead of getting an error.
    return tab && tab->simulator() ? uint32_t(tab->simulator()->processId()) : 0;
}

int32_t isSimulatorRunning(const Shell& shell) {
    const Simulator* const simulator = requireSimulatorTab(shell, Kind::NoObject).simulator();
    // A page without a simulator counts as not running and gives 0; only a missing page is an
    // error.
    return simulator && simulator->hostRunning();
}

/// Starts or stops the simulator. After a start, the client waits until the simulator runs.
void setSimulatorRunning(const Shell& shell, int32_t runs, const AutomationAnswer& answer) {
    SimulatorTab& tab = requireSimulatorTab(shell, Kind::NoObject);
    // Zero stops the simulator, and any other number starts it. As this setter takes an
    // AutomationAnswer, `serve` sends no results for it, so each path has to answer or throw.
    if (!runs) {
        tab.stopSimulator();
        return answer.succeed();
    }
    runRefusable("There is not enough memory to start the simulator.", [&] {
        // Copies `answer`, since the callback may run after this function has returned.
        tab.startUnlessLinked([answer](const String& failure) {
            if (failure.empty()) return answer.succeed();
            // A failure reported here is not thrown and so bypasses the handler in `serve`, which
            // would otherwise record the last message.
            quor::MessageSuppression::setLastMessage(failure);
            answer.fail(AutomationError(Kind::Failed, failure));
        });
    });
}

void setSimulationChannel(const Shell& shell, const String& channel, const Variant& value) {
    SimulatorTab* const tab = findSimulatorTab(shell);
    // Without a simulator page the value is dropped and the call succeeds. The error is for a page
    // that refuses the channel.
    if (tab && !tab->channelsPanel().setChannelValue(channel, value.toDouble()))
        throw AutomationError(Kind::InvalidArgument,
                              translate("The simulator can't set the channel '%0'.").arg(channel));
}

void bindSimulatorPort(int32_t index, const String& port, const AutomationOptions& options) {
    // Must come before the conversion to uint8_t below, which would turn 256 into port 0 and -1
    // into port 255.
    if (index < 0 || index > UINT8_MAX)
        throw AutomationError(Kind::InvalidArgument, translate("There is no CAN port %0.").arg(index));
    const CanPortForwarding forwarding{.tx = readBoolOption(options, "enable_tx", true),
                                       .rx = readBoolOption(options, "enable_rx", true)};
    runRefusable("There is not enough memory to open the port.",
                 [&] { bindCanPortInterface(uint8_t(index), port, forwarding); });
}

void readPath(const AutomationOptions& options, const char* name, String& path) {
    const Variant value = readVariantOption(options, name);
    // Leaves `path` as it is, so a client can change one file and keep the others.
    if (value.isEmpty() || value.isNull()) return;
    if (!value.isText())
        throw AutomationError(Kind::InvalidArgument, translate("Simulator file paths must be strings."));
    path = value.toString();
}

void configureSimulator(const Shell& shell, const AutomationOptions& options) {
    SimulatorTab& tab = requireSimulatorTab(shell, Kind::Failed);
    // Works on a copy that reaches the page in the last step. If a path or the delay is refused,
    // the page keeps its previous options.
    SimulatorOptions launch = tab.options();
    readPath(options, "model_dll", launch.modelDll);
    readPath(options, "model_image", launch.modelImage);
    readPath(options, "firmware_dll", launch.firmwareDll);
    runRefusable("Not enough memory to configure the simulator.", [&] {
        // Read as text, so that a number and a string go through the same parser. An exception
        // that the parser throws is converted by `runRefusable`.
        const Variant delay = readVariantOption(options, "startup_delay_ms");
        if (!delay.isEmpty() && !delay.isNull()) launch.startupDelay = parseStartupDelay(delay.toString());
        tab.setOptions(launch);
    });
}

void embedModel(const String& path) {
    // Functions that take C strings would end the path at a null character and could open a
    // different file from the one named.
    if (path.empty() || path.view().find(L'\0') != std::wstring_view::npos)
        throw AutomationError(
            Kind::InvalidArgument,
            translate("The JWX Model filename is empty or contains a null character. Specify "
                      "the full path to a readable .jwxmodel package."));
    // Holding the pointer keeps the setup alive until the package is installed, even if another
    // setup becomes current meanwhile.
    const std::shared_ptr<Setup> setup = CurrentSetup::instance().get();
    if (!setup)
        throw AutomationError(Kind::Failed, translate("No display setup is open. Call OpenSetup with an "
                                                      "editable JW6 setup before calling EmbedJwxModel."));
    try {
        // The package is loaded completely before `install` touches the setup, so a file that
        // can't be loaded leaves the setup unchanged.
        runRefusable(
            "There is not enough memory to embed the JWX Model. Close other applications and try again.",
            [&] { JwModelPackageLocal::loadPackage(path).install(*setup); });
    } catch (const AutomationError&) {
        // This error already has its kind and text from `runRefusable`; the next handler must not
        // wrap it as Unexpected.
        throw;
    } catch (const std::exception& error) {
        throw AutomationError(Kind::Unexpected,
                              translate("Cannot embed JWX Model file '%0': %1. Check that the file and its "
                                        "drive are accessible, then try again.")
                                  .arg(path)
                                  .arg(error.what()));
    }
}

} // namespace

std::vector<AutomationMember> simulatorMembers() {
    using Member = AutomationMember;
    // Scripts call these names exactly as spelled, so changing one breaks its callers.
    // `ListCANPorts` declares its result separately because the object is sent later, not returned
    // by the function.
    return {
        Member::method("SetSimulationChannel", {"channel", "value"}, setSimulationChannel,
                       "Set a simulator channel value."),
        Member::method("ListCANPorts", {}, listAutomationCanPorts,
                       "Obtains an interface for listing CAN adaptors connected to the PC.")
            .answeringObject(),
        Member::method("BindSimuatorCANPort", {"index", "port_identifier", "options"}, bindSimulatorPort,
                       "Connect a physical CAN port to the simulator."),
        Member::property("SimulatorRunning", isSimulatorRunning, setSimulatorRunning,
                         "Control the simulator running state"),
        Member::method(
            "EmbedJwxModel", {"path"}, embedModel,
            "Embed a JWX Model package into the current editable supported setup without saving it."),
        Member::method("ConfigureSimulator", {"options"}, configureSimulator,
                       "Configure local simulator model files and debugger startup delay."),
        Member::property("SimulatorProcessId", simulatorProcess,
                         "Simulator process ID for native debugger attachment, or zero."),
        Member::method("SupportsJwxModelImageDescriptor", {"descriptorVersion"}, supportsDescriptor,
                       "Query JWX Model image descriptor support without loading or changing anything.")
            .keepingLastMessage(),
    };
}
