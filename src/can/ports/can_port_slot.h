#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <thread>

#include "can/ports/can_port_settings.h"
#include "can/ports/can_port_status.h"
#include "can/ports/capture_record.h"

namespace quor::qcap {
class File;
}

/// One port of the `CanPortsManager`, and its worker: the thread that drives the adapter. The manager's
/// header describes the operations. One lock guards all data that callers and the worker share. While this
/// lock is held, the adapter is never called.
class CanPortSlot {
  public:
    static constexpr size_t queueCapacity = 8192;

    explicit CanPortSlot(size_t index);
    ~CanPortSlot();
    void requestStop();
    void join();

    /// The number that users see, from 1.
    const size_t number;

    CanPortSettings settings() const;
    /// Changes only the stored settings: an open port keeps its interface and its timing.
    void editSettings(const std::function<void(CanPortSettings&)>& edit);
    void setCaptureEnabled(bool isEnabled);
    CanPortStatus status() const;
    void reportError(const quor::String& message);
    std::shared_ptr<quor::qcap::File> captureFile() const;

    void configure(const CanPortSettings& newSettings, const quor::CanPortPtr& port);
    void open();
    void close();
    void clearCapture();
    void setBlocked(bool isBlocked);
    quor::CanStatus transmit(const quor::CanFrame& frame);

    bool canPlay() const;
    /// Sends a frame to the simulated display and to the bus, if they are active.
    quor::CanStatus play(const quor::CanFrame& frame);

    /// Throws if the port can't follow this timing of a simulated display.
    void checkDisplayTiming(const quor::CanBitTiming& timing) const;
    /// Connects the port to a bus of the simulated display. Without a timing, the port takes no part in the
    /// simulation.
    void startSimulation(const std::optional<quor::CanBitTiming>& timing);
    void stopSimulation();
    std::vector<quor::CanFrame> takeSimulatorFrames();

  private:
    struct Command {
        enum class Kind { Configure, Open, Close, Retime, ClearCapture };

        Kind kind;
        quor::CanBitTiming timing = {};
        quor::CanPortID interface = {};
        quor::CanPortPtr port = {};
    };
    class Worker;

    // Call these functions only while the lock is held.
    quor::CanBitTiming timingToOpenWith() const;
    void queue(Command command);
    void queueClose();
    void dropOpeningCommands();
    void dropFrames();
    void setError(const quor::String& message);
    void record(quor::qcap::RecordKind direction, const quor::CanFrame& frame);
    void forwardToSimulator(const quor::CanFrame& frame);

    void renewCapture();

    mutable std::mutex lock;
    std::condition_variable changed;
    CanPortSettings chosen;
    CanPortStatus state;
    std::deque<Command> commands;
    std::deque<quor::CanFrame> forBus;
    std::deque<quor::CanFrame> forSimulator;
    quor::CanPortPtr waitingPort; // the open port, for waking the worker; null while closed
    std::optional<quor::CanBitTiming> displayTiming; // empty while the port takes no part in a simulation
    bool isStopping = false;
    bool hasFailed = false; // true if the port has failed since the last command
    std::shared_ptr<quor::qcap::File> capture;
    quor::String captureError; // kept until the capture is cleared
    std::vector<uint8_t> encoded;
    std::thread thread;
};
