/*
 * Draws shapes with AGG directly on the memory of a bitmap or an image. `attach` points the pixel
 * buffer at that memory and resets both clip boxes. Shapes then collect in the rasterizer, which
 * turns them into scanlines, and `base` clips these and passes them to `SurfacePixels`. That class
 * picks the format with or without alpha at each call.
 */
#include "widgets/graphics/agg_surface.h"

#include <cmath>

#include <agg_scanline_bin.h>
#include <agg_span_gradient.h>
#include <agg_span_interpolator_linear.h>

#include "widgets/graphics/image_spans.h"

namespace qwx {

// Native bitmaps and images are both drawn through `Opaque`, which stores red, green and blue in
// this order. A platform with another order fails here instead of swapping colours.
static_assert(std::is_same_v<wxNativePixelFormat, wxImagePixelFormat>, "bitmaps and images differ in order");

void SurfacePixels::attach(unsigned char* first, int width, int height, int rowStride, bool withAlpha) {
    // Both formats refer to this buffer, so they see the new memory without being attached
    // themselves.
    buffer.attach(first, static_cast<unsigned>(width), static_cast<unsigned>(height), rowStride);
    hasAlpha = withAlpha;
}

// `hasAlpha` decides between four and three bytes per pixel, so it must match the attached memory.
// Coordinates aren't checked here or in the functions below: `base` clips them first, and `clear`
// stays within the size.
SurfacePixels::color_type SurfacePixels::pixel(int x, int y) const {
    return hasAlpha ? translucent.pixel(x, y) : opaque.pixel(x, y);
}

void SurfacePixels::copy_pixel(int x, int y, const color_type& colour) {
    if (hasAlpha)
        translucent.copy_pixel(x, y, colour);
    else
        opaque.copy_pixel(x, y, colour);
}

void SurfacePixels::copy_hline(int x, int y, unsigned length, const color_type& colour) {
    if (hasAlpha)
        translucent.copy_hline(x, y, length, colour);
    else
        opaque.copy_hline(x, y, length, colour);
}

void SurfacePixels::copy_vline(int x, int y, unsigned length, const color_type& colour) {
    if (hasAlpha)
        translucent.copy_vline(x, y, length, colour);
    else
        opaque.copy_vline(x, y, length, colour);
}

// `cover` runs from 0 to 255 and scales the colour's alpha. The `copy_` functions overwrite the
// pixel instead.
void SurfacePixels::blend_hline(int x, int y, unsigned length, const color_type& colour,
                                agg::cover_type cover) {
    if (hasAlpha)
        translucent.blend_hline(x, y, length, colour, cover);
    else
        opaque.blend_hline(x, y, length, colour, cover);
}

void SurfacePixels::blend_vline(int x, int y, unsigned length, const color_type& colour,
                                agg::cover_type cover) {
    if (hasAlpha)
        translucent.blend_vline(x, y, length, colour, cover);
    else
        opaque.blend_vline(x, y, length, colour, cover);
}

void SurfacePixels::blend_solid_hspan(int x, int y, unsigned length, const color_type& colour,
                                      const agg::int8u* covers) {
    if (hasAlpha)
        translucent.blend_solid_hspan(x, y, length, colour, covers);
    else
        opaque.blend_solid_hspan(x, y, length, colour, covers);
}

// `covers` has one value per pixel. If it is null, `cover` applies to the whole span.
void SurfacePixels::blend_color_hspan(int x, int y, unsigned length, const color_type* colours,
                                      const agg::int8u* covers, agg::cover_type cover) {
    if (hasAlpha)
        translucent.blend_color_hspan(x, y, length, colours, covers, cover);
    else
        opaque.blend_color_hspan(x, y, length, colours, covers, cover);
}

AggSurface::AggSurface() {
    // Gives the rasterizer an empty clip box, so that drawing before `attach` has no effect.
    detach();
}

bool AggSurface::attach(const wxAlphaPixelData& data) {
    return attach(data.GetPixels().m_ptr, data.GetWidth(), data.GetHeight(), data.GetRowStride(), true);
}

bool AggSurface::attach(const wxNativePixelData& data) {
    return attach(data.GetPixels().m_ptr, data.GetWidth(), data.GetHeight(), data.GetRowStride(), false);
}

bool AggSurface::attach(wxImage& image) {
    if (!image.IsOk()) return attach(nullptr, 0, 0, 0, false);
    // Rows of an image have no padding: 100 pixels take 300 bytes. Its alpha is kept in a separate
    // array, which isn't attached.
    return attach(image.GetData(), image.GetWidth(), image.GetHeight(), 3 * image.GetWidth(), false);
}

void AggSurface::detach() {
    attach(nullptr, 0, 0, 0, false);
}

bool AggSurface::attach(unsigned char* first, int width, int height, int rowStride, bool withAlpha) {
    // Without pixels the size becomes zero, so that clipping drops whatever is drawn.
    if (!first) width = height = rowStride = 0;
    pixels.attach(first, width, height, rowStride, withAlpha);
    // Must follow `pixels.attach`, as the clip box is taken from the new width and height.
    base.reset_clipping(true);
    shapes.reset();
    shapes.clip_box(0, 0, width, height);
    return first != nullptr;
}

void AggSurface::clear(quor::ColourRgba colour) {
    // Writes to `pixels` and not to `base`, whose clip box would limit it.
    for (int y = 0; y < height(); ++y) pixels.copy_hline(0, y, pixels.width(), toAgg(colour));
}

void AggSurface::outlineRect(int x1, int y1, int x2, int y2, quor::ColourRgba colour) {
    // Both ends are included: 2 to 5 covers four pixels. The corners are written twice, which
    // doesn't show because pixels are replaced, not blended.
    base.copy_hline(x1, y1, x2, toAgg(colour));
    base.copy_hline(x1, y2, x2, toAgg(colour));
    base.copy_vline(x1, y1, y2, toAgg(colour));
    base.copy_vline(x2, y1, y2, toAgg(colour));
}

// The shapes stay in the rasterizer, so a second call paints the same ones again.
void AggSurface::fill(quor::ColourRgba colour) {
    if (antialiased) {
        agg::render_scanlines_aa_solid(shapes, coverage, base, toAgg(colour));
    } else {
        // This scanline keeps no coverage: a pixel whose coverage isn't zero gets the colour as if
        // it were fully covered.
        agg::scanline_bin covered;
        agg::render_scanlines_bin_solid(shapes, covered, base, toAgg(colour));
    }
}

namespace {

// Offers the two functions that AGG's gradient needs from a table. It only refers to the colours,
// which must exist until the fill is done.
struct ColourTable {
    std::span<const quor::ColourRgba> colours;
    unsigned size() const { return static_cast<unsigned>(colours.size()); }
    agg::rgba8 operator[](unsigned index) const { return toAgg(colours[index]); }
};

} // namespace

// `Direction` selects the coordinate that counts. AGG turns it into an index and doesn't mix
// neighbouring colours: with 4 colours from 0 to 100, position 60 gives 60 * 4 / 100, so index 2.
// A smooth gradient needs a long table.
template <class Direction>
void AggSurface::fillGradient(std::span<const quor::ColourRgba> table, double start, double end) {
    // AGG limits the index to the last entry, which an empty table doesn't have.
    if (table.empty()) return;
    agg::trans_affine identity;
    agg::span_interpolator_linear<> positions(identity);
    Direction direction;
    const ColourTable colourTable{table};
    agg::span_gradient<agg::rgba8, agg::span_interpolator_linear<>, Direction, const ColourTable> generator(
        positions, direction, colourTable, start, end);
    fillSpans(generator);
}

void AggSurface::fillGradientX(std::span<const quor::ColourRgba> table, double start, double end) {
    fillGradient<agg::gradient_x>(table, start, end);
}

void AggSurface::fillGradientY(std::span<const quor::ColourRgba> table, double start, double end) {
    fillGradient<agg::gradient_y>(table, start, end);
}

void AggSurface::fillImage(const wxImage& image, const agg::trans_affine& placement, double opacity) {
    constexpr double smallestArea = 1e-12;
    // A placement that flattens the image has no inverse. `abs` lets mirrored images pass, and the
    // negated comparison also rejects NaN.
    if (!image.IsOk() || !(std::abs(placement.determinant()) >= smallestArea)) return;
    // The generator goes through target pixels and needs their place in the image, hence the
    // inverse: at double size, target position 10 reads image position 5.
    ImageSpans generator(image, ~placement, opacity);
    fillSpans(generator);
}

} // namespace qwx
