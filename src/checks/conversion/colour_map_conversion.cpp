/*
 * Turns colour function tables into colour gradients, for gauges whose colour comes from a channel
 * with such a table. The work has two phases: collectGauges notes which source gauge belongs to
 * which channel, and convert later looks the gauge up and builds the replacement in the target.
 * The shared state is channelsByGauge, keyed by the store handle of the source gauge, so a gauge
 * has to be collected before it is converted. A conversion finds or creates a named preset,
 * appends a hidden output that uses it, links the copied gauge to that output and finally links
 * the output to the input of the old channel.
 */
#include "checks/conversion/colour_map_conversion.h"

#include "framework/base/translate.h"
#include "framework/models/variant.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/unique_name.h"
#include "setup/sensors/colour_gradient.h"
#include "setup/sensors/function_table.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/ids.h"

using quor::String;
using quor::translate;

namespace {

/// Converts a table to a gradient. The values of the table are colours in the form 0xRRGGBB.
ColourGradient gradientOfTable(const SetupItemAdaptor& sensor) {
    FunctionTable table;
    table.load(sensor);
    ColourGradient gradient{.start = 0, .end = 1};
    // An empty table gives a gradient from 0 to 1 without stops. The return is needed because min
    // and max below must not get an empty range.
    if (table.points.empty()) return gradient;
    const auto inputOf = [](const FunctionTable::Point& point) { return point.raw.toDouble(); };
    gradient.start = inputOf(std::ranges::min(table.points, {}, inputOf));
    gradient.end = inputOf(std::ranges::max(table.points, {}, inputOf));
    const double span = gradient.end - gradient.start;
    for (const FunctionTable::Point& point : table.points) {
        // The colour is stored as a plain number: 16744448 is 0xFF8000, which the shifts split
        // into red 255, green 128 and blue 0.
        const auto rgb = uint32_t(quor::Variant(point.real.toDouble()).toInt64());
        // Stops are positions between 0 and 1, not raw values. With inputs 20, 40 and 100 the span
        // is 80, so the stops are at 0, 0.25 and 1. If all inputs are equal, the span is 0 and the
        // stops go to 0 instead of dividing by zero.
        gradient.addStop({{uint8_t(rgb >> 16), uint8_t(rgb >> 8), uint8_t(rgb)},
                          span > 0 ? (inputOf(point) - gradient.start) / span : 0});
    }
    return gradient;
}

} // namespace

bool ColourMapConversion::collectGauges(const Item& channel) {
    if (channel.getReference(RID_SENSOR).getTid() != TID_FUNCTION) return false;
    const std::vector<Item> users = findUsersInStore(channel);
    // A channel without users gives false, so it isn't reported as serving only warning gauges.
    bool servesOnlyThose = !users.empty();
    // The loop goes on after a foreign user, because later users may still be gauges to note.
    for (const Item& user : users) {
        if (user.getTid() == TID_GAUGE && user.getValueOr<uint16_t>(VID_GAUGE, 0) == GAUGE_WARNING &&
            user.getBool(VID_BOOL, false))
            channelsByGauge[user.storeItem()] = channel;
        else
            servesOnlyThose = false;
    }
    return servesOnlyThose;
}

// The gauge is the one from the source, whose handle is the key of the map. The copy is its
// counterpart that gets the new channel.
void ColourMapConversion::convert(const Item& gauge, const Item& copy) const {
    const auto noted = channelsByGauge.find(gauge.storeItem());
    if (noted == channelsByGauge.end()) return;
    const String name = gauge.getString(VID_NAME);
    const Item input = noted->second.getReference(RID_INPUT);
    if (!input) return context.reportWarning(translate("Failed to find source for gauge '%0'").arg(name));

    // The modifier is created before the input is searched in the target. If the input is missing
    // there, the gauge keeps its gradient channel without an input, and the user gets a warning.
    Item modifier = createModifier(copy, findOrCreateGradient(noted->second.getReference(RID_SENSOR)));
    context.reportInfo(translate("Converted colour function table to colour map for gauge '%0'").arg(name));
    if (const Item found = findInTarget(input))
        modifier.createReference(RID_INPUT, VID_NAME, found);
    else
        context.reportWarning(
            translate("Failed to find source '%0' for gauge '%1'").arg(input.getString(VID_NAME)).arg(name));
}

SetupItemAdaptor ColourMapConversion::findOrCreateGradient(const Item& table) const {
    const std::string name = table.getUtf8String(VID_NAME);
    // Presets are matched by the name of the table, so gauges with the same table share one
    // preset.
    if (const Item known = context.target.findChild(TID_COLOUR_GRADIENT, name)) return known;
    // The first gradient of a setup belongs to all channels without a preset.
    if (context.target.itemCount(TID_COLOUR_GRADIENT) == 0) {
        Item operation = context.append(context.target, TID_COLOUR_GRADIENT);
        operation.setString(VID_NAME, translate("Colour Map Operation"));
        operation.insertValueT<uint8_t>(VID_PREDEFINED, 1);
    }
    Item preset = context.append(context.target, TID_COLOUR_GRADIENT);
    preset.setUtf8(VID_NAME, name);
    gradientOfTable(table).writePresetItem(preset);
    return preset;
}

SetupItemAdaptor ColourMapConversion::createModifier(const Item& gauge, const Item& preset) const {
    const String name = makeUniqueName(
        {.prefix = gauge.getString(VID_NAME) + ".Modifier."},
        [&](const String& wanted) { return bool(context.target.findChild(TID_OUTPUT, wanted.toUtf8())); });
    Item modifier = context.append(context.target, TID_OUTPUT);
    modifier.setString(VID_NAME, name);
    modifier.insertValueT<SensorOutputType>(VID_OUTPUT_TYPE, SensorOutputType::Numeric);
    modifier.insertValueT<uint8_t>(VID_AUTO, 1);
    modifier.insertValueT<uint8_t>(VID_HIDDEN, 1);
    modifier.insertValueT<InputModifierChain::Kind>(VID_NJ_MOD_TYPE, InputModifierChain::Kind::Gradient);

    // The modifier gets the colours of the preset as well as its name. The style is set after
    // reading, so that what was read can't replace it.
    ColourGradient gradient;
    gradient.readPresetItem(preset);
    gradient.style = ColourGradient::Style::SharedPreset;
    gradient.preset = preset.getString(VID_NAME);
    gradient.writeToItem(modifier);
    Item(gauge).createReference(RID_CHANNEL, VID_NAME, modifier);
    return modifier;
}

// Looks for an item of the same type and name, first in the target itself and then in the external
// equipment beside it. Returns an empty adaptor if neither has it.
SetupItemAdaptor ColourMapConversion::findInTarget(const Item& input) const {
    const std::string name = input.getUtf8String(VID_NAME);
    if (const Item found = context.target.findChild(input.getTid(), name)) return found;
    for (const Item port : context.target.getParent().childRange(EQUIP_EXTERNAL))
        if (const Item found = port.findChild(input.getTid(), name)) return found;
    return {};
}
