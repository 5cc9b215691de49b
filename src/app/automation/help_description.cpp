/*
 * Writes one JSON object with three keys: "menu" from the menu bar, "helpIds" from the registry of
 * help texts, and "displays" from the table of display types. `describeHelp` opens the object and
 * passes the same `JsonWriter` down through the functions above it, each of which adds its keys to
 * whichever object is open at that moment. The order of calls is therefore the order of the
 * output, and each begin needs its matching end before the caller goes on. The small array helpers
 * keep these pairs together.
 */
#include "app/automation/help_description.h"

#include <wx/menu.h>

#include "app/automation/window_description.h"
#include "app/shell/recent_files_menu.h"
#include "app/shell/shell.h"
#include "framework/base/colour.h"
#include "framework/serial/json/json_writer.h"
#include "framework/services/help_ids.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/displaytypes/gauge_kinds.h"
#include "setup/sensors/sensor_types.h"
#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"
#include "widgets/frames/frame.h"

using quor::JsonWriter;
using quor::String;

namespace {

/// Writes an array, with one call of `write` for each element.
template <class Range, class Write>
void writeArray(JsonWriter& json, const char* name, const Range& elements, const Write& write) {
    // `write` has to add exactly one value for each element. An empty range still gives the key,
    // with an empty array.
    json.key(name).beginArray();
    for (const auto& element : elements) write(element);
    json.endArray();
}

template <class Range, class Write>
void writeObjects(JsonWriter& json, const char* name, const Range& elements, const Write& write) {
    // The braces are written here, so `write` may add only keys with their values. For two
    // elements the result has the form `"name": [{...}, {...}]`.
    writeArray(json, name, elements, [&](const auto& element) {
        json.beginObject();
        write(element);
        json.endObject();
    });
}

template <class Range>
void writeNumbers(JsonWriter& json, const char* name, const Range& numbers) {
    // Takes each number by value, and writes it bare, without an object around it.
    writeArray(json, name, numbers, [&](auto number) { json.value(number); });
}

// Menus

const char* kindName(const wxMenuItem& item) {
    // Has to come before the switch: an item with a submenu usually has the kind `wxITEM_NORMAL`
    // and would be reported as "normal".
    if (item.IsSubMenu()) return "menu";
    switch (item.GetKind()) {
        case wxITEM_SEPARATOR:
            return "separator";
        case wxITEM_NORMAL:
            return "normal";
        case wxITEM_CHECK:
            return "check";
        case wxITEM_RADIO:
            return "radio";
        default:
            return "";
    }
}

// Declared ahead because the two functions call each other: an item writes its submenu, whose
// items may have submenus again. The depth of the menus is the depth of the recursion.
void writeItems(JsonWriter& json, const wxMenu& menu);

void writeItem(JsonWriter& json, const wxMenuItem& item) {
    json.putString("kind", kindName(item));
    // A separator consists of its kind alone; readers can't count on a label or an id there.
    if (item.IsSeparator()) return;
    // The label keeps the mnemonic marks and the shortcut, and the text below is stripped of them:
    // "&Open\tCtrl+O" becomes "Open".
    json.putString("label", item.GetItemLabel());
    json.putString("labelText", item.GetItemLabelText());
    json.putString("help", item.GetHelp());
    json.put("id", item.GetId());
    // Links the item to its help text through the id it shares with an action. Items without an
    // action, such as most submenus, get no "helpId" key.
    if (const qwx::Action* const action = qwx::ActionHandler::instance().find(item.GetId()))
        json.putString("helpId", action->name());
    const wxMenu* const inner = item.GetSubMenu();
    // The list of recent files is reported as a "menu" without "items", since its entries depend
    // on the user's files and not on the program.
    if (inner && !dynamic_cast<const RecentFilesList*>(inner)) writeItems(json, *inner);
}

void writeItems(JsonWriter& json, const wxMenu& menu) {
    writeObjects(json, "items", menu.GetMenuItems(), [&](const wxMenuItem* item) { writeItem(json, *item); });
}

void writeMenus(JsonWriter& json, const wxMenuBar* bar) {
    json.key("menu").beginArray();
    // The test of `bar` stands in the condition so that a null bar skips the loop but still gives
    // an empty "menu" array, and the key is there in either case.
    for (size_t index = 0; bar && index < bar->GetMenuCount(); ++index) {
        json.beginObject();
        json.putString("label", bar->GetMenuLabel(index));
        json.putString("labelText", bar->GetMenuLabelText(index));
        writeItems(json, *bar->GetMenu(index));
        json.endObject();
    }
    json.endArray();
}

void writeHelpTexts(JsonWriter& json) {
    // The records are keyed by their id, which isn't part of the record and so is taken from the
    // entry's key.
    writeObjects(json, "helpIds", quor::helpIdRegistry().records(), [&](const auto& entry) {
        const auto& [key, record] = entry;
        json.putString("id", key);
        json.putString("title", record.title);
        json.putString("tip", record.tip);
        json.putString("status", record.status);
        json.putString("help", record.help);
    });
}

// Types of display

struct Flag {
    // Becomes the JSON key unchanged.
    const char* name;
    bool isSet;
};

void writeFlags(JsonWriter& json, std::initializer_list<Flag> flags) {
    for (const Flag& flag : flags) json.put(flag.name, flag.isSet);
}

void writeFeatures(JsonWriter& json, const DisplayTypeInfo& type) {
    // The keys repeat the spelling of the members, including mixed styles such as
    // "may_support_vector_fonts", and readers look them up by that spelling. A new feature needs
    // its own line here to appear in the output. Two entries aren't plain flags: for the logic
    // channel latch and the restriction to a serial number, `canBeAvailable()` reduces the member
    // to a yes or no.
    writeFlags(json,
               {{"hasLogging", type.hasLogging},
                {"hasNoCANScreen", type.hasNoCANScreen},
                {"hasBrightnessInput", type.hasBrightnessInput},
                {"hasLapTime", type.hasLapTime},
                {"hasCoDriver", type.hasCoDriver},
                {"hasEthernetStatusFlag", type.hasEthernetStatusFlag},
                {"hasEthernet", type.hasEthernet},
                {"hasTextMessage", type.hasTextMessage},
                {"hasPageSelectA2D", type.hasPageSelectA2D},
                {"hasPageSelectLegacyCAN", type.hasPageSelectLegacyCAN},
                {"hasButtonSourceCAN", type.hasButtonSourceCAN},
                {"hasUbloxGPS", type.hasUbloxGPS},
                {"may_support_vector_fonts", type.may_support_vector_fonts},
                {"hasNightMode", type.hasNightMode},
                {"hasOdometer", type.hasOdometer},
                {"hasConfigurableEvents", type.hasConfigurableEvents},
                {"hasGifSupport", type.hasGifSupport},
                {"hasGifRepeatCount", type.hasGifRepeatCount},
                {"hasFileExplorerGauge", type.hasFileExplorerGauge},
                {"requiresBackgroundColour", type.requiresBackgroundColour},
                {"hasDirectColourDriveOnTextGauges", type.hasDirectColourDriveOnTextGauges},
                {"hasObdiiMode", type.hasObdiiMode},
                {"hasDudazCAN", type.hasDudazCAN},
                {"hasCANAddressMask", type.hasCANAddressMask},
                {"hasUsbState", type.hasUsbState},
                {"hasSDCardState", type.hasSDCardState},
                {"hasAudioControl", type.hasAudioControl},
                {"hasExportRawSetup", type.hasExportRawSetup},
                {"usesLegacySimulatorButtonMessages", type.usesLegacySimulatorButtonMessages},
                {"hasCanTerminationResistor", type.hasCanTerminationResistor},
                {"hasCanRequest", type.hasCanRequest},
                {"hasLogicChannelLatch", type.hasLogicChannelLatch.canBeAvailable()},
                {"hasCANFD", type.hasCANFD},
                {"hasRestrictSetupToSerialNumber", type.hasRestrictSetupToSerialNumber.canBeAvailable()},
                {"hasEditableScreenSelector", type.hasEditableScreenSelector}});
}

// Adds its keys directly to the display's object, without an object of its own, so they must not
// clash with the keys from the other functions.
void writeAnalogues(JsonWriter& json, const DisplayTypeInfo& type) {
    json.put("thermocoupleAnalogue", type.thermocoupleAnalogue);
    json.put("batteryAnalogue", type.batteryAnalogue);
    json.put("internalTempAnalogue", type.internalTempAnalogue);
    json.put("hasPerScreenTimerTriggers", type.hasPerScreenTimerTriggers);
    writeNumbers(json, "analogues", type.analogues);
    writeObjects(json, "scaledAnalogues", type.scaledAnalogues, [&](const ScaledAnalogue& input) {
        json.putString("name", input.name).putString("units", input.units);
        json.put("analogue_channel", input.analogue_channel);
        // The member `m` is written under the key "mc", so the keys of "scale" don't match the
        // members one to one.
        json.key("scale").beginObject().put("mc", input.scale.m).put("c", input.scale.c).endObject();
        // The raw and the real values go into two separate arrays, each in its stored order.
        writeNumbers(json, "function_raws", input.function_raws);
        writeNumbers(json, "function_reals", input.function_reals);
    });
}

void writeSupportedTypes(JsonWriter& json, const DisplayTypeInfo& type) {
    // The set sorts the gauges and drops duplicates: 7, 3, 7 is written as 3, 7. The sensor and
    // channel types below keep the order and the repetitions of their lists.
    const std::set<uint16_t> gauges(type.supportedGaugeTypes.begin(), type.supportedGaugeTypes.end());
    writeObjects(json, "supportedGaugeTypes", gauges, [&](uint16_t gauge) {
        json.put("id", gauge);
        json.putString("name", gaugeTypeName(gauge)).putString("page", gaugeIconName(gauge));
    });
    // The type holds only ids; name and page come from the sensor table.
    writeObjects(json, "supportedSensorTypes", type.supportedSensorTypes, [&](uint16_t tid) {
        const SensorTypeInfo& sensor = sensorTypeInfo(tid);
        json.put("id", tid).putString("name", sensor.name).putString("page", sensor.page);
    });
    // Channel types are looked up like sensors, but are named after their kind of scaling. Two ids
    // with the same scaling therefore share a name, and only "id" tells them apart.
    writeObjects(json, "supportedChannelTypes", type.supportedChannelTypes, [&](uint16_t tid) {
        json.put("id", tid).putString("name", scalingKindName(scalingKindOfSensor(tid)));
        json.putString("page", sensorTypeInfo(tid).page);
    });
}

void writeLeds(JsonWriter& json, const LedLayout& leds) {
    // The LEDs have an object of their own, so their "items" and "colours" can't collide with keys
    // of the display.
    json.key("leds").beginObject();
    json.put("has_direct_drive_colour", leds.has_direct_drive_colour);
    json.put("direct_drive_colour", leds.direct_drive_colour);
    json.put("supports_led_rules", leds.supports_led_rules);
    writeObjects(json, "items", leds.items, [&](const DisplayLED& led) {
        json.putString("name", led.name).put("index", led.index).putString("description", led.description);
    });
    writeNumbers(json, "grid_editable", leds.grid_editable);
    writeNumbers(json, "shift_lights", leds.shift_lights);
    writeNumbers(json, "trigger_items", leds.trigger_items);
    writeObjects(json, "colours", leds.colours, [&](const LedColour& colour) {
        // These colours are written as text by `colourToString`, whereas "direct_drive_colour"
        // above is written just as it is stored.
        json.putString("name", colour.name).put("colour", quor::colourToString(colour.colour));
    });
    json.endObject();
}

// Fills the object that `writeObjects` has opened for one display, and neither opens nor closes
// it.
void writeDisplayType(JsonWriter& json, const DisplayTypeInfo& type) {
    json.putString("name", type.name).put("type", type.id);
    json.putString("shortDescription", type.shortDescription);
    json.put("width", type.width).put("height", type.height);
    json.put("nSpeeds", type.nSpeeds).put("nCAN", type.nCAN).put("nScreens", type.nScreens);
    writeFeatures(json, type);
    json.put("rawSetupTypeIndex", type.rawSetupTypeIndex);
    json.put("name", String(type.name)); // again, as readers also expect it here
    json.put("setupNameLength", type.setupNameLength);
    json.put("variableLEDBrightnessRID", type.variableLEDBrightnessRID);
    writeAnalogues(json, type);
    writeSupportedTypes(json, type);
    // A type without LEDs gets the values of a default `LedLayout`, so "leds" is present for every
    // display and readers needn't test for it.
    writeLeds(json, type.leds.value_or(LedLayout()));
    writeObjects(json, "lowSideDrivers", type.lowSideDrivers, [&](const LowSideDriver& output) {
        json.putString("name", output.name).put("id", output.id);
    });
    writeObjects(json, "buttons", type.buttons, [&](const DisplayButton& button) {
        json.putString("name", button.name).putString("output_name", button.output_name);
        json.put("id", button.id);
    });
}

} // namespace

String describeHelp(const wxMenuBar* menus) {
    std::string text;
    // The writer puts its output into `text`, so `text` has to be declared first and outlive it.
    JsonWriter json(text, JsonWriter::Layout::Indented);
    json.beginObject();
    writeMenus(json, menus);
    writeHelpTexts(json);
    // Covers the selectable types only; a type outside that list isn't documented, even if the
    // table knows it.
    writeObjects(json, "displays", selectableDisplayTypes(),
                 [&](uint16_t id) { writeDisplayType(json, displayTypeInfo(id)); });
    json.endObject();
    return text;
}

namespace {

String generateHelpInfo(const Shell& shell, const AutomationOptions& options) {
    // `answerText` gets the options too, as they take part in how the text is returned to the
    // script.
    return answerText(options, describeHelp(shell.window.GetMenuBar()));
}

} // namespace

std::vector<AutomationMember> helpMembers() {
    return {AutomationMember::method("GenerateHelpInfo", {"options"}, generateHelpInfo,
                                     "Generate Help Information as XML")};
}
