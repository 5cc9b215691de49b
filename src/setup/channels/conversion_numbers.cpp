/*
 * Keeps what the numbers of a channel's own scalar or table mean while the units of its input or
 * output change. The constructor has to run before the change: it notes the units and whether
 * anybody has edited the conversion. After the change, follow() compares the noted units with
 * those of now, and either writes a new conversion afresh or converts the numbers that are there.
 * The functions before the class tell whether a conversion leaves its input as it is, and for
 * which input units its numbers are.
 */
#include "setup/channels/conversion_numbers.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/sensors/function_table.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"

using quor::units::UnitID;
using quor::units::UnitScaling;

namespace {

using Number = ChannelLimits::Number;
using Kind = ChannelLimits::Kind;

/// A conversion that nobody has edited only makes other units of its input. Its table goes from 0 to 100 in
/// those of the source, whichever came first.
struct NewConversion {
    UnitScaling input;  ///< made of what the source gives
    UnitScaling output; ///< made of the input

    // With a source in V, an input in mV and an output in V, `input` has the factor 1000 and
    // `output` 0.001. So the table goes from 0 to 100000, and makes 0 to 100 of that.
    std::array<FunctionTable::Point, 2> points() const {
        const double low = convertLimit(0, input), high = convertLimit(100, input);
        return {{{low, convertLimit(low, output)}, {high, convertLimit(high, output)}}};
    }
    bool isIn(const SetupItemAdaptor& sensor) const;
    void writeTo(SetupItemAdaptor sensor) const;
};

// Compares exactly, unlike makes(): a number that differs at all counts as edited. A scalar has no
// ends, so only `output` matters for it.
bool NewConversion::isIn(const SetupItemAdaptor& sensor) const {
    if (isScalarSensorItem(sensor))
        return getSensorMultiplier(sensor) == output.m && getSensorOffset(sensor) == output.c &&
               !isSensorReciprocal(sensor);
    // Whichever value VID_INTERPOLATE has, its mere presence counts as an edit, and so does a
    // point more or less.
    if (sensor.hasValue(VID_INTERPOLATE) || sensor.itemCount(TID_FT_IOPAIR) != points().size()) return false;
    return std::ranges::equal(sensor.childRange(TID_FT_IOPAIR), points(),
                              [](const SetupItemAdaptor& point, const FunctionTable::Point& start) {
                                  return point.getValueOr<double>(VID_FTI_DOUBLE, 0) ==
                                             start.raw.toDouble() &&
                                         point.getValueOr<double>(VID_FTO_DOUBLE, 0) == start.real.toDouble();
                              });
}

// Meant for a conversion in which isIn() has found a new one: it neither clears a reciprocal nor
// removes further points.
void NewConversion::writeTo(SetupItemAdaptor sensor) const {
    if (isScalarSensorItem(sensor)) {
        setSensorMultiplier(sensor, output.m);
        setSensorOffset(sensor, output.c);
        return;
    }
    for (uint32_t index = 0; const auto& [raw, real] : points()) {
        SetupItemAdaptor point = sensor.getItem(TID_FT_IOPAIR, index++);
        point.changeValueT<double>(VID_FTI_DOUBLE, raw.toDouble());
        point.changeValueT<double>(VID_FTO_DOUBLE, real.toDouble());
    }
}

// The tolerance is relative above 1 and absolute below: 100000 may be off by 0.001, but 0.001 only
// by 0.00000001.
bool isAbout(double left, double right) {
    constexpr double rounding = 1e-8; // of conversions: factors that are typed have fewer digits
    return std::abs(left - right) <= rounding * std::max({std::abs(left), std::abs(right), 1.0});
}

bool makes(const SetupItemAdaptor& sensor, const UnitScaling& output) {
    // The factors are compared by their ratio. Small ones would all seem equal otherwise: 1e-9 and
    // 2e-9 differ by less than the tolerance, but their ratio is 0.5.
    if (isScalarSensorItem(sensor))
        return !isSensorReciprocal(sensor) && isAbout(getSensorMultiplier(sensor) / output.m, 1) &&
               isAbout(getSensorOffset(sensor), output.c);
    // Without interpolation, a table makes steps between its points, and that is more than a
    // change of units even if each point fits.
    if (!isFunctionTableSensorItem(sensor) || !sensor.getBool(VID_INTERPOLATE, true)) return false;
    return std::ranges::all_of(sensor.childRange(TID_FT_IOPAIR), [&](const SetupItemAdaptor& point) {
        return isAbout(output.apply(point.getValueOr<double>(VID_FTI_DOUBLE, 0)),
                       point.getValueOr<double>(VID_FTO_DOUBLE, 0));
    });
}

// Works out the outputs from the inputs, whatever they were before. So it may only be used where
// makes() or isIn() has found that the conversion does nothing else.
void make(SetupItemAdaptor sensor, const UnitScaling& output) {
    if (isScalarSensorItem(sensor)) {
        setSensorMultiplier(sensor, output.m);
        setSensorOffset(sensor, output.c);
        return;
    }
    for (SetupItemAdaptor point : sensor.childRange(TID_FT_IOPAIR))
        point.changeValueT<double>(VID_FTO_DOUBLE,
                                   convertLimit(point.getValueOr<double>(VID_FTI_DOUBLE, 0), output));
}

// Units of different quantities, such as bar and °C, give the identity, so that numbers stay as
// they are. Whoever has to tell this from equal units must ask findUnitsConversion().
UnitScaling scalingBetween(const Setup& setup, const UnitID& from, const UnitID& to) {
    return findUnitsConversion(setup, from, to).value_or(UnitScaling());
}

NewConversion newConversion(const Setup& setup, const UnitID& read, const UnitID& input,
                            const UnitID& output) {
    return {scalingBetween(setup, read, input), scalingBetween(setup, input, output)};
}

void convertTable(const SetupItemAdaptor& table, const UnitScaling& input, const UnitScaling& output) {
    for (const SetupItemAdaptor point : table.childRange(TID_FT_IOPAIR)) {
        // A code isn't an amount in any units, so the input of such a point stays. Its output is
        // converted all the same.
        const bool isCode = point.hasValue(VID_RAW_VALUE_64) || !point.hasValue(VID_FTI_DOUBLE);
        if (!isCode) Number{point, VID_FTI_DOUBLE, Kind::Value}.convert(input);
        Number{point, VID_FTO_DOUBLE, Kind::Value}.convert(output);
    }
    // The table may have an output value of its own besides its points. It is in the same units
    // and has to follow them.
    if (table.hasValue(VID_FTO_DOUBLE)) Number{table, VID_FTO_DOUBLE, Kind::Value}.convert(output);
}

void convertScalar(SetupItemAdaptor scalar, const UnitScaling& input, const UnitScaling& output) {
    if (!input.isIdentity()) Number{scalar, VID_MULTIPLIER, Kind::Factor}.convert(input);
    if (output.isIdentity()) return;
    // The multiplier takes only the factor, and the offset takes the shift as well. From °C to °F,
    // 2 * x + 10 becomes 3.6 * x + 50: 2 * 1.8 is 3.6, and 10 * 1.8 + 32 is 50.
    setSensorMultiplier(scalar, convertLimit(getSensorMultiplier(scalar), {output.m, 0}));
    setSensorOffset(scalar, convertLimit(getSensorOffset(scalar), output));
}

bool hasOwnNumbers(const SetupItem& channel) {
    const uint16_t sensorTid = getReferenceTid(channel, RID_SENSOR);
    return !channel.isPredefined() && !isSensorFromLibrary(channel) &&
           (sensorTid == TID_SCALAR || sensorTid == TID_FUNCTION);
}

} // namespace

// An identity alone isn't enough. If it takes V and its output is named mV, 1 V becomes 1 mV,
// which is another value.
bool passesInputOn(const SetupItem& channel) {
    const SetupItemAdaptor sensor = channel.getReference(RID_SENSOR).get();
    return (isIdentityScalar(sensor) || isIdentityFunctionTable(sensor)) && !isSensorShared(channel) &&
           !renamesInput(channel);
}

bool renamesInput(const SetupItem& channel) {
    const UnitID taken = getInputUnits(channel), given = getNamedUnits(channel);
    if (taken.isEmpty() || given.isEmpty() || taken == given) return false;
    const SetupItemAdaptor sensor = channel.getReference(RID_SENSOR).get();
    // Only units that convert into each other count. An identity from bar to psi renames its
    // input, but one from V to bar doesn't, as scalingBetween() finds nothing to convert there.
    return (isIdentityScalar(sensor) || isIdentityFunctionTable(sensor)) &&
           !scalingBetween(channel.getSetup(), taken, given).isIdentity();
}

void tellInputUnits(SetupItemAdaptor sensor, const SetupItem& channel) {
    constexpr uint16_t kinds[] = {TID_SCALAR, TID_FUNCTION, TID_BIT_STRING, TID_MATHS};
    const bool hasNumbers = std::ranges::count(kinds, sensor.getTid()) != 0;
    // Units that the sensor already tells are kept, since its numbers were made for those.
    if (!hasNumbers || isUnitsTransparentSensor(sensor) || !sensor.getString(VID_INPUT_UNITS).empty()) return;
    // Display Units only name an input that has lost its own.
    UnitID units = lostUnits(channel.findReferenceItem(RID_INPUT).get(),
                             InputModifierChain::skipModifiers(channel.getReference(RID_INPUT)));
    // The sources are tried in turn, each only if those before it know nothing. If none does, the
    // sensor stays without a note.
    if (units.isEmpty()) units = ChannelLimits{channel.storeItem(), RID_INPUT, {}}.units();
    if (units.isEmpty()) units = channel.getChannel()->setupChannel()->sourceDisplayUnits();
    if (units.isEmpty()) return;
    sensor.setString(VID_INPUT_UNITS, units.toText());
    sensor.changeString(VID_UNITS, sensorUnitsText(getNamedUnits(sensor), units));
}

bool hasCodes(const SetupItem& channel) {
    const uint16_t sensorTid = getReferenceTid(channel, RID_SENSOR);
    return sensorTid == TID_BIT_STRING || sensorTid == TID_BITMAP_SEL;
}

bool keepInputUnits(SetupItem& channel, const UnitID& units) {
    UnifiedChannel* const kept = unifiedChannelOfItem(quor::RCPtr<SetupItem>(&channel));
    // Nothing has been changed yet where this returns false, so the caller is free to treat the
    // channel otherwise.
    if (!hasCodes(channel) || !kept || channel.isPredefined() || isSensorFromLibrary(channel)) return false;
    setInputUnits(channel, units);
    updateCompanions(*kept);
    return true;
}

// `former` is worked out from `channel`, so that member has to be declared first.
ConversionNumbers::ConversionNumbers(UnifiedChannel& channel) : channel(channel), former(currentUnits()) {
    const SetupItemAdaptor sensor = channel.sensorItem().get();
    const Setup& setup = channel.getSetup();
    const NewConversion start = newConversion(setup, former.read, former.input, former.output);
    // One that has just been made knows nothing of the channel's units.
    isNew = (NewConversion().isIn(sensor) && !renamesInput(*channel.item())) || start.isIn(sensor);
    // A new conversion counts even if its factor doesn't fit the units, as with an identity that
    // was made before they were known.
    onlyMakesUnits = isNew || makes(sensor, start.output);
}

ConversionNumbers::Units ConversionNumbers::currentUnits() const {
    const SetupItem& item = *channel.item();
    Units units;
    if (const SetupChannel* const primary = channel.setupChannel())
        units.read = primary->sourceDisplayUnits();
    units.input = getInputUnits(item);
    // An input without units of its own is taken to be in those that the source shows.
    if (units.input.isEmpty()) units.input = units.read;
    units.output = getSensorUnits(item);
    const bool passesOn = passesInputOn(item) || sensorTypeInfoOf(channel.sensorItem().get()).keepsUnits;
    // Only a conversion that leaves the units alone can lend those of its input to its output.
    // With any other, the output stays without units, and then isn't converted.
    if (units.output.isEmpty() && passesOn) units.output = units.input;
    return units;
}

bool ConversionNumbers::isUnscaled() const {
    // The second part rests on what the constructor found, the first on the present state.
    // passesInputOn() has its own test for shared sensors.
    return passesInputOn(*channel.item()) || (onlyMakesUnits && !isSensorShared(*channel.item()));
}

void ConversionNumbers::follow() const {
    SetupItem& item = *channel.item();
    const Setup& setup = channel.getSetup();
    const SetupItemAdaptor sensor = item.getReference(RID_SENSOR).get();
    const bool isScalar = isScalarSensorItem(sensor);
    if (!sensor || !hasOwnNumbers(item)) return;

    Units now = currentUnits();
    // Its output then follows the input, and make() below turns it into an identity.
    if (now.output.isEmpty() && onlyMakesUnits) now.output = now.input;
    // What comes without units is the same number under any name.
    const bool isOnlyNamed = former.read.isEmpty() && now.read.isEmpty() && !onlyMakesUnits;
    const UnitScaling input = isOnlyNamed ? UnitScaling() : scalingBetween(setup, former.input, now.input);
    if (isNew) {
        const NewConversion start = newConversion(setup, now.read, now.input, now.output);
        // Made from the units of now rather than converted, so the table again goes from 0 to 100
        // in those of the source. One that fits already is left alone, and stays shared if it was.
        if (!start.isIn(sensor)) start.writeTo(unshareSensor(item).get());
    } else {
        // A CAN signal is scaled as its sender tells: there, the user only names the units.
        const UnitScaling output =
            channel.isSourceCan() ? UnitScaling() : scalingBetween(setup, former.output, now.output);
        // Has to come before unshareSensor(), or a shared sensor would be split without any change
        // to its numbers.
        if (input.isIdentity() && output.isIdentity()) return;
        const SetupItemAdaptor own = unshareSensor(item).get();
        isScalar ? convertScalar(own, input, output) : convertTable(own, input, output);
        // What was rounded on the way would add up, and only an exact one passes its input on.
        if (onlyMakesUnits) make(own, scalingBetween(setup, now.input, now.output));
    }
    // Whoever looks after the numbers of readers mustn't convert them once more.
    const SetupItemAdaptor reference = item.findReferenceItem(RID_INPUT).get();
    // The sensor is fetched again, because `sensor` may still be the shared one, with the numbers
    // from before.
    if (reference && !now.read.isEmpty() && !input.isIdentity() &&
        !isIdentityScalar(item.getReference(RID_SENSOR).get()))
        labelLimits(reference, now.input);
}

bool ConversionNumbers::areOnlyNamed() const {
    const SetupItem& item = *channel.item();
    const Units now = currentUnits();
    const bool isInputSame = scalingBetween(channel.getSetup(), former.input, now.input).isIdentity();
    // These are the cases in which follow() converts the output. From bar to psi, the numbers of
    // an own scalar follow, so this returns false. From bar to °C they can't, and the same number
    // gets another name.
    const bool haveFollowed = !former.output.isEmpty() && !now.output.isEmpty() && hasOwnNumbers(item) &&
                              !channel.isSourceCan() &&
                              findUnitsConversion(channel.getSetup(), former.output, now.output);
    return now.output != former.output && isInputSame && !haveFollowed;
}
