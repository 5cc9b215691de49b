#pragma once

#include "setup/model/setup_item.h"

// A channel's sensor is the item that computes its value. RID_SENSOR refers to it. Several channels may share
// a sensor. Each change is an undo step, or a part of the open step.

enum class ScalingKind : uint8_t;

/// Returns the kind of conversion of the channel, even if its sensor is missing.
ScalingKind scalingKindOfChannel(const SetupItem& channel);

/// True if the sensor came from the sensor library. Its settings can't be changed then.
bool isSensorFromLibrary(const SetupItem& channel);
/// True if other channels may use the sensor too. Sensors from the library and predefined sensors always
/// count as shared.
bool isSensorShared(const SetupItem& channel);
/// True if the channel has a sensor that no other channel uses.
bool ownsSensor(const SetupItem& channel);
/// Returns a free name for a new sensor of the channel.
quor::String makeSensorName(const SetupItem& channel, uint16_t sensorTid);

/// Gives the channel a sensor of another TID, and returns it. The old sensor is kept, in case the channel
/// changes back. TID_SENSOR_LIBRARY stands for the channel's last sensor from the library. Throws a
/// quor::Exception if the setup can't have a sensor of this kind.
quor::RCPtr<SetupItem> changeSensorType(SetupItem& channel, uint16_t sensorTid);
/// Gives the channel a copy of a sensor from the library.
void setSensorFromLibrary(SetupItem& channel, const ValueInterface& librarySensor);
/// Makes the channel use the sensor of another channel.
void setSharedSensor(SetupItem& channel, SetupItem& sensor);
/// Gives the channel its own copy of a shared sensor, if possible. Returns the channel's sensor, or null if
/// there is none.
quor::RCPtr<SetupItem> unshareSensor(SetupItem& channel);
/// Gives the channel's sensor the kind and the settings of a copied sensor.
void pasteSensor(SetupItem& channel, const ValueInterface& copied);
/// Deletes the sensor if no other channel uses it, in the caller's undo step.
void removeOwnSensor(const SetupItem& channel);
