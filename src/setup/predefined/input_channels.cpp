/*
 * Creates the channels and sensors for the inputs that a type of display has, and for its
 * predefined logic. A value goes from an input item through a raw channel with an identity scale
 * to a channel whose sensor converts it. ensureAnalogueInputs() has to run before the functions
 * for battery, internal temperature and thermocouple, because these look up the raw channels by
 * name and don't create them. Some functions write the predefined values again at each run, while
 * others only fill gaps and keep what the user has changed.
 */
#include "setup/predefined/input_channels.h"

#include <array>
#include <cstdio>
#include <span>

#include "framework/base/narrow_cast.h"
#include "framework/base/translate.h"
#include "maths/math_operator_list.h"
#include "setup/predefined/predefined_channel_builder.h"
#include "setup/sensors/sensor_value_names.h"
#include "setup/store/ids.h"

using Builder = PredefinedChannelBuilder;
using Found = Builder::Found;
using Item = Builder::Item;

namespace {

/// Returns the name of an input's item, such as "A03 Raw". Older setups may have "A3 Raw" instead.
std::string inputName(const Builder& builder, uint16_t tid, uint16_t input, const char* ending) {
    const std::string number = std::to_string(input);
    const std::string name = "A" + number + ending;
    // Only a single digit has two forms. Input 3 gives "A3 Raw" if such an item exists and "A03
    // Raw" otherwise, so new setups get the long form. Input 12 gives "A12 Raw" without a search.
    const bool usesLongForm = number.size() < 2 && !builder.find(builder.infoItem(), tid, name);
    return usesLongForm ? "A0" + number + ending : name;
}

Item findRawChannel(const Builder& builder, int input) {
    // A negative number means that the display has no such input, and the callers turn it away
    // before they come here.
    return builder.findChannel(inputName(builder, TID_OUTPUT, quor::narrow_cast<uint8_t>(input), " Raw"));
}

Item findAnalogueInput(const Builder& builder, uint16_t input) {
    // The search goes by number, so an input is found whatever its name is.
    return VM5_findShallow(builder.infoItem().storeItem(), TID_A2D, VID_IDNUM, &input);
}

Item ensureAnalogueInput(const Builder& builder, uint16_t input) {
    if (const Item found = findAnalogueInput(builder, input)) return found;
    std::array<char, 16> name{};
    // Input 10 gives "A2Dx000A". A 16-bit number has at most four hexadecimal digits, so the name
    // takes 8 characters and its end mark fits as well.
    std::snprintf(name.data(), name.size(), "A2Dx%04X", unsigned(input));
    const Item item = builder.appendItem(builder.infoItem(), TID_A2D);
    builder.set(item, VID_IDNUM, input);
    builder.setName(item, name.data());
    return item;
}

struct TablePoint {
    double input;
    double output;
};

// Makes the table hold exactly these points. Entries that exist are overwritten, so changes by the
// user don't last.
void writeTable(const Builder& builder, const Item& table, std::span<const TablePoint> points,
                uint16_t inputVid) {
    builder.setEntryCount(table, TID_FT_IOPAIR, points.size());
    for (size_t index = 0; index < points.size(); ++index) {
        Item point = table.getItem(TID_FT_IOPAIR, uint32_t(index));
        // An entry may still hold its input as a word. It is removed when the input is written as
        // another value, so that the point doesn't have two inputs.
        if (inputVid != VID_FTI_WORD) point.deleteValue(VID_FTI_WORD);
        builder.set(point, inputVid, points[index].input);
        builder.set(point, VID_FTO_DOUBLE, points[index].output);
    }
}

/// Creates the sensor that converts the raw value of an analogue input.
Item ensureScaling(const Builder& builder, const ScaledAnalogue& value) {
    // A bit mask takes precedence over a scale and a table. A mask that exists already keeps its
    // value.
    if (value.bitMask) {
        const Found mask = builder.ensureSensor(TID_BITMASK, value.name);
        if (mask.isNew) builder.set(mask.item, VID_LONG_BITMASK, value.bitMask);
        return mask.item;
    }
    // Without points for a table, the scale is linear. Unlike in ensureMeasured(), the predefined
    // numbers also replace those of an existing scalar.
    if (value.function_raws.empty() || value.function_reals.empty()) {
        const Found scalar = builder.ensureSensor(TID_SCALAR, value.name);
        const bool isMultiplierNew = builder.set(scalar.item, VID_MULTIPLIER, value.scale.m);
        const bool isOffsetNew = builder.set(scalar.item, VID_OFFSET, value.scale.c);
        // The user is told only if an existing scalar has changed, not when a new one gets its
        // first values.
        if (!scalar.isNew && (isMultiplierNew || isOffsetNew))
            builder.report(quor::translate("Updated predefined scaling %0").arg(quor::String(value.name)));
        return scalar.item;
    }
    const Item table = builder.ensureSensor(TID_FUNCTION, value.name).item;
    std::vector<TablePoint> points;
    // The raw values set the number of points, so `function_reals` must have at least as many
    // entries.
    for (size_t index = 0; index < value.function_raws.size(); ++index)
        points.push_back({value.function_raws[index], value.function_reals[index]});
    writeTable(builder, table, points, VID_FTI_DOUBLE);
    builder.set(table, VID_PREDEFINED, 1);
    return table;
}

/// Removes a predefined channel that an older program created. The references to it then lead to `channel`.
void replaceFormerChannel(const Builder& builder, const std::string& formerName, const Item& channel) {
    Item primary = builder.findChannel(formerName);
    // A channel of this name without the predefined mark belongs to the user and stays.
    if (!primary || primary.getInteger(VID_PREDEFINED) != 1) return;
    Item former = builder.find(builder.infoItem(), TID_OUTPUT, formerName);
    if (former != primary) primary.remove(); // `former` is its companion for other units
    const Velmora5::ItemHandle* references = nullptr;
    int32_t count = 0;
    // The references must be collected before `former` is removed, as they are found through it.
    VM5_findAllReferences(former.storeItem(), &references, &count, nullptr);
    // The list is copied, as the store reuses it.
    const std::vector<Velmora5::ItemHandle> found(references, references + count);
    for (const Item reference : found) {
        const auto number = uint16_t(reference.getInteger(VID_RID));
        // The new reference has the number of the old one, so the reader gets the new channel in
        // the same place.
        reference.getParent().createReference(number, VID_NAME, channel);
    }
    // Removed last, when its readers already refer to the new channel.
    former.remove();
}

void ensureScaledAnalogue(const Builder& builder, const ScaledAnalogue& value) {
    const Item rawChannel =
        builder.findChannel(inputName(builder, TID_OUTPUT, value.analogue_channel, " Raw"));
    // The raw channel is preferred. Without one, the channel reads the input item directly, which
    // is created if necessary.
    const Item input = rawChannel ? rawChannel : ensureAnalogueInput(builder, value.analogue_channel);
    const Item channel = builder.ensureChannel(value.name).item;
    builder.refer(channel, RID_INPUT, input);
    builder.setText(channel, VID_UNITS, value.units);
    builder.refer(channel, RID_SENSOR, ensureScaling(builder, value));
    // This comes after the new channel has its input, units and sensor, so redirected readers get
    // a complete channel.
    for (const std::string& formerName : value.formerNames)
        replaceFormerChannel(builder, formerName, channel);
}

} // namespace

void ensureAnalogueInputs(Builder& builder) {
    for (const uint16_t input : builder.type.analogues) {
        const Found sensor = builder.ensureSensor(TID_A2D, inputName(builder, TID_A2D, input, " A/D"));
        // An existing input keeps its number, even if that differs from the display's list.
        if (sensor.isNew) builder.set(sensor.item, VID_IDNUM, input);
        builder.ensureChannel(inputName(builder, TID_OUTPUT, input, " Raw"), builder.identityScalar(),
                              {sensor.item});
    }
    // These come last, because they look for the raw channels made above. Without those, they
    // would refer to the input items directly.
    for (const ScaledAnalogue& value : builder.type.scaledAnalogues) ensureScaledAnalogue(builder, value);
}

void ensureSpeedInputs(Builder& builder) {
    for (uint32_t number = 1; number <= builder.type.nSpeeds; ++number) {
        const std::string text = std::to_string(number);
        const Found input = builder.ensureSensor(TID_SPEED_SSR, "Speed Input " + text);
        // If the input exists, its raw channel isn't checked either, so one that the user has
        // removed doesn't come back.
        if (!input.isNew) continue;
        // On this display, the second speed input has the number 4. Its name and its raw channel
        // still say 2.
        const bool isElsewhere = builder.type.id == DISPLAY_MVK4 && number == 2;
        builder.set(input.item, VID_IDNUM, isElsewhere ? 4 : number);
        builder.ensureChannel("Speed " + text + " Raw", builder.identityScalar(), {input.item});
    }
}

void ensureButtonInputs(Builder& builder) {
    for (const DisplayButton& button : builder.type.buttons) {
        // The input is sought by number, then by name, and created only if both fail. One found by
        // name keeps the number it has.
        Item input = findAnalogueInput(builder, button.id);
        if (!input)
            input = VM5_findUtf8(builder.infoItem().storeItem(), TID_A2D, VID_NAME, button.name.c_str());
        if (!input) {
            input = builder.ensureSensor(TID_A2D, button.name).item;
            builder.set(input, VID_IDNUM, button.id);
        }
        const Item channel = builder.ensureChannel(button.output_name).item;
        // Both references are written at each run, so a different input or sensor chosen for this
        // channel is replaced.
        builder.refer(channel, RID_INPUT, input);
        builder.refer(channel, RID_SENSOR, builder.identityScalar());
    }
}

namespace {

/// Creates a channel for a value with a linear scale. Keeps a scale that the user has changed.
void ensureMeasured(const Builder& builder, const std::string& channelName, const std::string& sensorName,
                    ScaledAnalogue::Scale scale, int input) {
    // The display has no such input, so no channel is created.
    if (input < 0) return;
    const Item channel = builder.ensureChannel(channelName).item;
    // Sensor and input are checked separately, and only a missing one is filled in. A channel with
    // another sensor therefore keeps it and can still get its input.
    if (!channel.getReference(RID_SENSOR)) {
        const Found scalar = builder.ensureSensor(TID_SCALAR, sensorName);
        // A scalar of this name that exists already is used with its own numbers.
        if (scalar.isNew) {
            builder.set(scalar.item, VID_MULTIPLIER, scale.m);
            builder.set(scalar.item, VID_OFFSET, scale.c);
        }
        builder.refer(channel, RID_SENSOR, scalar.item);
    }
    if (!channel.getReference(RID_INPUT)) builder.refer(channel, RID_INPUT, findRawChannel(builder, input));
}

std::string ofModel(const Builder& builder, const char* name) {
    return std::string(name) + " (" + builder.type.name + ")";
}

} // namespace

void ensureBatteryVoltage(const Builder& builder) {
    // The scale gives volts as raw × 0.0043478 + 0.55, so a raw value of 2300 gives about 10.55.
    ensureMeasured(builder, ofModel(builder, "Battery Volts"), ofModel(builder, "Volts"), {0.0043478, 0.55},
                   builder.type.batteryAnalogue);
}

void ensureInternalTemperature(const Builder& builder) {
    ensureMeasured(builder, ofModel(builder, "Internal Temp."), ofModel(builder, "Internal T"),
                   builder.type.internalTemperatureScale, builder.type.internalTempAnalogue);
}

namespace {

using Operator = qtr::DisplayOperator;

/// Corrects the voltage of the thermocouple for the temperature of the display, which is the first input and
/// reads 327 at 0 °C. Each `FirstInput` stands for the next input.
constexpr qtr::MathOperatorEntry coldJunction[] = {
    {Operator::OpenParen},     {Operator::OpenParen},  {Operator::FirstInput}, {Operator::Subtract},
    {Operator::Number, 327.0}, {Operator::CloseParen}, {Operator::Multiply},   {Operator::Number, 0.20625},
    {Operator::CloseParen},    {Operator::Add},        {Operator::FirstInput}};

// Pairs of the corrected raw value and the temperature, both rising: 205 gives 0 and 535 gives
// 100. The inputs are whole numbers, as they are stored as VID_FTI_WORD.
constexpr TablePoint thermocoupleTable[] = {{0, -80},     {65, -30},    {205, 0},    {368, 50},   {535, 100},
                                            {692, 150},   {1085, 300},  {1755, 500}, {2445, 700}, {3109, 900},
                                            {3726, 1100}, {3812, 1135}, {4010, 1200}};

} // namespace

void ensureThermocouple(const Builder& builder) {
    const DisplayTypeInfo& type = builder.type;
    // The correction needs both inputs, so nothing is created if either is absent.
    if (type.thermocoupleAnalogue < 0 || type.internalTempAnalogue < 0) return;
    const Found maths = builder.ensureSensor(TID_MATHS, ofModel(builder, "Thermocouple CJC"));
    // With 427 from the internal sensor and 500 from the thermocouple, the formula gives (427 -
    // 327) × 0.20625 + 500 = 520.625. It is appended only to a new item, as another run would
    // otherwise add it a second time.
    if (maths.isNew) builder.appendFormula(maths.item, coldJunction);
    const std::string rawName = ofModel(builder, "Thermocouple Raw");
    const auto [raw, isNew] = builder.ensureChannel(rawName);
    // The order matters, because the formula takes the internal temperature first and the
    // thermocouple second.
    bool isChanged = builder.refer(raw, RID_INPUT, findRawChannel(builder, type.internalTempAnalogue));
    // The operator |= evaluates its right side in any case, so this input is written even if the
    // first has changed.
    isChanged |= builder.refer(raw, RID_INPUT + 1, findRawChannel(builder, type.thermocoupleAnalogue));
    // Older programs exchanged the inputs.
    if (isChanged && !isNew)
        builder.report(quor::translate("Corrected the inputs of '%0', which gave wrong temperatures.")
                           .arg(quor::String(rawName)));
    builder.refer(raw, RID_SENSOR, maths.item);

    const Item table = builder.ensureSensor(TID_FUNCTION, ofModel(builder, "Thermocouple")).item;
    // The points are written at each run, so the table always has the predefined ones afterwards.
    writeTable(builder, table, thermocoupleTable, VID_FTI_WORD);
    const Item channel = builder.ensureChannel(ofModel(builder, "Thermocouple")).item;
    // The conversion takes two steps: the raw channel applies the correction, and this channel
    // looks up its result in the table.
    builder.refer(channel, RID_INPUT, raw);
    builder.refer(channel, RID_SENSOR, table);
}

namespace {

/// Makes a logic channel that is on while its input isn't 0. Returns true if anything had to be changed.
bool writeLogic(const Builder& builder, const Item& channel, const Item& sensor) {
    // Each step uses |= and not ||, as a short circuit would skip the remaining values after the
    // first change.
    bool isChanged = builder.refer(channel, RID_SENSOR, sensor);
    isChanged |= builder.set(channel, VID_LONG, 0);
    isChanged |= builder.set(channel, VID_TIME_DELAY_MS, 0);
    // The latch is written only for displays that can have it.
    if (builder.type.hasLogicChannelLatch.canBeAvailable()) isChanged |= builder.set(channel, VID_LATCH, 0);
    // The count comes first, so that the group fetched below exists and is the only one.
    isChanged |= builder.setEntryCount(sensor, TID_GROUP, 1);
    const Item condition = sensor.getItem(TID_GROUP, 0);
    isChanged |= builder.set(condition, VID_COMPARATOR, int(Comparator::NotEqual));
    isChanged |= builder.set(condition, VID_LOGIC, 0);
    isChanged |= builder.set(condition, VID_DOUBLE, 0);
    return isChanged;
}

/// Sets the channel's first input, and removes the inputs after the second one.
bool writeLogicInput(Item channel, const std::string& input) {
    // The first two inputs may stay. Numbers from RID_SENSOR on aren't inputs and are left alone.
    constexpr uint64_t firstSurplus = RID_INPUT + 2;
    // The references are collected first and removed after the loop, so the children don't change
    // while they are walked through.
    std::vector<Item> surplus;
    for (const Item reference : channel.childRange(TID_REFERENCE)) {
        const uint64_t number = reference.getInteger(VID_RID);
        const bool isSurplus = number >= firstSurplus && number < RID_SENSOR;
        // A reference whose VID_REF is 0 is removed whatever its number, even if it is the first
        // input.
        if (isSurplus || reference.getInteger(VID_REF) == 0) surplus.push_back(reference);
    }
    for (Item& reference : surplus) reference.remove();

    // Looked up after the removal, so a first input that was just removed counts as missing and is
    // written again below.
    const Item reference = channel.findReferenceItem(RID_INPUT);
    const bool isRight = reference && reference.getInteger(VID_REF) == TID_OUTPUT &&
                         reference.getUtf8String(VID_NAME) == input;
    // The reference is written by name, so no item of the channel is needed here.
    if (!isRight) channel.setReferenceByText(RID_INPUT, TID_OUTPUT, VID_NAME, quor::String(input));
    return !isRight || !surplus.empty();
}

} // namespace

void ensureLogicChannels(const Builder& builder) {
    for (const PredefinedLogic& logic : builder.type.predefinedLogic) {
        const Found channel = builder.ensureChannel(logic.name);
        // The sensor has the same name as the channel. They differ in their type of item.
        const Item sensor = builder.ensureSensor(TID_ALARM, logic.name).item;
        bool isChanged = writeLogic(builder, channel.item, sensor);
        // Kept apart from the call above so that both always run, whatever the first returns.
        isChanged |= writeLogicInput(channel.item, logic.input);
        // A new channel also counts as changed, but only corrections to an existing one are worth
        // a message.
        if (isChanged && !channel.isNew)
            builder.report(
                quor::translate("Updated predefined logic channel '%1'.").arg(quor::String(logic.name)));
    }
}
