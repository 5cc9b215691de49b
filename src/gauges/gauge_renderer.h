#pragma once

#include <memory>
#include <span>
#include <vector>

#include <agg_path_storage.h>

#include "framework/base/colour.h"
#include "gauges/solid_shapes.h"

class FontManager;
class FontMetrics;
class wxImage;
struct ColourGradient;
struct GaugeFont;
struct GradientSpan;

namespace agg {
struct trans_affine; // NOLINT(readability-identifier-naming)
}
namespace qwx {
class AggSurface;
}

/// What gauges draw with. It paints the pixels of an image that stands for the display's screen, needs no
/// window, and serves any one thread at a time: that of its font manager.
///
/// Coordinates count from the origin; those of the clip and of a `GradientSpan` are the image's. Without
/// anti-aliasing a pixel gets the colour, however translucent that is, or keeps its own. With it, shapes run
/// through the centres of pixels, and colours are blended. Without an image nothing is drawn.
class GaugeRenderer {
  public:
    /// The side to which a fill of two colours runs. Setups hold the numbers.
    enum class Direction { Right, Left, Up, Down };

    /// Lends the surface to a gauge that draws paths of its own, in the image's coordinates. It is clipped,
    /// and smooth or not, as the renderer is when the scope opens. Scopes may nest.
    class AggScope {
      public:
        explicit AggScope(GaugeRenderer& renderer);
        ~AggScope();
        AggScope(const AggScope&) = delete;
        AggScope& operator=(const AggScope&) = delete;

        qwx::AggSurface& operator*() const { return surface; }
        qwx::AggSurface* operator->() const { return &surface; }

      private:
        qwx::AggSurface& surface;
    };

    /// The manager outlives the renderer.
    explicit GaugeRenderer(FontManager& fontManager);
    ~GaugeRenderer();

    FontManager& fontManager() const { return fonts; }

    /// The image keeps its size, and isn't copied, until it is detached. Nothing outside the area is ever
    /// painted; it is also the first clip.
    void attachBitmap(wxImage& image, const wxRect& newArea);
    void attachBitmap(wxImage& image);
    void detachBitmap();
    /// These throw `std::runtime_error` without an image.
    int screenWidth() const;
    int screenHeight() const;

    wxPoint origin() const { return offset; }
    void setOrigin(wxPoint newOrigin) { offset = newOrigin; }
    wxPoint toBitmap(wxPoint point) const;
    wxRect toBitmap(const wxRect& rect) const { return {toBitmap(rect.GetPosition()), rect.GetSize()}; }
    wxRect clip() const { return clipRect; }
    /// Replaces the clip. An empty one lets nothing through.
    void setClip(const wxRect& newClip);

    /// Whether the setup's display can smooth shapes at all.
    bool isAntialiasingAllowed() const { return mayAntialias; }
    /// The switch that all shapes heed; at first on where it is allowed.
    bool isAntialiased() const { return smoothsShapes; }
    void setAntialiased(bool on) { smoothsShapes = on; }
    /// What the page says for gauges that leave it open; at first off.
    bool isAntialiasedByDefault() const { return smoothsByDefault; }
    void setAntialiasedByDefault(bool on) { smoothsByDefault = on; }
    /// For vector fonts that leave it open; at first on.
    void setFontsAntialiasedByDefault(bool on) { smoothsFontsByDefault = on; }
    /// In a preview, gauges leave out what only serves editing.
    bool isPreview() const { return isPreviewing; }
    void setPreview(bool on) { isPreviewing = on; }

    /// A pen without width or opacity, and a brush without opacity, draw nothing. Both begin black.
    void setPen(quor::ColourRgba colour, double width = 1);
    void setBrush(quor::ColourRgba colour) { brush = colour; }
    quor::ColourRgba penColour() const { return pen; }
    double penWidth() const { return lineWidth; }
    quor::ColourRgba brushColour() const { return brush; }
    /// Fills the attached area with the brush, whatever the clip.
    void clear();

    void setFont(const GaugeFont& font, quor::ColourRgba colour);
    wxSize measureText(const quor::String& text);
    int textHeight();
    /// The position is the top left corner. The transform turns the text around the start of its baseline.
    void drawText(const quor::String& text, wxPoint position);
    void drawText(const quor::String& text, wxPoint position, const agg::trans_affine& transform);

    /// Heeds the picture's alpha channel and its mask. An invalid one draws nothing.
    void drawBitmap(const wxImage& picture, wxPoint position);

    // "Fill" takes the brush, "stroke" and "outline" the pen, and "draw" both. Rectangles are never smoothed.

    void drawRectangle(const wxRect& rect);
    void drawRectangleOutline(const wxRect& rect);
    void fillRectangle(const wxRect& rect);
    void fillRectangleGradient(const wxRect& rect, const ColourGradient& gradient, const GradientSpan& span);
    void fillRectangleTwoColour(const wxRect& rect, quor::ColourRgba start, quor::ColourRgba end,
                                Direction direction);

    /// A radius is at most half the shorter side.
    void drawRoundedRectangle(const wxRect& rect, int radius);
    void strokeRoundedRectangle(const wxRect& rect, int radius);
    void fillRoundedRectangle(const wxRect& rect, int radius);
    void fillRoundedRectangleGradient(const wxRect& rect, int radius, const ColourGradient& gradient,
                                      const GradientSpan& span);

    void drawEllipse(const wxRect& rect);
    void fillEllipse(const wxRect& rect);
    void fillEllipseGradient(wxPoint centre, wxSize radii, const ColourGradient& gradient,
                             const GradientSpan& span);
    void fillEllipseGradient(const wxRect& rect, const ColourGradient& gradient, const GradientSpan& span);

    /// With both of its ends. Only slanted lines are smoothed.
    void drawLine(wxPoint from, wxPoint to);

    void drawPolygonOutline(std::span<const wxPoint> points);
    void fillPolygon(std::span<const wxPoint> points);
    /// Without anti-aliasing, hollows in the sides of the polygon are filled too.
    void fillPolygonGradient(std::span<const wxPoint> points, const ColourGradient& gradient,
                             const GradientSpan& span);
    /// Draws nothing when the span's last pixel lies before its first.
    void fillPathGradient(agg::path_storage& path, const ColourGradient& gradient, const GradientSpan& span);

    /// Angles are radians, clockwise from straight down. Both are opaque; a brush without opacity is black.
    /// This one is a thick arc that runs clockwise from start to end.
    void fillRingSectorSmooth(wxPoint centre, int innerRadius, int outerRadius, double start, double end);
    /// This one is never smoothed, and takes the angles in either order.
    void fillRingSector(wxPoint centre, int innerRadius, int outerRadius, float start, float end);

  private:
    wxRect boxOf(const wxRect& rect) const;
    std::span<const wxPoint> cornersOf(std::span<const wxPoint> points);
    agg::path_storage& pathThrough(std::span<const wxPoint> points);
    const FontMetrics& currentMetrics();
    void drawText(const quor::String& text, wxPoint position, const agg::trans_affine* transform);
    bool hasPen() const { return lineWidth > 0 && pen.alpha != 0; }
    int solidPenWidth() const;
    quor::ColourRgba ringColour() const;

    SolidShapes& newSolid();
    void paintSolid(quor::ColourRgba colour);
    template <class ColourAt>
    void paintSolid(bool isVertical, const ColourAt& colourAt);
    void paintSolid(const ColourGradient& gradient, const GradientSpan& span);
    void fillSolidBox(const wxRect& box, wxSize radii);
    void strokeSolidBox(const wxRect& box, wxSize radii);

    template <class Shape>
    void fillSmooth(Shape&& shape);
    template <class Shape>
    void strokeSmooth(Shape&& shape);
    template <class Shape>
    void fillSmooth(Shape&& shape, const ColourGradient& gradient, const GradientSpan& span);

    FontManager& fonts;
    const std::unique_ptr<qwx::AggSurface> surface;
    bool isAttached = false;
    wxRect area;
    wxRect clipRect;
    wxRect window; ///< what the area and the clip have in common
    wxPoint offset;

    const bool mayAntialias;
    bool smoothsShapes;
    bool isSurfaceSmooth = true;
    bool smoothsByDefault = false;
    bool smoothsFontsByDefault = true;
    bool isPreviewing = false;

    quor::ColourRgba pen;
    double lineWidth = 1;
    quor::ColourRgba brush;
    quor::ColourRgba textColour;
    std::shared_ptr<FontMetrics> metrics;

    // Kept from one shape to the next for their memory.
    SolidShapes solid;
    std::vector<wxPoint> corners;
    std::vector<quor::ColourRgba> colourTable;
    agg::path_storage outline;
};
