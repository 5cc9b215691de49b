#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include <agg_trans_affine.h>
#include <wx/gdicmn.h>

#include "framework/base/enum_traits.h"

// Setups hold the numbers of both.

enum class GaugeJustify : uint8_t { Left, Centre, Right };

enum class GaugeDirection : uint8_t {
    Right,
    Left, ///< the last character comes first
    Up,   ///< one character in each line, the first one lowest
    Down,
    FlipX,
    FlipY,
    RotateClockwise,
    RotateAnticlockwise,
    Rotate180
};

/// From the point that a text of this width is justified at to its left edge.
int justificationOffset(GaugeJustify justify, int width);

/// What placing a text needs to know of its font.
struct TextMeasures {
    std::function<wxSize(const quor::String&)> extentOf;
    int lineHeight = 0;
    /// Below the top of a line. Without one, a turned text counts as standing on its lower edge.
    std::optional<int> baseline;
};

/// Characters that are drawn at once, as `GaugeRenderer::drawText` takes them.
struct TextRun {
    quor::String text;
    wxPoint position;
    agg::trans_affine transform;
};

/// The box of a text that runs in a direction. What is no direction counts as the first one.
wxSize placedTextSize(const quor::String& text, GaugeDirection direction, const TextMeasures& font);
/// Where its characters stand, seen from the top left of that box.
std::vector<TextRun> placeText(const quor::String& text, GaugeDirection direction, const TextMeasures& font);

template <>
const quor::EnumTraits<GaugeJustify>& quor::EnumTraits<GaugeJustify>::instance();
template <>
const quor::EnumTraits<GaugeDirection>& quor::EnumTraits<GaugeDirection>::instance();
