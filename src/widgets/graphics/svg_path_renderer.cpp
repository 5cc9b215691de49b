/*
 * Keeps all outlines of a picture in one vertex storage and draws them through AGG. begin_path()
 * pushes a copy of the current attributes and notes where the new vertices start; the drawing
 * calls or parse_path() then append vertices, and end_path() saves the attributes that are on top
 * by then. render() goes through the saved paths in the order they were begun, turns curves into
 * lines, places them with the matrices, and fills the target's rasterizer. Gradients are found by
 * id only when drawing, so a path may name one that is defined later.
 */
#include "widgets/graphics/svg_path_renderer.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include <agg_conv_curve.h>
#include <agg_conv_stroke.h>
#include <agg_conv_transform.h>

#include "widgets/graphics/agg_surface.h"
#include "widgets/graphics/svg_values.h"

namespace agg::svg {

// The copy lets nested elements inherit from the outer ones, and pop_attr() drops their changes.
// The first push starts from the defaults; until then cur_attr() throws.
void path_renderer::push_attr() {
    stack.push_back(stack.empty() ? path_attr() : stack.back());
}

void path_renderer::pop_attr() {
    if (stack.empty()) throw exception("pop_attr : Attribute stack is empty");
    stack.pop_back();
}

path_attr& path_renderer::cur_attr() {
    if (stack.empty()) throw exception("cur_attr : Attribute stack is empty");
    return stack.back();
}

void path_renderer::begin_path() {
    push_attr();
    // AGG ends the previous path with a stop command here, so that reading a path from its index
    // doesn't run into the next one.
    cur_attr().index = storage.start_new_path();
    // This entry only fixes the index and the drawing order. end_path() replaces its attributes,
    // so changes made between the two calls still count.
    paths.push_back(cur_attr());
    path_begun = true;
}

void path_renderer::end_path() {
    if (!path_begun) throw exception("end_path : The path was not begun");
    path_begun = false;
    // Read before the entry is overwritten below.
    const unsigned first = paths.back().index;
    if (storage.total_vertices() == first) {
        paths.pop_back(); // an empty path would otherwise draw the next one
    } else {
        paths.back() = cur_attr();
        paths.back().index = first;
    }
    pop_attr();
}

void path_renderer::move_to(double x, double y, bool rel) {
    // The last entry at the start of a path is a stop command, if there is one. AGG then adds
    // nothing, and a relative move counts as absolute, as SVG demands.
    if (rel) storage.rel_to_abs(&x, &y);
    storage.move_to(x, y);
}

void path_renderer::line_to(double x, double y, bool rel) {
    if (rel) storage.rel_to_abs(&x, &y);
    storage.line_to(x, y);
}

void path_renderer::hline_to(double x, bool rel) {
    if (rel)
        storage.hline_rel(x);
    else
        storage.hline_to(x);
}

void path_renderer::vline_to(double y, bool rel) {
    if (rel)
        storage.vline_rel(y);
    else
        storage.vline_to(y);
}

void path_renderer::curve3(double x1, double y1, double x, double y, bool rel) {
    if (rel)
        storage.curve3_rel(x1, y1, x, y);
    else
        storage.curve3(x1, y1, x, y);
}

void path_renderer::curve3(double x, double y, bool rel) {
    const auto control = smooth_control();
    if (!control) return;
    // The control point is already absolute, so the end point must be too.
    if (rel) storage.rel_to_abs(&x, &y);
    storage.curve3(control->x, control->y, x, y);
}

void path_renderer::curve4(double x1, double y1, double x2, double y2, double x, double y, bool rel) {
    if (rel)
        storage.curve4_rel(x1, y1, x2, y2, x, y);
    else
        storage.curve4(x1, y1, x2, y2, x, y);
}

void path_renderer::curve4(double x2, double y2, double x, double y, bool rel) {
    const auto control = smooth_control();
    if (!control) return;
    // Both points are relative to the same current point, so they are converted before the curve
    // adds any vertices.
    if (rel) storage.rel_to_abs(&x2, &y2);
    if (rel) storage.rel_to_abs(&x, &y);
    storage.curve4(control->x, control->y, x2, y2, x, y);
}

// Mirrors the last control point at the current point: with the control point (10, 0) and the end
// (20, 10), the result is (30, 20). After a line or a move there is nothing to mirror, and the
// current point itself is used.
std::optional<point_d> path_renderer::smooth_control() const {
    double x, y;
    const unsigned last = storage.last_vertex(&x, &y);
    if (!is_vertex(last)) return std::nullopt;
    if (!is_curve(last)) return point_d(x, y);
    double control_x = 0, control_y = 0;
    // A curve is stored as its control points followed by its end, so the vertex before the last
    // is the control point nearest to the end.
    storage.prev_vertex(&control_x, &control_y);
    return point_d(2 * x - control_x, 2 * y - control_y);
}

void path_renderer::arc_to(double rx, double ry, double angle_in_degrees, bool large_arc, bool sweep,
                           double x, double y, bool rel) {
    if (rel) storage.rel_to_abs(&x, &y);
    storage.arc_to(rx, ry, deg2rad(angle_in_degrees), large_arc, sweep, x, y);
}

// Each round handles one command, or one repetition of it with new numbers. tokens.next() has
// already read the first number, and the cases fetch the rest.
void path_renderer::parse_path(path_tokenizer& tokens) {
    double start_x = 0;
    double start_y = 0;
    while (tokens.next()) {
        // Data that begins with a number has no command yet. It is treated as a line, but the
        // tokenizer refuses to read the second number, so the data ends in an exception.
        const char command = tokens.last_command() ? tokens.last_command() : 'l';
        // In ASCII, all small letters come after the capital ones.
        const bool rel = command >= 'a';
        switch (command) {
            case 'M':
            case 'm': {
                const auto [x, y] = tokens.numbers<2>(command);
                move_to(x, y, rel);
                // Read back from the storage, because x and y may be relative while closing the
                // path needs the absolute start.
                storage.last_vertex(&start_x, &start_y);
                // More pairs after a move are lines: "m1 1 2 0" moves by (1, 1) and then draws a
                // line by (2, 0).
                tokens.continue_with(rel ? 'l' : 'L');
                break;
            }
            case 'L':
            case 'l': {
                const auto [x, y] = tokens.numbers<2>(command);
                line_to(x, y, rel);
                break;
            }
            case 'H':
            case 'h':
                hline_to(tokens.last_number(), rel);
                break;
            case 'V':
            case 'v':
                vline_to(tokens.last_number(), rel);
                break;
            case 'Q':
            case 'q': {
                const auto [x1, y1, x, y] = tokens.numbers<4>(command);
                curve3(x1, y1, x, y, rel);
                break;
            }
            case 'T':
            case 't': {
                const auto [x, y] = tokens.numbers<2>(command);
                curve3(x, y, rel);
                break;
            }
            case 'C':
            case 'c': {
                const auto [x1, y1, x2, y2, x, y] = tokens.numbers<6>(command);
                curve4(x1, y1, x2, y2, x, y, rel);
                break;
            }
            case 'S':
            case 's': {
                const auto [x2, y2, x, y] = tokens.numbers<4>(command);
                curve4(x2, y2, x, y, rel);
                break;
            }
            case 'A':
            case 'a': {
                const auto [rx, ry, angle] = tokens.numbers<3>(command);
                // Flags may be written without separators: in "a1 1 0 0110 5" the flags are 0 and
                // 1, and the end is (10, 5). Plain number reading would take 0110 as one value.
                const bool large_arc = tokens.next_flag(command);
                const bool sweep = tokens.next_flag(command);
                const double x = tokens.next(command);
                const double y = tokens.next(command);
                arc_to(rx, ry, angle, large_arc, sweep, x, y, rel);
                break;
            }
            case 'Z':
            case 'z':
                close_subpath();
                move_to(start_x, start_y); // relative commands continue from the start of the closed path
                break;
            // F and P arrive here, as the tokenizer accepts them as commands.
            default:
                throw exception(std::string("parse_path: Invalid Command ") + command);
        }
    }
}

void path_renderer::fill(const rgba8& colour) {
    cur_attr().fill_color = colour;
    cur_attr().fill_flag = true;
    // Must be cleared, because a gradient id takes precedence over the colour when drawing.
    cur_attr().fill_gradient_id.clear();
}

void path_renderer::stroke(const rgba8& colour) {
    cur_attr().stroke_color = colour;
    cur_attr().stroke_flag = true;
    cur_attr().stroke_gradient_id.clear();
}

void path_renderer::fill_gradient(std::string_view id) {
    cur_attr().fill_gradient_id = id;
    // An empty id removes the gradient but leaves the flag as it was, so it doesn't switch filling
    // on.
    cur_attr().fill_flag |= !id.empty();
}

void path_renderer::stroke_gradient(std::string_view id) {
    cur_attr().stroke_gradient_id = id;
    cur_attr().stroke_flag |= !id.empty();
}

// An unfinished gradient is only reported. It stays in the list, and the new one becomes the
// current one.
void path_renderer::StartGradient(bool radial) {
    if (started_gradient)
        std::fprintf(stderr, "path_renderer::StartGradient() - ERROR: previous gradient (%s) not finished!\n",
                     started_gradient->id().c_str());
    if (radial)
        gradients.push_back(std::make_unique<radial_gradient>());
    else
        gradients.push_back(std::make_unique<linear_gradient>());
    // The pointer stays valid while the list grows, since the list holds pointers to the gradients
    // and not the gradients themselves.
    started_gradient = gradients.back().get();
}

void path_renderer::EndGradient() {
    if (started_gradient)
        started_gradient->finish();
    else
        std::fputs("path_renderer::EndGradient() - ERROR: no gradient started!\n", stderr);
    started_gradient = nullptr;
}

const gradient* path_renderer::find_gradient(std::string_view id) const {
    const auto found = std::ranges::find(gradients, id, [](const auto& each) { return each->id(); });
    return found == gradients.end() ? nullptr : found->get();
}

// Call it between begin_path() and end_path(), which saves the image index with the path. The
// transform must be set before, because it is built into the image's matrix here.
void path_renderer::add_image(const wxImage& image, double x, double y, double width, double height) {
    cur_attr().image_index = static_cast<int>(images.size());
    const trans_affine_scaling to_size(width / image.GetWidth(), height / image.GetHeight());
    // AGG applies matrices from left to right: the pixels are scaled to the wanted size, moved to
    // (x, y), and then transformed like the element. An image 200 pixels wide with a width of 50
    // is scaled by 0.25.
    images.push_back({image, to_size * trans_affine_translation(x, y) * cur_attr().transform});
    move_to(x, y);
    line_to(x + width, y);
    line_to(x + width, y + height);
    line_to(x, y + height);
    close_subpath();
}

int path_renderer::new_clip_path() {
    clips.emplace_back();
    // Clip paths are only ever appended, so an index stays valid.
    return static_cast<int>(clips.size()) - 1;
}

void path_renderer::add_clip_path(int index, std::string_view path_data, const trans_affine& matrix) {
    // A separate renderer keeps the outline's vertices out of the picture, where they would be
    // drawn. They are copied with the matrix applied. Several calls with one index add up to a
    // single outline, as no stop command gets between them.
    path_renderer outline;
    path_tokenizer tokens;
    tokens.set_path_str(path_data);
    outline.parse_path(tokens);
    conv_transform<path_storage, const trans_affine> placed(outline.storage, matrix);
    clips.at(index).concat_path(placed);
}

namespace {

/// Reads the vertices of a stored path from an index to the path's end, without changing the storage.
class path_reader {
  public:
    explicit path_reader(const path_storage& storage) : storage(storage) {}

    void rewind(unsigned index) { next = index; }
    unsigned vertex(double* x, double* y) {
        // No stop command is stored after the last path, so the end of the storage must supply
        // one.
        return next < storage.total_vertices() ? storage.vertex(next++, x, y) : unsigned{path_cmd_stop};
    }

  private:
    const path_storage& storage;
    unsigned next = 0;
};

/// The largest distance from the first pixel at which paths are drawn. AGG can't draw further away.
constexpr double furthest = 1 << 22;

// Checking the control points is enough for curves, since a curve never leaves the hull of its
// points. At a scale of 1000, a vertex at x = 5000 lands at 5000000, beyond the limit of 4194304,
// and the whole path is skipped.
bool is_within_reach(const path_storage& storage, unsigned index, const trans_affine& to_pixels) {
    path_reader reader(storage);
    reader.rewind(index);
    double x, y;
    for (unsigned command = reader.vertex(&x, &y); !is_stop(command); command = reader.vertex(&x, &y)) {
        if (!is_vertex(command)) continue;
        to_pixels.transform(&x, &y);
        // Written as a negation so that NaN is refused as well.
        if (!(std::abs(x) <= furthest && std::abs(y) <= furthest)) return false;
    }
    return to_pixels.scale() <= furthest;
}

// AGG's converters only point to their source and matrix, so both must outlive the converter.
template <class Source>
using placed = conv_transform<Source, const trans_affine>;

/// A path whose curves are replaced by lines that look round at a scale.
class flat_path : public conv_curve<path_reader> {
  public:
    // The base gets the reader before it is constructed. That works because conv_curve only keeps
    // its address at this point.
    flat_path(const path_storage& storage, double scale) : conv_curve(reader), reader(storage) {
        // Curves are split in the path's own units, before the matrix applies. The scale must
        // therefore be known here, or enlarged curves would show corners.
        approximation_scale(10 * scale);
        angle_tolerance(0);
    }

  private:
    path_reader reader;
};

quor::ColourRgba to_colour(const rgba8& colour) {
    return {colour.r, colour.g, colour.b, colour.a};
}

} // namespace

void path_renderer::render(qwx::AggSurface& target, const trans_affine& matrix, double opacity) const {
    const auto& clip = target.renderer().clip_box();
    // The renderer's box includes its last pixel, while the rasterizer needs the edge behind it: a
    // last column of 99 gives 100.
    target.rasterizer().clip_box(clip.x1, clip.y1, clip.x2 + 1, clip.y2 + 1);
    for (const path_attr& attr : paths) {
        if (!attr.visible) continue;
        // The path's own transform comes first, then the placement of the picture. Opacities
        // multiply.
        const drawing to{target, attr.transform * matrix, opacity * attr.opacity};
        if (!is_within_reach(storage, attr.index, to.matrix)) continue;
        if (attr.image_index >= 0) {
            // Gets the plain matrix, because the image's matrix already contains the element's
            // transform.
            render_image({target, matrix, to.opacity}, attr);
            continue;
        }
        // The fill comes first, so that the inner half of the stroke covers it.
        if (attr.fill_flag) render_fill(to, attr);
        if (attr.stroke_flag) render_stroke(to, attr);
    }
    // The rasterizer belongs to the target, and would otherwise keep an even-odd rule for whatever
    // is drawn next.
    target.rasterizer().filling_rule(fill_non_zero);
}

void path_renderer::render_fill(const drawing& to, const path_attr& attr) const {
    flat_path flat(storage, to.matrix.scale());
    placed<flat_path> outline(flat, to.matrix);
    auto& rasterizer = to.target.rasterizer();
    rasterizer.reset();
    rasterizer.filling_rule(attr.even_odd ? fill_even_odd : fill_non_zero);
    rasterizer.add_path(outline, attr.index);

    const double opacity = to.opacity * attr.fill_opacity;
    if (!attr.fill_gradient_id.empty()) return paint_gradient(to, attr.fill_gradient_id, opacity);
    to.target.fill(to_colour(faded(attr.fill_color, opacity)));
}

void path_renderer::render_stroke(const drawing& to, const path_attr& attr) const {
    const double scale = to.matrix.scale();
    // A huge width would push the outline out of AGG's range even though the vertices are within
    // it. This also refuses NaN.
    if (!(std::abs(attr.stroke_width) * scale <= furthest)) return;
    flat_path flat(storage, scale);
    // Strokes wider than a pixel make the angles between the lines of a curve visible, so sharp
    // bends are split further.
    if (attr.stroke_width * scale > 1) flat.angle_tolerance(0.2);
    // The stroke is widened before the matrix applies, so an uneven scale or a skew distorts the
    // line width too.
    conv_stroke<flat_path> stroke(flat);
    stroke.width(attr.stroke_width);
    // In SVG, corners that exceed the miter limit are cut flat.
    stroke.line_join(attr.line_join == miter_join ? miter_join_revert : attr.line_join);
    stroke.line_cap(attr.line_cap);
    stroke.miter_limit(attr.miter_limit);
    stroke.inner_join(inner_round);
    // Round joins and caps are made in the path's units as well, and need the scale to look round.
    stroke.approximation_scale(scale);
    placed<conv_stroke<flat_path>> outline(stroke, to.matrix);
    auto& rasterizer = to.target.rasterizer();
    rasterizer.reset();
    rasterizer.filling_rule(fill_non_zero);
    rasterizer.add_path(outline, attr.index);

    const double opacity = to.opacity * attr.stroke_opacity;
    if (!attr.stroke_gradient_id.empty()) return paint_gradient(to, attr.stroke_gradient_id, opacity);
    to.target.fill(to_colour(faded(attr.stroke_color, opacity)));
}

// Paints the outline that is already in the rasterizer. An unknown id paints nothing. A gradient
// without stops borrows them from the one it refers to, but keeps its own geometry; only one such
// reference is followed.
void path_renderer::paint_gradient(const drawing& to, const std::string& id, double opacity) const {
    const gradient* const shape = find_gradient(id);
    if (!shape) return;
    const gradient* colours = shape;
    if (!shape->has_stops()) {
        const auto reference = shape->attribute("xlink:href");
        // Drops the "#" of the reference. The test for an empty text is needed, since substr(1)
        // would throw on it.
        if (reference && !reference->empty()) colours = find_gradient(std::string_view(*reference).substr(1));
    }
    if (colours && colours->has_stops()) shape->paint(to.target, to.matrix, colours->colours(opacity));
}

void path_renderer::render_image(const drawing& to, const path_attr& attr) const {
    const bool clipped = attr.clip_index >= 0;
    // A clip outline replaces the image's rectangle, and follows the transform of the element that
    // refers to it.
    const trans_affine matrix = (clipped ? attr.clip_transform : attr.transform) * to.matrix;
    const path_storage& shape = clipped ? clips.at(attr.clip_index) : storage;
    // Each clip path has a storage of its own, so its outline starts at 0.
    const unsigned index = clipped ? 0 : attr.index;
    // render() has only checked the rectangle, not the clip outline.
    if (!is_within_reach(shape, index, matrix)) return;
    flat_path flat(shape, matrix.scale());
    placed<flat_path> outline(flat, matrix);
    auto& rasterizer = to.target.rasterizer();
    rasterizer.reset();
    rasterizer.filling_rule(fill_non_zero);
    rasterizer.add_path(outline, index);
    const placed_image& placed = images.at(attr.image_index);
    to.target.fillImage(placed.image, placed.matrix * to.matrix, to.opacity);
}

// Takes the control points of curves as they are, so the area may be larger than the visible
// curve. Line widths don't count, but invisible paths do. Without vertices, the initial values
// give a width and height of -1.
wxRect2DDouble path_renderer::bounding_rect() const {
    double left = 1, top = 1, right = 0, bottom = 0;
    bool first = true;
    for (const path_attr& attr : paths) {
        path_reader reader(storage);
        reader.rewind(attr.index);
        double x, y;
        for (unsigned command = reader.vertex(&x, &y); !is_stop(command); command = reader.vertex(&x, &y)) {
            if (!is_vertex(command)) continue;
            attr.transform.transform(&x, &y);
            left = first ? x : std::min(left, x);
            top = first ? y : std::min(top, y);
            right = first ? x : std::max(right, x);
            bottom = first ? y : std::max(bottom, y);
            first = false;
        }
    }
    return {left, top, right - left, bottom - top};
}

} // namespace agg::svg
