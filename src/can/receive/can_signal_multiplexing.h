#pragma once

#include "can/receive/can_signal_items.h"

/// What a signal has to do with multiplexing: the value of one signal tells which others a frame holds.
struct CanMultiplexor {
    enum class Mode : uint32_t { Off, Multiplexor, Multiplexed };

    Mode mode = Mode::Off;
    uint32_t index = 0; ///< the multiplexor's value in the frames that hold a multiplexed signal

    static CanMultiplexor multiplexed(uint32_t index) { return {Mode::Multiplexed, index}; }

    /// "Off", "Multiplexor" or "m=5".
    quor::String text() const;
    quor::String description() const;

    bool operator==(const CanMultiplexor&) const = default;
};

/// Which frames of its message hold a received signal. A multiplexed source holds a copy of its multiplexor's
/// place: the link.
class CanSignalMultiplexing final : public CanSignalItems {
  public:
    explicit CanSignalMultiplexing(const CanSignalItems& signal) : CanSignalItems(signal) {}

    CanMultiplexor value() const;
    void set(CanMultiplexor multiplex) const;
    bool isMultiplexor() const { return value().mode == CanMultiplexor::Mode::Multiplexor; }
    bool isMultiplexed() const { return value().mode == CanMultiplexor::Mode::Multiplexed; }
    /// Whether frames with this value of the multiplexor hold the signal.
    bool matches(uint32_t multiplexorValue) const;
    /// Both "-" for a layout that is secret.
    quor::String text() const;
    quor::String toolTip() const;

    /// The source of the message's first multiplexor; null without one.
    Item findMultiplexor() const;
    /// Whether the display doesn't know where the multiplexor is, and reads the signal in all frames.
    bool isLinkMissing() const;

    // These belong to the caller's step.

    void refreshLink() const;
    /// After a change of a multiplexor.
    void updateOthers() const;
    /// Of the sources of one message.
    static void relink(const std::vector<Item>& sources);
};
