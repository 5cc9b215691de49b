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

/// One port of the `CanPortsManager`, whose header tells what the operations do, with its worker. One lock
/// guards all that callers and the worker share. It is never held while the adapter is called; the capture's
/// own lock may be taken under it.
class CanPortSlot {
  public:
    /// Of the frames that wait for the bus, and of those that wait for the simulated display.
    static constexpr size_t queueCapacity = 8192;

    explicit CanPortSlot(size_t index);
    ~CanPortSlot();
    void requestStop();
    void join();

    /// As users count.
    const size_t number;

    CanPortSettings settings() const;
    /// Without telling the worker.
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
    /// Gives a frame to the simulated display and to the bus, as far as they are there.
    quor::CanStatus play(const quor::CanFrame& frame);

    /// Throws when the port would take over a timing that it can't run at.
    void checkDisplayTiming(const quor::CanBitTiming& timing) const;
    /// Without a timing, the port has no part in it.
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

    // These need the lock.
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
    quor::CanPortPtr waitingPort;                    // while the worker may be waiting in it for frames
    std::optional<quor::CanBitTiming> displayTiming; // while the port has a part in a simulation
    bool isStopping = false;
    bool hasFailed = false; // since the last command; the last error tells why
    std::shared_ptr<quor::qcap::File> capture;
    quor::String captureError; // lasts until the capture is cleared, whatever else happens
    std::vector<uint8_t> encoded;
    std::thread thread;
};
