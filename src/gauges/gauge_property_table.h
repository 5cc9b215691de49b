#pragma once

#include <memory>
#include <string_view>

#include "widgets/properties/property_info.h"

/// The headings under which the properties of gauges, pages and their kin stand.
enum class GaugeCategory {
    Layout,
    Design,
    Data,
    Appearance,
    ColourMode,
    ColourInput,
    Gradient,
    Flash,
    UpperLimit,
    LowerLimit,
    Warning1,
    Warning2,
    Warning3,
    Warning4,
    Needle,
    Arc,
    BoldFont,
    NormalFont,
    Cursor,
    Events,
    Buttons,
    Items,
    Parameters,
    Preview,
    Waveform,
    Screen,
    Tags,
    SplashScreen,
    AlarmTriggers,
    OnChangeTriggers,
    Defaults
};

PropCategory propertyCategory(GaugeCategory category);

// Label and tip of a record are the help texts of its key, or empty. Any thread may ask for records.

/// The one record of a property that several types have, such as "gauge/fillColour". Throws
/// quor::InternalException for a key that the table lacks.
std::shared_ptr<const PropInfo> gaugeProperty(std::string_view key);
/// A record for a key that one type has for itself, such as "gauge/Shape/shape".
std::shared_ptr<const PropInfo> gaugeProperty(std::string_view key, GaugeCategory category, int options = 0);
