/*
 * Draws shapes, text and pictures into a wxImage with the current pen, brush and font. Shapes take
 * one of two routes: SolidShapes collects horizontal pixel runs that are painted opaquely, or
 * AGG's rasteriser draws them, which allows smooth edges. Callers' coordinates are shifted by the
 * offset and clamped, and output is limited to `window`, the overlap of the clip rectangle and the
 * attached area. An image must be attached first, since detaching leaves an empty window. The
 * buffers for points, paths, runs and colours are reused, so one shape must be painted before the
 * next is begun.
 */
#include "gauges/gauge_renderer.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>

#include <agg_arc.h>
#include <agg_conv_transform.h>
#include <agg_ellipse.h>
#include <agg_gamma_functions.h>
#include <agg_rounded_rect.h>
#include <wx/image.h>

#include "graphics/colours/gradient_span.h"
#include "graphics/fonts/font_manager.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup_resource_access.h"
#include "widgets/graphics/agg_surface.h"

using quor::ColourRgba;

namespace {

// In AGG, whole numbers are the edges between pixels, so the centre of pixel 7 is at 7.5.
constexpr double pixelCentre = 0.5;

/// Limits a coordinate, since the values in files may lead to any coordinates.
int withinReach(int64_t coordinate) {
    // A quarter of the range leaves room for sums: a clamped corner plus a clamped width reaches
    // at most half of `farthest`. The parameter has 64 bits so that callers can add two ints
    // before the clamp without overflow.
    constexpr int64_t limit = SolidShapes::farthest / 4;
    return int(std::clamp(coordinate, -limit, limit));
}

// Drops the alpha, and agg::rgba8 then defaults to full opacity. A half-transparent brush
// therefore paints solid shapes fully opaque.
agg::rgba8 opaqueColour(ColourRgba colour) {
    return {colour.red, colour.green, colour.blue};
}

// Opposite corners may not overlap, so the radius is at most half of the shorter side. A 20 x 9
// box with radius 6 gets min(6, 10, 4) = 4, and a negative radius gives 0.
int fittingRadius(const wxRect& box, int radius) {
    return std::max(0, std::min({radius, box.width / 2, box.height / 2}));
}

wxSize cornerRadii(const wxRect& box, int radius) {
    const int fitting = fittingRadius(box, radius);
    return {fitting, fitting};
}

// Unlike fittingRadius(), this keeps half pixels: 20 x 9 with radius 6 gives min(12, 9) / 2 = 4.5.
// Doubling as a floating-point number also keeps a huge radius from overflowing.
agg::rounded_rect roundedShape(double x, double y, int width, int height, int radius) {
    return {x, y, x + width, y + height,
            std::max(0.0, std::min(2.0 * radius, 1.0 * std::min(width, height)) / 2)};
}

agg::rounded_rect roundedShape(const wxRect& box, int radius) {
    return roundedShape(box.x + pixelCentre, box.y + pixelCentre, box.width, box.height, radius);
}

// The halves are whole numbers, so a box of odd width is centred on its middle pixel: x = 0 and
// width 11 give radius 5 and centre 5.5.
agg::ellipse ellipseShape(const wxRect& box) {
    const wxSize radii = box.GetSize() / 2;
    return {box.x + radii.x + pixelCentre, box.y + radii.y + pixelCentre, double(radii.x), double(radii.y)};
}

// Without a setup there is no display type to ask, and the answer is false.
bool displayCanAntialias(const FontManager& fonts) {
    const ISetupResourceAccess* const setup = fonts.resourceAccess();
    return setup && setup->getDisplayType().antiAliasingOptions.canBeAvailable();
}

} // namespace

// Brings the surface in line with `smoothsShapes` before AGG draws. The exchange stores the new
// state and compares the old one, so the gamma table is rebuilt only after a change.
// fillPathGradient() and fillRingSectorSmooth() use AGG even when smoothing is off, and get hard
// edges from here.
GaugeRenderer::AggScope::AggScope(GaugeRenderer& renderer) : surface(*renderer.surface) {
    if (std::exchange(renderer.isSurfaceSmooth, renderer.smoothsShapes) == renderer.smoothsShapes) return;
    surface.setAntialiased(renderer.smoothsShapes);
    // The surface's own setting has no effect on gradients.
    constexpr double anyCoverage = 0.001;
    // AGG's smallest non-zero coverage is 1/255, about 0.004. As this exceeds 0.001, the threshold
    // turns each pixel that has any coverage into a fully covered one.
    if (renderer.smoothsShapes)
        surface.rasterizer().gamma(agg::gamma_none());
    else
        surface.rasterizer().gamma(agg::gamma_threshold(anyCoverage));
}

// Discards the outline, so that the next shape doesn't include it. The clip box from setClip()
// survives a reset.
GaugeRenderer::AggScope::~AggScope() {
    surface.rasterizer().reset();
}

// Members are initialised in the order of their declaration, so `mayAntialias` must be declared
// before `smoothsShapes`, which copies it.
GaugeRenderer::GaugeRenderer(FontManager& fontManager)
    : fonts(fontManager),
      surface(std::make_unique<qwx::AggSurface>()),
      mayAntialias(displayCanAntialias(fontManager)),
      smoothsShapes(mayAntialias) {}

GaugeRenderer::~GaugeRenderer() = default;

// The order matters: the size is known only once the surface has the image, and setClip() cuts to
// `area`, which must be set by then. Any earlier clip rectangle is replaced by the whole area.
void GaugeRenderer::attachBitmap(wxImage& image, const wxRect& newArea) {
    if (image.IsOk()) image.UnShare(); // copies of the image stay as they are
    surface->attach(image);
    isAttached = true;
    area = wxRect(0, 0, surface->width(), surface->height()).Intersect(newArea);
    setClip(area);
}

void GaugeRenderer::attachBitmap(wxImage& image) {
    attachBitmap(image, image.IsOk() ? wxRect(image.GetSize()) : wxRect());
}

// `area` is emptied before setClip() derives `window` from it. Pen, brush and font stay as they
// are for the next bitmap.
void GaugeRenderer::detachBitmap() {
    surface->detach();
    isAttached = false;
    area = {};
    setClip({});
}

int GaugeRenderer::screenWidth() const {
    if (!isAttached) throw std::runtime_error("screenWidth(): No bitmap attached to renderer");
    return surface->width();
}

int GaugeRenderer::screenHeight() const {
    if (!isAttached) throw std::runtime_error("screenHeight(): No bitmap attached to renderer");
    return surface->height();
}

wxPoint GaugeRenderer::toBitmap(wxPoint point) const {
    return {withinReach(int64_t(point.x) + offset.x), withinReach(int64_t(point.y) + offset.y)};
}

// Takes bitmap coordinates, since no offset is added. `clipRect` keeps the rectangle as given, so
// that clear() can restore it, while `window` holds the part that can be drawn on.
void GaugeRenderer::setClip(const wxRect& newClip) {
    clipRect = newClip;
    window = wxRect(withinReach(newClip.x), withinReach(newClip.y), withinReach(newClip.width),
                    withinReach(newClip.height))
                 .Intersect(area);
    // The rasteriser takes edges and the renderer takes the last pixel included: for x = 10 and
    // width 20 they get 10 to 30 and 10 to 29.
    surface->rasterizer().clip_box(window.x, window.y, window.x + window.width, window.y + window.height);
    // AGG swaps reversed corners, so an empty window at the origin, passed as (0, 0, -1, -1),
    // would open pixel (0, 0). Resetting with `false` makes the renderer reject all pixels.
    if (window.IsEmpty())
        surface->renderer().reset_clipping(false);
    else
        surface->renderer().clip_box(window.x, window.y, window.GetRight(), window.GetBottom());
}

void GaugeRenderer::setPen(ColourRgba colour, double width) {
    constexpr double widestPen = 4096;
    pen = colour;
    lineWidth = std::min(width, widestPen);
}

// Fills the whole attached area whatever the current clip is, by widening the clip for a moment.
// `area` is already in bitmap coordinates, so it skips boxOf(), which would add the offset. A
// transparent brush leaves the picture as it is.
void GaugeRenderer::clear() {
    if (brush.alpha == 0) return;
    const wxRect kept = clipRect;
    setClip(area);
    newSolid().addBox(area);
    paintSolid(brush);
    setClip(kept);
}

// Text and pictures

void GaugeRenderer::setFont(const GaugeFont& font, ColourRgba colour) {
    metrics = fonts.getMetrics(font);
    textColour = colour;
}

// Measuring and drawing text work before the first setFont(), with this font as the default,
// loaded on first use.
const FontMetrics& GaugeRenderer::currentMetrics() {
    if (!metrics) metrics = fonts.getMetrics(GaugeFont("Arial", 14));
    return *metrics;
}

wxSize GaugeRenderer::measureText(const quor::String& text) {
    return currentMetrics().textExtent(text);
}

int GaugeRenderer::textHeight() {
    return currentMetrics().lineHeight();
}

void GaugeRenderer::drawText(const quor::String& text, wxPoint position) {
    drawText(text, position, nullptr);
}

void GaugeRenderer::drawText(const quor::String& text, wxPoint position, const agg::trans_affine& transform) {
    drawText(text, position, &transform);
}

// A null `transform` means plain text. The font's own offsets are added to the position after the
// clamp.
void GaugeRenderer::drawText(const quor::String& text, wxPoint position, const agg::trans_affine* transform) {
    if (window.IsEmpty()) return;
    const FontMetrics& current = currentMetrics();
    const wxPoint corner = toBitmap(position) + wxPoint(current.font().offsetX, current.font().offsetY);
    current.drawText(*surface, text, corner, textColour, {smoothsFontsByDefault, transform});
}

void GaugeRenderer::drawBitmap(const wxImage& picture, wxPoint position) {
    if (!picture.IsOk()) return;
    const wxRect placed(toBitmap(position), picture.GetSize());
    const wxRect shown = wxRect(placed).Intersect(window);
    const unsigned char* const colours = picture.GetData();
    const unsigned char* const alphas = picture.GetAlpha();
    // Without a mask, this is a transparent colour, which no pixel equals.
    const ColourRgba mask =
        picture.HasMask() ? ColourRgba{picture.GetMaskRed(), picture.GetMaskGreen(), picture.GetMaskBlue()}
                          : ColourRgba{.alpha = 0};

    // One buffer serves all rows, since each row is blended before the next overwrites it. If
    // nothing is visible, the width is 0 and the loop below doesn't run.
    std::vector<agg::rgba8> row(size_t(shown.width));
    for (int y = shown.y; y <= shown.GetBottom(); ++y) {
        // Counts pixels in the picture, skipping what lies outside the window. If a picture 20
        // wide is placed at x = -5, its third row starts at 2 * 20 + 5 = 45, and thus at byte 135
        // of the colours.
        size_t index = size_t(y - placed.y) * size_t(placed.width) + size_t(shown.x - placed.x);
        for (agg::rgba8& pixel : row) {
            const ColourRgba colour{colours[3 * index], colours[3 * index + 1], colours[3 * index + 2]};
            // The mask colour wins over the alpha channel, and a picture with neither is opaque.
            pixel = {colour.red, colour.green, colour.blue,
                     colour == mask ? 0u
                     : alphas       ? alphas[index]
                                    : 255u};
            ++index;
        }
        surface->renderer().blend_color_hspan(shown.x, y, shown.width, row.data(), nullptr);
    }
}

// Without anti-aliasing

wxRect GaugeRenderer::boxOf(const wxRect& rect) const {
    const wxPoint corner = toBitmap(rect.GetPosition());
    const int width = withinReach(rect.width);
    const int height = withinReach(rect.height);
    return {corner.x + std::min(width, 0), corner.y + std::min(height, 0), std::abs(width), std::abs(height)};
}

// The span points into a member buffer, so it is valid only until the next call.
std::span<const wxPoint> GaugeRenderer::cornersOf(std::span<const wxPoint> points) {
    corners.clear();
    for (const wxPoint point : points) corners.push_back(toBitmap(point));
    return corners;
}

// Fractions are cut off, so 2.9 draws 2 pixels, and a thinner pen than 1 still draws 1. Smooth
// strokes use the exact `lineWidth` instead.
int GaugeRenderer::solidPenWidth() const {
    return std::max(1, int(lineWidth));
}

// Must come before the add call of every solid shape: it drops the previous runs and passes on the
// current window.
SolidShapes& GaugeRenderer::newSolid() {
    solid.reset(window);
    return solid;
}

void GaugeRenderer::paintSolid(ColourRgba colour) {
    const agg::rgba8 paint = opaqueColour(colour);
    for (const SolidShapes::Run& run : solid.runs())
        surface->renderer().copy_hline(run.left, run.y, run.right, paint);
}

// In a vertical gradient a run has one colour and can be copied whole. In a horizontal one the
// colour changes with x, so it is worked out once per column and then looked up for each run.
template <class ColourAt>
void GaugeRenderer::paintSolid(bool isVertical, const ColourAt& colourAt) {
    qwx::AggSurface::Renderer& pixels = surface->renderer();
    if (isVertical) {
        for (const SolidShapes::Run& run : solid.runs())
            pixels.copy_hline(run.left, run.y, run.right, opaqueColour(colourAt(run.y)));
        return;
    }
    // The minimum and maximum of an empty range are undefined, so a shape without runs ends here.
    if (solid.runs().empty()) return;
    const int first = std::ranges::min(solid.runs(), {}, &SolidShapes::Run::left).left;
    const int last = std::ranges::max(solid.runs(), {}, &SolidShapes::Run::right).right;
    colourTable.clear();
    for (int x = first; x <= last; ++x) colourTable.push_back(colourAt(x));
    // For runs 10 to 14 and 12 to 20 the table has 11 entries, and x = 12 reads entry 2. ren()
    // bypasses the renderer's clip test, so this relies on the runs lying within the window given
    // to newSolid().
    for (const SolidShapes::Run& run : solid.runs())
        for (int x = run.left; x <= run.right; ++x)
            pixels.ren().copy_pixel(x, run.y, opaqueColour(colourTable[size_t(x - first)]));
}

void GaugeRenderer::paintSolid(const ColourGradient& gradient, const GradientSpan& span) {
    paintSolid(span.isVertical, [&](int pixel) { return span.colourAt(gradient, pixel); });
}

// Expects a box from boxOf(). Radii of 0 give square corners.
void GaugeRenderer::fillSolidBox(const wxRect& box, wxSize radii) {
    if (brush.alpha == 0) return;
    newSolid().addBox(box, radii);
    paintSolid(brush);
}

void GaugeRenderer::strokeSolidBox(const wxRect& box, wxSize radii) {
    if (!hasPen()) return;
    newSolid().addBoxOutline(box, radii, solidPenWidth());
    paintSolid(pen);
}

// With anti-aliasing

agg::path_storage& GaugeRenderer::pathThrough(std::span<const wxPoint> points) {
    outline.remove_all();
    for (const wxPoint point : cornersOf(points)) {
        if (outline.total_vertices() == 0)
            outline.move_to(point.x + pixelCentre, point.y + pixelCentre);
        else
            outline.line_to(point.x + pixelCentre, point.y + pixelCentre);
    }
    if (points.size() > 2) outline.close_polygon();
    return outline;
}

template <class Shape>
void GaugeRenderer::fillSmooth(Shape&& shape) {
    // The temporary scope lives until the end of the statement, so the rasteriser is reset only
    // after the shape is painted.
    if (brush.alpha != 0) AggScope(*this)->fillShape(shape, brush);
}

template <class Shape>
void GaugeRenderer::strokeSmooth(Shape&& shape) {
    if (hasPen()) AggScope(*this)->strokeShape(shape, lineWidth, pen);
}

template <class Shape>
void GaugeRenderer::fillSmooth(Shape&& shape, const ColourGradient& gradient, const GradientSpan& span) {
    // The table covers only what is visible: a long table would overflow AGG's 32-bit numbers.
    const int lowest = withinReach(span.firstPixel);
    // std::clamp() is undefined if its limits are reversed, hence the maximum here. The span
    // counts in bitmap pixels, without the offset.
    const int highest = std::max(lowest, withinReach(span.lastPixel));
    const int first = std::clamp(span.isVertical ? window.y : window.x, lowest, highest);
    // `first` as the lower limit guarantees at least one entry. A span of 0 to 100000 in a window
    // from 200 to 499 gives 300 entries, and a span of 0 to 100 in the same window gives one, for
    // pixel 100.
    const int last = std::clamp(span.isVertical ? window.GetBottom() : window.GetRight(), first, highest);
    colourTable.clear();
    for (int pixel = first; pixel <= last; ++pixel) colourTable.push_back(span.colourAt(gradient, pixel));

    const AggScope canvas(*this);
    canvas->rasterizer().reset();
    canvas->rasterizer().add_path(shape);
    if (span.isVertical)
        canvas->fillGradientY(colourTable, first + pixelCentre, last + pixelCentre);
    else
        canvas->fillGradientX(colourTable, first + pixelCentre, last + pixelCentre);
}

// The shapes

void GaugeRenderer::drawRectangle(const wxRect& rect) {
    fillRectangle(rect);
    drawRectangleOutline(rect);
}

void GaugeRenderer::drawRectangleOutline(const wxRect& rect) {
    strokeSolidBox(boxOf(rect), {0, 0});
}

void GaugeRenderer::fillRectangle(const wxRect& rect) {
    fillSolidBox(boxOf(rect), {0, 0});
}

void GaugeRenderer::fillRectangleGradient(const wxRect& rect, const ColourGradient& gradient,
                                          const GradientSpan& span) {
    newSolid().addBox(boxOf(rect));
    paintSolid(gradient, span);
}

void GaugeRenderer::fillRectangleTwoColour(const wxRect& rect, ColourRgba start, ColourRgba end,
                                           Direction direction) {
    const wxRect box = boxOf(rect);
    const bool isVertical = direction == Direction::Up || direction == Direction::Down;
    // Pixels are counted rightwards and downwards, so the two opposite directions only swap the
    // colours.
    if (direction == Direction::Left || direction == Direction::Up) std::swap(start, end);
    // One less than the pixel count makes the last pixel exactly `end`: 5 pixels from 0 to 200 get
    // 0, 50, 100, 150 and 200. The minimum of 1 avoids a division by zero for a single pixel.
    const int steps = std::max(1, (isVertical ? box.height : box.width) - 1);
    newSolid().addBox(box);
    paintSolid(isVertical, [&](int pixel) {
        const int step = pixel - (isVertical ? box.y : box.x);
        const auto mix = [&](int from, int to) { return uint8_t(from + (to - from) * step / steps); };
        return ColourRgba{mix(start.red, end.red), mix(start.green, end.green), mix(start.blue, end.blue)};
    });
}

void GaugeRenderer::drawRoundedRectangle(const wxRect& rect, int radius) {
    const wxRect box = boxOf(rect);
    if (!smoothsShapes) {
        fillSolidBox(box, cornerRadii(box, radius));
        strokeSolidBox(box, cornerRadii(box, radius));
    } else if (!box.IsEmpty()) {
        // The sizes are reduced by 1, which the test for an empty box keeps from becoming
        // negative.
        agg::rounded_rect shape = roundedShape(box.x, box.y, box.width - 1, box.height - 1, radius);
        fillSmooth(shape);
        strokeSmooth(shape);
    }
}

void GaugeRenderer::strokeRoundedRectangle(const wxRect& rect, int radius) {
    const wxRect box = boxOf(rect);
    smoothsShapes ? strokeSmooth(roundedShape(box, radius)) : strokeSolidBox(box, cornerRadii(box, radius));
}

void GaugeRenderer::fillRoundedRectangle(const wxRect& rect, int radius) {
    const wxRect box = boxOf(rect);
    smoothsShapes ? fillSmooth(roundedShape(box, radius)) : fillSolidBox(box, cornerRadii(box, radius));
}

void GaugeRenderer::fillRoundedRectangleGradient(const wxRect& rect, int radius,
                                                 const ColourGradient& gradient, const GradientSpan& span) {
    const wxRect box = boxOf(rect);
    if (smoothsShapes) return fillSmooth(roundedShape(box, radius), gradient, span);
    newSolid().addBox(box, cornerRadii(box, radius));
    paintSolid(gradient, span);
}

void GaugeRenderer::drawEllipse(const wxRect& rect) {
    const wxRect box = boxOf(rect);
    // Passes `rect` and not `box`, because fillEllipse() adds the offset itself.
    fillEllipse(rect);
    smoothsShapes ? strokeSmooth(ellipseShape(box)) : strokeSolidBox(box, box.GetSize());
}

void GaugeRenderer::fillEllipse(const wxRect& rect) {
    const wxRect box = boxOf(rect);
    smoothsShapes ? fillSmooth(ellipseShape(box)) : fillSolidBox(box, box.GetSize());
}

void GaugeRenderer::fillEllipseGradient(wxPoint centre, wxSize radii, const ColourGradient& gradient,
                                        const GradientSpan& span) {
    // Centre 50 and radius 5 give a box from 45 to 55, 11 pixels wide, so the centre pixel has 5
    // on each side and ellipseShape() gets radius 5 back.
    const wxSize reach(std::abs(withinReach(radii.x)), std::abs(withinReach(radii.y)));
    const wxRect box(toBitmap(centre) - reach, reach * 2 + wxSize(1, 1));
    if (smoothsShapes) return fillSmooth(ellipseShape(box), gradient, span);
    newSolid().addBox(box, reach);
    paintSolid(gradient, span);
}

void GaugeRenderer::fillEllipseGradient(const wxRect& rect, const ColourGradient& gradient,
                                        const GradientSpan& span) {
    // Also works for negative sizes: x = 20 and width -10 give radius -5 and centre 15, and the
    // other overload takes the absolute value. That overload adds the offset too, so it is left
    // out here.
    const wxSize radii(withinReach(rect.width) / 2, withinReach(rect.height) / 2);
    fillEllipseGradient(wxPoint(withinReach(rect.x), withinReach(rect.y)) + radii, radii, gradient, span);
}

void GaugeRenderer::drawLine(wxPoint from, wxPoint to) {
    if (!hasPen()) return;
    // Horizontal and vertical lines, and single points, take the solid route even with smoothing
    // on, since their edges can follow the pixel grid.
    if (smoothsShapes && from.x != to.x && from.y != to.y)
        return strokeSmooth(pathThrough(std::array{from, to}));
    newSolid().addLine(toBitmap(from), toBitmap(to), solidPenWidth());
    paintSolid(pen);
}

void GaugeRenderer::drawPolygonOutline(std::span<const wxPoint> points) {
    if (!hasPen()) return;
    if (smoothsShapes) return strokeSmooth(pathThrough(points));
    newSolid().addPolygonOutline(cornersOf(points), solidPenWidth());
    paintSolid(pen);
}

void GaugeRenderer::fillPolygon(std::span<const wxPoint> points) {
    if (brush.alpha == 0) return;
    if (smoothsShapes) return fillSmooth(pathThrough(points));
    newSolid().addPolygon(cornersOf(points));
    paintSolid(brush);
}

void GaugeRenderer::fillPolygonGradient(std::span<const wxPoint> points, const ColourGradient& gradient,
                                        const GradientSpan& span) {
    if (smoothsShapes) return fillSmooth(pathThrough(points), gradient, span);
    newSolid().addPolygonHull(cornersOf(points));
    paintSolid(gradient, span);
}

// The path keeps its fractions: it is only shifted, neither rounded nor clamped, and gets no
// half-pixel correction. The converter refers to `path` and `shift`, which both outlive the call.
void GaugeRenderer::fillPathGradient(agg::path_storage& path, const ColourGradient& gradient,
                                     const GradientSpan& span) {
    if (span.lastPixel < span.firstPixel) return;
    agg::trans_affine shift = agg::trans_affine_translation(offset.x, offset.y);
    fillSmooth(agg::conv_transform<agg::path_storage>(path, shift), gradient, span);
}

// A transparent brush doesn't suppress a ring, as it does fillEllipse(): the default colour is
// used. Otherwise the brush's alpha is dropped.
ColourRgba GaugeRenderer::ringColour() const {
    return brush.alpha == 0 ? ColourRgba() : ColourRgba{brush.red, brush.green, brush.blue};
}

// Draws the sector as a thick arc along its middle: radii 40 and 60 give an arc of radius 50 with
// width 20. Angles are in radians.
void GaugeRenderer::fillRingSectorSmooth(wxPoint centre, int innerRadius, int outerRadius, double start,
                                         double end) {
    constexpr double turn = 2 * std::numbers::pi;
    // Also catches an infinite or undefined angle, since the difference is then not finite.
    if (!std::isfinite(end - start) || start == end) return;
    // Removes whole turns, since AGG would draw each of them.
    const double from = std::fmod(start, turn) + turn / 4;
    // An `end` below `start` means going on past zero: from 3 to 1 the sweep is 2 * pi - 2, about
    // 4.28.
    const double sweep = end > start ? std::min(end - start, turn) : turn - std::fmod(start - end, turn);
    const int inner = withinReach(innerRadius);
    const int outer = withinReach(outerRadius);
    const int radius = (inner + outer) / 2;
    const wxPoint middle = toBitmap(centre);
    agg::arc arc(middle.x, middle.y, radius, radius, from, from + sweep);
    arc.approximation_scale(16); // more chords, so that the sector's ends point to its centre
    AggScope(*this)->strokeShape(arc, outer - inner, ringColour());
}

// Draws hard edges whatever `smoothsShapes` says; the caller picks between this and
// fillRingSectorSmooth().
void GaugeRenderer::fillRingSector(wxPoint centre, int innerRadius, int outerRadius, float start, float end) {
    newSolid().addRingSector(toBitmap(centre), withinReach(innerRadius), withinReach(outerRadius), start,
                             end);
    paintSolid(ringColour());
}
