#pragma once

#include "setup/model/setup_item.h"

// The sensor of a channel is the item that computes its value; RID_SENSOR leads to it. Channels may share
// one. All changes are undo steps of their own, or parts of the step that is open.

enum class ScalingKind : uint8_t;

/// What kind of conversion the channel has, also when its sensor is missing.
ScalingKind scalingKindOfChannel(const SetupItem& channel);

/// Whether the sensor came from the sensor library. Its settings can't be changed then.
bool isSensorFromLibrary(const SetupItem& channel);
/// Whether others use the sensor too, or could: that of a library counts as shared, and so does one of the
/// setup itself: a predefined one, a colour gradient, the only one of its kind.
bool isSensorShared(const SetupItem& channel);
/// Whether the channel has a sensor that nobody else uses.
bool ownsSensor(const SetupItem& channel);
/// A free name for a sensor of the channel.
quor::String makeSensorName(const SetupItem& channel, uint16_t sensorTid);

/// Gives the channel a sensor of another TID, and answers it. The former sensor is kept: it comes back with
/// its TID. TID_SENSOR_LIBRARY means one from the library: the last that the channel had, or a new scalar.
/// Throws a quor::Exception when the display has no such sensor.
quor::RCPtr<SetupItem> changeSensorType(SetupItem& channel, uint16_t sensorTid);
/// Gives the channel a copy of a sensor of the library.
void setSensorFromLibrary(SetupItem& channel, const ValueInterface& librarySensor);
/// Lets the channel use another channel's sensor.
void setSharedSensor(SetupItem& channel, SetupItem& sensor);
/// Gives the channel a copy of a sensor that others use too, unless a setup has only one of the kind. Answers
/// the channel's sensor; null without one.
quor::RCPtr<SetupItem> unshareSensor(SetupItem& channel);
/// Gives the channel's sensor the settings of another one, which may stand in any store.
void pasteSensor(SetupItem& channel, const ValueInterface& copied);
/// Deletes a sensor that nobody else uses.
void removeOwnSensor(const SetupItem& channel);
