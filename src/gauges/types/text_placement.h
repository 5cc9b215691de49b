#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include <agg_trans_affine.h>
#include <wx/gdicmn.h>

#include "framework/base/enum_traits.h"

// Setups store the numbers of both enums.

enum class GaugeJustify : uint8_t { Left, Centre, Right };

enum class GaugeDirection : uint8_t {
    Right,
    Left, ///< the characters are in reverse order
    Up,   ///< one character in each line, from bottom to top
    Down,
    FlipX,
    FlipY,
    RotateClockwise,
    RotateAnticlockwise,
    Rotate180
};

/// Returns the left edge of a text, relative to the point at which the text is justified.
int justificationOffset(GaugeJustify justify, int width);

/// The measures of a font that are needed to place a text.
struct TextMeasures {
    std::function<wxSize(const quor::String&)> extentOf;
    int lineHeight = 0;
    /// The distance from the top of a line to the baseline. If it is missing, rotated texts are placed by
    /// their lower edge.
    std::optional<int> baseline;
};

/// Characters that one call of `GaugeRenderer::drawText` draws.
struct TextRun {
    quor::String text;
    wxPoint position;
    agg::trans_affine transform;
};

/// Returns the size of the box around a text.
wxSize placedTextSize(const quor::String& text, GaugeDirection direction, const TextMeasures& font);
/// Returns the characters with their positions, relative to the top left corner of the text's box.
std::vector<TextRun> placeText(const quor::String& text, GaugeDirection direction, const TextMeasures& font);

template <>
const quor::EnumTraits<GaugeJustify>& quor::EnumTraits<GaugeJustify>::instance();
template <>
const quor::EnumTraits<GaugeDirection>& quor::EnumTraits<GaugeDirection>::instance();
