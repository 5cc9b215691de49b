/*
 * Reads, stores and converts the units of a channel, which are spread over the channel item and
 * its sensor item. Input units are kept in the sensor, except for the types that keepsInputUnits
 * rejects, where the channel holds them. Output units are kept in the channel, and are also
 * written to a sensor that keeps input units. The setters refuse library sensors and call
 * unshareSensor before they write to a sensor, so that other channels keep their units. For
 * conversions, setUnitsConversion takes a scaling from requireUnitsConversion, which throws where
 * findUnitsConversion finds none, and writes it to a scalar sensor.
 */
#include "setup/channels/channel_units.h"

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/foreign_units.h"
#include "setup/channels/units_over_time.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"

using quor::RCPtr;
using quor::String;
using quor::units::UnitID;
using quor::units::UnitScaling;

namespace {

UnitID readUnits(const ValueInterface& item, uint16_t vid) {
    return UnitID::fromText(item.getString(vid));
}

/// False for sensors that several channels may have to share: each channel then stores its own input units.
bool keepsInputUnits(const SetupItemAdaptor& sensor) {
    return !isInstanceBoundSensorType(sensor.getTid()) && sensor.getTid() != TID_FUEL;
}

UnitID sensorUnitsOf(const ValueInterface& channel, const SetupItemAdaptor& sensor) {
    // Units named on the channel win over those of the input. Without a sensor, or with one that
    // counts over time, there is no fallback to input units, so the result may be empty.
    UnitID units = getNamedUnits(channel);
    if (!units.isEmpty() || !sensor || countsOverTime(sensor)) return units;
    // Only sensors that pass on their input have its units.
    if (!isUnitsTransparentSensor(sensor)) return {};
    return keepsInputUnits(sensor) ? readUnits(sensor, VID_INPUT_UNITS) : readUnits(channel, VID_INPUT_UNITS);
}

String unitsUndoName(const char* text, const SetupItem& channel) {
    return quor::translate(text).arg(channel.getString(VID_NAME));
}

} // namespace

const UnitID& unitless() {
    // Static, so that the returned reference stays valid after the call.
    static const UnitID units{"", "unitless"};
    return units;
}

bool hasUnits(const SetupItem& channel) {
    return !(computeChannelFlags(channel) & ChannelFlag::WithoutUnits);
}

UnitID getInputUnits(const SetupItem& channel) {
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    if (!sensor) return {};
    // Must pick the same item that setInputUnits writes to.
    return readUnits(keepsInputUnits(sensor.get()) ? *sensor : channel, VID_INPUT_UNITS);
}

void setInputUnits(SetupItem& channel, const UnitID& units) {
    // The checks come before the undo scope is opened, so a refused call changes nothing.
    if (isSensorFromLibrary(channel))
        throw quor::Exception("Can't set input units on channel with library sensor");
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    if (!sensor) throw quor::Exception("Channel does not have a sensor");
    if (sensor->getTid() == TID_ALARM)
        throw quor::Exception("Each condition of a logic channel has units of its own");
    const SetupUndoScope scope(channel, unitsUndoName("Set input units on channel '%0'", channel));
    // If the sensor holds the units, the channel first gets its own copy, as other channels would
    // change too otherwise. After that, `sensor` may still be the shared item, so only its TID is
    // used below.
    SetupItem& keeper = keepsInputUnits(sensor.get()) ? *unshareSensor(channel) : channel;
    // Output units left in VID_UNITS would hide these, as sensorUnitsOf reads the named units
    // first. This is why they are cleared below. If the keeper is the channel itself, it is just
    // cleared twice.
    keeper.changeString(VID_INPUT_UNITS, units.toText());
    // Sensors that keep units don't store output units.
    if (sensorTypeInfo(sensor->getTid()).keepsUnits)
        for (SetupItem* const item : {&channel, &keeper}) item->changeString(VID_UNITS, {});
}

UnitID getSensorUnits(const SetupItem& channel) {
    return sensorUnitsOf(channel, channel.getReference(RID_SENSOR).get());
}

UnitID getSensorUnits(const SetupItemAdaptor& channel) {
    return sensorUnitsOf(channel, channel.getReference(RID_SENSOR));
}

UnitID getNamedUnits(const ValueInterface& holder) {
    const UnitID units = readUnits(holder, VID_UNITS);
    // The marker for "unitless" is turned into empty units, so callers can't tell it from a
    // missing text here.
    return units == unitless() ? UnitID() : units;
}

void setSensorUnits(SetupItem& channel, const UnitID& units) {
    if (isSensorFromLibrary(channel))
        throw quor::Exception("Can't set sensor units on channel with library sensor");
    // If the call is passed on to setInputUnits, the scope opened there becomes a part of this
    // step.
    const SetupUndoScope scope(channel, unitsUndoName("Set units on channel '%0'", channel));
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    // If the sensor keeps the units, they are those of its input.
    if (sensor && sensorTypeInfo(sensor->getTid()).keepsUnits) return setInputUnits(channel, units);
    const String text = units.toText();
    // Stored in the channel even if it has no sensor, since sensorUnitsOf looks here first.
    channel.changeString(VID_UNITS, text);
    if (sensor && keepsInputUnits(sensor.get())) unshareSensor(channel)->changeString(VID_UNITS, text);
}

ChannelUnitsMode getUnitsMode(const SetupItem& channel) {
    if (!hasUnits(channel)) return ChannelUnitsMode::None;
    // The override wins if both flags are set. If neither is stored, the mode is Convert.
    if (channel.getBool(VID_IS_UNITS_OVERRIDE, false)) return ChannelUnitsMode::Override;
    return channel.getBool(VID_UNITS_PASSTHROUGH, false) ? ChannelUnitsMode::PassThrough
                                                         : ChannelUnitsMode::Convert;
}

void setUnitsMode(SetupItem& channel, ChannelUnitsMode mode) {
    if (!hasUnits(channel)) return;
    // Both flags are written each time, so at most one stays true. Convert clears both, and so
    // does None, which therefore reads back as Convert.
    channel.changeValueT<bool>(VID_IS_UNITS_OVERRIDE, mode == ChannelUnitsMode::Override);
    channel.changeValueT<bool>(VID_UNITS_PASSTHROUGH, mode == ChannelUnitsMode::PassThrough);
}

UnitID getUnitsOverride(const SetupItem& channel) {
    return readUnits(channel, VID_UNITS_OVERRIDE);
}

void setUnitsOverride(SetupItem& channel, const UnitID& units) {
    channel.changeString(VID_UNITS_OVERRIDE, units.toText());
}

bool isUnitsTransparent(const SetupItem& channel) {
    return getSensorUnits(channel).isEmpty() &&
           isUnitsTransparentSensor(channel.getReference(RID_SENSOR).get()) && hasUnits(channel);
}

std::optional<UnitScaling> findUnitsConversion(const Setup& setup, const UnitID& from, const UnitID& to) {
    // No conversion is needed. Calculating it would cause rounding errors.
    if (from == to || from.unit.empty() || to.unit.empty()) return UnitScaling();
    if (hasUnknownFuel(from) || hasUnknownFuel(to)) return std::nullopt;
    const quor::units::UnitsModel& known = setup.getUnitSystem()->effective();
    // One known quantity is enough, and is then used for both units. If both are known, they must
    // agree: a speed can't become a temperature.
    const quor::String& quantity = !from.quantity.empty() ? from.quantity : to.quantity;
    // Neither side names its quantity, so both units are canonicalized before the conversion is
    // looked up.
    if (quantity.empty()) return known.convert(known.canonicalize(from), known.canonicalize(to));
    if (!to.quantity.empty() && to.quantity != quantity) return std::nullopt;
    return known.conversion(quantity, from, to);
}

UnitScaling requireUnitsConversion(const Setup& setup, const UnitID& from, const UnitID& to) {
    if (const std::optional<UnitScaling> scaling = findUnitsConversion(setup, from, to)) return *scaling;
    const quor::units::UnitSystem& units = *setup.getUnitSystem();
    throw quor::Exception(quor::translate("Values in \"%0\" can't be converted to \"%1\".")
                              .arg(units.abbreviationOf(from))
                              .arg(units.abbreviationOf(to)));
}

bool setUnitsConversion(SetupItem& channel, const UnitID& from, const UnitID& to) {
    // Comes first because it may throw, and the sensor must be unchanged in that case.
    const UnitScaling scaling = requireUnitsConversion(channel.getSetup(), from, to);
    SetupItemAdaptor sensor = channel.getReference(RID_SENSOR).get();
    // The comparison is exact. A scalar sensor with multiplier 1.8 and offset 32 is left alone
    // only if the scaling is precisely m = 1.8 and c = 32.
    const bool fits = isScalarSensorItem(sensor) && getSensorMultiplier(sensor) == scaling.m &&
                      getSensorOffset(sensor) == scaling.c && !isSensorReciprocal(sensor);
    if (fits) return false;
    changeSensorType(channel, TID_SCALAR);
    // The adaptor has to be set again, as it still refers to the sensor from before the change of
    // type. Unsharing keeps the new scaling away from other channels.
    sensor = unshareSensor(channel).get();
    setSensorMultiplier(sensor, scaling.m);
    setSensorOffset(sensor, scaling.c);
    // The channel may have got back an earlier scalar sensor, with the reciprocal setting that it
    // had then.
    if (isSensorReciprocal(sensor)) sensor.insertValueT<uint8_t>(VID_RECIPROCAL, 0);
    return true;
}
