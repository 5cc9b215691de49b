/*
 * Adds the event manager, the CAN port settings and the LED items that a display type needs,
 * looking for present ones before appending more. The LED part follows the type's LedLayout: first
 * the gauge for single LEDs, then the gauge for rules, whose enabled state depends on whether the
 * first gauge was already there, then the removal of gauge types the layout no longer wants. LED
 * channels read from sources below a CAN port's item, so that code calls ensureConnections itself.
 * The brightness channel is attached to the event manager, which must exist by then.
 */
#include "setup/predefined/led_channels.h"

#include <algorithm>
#include <iterator>

#include "setup/model/can_port_items.h"
#include "setup/predefined/default_screens.h"
#include "setup/predefined/predefined_channel_builder.h"
#include "setup/store/can_identifiers.h"
#include "setup/store/ids.h"

using Builder = PredefinedChannelBuilder;
using Found = Builder::Found;
using Item = Builder::Item;

namespace {

// The channel, its sensor and its gauge share this name, and lookups search by it. With another
// text, existing setups would gain a second event manager.
constexpr const char* eventManager = "EVENT MGR";

// Bit rates of CAN ports, as values of VID_CONNECTION
constexpr int usualBitRate = 2;
constexpr int editionBitRate = 4;

} // namespace

void createEventManager(const Builder& builder) {
    const Item channel = builder.ensureChannel(eventManager).item;
    builder.refer(channel, RID_SENSOR, builder.ensureSensor(TID_EVENT_MGR, eventManager).item);
}

void ensureEventManager(const Builder& builder) {
    constexpr int usualExtendedCode = 0x1801;
    const DisplayTypeInfo& type = builder.type;
    createEventManager(builder);
    Item channel = builder.findChannel(eventManager);
    // An existing setup may lack the CAN code on purpose.
    const bool mayHaveChosen = type.hasPageSelectLegacyCAN && channel.hasValue(VID_IDNUM);
    // The flag above has to be read first: this line gives the channel a VID_IDNUM, after which a
    // fresh channel would look like one from an existing setup.
    builder.setDefault(channel, VID_IDNUM, 1);
    if (!mayHaveChosen) builder.setDefault(channel, VID_EXT_CAN_CODE, usualExtendedCode);
    if (type.hasSelectablePageNumbering) { // only one of the two inputs may be used
        const uint16_t used = type.hasZeroBasedPageSelect ? RID_INPUT : RID_PAGE_SELECT;
        const uint16_t other = type.hasZeroBasedPageSelect ? RID_PAGE_SELECT : RID_INPUT;
        // The other input goes only if the used one is present too. A channel that has just the
        // other one keeps it, rather than ending up with neither.
        if (channel.getReference(used) && channel.findReferenceItem(other)) channel.removeReference(other);
    }
    const Item gauge = ensureGauge(builder, ensureScreen(builder, 0), eventManager, GAUGE_HIDDEN);
    builder.refer(gauge, RID_INPUT, channel);
}

void ensureConnections(const Builder& builder) {
    const Item& info = builder.infoItem();
    const Item root = info.getParent();
    // Each pass adds a connection, which the condition then counts. With two ports and one stored
    // connection the body runs once.
    while (info.itemCount(TID_CONNECTION) < builder.type.nCAN) {
        builder.appendItem(root, EQUIP_EXTERNAL);
        builder.set(builder.appendItem(info, TID_CONNECTION), VID_CONNECTION, usualBitRate);
    }
    // A file may have the settings of a port, but lack the item for its sources.
    uint32_t nodes = 0;
    for (const uint16_t tid : loggerTids) nodes += root.itemCount(tid);
    // With two ports and one item of a type in loggerTids, one more is appended. Surplus items
    // stay.
    for (; nodes < builder.type.nCAN; ++nodes) builder.appendItem(root, EQUIP_EXTERNAL);
}

void ensureSecondConnection(const Builder& builder) {
    constexpr uint64_t possible[] = {1, 2, 4, 6, 7, 8};
    if (builder.type.nCAN < 2) return;
    Item connection = builder.infoItem().getItem(TID_CONNECTION, 1);
    // A listed value is kept, so VID_CAN_LOAD_ENABLED is touched only when the rate is replaced. A
    // 3, for example, becomes 4 on DISPLAY_KLX_JW7 and 2 elsewhere. The item at index 1 comes from
    // ensureConnections, which has to run before this function.
    if (std::ranges::find(possible, connection.getInteger(VID_CONNECTION)) != std::end(possible)) return;
    const bool isEdition = builder.type.id == DISPLAY_KLX_JW7;
    if (isEdition) builder.set(connection, VID_CAN_LOAD_ENABLED, 1);
    builder.set(connection, VID_CONNECTION, isEdition ? editionBitRate : usualBitRate);
}

// ---- LEDs

namespace {

/// Returns the item for sources of the first CAN port. Displays receive the states of their LEDs there.
Item canNode(const Builder& builder) {
    ensureConnections(builder);
    const Item root = builder.infoItem().getParent();
    const Item node = root.getItem(EQUIP_EXTERNAL, 0);
    // ensureConnections accepts items of any type in loggerTids, so the root may still lack an
    // EQUIP_EXTERNAL one here.
    return node ? node : builder.appendItem(root, EQUIP_EXTERNAL);
}

/// Creates a channel for a number in the CAN messages that control the LEDs.
Item ensureCanChannel(Builder& builder, const std::string& name, const LedStateBits& bits) {
    Item source = builder.ensureNamed(canNode(builder), TID_SOURCE, name).item;
    // These values are written on each run, also to a source that the setup already had, so its
    // bits follow the layout. The channel's link to the source is made only when the channel is
    // new.
    builder.set(source, VID_PREDEFINED, 1);
    builder.set(source, VID_READONLY, 1);
    builder.set(source, VID_CAN_DBC_DATA_TYPE, 1);
    builder.set(source, VID_CAN_DBC_START_BIT, bits.offset);
    builder.set(source, VID_CAN_DBC_LENGTH, bits.count);
    builder.set(source, VID_BOOL, 1);
    writeCanId(source, canOutputId, bits.frame);
    return builder.ensureChannel(name, builder.identityScalar(), {source}).item;
}

void ensureLedCanChannels(Builder& builder, const Item& gauge, const LedLayout& layout) {
    const auto ensure = [&](const DisplayLED& led, const char* prefix, const auto& bits, int firstReference) {
        const auto state = bits.find(led.index);
        if (state == bits.end()) return;
        // The LED's index is added to the first reference number: index 3 uses RID_INPUT + 3 for
        // its drive channel and flashReferenceBase + 3 for its flash channel. An LED without bits
        // in the map gets no channel.
        const std::string name = prefix + led.name.text().toUtf8();
        builder.refer(gauge, uint16_t(firstReference + led.index),
                      ensureCanChannel(builder, name, state->second));
    };
    for (const DisplayLED& led : layout.items) {
        ensure(led, "LED_drive_", layout.colourBits, RID_INPUT);
        ensure(led, "LED_flash_", layout.flashBits, layout.flashReferenceBase);
    }
}

void setRange(const Builder& builder, const Item& gauge, const LedLayout& layout) {
    if (!layout.hasBrightnessRange) return;
    builder.setDefault(gauge, VID_MIN, layout.minimumBrightness);
    builder.setDefault(gauge, VID_MAX, layout.maximumBrightness);
}

void ensureColours(const Builder& builder, const Item& gauge, const LedLayout& layout) {
    builder.setEntryCount(gauge, TID_GROUP, layout.items.size());
    for (const Item entry : gauge.childRange(TID_GROUP)) builder.setDefault(entry, layout.colourVid, 0);
    for (const DisplayLED& led : layout.items) {
        // Entries are matched by the LED's index, not by its place in the list, and an index
        // without an entry is skipped. For single LEDs the colour is written with set, so it
        // replaces the one stored before.
        const Item entry = gauge.getItem(TID_GROUP, led.index);
        if (!entry || led.role != DisplayLED::Role::Single) continue;
        if (led.fixedColour)
            builder.set(entry, VID_FILL_COLOUR, *led.fixedColour);
        else if (layout.defaultColour)
            builder.set(entry, layout.colourVid, layout.defaultColour);
    }
}

/// Creates the gauge with the settings of LEDs that are configured one by one.
Found ensureLedGauge(Builder& builder, const Item& screen, const LedLayout& layout) {
    // The empty result tells ensureRuleGauge and ensureLeds that there is no such gauge.
    if (!layout.ledGaugeType) return {};
    Found gauge{findGaugeOfType(screen, layout.ledGaugeType), false};
    if (!gauge.item) gauge = {appendGauge(builder, screen, layout.kind, layout.ledGaugeType), true};
    setRange(builder, gauge.item, layout);
    if (layout.flashRateVid) builder.setDefault(gauge.item, layout.flashRateVid, layout.flashRate);
    if (layout.hasCanChannels) ensureLedCanChannels(builder, gauge.item, layout);
    ensureColours(builder, gauge.item, layout);
    return gauge;
}

/// Creates the gauge for LEDs that follow rules. New setups use it instead of `ledGauge`.
void ensureRuleGauge(const Builder& builder, const Item& screen, const LedLayout& layout,
                     const Found& ledGauge) {
    if (!layout.ruleGaugeType) return;
    if (!findGaugeOfType(screen, layout.ruleGaugeType)) {
        const Item gauge = appendGauge(builder, screen, "LEDs", layout.ruleGaugeType);
        // A gauge for single LEDs that was already in the setup stays in charge, and the rule
        // gauge starts disabled. If that gauge is new or absent, rules are enabled. This runs only
        // when the rule gauge is created, so a later switch between the two survives the next
        // update.
        const bool usesRules = !ledGauge.item || ledGauge.isNew;
        builder.set(gauge, VID_ENABLED, usesRules);
        if (ledGauge.item) {
            builder.set(ledGauge.item, VID_ENABLED, !usesRules);
            // The rule gauge takes over the limits of the other gauge, including ones changed from
            // the layout's defaults.
            for (const uint16_t vid : {VID_MIN, VID_MAX})
                if (const auto limit = ledGauge.item.getValueTP<double>(vid)) builder.set(gauge, vid, *limit);
        } else {
            setRange(builder, gauge, layout);
        }
    }
    // A setup with at least one group keeps its groups as they are.
    if (builder.infoItem().itemCount(TID_LED_GROUP) > 0) return;
    const Item group = builder.ensureSensor(TID_LED_GROUP, "All Screens").item;
    builder.set(group, VID_PREDEFINED, 1);
    builder.setText(group, VID_CONNECTOR_JSON, "{pages:[0]}");
}

void removeGauges(const Item& screen, const std::set<uint16_t>& gaugeTypes) {
    // Gauges are collected first so that the children aren't removed while the range is being
    // walked.
    std::vector<Item> removed;
    for (const Item gauge : screen.childRange(TID_GAUGE))
        if (gaugeTypes.contains(uint16_t(gauge.getInteger(VID_GAUGE)))) removed.push_back(gauge);
    for (Item& gauge : removed) gauge.remove();
}

} // namespace

void ensureLeds(Builder& builder) {
    if (!builder.type.leds) return;
    const LedLayout& layout = *builder.type.leds;
    const Item screen = ensureScreen(builder, 0);
    const Found gauge = ensureLedGauge(builder, screen, layout);
    ensureRuleGauge(builder, screen, layout, gauge);
    removeGauges(screen, layout.removedGaugeTypes);
    const uint16_t brightnessReference = builder.type.variableLEDBrightnessRID;
    // Without a gauge for single LEDs, no brightness channel is made, even if the layout has a
    // signal for it.
    if (!brightnessReference || !layout.brightnessSignal || !gauge.item) return;
    const Item channel = ensureCanChannel(builder, "LED_brightness", *layout.brightnessSignal);
    builder.refer(builder.findChannel(eventManager), brightnessReference, channel);
}
