/*
 * Gives a setup the sensors and channels that show the display's own state, such as GPS, logging,
 * storage and volume. The public functions consult the capabilities in the builder's
 * DisplayTypeInfo and let the builder find or create what is needed. A reference can only be set
 * to an item that exists, so a sensor or input is ensured before the call to refer that points to
 * it. Writes guarded by isNew happen once and leave later edits alone, while unguarded writes are
 * repeated on every run and put the value back. Nothing is kept here between calls, as all results
 * go into the setup.
 */
#include "setup/predefined/status_channels.h"

#include <span>

#include "framework/base/translate.h"
#include "setup/predefined/predefined_channel_builder.h"
#include "setup/store/ids.h"

using Builder = PredefinedChannelBuilder;
using Found = Builder::Found;
using Item = Builder::Item;

namespace {

// Appends without looking for an equal entry, so calling it again for the same sensor would
// duplicate the text. The callers therefore use it only for a sensor that is new.
void addValueText(const Builder& builder, const Item& sensor, const std::string& text, int priority,
                  int value) {
    const Item entry = builder.appendItem(sensor, TID_GROUP);
    builder.setText(entry, VID_VARSTR, text);
    builder.set(entry, VID_PRIORITY, priority);
    builder.set(entry, VID_LONG_BITMASK, value);
}

// Settings of a TID_SCALAR sensor. The name is also the key by which ensureGps finds the sensor
// again, so it has to match the text in GpsValue::sensor exactly.
struct Scaling {
    const char* name;
    double multiplier;
    bool isSigned;
};

// Enforces the settings on every run, so an edited scaling with this name is put back. That is
// reported only for a sensor that existed before, because filling in a new one replaces nothing.
Item ensureScaling(const Builder& builder, const Scaling& scaling) {
    const Found scalar = builder.ensureSensor(TID_SCALAR, scaling.name);
    bool isChanged = builder.set(scalar.item, VID_MULTIPLIER, scaling.multiplier);
    // The operator |= evaluates its right side in any case. With || the first change would skip
    // the remaining writes.
    isChanged |= builder.set(scalar.item, VID_OFFSET, 0);
    isChanged |= builder.set(scalar.item, VID_SIGNED, scaling.isSigned);
    if (isChanged && !scalar.isNew)
        builder.report(quor::translate("Updated predefined scaling %0").arg(quor::String(scaling.name)));
    return scalar.item;
}

Item ensureGpsStatus(const Builder& builder) {
    // The index is the status value, so "OK" stands for 9. Repeated texts stay in the list because
    // each value needs an entry of its own.
    constexpr const char* texts[] = {
        "NOT PRESENT",     "Discovering",  "Discovering", "Discovering", "Discovering",
        "Port Configured", "Setting Rate", "Setting PVT", "Setting SAT", "OK"};
    const Found status = builder.ensureSensor(TID_BIT_STRING, "GPSi_Status");
    // Priorities run against the values: 0 gets priority 10 and 9 gets priority 1. With more than
    // ten texts, 10 - value would reach zero and below.
    if (status.isNew)
        for (int value = 0; value < int(std::size(texts)); ++value)
            addValueText(builder, status.item, std::string("GPSi: ") + texts[value], 10 - value, value);
    // Written outside the isNew branch, so that a sensor from an existing setup is marked too.
    builder.set(status.item, VID_PREDEFINED, 1);
    return status.item;
}

/// A value of the built-in GPS receiver. `gpsValues` lists all values in the order of their numbers.
struct GpsValue {
    // The name without its prefix: "Speed" leads to the channel GPSi_Speed and the source
    // GPSi_Speed_Raw.
    const char* name;
    // If empty, the units of the channel aren't written.
    const char* units;
    const char* sensor; ///< null if the value isn't converted
    int bytes;
    bool isUnsigned;
};

// ensureGps compares this pointer, not the characters, to recognise the status row. The table has
// to use this constant, as an equal literal might have another address.
constexpr const char* gpsStatus = "GPSi_Status";

// The row index is written to VID_IDNUM of the source, so Latitude is number 1 and Valid is number
// 7. Inserting, removing or sorting rows would make new sources read other values and disagree
// with those in existing setups.
constexpr GpsValue gpsValues[] = {
    {"Status", "", gpsStatus, 2, true},
    {"Latitude", "angle:deg", "GPSi_LongLat", 4, false},
    {"Longitude", "angle:deg", "GPSi_LongLat", 4, false},
    {"Speed", "speed:mph", "x0.01", 2, true},
    {"Altitude", "distance:ft", "GPSi_Altitude", 2, false},
    {"Course", "angle:deg", "x0.01", 2, true},
    {"SatelliteCount", "", nullptr, 2, true},
    {"Valid", "", nullptr, 2, true},
    {"YearUTC", "", nullptr, 2, true},
    {"MonthUTC", "", nullptr, 2, true},
    {"DayUTC", "", nullptr, 2, true},
    {"HoursUTC", "", nullptr, 2, true},
    {"MinutesUTC", "", nullptr, 2, true},
    {"SecondsUTC", "", nullptr, 2, true},
    {"hAcc", "distance:ft", "GPSi_Accuracy", 4, true},
    {"vAcc", "distance:ft", "GPSi_Accuracy", 4, true},
    {"CNoAverage", "", "GPSi_DBHZ", 2, true},
    {"CNoMax", "", "GPSi_DBHZ", 2, true},
    {"NumHighCNo", "", nullptr, 2, true},
    {"SatellitesInUse", "", nullptr, 2, true},
};

// Examples: a raw course of 4550 becomes 45.5 degrees with "x0.01", and a raw accuracy of 1000
// becomes 3.28084 feet. Speed and Course share one sensor, so a change to "x0.01" affects both.
constexpr Scaling gpsScalings[] = {{"GPSi_LongLat", 1e-7, true},
                                   {"GPSi_Altitude", 1, true},
                                   {"x0.01", 0.01, false},
                                   {"GPSi_Accuracy", 0.00328084, false},
                                   {"GPSi_DBHZ", 0.1, false}};

// Finds or creates the sensor that reads one raw value. Number, width and signedness are written
// only once, so a later change to gpsValues doesn't reach sources that a setup already has.
Item ensureGpsSource(const Builder& builder, const std::string& channel, const GpsValue& value, int number) {
    const Found source = builder.ensureSensor(TID_UBLOX_GPS_SOURCE, channel + "_Raw");
    if (source.isNew) {
        builder.set(source.item, VID_IDNUM, number);
        builder.set(source.item, VID_BYTE_LENGTH, value.bytes);
        builder.set(source.item, VID_CAN_DBC_DATA_TYPE, value.isUnsigned);
        builder.set(source.item, VID_LITTLE_ENDIAN, 1);
    }
    return source.item;
}

} // namespace

void ensureGps(Builder& builder) {
    if (!builder.type.hasUbloxGPS) return;
    const Item status = ensureGpsStatus(builder);
    // Has to come before the loop, which only looks the scalings up. If one were missing, refer
    // would leave the new channel without its sensor.
    for (const Scaling& scaling : gpsScalings) ensureScaling(builder, scaling);
    for (int number = 0; number < int(std::size(gpsValues)); ++number) {
        const GpsValue& value = gpsValues[number];
        const std::string name = std::string("GPSi_") + value.name;
        const Item source = ensureGpsSource(builder, name, value, number);
        const bool isText = value.sensor == gpsStatus;
        const Found channel = builder.ensureChannel(name, isText ? Builder::text : Builder::numeric);
        // An existing channel keeps its units, input and sensor, even if the user has chosen
        // others. Its raw source has been ensured by now in any case.
        if (!channel.isNew) continue;
        if (*value.units) builder.setText(channel.item, VID_UNITS, value.units);
        builder.refer(channel.item, RID_INPUT, source);
        // A null name selects the identity scalar. The status row searches for a scalar as well,
        // but the next line then picks the text sensor instead.
        const Item scalar = value.sensor ? builder.find(builder.infoItem(), TID_SCALAR, value.sensor)
                                         : builder.identityScalar();
        builder.refer(channel.item, RID_SENSOR, isText ? status : scalar);
    }
}

void ensureStatusChannels(const Builder& builder) {
    const DisplayTypeInfo& type = builder.type;
    // The numbers are written to VID_STATUS_FLAGS. They are listed explicitly because they have a
    // gap after 1, so the row index can't replace them.
    const struct {
        const char* name;
        int number;
        bool isThere;
    } states[] = {
        {"CAN 1 status", 0, type.nCAN >= 1}, {"CAN 2 status", 1, type.nCAN >= 2},
        {"Log Status", 3, type.hasLogging},  {"Ethernet Status", 4, type.hasEthernetStatusFlag},
        {"USB Status", 5, type.hasUsbState}, {"SD Card Status", 6, type.hasSDCardState},
    };
    for (const auto& state : states) {
        if (!state.isThere) continue;
        const Item sensor = builder.ensureSensor(TID_FLAGS, state.name).item;
        builder.set(sensor, VID_STATUS_FLAGS, state.number);
        // Sensor and channel share a name but differ in TID, so each is found separately. The
        // reference is written on every run and replaces another sensor that was chosen for the
        // channel.
        builder.refer(builder.ensureChannel(state.name, Builder::text).item, RID_SENSOR, sensor);
    }
}

void ensureLogStatus(Builder& builder) {
    if (!builder.type.hasLogging) return;
    const struct {
        const char* name;
        const char* formerName;
    } values[] = {{"Log Status Raw", nullptr},
                  {"Log Mem Total (kB)", "Log Mem Total"},
                  {"Log Mem Free (kB)", "Log Mem Free"},
                  {"Log Mem Percent Free", nullptr}};
    // The index is stored in VID_IDNUM of the source, so the order of the rows matters. A channel
    // under either its present or its former name counts as there and is left alone.
    for (int number = 0; number < int(std::size(values)); ++number) {
        const auto& [name, formerName] = values[number];
        if (builder.findChannel(name) || (formerName && builder.findChannel(formerName))) continue;
        // The source keeps the former name, as in "Log Mem Total_SRC", so that a source from an
        // older setup is recognised. It remains as the sign that the channel was created before.
        const Found source =
            builder.ensureSensor(TID_FZ10_LOG_INFO, std::string(formerName ? formerName : name) + "_SRC");
        if (!source.isNew) continue; // the user has renamed or deleted the channel
        builder.set(source.item, VID_IDNUM, number);
        const Item channel = builder.ensureSensor(TID_OUTPUT, name).item;
        builder.set(channel, VID_OUTPUT_TYPE, Builder::numeric);
        builder.refer(channel, RID_INPUT, source.item);
        builder.refer(channel, RID_SENSOR, builder.identityScalar());
    }
}

void ensureSmsAlert(const Builder& builder) {
    if (!builder.type.hasTextMessage) return;
    const Item channel = builder.ensureChannel("NEW SMS ALERT").item;
    builder.set(channel, VID_BOOL, 1);
    // If the display doesn't support the sensor, ensureSingleton returns an empty item and the
    // reference stays as it is.
    builder.refer(channel, RID_SENSOR, builder.ensureSingleton(TID_TXT_MSG_SSR, "TXTMSGSSR"));
}

namespace {

struct SwitchPoint {
    int raw;
    int page;
};

// Two points enclose the raw range of a page: 235 and 653 both give page 1, and 654 starts page 2.
// Raw values ascend through the table.
constexpr SwitchPoint switchOfMvk4[] = {{0, 0},    {234, 0},  {235, 1},   {653, 1},   {654, 2},   {969, 2},
                                        {970, 3},  {1217, 3}, {1218, 4},  {1418, 4},  {1419, 5},  {1583, 5},
                                        {1584, 6}, {1721, 6}, {1722, 7},  {1838, 7},  {1839, 8},  {1940, 8},
                                        {1941, 9}, {2029, 9}, {2030, 10}, {2200, 10}, {4095, 11}, {4096, 11}};

// Has the same form, but readings from 3165 to 4095 give -1 instead of one of the pages 0 to 15.
constexpr SwitchPoint usualSwitch[] = {{0, 0},     {359, 0},   {360, 1},   {970, 1},   {971, 2},   {1409, 2},
                                       {1410, 3},  {1739, 3},  {1740, 4},  {1997, 4},  {1998, 5},  {2204, 5},
                                       {2205, 6},  {2373, 6},  {2374, 7},  {2515, 7},  {2516, 8},  {2635, 8},
                                       {2636, 9},  {2738, 9},  {2739, 10}, {2828, 10}, {2829, 11}, {2906, 11},
                                       {2907, 12}, {2975, 12}, {2976, 13}, {3037, 13}, {3038, 14}, {3092, 14},
                                       {3093, 15}, {3142, 15}, {3165, -1}, {4095, -1}};

void fillSwitchTable(const Builder& builder, const Item& table) {
    // The arrays differ in length and thus in type, so both branches need the conversion to a
    // span.
    const std::span<const SwitchPoint> points = builder.type.id == DISPLAY_MVK4
                                                    ? std::span<const SwitchPoint>(switchOfMvk4)
                                                    : std::span<const SwitchPoint>(usualSwitch);
    for (const SwitchPoint& point : points) {
        const Item entry = builder.appendItem(table, TID_FT_IOPAIR);
        builder.set(entry, VID_FTI_WORD, point.raw);
        builder.set(entry, VID_FTO_DOUBLE, point.page);
    }
}

} // namespace

void ensureScreenSelector(const Builder& builder) {
    if (!builder.type.hasPageSelectA2D) return;
    const Found table = builder.ensureSensor(TID_FUNCTION, "ScreenSel ssr");
    // Repeated on every run, so that the table also becomes visible in a setup that has it hidden.
    if (builder.type.hasEditableScreenSelector) builder.set(table.item, VID_HIDDEN, 0);
    if (table.isNew) fillSwitchTable(builder, table.item);
    const Found input = builder.ensureSensor(TID_A2D, "Screen A/D");
    if (input.isNew) builder.set(input.item, VID_IDNUM, 0);
    const Found channel = builder.ensureChannel("Screen selector", table.item, {input.item});
    // Done only along with a new selector channel, so that another input chosen later for "EVENT
    // MGR" survives.
    if (channel.isNew) builder.refer(builder.ensureChannel("EVENT MGR").item, RID_INPUT, channel.item);
}

void ensureDisplayInfoChannels(Builder& builder) {
    // The index is the state number from displayInformationTypes, which is also written to the
    // source. Numbers without a name here are skipped.
    constexpr const char* names[] = {"Current Page",
                                     "Reset Count",
                                     "Usage Time (hours)",
                                     "USB State",
                                     "SD State",
                                     "Internal Storage Free",
                                     "Internal Storage Has Files",
                                     "Video Playback Active",
                                     "File Explorer Active",
                                     "Multimedia State",
                                     "Video Playback Playing"};
    constexpr uint16_t usageTime = 2;
    constexpr uint16_t storageFree = 5;
    for (const uint16_t state : builder.type.displayInformationTypes) {
        if (state >= std::size(names)) continue;
        const std::string name = names[state];
        const Item source = builder.ensureSensor(TID_DISPLAY_INFO, name + "_Raw").item;
        builder.set(source, VID_DISPLAY_INFO_TYPE, state);
        const Item channel = builder.ensureChannel(name).item;
        builder.refer(channel, RID_INPUT, source);
        builder.refer(channel, RID_SENSOR, builder.identityScalar());
        if (state == usageTime) builder.setText(channel, VID_UNITS, "time:h");
        if (state != storageFree) continue;
        builder.setText(channel, VID_UNITS, "data_size:KiB");
        // A second channel reads the first and divides by 1024, so 2048 KiB shows as 2 MiB. It
        // takes the first channel as input, not the raw source.
        const Item inMegabytes = builder.ensureChannel(name + " M").item;
        builder.setText(inMegabytes, VID_UNITS, "data_size:MiB");
        builder.refer(inMegabytes, RID_INPUT, channel);
        const Found scalar = builder.ensureSensor(TID_SCALAR, "d1024 scalar");
        if (scalar.isNew) builder.set(scalar.item, VID_MULTIPLIER, 1.0 / 1024);
        builder.refer(inMegabytes, RID_SENSOR, scalar.item);
    }
}

void ensureMenuControl(const Builder& builder) {
    if (builder.type.hasMenu)
        builder.ensureChannel("MENU CONTROL", builder.ensureSingleton(TID_MENU_SSR, "MENUSSR"), {});
}

void ensureAudioVolume(const Builder& builder) {
    if (!builder.type.hasAudioControl) return;
    constexpr int levels = 16;
    constexpr int muted = 255;
    const Item control = builder.ensureSingleton(TID_AUDIO_CONTROL, "Audio Volume Control");
    const Found texts = builder.ensureSensor(TID_BIT_STRING, "Audio Volume Text");
    // Levels 0 to 15 get the priorities 17 down to 2, which leaves 1 for "Muted". Its value 255
    // lies outside the levels.
    if (texts.isNew) {
        for (int level = 0; level < levels; ++level)
            addValueText(builder, texts.item, std::to_string(level), levels + 1 - level, level);
        addValueText(builder, texts.item, "Muted", 1, muted);
    }
    const Item channel = builder.ensureChannel("Audio Volume Text", Builder::text).item;
    // Only missing references are filled in, so a sensor or input that the user chose stays.
    if (!channel.getReference(RID_SENSOR)) builder.refer(channel, RID_SENSOR, texts.item);
    if (!channel.getReference(RID_INPUT)) builder.refer(channel, RID_INPUT, control);
}
