#pragma once

#include <span>

#include <agg_conv_stroke.h>
#include <agg_path_storage.h>
#include <agg_pixfmt_rgb.h>
#include <agg_pixfmt_rgba.h>
#include <agg_rasterizer_scanline_aa.h>
#include <agg_renderer_base.h>
#include <agg_renderer_scanline.h>
#include <agg_rendering_buffer.h>
#include <agg_scanline_u.h>
#include <agg_span_allocator.h>
#include <agg_trans_affine.h>
#include <wx/rawbmp.h>

#include "framework/base/colour.h"

namespace qwx {

inline agg::rgba8 toAgg(quor::ColourRgba colour) {
    return {colour.red, colour.green, colour.blue, colour.alpha};
}

/// Gives AGG access to pixels in memory: red, green and blue, with or without alpha. Colours aren't
/// multiplied by their alpha.
class SurfacePixels {
  public:
    using color_type = agg::rgba8;
    using row_data = agg::rendering_buffer::row_data;

    SurfacePixels() = default;
    SurfacePixels(const SurfacePixels&) = delete; // not copied, as the formats refer to the buffer
    SurfacePixels& operator=(const SurfacePixels&) = delete;

    void attach(unsigned char* first, int width, int height, int rowStride, bool withAlpha);

    unsigned width() const { return buffer.width(); }
    unsigned height() const { return buffer.height(); }

    color_type pixel(int x, int y) const;
    void copy_pixel(int x, int y, const color_type& colour);
    void copy_hline(int x, int y, unsigned length, const color_type& colour);
    void copy_vline(int x, int y, unsigned length, const color_type& colour);
    void blend_hline(int x, int y, unsigned length, const color_type& colour, agg::cover_type cover);
    void blend_vline(int x, int y, unsigned length, const color_type& colour, agg::cover_type cover);
    void blend_solid_hspan(int x, int y, unsigned length, const color_type& colour, const agg::int8u* covers);
    void blend_color_hspan(int x, int y, unsigned length, const color_type* colours, const agg::int8u* covers,
                           agg::cover_type cover);

  private:
    struct BitmapOrder {
        enum {
            R = wxAlphaPixelFormat::RED,
            G = wxAlphaPixelFormat::GREEN,
            B = wxAlphaPixelFormat::BLUE,
            A = wxAlphaPixelFormat::ALPHA
        };
    };
    using WithAlpha =
        agg::pixfmt_alpha_blend_rgba<agg::blender_rgba_plain<agg::rgba8, BitmapOrder>, agg::rendering_buffer>;
    using Opaque = agg::pixfmt_rgb24;

    agg::rendering_buffer buffer;
    WithAlpha translucent{buffer};
    Opaque opaque{buffer};
    bool hasAlpha = false;
};

/// Draws anti-aliased shapes on the pixels of a bitmap or an image, which it doesn't own. It may be used by
/// any thread, but only by one at a time. Release a bitmap's pixel data before anything else uses the bitmap.
/// The centre of the first pixel is at (0.5, 0.5).
///
/// Callers may also add their own shapes to `rasterizer` and then fill them.
class AggSurface {
  public:
    using Renderer = agg::renderer_base<SurfacePixels>;

    AggSurface();

    /// Attach the pixels of a bitmap with or without alpha. Return false for a bitmap of the wrong kind.
    bool attach(const wxAlphaPixelData& data);
    bool attach(const wxNativePixelData& data);
    /// Attaches the pixels of an image. Drawing never changes the image's transparency.
    bool attach(wxImage& image);
    void detach();

    int width() const { return static_cast<int>(pixels.width()); }
    int height() const { return static_cast<int>(pixels.height()); }

    /// Turns anti-aliasing on or off for shapes of one colour.
    void setAntialiased(bool on) { antialiased = on; }

    /// Replaces every pixel.
    void clear(quor::ColourRgba colour);
    /// Draws the outline of a rectangle by replacing pixels. Both corners belong to the rectangle.
    void outlineRect(int x1, int y1, int x2, int y2, quor::ColourRgba colour);

    /// Fills a shape, which may be any source of AGG vertices.
    template <class Shape>
    void fillShape(Shape& shape, quor::ColourRgba colour) {
        shapes.reset();
        shapes.add_path(shape);
        fill(colour);
    }
    template <class Shape>
    void strokeShape(Shape& shape, double width, quor::ColourRgba colour) {
        agg::conv_stroke<Shape> outline(shape);
        outline.width(width);
        fillShape(outline, colour);
    }

    /// Fills the shapes in the rasterizer.
    void fill(quor::ColourRgba colour);
    /// Fill the shapes with colours spread evenly from `start` to `end`. Outside, the first and last colour
    /// continue.
    void fillGradientX(std::span<const quor::ColourRgba> colours, double start, double end);
    void fillGradientY(std::span<const quor::ColourRgba> colours, double start, double end);
    /// Fills the shapes with an image. `placement` maps its pixels to those of the target. Nothing is drawn
    /// outside of the image.
    void fillImage(const wxImage& image, const agg::trans_affine& placement, double opacity = 1);
    /// Fills the shapes by a span generator: one of AGG's, or a class with the same functions.
    template <class Spans>
    void fillSpans(Spans& generator) {
        agg::render_scanlines_aa(shapes, coverage, base, colours, generator);
    }

    agg::rasterizer_scanline_aa<>& rasterizer() { return shapes; }
    /// The renderer for straight lines and bars. Its clip box limits everything that is drawn, except by
    /// `clear`.
    Renderer& renderer() { return base; }

  private:
    bool attach(unsigned char* first, int width, int height, int rowStride, bool withAlpha);
    template <class Direction>
    void fillGradient(std::span<const quor::ColourRgba> colours, double start, double end);

    SurfacePixels pixels;
    Renderer base{pixels};
    agg::rasterizer_scanline_aa<> shapes;
    agg::scanline_u8 coverage;
    agg::span_allocator<agg::rgba8> colours;
    bool antialiased = true;
};

} // namespace qwx
