#pragma once

#include <cstdint>

#include "setup/model/setup_item.h"

/// The kinds of channels that can be added.
enum class ChannelKind : uint32_t {
    Source = 1,
    CanSource1 = 2, ///< received on the first CAN port; the next numbers stand for the other ports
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

// The first three functions make an undo step. The others need the caller's step. Functions that add a
// channel throw a quor::Exception if the setup can't have this channel.

/// Adds a channel and returns its item. For received channels, this is the item of the source.
quor::RCPtr<SetupItem> addChannel(Setup& setup, ChannelKind kind, const quor::String& name);
/// Adds a channel that the program needs for its own purposes.
quor::RCPtr<SetupItem> addAutoChannel(Setup& setup, ChannelKind kind, const quor::String& name);
/// Adds a channel with a sensor of this TID.
quor::RCPtr<SetupItem> addChannelWithTID(Setup& setup, uint16_t sensorTid, const quor::String& name);
/// Adds a channel that is received on a CAN port.
quor::RCPtr<SetupItem> addCanSource(Setup& setup, const quor::String& name, uint32_t port);

/// Appends an empty message to a notification channel. Does nothing for a channel without a sensor.
void addNotificationMessage(SetupItem& channel);

/// Adds a sensor of this kind. Returns the existing sensor if a setup can have only one.
quor::RCPtr<SetupItem> findOrCreateSensor(Setup& setup, uint16_t sensorTid, const quor::String& name);
