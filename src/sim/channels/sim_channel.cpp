/*
 * Ties a channel to its simulated value and to the waveform that drives it. The waveform's
 * settings live in items nested in the channel's setup item, and `generator` works on a copy of
 * them that is renewed after each node event. Setters write one setting to the item in an undo
 * scope and renew the copy at once. On each update, the generator's number for the given time goes
 * through the same path as a value set by hand. The channel may vanish while this object lives, so
 * access to the value starts with a check that the item is still valid.
 */
#include "sim/channels/sim_channel.h"

#include <cmath>

#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "framework/services/help_ids.h"
#include "framework/units/unit_system.h"
#include "maths/setup_script.h"
#include "setup/channels/channel_scaling.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/setup_channel.h"
#include "setup/model/setup.h"
#include "setup/model/setup_node_event.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"
#include "widgets/properties/bool_policies.h"
#include "widgets/properties/choice_policies.h"
#include "widgets/properties/integer_policies.h"
#include "widgets/properties/properties.h"
#include "widgets/properties/real_property_policy.h"
#include "widgets/properties/string_policies.h"

using quor::String;
using quor::translate;
using quor::Variant;

namespace {

// A renamed channel gets another key, and so doesn't take its old mark along.
String watchKey(const Channel& channel) {
    return "sim/watch/" + channel.name();
}

// Missing items or values fall back to the defaults of WaveformSettings, so a channel without a
// stored waveform can be read without adding anything to the setup.
WaveformSettings storedWaveform(const SetupItem& channel) {
    const WaveformSettings usual;
    const auto simulator = channel.itemAt(TID_SIMULATOR, 0);
    const auto stored = simulator ? simulator->itemAt(TID_WAVEFORM, 0) : nullptr;
    if (!stored) return usual;
    // The rate is read as a double because changeWaveform() writes it as one, and the Variant
    // turns it back into an unsigned integer.
    return {.type = stored->getValueOr<WaveformType>(VID_WAVEFORM_TYPE, usual.type),
            .enabled = stored->getBool(VID_ENABLED, usual.enabled),
            .rate = Variant(stored->getValueOr<double>(VID_RATE, usual.rate)).toUInt(),
            .step = stored->getValueOr<double>(VID_STEP_DOUBLE, usual.step),
            .minimum = stored->getValueOr<double>(VID_MIN, usual.minimum),
            .maximum = stored->getValueOr<double>(VID_MAX, usual.maximum),
            .formula = stored->getString(VID_MATH_FUNCTION)};
}

/// Returns the error or the warning about a waveform's formula; empty if there is none.
String describeFormulaFault(const WaveformSettings& waveform) {
    if (waveform.type != WaveformType::Formula || waveform.formula.empty()) return {};
    // The search for warnings starts only if the formula has no error, so an error takes
    // precedence.
    const String error = SimWaveform(waveform).formulaError();
    return error.empty() ? qtr::warningOfScript(waveform.formula) : error;
}

bool isWholeNumber(const Variant& value, int number) {
    const bool isReal = value.type() == Variant::Type::Double || value.type() == Variant::Type::Float;
    return value.isNumber() && !isReal && value.toInt64() == number;
}

} // namespace

bool isChannelWatched(const Channel& channel) {
    // A stored value that can't be read as a boolean counts as not watched.
    return quor::appSettings().getValue(watchKey(channel), false).tryBool().value_or(false);
}

bool isWaveformEvent(const SetupNodeEvent& event) {
    return event.getTid() == TID_SIMULATOR || event.getTid() == TID_WAVEFORM;
}

// The channel must have a setup channel. Its item remains the source of the settings for as long
// as this object exists.
SimChannel::SimChannel(Channel& channel) : shown(&channel), valueItem(channel.setupChannel()->item()) {
    valueItem->addListener(this);
    reload();
}

SimChannel::~SimChannel() {
    valueItem->removeListener(this);
}

void SimChannel::onNodeEvent(const SetupNodeEvent&) {
    // The copy must be renewed before the signal, or listeners would still read the old waveform.
    reload();
    changed.emit();
}

void SimChannel::reload() {
    generator.setSettings(storedWaveform(*valueItem));
}

// Null here is how the other methods notice that the channel has been removed, so they must test
// the result before use.
SetupChannel* SimChannel::valueChannel() const {
    return valueItem->isValid() ? valueItem->getChannel() : nullptr;
}

String SimChannel::name() const {
    return shown ? shown->displayName() : String();
}

// A channel "Speed" with the units "km/h" gives "Speed [km/h]"; without units, the name stands
// alone.
String SimChannel::label() const {
    if (!valueChannel()) return name();
    const String units =
        valueItem->getSetup().getUnitSystem()->abbreviationOf(valueChannel()->displayUnits());
    return units.empty() ? name() : name() + " [" + units + "]";
}

String SimChannel::comment() const {
    return valueItem->getString(VID_COMMENT);
}

bool SimChannel::isWatched() const {
    return shown && isChannelWatched(*shown);
}

void SimChannel::setWatched(bool isOn) {
    if (shown) quor::appSettings().setValue(watchKey(*shown), isOn);
}

// ---- The value

Variant SimChannel::value() const {
    return valueChannel() ? getCurrentValue(*valueChannel()) : Variant(0.0);
}

void SimChannel::setValue(const Variant& value) {
    if (valueChannel()) setCurrentValue(*valueChannel(), value);
}

// Writes to the display channel instead of the value channel, as the number is in the units of the
// former. Nothing happens if either the channel or its display channel is null.
void SimChannel::setShownValue(double number) {
    if (SetupChannel* const display = shown ? shown->displayChannel() : nullptr)
        setCurrentValue(*display, number);
}

String SimChannel::valueText() const {
    if (!valueChannel()) return {};
    const Variant current = value();
    if (current.isEmpty()) return "-";
    // Names for values take precedence: an on/off channel is formatted as a boolean only if it has
    // none.
    const bool hasNames = valueChannel()->scaling().bitStrings.has_value();
    return formatChannelValue(*valueChannel(), !hasNames && isOnOff() ? Variant(current.toBool()) : current);
}

bool SimChannel::isSettable() const {
    return valueChannel() && takesValue(*valueChannel());
}

bool SimChannel::isOnOff() const {
    if (!valueChannel() || valueChannel()->flags() & ChannelFlag::ErrorText) return false;
    const ValueRange ends = getValueRange(*valueChannel());
    return isWholeNumber(ends.low, 0) && isWholeNumber(ends.high, 1);
}

// A switch has no range, and neither has a channel whose limits aren't both numbers.
std::optional<SimChannel::Range> SimChannel::range() const {
    if (!isSettable() || isOnOff()) return std::nullopt;
    const ValueRange ends = getValueRange(*valueChannel());
    if (!ends.low.isNumber() || !ends.high.isNumber()) return std::nullopt;
    const Range numbers{ends.low.toDouble(), ends.high.toDouble()};
    // The difference also shows limits that are no use for a knob. Limits of 5 and 5 give 0, and
    // two finite limits near the ends of the double range, one negative and one positive, overflow
    // to infinity; both cases return no range.
    const double span = numbers.maximum - numbers.minimum;
    return std::isfinite(span) && span != 0 ? std::optional(numbers) : std::nullopt;
}

uint64_t SimChannel::valueCount() const {
    return valueChannel() ? getValueCount(*valueChannel()) : 0;
}

std::vector<std::pair<String, Variant>> SimChannel::valueList() const {
    std::vector<std::pair<String, Variant>> names;
    if (!valueChannel() || !valueChannel()->scaling().bitStrings) return names;
    // A lower limit below zero means that the masks stand for signed numbers. A 64-bit mask with
    // all bits set is then listed as -1 instead of a huge positive number.
    const bool isSigned = getValueRange(*valueChannel()).low < Variant(0);
    for (const BitStringEntry& entry : valueChannel()->scaling().bitStrings->items)
        names.emplace_back(entry.string, isSigned ? Variant(int64_t(entry.mask)) : Variant(entry.mask));
    return names;
}

// ---- The waveform

String SimChannel::waveformTypeText() const {
    return waveform().type == WaveformType::None ? String("-") : SimWaveform::typeName(waveform().type);
}

// Writes one setting, chosen by a pointer to the member, and leaves the others alone. The
// comparison reads the item itself and not the generator's copy. A value equal to the stored one,
// or to the default if none is stored, makes no undo step.
template <class Value>
void SimChannel::changeWaveform(Value WaveformSettings::* setting, const Value& value, uint16_t vid,
                                const char* undoText) {
    if (!valueChannel() || storedWaveform(*valueItem).*setting == value) return;
    const SetupUndoScope scope(*valueItem, translate(undoText).arg(name()));
    const auto stored = valueItem->firstItem(TID_SIMULATOR)->firstItem(TID_WAVEFORM);
    // Strings are stored as UTF-8. One-byte settings such as a bool keep their type, and the
    // others become doubles, which is how storedWaveform() reads them. A double holds any 32-bit
    // rate exactly.
    if constexpr (std::same_as<Value, String>)
        stored->setUtf8(vid, value.toUtf8());
    else
        stored->insertValueT<std::conditional_t<sizeof(Value) == 1, Value, double>>(vid, value);
    reload(); // the setup reports the change only later
}

void SimChannel::setWaveformType(WaveformType type) {
    changeWaveform(&WaveformSettings::type, type, VID_WAVEFORM_TYPE, "Set Waveform Type for %1");
}

void SimChannel::setWaveformEnabled(bool isEnabled) {
    changeWaveform(&WaveformSettings::enabled, isEnabled, VID_ENABLED, "Set Waveform Enabled for %1");
}

void SimChannel::setWaveformRate(uint32_t milliseconds) {
    changeWaveform(&WaveformSettings::rate, milliseconds, VID_RATE, "Set Waveform Rate for %1");
}

void SimChannel::setWaveformStep(double step) {
    changeWaveform(&WaveformSettings::step, step, VID_STEP_DOUBLE, "Set Waveform Step for %1");
}

void SimChannel::setWaveformMinimum(double minimum) {
    changeWaveform(&WaveformSettings::minimum, minimum, VID_MIN, "Set Waveform Minimum for %1");
}

void SimChannel::setWaveformMaximum(double maximum) {
    changeWaveform(&WaveformSettings::maximum, maximum, VID_MAX, "Set Waveform Maximum for %1");
}

void SimChannel::setWaveformFormula(const String& formula) {
    changeWaveform(&WaveformSettings::formula, formula, VID_MATH_FUNCTION, "Set Waveform Formula for %1");
}

void SimChannel::defineProperties(Properties& set) {
    const auto add = [&](const quor::HelpIdData& help, auto setting, auto setter, auto policy) {
        const auto getter = [this, setting] { return waveform().*setting; };
        return set.addAccessorProperty(quor::objectAccessor(this, getter, setter), policy,
                                       makePropInfo({translate("Waveform"), "waveform", {}}, help));
    };
    // The conditions below hold the item instead of `this`, so they don't depend on this object's
    // lifetime. They read the item again at each call and thus follow a change of type at once.
    const auto type = [item = valueItem] { return storedWaveform(*item).type; };
    const auto hasWaveform = [type] { return type() != WaveformType::None; };
    const auto isFormula = [type] { return type() == WaveformType::Formula; };
    // A sine shows the step and both limits, a formula shows its text instead, and without a
    // waveform the type is the only setting left.
    const auto hasLimits = [=] { return hasWaveform() && !isFormula(); };
    using Settings = WaveformSettings;
    using quor::helpId;
    const quor::RealPropertyPolicy number;
    quor::RealPropertyPolicy step;
    // For a sine or cosine the step is an angle in degrees; for other types it has no unit. As a
    // function, it answers for the type at the time of the call.
    step.kind = [type]() -> quor::units::NumberKind {
        if (type() != WaveformType::Sine && type() != WaveformType::Cosine) return {};
        return {.unit = quor::units::UnitID::fromText("angle:deg")};
    };

    add(helpId("SimChannel/waveformMode"), &Settings::type, &SimChannel::setWaveformType,
        quor::ChoicePolicy<WaveformType>(SimWaveform::typeNames()));
    add(helpId("SimChannel/waveformEnabled"), &Settings::enabled, &SimChannel::setWaveformEnabled,
        quor::BoolPropertyPolicy())
        ->setVisibleWhen(hasWaveform);
    add(helpId("SimChannel/waveformRate"), &Settings::rate, &SimChannel::setWaveformRate,
        quor::UnsignedIntPolicy())
        ->setVisibleWhen(hasWaveform);
    add(helpId("SimChannel/waveformStep"), &Settings::step, &SimChannel::setWaveformStep, step)
        ->setVisibleWhen(hasLimits);
    add(helpId("SimChannel/waveformMinimum"), &Settings::minimum, &SimChannel::setWaveformMinimum, number)
        ->setVisibleWhen(hasLimits);
    add(helpId("SimChannel/waveformMaximum"), &Settings::maximum, &SimChannel::setWaveformMaximum, number)
        ->setVisibleWhen(hasLimits);
    add(helpId("SimChannel/waveformFormula"), &Settings::formula, &SimChannel::setWaveformFormula,
        quor::StringPropertyPolicy())
        ->setVisibleWhen(isFormula);
    const auto fault = [item = valueItem] { return describeFormulaFault(storedWaveform(*item)); };
    // Has no setter, so it just reports. The same function supplies the text and the visibility,
    // which hides the row while there is no fault.
    set.addAccessorProperty(
           quor::PropertyAccessor<String>{fault, {}, {}}, quor::ReadOnlyStringPolicy(),
           makePropInfo({translate("Waveform"), "waveform", {}}, helpId("SimChannel/formulaFault")))
        ->setVisibleWhen([fault] { return !fault().empty(); });
}

bool SimChannel::updateWaveform(uint32_t time) {
    const std::optional<double> next = valueChannel() ? generator.update(time) : std::nullopt;
    if (!next || !isSettable()) return false;
    // Compares what the channel yields before and after, not the number that was set. If a channel
    // yields 3 and still yields 3 after being set to 3.2, the result is false.
    const Variant before = value();
    setValue(*next);
    return value() != before;
}
