#pragma once

#include <cstdint>

#include "framework/base/can_id.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/setup_item.h"

class Channel;
class UnifiedChannel;

/// A switched output of a power distribution unit. The settings are stored in the output's control channel.
/// If the channel is missing, getters return defaults and setters do nothing. Each edit is an undo step.
class PduOutput {
  public:
    static constexpr double highestCurrentLimit = 102.3;

    explicit PduOutput(quor::RCPtr<SetupItem> channelItem) : item(std::move(channelItem)) {}

    explicit operator bool() const { return item && item->isValid(); }
    quor::String name() const;
    /// Returns the control channel, or null if it is missing.
    UnifiedChannel* ownChannel() const;

    bool isEnabled() const;
    void setEnabled(bool isOn) const;
    /// In amperes.
    double currentLimit() const;
    void setCurrentLimit(double amperes) const;
    /// The number of attempts to switch the output on again after an overload.
    uint16_t retryCount() const;
    void setRetryCount(uint16_t count) const;
    /// Sets the delay between attempts to two seconds.
    void setRetryDelay() const;

    /// Returns the channel that switches the output; null if there is none.
    Channel* controlInput() const;
    std::optional<LostChannel> lostControlInput() const;
    /// Throws a quor::Exception if there is no control channel, or if the input depends on it.
    void setControlInput(Channel* input) const;
    void setCurrentInput(Channel* input) const;
    void setErrorStatusInput(Channel* input) const;

  private:
    template <class T>
    void write(uint16_t vid, T value, const char* stepName) const;
    void setInput(uint16_t number, Channel* input, const char* stepName) const;

    quor::RCPtr<SetupItem> item;
};

/// One of the power distribution units on a display's CAN buses. It consists of ordinary channels, which are
/// found by their names. The unit's mode isn't stored: it follows from the channels that exist.
///
/// Each edit is an undo step. An edit that fails throws a quor::Exception and changes nothing.
class PduModel {
  public:
    static constexpr uint8_t unitCount = 4;
    static constexpr uint8_t outputCount = 8;

    /// `index` is the unit's number from 0. Users see numbers from 1.
    PduModel(Setup& setup, uint8_t index) : setup(setup), index(index) {}

    /// True if the unit is monitored or controlled, so that the display receives its currents.
    bool hasCanSources() const;
    bool hasControlOutputs() const;
    /// True if the unit is controlled, so that the display sends its limits.
    bool hasCanOutputs() const;

    void setModeOff() const;
    void setModeMonitor() const;
    void setModeControl() const;

    /// The number of the CAN port, from 0.
    uint8_t canPort() const;
    void setCanPort(uint8_t port) const;

    /// The identifiers of the messages with status and current: `rxId1` for the first four outputs, `rxId2`
    /// for the others.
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
