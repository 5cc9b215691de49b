/*
 * Gives access to a display's low side drivers, whose settings are stored in gauges on the
 * PAGE_ALL_SCREENS page. A DriverOutput looks up its gauge with item() at each use, so a missing
 * gauge reads as defaults and ignores writes. PWM outputs of one group share their frequency and
 * frequency input: setters write them to the members, and getters read them from groupLeader().
 * defineProperties() wraps these getters and setters for the property form, with further
 * properties that depend on the kind of driver.
 */
#include "features/panels/low_side_drivers.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "framework/services/help_ids.h"
#include "framework/units/unit_system.h"
#include "gauges/gauge_property_table.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/pickers/input_channel_property.h"
#include "widgets/properties/bool_policies.h"
#include "widgets/properties/choice_policies.h"
#include "widgets/properties/integer_policies.h"
#include "widgets/properties/properties.h"
#include "widgets/properties/string_policies.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

bool isVariableFrequencyMode(OutputDriveMode mode) {
    return mode == OutputDriveMode::VariableFrequency || mode == OutputDriveMode::VariableDutyAndFrequency;
}

// Follows the order of the display type and includes drivers that have no gauge on the page.
std::vector<DriverOutput> DriverOutput::listAll(Setup& setup) {
    std::vector<DriverOutput> outputs;
    for (const LowSideDriver& driver : setup.getDisplayType().lowSideDrivers)
        outputs.push_back({setup, driver});
    return outputs;
}

RCPtr<SetupItem> DriverOutput::item() const {
    const RCPtr<SetupItem> page = getPageItem(*setup, PAGE_ALL_SCREENS);
    for (uint32_t place = 0; page && place < page->itemCount(TID_GAUGE); ++place) {
        RCPtr<SetupItem> gauge = page->itemAt(TID_GAUGE, place);
        // Type and number both have to match, so a gauge of another type with the same number
        // isn't taken. If two gauges match, the first one counts.
        if (gauge->getValueTP<uint16_t>(VID_GAUGE) == driver->gaugeType &&
            gauge->getValueTP<uint16_t>(VID_IDNUM) == driver->id)
            return gauge;
    }
    return nullptr;
}

bool DriverOutput::isPwm() const {
    return driver->gaugeType == GAUGE_PWM_DRIVER;
}

// Returns T() if the gauge or the value is missing, which is 0 for numbers and the mode with the
// number 0 for OutputDriveMode.
template <class T>
T DriverOutput::read(uint16_t vid) const {
    const RCPtr<SetupItem> gauge = item();
    return gauge ? gauge->getValueOr<T>(vid, T()) : T();
}

// Fills the gauge's name into the step name, so stepName needs a '%0' where the name should
// appear. The undo scope is opened only once the gauge is found.
template <class T>
void DriverOutput::write(uint16_t vid, T value, const char* stepName) const {
    const RCPtr<SetupItem> gauge = item();
    if (!gauge) return;
    const SetupUndoScope scope(*setup, translate(stepName).arg(gauge->getString(VID_NAME)));
    gauge->changeValueT<T>(vid, value);
}

// ---- Names

String DriverOutput::outputName() const {
    return String(driver->name);
}

String DriverOutput::displayName() const {
    const RCPtr<SetupItem> gauge = item();
    return gauge ? gauge->getString(VID_DISPLAY_NAME) : String();
}

void DriverOutput::setDisplayName(const String& name) const {
    // Setting the same name again returns before an undo scope is opened.
    if (!item() || name == displayName()) return;
    const SetupUndoScope scope(*setup, translate("Set Low Side Driver display name to '%0'.").arg(name));
    item()->setString(VID_DISPLAY_NAME, name);
}

LowSideDriverModelTraits::LowSideDriverModelTraits() {
    // An output without a display name of its own is listed under the name from the display type.
    columns.emplace_back().textGetter = [](const DriverOutput& output) {
        const String name = output.displayName();
        return name.empty() ? output.outputName() : name;
    };
}

// ---- Inputs

RCPtr<SetupItem> DriverOutput::inputChannel() const {
    const RCPtr<SetupItem> gauge = item();
    return InputModifierChain(gauge, RID_INPUT).source();
}

// Reads from the leader, unlike inputChannel(), since the frequency input is common to the group.
RCPtr<SetupItem> DriverOutput::frequencyInput() const {
    const RCPtr<SetupItem> gauge = groupLeader().item();
    return InputModifierChain(gauge, RID_FREQUENCY_INPUT).source();
}

void DriverOutput::setInputChannel(const RCPtr<SetupItem>& channel) const {
    setReferencedChannel(RID_INPUT, {*this}, channel);
}

void DriverOutput::setFrequencyInput(const RCPtr<SetupItem>& channel) const {
    setReferencedChannel(RID_FREQUENCY_INPUT, groupMembers(), channel);
}

// Sets or clears one input in several outputs within one undo step. A null channel clears it. The
// step is named after this output, even if the whole group is changed.
void DriverOutput::setReferencedChannel(uint16_t number, const std::vector<DriverOutput>& outputs,
                                        const RCPtr<SetupItem>& channel) const {
    if (!item()) return;
    const String name = item()->getString(VID_NAME);
    const SetupUndoScope scope(*setup, channel ? translate("Set Low Side Driver '%0' input channel to '%1'.")
                                                     .arg(name)
                                                     .arg(channel->getString(VID_NAME))
                                               : translate("Clear Low Side Driver '%0'").arg(name));
    for (const DriverOutput& output : outputs) {
        const RCPtr<SetupItem> gauge = output.item();
        // This output is known to have a gauge, but another member of the group may lack one.
        if (!gauge) continue;
        // Done for both kinds of input, so a gauge changed here doesn't keep a RID_CHANNEL
        // reference beside the new one.
        gauge->removeReference(RID_CHANNEL);
        setDirectInput(*gauge, number, channel);
    }
}

// ---- Values

OutputDriveMode DriverOutput::mode() const {
    return read<OutputDriveMode>(VID_OUTPUT_DRIVE_MODE);
}

void DriverOutput::setMode(OutputDriveMode newMode) const {
    write(VID_OUTPUT_DRIVE_MODE, newMode, "Set Low Side Driver '%0' mode.");
}

bool DriverOutput::isInverted() const {
    return read<uint8_t>(VID_INVERT) != 0;
}

void DriverOutput::setInverted(bool isOn) const {
    // The type is given explicitly, as it would be deduced as bool from isOn, while isInverted()
    // reads a byte.
    write<uint8_t>(VID_INVERT, isOn, "Set Low Side Driver '%0' invert mode.");
}

uint16_t DriverOutput::duty() const {
    // Limits the value on reading as well, since a setup may hold a number that didn't come from
    // setDuty().
    return std::min(read<uint16_t>(VID_DUTY), fullDuty);
}

void DriverOutput::setDuty(uint16_t percent) const {
    write(VID_DUTY, std::min(percent, fullDuty), "Set Low Side Driver '%0' duty.");
}

uint16_t DriverOutput::frequency() const {
    // The limit is applied in 32 bits, before narrowing. If 65536 were narrowed first, it would
    // become 0 rather than highestFrequency.
    return uint16_t(std::min<uint32_t>(groupLeader().read<uint32_t>(VID_FREQUENCY), highestFrequency));
}

void DriverOutput::setFrequency(uint16_t hertz) const {
    constexpr const char* stepName = "Set Low Side Driver '%0' frequency.";
    if (!item()) return;
    // write() opens a scope for each member. This outer one encloses them, so that the change of a
    // whole group belongs together.
    const SetupUndoScope scope(*setup, translate(stepName).arg(item()->getString(VID_NAME)));
    for (const DriverOutput& member : groupMembers()) member.write<uint32_t>(VID_FREQUENCY, hertz, stepName);
}

uint8_t DriverOutput::frequencySource() const {
    return read<uint8_t>(VID_FREQUENCY_SOURCE);
}

void DriverOutput::setFrequencySource(uint8_t source) const {
    if (!item()) return;
    const SetupUndoScope scope(*setup, String());
    // Source 0 means disabled and is stored by having no value, which frequencySource() reads as 0
    // again. Another number is stored only if it's among the driver's modes, and is otherwise
    // ignored.
    if (source == 0)
        item()->deleteValue(VID_FREQUENCY_SOURCE);
    else if (std::ranges::count(driver->modes, source, &LowSideDriver::Mode::value) > 0)
        item()->changeValueT<uint8_t>(VID_FREQUENCY_SOURCE, source);
}

// ---- Groups

std::vector<DriverOutput> DriverOutput::groupMembers() const {
    // An output that isn't PWM or has no group stands alone, so callers can loop over the result
    // in either case.
    if (!isPwm() || !driver->group) return {*this};
    std::vector<DriverOutput> members = listAll(*setup);
    // This output has the same group as itself, so it stays in the list. Members may lack a gauge.
    std::erase_if(members,
                  [this](const DriverOutput& other) { return other.driver->group != driver->group; });
    return members;
}

bool DriverOutput::groupUsesVariableFrequency() const {
    // The last argument is a projection: the mode() of each member is tested, including that of
    // this output.
    return std::ranges::any_of(groupMembers(), isVariableFrequencyMode, &DriverOutput::mode);
}

// ---- Properties

namespace {

/// Adds a property. `Shown` is the type of the policy's values.
template <class Shown, class Value, class Argument, class Policy>
RCPtr<quor::Property> addDriverProperty(Properties& set, const char* key, const DriverOutput& output,
                                        Value (DriverOutput::*get)() const,
                                        void (DriverOutput::*put)(Argument) const, Policy policy) {
    // The accessor copies the output and the member pointers, so it doesn't depend on the caller's
    // reference. The casts bridge the two types: a mode is read as OutputDriveMode, shown as
    // uint8_t, and cast back before setMode() gets it.
    return set.addAccessorProperty(
        quor::functionAccessor([output, get] { return Shown((output.*get)()); },
                               [output, put](const Shown& value) { (output.*put)(Value(value)); }),
        std::move(policy), gaugeProperty(key, GaugeCategory::Design));
}

/// Adds the property for an input, with a tip of its own.
RCPtr<quor::Property> addDriverInput(Properties& set, const char* key, const char* tipKey, Setup& setup,
                                     const DriverOutput& output, uint16_t number,
                                     void (DriverOutput::*put)(const RCPtr<SetupItem>&) const) {
    using Value = InputChannelPolicy::Value;
    // Works on a copy of the property's description, so the tip set below stays with this
    // property. The same key can then have different tips for PWM and other outputs.
    auto info = std::make_shared<PropInfo>(*gaugeProperty(key, GaugeCategory::Design));
    info->description = quor::helpId(tipKey).tip;
    return set.addAccessorProperty(
        quor::functionAccessor(
            [output, number] {
                // RID_INPUT belongs to the output itself. The other input is shared by the group,
                // so it's read from the leader, as in frequencyInput().
                const DriverOutput holder = number == RID_INPUT ? output : output.groupLeader();
                return Value::ofReference(holder.item(), number);
            },
            [output, put](const Value& channel) { (output.*put)(channel ? channel->item() : nullptr); }),
        InputChannelPolicy(setup), info);
}

/// Adds a property with the units in which the output reads its input. The property is hidden if the channel
/// is displayed in these units.
void addInputUnits(Properties& set, const char* key, Setup& setup, const DriverOutput& output,
                   uint16_t number) {
    // Used both as the value and for the visibility, so the two agree. The setup is captured by
    // reference and has to outlive the property, while the output is copied.
    const auto units = [&setup, output, number] {
        const DriverOutput holder = number == RID_INPUT ? output : output.groupLeader();
        return setup.getUnitSystem()->abbreviationOf(keptInputUnits(holder.item(), number));
    };
    set.addAccessorProperty(quor::functionAccessor(units), quor::ReadOnlyStringPolicy(),
                            gaugeProperty(key, GaugeCategory::Design))
        ->setVisibleWhen([units] { return !units().empty(); });
}

} // namespace

void DriverOutput::defineProperties(Properties& set) const {
    set.addAccessorProperty(quor::fixedAccessor(outputName()), quor::ReadOnlyStringPolicy(),
                            gaugeProperty("gauge/name", GaugeCategory::Design));
    addDriverProperty<String>(set, "gauge/displayName", *this, &DriverOutput::displayName,
                              &DriverOutput::setDisplayName, quor::StringPropertyPolicy());
    addDriverInput(set, "gauge/input",
                   isPwm() ? "LowSideDriverSetupPanel/pwmInput" : "LowSideDriverSetupPanel/input", *setup,
                   *this, RID_INPUT, &DriverOutput::setInputChannel);
    addInputUnits(set, "LowSideDriverSetupPanel/inputUnits", *setup, *this, RID_INPUT);
    // PWM takes precedence: such a driver gets no clock properties, even if it has modes. A driver
    // with neither has just the properties added above.
    if (isPwm())
        definePwmProperties(set);
    else if (!driver->modes.empty())
        defineClockProperties(set);
}

void DriverOutput::definePwmProperties(Properties& set) const {
    using enum OutputDriveMode;
    // The policy works with bytes, so the modes are cast here and addDriverProperty() casts them
    // back.
    const quor::ChoicePolicy<uint8_t> modes({
        {translate("On/Off"), uint8_t(OnOff)},
        {translate("Variable Frequency / Fixed Duty"), uint8_t(VariableFrequency)},
        {translate("Variable Duty / Fixed Frequency"), uint8_t(VariableDuty)},
        {translate("Variable Duty and Frequency"), uint8_t(VariableDutyAndFrequency)},
    });
    addDriverProperty<uint8_t>(set, "gauge/outputDriverMode", *this, &DriverOutput::mode,
                               &DriverOutput::setMode, modes);
    addDriverProperty<uint16_t>(set, "gauge/outputDriverFrequency", *this, &DriverOutput::frequency,
                                &DriverOutput::setFrequency, quor::BoundedIntPolicy(0, highestFrequency))
        ->setEnabledWhen([*this] {
            // With variable duty, the frequency is a fixed number, but the group shares it. If
            // this output uses VariableDuty and another member VariableFrequency, the field is
            // disabled here and enabled for the other one. With OnOff it's disabled in any case.
            return isVariableFrequencyMode(mode()) ||
                   (mode() == VariableDuty && !groupUsesVariableFrequency());
        });
    // Depends on the group rather than on this output's own mode. Even an output set to OnOff can
    // edit the shared input while another member uses a variable frequency.
    addDriverInput(set, "gauge/frequencyInput", "LowSideDriverSetupPanel/pwmFrequencyInput", *setup, *this,
                   RID_FREQUENCY_INPUT, &DriverOutput::setFrequencyInput)
        ->setEnabledWhen([*this] { return groupUsesVariableFrequency(); });
    addInputUnits(set, "LowSideDriverSetupPanel/frequencyUnits", *setup, *this, RID_FREQUENCY_INPUT);
    addDriverProperty<uint16_t>(set, "gauge/outputDriverDuty", *this, &DriverOutput::duty,
                                &DriverOutput::setDuty, quor::BoundedIntPolicy(0, fullDuty))
        ->setEnabledWhen([*this] { return mode() != OnOff; });
    addDriverProperty<bool>(set, "gauge/outputDriverInvert", *this, &DriverOutput::isInverted,
                            &DriverOutput::setInverted, quor::BoolPropertyPolicy());
}

void DriverOutput::defineClockProperties(Properties& set) const {
    // The entry for 0 is added by hand. Choosing it makes setFrequencySource() delete the stored
    // value.
    quor::ChoiceList<uint8_t> clocks{{translate("Disabled"), 0}};
    for (const LowSideDriver::Mode& clock : driver->modes)
        clocks.emplace_back(clock.name.text(), uint8_t(clock.value));
    addDriverProperty<uint8_t>(set, "gauge/frequencyClock", *this, &DriverOutput::frequencySource,
                               &DriverOutput::setFrequencySource, quor::ChoicePolicy<uint8_t>(clocks));
    // The input can only be edited while a clock is chosen. Choosing "Disabled" doesn't clear it,
    // so the channel is still there when a clock is chosen again.
    addDriverInput(set, "gauge/frequencyInput", "LowSideDriverSetupPanel/frequencyInput", *setup, *this,
                   RID_FREQUENCY_INPUT, &DriverOutput::setFrequencyInput)
        ->setEnabledWhen([*this] { return frequencySource() != 0; });
    addInputUnits(set, "LowSideDriverSetupPanel/frequencyUnits", *setup, *this, RID_FREQUENCY_INPUT);
}
