/*
 * Knows the names of the channels that a display provides by itself, in groups with a title and a
 * text about why they can't be changed. The constructor puts the list together: the groups for all
 * displays come first, then names for the given type are merged into "Other", and DISPLAY_KLX_JW7
 * gets further groups at the end. `PredefinedChannels::contains` asks one group after the other,
 * and each group decides whether upper and lower case matter.
 */
#include "setup/displaytypes/predefined_channel_names.h"

#include <algorithm>

#include "framework/base/text_range.h"
#include "setup/store/ids.h"

namespace {

using Names = std::set<std::string, std::less<>>;

// Returns the names in the group "Other" that only some displays have.
Names otherNamesOf(uint16_t displayType) {
    // Displays may share a set, so the names for DISPLAY_HKVX1 contain "(JW34)" too. A type
    // without a case adds nothing to the common names.
    switch (displayType) {
        case DISPLAY_JW34:
        case DISPLAY_HKVX1:
            return {"Battery Volts (JW34)", "Internal Temp. (JW34)", "Thermocouple (JW34)",
                    "Thermocouple Raw (JW34)"};
        case DISPLAY_JW35:
            return {"Battery Volts (JW35)", "Internal Temp. (JW35)", "Thermocouple (JW35)",
                    "Thermocouple Raw (JW35)"};
        case DISPLAY_JW32:
        case DISPLAY_PELLOW_JW1:
            return {"Light Lo Input", "Light Hi Input", "Indicator L Input", "Indicator R Input",
                    "ABS Input",      "MIL Input",      "DIG1 Input"};
        // `monochromeLayout` in led_layout.cpp uses these two names as the channels of its alarm
        // LEDs, for the same type of display.
        case DISPLAY_KLX_JW7:
            return {"Alarm LED Left", "Alarm LED Right"};
        default:
            return {};
    }
}

// Names in here count as predefined on every display, whether or not it has the input or function.
// Names for certain displays belong in `otherNamesOf` or in a group of their own. The group
// "Other" must keep its title because the constructor searches for it. Inputs below ten appear in
// two spellings, such as "A5 Raw" and "A05 Raw", and both have to be listed since names are
// compared as text.
std::vector<PredefinedChannelGroup> groupsOfAllDisplays() {
    return {
        {"Co-driver",
         "Co-driver outputs cannot be changed.",
         {"CalibFactor",  "Time",         "TimeLap",       "TotalTripRaw",   "IntTripRaw",   "CDTripRaw",
          "TotalTrip",    "IntervalTrip", "CountdownTrip", "RawFzTotalTrip", "RawFzIntTrip", "RawFzCDTrip",
          "TotalTripLap", "IntvlTripLap", "CountdownLap",  "Stopwatch",      "StopwatchLap", "FuelTotal",
          "FuelTotalLap", "FuelInterval", "FuelIntvlLap",  "CDTimer"}},
        {"Analogue/speed",
         "Analogue / speed outputs cannot be changed.",
         {"Analogue 01",      "Analogue 02", "Analogue 03",
          "Analogue 04",      "Analogue 05", "Analogue 06",
          "Analogue 07",      "Analogue 08", "Analogue 09",
          "Analogue 10",      "Analogue 11", "Analogue 12",
          "Analogue 13",      "Analogue 14", "Analogue 15",
          "Analogue 16",      "Speed 1",     "Speed 2",
          "Speed 3",          "Speed 4",     "Speed raw 1",
          "Speed raw 2",      "Speed raw 3", "Speed raw 4",
          "Speed 1 Raw",      "Speed 2 Raw", "Speed 3 Raw",
          "Speed 4 Raw",      "A0 Raw",      "A1 Raw",
          "A2 Raw",           "A3 Raw",      "A4 Raw",
          "A5 Raw",           "A6 Raw",      "A7 Raw",
          "Thermocouple Raw", "A00 Raw",     "A01 Raw",
          "A02 Raw",          "A03 Raw",     "A04 Raw",
          "A05 Raw",          "A06 Raw",     "A07 Raw",
          "A08 Raw",          "A09 Raw",     "A10 Raw",
          "A11 Raw",          "A12 Raw",     "A13 Raw",
          "A14 Raw",          "A15 Raw",     "A0 Calibrated Raw",
          "A0 Max Raw",       "A0 Min Raw",  "A1 Calibrated Raw",
          "A1 Max Raw",       "A1 Min Raw",  "A2 Calibrated Raw",
          "A2 Max Raw",       "A2 Min Raw",  "A3 Calibrated Raw",
          "A3 Max Raw",       "A3 Min Raw",  "A4 Calibrated Raw",
          "A4 Max Raw",       "A4 Min Raw",  "Analogue Tx Cal Mode Raw"}},
        {"Other",
         "This output cannot be changed.",
         {"EVENT MGR",          "Fuel1 Analogue",      "Fuel2 Analogue",
          "Screen selector",    "CAN 1 status",        "CAN 2 status",
          "Radio MGR",          "Radio Channel",       "Radio Volume",
          "Radio Status",       "Radio Zone",          "Radio Transmit",
          "NEW SMS ALERT",      "Reset Button Status", "Select Button Status",
          "Down Button Status", "Up Button Status",    "TEXT MESSAGE SOURCE",
          "Current Page",       "Reset Count",         "Usage Time (hours)",
          "MENU CONTROL"}},
        {"Logging",
         "Logging outputs cannot be changed.",
         {"Log Status Raw", "Log Mem Total (kB)", "Log Mem Free (kB)", "Log Mem Percent Free", "Log Status",
          "Ethernet Status", "Log Mem Free", "Log Mem Total"}},
        {"Lap Timing",
         "Lap Timing outputs cannot be changed.",
         {"Last Lap Time", "Last Lap Num", "Fastest Lap Time", "Fastest Lap Num", "Current Lap Time",
          "Current Lap Num", "Last Lap Time Delta", "Fastest Lap Time Delta", "_LTM_DATA_COLLATOR_",
          "Predicted Lap Time", "Predicted Fastest Delta", "Predicted Last Delta", "Last Lap Average Speed",
          "Fastest Lap Average Speed"}},
        {"Internal status", "The internal status cannot be changed.", {"Internal status"}},
        {"Pulse Counters",
         "The pulse counters cannot be changed.",
         {"PulseCount1", "PulseCount2", "PulseCount3", "PulseCount4"}},
        {"On-board temp", "The on-board temperature cannot be changed.", {"On-board temp"}, true},
        {"Shift Lights",
         "",
         {"Auto_Shift_Light_1", "Auto_Shift_Light_2", "Auto_Shift_Light_3", "Auto_Shift_Light_4",
          "Auto_Shift_Light_5", "Auto_Shift_Light_6", "Auto_Shift_Light_7", "Auto_Shift_Light_Flash"},
         true},
    };
}

// These groups come on top of the common ones and don't replace them, so a display of this type
// recognises the names of both.
std::vector<PredefinedChannelGroup> groupsOfKlx() {
    return {
        {"Built-in",
         "Built in outputs cannot be changed.",
         {"Reset Button Hold", "Page Up Status", "Spare 1 Status", "Spare 2 Status",
          "Night Mode Input Status", "Alarm Page Trigger", "On Change Trigger", "On Change Revert Trigger",
          "Distance Trip km", "ODOMETER km", "Count Up Timer", "Count Down Timer", "Battery Volts (Internal)",
          "Speed Input", "Distance Trip", "Odometer"}},
        {"UBLOX",
         "Built in outputs cannot be changed.",
         {"GPSi_Status",     "GPSi_Latitude",   "GPSi_Longitude",      "GPSi_Speed",
          "GPSi_Altitude",   "GPSi_Course",     "GPSi_SatelliteCount", "GPSi_Valid",
          "GPSi_YearUTC",    "GPSi_MonthUTC",   "GPSi_DayUTC",         "GPSi_HoursUTC",
          "GPSi_MinutesUTC", "GPSi_SecondsUTC", "GPSi_hAcc",           "GPSi_vAcc",
          "GPSi_CNoAverage", "GPSi_CNoMax",     "GPSi_NumHighCNo",     "GPSi_SatellitesInUse"}},
    };
}

} // namespace

bool PredefinedChannelGroup::contains(std::string_view name) const {
    // The set can look up a `string_view` directly, without a temporary string.
    if (!matchesAnyCase) return names.contains(name);
    // The set is sorted with regard to case, so its own search can't be used here. Instead, all
    // names are converted and compared one by one until one matches; the wanted name is converted
    // only once, in the capture. In such a group, "auto_shift_light_1" would match
    // "Auto_Shift_Light_1".
    return std::ranges::any_of(
        names, [wanted = quor::lower(name)](const std::string& each) { return quor::lower(each) == wanted; });
}

PredefinedChannels::PredefinedChannels(uint16_t displayType) : all(groupsOfAllDisplays()) {
    // Compares the English title, so the group is found whatever language is in use.
    const auto other =
        std::ranges::find(all, "Other", [](const auto& group) { return group.title.english(); });
    // Relies on the group being there, as the iterator isn't compared with the end. `merge` moves
    // the names over; one that the group already has stays behind in the temporary set and
    // vanishes with it.
    other->names.merge(otherNamesOf(displayType));
    // Has to come after the merge: appending can reallocate `all`, which would invalidate the
    // iterator `other`.
    if (displayType == DISPLAY_KLX_JW7) std::ranges::move(groupsOfKlx(), std::back_inserter(all));
}

// Stops at the first group that has the name. It doesn't tell which group that was.
bool PredefinedChannels::contains(std::string_view name) const {
    return std::ranges::any_of(all, [name](const auto& group) { return group.contains(name); });
}
