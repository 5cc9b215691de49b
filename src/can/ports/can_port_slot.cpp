/*
 * Drives one CAN adapter from a thread of its own, while callers leave commands and frames in
 * queues under one lock. In each round, the worker takes one command or one frame, calls the
 * adapter without the lock, then receives and writes the outcome back to the shared status.
 * Traffic is counted and captured, and received frames also go to a running simulation. An
 * exception in a round closes the port and appears in the status, not at the caller. To end the
 * thread, the stop request has to come before the join.
 */
#include "can/ports/can_port_slot.h"

#include <wx/app.h>

#include "can/ports/capture_file.h"
#include "framework/base/exception.h"
#include "framework/base/log.h"
#include "framework/base/translate.h"
#include "framework/services/temporary_files.h"
#include "platform/thread_name.h"

using namespace std::chrono_literals;
using quor::CanBitTiming;
using quor::CanFrame;
using quor::CanStatus;
using quor::Exception;
using quor::String;
using quor::translate;
using quor::logging::Log;
using quor::qcap::RecordKind;

namespace {

constexpr uint64_t portCaptureSize = 32 << 20;
constexpr size_t simulatorBatchSize = 256;

/// Returns the time since the first frame that any port has recorded.
int64_t captureMicroseconds() {
    // Set on the first call, whichever port makes it, so all captures share one time origin.
    // Clearing a capture doesn't restart it.
    static const auto origin = std::chrono::steady_clock::now();
    return (std::chrono::steady_clock::now() - origin) / 1us;
}

String blockedPortText(size_t number) {
    return translate(
               "CAN%0 physical access is blocked because this setup contains protected CAN on this bus. Use "
               "a "
               "setup without protected CAN on this bus before opening or monitoring the interface.")
        .arg(number);
}

String captureFailureText(size_t number, const Exception& failure) {
    return translate("CAN%0 capture has stopped. Free some disk space, then clear the capture. %1")
        .arg(number)
        .arg(failure.message());
}

bool isPossibleDisplayTiming(const CanBitTiming& timing) {
    return timing.nominalBitRate >= 1 && timing.nominalBitRate <= highestNominalBitRate &&
           timing.dataBitRate <= highestDataBitRate;
}

} // namespace

/// The part of a port that runs on the port's thread. Only this class calls the adapter, except for `wake`.
class CanPortSlot::Worker {
  public:
    explicit Worker(CanPortSlot& slot) : slot(slot) {}

    void run() {
        platform::setCurrentThreadName("CAN" + std::to_string(slot.number));
        while (waitForWork()) {
            try {
                work();
            } catch (const std::exception& error) {
                recover(error);
            }
        }
        // The catch in the loop doesn't cover this call, and an exception that left the thread
        // would end the program, so it is turned into a message.
        closeOrReport(
            "CAN%0 could not close its interface: %1. Disconnect the interface before restarting the "
            "application.");
    }

  private:
    static constexpr const char* closeFailureText =
        "CAN%0 could not close its interface: %1. Disconnect the interface and restart the application.";

    // An open port doesn't wait here, because `receive` sets the pace then. A stop request wins
    // over queued commands, which stay undone.
    bool waitForWork() {
        std::unique_lock locked(slot.lock);
        slot.changed.wait(locked, [this] { return slot.isStopping || openedWith || !slot.commands.empty(); });
        return !slot.isStopping;
    }

    // Commands go before frames, and a round handles only one of either, so a long transmit queue
    // can't hold up receiving or closing.
    void work() {
        bool hasSent = false;
        if (const auto command = takeCommand()) {
            carryOut(*command);
            const std::scoped_lock locked(slot.lock);
            slot.state.busy = !slot.commands.empty();
        } else if (const auto frame = takeFrame()) {
            send(*frame);
            hasSent = true;
        }
        // After sending, a timeout of 0 lets the next queued frame follow at once. Otherwise the
        // adapter may wait for 20 ms, and a new command waits as long.
        if (openedWith) receive(hasSent ? 0ms : 20ms);
    }

    std::optional<Command> takeCommand() {
        const std::scoped_lock locked(slot.lock);
        if (slot.commands.empty()) return std::nullopt;
        Command command = std::move(slot.commands.front());
        slot.commands.pop_front();
        return command;
    }

    std::optional<CanFrame> takeFrame() {
        const std::scoped_lock locked(slot.lock);
        if (slot.forBus.empty() || !openedWith) return std::nullopt;
        const CanFrame frame = slot.forBus.front();
        slot.forBus.pop_front();
        return frame;
    }

    void carryOut(const Command& command) {
        switch (command.kind) {
            case Command::Kind::Configure:
                return rebind(command);
            case Command::Kind::Open:
                return openAt(command.timing);
            case Command::Kind::Close:
                return close();
            case Command::Kind::Retime:
                // A closed port ignores this, as an Open command brings its own timing.
                if (openedWith) openAt(command.timing);
                return;
            case Command::Kind::ClearCapture:
                return slot.renewCapture();
        }
    }

    // Closes the old adapter, stores the new one, and opens it if the port was open before. If
    // closing fails, the port stays closed and counts as failed.
    void rebind(const Command& command) {
        const bool wasOpen = openedWith.has_value();
        // Even if the old adapter fails to close, the next opening has to use the new one.
        const bool hasClosed = closeOrReport(closeFailureText);
        interface = command.interface;
        port = command.port;
        if (!port) port = interface.createPort();
        if (!hasClosed) giveUp();
        if (hasClosed && wasOpen && !interface.isNone()) openAt(command.timing);
    }

    void openAt(const CanBitTiming& timing) {
        // This compares the timing that was asked for, not the one the adapter runs at. An adapter
        // that rounds a rate is therefore not reopened when the same rate is asked for again.
        if (openedWith == timing) return;
        if (openedWith) close();
        // `status` releases the lock again, so the adapter is opened without it. The flag can
        // change meanwhile, which is why `markOpen` tests it once more.
        if (slot.status().blocked) return;
        if (!port)
            throw Exception(
                translate("CAN%0 interface '%1' is unavailable. Select a connected interface and open the "
                          "port again.")
                    .arg(slot.number)
                    .arg(interface.name));
        const CanStatus status = port->open(timing);
        if (status != CanStatus::Ok) throw Exception(refusalText(timing, status));
        openedWith = timing;
        if (!markOpen(port->runningTiming().value_or(timing))) close();
    }

    String refusalText(const CanBitTiming& timing, CanStatus status) const {
        const String text = translate(
                                "Cannot open CAN%0 interface '%1' at %2 bit/s (error %3). Check the driver, "
                                "connection, bitrate and whether another application is using the interface.")
                                .arg(slot.number)
                                .arg(interface.name)
                                .arg(timing.nominalBitRate)
                                .arg(uint32_t(status));
        return port->openFailure().empty() ? text : text + " " + port->openFailure();
    }

    /// Sets the status to open. Returns false if the port has been blocked meanwhile.
    bool markOpen(const CanBitTiming& timing) {
        {
            const std::scoped_lock locked(slot.lock);
            // Testing and setting under one lock leaves no gap for `setBlocked`: either its flag
            // is seen here, or its Close command follows and closes the open port.
            if (slot.state.blocked) return false;
            slot.state.open = true;
            slot.state.openedTiming = timing;
            slot.state.lastError.clear();
            slot.waitingPort = port;
        }
        wxWakeUpIdle(); // so that windows show the new state
        return true;
    }

    // Brings the worker and the shared state back to closed, even if the adapter threw. Queued
    // frames are dropped, so that they don't reach the bus after a later opening.
    void markClosed() {
        openedWith.reset();
        std::unique_lock locked(slot.lock);
        const bool wasOpen = std::exchange(slot.state.open, false);
        if (slot.capture) slot.capture->flush(true);
        slot.dropFrames();
        // Moved out, so that if this is the last reference, the adapter is destroyed after the
        // unlocking below and not under the lock.
        const quor::CanPortPtr released = std::move(slot.waitingPort);
        locked.unlock();
        if (wasOpen) wxWakeUpIdle();
    }

    // Also runs after a failed opening, through `recover`. If the adapter throws, `markClosed` is
    // skipped here and left to `closeOrReport`.
    void close() {
        if (port) port->close();
        markClosed();
    }

    bool closeOrReport(const char* failureText) {
        try {
            close();
            return true;
        } catch (const std::exception& error) {
            slot.reportError(translate(failureText).arg(slot.number).arg(error.what()));
            markClosed();
            return false;
        }
    }

    // The frame has already left the queue, so it is lost if the adapter refuses it, and the
    // exception closes the port. Only accepted frames are counted and captured.
    void send(const CanFrame& frame) {
        const CanStatus status = port->transmit(frame);
        if (status != CanStatus::Ok)
            throw Exception(
                translate("CAN%0 transmit failed (error %1). Check the interface, bus wiring and bitrate, "
                          "then reopen the port.")
                    .arg(slot.number)
                    .arg(uint32_t(status)));
        const std::scoped_lock locked(slot.lock);
        slot.record(RecordKind::Sent, frame);
    }

    void receive(std::chrono::milliseconds timeout) {
        const quor::CanReception got = port->receive(timeout);
        // Lost frames are a flag beside the actual result. Without the mask, a good reception that
        // carries this flag would count as a failure and close the port.
        const CanStatus status = got.status & ~quor::lostFrames;
        if (status != CanStatus::Ok && status != CanStatus::NothingReceived)
            throw Exception(
                translate("CAN%0 receive failed (error %1). Check the interface, bus wiring and bitrate, "
                          "then reopen the port.")
                    .arg(slot.number)
                    .arg(uint32_t(got.status)));
        std::unique_lock locked(slot.lock);
        if (has(got.status, quor::lostFrames)) ++slot.state.framesDropped;
        if (status == CanStatus::Ok) {
            got.frame.validate();
            slot.record(RecordKind::Received, got.frame);
            return;
        }
        if (slot.capture) slot.capture->flush(false);
        // If the adapter returns at once, this pause keeps the thread from using a whole processor.
        slot.changed.wait_for(locked, 1ms, [this] {
            return slot.isStopping || !slot.commands.empty() || !slot.forBus.empty();
        });
    }

    /// Marks the port as failed, and drops waiting commands that would open it again.
    void giveUp() {
        const std::scoped_lock locked(slot.lock);
        slot.state.active = false;
        // While this is set, `play` doesn't replace the error with its own message about a missing
        // destination. The next queued command clears it.
        slot.hasFailed = true;
        slot.dropOpeningCommands();
    }

    // Ends a failed round, but not the thread: the worker then waits for commands, and the port
    // can be opened again.
    void recover(const std::exception& error) {
        slot.reportError(translate("CAN%0: %1").arg(slot.number).arg(error.what()));
        giveUp(); // before closing, so that later commands aren't dropped
        closeOrReport(closeFailureText);
        // The exception skipped this update in `work`. Commands may still be waiting, as `giveUp`
        // drops only Open and Retime.
        const std::scoped_lock locked(slot.lock);
        slot.state.busy = !slot.commands.empty();
    }

    CanPortSlot& slot;
    // Only the worker's thread uses these members, so they need no lock. After `configure`, they
    // keep the old adapter until the worker reaches the command.
    quor::CanPortID interface;
    quor::CanPortPtr port;
    std::optional<CanBitTiming> openedWith; // the timing that was asked for; empty while closed
};

// Index 0 becomes CAN1. The thread starts last, since the worker uses the lock, the queues and the
// capture from the beginning.
CanPortSlot::CanPortSlot(size_t index) : number(index + 1) {
    renewCapture();
    thread = std::thread([this] { Worker(*this).run(); });
}

CanPortSlot::~CanPortSlot() {
    requestStop();
    join();
}

// Setting the flag under the lock keeps the worker from missing the notification between its test
// and its wait. Inside the adapter's `receive`, it notices the flag only after that call returns.
void CanPortSlot::requestStop() {
    const std::scoped_lock locked(lock);
    isStopping = true;
    changed.notify_one();
}

// Waits forever unless `requestStop` was called before. A second call finds no thread to wait for,
// so the destructor may follow an earlier join.
void CanPortSlot::join() {
    if (thread.joinable()) thread.join();
    // Deletes the capture's file now, as the program may end without destroying this object.
    const std::scoped_lock locked(lock);
    capture.reset();
}

CanPortSettings CanPortSlot::settings() const {
    const std::scoped_lock locked(lock);
    return chosen;
}

// The callback runs under the lock, which isn't recursive, so it must not call methods of this
// slot that lock.
void CanPortSlot::editSettings(const std::function<void(CanPortSettings&)>& edit) {
    const std::scoped_lock locked(lock);
    edit(chosen);
}

void CanPortSlot::setCaptureEnabled(bool isEnabled) {
    const std::scoped_lock locked(lock);
    chosen.captureEnabled = isEnabled;
}

CanPortStatus CanPortSlot::status() const {
    const std::scoped_lock locked(lock);
    CanPortStatus shown = state;
    // An error of the port hides a capture failure, which shows again once the port's error is
    // cleared.
    if (shown.lastError.empty()) shown.lastError = captureError;
    return shown;
}

void CanPortSlot::reportError(const String& message) {
    const std::scoped_lock locked(lock);
    setError(message);
}

std::shared_ptr<quor::qcap::File> CanPortSlot::captureFile() const {
    const std::scoped_lock locked(lock);
    return capture;
}

// Stores the settings at once, but leaves the change of adapter to the worker. The timing is
// worked out now, so later edits don't alter the queued command.
void CanPortSlot::configure(const CanPortSettings& newSettings, const quor::CanPortPtr& port) {
    const std::scoped_lock locked(lock);
    if (isStopping)
        throw Exception(
            translate("CAN%0 is shutting down. Restart the application before configuring it.").arg(number));
    chosen = newSettings;
    if (chosen.interface.isNone()) state.active = false;
    dropFrames();
    queue({Command::Kind::Configure, timingToOpenWith(), chosen.interface, port});
}

void CanPortSlot::open() {
    const std::scoped_lock locked(lock);
    if (state.blocked) throw Exception(blockedPortText(number));
    if (chosen.interface.isNone())
        throw Exception(
            translate("CAN%0 has no physical interface. Select an interface in CAN Ports before opening it.")
                .arg(number));
    if (isStopping)
        throw Exception(
            translate("CAN%0 is shutting down. Restart the application before opening it.").arg(number));
    // The port counts as active from here, though `transmit` refuses frames until the worker has
    // opened it. If the opening fails, the status tells so.
    state.active = true;
    queue({Command::Kind::Open, timingToOpenWith()});
}

void CanPortSlot::close() {
    const std::scoped_lock locked(lock);
    queueClose();
}

void CanPortSlot::clearCapture() {
    const std::scoped_lock locked(lock);
    // Queued because the worker also writes the capture: on one thread, clearing can't cut into a
    // record.
    queue({Command::Kind::ClearCapture});
}

void CanPortSlot::setBlocked(bool isBlocked) {
    const std::scoped_lock locked(lock);
    // Setting the same value again must not log the warning or queue a Close once more.
    if (std::exchange(state.blocked, isBlocked) == isBlocked) return;
    // Unblocking only clears the text. It doesn't open the port again.
    state.lastError = isBlocked ? blockedPortText(number) : String();
    if (!isBlocked) return;
    Log::write(quor::logging::Level::Warning, state.lastError);
    // Waiting openings are removed, and the Close below handles a port that is already open.
    // `markOpen` catches an opening that is in progress.
    dropOpeningCommands();
    queueClose();
}

// Ok means that the frame is queued, not that it is on the bus. A later failure appears in the
// status.
CanStatus CanPortSlot::transmit(const CanFrame& frame) {
    std::unique_lock locked(lock);
    if (state.blocked) return CanStatus::IllegalOperation;
    // `active` falls as soon as a Close is queued, but `open` only when the worker has closed the
    // adapter.
    if (!state.active || !state.open) return CanStatus::NotInitialised;
    if (forBus.size() >= queueCapacity) {
        ++state.framesDropped;
        const String full = translate(
                                "CAN%0 transmit queue is full. Reduce the transmit rate or check the "
                                "interface and bus bitrate.")
                                .arg(number);
        // While the queue stays full, each refused frame is counted, but the same message isn't
        // logged each time.
        if (state.lastError != full) setError(full);
        return CanStatus::TransmitQueueFull;
    }
    // On a quiet bus, the worker waits for frames, and has to be woken to send this one.
    const quor::CanPortPtr waiting = forBus.empty() ? waitingPort : nullptr;
    forBus.push_back(frame);
    changed.notify_one();
    locked.unlock();
    // Comes after unlocking, as the adapter must not be called under the lock. The copied pointer
    // keeps the adapter alive if the worker closes it meanwhile.
    if (waiting) waiting->wake();
    return CanStatus::Ok;
}

bool CanPortSlot::canPlay() const {
    const std::scoped_lock locked(lock);
    return !state.blocked && (displayTiming || state.open);
}

// With a simulation and an active port, the frame goes to both, to the simulator first. The result
// is then that of `transmit`, so it can be NotInitialised although the simulator has the frame.
CanStatus CanPortSlot::play(const CanFrame& frame) {
    std::unique_lock locked(lock);
    if (state.blocked) return CanStatus::IllegalOperation;
    if (!displayTiming && !state.active) {
        if (!hasFailed)
            setError(translate("CAN%0 ASC playback has no destination. Open its physical interface or start "
                               "the simulator before playing the file.")
                         .arg(number));
        return CanStatus::NotInitialised;
    }
    // Tested before anything is queued: a full simulator queue keeps the frame off the bus too.
    if (displayTiming && forSimulator.size() >= queueCapacity) {
        ++state.framesDropped;
        setError(translate("CAN%0 simulator receive queue is full. Reduce ASC playback or bus traffic.")
                     .arg(number));
        return CanStatus::ReceiveQueueOverrun;
    }
    if (displayTiming) forSimulator.push_back(frame);
    if (!state.active) return CanStatus::Ok;
    // `transmit` takes the same lock, and would hang if it were still held.
    locked.unlock();
    return transmit(frame);
}

void CanPortSlot::checkDisplayTiming(const CanBitTiming& timing) const {
    const std::scoped_lock locked(lock);
    // Ports that wouldn't take over the display's timing pass with any timing.
    if (state.blocked || chosen.interface.isNone() || !chosen.matchSetup) return;
    if (isPossibleDisplayTiming(timing)) return;
    throw Exception(
        translate("The display setup has unsupported CAN%0 timing (%1 bit/s nominal, %2 bit/s data). Correct "
                  "the setup's CAN port configuration or disable automatic bitrate matching in CAN Ports.")
            .arg(number)
            .arg(timing.nominalBitRate)
            .arg(timing.dataBitRate));
}

void CanPortSlot::startSimulation(const std::optional<CanBitTiming>& timing) {
    const std::scoped_lock locked(lock);
    // Stored first, as `timingToOpenWith` reads it for the commands below.
    displayTiming = timing;
    forSimulator.clear();
    if (!displayTiming || state.blocked || chosen.interface.isNone()) return;
    // Reopens an open port if its timing differs. On a closed port it does nothing, and the Open
    // below carries the timing instead.
    if (chosen.matchSetup) queue({Command::Kind::Retime, timingToOpenWith()});
    if (chosen.followSimulator && !state.active) {
        state.active = true;
        queue({Command::Kind::Open, timingToOpenWith()});
    }
}

void CanPortSlot::stopSimulation() {
    const std::scoped_lock locked(lock);
    // Without a running simulation, nothing is dropped or closed.
    if (!std::exchange(displayTiming, std::nullopt)) return;
    dropFrames();
    if (chosen.followSimulator && state.active) queueClose();
}

std::vector<CanFrame> CanPortSlot::takeSimulatorFrames() {
    const std::scoped_lock locked(lock);
    if (state.blocked) return {};
    // With 600 frames waiting, three calls return 256, 256 and 88 frames, oldest first.
    const auto end = forSimulator.begin() + ptrdiff_t(std::min(forSimulator.size(), simulatorBatchSize));
    std::vector<CanFrame> frames(forSimulator.begin(), end);
    forSimulator.erase(forSimulator.begin(), end);
    return frames;
}

// A display timing out of range, such as a nominal rate of 0, gives way to the chosen timing.
CanBitTiming CanPortSlot::timingToOpenWith() const {
    const bool matchesDisplay = displayTiming && chosen.matchSetup && isPossibleDisplayTiming(*displayTiming);
    return matchesDisplay ? *displayTiming : chosen.timing;
}

void CanPortSlot::queue(Command command) {
    commands.push_back(std::move(command));
    state.busy = true;
    hasFailed = false;
    // One notification is enough, as only the worker waits on this condition.
    changed.notify_one();
}

void CanPortSlot::queueClose() {
    state.active = false;
    dropFrames();
    queue({Command::Kind::Close});
}

// Configure may stay, as it reopens only a port that is still open, and `openAt` refuses while the
// port is blocked.
void CanPortSlot::dropOpeningCommands() {
    std::erase_if(commands, [](const Command& command) {
        return command.kind == Command::Kind::Open || command.kind == Command::Kind::Retime;
    });
}

void CanPortSlot::dropFrames() {
    forBus.clear();
    forSimulator.clear();
}

void CanPortSlot::setError(const String& message) {
    state.lastError = message;
    Log::writeError(message);
}

void CanPortSlot::record(RecordKind direction, const CanFrame& frame) {
    if (state.blocked) return;
    ++(direction == RecordKind::Sent ? state.framesTransmitted : state.framesReceived);
    // `play` queues its frames for the simulator itself, so only received ones are forwarded here.
    if (direction == RecordKind::Received) forwardToSimulator(frame);
    if (!capture) return;
    if (!chosen.captureEnabled) return capture->flush(false); // writes earlier records

    const quor::qcap::Bytes data = frame.bytes();
    encoded.clear();
    quor::qcap::appendCaptureRecord(
        encoded, {captureMicroseconds(), direction, quor::qcap::frameTag, quor::identifierWord(frame.id())},
        {&data, 1});
    try {
        capture->append(encoded);
    } catch (const Exception& failure) {
        // Caught here, because in `recover` it would close the port: a failing capture must not
        // end the traffic.
        captureError = captureFailureText(number, failure);
    }
}

// A full queue costs only the simulator this frame, as the capture still gets it. Each drop is
// counted, but the message doesn't replace an earlier error.
void CanPortSlot::forwardToSimulator(const CanFrame& frame) {
    if (!displayTiming || !chosen.rx || frame.isError) return;
    if (forSimulator.size() < queueCapacity) return forSimulator.push_back(frame);
    ++state.framesDropped;
    if (state.lastError.empty())
        setError(translate("CAN%0 simulator receive queue is full. Reduce bus traffic or disable simulator "
                           "RX forwarding.")
                     .arg(number));
}

/// Clears the capture, or makes one if there is none, and resets the counters.
void CanPortSlot::renewCapture() {
    using namespace quor::qcap;
    // The file is reset or made without the lock, so that callers don't wait for the disk. The
    // caller must not hold the lock either, as this method takes it twice.
    std::shared_ptr<File> renewed = captureFile();
    String error;
    try {
        if (renewed)
            renewed->reset();
        else
            renewed = std::make_shared<File>(FileOptions{FileOptions::Mode::Write,
                                                         quor::temporaryFileName(String("CAN%0").arg(number)),
                                                         portCaptureSize});
    } catch (const Exception& failure) {
        error = captureFailureText(number, failure);
    }
    const std::scoped_lock locked(lock);
    // Stays null if no file could be made. Traffic then goes on uncaptured, and the next clearing
    // tries again.
    capture = std::move(renewed);
    captureError = error;
    state.framesReceived = state.framesTransmitted = state.framesDropped = 0;
}
