#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "framework/base/colour.h"
#include "framework/base/enum_traits.h"
#include "framework/base/string.h"

class SetupItemAdaptor;

namespace quor {
class Archive;
}

struct ColourStop {
    quor::ColourRgba colour;
    double position = 0; ///< from 0 to 1, but files can have other numbers

    bool operator==(const ColourStop&) const = default;
};

/// Assigns colours to numbers, to colour a channel's value or to fill a gauge.
struct ColourGradient {
    /// Setups store these numbers.
    enum class Style : int32_t {
        None,
        Colour5,
        Colour7,
        Monochrome,
        BlueRed,
        BlackCyanWhite,
        DeepSea,
        ColourSpectrum,
        Incandescent,
        HeatedMetal,
        Sunrise,
        SteppedColours,
        VisibleSpectrum,
        Custom,
        SharedPreset
    };
    enum class FillType : uint8_t { None, Fill, Background };
    /// The angle in degrees by which the fill is turned clockwise.
    enum class Direction : uint8_t { Turned90, Turned270, Upright, Turned180 };

    Style style = Style::None;
    double start = 0; ///< the number at position 0
    double end = 100; ///< the number at position 1
    bool usePresetRange = false;
    bool useGaugeRange = false;
    std::vector<ColourStop> stops; ///< in ascending order of their positions
    quor::String preset;           ///< the name of the shared preset
    FillType fillType = FillType::None;
    Direction direction = Direction::Upright;

    bool operator==(const ColourGradient&) const = default;

    void setStyle(Style newStyle);
    /// Sets the colours of a built-in style. Custom styles and shared presets keep their colours.
    void rebuildStops();
    /// Adds a stop, and changes the style to Custom.
    void addStop(const ColourStop& stop);

    /// Returns the colour at a position. Outside of the stops, returns the colour of the nearest stop.
    quor::ColourRgba colourAtPosition(double position) const;
    struct Range {
        double start;
        double end;
    };
    /// Returns the range of numbers that the gradient covers on a gauge. `preset` may be null.
    Range rangeOn(Range gauge, const ColourGradient* preset = nullptr) const;
    quor::ColourRgba colourAt(double number, Range range) const {
        return colourAtPosition((number - range.start) / (range.end - range.start));
    }
    bool isHorizontal() const {
        return direction == Direction::Turned90 || direction == Direction::Turned270;
    }

    /// Returns the name for users. Empty if the style is unknown.
    static quor::String styleName(Style style);

    // For the item of a shared preset.

    void readPresetItem(const SetupItemAdaptor& item);
    void writePresetItem(SetupItemAdaptor item) const;

    // For the item of a channel or of a gauge's gradient.

    void readFromItem(const SetupItemAdaptor& item);
    void writeToItem(SetupItemAdaptor item) const;

    /// Loads or saves the gradient in the archive's current element.
    void serialize(quor::Archive& archive);
};

/// Returns the shared preset with this name, or nothing if there is none.
std::optional<ColourGradient> findColourGradient(const SetupItemAdaptor& infoItem, const quor::String& name);

template <>
const quor::EnumTraits<ColourGradient::Style>& quor::EnumTraits<ColourGradient::Style>::instance();
template <>
const quor::EnumTraits<ColourGradient::FillType>& quor::EnumTraits<ColourGradient::FillType>::instance();
