/*
 * Turns the stops and attributes of a gradient into a table of colours and a matrix, and paints
 * with them. Attributes must be set before finish, which puts the result of placement in front of
 * the gradient's transform, and stops must be added before colours is called. The two kinds of
 * gradient differ in their placement and in the AGG function that turns a position into a
 * distance.
 */
#include "widgets/graphics/svg_gradient.h"

#include <algorithm>
#include <cmath>

#include <agg_span_gradient.h>
#include <agg_span_interpolator_linear.h>

#include "widgets/graphics/agg_surface.h"
#include "widgets/graphics/svg_values.h"

namespace agg::svg {

// An offset of 1.5 becomes 1, and a negative one or NaN becomes 0. The lower bound keeps the list
// sorted and also finds a stop with an equal offset, in which case the new one is dropped.
void gradient::add_stop(double offset, const rgba8& colour) {
    offset = offset > 0 ? std::min(offset, 1.0) : 0;
    const auto place = std::ranges::lower_bound(stops, offset, {}, &stop::offset);
    if (place == stops.end() || place->offset != offset) stops.insert(place, {offset, colour});
}

void gradient::set_attribute(std::string_view attribute, std::string_view value) {
    attributes.insert_or_assign(std::string(attribute), std::string(value));
}

std::optional<std::string> gradient::attribute(const std::string& name) const {
    const auto found = attributes.find(name);
    if (found == attributes.end()) return std::nullopt;
    return found->second;
}

double gradient::number(const std::string& attribute, double otherwise) const {
    const auto found = attributes.find(attribute);
    return found == attributes.end() ? otherwise : parse_number(found->second);
}

colour_table gradient::colours(double opacity) const {
    colour_table table;
    for (const stop& each : stops) table.add_color(each.offset, faded(each.colour, opacity));
    // AGG builds its table from at least two colours. A single stop at 0.3 is repeated at 1, and
    // one at 1 is repeated at 0.
    if (stops.size() == 1) table.add_color(stops[0].offset < 1 ? 1 : 0, faded(stops[0].colour, opacity));
    table.build_lut();
    return table;
}

void gradient::paint(qwx::AggSurface& target, const trans_affine& path_to_pixels,
                     const colour_table& colours) const {
    const trans_affine to_pixels = matrix * path_to_pixels;
    constexpr double smallest = 1e-6; // thinner than a pixel: only the last colour is visible
    // With a determinant near 0 the matrix has no usable inverse, which fill needs to get from
    // pixels back to the gradient.
    if (std::abs(to_pixels.determinant()) >= smallest) {
        fill(target, ~to_pixels, colours);
    } else {
        const rgba8& last = colours[colour_table::color_lut_size - 1];
        target.fill({last.r, last.g, last.b, last.a});
    }
}

namespace {

template <class Shape>
void fill_spans(qwx::AggSurface& target, trans_affine to_gradient, const colour_table& colours, double start,
                double end) {
    // The AGG objects keep pointers to the matrix, shape and colours, so these must live until
    // fillSpans returns.
    span_interpolator_linear<> positions(to_gradient);
    const Shape shape;
    span_gradient<rgba8, span_interpolator_linear<>, const Shape, const colour_table> spans(
        positions, shape, colours, start, end);
    target.fillSpans(spans);
}

} // namespace

trans_affine linear_gradient::placement() const {
    const double x1 = number("x1", -extent);
    const double y1 = number("y1", -extent);
    const double x2 = number("x2", extent);
    const double y2 = number("y2", -extent);
    // Three corners of the square that the gradient's own space is mapped to. The third is the end
    // point plus the gradient's vector turned by 90 degrees, which keeps the colour bands
    // perpendicular to it: (0, 0) to (10, 0) gives (10, 10).
    const double corners[] = {x1, y1, x2, y2, x2 - (y2 - y1), y2 + (x2 - x1)};
    return trans_affine(-extent, -extent, extent, extent, corners);
}

void linear_gradient::fill(qwx::AggSurface& target, const trans_affine& to_gradient,
                           const colour_table& colours) const {
    fill_spans<gradient_x>(target, to_gradient, colours, -extent, extent);
}

trans_affine radial_gradient::placement() const {
    const double x = number("cx", 0);
    const double y = number("cy", 0);
    const double radius = number("r", 100);
    // The square around the circle, so that the distance 128 in the gradient's own space becomes
    // r. A centre of (50, 50) with r = 10 gives (40, 40), (60, 40) and (60, 60).
    const double corners[] = {x - radius, y - radius, x + radius, y - radius, x + radius, y + radius};
    return trans_affine(-extent, -extent, extent, extent, corners);
}

void radial_gradient::fill(qwx::AggSurface& target, const trans_affine& to_gradient,
                           const colour_table& colours) const {
    // AGG's functions with whole numbers would overflow far from the centre.
    fill_spans<gradient_radial_d>(target, to_gradient, colours, 0, extent);
}

} // namespace agg::svg
