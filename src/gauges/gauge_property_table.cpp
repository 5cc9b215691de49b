/*
 * Turns a gauge property key into the record that describes its row: heading, help texts and
 * options. Two static tables feed this: one gives each category its heading, the other lists keys
 * that several types share. The first lookup of a shared key builds the records for that whole
 * list, plus eight for each of the four warnings, and later lookups hand out the same objects. A
 * property of a single type bypasses this map and gets a new record on each call, made by the same
 * function that fills the map.
 */
#include "gauges/gauge_property_table.h"

#include <algorithm>
#include <map>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/services/help_ids.h"

namespace {

// Rows are found by `category`, so their order has no effect on the lookup. Every enumerator of
// GaugeCategory has a row, and a new enumerator needs one too, because propertyCategory() relies
// on finding it.
struct CategoryRow {
    GaugeCategory category;
    // Goes into PropCategory unchanged, while `label` and `description` pass through
    // quor::translate() first, so this text is the same in every language.
    const char* name;
    const char* label;
    // Null means that there is no description, and propertyCategory() then passes on an empty
    // string. Only the Colour Input row has one.
    const char* description = nullptr;
};

constexpr CategoryRow categoryRows[] = {
    {GaugeCategory::Layout, "layout", "Layout"},
    {GaugeCategory::Design, "design", "Design"},
    {GaugeCategory::Data, "data", "Data"},
    {GaugeCategory::Appearance, "appearance", "Appearance"},
    {GaugeCategory::ColourMode, "colour_mode", "Colour Mode"},
    {GaugeCategory::ColourInput, "colour_input", "Colour Input", "Overrides Colour Mode"},
    {GaugeCategory::Gradient, "gradient", "Gradient"},
    {GaugeCategory::Flash, "flash", "Flash"},
    {GaugeCategory::UpperLimit, "upper_limit", "Upper Limit"},
    {GaugeCategory::LowerLimit, "lower_limit", "Lower Limit"},
    {GaugeCategory::Warning1, "warning_1", "Warning 1"},
    {GaugeCategory::Warning2, "warning_2", "Warning 2"},
    {GaugeCategory::Warning3, "warning_3", "Warning 3"},
    {GaugeCategory::Warning4, "warning_4", "Warning 4"},
    {GaugeCategory::Needle, "needle", "Needle"},
    {GaugeCategory::Arc, "arc", "Arc"},
    {GaugeCategory::BoldFont, "bold_font", "Bold Font"},
    {GaugeCategory::NormalFont, "normal_font", "Normal Font"},
    {GaugeCategory::Cursor, "cursor", "Cursor"},
    {GaugeCategory::Events, "events", "Events"},
    {GaugeCategory::Buttons, "buttons", "Buttons"},
    {GaugeCategory::Items, "items", "Items"},
    {GaugeCategory::Parameters, "parameters", "Parameters"},
    {GaugeCategory::Preview, "preview", "Preview"},
    {GaugeCategory::Waveform, "waveform", "Waveform"},
    {GaugeCategory::Screen, "screen", "Screen"},
    {GaugeCategory::Tags, "tags", "Tags"},
    {GaugeCategory::SplashScreen, "splash_screen", "Splash Screen"},
    {GaugeCategory::AlarmTriggers, "alarm_triggers", "Alarm Triggers"},
    {GaugeCategory::OnChangeTriggers, "on_change_triggers", "On Change Triggers"},
    {GaugeCategory::Defaults, "defaults", "Defaults"},
};

// A row holds no label or tip, since those come from the help registry under the same key. Keys
// must be unique: std::map::emplace() keeps the first record of a key and ignores a second one.
struct SharedPropertyRow {
    const char* key;
    GaugeCategory category;
    int options = 0;
};

// Set for the input filters and the preview values, including the preview of each warning. The
// other shared rows keep 0, which sets no option.
constexpr int notExported = quor::PropertyDescription::excludeFromExport;

// The keys of the four warnings are absent here because makeSharedRecords() composes them. A key
// that is in neither place is noticed only at run time, when gaugeProperty(key) throws.
constexpr SharedPropertyRow sharedPropertyRows[] = {
    {"gauge/left", GaugeCategory::Layout},
    {"gauge/top", GaugeCategory::Layout},
    {"gauge/height", GaugeCategory::Layout},
    {"gauge/width", GaugeCategory::Layout},

    {"gauge/gaugeType", GaugeCategory::Design},
    {"gauge/name", GaugeCategory::Design},
    {"gauge/displayName", GaugeCategory::Design},
    {"gauge/input", GaugeCategory::Design},
    {"gauge/frequencyInput", GaugeCategory::Design},
    {"gauge/frequencyClock", GaugeCategory::Design},
    {"gauge/inputFilter", GaugeCategory::Design, notExported},
    {"gauge/inputPreviewValue", GaugeCategory::Design, notExported},
    {"gauge/visibilityInput", GaugeCategory::Design},
    {"gauge/visibilityDefault", GaugeCategory::Design},
    {"gauge/graphicInput", GaugeCategory::Design},
    {"gauge/inputX", GaugeCategory::Design},
    {"gauge/inputY", GaugeCategory::Design},
    {"gauge/inputFilterX", GaugeCategory::Design, notExported},
    {"gauge/inputFilterY", GaugeCategory::Design, notExported},
    {"gauge/inputPreviewValueX", GaugeCategory::Design, notExported},
    {"gauge/inputPreviewValueY", GaugeCategory::Design, notExported},
    {"gauge/caption", GaugeCategory::Design},

    {"gauge/formatString", GaugeCategory::Data},
    {"gauge/labelFrequency", GaugeCategory::Data},
    {"gauge/labelDivisor", GaugeCategory::Data},
    {"gauge/startValue", GaugeCategory::Data},
    {"gauge/endValue", GaugeCategory::Data},
    {"gauge/segmentSize", GaugeCategory::Data},
    {"gauge/minimumValueX", GaugeCategory::Data},
    {"gauge/minimumValueY", GaugeCategory::Data},
    {"gauge/maximumValueX", GaugeCategory::Data},
    {"gauge/maximumValueY", GaugeCategory::Data},
    {"gauge/textHistoryLineCount", GaugeCategory::Data},
    {"gauge/specialFormat", GaugeCategory::Data},

    {"gauge/backgroundColour", GaugeCategory::Appearance},
    {"gauge/backgroundImage", GaugeCategory::Appearance},
    {"gauge/transparentColour", GaugeCategory::Appearance},
    {"gauge/transparent", GaugeCategory::Appearance},
    {"gauge/transparentBackground", GaugeCategory::Appearance},
    {"gauge/fillColour", GaugeCategory::Appearance},
    {"gauge/fillGradient", GaugeCategory::Appearance},
    {"gauge/bgGradient", GaugeCategory::Appearance},
    {"gauge/lineColour", GaugeCategory::Appearance},
    {"gauge/onColour", GaugeCategory::Appearance},
    {"gauge/offColour", GaugeCategory::Appearance},
    {"gauge/labelColour", GaugeCategory::Appearance},
    {"gauge/labelFont", GaugeCategory::Appearance},
    {"gauge/textColour", GaugeCategory::Appearance},
    {"gauge/borderColour", GaugeCategory::Appearance},
    {"gauge/font", GaugeCategory::Appearance},
    {"gauge/textDirection", GaugeCategory::Appearance},
    {"gauge/textJustify", GaugeCategory::Appearance},
    {"gauge/singleLineMode", GaugeCategory::Appearance},
    {"gauge/fillBarFromCenter", GaugeCategory::Appearance},
    {"gauge/barTachoRectangular", GaugeCategory::Appearance},
    {"gauge/smoothEdges", GaugeCategory::Appearance},
    {"gauge/separatorsBetweenBars", GaugeCategory::Appearance},
    {"gauge/smoothPosition", GaugeCategory::Appearance},
    {"gauge/squareMode", GaugeCategory::Appearance},
    {"gauge/colourMap", GaugeCategory::Appearance},
    {"gauge/cornerRadius", GaugeCategory::Appearance},
    {"gauge/arrowAspectRatio", GaugeCategory::Appearance},
    {"gauge/shapeWidthPercent", GaugeCategory::Appearance},
    {"gauge/angleDegrees", GaugeCategory::Appearance},
    {"gauge/animationFile", GaugeCategory::Appearance},
    {"gauge/cameraDisplayMode", GaugeCategory::Appearance},
    {"gauge/cameraMirror", GaugeCategory::Appearance},
    {"gauge/cameraCropLeft", GaugeCategory::Appearance},
    {"gauge/cameraCropRight", GaugeCategory::Appearance},
    {"gauge/cameraCropTop", GaugeCategory::Appearance},
    {"gauge/cameraCropBottom", GaugeCategory::Appearance},
    {"gauge/flipX", GaugeCategory::Appearance},
    {"gauge/flipY", GaugeCategory::Appearance},
    {"gauge/enableAA", GaugeCategory::Appearance},
    {"gauge/enableFontAA", GaugeCategory::Appearance},

    {"gauge/colourPreview", GaugeCategory::ColourMode, notExported},
    {"gauge/colourMode", GaugeCategory::ColourMode},
    {"gauge/colourModeInput", GaugeCategory::ColourMode},
    {"gauge/colourDriveInput", GaugeCategory::ColourMode},
    {"gauge/colourDriveColourMap", GaugeCategory::ColourMode},
    {"gauge/alarmColour", GaugeCategory::ColourMode},
    {"gauge/alarmFlash", GaugeCategory::ColourMode},
    {"gauge/alarmLimit", GaugeCategory::ColourMode},

    {"gauge/colourSourceInput", GaugeCategory::ColourInput},
    {"gauge/colourSourceColourMap", GaugeCategory::ColourInput},
    {"gauge/colourSourcePreview", GaugeCategory::ColourInput, notExported},

    {"gauge/gradientFillEnable", GaugeCategory::Gradient},
    {"gauge/gradientDirection", GaugeCategory::Gradient},
    {"gauge/gradientStartColour", GaugeCategory::Gradient},
    {"gauge/gradientEndColour", GaugeCategory::Gradient},

    {"gauge/lowerLimitFlash", GaugeCategory::Flash},
    {"gauge/upperLimitFlash", GaugeCategory::Flash},
    {"gauge/flashAllEnabled", GaugeCategory::Flash},
    {"gauge/flashAllStart", GaugeCategory::Flash},
    {"gauge/flashRate", GaugeCategory::Flash},

    {"gauge/upperLimitEnabled", GaugeCategory::UpperLimit},
    {"gauge/upperLimitStart", GaugeCategory::UpperLimit},
    {"gauge/upperLimitColour", GaugeCategory::UpperLimit},

    {"gauge/lowerLimitEnabled", GaugeCategory::LowerLimit},
    {"gauge/lowerLimitEnd", GaugeCategory::LowerLimit},
    {"gauge/lowerLimitColour", GaugeCategory::LowerLimit},

    {"gauge/cursorPixelSize", GaugeCategory::Cursor},
    {"gauge/cursorShape", GaugeCategory::Cursor},
    {"gauge/cursorThickness", GaugeCategory::Cursor},

    {"gauge/bitCount", GaugeCategory::Parameters},
};

using SharedRecords = std::map<std::string, std::shared_ptr<const PropInfo>, std::less<>>;

// Runs during the initialisation of the static map in gaugeProperty(key). It must therefore call
// only the overload that takes a category: the one with just a key would enter the same static
// while it is being initialised, which is undefined behaviour in C++.
SharedRecords makeSharedRecords() {
    SharedRecords records;
    const auto add = [&](const std::string& key, GaugeCategory category, int options) {
        records.emplace(key, gaugeProperty(key, category, options));
    };
    for (const SharedPropertyRow& row : sharedPropertyRows) add(row.key, row.category, row.options);

    int number = 0;
    for (const GaugeCategory warning : {GaugeCategory::Warning1, GaugeCategory::Warning2,
                                        GaugeCategory::Warning3, GaugeCategory::Warning4}) {
        // The increment comes first, so numbering starts at 1: Warning1 goes with the prefix
        // "gauge/warning1", and its first key is "gauge/warning1Source". The order of the list
        // above thus decides which number belongs to which heading.
        const std::string prefix = "gauge/warning" + std::to_string(++number);
        for (const char* const name :
             {"Source", "Priority", "Comparator", "Threshold", "Tolerance", "Colour", "FlashRate"})
            add(prefix + name, warning, 0);
        // The eighth key of a warning, such as "gauge/warning1Preview", is added outside the loop
        // because it alone carries an option.
        add(prefix + "Preview", warning, notExported);
    }
    return records;
}

} // namespace

// Translates the texts on each call. For shared properties, that happens while the map is built,
// so their records keep the strings made at that moment.
PropCategory propertyCategory(GaugeCategory category) {
    const CategoryRow& row = *std::ranges::find(categoryRows, category, &CategoryRow::category);
    return {quor::translate(row.label), row.name,
            row.description ? quor::translate(row.description) : quor::String()};
}

// `std::less<>` in SharedRecords lets find() compare a string_view with the stored strings
// directly, so a successful lookup creates no string.
std::shared_ptr<const PropInfo> gaugeProperty(std::string_view key) {
    // C++ lets one thread initialise this static while others wait, and afterwards the map is only
    // read, so concurrent lookups need no lock. If building it throws, the next call tries again.
    static const SharedRecords records = makeSharedRecords();
    const auto found = records.find(key);
    if (found == records.end())
        throw quor::InternalException(quor::String("No gauge property is called " + std::string(key)));
    // The caller shares ownership of the map's own record, so two rows with the same key point to
    // the same PropInfo.
    return found->second;
}

// Doesn't consult the shared map, so calling this with a shared key gives a second, separate
// record.
std::shared_ptr<const PropInfo> gaugeProperty(std::string_view key, GaugeCategory category, int options) {
    // Without a registry entry, the HelpIdData is built from the key alone, so a property that has
    // no help texts can still be created.
    const quor::HelpIdData* const help = quor::helpIdRegistry().find(key);
    return makePropInfo(propertyCategory(category), help ? *help : quor::HelpIdData{std::string(key)},
                        options);
}
