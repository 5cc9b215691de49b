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

/// Draws gauges into an image that stands for the display's screen. It needs no window. Only one thread at a
/// time may use a renderer and its font manager.
///
/// Coordinates are relative to the origin. Only the clip and a `GradientSpan` have coordinates of the image.
/// Without anti-aliasing, the colours of shapes are opaque. Without an image, nothing is drawn.
class GaugeRenderer {
  public:
    /// The side to which a fill with two colours runs. Setups store these numbers.
    enum class Direction { Right, Left, Up, Down };

    /// Lets a gauge draw its own paths, in the image's coordinates.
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

    /// The manager must outlive the renderer.
    explicit GaugeRenderer(FontManager& fontManager);
    ~GaugeRenderer();

    FontManager& fontManager() const { return fonts; }

    /// Draws into this image until it is detached. The image must not be resized or copied meanwhile. Nothing
    /// outside of the area is painted.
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
    /// Replaces the clip. If it is empty, nothing is drawn.
    void setClip(const wxRect& newClip);

    /// True if the setup's display supports smooth shapes at all.
    bool isAntialiasingAllowed() const { return mayAntialias; }
    /// True if shapes are drawn with anti-aliasing.
    bool isAntialiased() const { return smoothsShapes; }
    void setAntialiased(bool on) { smoothsShapes = on; }
    /// The setting of the page, for gauges that have none of their own.
    bool isAntialiasedByDefault() const { return smoothsByDefault; }
    void setAntialiasedByDefault(bool on) { smoothsByDefault = on; }
    /// Sets whether vector fonts without a setting of their own are smoothed.
    void setFontsAntialiasedByDefault(bool on) { smoothsFontsByDefault = on; }
    /// In a preview, gauges don't draw what only serves editing.
    bool isPreview() const { return isPreviewing; }
    void setPreview(bool on) { isPreviewing = on; }

    /// A transparent pen or brush draws nothing, and neither does a pen without width.
    void setPen(quor::ColourRgba colour, double width = 1);
    void setBrush(quor::ColourRgba colour) { brush = colour; }
    quor::ColourRgba penColour() const { return pen; }
    double penWidth() const { return lineWidth; }
    quor::ColourRgba brushColour() const { return brush; }
    /// Fills the attached area with the brush, even outside of the clip.
    void clear();

    void setFont(const GaugeFont& font, quor::ColourRgba colour);
    wxSize measureText(const quor::String& text);
    int textHeight();
    /// Draws a text. The position is its top left corner. The transform turns the text around the start of
    /// its baseline.
    void drawText(const quor::String& text, wxPoint position);
    void drawText(const quor::String& text, wxPoint position, const agg::trans_affine& transform);

    /// Draws a picture with its alpha channel and its mask. An invalid picture draws nothing.
    void drawBitmap(const wxImage& picture, wxPoint position);

    // "fill" uses the brush, "stroke" and "outline" use the pen, and "draw" uses both. Plain rectangles are
    // never smoothed.

    void drawRectangle(const wxRect& rect);
    void drawRectangleOutline(const wxRect& rect);
    void fillRectangle(const wxRect& rect);
    void fillRectangleGradient(const wxRect& rect, const ColourGradient& gradient, const GradientSpan& span);
    void fillRectangleTwoColour(const wxRect& rect, quor::ColourRgba start, quor::ColourRgba end,
                                Direction direction);

    /// The radius is limited to half the shorter side.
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

    /// Draws a line, including both of its ends. Only slanted lines are smoothed.
    void drawLine(wxPoint from, wxPoint to);

    void drawPolygonOutline(std::span<const wxPoint> points);
    void fillPolygon(std::span<const wxPoint> points);
    /// Without anti-aliasing, each row is filled from the leftmost to the rightmost pixel of the outline.
    void fillPolygonGradient(std::span<const wxPoint> points, const ColourGradient& gradient,
                             const GradientSpan& span);
    void fillPathGradient(agg::path_storage& path, const ColourGradient& gradient, const GradientSpan& span);

    /// Draws a thick arc clockwise from start to end. Angles are radians, clockwise from straight down.
    void fillRingSectorSmooth(wxPoint centre, int innerRadius, int outerRadius, double start, double end);
    /// Draws the same without smoothing. The angles may be in any order.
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
    wxRect window; ///< `area`, cut to the clip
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

    // These are kept from one shape to the next, so that their memory can be reused.
    SolidShapes solid;
    std::vector<wxPoint> corners;
    std::vector<quor::ColourRgba> colourTable;
    agg::path_storage outline;
};
