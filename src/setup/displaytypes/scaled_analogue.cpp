/*
 * Builds the tables of values that certain display types measure themselves, with the conversion
 * from raw number to real value. Most tables are written as rows of consecutive channels, which
 * analoguesOf expands into one entry per name; withTable makes entries that convert through a
 * lookup table, and marshallLightBits makes entries for single bits of a channel.
 * scaledAnaloguesOf picks the table by display type, and analogueInputsOf lists the plain input
 * numbers. predefinedLogicOf refers to entries of these tables by name, so a name changed in one
 * place must change in the other.
 */
#include "setup/displaytypes/scaled_analogue.h"

#include <algorithm>
#include <iterator>
#include <numeric>
#include <string_view>

#include "setup/store/ids.h"

namespace {

// Consecutive channels with the same conversion.
struct Row {
    // The channel of the first name. Later names count up from it, so a row with first = 514 and
    // two names covers 514 and 515.
    uint16_t first;
    std::vector<const char*> names;
    const char* units;
    // A row that leaves this out keeps m = 1 and c = 0, so its raw value passes through unchanged.
    ScaledAnalogue::Scale scale = {};
    std::string_view versions = {}; // the firmware versions that have the channels; empty for all
};

// Makes one entry per name, in the order of the rows and of the names within each row.
// wzn510Analogues relies on this order when it picks entries by index.
std::vector<ScaledAnalogue> analoguesOf(const std::vector<Row>& rows) {
    std::vector<ScaledAnalogue> analogues;
    for (const Row& row : rows) {
        uint16_t channel = row.first;
        for (const char* const name : row.names) {
            ScaledAnalogue& analogue = analogues.emplace_back();
            analogue.analogue_channel = channel++;
            analogue.name = name;
            analogue.units = row.units;
            analogue.scale = row.scale;
            // An entry without versions keeps its default gate of true.
            if (row.versions.empty()) continue;
            // The default of true has to go before the row's own version expression is set.
            analogue.gate = false;
            analogue.gate.setVersions(row.versions);
        }
    }
    return analogues;
}

using Analogues = std::vector<ScaledAnalogue>;

// Raw 550 gives 0.1 * 550 - 30 = 25, and raw 300 gives 0.
constexpr ScaledAnalogue::Scale tenthsAbove30Below = {0.1, -30};
// Raw 653 gives 65.3.
constexpr ScaledAnalogue::Scale tenths = {0.1};
constexpr ScaledAnalogue::Scale accelerationScale = {0.000091555};
constexpr ScaledAnalogue::Scale rotationScale = {0.06104};

// The rows aren't sorted by number: the channels from 256 follow 520. Sorting them would change
// the order in which users see the channels.
Analogues jw6Analogues() {
    return analoguesOf({
        {512, {"Internal 1V8"}, "voltage:V", {0.00135}},
        {513, {"Internal 3V3 SNVS"}, "voltage:V", {0.0019}},
        {514, {"Internal 3V3", "Internal 5V0"}, "voltage:V", {0.00191}},
        {516, {"Internal Temperature"}, "temperature:C", tenthsAbove30Below},
        {517, {"Supply Volts"}, "voltage:V", {0.00626}},
        {518, {"Ambient Light Sensor"}, "percentage:%", {0.02899}},
        {519, {"Sensor Supply 5V"}, "voltage:V", {0.00191}},
        {520, {"CPU Temperature"}, "temperature:C", tenths},
        {256,
         {"Analogue 1", "Analogue 2", "Analogue 3", "Analogue 4", "Analogue 5", "Analogue 6", "Analogue 7",
          "Analogue 8"},
         "voltage:V",
         {0.001421}},
        {1536, {"Accel X", "Accel Y", "Accel Z"}, "", accelerationScale},
        {1539, {"Gyro X", "Gyro Y", "Gyro Z"}, "", rotationScale},
        {768, {"Button 1", "Button 2"}, ""},
        {778, {"Lowside Fault"}, ""},
    });
}

// The WZN-510 has three marshalling lights on each side. Each has a bit for each of its colours.
constexpr const char* marshallLights[] = {"L1 R", "L1 G", "L1 B", "L2 R", "L2 G", "L2 B",
                                          "L3 R", "L3 G", "L3 B", "R1 R", "R1 G", "R1 B",
                                          "R2 R", "R2 G", "R2 B", "R3 R", "R3 G", "R3 B"};

// Makes one entry for each colour of each light. All of them read channel 17 and differ only in
// their mask, which takes precedence over the scale.
Analogues marshallLightBits() {
    Analogues bits;
    for (const char* const light : marshallLights) {
        ScaledAnalogue bit;
        bit.analogue_channel = 17;
        bit.name = std::string("Marshall LED ") + light;
        // The size before push_back is the index of the light, so "L1 R" gets 1 << 0 = 1 and "L2
        // G", at index 4, gets 16. Reordering marshallLights would therefore move the names to
        // other bits.
        bit.bitMask = 1u << bits.size();
        bits.push_back(bit);
    }
    return bits;
}

// Joins three parts so that the single light bits come directly after "Marshall LEDs", the whole
// value of the same channel 17.
Analogues wzn510Analogues() {
    Analogues analogues = analoguesOf({
        {0,
         {"Internal 1V8", "Internal 3V3", "Internal 3V3 (SD)", "Internal 3V3 (SOM)"},
         "voltage:V",
         {0.001221}},
        {4, {"Internal 3V8"}, "voltage:V", {0.00185638}},
        {5, {"Internal 5V0"}, "voltage:V", {0.002442}},
        {6, {"Internal 12V0"}, "voltage:V", {0.0058608}},
        {7, {"PCB Temperature", "Display Temperature"}, "temperature:C", tenthsAbove30Below},
        {9, {"Backlight Supply"}, "voltage:V", {0.01433}},
        {16, {"CPU Temperature"}, "temperature:C", tenthsAbove30Below},
        {17, {"Marshall LEDs"}, ""},
    });
    // The index counts entries, not rows: the first row alone makes entries 0 to 3. A name
    // inserted before these would shift the former names to the wrong channels.
    analogues[2].formerNames = {"Internal SOM 3V3"};
    analogues[3].formerNames = {"Internal SD 3V3", "Internal CD 3V3"};
    std::ranges::move(marshallLightBits(), std::back_inserter(analogues));
    // The 21 colours take channels 20 to 40, which matches the 41 inputs in analogueInputCount.
    std::ranges::move(
        analoguesOf({
            {18, {"Millisecond Counter"}, "time:ms"},
            {19, {"LED State Revision"}, ""},
            {20,
             {"LED Colour S1",  "LED Colour S2",  "LED Colour S3",  "LED Colour S4",  "LED Colour S5",
              "LED Colour S6",  "LED Colour S7",  "LED Colour S8",  "LED Colour S9",  "LED Colour S10",
              "LED Colour S11", "LED Colour S12", "LED Colour S13", "LED Colour S14", "LED Colour S15",
              "LED Colour M1L", "LED Colour M2L", "LED Colour M3L", "LED Colour M1R", "LED Colour M2R",
              "LED Colour M3R"},
             ""},
        }),
        std::back_inserter(analogues));
    return analogues;
}

// Each lifetime row repeats the scale of the live value it belongs to, such as 0.0083 for the
// supply, so a changed scale must be changed in both rows. Rows that need versions but no scale
// pass {} to reach the last field.
Analogues wzn700Analogues() {
    constexpr const char* memoryVersions = ">= 01?23";
    constexpr const char* lifetimeVersions = ">= 01?24";
    return analoguesOf({
        {0, {"Internal 1V8"}, "voltage:V", {0.0017476}},
        {1, {"Internal 3V3 SNVS", "Internal 3V3", "Internal 5V0"}, "voltage:V", {0.00343}},
        {4, {"Internal Temperature"}, "temperature:C", tenthsAbove30Below},
        {5, {"Supply Volts"}, "voltage:V", {0.0083}},
        {6, {"CPU Temperature"}, "temperature:C", tenths},
        {13, {"Accel X", "Accel Y", "Accel Z"}, "", accelerationScale},
        {16, {"Gyro X", "Gyro Y", "Gyro Z"}, "", rotationScale},
        {19,
         {"Marshall Amber L", "Marshall Amber R", "Marshall Red L", "Marshall Red R", "Marshall Blue L",
          "Marshall Blue R"},
         ""},
        {25, {"RAM Size", "RAM Used"}, "data_size:B", {}, memoryVersions},
        {27, {"RAM Percent"}, "fraction:%", {}, memoryVersions},
        {28, {"RAM Reserved"}, "data_size:B", {}, memoryVersions},
        {29,
         {"Internal 1V8 Lifetime Min", "Internal 1V8 Lifetime Max"},
         "voltage:V",
         {0.0017476},
         lifetimeVersions},
        {31,
         {"Internal 3V3 SNVS Lifetime Min", "Internal 3V3 SNVS Lifetime Max", "Internal 3V3 Lifetime Min",
          "Internal 3V3 Lifetime Max", "Internal 5V0 Lifetime Min", "Internal 5V0 Lifetime Max"},
         "voltage:V",
         {0.00343},
         lifetimeVersions},
        {37,
         {"Internal Temperature Lifetime Min", "Internal Temperature Lifetime Max"},
         "temperature:C",
         tenthsAbove30Below,
         lifetimeVersions},
        {39,
         {"Supply Volts Lifetime Min", "Supply Volts Lifetime Max"},
         "voltage:V",
         {0.0083},
         lifetimeVersions},
        {41,
         {"CPU Temperature Lifetime Min", "CPU Temperature Lifetime Max"},
         "temperature:C",
         tenths,
         lifetimeVersions},
    });
}

// Extends the table of wzn700Analogues, so a change there applies to this display too. The added
// channel 43 has a later version condition than the rest.
Analogues wzn700GtAnalogues() {
    Analogues analogues = wzn700Analogues();
    std::ranges::move(analoguesOf({{43, {"Millisecond Counter"}, "time:ms", {}, ">= 01?33"}}),
                      std::back_inserter(analogues));
    return analogues;
}

// The two lists are matched by position, so they must have the same length, with the raw values
// ascending. The scale stays at its default because the table takes precedence over it.
ScaledAnalogue withTable(uint16_t channel, const char* name, const char* units, std::vector<double> raws,
                         std::vector<double> reals) {
    ScaledAnalogue analogue;
    analogue.analogue_channel = channel;
    analogue.name = name;
    analogue.units = units;
    analogue.function_raws = std::move(raws);
    analogue.function_reals = std::move(reals);
    return analogue;
}

// Makes the value for a switch with twelve positions, each of which covers a range of raw values.
ScaledAnalogue rotarySwitch(uint16_t channel, const char* name) {
    // Each position has two points with the same result, the first and last raw value of its
    // range. Raw 500 lies between 478 and 790, which both give 11, so the switch is at position
    // 11. Positions count down as the raw value rises.
    return withTable(channel, name, "",
                     {0,    477,  478,  790,  791,  1107, 1108, 1420, 1421, 1738, 1739, 2048,
                      2049, 2366, 2367, 2678, 2679, 2988, 2989, 3308, 3309, 3623, 3624, 4096},
                     {12, 12, 11, 11, 10, 10, 9, 9, 8, 8, 7, 7, 6, 6, 5, 5, 4, 4, 3, 3, 2, 2, 1, 1});
}

// Adds the entries in order of channel, 0 to 7, switching between tables and scales as each
// channel needs.
Analogues wheelAnalogues() {
    Analogues analogues = {rotarySwitch(0, "Rotary 1"), rotarySwitch(1, "Rotary 2"),
                           rotarySwitch(2, "Rotary 3")};
    std::ranges::move(analoguesOf({{3, {"5V_Switch_Supply"}, "voltage:V", {0.0020305}},
                                   {4, {"12V_Power"}, "voltage:V", {0.0071}}}),
                      std::back_inserter(analogues));
    // The temperature falls as the raw value rises: 444 gives 20. The last two points both give 0,
    // so everything from 902 up stays at 0.
    analogues.push_back(withTable(
        5, "Temperature (Internal)", "temperature:C",
        {0, 38, 49, 65, 86, 100, 117, 136, 160, 188, 222, 263, 313, 372, 444, 530, 633, 756, 902, 4095},
        {130, 100, 90, 80, 70, 65, 60, 55, 50, 45, 40, 35, 30, 25, 20, 15, 10, 5, 0, 0}));
    std::ranges::move(analoguesOf({{6, {"Analogue_1", "Analogue_2"}, "voltage:V", {0.001225}}}),
                      std::back_inserter(analogues));
    return analogues;
}

// Counts inputs from channel 0, so 8 means channels 0 to 7. A type that isn't listed has none.
uint16_t analogueInputCount(uint16_t displayType) {
    switch (displayType) {
        case DISPLAY_JW24:
        case DISPLAY_JW25:
        case DISPLAY_MVK4:
        case DISPLAY_QHW_43:
        case DISPLAY_HFRW_43:
            return 8;
        case DISPLAY_JW34:
        case DISPLAY_JW35:
            return 16;
        case DISPLAY_WZN_700:
        case DISPLAY_WZN_700GT:
            return 44;
        case DISPLAY_WZN_510:
            return 41;
        default:
            return 0;
    }
}

} // namespace

std::vector<uint16_t> analogueInputsOf(uint16_t displayType) {
    // The vector starts with as many zeros as there are inputs, and iota then numbers them from 0.
    // A count of 0 leaves it empty.
    std::vector<uint16_t> inputs(analogueInputCount(displayType));
    std::iota(inputs.begin(), inputs.end(), uint16_t{0});
    return inputs;
}

// Builds a new list on each call, so callers can change theirs freely. Types without a table get
// an empty list.
std::vector<ScaledAnalogue> scaledAnaloguesOf(uint16_t displayType) {
    switch (displayType) {
        case DISPLAY_QHW_43:
        case DISPLAY_HFRW_43:
            return wheelAnalogues();
        case DISPLAY_JW6:
            return jw6Analogues();
        case DISPLAY_WZN_700:
            return wzn700Analogues();
        case DISPLAY_WZN_700GT:
            return wzn700GtAnalogues();
        case DISPLAY_WZN_510:
            return wzn510Analogues();
        default:
            return {};
    }
}

// Each input must equal the name of an entry from scaledAnaloguesOf for the same display:
// "Marshall LED Logic L1 R" reads "Marshall LED L1 R", which marshallLightBits makes. Other types
// get an empty list.
std::vector<PredefinedLogic> predefinedLogicOf(uint16_t displayType) {
    std::vector<PredefinedLogic> logic;
    if (displayType == DISPLAY_WZN_510) {
        // The copy into a std::string is needed because two C strings can't be joined with +.
        for (const std::string light : marshallLights)
            logic.push_back({"Marshall LED Logic " + light, "Marshall LED " + light});
    } else if (displayType == DISPLAY_WZN_700 || displayType == DISPLAY_WZN_700GT) {
        // These must match the names from channel 19 on in wzn700Analogues, which have no "LED" in
        // them.
        for (const std::string light : {"Amber L", "Amber R", "Red L", "Red R", "Blue L", "Blue R"})
            logic.push_back({"Marshall LED Logic " + light, "Marshall " + light});
    }
    return logic;
}
