#pragma once

#include <string_view>

#include <agg_color_rgba.h>
#include <agg_trans_affine.h>

namespace agg::svg {

// The values of SVG attributes. What is wrong in them is told by an agg::svg::exception.

/// The number at the beginning of a text, after spaces; 0 when there is none. Units and "%" don't count.
double parse_number(std::string_view text);

/// A colour as "#f80", "#ff8800", "rgb(...)", "rgba(...)", a name of SVG, or "none" for a transparent one.
rgba8 parse_color(std::string_view text);
/// The colour with its alpha multiplied by an opacity.
rgba8 faded(rgba8 colour, double opacity);

/// A list such as "translate(10) rotate(90)", of which the last acts first.
trans_affine parse_transform(std::string_view text);

} // namespace agg::svg
