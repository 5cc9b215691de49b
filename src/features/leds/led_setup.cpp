/*
 * Keeps the logic channels that drive a display's LEDs, each tied to its LED by a numbered
 * reference of the LED gauge. Such a channel has a sensor of type TID_ALARM, whose conditions
 * compare inputs with limits: alarm LEDs join several triggers by Or, while a shift light has one
 * input and one limit. The constructor repairs the alarm channels once, then registers for
 * updates. From then on, onEndUpdate repairs them after other edits and emits `changed` when the
 * triggers differ from those announced last. The shift light functions open no undo step of their
 * own.
 */
#include "features/leds/led_setup.h"

#include <algorithm>

#include "framework/base/log.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/logic_terms.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/item_references.h"
#include "setup/model/new_channels.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/sensors/sensor_value_names.h"

using quor::String;
using quor::translate;

namespace {

constexpr LEDSetup::KlxLedId alarmLedIds[] = {LEDSetup::KlxLedId::Left, LEDSetup::KlxLedId::Right};

// Lookup, creation and removal all take the number of the gauge's reference from here, so that
// they agree on it.
uint16_t alarmLedReference(LEDSetup::KlxLedId id) {
    return id == LEDSetup::KlxLedId::Left ? 9 : 10;
}

// Gives null alike for a null channel, a missing sensor and a sensor of another type.
// normaliseAlarmChannel and addAlarmInput use the result unchecked, so the sensor has to be
// ensured before they run.
LEDSetup::Item logicSensorOf(const LEDSetup::Item& channel) {
    const LEDSetup::Item sensor = channel ? channel->getReference(RID_SENSOR) : nullptr;
    return sensor && sensor->getTid() == TID_ALARM ? sensor : nullptr;
}

// The comparison is strict: an input equal to the limit doesn't meet the condition. `next` joins
// it to the condition that follows, so the last one takes None.
void setGreaterThan(SetupItem& condition, double limit, LogicOperator next) {
    condition.changeValueT<LogicOperator>(VID_LOGIC, next);
    condition.changeValueT<Comparator>(VID_COMPARATOR, Comparator::Greater);
    condition.changeValueT<double>(VID_DOUBLE, limit);
}

/// Numbers the inputs without gaps, and gives each its condition. Returns true if a number has changed.
bool normaliseAlarmChannel(const LEDSetup::Item& channel) {
    // Broken references go first, so that they take no number and get no condition below.
    removeBrokenReferences(*channel);
    uint16_t count = 0;
    bool isRenumbered = false;
    // Inputs numbered 1, 3 and 4 become 1, 2 and 3. References with other numbers, such as the
    // sensor, are skipped. The `|=` evaluates its right side each time, so renumbering goes on
    // after the first change.
    for (const LEDSetup::Item& reference : channel->getGroup(TID_REFERENCE)->items())
        if (isInputNumber(reference->getValueOr<uint16_t>(VID_RID, 0)))
            isRenumbered |= reference->changeValueT<uint16_t>(VID_RID, ++count);

    // Input n belongs to the condition at index n - 1. Three inputs give "> 0 Or", "> 0 Or", "> 0
    // None", so the channel is on while at least one input is above 0.
    const quor::RCPtr<SetupGroup> conditions = logicSensorOf(channel)->getGroup(TID_GROUP);
    conditions->resize(count);
    for (uint16_t index = 0; index < count; ++index)
        setGreaterThan(*conditions->itemAt(index), 0,
                       index + 1 == count ? LogicOperator::None : LogicOperator::Or);
    return isRenumbered;
}

void warnOfAlarmChannel(const String& text) {
    quor::logging::Log::write(quor::logging::Level::Warning, text);
}

// Leaves a proper sensor alone. One of another type is removed and replaced, and a missing one is
// created. Throws if there is still no logic sensor afterwards, so callers can rely on it once
// this returns.
void ensureLogicSensor(const LEDSetup::Item& channel) {
    if (logicSensorOf(channel)) return;
    const String name = channel->getString(VID_NAME);
    if (channel->getReference(RID_SENSOR)) {
        warnOfAlarmChannel(
            translate("LEDSetup: Expected channel '%0' to have sensor of type TID_ALARM - rebuilding")
                .arg(name));
        removeOwnSensor(*channel);
    } else {
        warnOfAlarmChannel("Alarm channel did not have a sensor: " + name);
    }
    channel->removeReference(RID_SENSOR);
    changeSensorType(*channel, TID_ALARM);
    if (!logicSensorOf(channel))
        throw quor::InternalException(
            "LEDSetup::validateAlarmChannel: Did not expect sensor creation to fail");
}

// The sensor comes first, because normalising dereferences it. The warning is logged only if an
// input got a new number, not if just the conditions were rewritten.
void validateAlarmChannel(const LEDSetup::Item& channel) {
    ensureLogicSensor(channel);
    if (normaliseAlarmChannel(channel))
        warnOfAlarmChannel(translate("LEDSetup: Fixed-up invalid alarm definition on channel '%0'")
                               .arg(channel->getString(VID_NAME)));
}

/// Adds an input to a channel that `normaliseAlarmChannel` has repaired.
void addAlarmInput(const LEDSetup::Item& channel, const LEDSetup::Item& trigger) {
    // A trigger that the channel already refers to isn't added a second time.
    if (findReferenceItemTo(*channel, *trigger)) return;
    // After normalising, there are as many conditions as inputs, so the count gives the next
    // number: two inputs lead to slot 3. The limit is checked before anything is written.
    const uint32_t slot = logicSensorOf(channel)->itemCount(TID_GROUP) + 1;
    if (slot > RID_LAST_INPUT) throw NoFreeAlarmSlotsException(channel->getString(VID_NAME));
    setSourceItem(channel, uint16_t(slot), trigger);
    // Gives the new input its condition, and turns the operator of the former last condition from
    // None to Or.
    normaliseAlarmChannel(channel);
}

/// Returns the condition of a channel that compares its input with one limit; null for other channels.
LEDSetup::Item limitOf(const LEDSetup::Item& channel) {
    const LEDSetup::Item sensor = logicSensorOf(channel);
    return sensor && sensor->itemCount(TID_GROUP) == 1 ? sensor->itemAt(TID_GROUP, 0) : nullptr;
}

/// Returns the name of the input, even if that channel is missing.
String inputNameOf(const SetupItem& channel) {
    // A lost input still yields a name here, so shiftLightLimit can compare inputs that no longer
    // exist.
    const std::optional<LostChannel> lost = findLostChannel(channel, RID_INPUT);
    return lost ? lost->name : getReferenceName(channel, RID_INPUT);
}

} // namespace

NoFreeAlarmSlotsException::NoFreeAlarmSlotsException(const String& channelName)
    : Exception(translate("No free alarm condition slots for %0").arg(channelName)) {}

// A display without LEDs gets a layout whose gauge type is 0. ledGauge() is then null, and the
// constructor stops before it repairs or listens.
LEDSetup::LEDSetup(Setup& setup)
    : setup(setup), leds(setup.getDisplayType().leds.value_or(LedLayout{.kind = {}, .ledGaugeType = 0})) {
    if (!hasAlarmLeds() || !ledGauge() || setup.getOpenMode() == Setup::OpenMode::Preview) return;
    {
        // The fix is reported only if the change count moved, so a setup in good order opens
        // without a report. The block ends the undo scope before the listener is registered.
        const uint64_t before = setup.getChangeCount();
        const SetupUndoScope scope(setup, translate("Validate LED Setup"));
        for (const KlxLedId id : alarmLedIds) ensureAlarmLed(id);
        if (setup.getChangeCount() != before) setup.reportAutomaticFix();
    }
    // Taken after the repair, so that the first update is compared with the repaired triggers.
    announced = allTriggers();
    setup.addUpdateListener(this);
}

LEDSetup::~LEDSetup() {
    setup.removeUpdateListener(this);
}

// ---- The gauges

LEDSetup::Item LEDSetup::ledGaugeOfClass(uint16_t gaugeType) const {
    // Type 0 stands for a gauge that the layout lacks, so it must not be searched for.
    const Item page = gaugeType ? getPageItem(setup, PAGE_ALL_SCREENS) : nullptr;
    return page ? page->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, gaugeType) : nullptr;
}

bool LEDSetup::isRuleBased() const {
    // With only one kind of gauge, the layout decides. With both, the rule gauge decides by its
    // flag, where a missing flag counts as enabled and a missing gauge as not rule based.
    if (!leds.ledGaugeType) return leds.ruleGaugeType != 0;
    const Item gauge = ruleLedGauge();
    return gauge && gauge->getBool(VID_ENABLED, true);
}

bool LEDSetup::changeType(uint16_t gaugeType) {
    // Excluding 0 matters twice: a type that the layout lacks is 0, and the loop below also reads
    // 0 for a gauge without a type.
    const auto isOfLayout = [this](uint16_t type) {
        return type != 0 && (type == leds.ledGaugeType || type == leds.ruleGaugeType);
    };
    const Item page = getPageItem(setup, PAGE_ALL_SCREENS);
    if (!page || !isOfLayout(gaugeType)) return false;
    const SetupUndoScope scope(setup, translate("Change LED Setup Type"));
    for (const Item& gauge : page->getGroup(TID_GAUGE)->items()) {
        const auto type = gauge->getValueOr<uint16_t>(VID_GAUGE, 0);
        if (isOfLayout(type)) gauge->changeValueT<bool>(VID_ENABLED, type == gaugeType);
    }
    return true;
}

// ---- The channels that belong to LEDs

LEDSetup::Item LEDSetup::ownChannel(uint16_t reference, const String& name) const {
    // The reference alone doesn't prove ownership, as a user's channel can be connected under the
    // same number. The name has to match too.
    const Item gauge = ledGauge();
    const Item channel = gauge ? gauge->getReference(reference) : nullptr;
    return channel && channel->getString(VID_NAME) == name ? channel : nullptr;
}

/// True if the channel belongs to an LED.
bool LEDSetup::isOwn(const SetupItem& channel) const {
    // Dereferences the LED gauge, so callers must have made sure that it exists.
    return channel.getTid() == TID_OUTPUT &&
           (channel.isPredefined() || findReferenceItemTo(*ledGauge(), channel));
}

// A channel that has the name but belongs to no LED is renamed, not taken over. The predefined
// flag lets isOwn recognise the new channel even before the gauge refers to it.
LEDSetup::Item LEDSetup::findOrCreateChannel(const String& name) {
    if (const Item found = setup.findChannelItem(name)) {
        if (isOwn(*found)) return found;
        renameChannelItem(*found, freeChannelName(setup, name));
    }
    const Item channel = addChannel(setup, ChannelKind::Logic, name);
    channel->insertValueT<bool>(VID_PREDEFINED, true);
    return channel;
}

// Searches by name, so it also finds an own channel that the gauge doesn't refer to. The gauge's
// reference is removed only if it leads to this channel; another channel under that number stays
// connected.
void LEDSetup::removeOwnChannel(uint16_t reference, const String& name) {
    const Item channel = setup.findChannelItem(name);
    if (!channel || !isOwn(*channel)) return;
    if (ownChannel(reference, name)) ledGauge()->removeReference(reference);
    // Disconnects the inputs first. Otherwise a CAN input that nothing else reads would be removed too.
    for (const uint16_t input : getReferenceNumbers(*channel)) {
        removeStages(*channel, input);
        channel->removeReference(input);
    }
    removeChannelItem(*channel);
}

// ---- Alarm LEDs

String LEDSetup::alarmLedName(KlxLedId id) {
    return id == KlxLedId::Left ? "Alarm LED Left" : id == KlxLedId::Right ? "Alarm LED Right" : "";
}

LEDSetup::Item LEDSetup::alarmLed(KlxLedId id) const {
    return hasAlarmLeds() ? ownChannel(alarmLedReference(id), alarmLedName(id)) : nullptr;
}

LEDSetup::Item LEDSetup::createAlarmLed(KlxLedId id) {
    const Item gauge = ledGauge();
    if (!hasAlarmLeds() || !gauge || alarmLedName(id).empty()) return nullptr;
    const Item channel = findOrCreateChannel(alarmLedName(id));
    // Has to come before addAlarmInput, which works out its slot from repaired conditions.
    validateAlarmChannel(channel);
    // Read before the reference is replaced. If another channel drove the LED directly, it becomes
    // a trigger of the new channel, and the LED still responds to it.
    const Item former = gauge->getReference(alarmLedReference(id));
    gauge->setReference(alarmLedReference(id), channel);
    if (former && former != channel) addAlarmInput(channel, former);
    return channel;
}

/// Repairs an LED's channel, or makes the channel that older setups lack.
void LEDSetup::ensureAlarmLed(KlxLedId id) {
    // Without a reference there is nothing to repair, and no channel is made for an LED that has
    // no triggers.
    if (!ledGauge()->getReference(alarmLedReference(id))) return;
    createAlarmLed(id);
    refreshAlarmLed(id);
}

void LEDSetup::refreshAlarmLed(KlxLedId id) {
    const Item channel = alarmLed(id);
    if (!channel) return;
    // The repair comes before the triggers are counted, so that broken references are gone by
    // then. If none is left, the channel goes too.
    ensureLogicSensor(channel);
    normaliseAlarmChannel(channel);
    if (ledTriggers(id).empty()) removeOwnChannel(alarmLedReference(id), alarmLedName(id));
}

std::vector<LEDSetup::Item> LEDSetup::ledTriggers(KlxLedId id) const {
    std::vector<Item> triggers;
    if (const Item channel = alarmLed(id))
        for (const uint16_t number : getReferenceNumbers(*channel))
            if (Item trigger = channel->getReference(number)) triggers.push_back(std::move(trigger));
    return triggers;
}

// Searches from the trigger's side, among the references that lead to it. Only those with an input
// number count, so being the LED channel's sensor doesn't make an item a trigger.
bool LEDSetup::isLedTrigger(KlxLedId id, const SetupItem& channel) const {
    const Item led = alarmLed(id);
    return led && channel.isValid() && channel.hasReferrer([&](SetupItem& reference) {
        return reference.getParent() == led && isInputNumber(reference.getValueOr<uint16_t>(VID_RID, 0));
    });
}

void LEDSetup::setLedTrigger(KlxLedId id, SetupItem& channel, bool on) {
    if (!channel.isValid() || on == isLedTrigger(id, channel)) return;
    runAsStep(setup, translate("Edit LED Triggers"), [&] {
        const Item led = createAlarmLed(id);
        if (!led) return;
        // Adding normalises the channel itself. Only removal needs the refresh below, which closes
        // gaps in the numbers and drops a channel without triggers.
        if (on) return addAlarmInput(led, &channel);
        while (const Item reference = findReferenceItemTo(*led, channel)) reference->remove();
        refreshAlarmLed(id);
    });
}

LEDSetup::Triggers LEDSetup::allTriggers() const {
    return {ledTriggers(KlxLedId::Left), ledTriggers(KlxLedId::Right)};
}

/// Repairs the channels of alarm LEDs, as a trigger may have been removed.
void LEDSetup::onEndUpdate(bool hadEvents) {
    if (!hadEvents) return;
    // Only the repair depends on this test. The comparison below also runs during a replay, which
    // is how undo and redo lead to `changed`.
    if (!setup.isReplaying() && setup.allowsSteps()) {
        for (const KlxLedId id : alarmLedIds) {
            if (!alarmLed(id)) continue;
            const SetupUndoScope scope(setup, SetupUndoScope::Mode::Amend);
            refreshAlarmLed(id);
        }
    }
    const Triggers triggers = allTriggers();
    // The new triggers are stored before the signal is emitted, so a handler that causes another
    // update is compared with the current state.
    if (std::exchange(announced, triggers) != triggers) changed.emit();
}

// ---- Shift lights

uint16_t LEDSetup::driveReference(const DisplayLED& led) {
    // A number of 0 means that none is set: the LED at index 0 then uses reference 1, and the one
    // at index 4 uses reference 5.
    return led.number ? led.number : uint16_t(led.index + 1);
}

String LEDSetup::ownChannelName(const DisplayLED& led) {
    return led.channel.empty() ? "LED." + led.name.english() : String(led.channel);
}

LEDSetup::Item LEDSetup::ledAlarmChannel(size_t led) const {
    if (led >= leds.items.size()) return nullptr;
    return ownChannel(driveReference(leds.items[led]), ownChannelName(leds.items[led]));
}

LEDSetup::Item LEDSetup::firstShiftLight() const {
    for (const uint8_t led : leds.shift_lights)
        if (const Item channel = ledAlarmChannel(led); limitOf(channel)) return channel;
    // Only predefined channels count here, as a user's own channel may also have the name of an LED.
    for (const uint8_t led : leds.grid_editable)
        if (const Item channel = ledAlarmChannel(led); limitOf(channel) && channel->isPredefined())
            return channel;
    return nullptr;
}

std::optional<double> LEDSetup::shiftLightLimit(size_t led) const {
    // A null channel gives a null condition, and the `&&` below then stops before the channel is
    // dereferenced. An LED whose limit applies to another input than the first shift light's gives
    // no limit.
    const Item channel = ledAlarmChannel(led), condition = limitOf(channel), first = firstShiftLight();
    const bool isShiftLight = condition && first && inputNameOf(*channel) == inputNameOf(*first);
    return isShiftLight ? condition->getValueTP<double>(VID_DOUBLE) : std::nullopt;
}

LEDSetup::Item LEDSetup::setShiftLightAlarm(const DisplayLED& led, double limit, const Item& input) {
    const Item gauge = ledGauge();
    if (!gauge) return nullptr;
    if (!input) {
        removeOwnChannel(driveReference(led), ownChannelName(led));
        return nullptr;
    }
    const Item channel = findOrCreateChannel(ownChannelName(led));
    const Item sensor = logicSensorOf(channel);
    if (!sensor) throw quor::InternalException("Invalid auto shift light alarm");
    setSourceItem(channel, RID_INPUT, input);
    // Other than one condition would keep limitOf from recognising the channel, so a different
    // number is cleared and rebuilt.
    if (sensor->itemCount(TID_GROUP) != 1) sensor->deleteItems(TID_GROUP);
    setGreaterThan(*sensor->firstItem(TID_GROUP), limit, LogicOperator::None);
    // Connected last, so an input that is refused with an exception leaves the gauge's reference
    // as it was.
    gauge->setReference(driveReference(led), channel);
    return channel;
}

// Start 6000 and increment 250 give 6000, 6250, 6500 and so on, in the order of the layout's list.
// With a null input, each of these LEDs loses its channel instead.
void LEDSetup::populateShiftLights(double start, double increment, const Item& input) {
    double limit = start;
    for (const uint8_t led : leds.shift_lights) {
        setShiftLightAlarm(leds.items.at(led), limit, input);
        limit += increment;
    }
}

void LEDSetup::setShiftLightChannel(const Item& input) {
    // All limits are collected before the first write. Once the first shift light has the new
    // input, the others no longer match it by name, and shiftLightLimit would return nothing for
    // them.
    std::vector<std::pair<uint8_t, double>> limits;
    for (const uint8_t led : leds.grid_editable)
        if (const std::optional<double> limit = shiftLightLimit(led)) limits.emplace_back(led, *limit);
    for (const auto& [led, limit] : limits) setShiftLightAlarm(leds.items[led], limit, input);
}

void plugInLedSetup() {
    addSetupStep(SetupStage::Leds, [](Setup& setup) { setup.attach(std::make_shared<LEDSetup>(setup)); });
}
