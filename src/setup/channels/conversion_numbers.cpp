#include "setup/channels/conversion_numbers.h"

#include <array>

#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/unified_channel.h"
#include "setup/model/setup.h"
#include "setup/sensors/sensor_items.h"

using quor::units::UnitID;
using quor::units::UnitScaling;

namespace {

using Number = ChannelLimits::Number;
using Kind = ChannelLimits::Kind;

/// Of a table that nobody has edited. They are 0 and 100 in the units of the source, whichever came first.
std::array<double, 2> newEnds(const UnitScaling& input) {
    return {convertLimit(0, input), convertLimit(100, input)};
}

bool isNewTable(const SetupItemAdaptor& sensor, const UnitScaling& input) {
    const auto ends = newEnds(input);
    if (!isIdentityFunctionTable(sensor) || sensor.hasValue(VID_INTERPOLATE) ||
        sensor.itemCount(TID_FT_IOPAIR) != ends.size())
        return false;
    const auto at = [&](uint32_t index) {
        return sensor.getItem(TID_FT_IOPAIR, index).getValueOr<double>(VID_FTI_DOUBLE, 0);
    };
    return at(0) == ends[0] && at(1) == ends[1];
}

void startTable(const SetupItemAdaptor& table, const UnitScaling& input) {
    const auto ends = newEnds(input);
    for (uint32_t index = 0; index < ends.size(); ++index)
        for (const uint16_t vid : {VID_FTI_DOUBLE, VID_FTO_DOUBLE})
            table.getItem(TID_FT_IOPAIR, index).changeValueT<double>(vid, ends.at(index));
}

void convertTable(const SetupItemAdaptor& table, const UnitScaling& input, const UnitScaling& output) {
    for (const SetupItemAdaptor point : table.childRange(TID_FT_IOPAIR)) {
        const bool isCode = point.hasValue(VID_RAW_VALUE_64) || !point.hasValue(VID_FTI_DOUBLE);
        if (!isCode) Number{point, VID_FTI_DOUBLE, Kind::Value}.convert(input);
        Number{point, VID_FTO_DOUBLE, Kind::Value}.convert(output);
    }
    if (table.hasValue(VID_FTO_DOUBLE)) Number{table, VID_FTO_DOUBLE, Kind::Value}.convert(output);
}

void convertScalar(SetupItemAdaptor scalar, const UnitScaling& input, const UnitScaling& output) {
    if (!input.isIdentity()) Number{scalar, VID_MULTIPLIER, Kind::Factor}.convert(input);
    if (output.isIdentity()) return;
    setSensorMultiplier(scalar, convertLimit(getSensorMultiplier(scalar), {output.m, 0}));
    setSensorOffset(scalar, convertLimit(getSensorOffset(scalar), output));
}

} // namespace

bool passesInputOn(const SetupItem& channel) {
    const SetupItemAdaptor sensor = channel.getReference(RID_SENSOR).get();
    return (isIdentityScalar(sensor) || isIdentityFunctionTable(sensor)) && !isSensorShared(channel);
}

ConversionNumbers::ConversionNumbers(UnifiedChannel& channel) : channel(channel), former(currentUnits()) {
    const auto input = findUnitsConversion(channel.getSetup(), former.read, former.input);
    isTableNew = isNewTable(channel.sensorItem().get(), input.value_or(UnitScaling()));
}

ConversionNumbers::Units ConversionNumbers::currentUnits() const {
    const SetupItem& item = *channel.item();
    Units units;
    if (const SetupChannel* const primary = channel.setupChannel())
        units.read = primary->sourceDisplayUnits();
    units.input = getInputUnits(item);
    if (units.input.isEmpty()) units.input = units.read;
    units.output = UnitID::fromText(item.getString(VID_UNITS));
    if (units.output.isEmpty() && passesInputOn(item)) units.output = units.input;
    return units;
}

void ConversionNumbers::follow() const {
    SetupItem& item = *channel.item();
    const SetupItemAdaptor sensor = item.getReference(RID_SENSOR).get();
    const bool isScaled = isScalarSensorItem(sensor) && !isIdentityScalar(sensor);
    if (item.isPredefined() || isSensorFromLibrary(item) || !(isScaled || isFunctionTableSensorItem(sensor)))
        return;

    const Units now = currentUnits();
    const auto scaling = [&](const UnitID& from, const UnitID& to) {
        return findUnitsConversion(channel.getSetup(), from, to).value_or(UnitScaling());
    };
    const UnitScaling input = scaling(former.input, now.input);
    if (isTableNew) {
        startTable(sensor, scaling(now.read, now.input));
    } else {
        // A CAN signal is scaled as its sender tells: there, the user only names the units.
        const UnitScaling output = channel.isSourceCan() ? UnitScaling() : scaling(former.output, now.output);
        if (input.isIdentity() && output.isIdentity()) return;
        const SetupItemAdaptor own = unshareSensor(item).get();
        isScaled ? convertScalar(own, input, output) : convertTable(own, input, output);
    }
    // Whoever looks after the numbers of readers mustn't convert them once more.
    if (const SetupItemAdaptor reference = item.findReferenceItem(RID_INPUT).get(); reference)
        if (!input.isIdentity()) labelLimits(reference, now.input);
}
