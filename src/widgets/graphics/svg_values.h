#pragma once

#include <string_view>

#include <agg_color_rgba.h>
#include <agg_trans_affine.h>

namespace agg::svg {

// Functions for the values of SVG attributes. Some wrong values throw an agg::svg::exception.

/// Returns the number at the beginning of a text; 0 if there is none. Units and "%" are ignored.
double parse_number(std::string_view text);

/// Reads a colour: "#f80", "#ff8800", "rgb(...)", "rgba(...)", a name of SVG, or "none" for a transparent
/// one.
rgba8 parse_color(std::string_view text);
/// Returns the colour with its alpha multiplied by an opacity.
rgba8 faded(rgba8 colour, double opacity);

/// Reads a list such as "translate(10) rotate(90)". The last one is applied first.
trans_affine parse_transform(std::string_view text);

} // namespace agg::svg
