/*
 * Builds, reads and removes the items for one port's data set. A data set is a fixed list of named
 * values; setDataSet turns each into a raw source, a scaled channel that reads it and, for packed
 * values, further channels for single flags or duty cycles. The class stores nothing but the setup
 * and the port: it finds its sources by their item type and port number, and its channels by the
 * prefixes of their sensors' names. So these names and the order of the values matter to saved
 * setups as well.
 */
#include "can/receive/dudaz_z800.h"

#include <array>

#include "can/receive/received_channels.h"
#include "framework/base/exception.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/model/setup.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/can_identifiers.h"

using quor::CanId;
using quor::RCPtr;
using quor::String;

namespace {

// ---- What the unit sends

struct DudazScaling {
    // Builder also uses the name to find a scalar that is already in the setup. A known scalar
    // keeps its stored multiplier, so a change of the number alone wouldn't reach setups that have
    // it.
    const char* name;
    double multiplier;
    uint8_t gain = 0;
};

namespace z800 {

constexpr DudazScaling whole{"Dudaz x1.000000", 1};
constexpr DudazScaling tenths{"Dudaz x0.100000", 0.1};
constexpr DudazScaling hundredths{"Dudaz x0.010000", 0.01};
constexpr DudazScaling thousandths{"Dudaz x0.001000", 0.001};
constexpr DudazScaling percentOfByte{"Dudaz x0.390625", 0.390625};
constexpr DudazScaling doubled{"Dudaz x2.000000", 2};
constexpr DudazScaling upperByte{"Dudaz x1.0 Upper Byte", 1, 9};
constexpr DudazScaling lowerByte{"Dudaz x1.0 Lower Byte", 1, 1};

// The names of the scalings above and of the bit masks must begin with this, as removal recognises
// the channels by it. It also matches maskPrefix, so a test for masks needs the longer prefix.
constexpr const char* sensorPrefix = "Dudaz ";
constexpr const char* maskPrefix = "Dudaz Bitmask ";

/// The names of the flags in a byte, from bit 0. Null for a bit without a meaning.
using FlagNames = std::array<const char*, 8>;

/// The flags of each group, by the group's number.
constexpr FlagNames errorFlags[] = {
    {},
    {"TP_ERR", "MAP_ERR", "AT_ERR", "ER_ERR", "LA1_ERR", "LA2_ERR", "EMAP_ERR", "MAF_ERR"},
    {"BARO_ERR", "FT_ERR", "FP_ERR", "OT_ERR", "OP_ERR", "LAT_G_ERR", "LONG_G_ERR", "SLIP_V_ERR"},
    {"GEAR_V_ERR", "KNOCK_ERR", "EGT1_ERR", "EGT2_ERR", "USER1_ERR", "USER2_ERR", "USER3_ERR", "USER4_ERR"},
    {"BATV_ERR", "ECUT_ERR", "VERT_G_ERR", "GEAR_FORCE_ERR", "DBW_CONT", "DBW_ERR", "DBW_AIM", "DBW_FB"},
    {"TP2_ERR", "TPD_ERR", "TPD2_ERR", "DCSERVO_POS_ER", "DCSERVO_CONT", "STEP_SERV_POS_ERR",
     "STEP_SERV_CONT", "STEMP_OMP_CONT"},
    {"LOW_BAT_ERR", "OVER_BOOST_ERR", "NO_SYNC_ERR", "SYNC_ERR", "NO_REF_ERR", "REF_ERR", "RPM_OVER_ERR",
     "INJ_MAX_DTY_ERR"},
    {"MEM_ERR", "DELTA_BAT", "LA1_HEATER_ERR", "LA2_HEATER_ERR", "LA1_OVER_TEMP", "LA2_OVER_TEMP",
     "LA1_SENS_ERR", "LA2_SENS_ERR"},
    {"USER5_ERR", "USER6_ERR", "USER7_ERR", "USER8_ERR", "EGT5_ERR", "EGT6_ERR", "EGT7_ERR", "EGT8_ERR"},
    {"RESET_TESTMOD", "RESET_SYS", "RESET_NOXTAL", nullptr, "RESET_HALTMON", nullptr, nullptr, "RESET_EXT"},
    {"INJ1_ERR", "INJ2_ERR", "INJ3_ERR", "INJ4_ERR", "INJ5_ERR", "INJ6_ERR", "INJ7_ERR", "INJ8_ERR"},
    {"INJ1_SHORT", "INJ2_SHORT", "INJ3_SHORT", "INJ4_SHORT", "INJ5_SHORT", "INJ6_SHORT", "INJ7_SHORT",
     "INJ8_SHORT"},
    {"INJ1_OPEN", "INJ2_OPEN", "INJ3_OPEN", "INJ4_OPEN", "INJ5_OPEN", "INJ6_OPEN", "INJ7_OPEN", "INJ8_OPEN"},
    {"INJ1_PEAK", "INJ2_PEAK", "INJ3_PEAK", "INJ4_PEAK", "INJ5_PEAK", "INJ6_PEAK", "INJ7_PEAK", "INJ8_PEAK"},
    {"SYNC_LOW", "SYNC_RNT", "SYNC_TRIG", "SYNC_ARM", "REF_LOW", "REF_RNT", "REF_TRIG", "REF_ARM"},
    {},
    {},
    {},
    {},
    {nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, "EGT3_ERR", "EGT4_ERR"},
};

// Row 0 is empty as in errorFlags, so group 0 yields no flags. The last row is 7: a value must not
// ask for group 8.
constexpr FlagNames statusFlags[] = {
    {},
    {"RPM Limit Exceeded", "Launch Control", "Gear Change Ign Cut", "REF/SYNC Synched", "Closed Loop La 1",
     "Closed Loop La 2", "Lambda 1 Cold", "Lambda 2 Cold"},
    {"Overrun Boost", "Alternator Off", "Overrun Fuel Cut", nullptr, nullptr, "ORB Active",
     "ORB Table 2 Active"},
    {"Digital Input 1", "Digital Input 2", "Digital Input 3", "Digital Input 4", nullptr, "Nitrous",
     "Air Con Request", "Dual RPM Limit"},
    {"Traction Control Disable", "Clutch", "Logging Enable", "Beacon Mark", "ORB Enable", "GCIC Request",
     "Ignition Switch", "Brake"},
    {"Shift Down", "Shift Up", "Aux Port/ Spray Bar", "OMP Status", "Spray bar", "Telemetry Control",
     "Power Steer Ovld", "Ground Speed Limit"},
    {"MDD Shift Light 1", "MDD Shift Light 2", "MDD Shift Light 3", "MDD Shift Light 4", "MDD Shift Light 5",
     "MDD Status", "MDD Warn"},
    {"SW Input 1", "SW Input 2", "SW Input 3", "SW Input 4", "SW Input 5", "SW Input 6"},
};

/// The value at one position of a data set.
struct Value {
    String name;
    // Values with flags rely on this default. Their flag channels read the scaled channel, where
    // another multiplier would move the bits.
    DudazScaling scaling = whole;
    // The groups of flags in the value's low and high byte; 0 for none.
    std::array<int, 2> errorGroups{};
    std::array<int, 2> statusGroups{};
    /// The number of the duty cycle in the high byte; 0 for none. The low byte has the next duty cycle.
    int firstDutyCycle = 0;
};

struct Values : std::vector<Value> {
    void add(DudazScaling scaling, std::initializer_list<const char*> names) {
        for (const char* const name : names) push_back({name, scaling});
    }
};

String dutyCycleName(const String& outputs) {
    return "Auxiliary O/P " + outputs + " Duty Cycle";
}

String pairText(int first) {
    return String("%0-%1").arg(first).arg(first + 1);
}

// The order of the calls matters: setDataSet numbers the values by place, so a value added or
// dropped here shifts all that follow. Up to Fuel Used, both sets have the same 45 places, from 0
// for RPM to 44, and differ just in some names and scalings.
void addMeasuredValues(Values& values, bool isSet1) {
    values.add(whole, {"RPM"});
    values.add(tenths, {"Throttle Position", "Manifold Pressure", "Air Temperature", "Engine Temperature"});
    values.add(thousandths, {"Lambda 1", "Lambda 2"});
    values.add(tenths, {"Exhaust Manifold Pressure", "Mass Air Flow", "Fuel Temperature", "Fuel Pressure",
                        "Oil Temperature", "Oil Pressure"});
    values.add(hundredths, {"Gear Voltage", "Knock Voltage"});
    values.add(tenths, {"Gear Shift Force"});
    values.add(whole, {"Exhaust Temperature 1", "Exhaust Temperature 2"});
    values.add(tenths, {"User Channel 1", "User Channel 2", "User Channel 3", "User Channel 4"});
    values.add(hundredths, {"Battery Voltage"});
    values.add(tenths, {"ECU Temperature"});
    if (isSet1)
        values.add(tenths,
                   {"Ground Speed Left", "Ground Speed Right", "Drive Speed Left", "Drive Speed Right"});
    else
        values.add(tenths, {"Digital Input 1 Speed", "Digital Input 2 Speed", "Digital Input 3 Speed",
                            "Digital Input 4 Speed"});
    values.add(tenths, {"Drive Speed", "Ground Speed", "Slip", "Aim Slip"});
    values.add(whole, {"Launch RPM"});
    values.add(tenths, {"Lambda 1 Short Term Trim", "Lambda 2 Short Term Trim", "Lambda 1 Long Term Trim",
                        "Lambda 2 Long Term Trim"});
    values.add(thousandths, {"Aim Lambda 1", "Aim Lambda 2"});
    values.add(percentOfByte, {"Fuel Cut Level", "Ignition Cut Level"});
    values.add(tenths, {"Ignition Advance", "Load Point", "Efficiency Point"});
    values.add(isSet1 ? hundredths : whole, {"Fuel Used"});
    // Set 1 packs two outputs into a value, so the loop makes four values, for 1-2, 3-4, 5-6 and
    // 7-8, each with the number of its first output. Set 3 has a value for each of the eight
    // outputs, and the 0 tells setDataSet that there is nothing to split.
    for (int output = 1; output <= 8; output += isSet1 ? 2 : 1)
        values.push_back({.name = dutyCycleName(isSet1 ? pairText(output) : quor::toString(output)),
                          .firstDutyCycle = isSet1 ? output : 0});
    values.add(doubled, {"Fuel Actual Pulse Width", "Fuel Effective Pulse Width"});
    values.add(tenths, {"Fuel Injector Duty Cycle"});
    values.add(isSet1 ? whole : tenths, {"Gear"});
    values.add(tenths, {"Sync Position", "Fuel Comp 1", "Fuel Comp 2"});
}

void addFlagsOfSet1(Values& values) {
    // Makes nine values, from 1-2 to 17-18. The first group of a pair is in the low byte, the
    // second in the high byte.
    for (int group = 1; group <= 17; group += 2)
        values.push_back(
            {.name = "Diagnostic Error Group " + pairText(group), .errorGroups = {group, group + 1}});
    // Mixes both kinds: error group 19 is in the low byte, status group 1 in the high byte. The 0
    // in each array skips the byte that belongs to the other.
    values.push_back(
        {.name = "Diagnostic Error Group 19-Status Flags 1", .errorGroups = {19, 0}, .statusGroups = {0, 1}});
    for (int group = 2; group <= 6; group += 2)
        values.push_back(
            {.name = "Status Flags Group " + pairText(group), .statusGroups = {group, group + 1}});
    // A plain number without flag channels, since statusFlags has no row for this group.
    values.add(whole, {"Status Flags Group 8"});
}

void addFlagsOfSet3(Values& values) {
    // Groups 5 and 8 still take a place in the set, but are entered as group 0 and so get no flag
    // channels.
    for (int group = 1; group <= 16; ++group)
        values.push_back({.name = "Diagnostic Error Group " + quor::toString(group),
                          .errorGroups = {group == 5 || group == 8 ? 0 : group, 0}});
    // The same goes for groups 6 and 8 here. Without the exception, group 8 would read past the
    // end of statusFlags.
    for (int group = 1; group <= 8; ++group)
        values.push_back({.name = "Status Flags Group " + quor::toString(group),
                          .statusGroups = {group == 6 || group == 8 ? 0 : group, 0}});
}

Values valuesOfSet(uint8_t type) {
    // The code below takes any type but 1 as set 3, so others must be stopped here.
    if (type != 1 && type != 3) throw quor::InternalException("DudazZ800: Unexpected dataset type");
    Values values;
    addMeasuredValues(values, type == 1);
    (type == 1 ? addFlagsOfSet1 : addFlagsOfSet3)(values);
    return values;
}

// ---- The items of a data set

constexpr CanIdPlace idPlace{VID_CANCODE, VID_EXT_CAN_CODE, true, true};

/// Writes the identifier as a code of 16 bits.
void writeIdCode(SetupItem& source, CanId id) {
    // Moves the 11 bits of a standard identifier to the top of the code, then swaps the bytes:
    // 1520 is 0x5F0, becomes 0xBE00 when shifted, and is stored as 0x00BE.
    const auto shifted = uint16_t(id.number() << (id.isExtended() ? 3 : 5));
    source.changeValueT<uint16_t>(VID_CANCODE, uint16_t(shifted << 8 | shifted >> 8));
    if (source.hasValue(VID_EXT_CAN_CODE)) source.deleteValue(VID_EXT_CAN_CODE); // it would replace the code
}

bool hasSensorNamed(const SetupItem& channel, const char* prefix) {
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    return sensor && sensor->getUtf8String(VID_NAME).starts_with(prefix);
}

void removeChannel(const RCPtr<SetupItem>& channel) {
    // Keeps the sensor, which ports share.
    if (hasSensorNamed(*channel, sensorPrefix)) channel->removeReference(RID_SENSOR);
    removeWithCompanions(channel);
}

/// Returns the channels that read a value. In a saved setup, there may be one more channel in between.
std::vector<RCPtr<SetupItem>> channelsOfValue(const RCPtr<SetupItem>& source) {
    std::vector<RCPtr<SetupItem>> channels;
    for (const RCPtr<SetupItem>& channel : channelsReading(source)) {
        // A channel without a sensor of this unit is taken for the one in between, so its readers
        // are examined too. They go into the list first, so that removeDataSet removes a reader
        // before the channel it reads.
        if (!hasSensorNamed(*channel, sensorPrefix))
            for (const RCPtr<SetupItem>& reader : channelsReading(channel))
                if (hasSensorNamed(*reader, sensorPrefix)) channels.push_back(reader);
        channels.push_back(channel);
    }
    return channels;
}

/// Adds the channels of one port.
class Builder {
  public:
    Builder(Setup& setup, String suffix)
        : setup(setup), info(*setup.getInfoItem()), suffix(std::move(suffix)) {
        for (unsigned bit = 0; bit < masks.size(); ++bit) {
            // Ports share the masks by name, like the scalars: bit 11 has the sensor "Dudaz
            // Bitmask 2048". All 16 are made at once, whether or not a flag needs them.
            masks[bit] = findOrAdd(TID_BITMASK, maskPrefix + std::to_string(1u << bit));
            masks[bit]->changeValueT<uint32_t>(VID_LONG_BITMASK, 1u << bit);
        }
    }

    RCPtr<SetupItem> addSource(const String& name) {
        RCPtr<SetupItem> source = info.appendItem(TID_DUDAZ_CAN_SOURCE);
        source->setString(VID_NAME, name + suffix + "_Raw");
        return source;
    }

    RCPtr<SetupItem> addScaled(const String& name, const RCPtr<SetupItem>& source,
                               const DudazScaling& scaling) {
        const RCPtr<SetupItem> scalar = findOrAdd(TID_SCALAR, scaling.name);
        // A missing multiplier marks a scalar that isn't filled in yet. Others are left as they
        // are, since channels of other ports may use them.
        if (!scalar->hasValue(VID_MULTIPLIER)) {
            scalar->insertValueT<double>(VID_MULTIPLIER, scaling.multiplier);
            scalar->insertValueT<uint8_t>(VID_GAIN, scaling.gain);
            scalar->insertValueT<bool>(VID_SIGNED, true);
        }
        return addOutput(name, source, scalar);
    }

    void addFlags(const char* prefix, const RCPtr<SetupItem>& channel, const FlagNames* names,
                  const std::array<int, 2>& groups) {
        // Bits 0 to 7 look up the first group, bits 8 to 15 the second. In the value for error
        // groups 1-2, bit 11 is bit 3 of group 2, so it gives Diag_OT_ERR with the mask 2048. Bits
        // without a name get no channel.
        for (size_t bit = 0; bit < masks.size(); ++bit)
            if (const char* const name = names[groups[bit / 8]][bit % 8])
                addOutput(String(prefix) + name, channel, masks[bit]);
    }

  private:
    RCPtr<SetupItem> findOrAdd(uint16_t tid, const std::string& name) {
        if (RCPtr<SetupItem> known = info.findLocalUtf8(tid, VID_NAME, name)) return known;
        RCPtr<SetupItem> sensor = info.appendItem(tid);
        sensor->setUtf8(VID_NAME, name);
        return sensor;
    }

    RCPtr<SetupItem> addOutput(const String& name, const RCPtr<SetupItem>& input,
                               const RCPtr<SetupItem>& sensor) {
        const String freeName = freeChannelName(setup, name + suffix);
        RCPtr<SetupItem> output = info.appendItem(TID_OUTPUT);
        output->setString(VID_NAME, freeName);
        output->insertValueT<SensorOutputType>(VID_OUTPUT_TYPE, SensorOutputType::Numeric);
        output->setReference(RID_INPUT, input);
        output->setReference(RID_SENSOR, sensor);
        return output;
    }

    Setup& setup;
    SetupItem& info;
    const String suffix;
    std::array<RCPtr<SetupItem>, 16> masks;
};

} // namespace z800

} // namespace

CanId DudazZ800::usualCanId(uint8_t dataSetType) {
    return CanId::standard(dataSetType == 1 ? 1520 : 232);
}

String DudazZ800::portSuffix() const {
    return "_Z800_P" + quor::toString(port + 1);
}

std::vector<RCPtr<SetupItem>> DudazZ800::rawSources() const {
    // A separate list lets callers delete sources while they walk through it; deleting would shift
    // the indexes used below.
    std::vector<RCPtr<SetupItem>> sources;
    const SetupItem& info = *setup.getInfoItem();
    for (uint32_t index = 0; index < info.itemCount(TID_DUDAZ_CAN_SOURCE); ++index) {
        const RCPtr<SetupItem> source = info.itemAt(TID_DUDAZ_CAN_SOURCE, index);
        if (source->getValueTP<uint8_t>(VID_CAN_PORT) == port) sources.push_back(source);
    }
    return sources;
}

uint8_t DudazZ800::dataSetType() const {
    const std::vector<RCPtr<SetupItem>> sources = rawSources();
    // The first source speaks for all, as setDataSet writes the same type to each one.
    return sources.empty() ? noDataSet : sources.front()->getValueOr<uint8_t>(VID_DATA_TYPE, noDataSet);
}

CanId DudazZ800::canId() const {
    const std::vector<RCPtr<SetupItem>> sources = rawSources();
    if (sources.empty()) return CanId::standard(256);
    // The 8 stands for a first source without a readable code, unlike the 256 for a port without a
    // data set.
    return readCanId(*sources.front(), z800::idPlace).value_or(CanId::standard(8));
}

void DudazZ800::setCanId(CanId id) const {
    // All sources must change together, since canId reads just the first.
    for (const RCPtr<SetupItem>& source : rawSources()) z800::writeIdCode(*source, id);
}

void DudazZ800::removeDataSet() const {
    // Goes from the readers to what they read: flag channels, then the value's channels, then the
    // raw source. Links are followed from the input, so a channel's readers must be found while it
    // still exists.
    for (const RCPtr<SetupItem>& source : rawSources()) {
        for (const RCPtr<SetupItem>& channel : z800::channelsOfValue(source)) {
            for (const RCPtr<SetupItem>& reader : channelsReading(channel))
                if (z800::hasSensorNamed(*reader, z800::maskPrefix)) z800::removeChannel(reader);
            z800::removeChannel(channel);
        }
        removeChannelItem(*source);
    }
}

void DudazZ800::setDataSet(uint8_t type, CanId id) const {
    // This comes first so that the old channels no longer hold the names that the new ones ask
    // for.
    removeDataSet();
    if (type == noDataSet) return;
    const z800::Values values = z800::valuesOfSet(type);
    z800::Builder builder(setup, portSuffix());
    std::vector<RCPtr<SetupItem>> sources, channels;
    for (const z800::Value& value : values) {
        const RCPtr<SetupItem> source = builder.addSource(value.name);
        source->insertValueT<uint8_t>(VID_DATA_TYPE, type);
        source->insertValueT<uint8_t>(VID_CAN_PORT, uint8_t(port));
        z800::writeIdCode(*source, id);
        // The count before the push is the value's place: 0 for RPM, up to 69 in set 1 and 83 in
        // set 3.
        source->insertValueT<uint16_t>(VID_IDNUM, uint16_t(sources.size()));
        sources.push_back(source);
        channels.push_back(builder.addScaled(value.name, source, value.scaling));
    }
    for (size_t place = 0; place < values.size(); ++place)
        builder.addFlags("Diag_", channels[place], z800::errorFlags, values[place].errorGroups);
    // The value that mixes both kinds takes part in both passes: its bit 6 gives Diag_EGT3_ERR
    // above, its bit 8 gives Stat_RPM Limit Exceeded here.
    for (size_t place = 0; place < values.size(); ++place)
        builder.addFlags("Stat_", channels[place], z800::statusFlags, values[place].statusGroups);
    for (size_t place = 0; place < values.size(); ++place) {
        const int output = values[place].firstDutyCycle;
        if (output == 0) continue;
        // Both channels read the raw source, not the scaled pair. For the value 3-4, output 3 is
        // the upper byte and output 4 the lower.
        builder.addScaled(z800::dutyCycleName(quor::toString(output)), sources[place], z800::upperByte);
        builder.addScaled(z800::dutyCycleName(quor::toString(output + 1)), sources[place], z800::lowerByte);
    }
}
