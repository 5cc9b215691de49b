#pragma once

#include <vector>

#include <wx/gdicmn.h>

#include "gauges/types/bar_scale.h"

class GaugeRenderer;

/// The geometry of a straight bar, in pixels of the display.
struct LinearBar {
    struct Line {
        wxPoint from;
        wxPoint to;
    };

    wxRect bounds;
    BarScale scale; ///< from `BarScale::drawable`
    double value = 0;
    bool isVertical = false;
    bool isTriangular = false;
    bool isSquare = false; ///< true if no corner is cut off
    bool fillsFromCentre = false;
    bool isSingleLine = false;
    bool isSmooth = false;
    bool flipX = false;
    bool flipY = false;
    int cornerRadius = 0;

    bool isRounded() const;
    /// Returns the corners. A rounded bar has none.
    std::vector<wxPoint> outline() const;
    /// Returns the filled part, or the line in single line mode. The rectangle may reach beyond the bar, and
    /// its length may be negative.
    wxRect filledPart() const;
    std::vector<Line> separators() const;

  private:
    double range() const { return scale.start == scale.end ? 1 : scale.end - scale.start; }
    std::vector<wxPoint> unflippedOutline() const;
    wxRect marker() const;
    Line separatorAt(double fraction) const;
};

/// Paints a straight bar: background, fill, outline, separators and the single line, in this order.
class BarGaugePainter {
  public:
    /// A gradient replaces the colour, unless its style is None.
    struct Paint {
        quor::ColourRgba colour;
        const ColourGradient* gradient = nullptr;
    };
    struct Look {
        quor::ColourRgba line;
        std::optional<Paint> background;
        Paint fill;
        bool hasSeparators = true;
    };

    /// The destructor restores the renderer's origin and clip.
    BarGaugePainter(GaugeRenderer& renderer, const LinearBar& bar);
    BarGaugePainter(const BarGaugePainter&) = delete;
    ~BarGaugePainter();

    void paint(const Look& look);

  private:
    void paintBackground(const wxRect& filled, const Paint& background);
    void paintPart(const wxRect& part, const Paint& paint);

    GaugeRenderer& renderer;
    const LinearBar bar;
    const std::vector<wxPoint> outline;
    const wxPoint savedOrigin;
    const wxRect savedClip;
};
