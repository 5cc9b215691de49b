#pragma once

#include <concepts>

#include "can/ports/can_interface_port.h"
#include "can/ports/diagnosis/port_monitor.h"
#include "can/ports/port_base.h"

namespace quor {

/// A port of the class `Watched` that also reports what it sends and receives, such as
/// `MonitoredPort<FtdiPort>`.
template <class Watched>
class MonitoredPort;

template <std::derived_from<CanPort> Watched>
class MonitoredPort<Watched> : public Watched, public PortMonitor {
  public:
    using Watched::Watched;

    CanStatus open(const CanBitTiming& timing) override {
        const CanStatus status = Watched::open(timing);
        if (!this->openFailure().empty()) recordText(this->openFailure(), true);
        return status;
    }
    CanReception receive(std::chrono::milliseconds timeout) override {
        const CanReception got = Watched::receive(timeout);
        if (got.status == CanStatus::Ok)
            recordData(Direction::Received, got.frame.bytes(), headerOf(got.frame));
        else if (got.status != CanStatus::NothingReceived && got.status != CanStatus::NotOpen)
            recordError(Direction::Received);
        return got;
    }
    CanStatus transmit(const CanFrame& frame) override {
        const CanStatus status = Watched::transmit(frame);
        if (status == CanStatus::Ok)
            recordData(Direction::Sent, frame.bytes(), headerOf(frame));
        else if (status != CanStatus::NotOpen)
            recordError(Direction::Sent, headerOf(frame));
        return status;
    }

  protected:
    void note(const String& text, bool isProblem = false) override {
        recordText(text, isProblem);
        Watched::note(text, isProblem);
    }

  private:
    static Header headerOf(const CanFrame& frame) {
        if constexpr (std::derived_from<Watched, CanInterfacePort>) return identifierWord(frame.id());
        return {};
    }
};

template <std::derived_from<PortBase> Watched>
class MonitoredPort<Watched> : public Watched, public PortMonitor {
  public:
    using Watched::Watched;

    CommsCount read(std::span<uint8_t> buffer, const PortCanRunChecker& canRun = {}) override {
        const CommsCount got = Watched::read(buffer, canRun);
        report(Direction::Received, buffer.first(got.count), got.result);
        return got;
    }
    CommsCount write(std::span<const uint8_t> bytes) override {
        const CommsCount written = Watched::write(bytes);
        report(Direction::Sent, bytes.first(written.count), written.result);
        return written;
    }

  private:
    void report(Direction direction, qcap::Bytes moved, CommsResult result) {
        if (failed(result) && !result.has(CommsError::NotOpen)) recordError(direction);
        if (!moved.empty()) recordData(direction, moved);
    }
};

} // namespace quor
