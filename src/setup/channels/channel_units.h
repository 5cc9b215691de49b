#pragma once

#include <cstdint>
#include <optional>

#include "framework/units/unit_id.h"
#include "framework/units/unit_scaling.h"
#include "setup/model/setup_item.h"
#include "setup/store/setup_item_adaptor.h"

/// The source of the units in which a channel is shown.
enum class ChannelUnitsMode : uint32_t {
    None,        ///< the channel has no units
    Override,    ///< chosen by the user for this channel
    Convert,     ///< the preferred units of the setup for the quantity
    PassThrough, ///< the units of the sensor
};

/// Marks a value that has no units where a missing text means that they are unknown.
const quor::units::UnitID& unitless();

// Functions for the units of a channel's item. Texts and timers have no units. The changes belong to the
// caller's undo step.

bool hasUnits(const SetupItem& channel);

/// Returns the units of the values that the sensor receives.
quor::units::UnitID getInputUnits(const SetupItem& channel);
/// Sets the input units. If the sensor is shared, the channel gets a copy first. Throws a quor::Exception if
/// there is no sensor, or if it is from the sensor library.
void setInputUnits(SetupItem& channel, const quor::units::UnitID& units);

/// Returns the units of the sensor's results. A sensor that doesn't change values has its input units. For
/// other sensors, the user sets the units.
quor::units::UnitID getSensorUnits(const SetupItem& channel);
quor::units::UnitID getSensorUnits(const SetupItemAdaptor& channel);
/// Returns the output units that a channel or a sensor stores.
quor::units::UnitID getNamedUnits(const ValueInterface& holder);
/// Sets the sensor units. If the sensor is shared, the channel gets a copy first. Throws a quor::Exception if
/// the sensor is from the sensor library.
void setSensorUnits(SetupItem& channel, const quor::units::UnitID& units);

ChannelUnitsMode getUnitsMode(const SetupItem& channel);
void setUnitsMode(SetupItem& channel, ChannelUnitsMode mode);
/// Returns the units for ChannelUnitsMode::Override.
quor::units::UnitID getUnitsOverride(const SetupItem& channel);
void setUnitsOverride(SetupItem& channel, const quor::units::UnitID& units);

/// True if the channel always has the units of its source.
bool isUnitsTransparent(const SetupItem& channel);

/// Returns the conversion from one unit to another, or nothing if there is none. If one of the units is
/// empty, values aren't changed.
std::optional<quor::units::UnitScaling> findUnitsConversion(const Setup& setup,
                                                            const quor::units::UnitID& from,
                                                            const quor::units::UnitID& to);
/// Returns the conversion. Throws a quor::Exception with a message for the user if there is none.
quor::units::UnitScaling requireUnitsConversion(const Setup& setup, const quor::units::UnitID& from,
                                                const quor::units::UnitID& to);
/// Makes the sensor convert values from one unit to another. True if that has changed the sensor. Throws like
/// `requireUnitsConversion`.
bool setUnitsConversion(SetupItem& channel, const quor::units::UnitID& from, const quor::units::UnitID& to);
