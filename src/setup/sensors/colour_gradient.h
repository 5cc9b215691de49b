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
    double position = 0; ///< from 0 to 1, as far as the program makes them

    bool operator==(const ColourStop&) const = default;
};

/// Gives numbers colours: as a map from a channel's value to a colour, or spread over a gauge as its fill.
struct ColourGradient {
    /// Setups hold the numbers.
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
    /// By how many degrees the fill is turned clockwise.
    enum class Direction : uint8_t { Turned90, Turned270, Upright, Turned180 };

    Style style = Style::None;
    double start = 0; ///< the number at position 0
    double end = 100; ///< the number at position 1
    bool usePresetRange = false;
    bool useGaugeRange = false;
    std::vector<ColourStop> stops; ///< ascending by position
    quor::String preset;           ///< the name of the shared one
    FillType fillType = FillType::None;
    Direction direction = Direction::Upright;

    bool operator==(const ColourGradient&) const = default;

    void setStyle(Style newStyle);
    /// Gives a built-in style its colours. The other two keep theirs, and what is no style becomes none.
    void rebuildStops();
    /// Makes the style a custom one. A stop goes behind others of its position.
    void addStop(const ColourStop& stop);

    /// The colour at a position: beyond the stops that of the nearer one, without stops red.
    quor::ColourRgba colourAtPosition(double position) const;
    struct Range {
        double start;
        double end;
    };
    /// The numbers that the gradient spans on a gauge. A shared preset that is still there brings its own.
    Range rangeOn(Range gauge, const ColourGradient* preset = nullptr) const;
    quor::ColourRgba colourAt(double number, Range range) const {
        return colourAtPosition((number - range.start) / (range.end - range.start));
    }
    bool isHorizontal() const {
        return direction == Direction::Turned90 || direction == Direction::Turned270;
    }

    /// As users read it; empty for what is no style.
    static quor::String styleName(Style style);

    // On the item of a shared preset, which holds a custom gradient under a name.

    void readPresetItem(const SetupItemAdaptor& item);
    void writePresetItem(SetupItemAdaptor item) const;

    // On the item of a channel, whose sensor is a shared preset or else the setup's first gradient.

    void readFromItem(const SetupItemAdaptor& item);
    void writeToItem(SetupItemAdaptor item) const;

    /// Moves the gradient in elements of the current one.
    void serialize(quor::Archive& archive);
};

/// The shared preset of a name in a setup; nothing when there is none.
std::optional<ColourGradient> findColourGradient(const SetupItemAdaptor& infoItem, const quor::String& name);

template <>
const quor::EnumTraits<ColourGradient::Style>& quor::EnumTraits<ColourGradient::Style>::instance();
template <>
const quor::EnumTraits<ColourGradient::FillType>& quor::EnumTraits<ColourGradient::FillType>::instance();
