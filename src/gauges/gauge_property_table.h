#pragma once

#include <memory>
#include <string_view>

#include "widgets/properties/property_info.h"

/// The headings for the properties of gauges, pages and similar objects.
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

// A property's label and tip are the help texts of its key, or empty. These functions are thread-safe.

/// Returns the PropInfo of a property that several types share, such as "gauge/fillColour". Throws
/// quor::InternalException if the table lacks the key.
std::shared_ptr<const PropInfo> gaugeProperty(std::string_view key);
/// Creates the PropInfo of a property that only one type has, such as "gauge/Shape/shape".
std::shared_ptr<const PropInfo> gaugeProperty(std::string_view key, GaugeCategory category, int options = 0);
