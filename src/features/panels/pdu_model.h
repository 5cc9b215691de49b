#pragma once

#include <cstdint>

#include "framework/base/can_id.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/setup_item.h"

class Channel;
class UnifiedChannel;

/// A switched output of a power distribution unit. It is a view of the output's control channel: without one
/// it answers defaults and takes no edits. Each edit is an undo step, or a part of the one that is open.
class PduOutput {
  public:
    static constexpr double highestCurrentLimit = 102.3;

    explicit PduOutput(quor::RCPtr<SetupItem> channelItem) : item(std::move(channelItem)) {}

    explicit operator bool() const { return item && item->isValid(); }
    quor::String name() const;
    /// Null without one.
    UnifiedChannel* ownChannel() const;

    bool isEnabled() const;
    void setEnabled(bool isOn) const;
    /// In amperes.
    double currentLimit() const;
    void setCurrentLimit(double amperes) const;
    /// How often it is switched on again after too high a current.
    uint16_t retryCount() const;
    void setRetryCount(uint16_t count) const;
    /// Two seconds.
    void setRetryDelay() const;

    /// What switches it; null without one.
    Channel* controlInput() const;
    std::optional<LostChannel> lostControlInput() const;
    /// Throws a quor::Exception without a control channel, and for an input that is computed from it.
    void setControlInput(Channel* input) const;
    void setCurrentInput(Channel* input) const;
    void setErrorStatusInput(Channel* input) const;

  private:
    template <class T>
    void write(uint16_t vid, T value, const char* stepName) const;
    void setInput(uint16_t number, Channel* input, const char* stepName) const;

    quor::RCPtr<SetupItem> item;
};

/// One of the power distribution units on a display's CAN buses. It is a view of ordinary channels, which it
/// knows by their names: its mode is nothing but which of them exist.
///
/// Each edit is an undo step, or a part of the one that is open. One that is refused throws a quor::Exception
/// and leaves nothing.
class PduModel {
  public:
    static constexpr uint8_t unitCount = 4;
    static constexpr uint8_t outputCount = 8;

    /// Units and outputs count from 0, but users see them from 1.
    PduModel(Setup& setup, uint8_t index) : setup(setup), index(index) {}

    /// Whether the display receives its currents: it is monitored, or controlled.
    bool hasCanSources() const;
    bool hasControlOutputs() const;
    /// Whether the display sends its limits: it is controlled.
    bool hasCanOutputs() const;

    void setModeOff() const;
    void setModeMonitor() const;
    void setModeControl() const;

    /// From 0.
    uint8_t canPort() const;
    /// All channels stay, and so does what they are shown in and logged with.
    void setCanPort(uint8_t port) const;

    /// Status and current of the first four outputs, and of the others.
    quor::CanId rxId1() const;
    quor::CanId rxId2() const;
    quor::CanId txId() const;

    quor::String limitName() const { return named("PDU%0.Limit"); }
    quor::String dutyName() const { return named("PDU%0.Duty"); }
    quor::String controlName(uint8_t output) const { return named("PDU%0.Control%1", output); }
    quor::String currentName(uint8_t output) const { return named("PDU%0.Current%1", output); }
    quor::String statusName(uint8_t output) const { return named("PDU%0.Status%1", output); }

    PduOutput output(uint8_t output) const;

  private:
    quor::String named(const quor::String& pattern) const;
    quor::String named(const quor::String& pattern, uint8_t output) const;
    quor::RCPtr<SetupItem> find(const quor::String& name, ChannelFilterWord filter) const;

    void addCanSources() const;
    void addCanSourcesOf(uint8_t output) const;
    void addControlOutputs() const;
    void linkControlOutputs() const;
    void addCanOutputs() const;
    void removeCanSources() const;
    void removeControlOutputs() const;
    void removeCanOutputs() const;

    Setup& setup;
    const uint8_t index;
};
