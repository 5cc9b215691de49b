#pragma once

#include "can/ports/can_port.h"

class CanPortSlot;

/// A port into which traces are played. It passes the frames to a `CanPortSlot`, which sends them to the
/// simulated display and to the bus. It is always open, and never receives.
class ManagedCanPlaybackPort final : public quor::CanPort {
  public:
    explicit ManagedCanPlaybackPort(CanPortSlot& slot) : slot(slot) {}

    bool isOpen() const override { return true; }
    quor::CanBitTiming bitTiming(const quor::CanBitTiming& wanted) const override { return wanted; }
    quor::CanStatus open(const quor::CanBitTiming&) override { return quor::CanStatus::Ok; }
    void close() override {}
    quor::CanStatus flush() override { return quor::CanStatus::Ok; }
    quor::CanStatus busStatus() override { return quor::CanStatus::Ok; }
    quor::CanReception receive(std::chrono::milliseconds timeout) override;
    /// Throws a quor::Exception if the frame can't be delivered, which ends the playback.
    quor::CanStatus transmit(const quor::CanFrame& frame) override;
    void wake() override {}

  private:
    CanPortSlot& slot;
};
