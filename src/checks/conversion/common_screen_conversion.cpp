/*
 * Carries the page that all screens share from the source to the target. The plain values are
 * copied first and then corrected for what the target supports; after that come the gauges, one
 * kind at a time, and the low side drivers. Settings without a counterpart are collected by name
 * and reported as lost work, mostly as one message for each topic. The logger comes last and also
 * changes the target's sources, not only the page.
 */
#include "checks/conversion/common_screen_conversion.h"

#include <algorithm>

#include "checks/conversion/conversion_context.h"
#include "features/panels/low_side_drivers.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/can_port_items.h"
#include "setup/store/ids.h"

using quor::String;
using quor::translate;
using Item = SetupItemAdaptor;

namespace {

// The channel is read from the copy, because its reference leads to an item of the target. The
// copy is removed again if the target has no such channel, or if a gauge of the same name already
// monitors it. The namesake has to be looked up before copying, or the search could find the copy
// itself.
void convertMonitorGauge(const ConversionContext& context, const Item& gauge, const Item& page) {
    const Item namesake = page.findGauge(gauge.getUtf8String(VID_NAME));
    Item copy = context.appendCopy(gauge, page);
    const Item channel = copy.getReference(RID_CHANNEL);
    if (!channel || namesake.getReference(RID_CHANNEL) == channel) copy.remove();
}

void convertSensorSupply(const ConversionContext& context, const Item& gauge, const Item& page) {
    if (context.targetType.sensorSupplyControl.canBeAvailable())
        context.appendCopy(gauge, page);
    else if (const Item input = gauge.getReference(RID_SENSOR_SUPPLY))
        context.reportLostWork(
            translate("5V Sensor Supply can't be converted: %0").arg(input.getString(VID_NAME)));
}

// ---- Outputs for loads

Item gaugeOfDriver(const Item& page, const LowSideDriver& driver) {
    // Type and number must both match, as outputs of different types may have the same number.
    for (const Item gauge : page.childRange(TID_GAUGE))
        if (gauge.getValueTP<uint16_t>(VID_GAUGE) == driver.gaugeType &&
            gauge.getValueTP<uint16_t>(VID_IDNUM) == driver.id)
            return gauge;
    return {};
}

/// True if a channel turns the output on and off. All kinds of outputs support that.
bool isPlainSwitch(const Item& gauge) {
    // An output without a drive mode counts as on and off.
    return gauge.getValueOr<OutputDriveMode>(VID_OUTPUT_DRIVE_MODE, OutputDriveMode::OnOff) ==
               OutputDriveMode::OnOff &&
           !gauge.getBool(VID_INVERT, false) && gauge.getInteger(VID_FREQUENCY_SOURCE) == 0;
}

// Returns false if the target has no place for the output or can't do what it is set to. Outputs
// of the same type are copied completely. Between different types only a plain switch is
// converted, with its input and display name, so an inverted output is lost there.
bool convertDriver(const ConversionContext& context, const Item& gauge, Item own) {
    if (!own) return false;
    if (gauge.getInteger(VID_GAUGE) == own.getInteger(VID_GAUGE)) {
        context.copyOnto(gauge, own);
        return true;
    }
    if (!isPlainSwitch(gauge)) return false;
    // This also clears the input of the target's output if the source has none.
    context.copyReference(gauge, RID_INPUT, own, RID_INPUT);
    if (const String name = gauge.getString(VID_DISPLAY_NAME); !name.empty())
        own.setString(VID_DISPLAY_NAME, name);
    return true;
}

void convertDrivers(const ConversionContext& context, const Item& page, const Item& targetPage) {
    quor::StringList lost;
    for (const LowSideDriver& driver : context.sourceType.lowSideDrivers) {
        const Item gauge = gaugeOfDriver(page, driver);
        const auto& drivers = context.targetType.lowSideDrivers;
        // Outputs are paired by number alone. Output 2 of the source goes to output 2 of the
        // target even if their types differ, and convertDriver then decides what can be kept.
        const auto own = std::ranges::find(drivers, driver.id, &LowSideDriver::id);
        const Item place = own == drivers.end() ? Item() : gaugeOfDriver(targetPage, *own);
        // An output without an input isn't reported, since it had nothing to control.
        if (gauge && !convertDriver(context, gauge, place) && gauge.findReferenceItem(RID_INPUT))
            lost.push_back(gauge.getString(VID_NAME));
    }
    if (!lost.empty())
        context.reportLostWork(translate("Low side drivers can't be converted: %0").arg(listOfNames(lost)));
}

// Has to run after the values of the page were copied, as it deletes them from the target page
// again.
void dropUnknownSmoothing(const ConversionContext& context, Item page) {
    if (context.targetType.antiAliasingOptions.canBeAvailable()) return;
    bool isSet = false;
    // The operator |= doesn't short-circuit, so the second value is deleted even if the first one
    // was set.
    for (const uint16_t vid : {VID_ENABLE_AA_SHAPE, VID_ENABLE_AA_FONT}) isSet |= page.deleteValue(vid);
    if (isSet) context.reportLostWork(translate("The settings of anti-aliasing can't be converted"));
}

/// Returns the inputs and signals that have a log rate.
std::vector<Item> findLoggedSources(const Item& contents) {
    std::vector<Item> sources;
    const auto add = [&](const Item& place, uint16_t tid) {
        for (const Item source : place.childRange(tid))
            if (source.hasValue(VID_ABS_RATE)) sources.push_back(source);
    };
    for (const uint16_t tid : {TID_A2D, TID_SPEED_SSR, TID_DUDAZ_CAN_SOURCE, TID_UBLOX_GPS_SOURCE})
        add(contents, tid);
    // Loggers are separate equipment beside the contents, so the search starts at the parent.
    for (const uint16_t tid : loggerTids)
        for (const Item equipment : contents.getParent().childRange(tid)) add(equipment, TID_SOURCE);
    return sources;
}

/// Reports the channels of the logger if the target has no logger.
void dropUnknownLogger(const ConversionContext& context, const Item& page) {
    if (!context.sourceType.hasLogging || context.targetType.hasLogging) return;
    quor::StringList names;
    const auto add = [&](const String& name) {
        // A channel may be found several times, for example through two sources, but is named
        // once.
        if (!name.empty() && std::ranges::count(names, name) == 0) names.push_back(name);
    };
    // Only outputs are named. A logged source without such a user loses its rate below without
    // being mentioned.
    for (const Item& source : findLoggedSources(context.source))
        for (const Item& user : findUsersInStore(source))
            if (user.getTid() == TID_OUTPUT) add(nameForUsers(user));
    // The triggers are taken from the names in the references, so no channel has to be found for
    // them.
    for (const Item trigger : page.findGauge("LOGGER").childRange(TID_REFERENCE))
        add(trigger.getString(VID_NAME));
    if (!names.empty())
        context.reportLostWork(translate("The logger can't be converted: %0").arg(listOfNames(names)));
    // Otherwise, a later conversion to a display with a logger would log these sources again.
    for (Item source : findLoggedSources(context.target)) source.deleteValue(VID_ABS_RATE);
}

} // namespace

void convertCommonScreen(const ConversionContext& context, const Item& page, const Item& targetPage) {
    // This comes first, because it would bring back the smoothing values and the full setup name
    // that the next steps drop or shorten.
    context.copyValues(page, targetPage);
    dropUnknownSmoothing(context, targetPage);
    // If the target allows 8 characters, "Endurance" becomes "Enduranc". An empty name isn't
    // written.
    if (const String name = page.getString(VID_SETUP_NAME); !name.empty())
        Item(targetPage).setString(VID_SETUP_NAME, name.Left(context.targetType.setupNameLength));
    for (const Item gauge : page.childRange(TID_GAUGE)) {
        const auto type = gauge.getValueOr<uint16_t>(VID_GAUGE, 0);
        if (type == GAUGE_HIDDEN) {
            convertMonitorGauge(context, gauge, targetPage);
        } else if (gauge.getUtf8String(VID_NAME) == "LOGGER") { // older setups give it another type
            if (const Item logger = targetPage.findGauge("LOGGER")) context.copyOnto(gauge, logger);
        } else if (type == GAUGE_SENSOR_SUPPLY) {
            convertSensorSupply(context, gauge, targetPage);
        }
    }
    // Drivers are matched in pairs over the whole page, so they are left out of the loop above.
    convertDrivers(context, page, targetPage);
    dropUnknownLogger(context, page);
}
