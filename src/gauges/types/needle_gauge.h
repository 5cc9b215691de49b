#pragma once

#include "gauges/types/background_graphic.h"
#include "gauges/types/item_follower.h"
#include "gauges/types/needle_geometry.h"
#include "graphics/colours/colour_gradient_with_preview.h"

/// Shows its input as an angle: by a needle (GAUGE_RTACHO_BMP), or by an arc that grows (GAUGE_ARC). Behind
/// it may be a picture.
class NeedleGauge : public Gauge {
  public:
    NeedleGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);

    bool isArc() const { return typeCode == GAUGE_ARC; }
    /// Changes between the two types. All values stay.
    void setGaugeType(uint16_t code);

    /// Returns the geometry. The gauge's rotation turns the background and a needle, but not an arc.
    NeedleGeometry geometry() const;
    /// Returns the background picture, turned about the needle's centre; invalid if there is none.
    const wxImage& turnedBackground(double degrees);
    /// Moves the inner edge. The arc stays at least one pixel thick.
    void setArcThickness(uint16_t thickness);

    /// False if there is a background graphic, since the gauge then has the graphic's size.
    bool isResizable() const override { return !background.isShown(); }
    void draw(GaugeRenderer& renderer) override;
    /// While the gauge is selected, shows the area in which it can draw.
    void drawOverlay(GaugeRenderer& renderer) override;
    bool showsSelection() const override { return true; }
    void validate(SetupCheckModel& checks) override;

  private:
    /// The rotated picture of the background, and the values for which it was made.
    struct TurnedPicture {
        wxImage source;
        double degrees = 0;
        wxPoint centre;
        wxImage picture;
    };

    void add(const wxRect& rect) override;
    void load() override;
    void recalculate() override;
    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override { return {40, 40}; }
    void takePageDefaults() override;

    void defineArcProperties(GaugeProperties& rows);
    void defineNeedleProperties(GaugeProperties& rows);
    void initPreviewValue();
    bool hasHub() const { return !isArc() && drawsCentre.value(); }
    /// Returns the geometry. A negative inner radius of an arc becomes 0.
    NeedleGeometry drawnGeometry() const;
    wxRect drawnBounds() const;
    std::optional<quor::ColourRgba> controlledLineColour();
    void drawArc(GaugeRenderer& renderer);
    void drawNeedle(GaugeRenderer& renderer);

    VidProperty<VID_LINE_RGB, quor::ColourRgba> lineColour;
    VidProperty<VID_MIN, double> startValue{0};
    VidProperty<VID_MAX, double> endValue{1000};
    VidProperty<VID_RT_X_CENTRE, int16_t> centreX{20};
    VidProperty<VID_RT_Y_CENTRE, int16_t> centreY{20};
    VidProperty<VID_RT_CENTRE_OFFSET, int16_t> centreOffset{0};
    VidProperty<VID_SIZE, int16_t> length;
    VidProperty<VID_RT_START_ANGLE, uint16_t> startAngle{20, withinOneTurn};
    VidProperty<VID_RT_END_ANGLE, uint16_t> endAngle{340, withinOneTurn};
    VidProperty<VID_DRAW_CENTRE, bool> drawsCentre{true};
    VidProperty<VID_NEEDLE_WIDTH, uint16_t> baseWidth;
    VidProperty<VID_CALCULATED, bool> autoSize;
    VidProperty<VID_ANGLE_DEGREES, double> angleOffset;
    ColourGradientWithPreview fillGradient{ColourGradient::FillType::Fill};
    ItemFollower fillPreset{*this};
    BackgroundGraphic background{*this};

    double preview = 0;
    bool hasPreview = false;
    TurnedPicture turned;
};
