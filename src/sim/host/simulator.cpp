/*
 * Runs a simulator host as a child process and exchanges messages with it over a local socket.
 * start listens, then launches the host, whose messages arrive in handleMessage. Its configuration
 * triggers the transfer of the setup, after which startSimulation sends the first states and the
 * timer begins to feed values. Errors and the end of the process lead to stop, which may run more
 * than once. The flags isHostRunning, isLinkActive and isSimulationRunning tell callbacks how far
 * the run has come.
 */
#include "sim/host/simulator.h"

#include <wx/utils.h>

#include "can/ports/can_ports_manager.h"
#include "can/receive/can_port_setup.h"
#include "exchange/export/device_image.h"
#include "framework/base/log.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/paths.h"
#include "framework/base/text_encoding.h"
#include "framework/base/translate.h"
#include "framework/base/uuid.h"
#include "framework/serial/json/json_value.h"
#include "framework/services/files.h"
#include "framework/services/framed_messages.h"
#include "framework/services/temporary_files.h"
#include "framework/services/ui_io_context.h"
#include "setup/channels/channel_values.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "sim/host/host_messages.h"

using quor::String;
using quor::translate;
using quor::logging::Level;
using quor::logging::Log;

namespace {

constexpr int tickMilliseconds = 100;
constexpr size_t uploadBlockSize = 32768;

/// Returns a path without the blanks and quotes around it, which a user may have written.
String pathArgument(const String& written) {
    const String path = String::fromTrimmed(written);
    // Only a quoted path is split. One without quotes may contain blanks and is kept whole.
    return path.view().starts_with(L'"') ? quor::splitCommandLine(path).front() : path;
}

quor::StringList hostArguments(const String& host, const String& linkName, const String& firmware,
                               uint32_t startupDelay) {
    // The process number in the path keeps programs that run at the same time apart.
    const String root =
        quor::appendPath(quor::temporaryFolder(), "jwsim/" + quor::toString(wxGetProcessId()));
    quor::createDirectories(root);
    quor::StringList arguments{pathArgument(host), linkName, pathArgument(firmware)};
    if (startupDelay != 0) arguments.push_back("--startup-delay=" + quor::toString(startupDelay));
    arguments.push_back("--fsroot=" + root);
    return arguments;
}

/// Shortens a text to its last lines, which tell why the host has ended.
template <class Text>
void keepLastWords(Text& text) {
    constexpr size_t most = 500; // as much as the screen shows
    if (text.length() <= most) return;
    const size_t end = text.length() - most, line = text.find('\n', end);
    // Cuts after a line break if possible. With 700 characters, the search starts at 200; a break
    // at 230 leaves the 469 characters from 231 on. If there is no break, or only one at the very
    // end, exactly 500 characters stay, as cutting there would leave nothing.
    text.erase(0, line < text.length() - 1 ? line + 1 : end);
}

} // namespace

/// The connection to the host. Messages are dropped while no host is connected.
class Simulator::HostLink final : public HostInputs, private Message::Handler {
  public:
    // The first function tells io which descriptor to watch. As its result depends on the
    // acceptor, the connection and pending writes, the methods here call wake after they change
    // one of these.
    explicit HostLink(Simulator& owner)
        : owner(owner),
          io([this] { return watched(); }, [&owner](const auto& error) { owner.fail(error); }) {}

    void listen(const std::string& name) {
        acceptor.emplace(io.get(), name).accept(std::bind_front(&HostLink::onHostAccepted, this));
        io.wake();
    }

    void close() {
        // Goodbye is sent at most once, and hasSaidGoodbye is set only if the link is open. The
        // poll gives the message a chance to go out before the connection is destroyed.
        if (isOpen() && !std::exchange(hasSaidGoodbye, true)) {
            send(beginHostMessage(HostMessage::Goodbye));
            poll();
        }
        io.wake();
        connection.reset();
        acceptor.reset();
    }

    /// Closes the connection after the host's `Goodbye`.
    void hangUp() { connection->close(); }

    bool isOpen() const { return connection && connection->isOpen(); }
    bool isIdle() const { return isOpen() && !connection->isWriting(); }
    void poll() { io.poll(); }

    void send(Message::RecordWriter message, std::function<void()> onWritten = {}) {
        // onWritten isn't called for a dropped message, so a chain of uploads ends here.
        if (!isOpen()) return;
        connection->send(std::move(message), std::move(onWritten));
        io.wake();
    }

    void sendCanFrame(uint8_t bus, const quor::CanFrame& frame) override {
        send(writeCanMessage(bus, frame));
    }

    void sendSerialData(uint8_t port, std::string_view bytes) override {
        while (!bytes.empty()) {
            // The length field has 16 bits, so 100000 bytes go out as pieces of 65535 and 34465.
            const std::string_view piece = bytes.substr(0, UINT16_MAX);
            send(beginHostMessage(HostMessage::SerialData)
                     .write(port)
                     .write(uint16_t(piece.size()))
                     .writeBytes(piece));
            bytes.remove_prefix(piece.size());
        }
    }

    void sendAnalogue(uint16_t number, uint64_t raw) override {
        // Numbers from 0 to 498 have a code. Others are dropped, as their codes would lie outside
        // the range for analogue inputs.
        if (number < InputEventCode::analogueCount) sendEvent(InputEventCode::firstAnalogue + number, raw, 0);
    }

    void sendEvent(uint32_t code, uint64_t a, uint64_t b) {
        send(beginHostMessage(HostMessage::InputEvent).write(code).write(a).write(b));
    }

  private:
    quor::UiIoContext::Watch watched() {
        // Once a host is connected, its socket is watched instead of the acceptor.
        if (connection) return {connection->descriptor(), connection->isWriting()};
        return {acceptor ? acceptor->descriptor() : -1};
    }

    void onHostAccepted(const boost::system::error_code& error, Message::Connection::Socket socket) {
        if (error) throw std::runtime_error("Pipe accept failure: " + error.message());
        // A link serves a single host. A second connection would replace the one in use.
        if (connection) throw std::logic_error("Host IO already created");
        connection.emplace(std::move(socket), static_cast<Message::Handler&>(*this));
    }

    void handleMessage(Message::Record& record) override { owner.handleMessage(record); }

    Simulator& owner;
    quor::UiIoContext io;
    std::optional<Message::PipeAcceptor> acceptor;
    std::optional<Message::Connection> connection;
    bool hasSaidGoodbye = false;
};

// ---- The run

Simulator::Simulator(std::shared_ptr<Setup> simulated, CanPortsManager& ports)
    : setup(std::move(simulated)),
      ports(ports),
      layout(setup->getDisplayType()),
      feed(*setup, ports),
      link(std::make_unique<HostLink>(*this)) {
    timer.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { tick(); });
    process.outputReady.connect(this, &Simulator::takeOutput);
    process.setMergeErrorOutput(); // the error output names a missing library
    // The process may also end within `stop`, whose caller expects no signals. So the end is handled later.
    process.finished.connect(this, [this](int exitCode, quor::ProcessStatus status) {
        // The simulator may be destroyed before the posted call runs, so the call holds a guarded
        // pointer instead of `this`.
        quor::MessageDelegateServer::instance().post([self = quor::GuardedPtr(this), exitCode, status] {
            if (self) self->onHostStatus(exitCode, status);
        });
    });
}

Simulator::~Simulator() {
    // stop polls the link once more, which may end in fail. Its signal mustn't reach receivers
    // while the object is being destroyed.
    const quor::SignalBlocker silent(stateChanged);
    stop();
}

void Simulator::start(const String& hostExe, const String& firmwareDll, const SimulatorOptions& options) {
    bindCanPorts();
    isHostRunning = true;
    stateChanged.emit();

    const std::string linkName = quor::Uuid::create().toStdString();
    // The socket must exist before the process starts, as the host connects to it by name.
    // isLinkActive must be set by then too, because configure ignores messages without it.
    link->listen(linkName);
    isLinkActive = true;
    stateChanged.emit();

    options.applyEnvironment(process, &setup->getDisplayType());
    process.start(hostArguments(hostExe, linkName, firmwareDll, options.startupDelay));
}

void Simulator::bindCanPorts() {
    const DisplayTypeInfo& display = setup->getDisplayType();
    // Ports that are virtual or have no bus in the setup keep the default timing.
    std::vector<quor::CanBitTiming> timings(display.nCAN);
    std::vector<DisplayPortKind> kinds(display.nCAN, DisplayPortKind::Physical);
    for (uint32_t index = 0; index < display.nCAN; ++index) {
        if (display.hasCanPortName(index)) {
            kinds[index] = DisplayPortKind::Virtual;
        } else if (const CanPortSetup bus{*setup, index}) {
            timings[index].nominalBitRate = bus.bitRate();
            timings[index].dataBitRate = bus.fdDataBitRate();
        }
    }
    ports.applyProtectedBuses(setup.get());
    ports.simulationStarted(timings, kinds);
    areCanPortsBound = true;
}

void Simulator::stop() {
    // The flags are cleared first, as closing the link may still deliver messages. configure, tick
    // and the upload then see that the run is over.
    isHostRunning = isLinkActive = false;
    try {
        // Matches simulationStarted exactly once, even if stop is called again from fail or the
        // destructor.
        if (std::exchange(areCanPortsBound, false)) ports.simulationStopped();
        timer.Stop();
        link->close();
        frameArea.reset();
        if (process.status() != quor::ProcessStatus::Running) return;
        process.requestClose();
        process.pollExit();
    } catch (const std::exception& error) {
        Log::writeError("Simulator finalization exception: ", error.what());
    }
}

void Simulator::fail(const std::exception& error) {
    const String text = translate("Simulator service exception: %0").arg(error.what());
    Log::writeError(text);
    alerts += text + "\n";
    // Stops before the signal, so that receivers see the final state.
    stop();
    stateChanged.emit();
}

void Simulator::takeOutput() {
    output += process.readOutput();
    keepLastWords(output);
}

void Simulator::onHostStatus(int exitCode, quor::ProcessStatus status) {
    // Cleared before the poll, so that a late configuration can't start the simulation.
    isHostRunning = isLinkActive = false;
    link->poll(); // receives the last alerts, which tell why the host has ended
    stateChanged.emit();
    alerts += describeHostExit(exitCode, status);
    takeOutput();
    if (!output.empty()) alerts += String(output) + "\n";
    Log::write(Level::Warning, "DurIvov finished with errors:", alerts);
    // Closes the link only now, as the poll above still needed it. hostExited follows last, when
    // the alerts are complete.
    stop();
    hostExited.emit();
}

// A normal end with code 0 gives an empty text. Codes from -100 to 100 are shown as decimal
// numbers, others as eight hexadecimal digits: 256 becomes 0x00000100.
String describeHostExit(int exitCode, quor::ProcessStatus status) {
    String text;
    String exitLine = translate("Simulator host exited with code %0\n");
    if (status == quor::ProcessStatus::StartFailed) {
        text = translate("Simulator host failed to start\n");
    } else if (status != quor::ProcessStatus::Ended) {
        text = translate("Simulator host exited unexpectedly\n");
        exitLine = translate("Error code %0");
    }
    if (exitCode == 0) return text;
    const bool isSmall = exitCode >= -100 && exitCode <= 100;
    const String code =
        isSmall ? quor::toString(exitCode) : "0x" + quor::formatInteger(unsigned(exitCode), 8, 16, '0');
    return text + exitLine.arg(code).text();
}

// ---- Messages from the host

void Simulator::handleMessage(Message::Record& record) {
    // Messages that have no effect still have their fields read, so one whose body is too short is
    // an error here as well. Every known number returns from its case; what gets past the switch
    // is unknown.
    switch (HostMessage(record.id())) {
        case HostMessage::Goodbye:
            return link->hangUp();
        case HostMessage::Alert:
            return showAlert(record);
        case HostMessage::SharedMemory:
            return openSharedMemory(record.readString());
        case HostMessage::Configuration:
            return configure(record.readString());
        case HostMessage::CanFrame:
        case HostMessage::CanFdFrame: {
            const auto [bus, frame] = readCanMessage(record);
            return feed.can.fromHost(bus, frame);
        }
        case HostMessage::SerialData: {
            const auto port = record.read<uint8_t>();
            // The inner read takes the length, the outer one that many bytes. The port has its own
            // statement because the order in which the arguments of a call are evaluated isn't
            // fixed.
            return feed.fromSerialPort(port, record.read(record.read<uint16_t>()));
        }
        case HostMessage::FileData:
            record.read(sizeof(uint16_t) + sizeof(uint64_t));
            record.read(record.read<uint16_t>());
            return Log::write(Level::Warning, "Simulator: Unexpected FileData from client");
        case HostMessage::BackgroundColour:
        case HostMessage::Reserved32:
            record.read<uint32_t>();
            return;
        case HostMessage::InputEvent:
            record.read(sizeof(uint32_t) + 2 * sizeof(uint64_t));
            return;
        case HostMessage::Reserved16:
            record.read<uint16_t>();
            return;
        case HostMessage::Start:
            return;
    }
    throw std::runtime_error("Unknown message ID");
}

void Simulator::showAlert(Message::Record& record) {
    const auto code = record.read<uint32_t>();
    const String text = quor::fromAnsi(record.readString());
    constexpr int mostLogged = 100; // more would push later entries out of the log
    // Later alerts are still added to the text below, which keeps just its end.
    if (++alertCount <= mostLogged) Log::write(Level::Warning, "Received Alert:", code, text);
    alerts += translate("Simulator host sent alert code %0:\n%1\n").arg(code).arg(text).text();
    keepLastWords(alerts);
}

void Simulator::openSharedMemory(const std::string& name) {
    // The host may name its memory once in a run; stop releases it.
    if (frameArea) throw std::runtime_error("Shared memory already intialized");
    frameArea = std::make_unique<SimulatorFrameArea>(name);
    if (isLinkActive) sharedMemoryOpened.emit();
}

void Simulator::configure(const std::string& json) {
    if (!isLinkActive) return;
    const quor::JsonObject configuration = quor::JsonValue::parse(json).object;
    // The layout comes first, as startSimulation sends the states of its buttons.
    layout.apply(configuration);
    layoutChanged.emit();
    if (setupFile.empty()) return startSimulation();
    const quor::JsonValue* const path = configuration.find("setup_path");
    // Without a usable "setup_path", the empty path makes uploadSetup send the file through the
    // link.
    uploadSetup(path && path->string() ? String(*path->string()) : String());
}

// ---- Messages to the host

void Simulator::uploadSetup(const String& hostPath) {
    if (hostPath.empty()) {
        // The callbacks of the blocks share the image, which keeps it alive until the last one has
        // been written.
        const auto image = std::make_shared<std::string>(quor::readFileBytes(setupFile));
        patchImageLength(*image);
        return uploadSetupBlock(image, 0);
    }
    quor::createDirectories(quor::parentPath(quor::absolutePath(hostPath)));
    if (!quor::copyFile(setupFile, hostPath, true))
        throw quor::Exception(translate("Cannot copy the setup to %0").arg(hostPath));
    // The copy is complete at this point, so Start can follow at once. The other way gets here
    // only after its last block.
    startSimulation();
}

// Sends one block, and the next when that one is written, so the whole image never waits in the
// connection. An image of 70000 bytes goes out as 32768, 32768 and 4464 bytes. An empty image
// gives one empty block, and then the simulation starts.
void Simulator::uploadSetupBlock(const std::shared_ptr<const std::string>& image, size_t offset) {
    const std::string_view block = std::string_view(*image).substr(offset, uploadBlockSize);
    auto message = beginHostMessage(HostMessage::FileData);
    message.write(uint16_t{0}).write(uint64_t{offset}).write(uint16_t(block.size())).writeBytes(block);
    link->send(std::move(message), [this, image, next = offset + block.size()] {
        // The run may have been stopped while the block was being written.
        if (!isLinkActive) return;
        if (next < image->size())
            uploadSetupBlock(image, next);
        else
            startSimulation();
    });
}

// The setup must be in place at the host before this is called. Colour and buttons go out ahead of
// Start, so the host knows them when it begins. The closing tick sends the first values and starts
// the timer.
void Simulator::startSimulation() {
    sendBackgroundColour();
    sendAllButtonStates();
    link->send(beginHostMessage(HostMessage::Start));
    // Set before the signal, so that receivers already see a running simulation and
    // setBackgroundColour sends at once.
    isSimulationRunning = true;
    stateChanged.emit();
    sendAllButtonStates();
    tick();
}

void Simulator::setBackgroundColour(quor::ColourRgba colour) {
    // Drops alpha, as the message has 0 in its top byte. Before the start the colour is only
    // stored, and startSimulation sends it.
    backgroundColour = colour.argb() & 0xFFFFFF;
    if (isSimulationRunning) sendBackgroundColour();
}

void Simulator::sendBackgroundColour() {
    link->send(beginHostMessage(HostMessage::BackgroundColour).write(backgroundColour));
}

void Simulator::setButton(size_t index, bool isPressed) {
    if (index >= layout.buttons.size()) return;
    layout.buttons[index].setPressed(isPressed);
    sendButtonState(index);
}

String Simulator::buttonName(size_t index) const {
    return index < layout.buttons.size() ? String(layout.buttons[index].name) : String();
}

// The index must be valid; setButton and sendAllButtonStates ensure this.
void Simulator::sendButtonState(size_t index) {
    const uint16_t input = layout.buttons[index].a2d;
    const uint16_t value = layout.buttons[index].value();
    if (SetupChannel* const channel = feed.analogues.find(input)) {
        // A button may be wired to an analogue input. Its channel gets the value too, so that the
        // next feed sends the same value for this input rather than an older one.
        setCurrentValue(*channel, int{value});
        buttonChannelChanged.emit();
    }
    link->sendEvent(InputEventCode::button, index, value);
    // A button whose a2d is 1005 also sends event 1005 with its value.
    if (input >= InputEventCode::firstAction && input <= InputEventCode::lastAction)
        link->sendEvent(input, value, 0);
}

void Simulator::sendAllButtonStates() {
    for (size_t index = 0; index < layout.buttons.size(); ++index) sendButtonState(index);
}

void Simulator::sendBeacon(bool isOn) {
    // Only the first beacon of the layout is used; without one, nothing is sent.
    if (!layout.beacons.empty()) link->sendEvent(layout.beacons.front().msgid, isOn, 0);
}

void Simulator::pulseBeacon() {
    sendBeacon(true);
    // Drops the end of an earlier pulse, which would cut the new one short. With pulses at 0 and
    // 60 ms, the beacon goes off at 160 ms and not at 100.
    if (beaconPulse) beaconPulse->fired.disconnect(this);
    beaconPulse = quor::TimerService::instance().singleShot(std::chrono::milliseconds(100));
    beaconPulse->fired.connect(this, [this] { sendBeacon(false); });
}

void Simulator::tick() {
    if (!isLinkActive) return;
    // The timer fires once and is set again by each tick, so it ends by itself when the link is
    // inactive. It is started before feedHost, as that may call stop; started afterwards, it would
    // run on after the stop.
    timer.StartOnce(tickMilliseconds);
    // service leaves this out; here, unchanged CAN values are due again as well.
    feed.can.markAllDirty();
    feedHost();
}

void Simulator::service() {
    // May be called at any time between ticks; it does nothing before the start or after the end
    // of a run.
    if (isSimulationRunning && isLinkActive) feedHost();
}

/// Sends the present values, unless the host hasn't read the last values yet. Otherwise, values would pile up
/// while a debugger has stopped the host.
void Simulator::feedHost() {
    // The poll may finish a pending write, or close the link. So the state is checked again before
    // anything is sent.
    if (!link->isIdle()) link->poll();
    if (!link->isIdle()) return;
    try {
        feed.sendToHost(*link, layout);
    } catch (const std::exception& error) {
        fail(error);
    }
}
