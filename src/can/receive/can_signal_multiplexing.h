#pragma once

#include <optional>

#include "can/receive/can_signal_items.h"

struct CanDbcData;

/// A signal's role in multiplexing. The value of one signal, the multiplexor, tells which other signals a
/// frame has.
struct CanMultiplexor {
    enum class Mode : uint32_t { Off, Multiplexor, Multiplexed };

    Mode mode = Mode::Off;
    uint32_t index = 0; ///< for `Multiplexed`: the multiplexor's value in the signal's frames

    static CanMultiplexor multiplexed(uint32_t index) { return {Mode::Multiplexed, index}; }

    /// Returns "Off", "Multiplexor" or a text such as "m=5".
    quor::String text() const;
    quor::String description() const;

    bool operator==(const CanMultiplexor&) const = default;
};

/// Tells which frames of a message have a received signal. Each multiplexed source stores a copy of the
/// multiplexor's place, which is called the link.
class CanSignalMultiplexing final : public CanSignalItems {
  public:
    explicit CanSignalMultiplexing(const CanSignalItems& signal) : CanSignalItems(signal) {}

    CanMultiplexor value() const;
    void set(CanMultiplexor multiplex) const;
    bool isMultiplexor() const { return value().mode == CanMultiplexor::Mode::Multiplexor; }
    bool isMultiplexed() const { return value().mode == CanMultiplexor::Mode::Multiplexed; }
    /// True if frames with this value of the multiplexor have the signal.
    bool matches(uint32_t multiplexorValue) const;
    /// `text` and `toolTip` return "-" if the layout is secret.
    quor::String text() const;
    quor::String toolTip() const;

    /// Returns the source of the message's first multiplexor; null if there is none.
    Item findMultiplexor() const;
    /// True if the signal is multiplexed, but has no link. The display then reads it in all frames.
    bool isLinkMissing() const;

    // The caller of these functions makes the undo step.

    void refreshLink() const;
    /// Updates the links of the message's other signals. Call it after a change of a multiplexor.
    void updateOthers() const;
    /// Updates the links of all sources of a message.
    static void relink(const std::vector<Item>& sources);
    /// Writes a source's link, or removes it if there is no multiplexor.
    static void link(ValueInterface& source, const std::optional<CanDbcData>& multiplexor);
};
