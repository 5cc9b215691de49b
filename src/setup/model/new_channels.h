#pragma once

#include <cstdint>

#include "setup/model/setup_item.h"

/// What kind of channel is added, by the numbers that lists and panels use.
enum class ChannelKind : uint32_t {
    Source = 1,
    CanSource1 = 2, ///< received on the first CAN port
    CanSource8 = 9,
    Numeric = 10, ///< without a sensor
    Text = 11,
    Scalar = 12,
    FunctionTable = 13,
    Logic = 14,
    Notification = 15,
    BitmapSelector = 16,
    ColourGradient = 17,
    Filter = 18,
    Stopwatch = 19,
    PerformanceTimer = 20,
    OnChange = 21,
    UnitsConversion = 22,
    PduControl = 23,
};

// Each addition is one undo step, or a part of the step that is open. Texts that name a thing that exists
// already, and kinds that the setup can't have, are refused with a quor::Exception.

/// Answers the new channel's item, or that of the source.
quor::RCPtr<SetupItem> addChannel(Setup& setup, ChannelKind kind, const quor::String& name);
/// A channel that the program keeps for its own purposes.
quor::RCPtr<SetupItem> addAutoChannel(Setup& setup, ChannelKind kind, const quor::String& name);
/// A channel whose sensor is of a TID.
quor::RCPtr<SetupItem> addChannelWithTID(Setup& setup, uint16_t sensorTid, const quor::String& name);
/// A value that is received on a CAN port.
quor::RCPtr<SetupItem> addCanSource(Setup& setup, const quor::String& name, uint32_t port);

/// Appends an empty message to a notification channel. Does nothing for a channel without a sensor.
void addNotificationMessage(SetupItem& channel);

/// A new sensor of a kind, or the setup's one sensor of a kind of which it has only one. Throws a
/// quor::Exception when a colour gradient is missing.
quor::RCPtr<SetupItem> findOrCreateSensor(Setup& setup, uint16_t sensorTid, const quor::String& name);
