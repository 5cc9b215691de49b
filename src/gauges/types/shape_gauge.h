/*
 * Declares a gauge that shows a simple figure and keeps its look in values bound to the setup
 * item. It has two separate gradients: one of two colours with a direction, and a background
 * gradient that can be previewed and can follow a preset. draw() picks one kind of fill and then
 * one of two ways to put the figure on the renderer.
 */
#pragma once

#include "gauges/gauge.h"
#include "gauges/gauge_renderer.h"
#include "gauges/types/item_follower.h"
#include "gauges/types/shape_outline.h"
#include "graphics/colours/colour_gradient_with_preview.h"

/// A shape with an outline and a fill.
class ShapeGauge : public Gauge {
  public:
    ShapeGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);

    /// Sets the shape. Only a rectangle keeps the gradient of two colours.
    void setShape(ShapeType wanted);
    // Switches the two-colour gradient as one undo step. The background gradient is left alone and
    // still wins in draw() if it has a style.
    void setGradientFill(bool isOn);

    void draw(GaugeRenderer& renderer) override;

  private:
    // The property holds this as a uint8_t, so Thin has to stay 0 and Thick 1 for stored gauges to
    // keep their borders.
    enum class Thickness : uint8_t { Thin, Thick };
    // Plain also stands for no visible fill, with an alpha of 0 in the brush.
    enum class Fill { Plain, TwoColours, Gradient };
    using Direction = GaugeRenderer::Direction;

    void add(const wxRect& rect) override;
    void load() override;
    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override { return {80, 80}; }
    quor::String inputText() const override;
    void takePageDefaults() override;

    void defineFigureProperties(GaugeProperties& rows);
    void defineGradientProperties(GaugeProperties& rows);
    /// Returns false, and draws nothing, if the shape can only be drawn as a path.
    bool drawInWholePixels(GaugeRenderer& renderer, Fill fill) const;
    // Expects that the pen and brush are already set in the renderer.
    void drawAsPath(GaugeRenderer& renderer, Fill fill) const;
    // Fills the path that is already in the canvas's rasterizer.
    void fillWithTwoColours(qwx::AggSurface& canvas, const wxRect& box) const;

    VidProperty<VID_LINE_RGB, quor::ColourRgba> lineColour;
    VidProperty<VID_FILL_RGB, quor::ColourRgba> fillColour;
    VidProperty<VID_TRANSPARENT, bool> transparentBackground;
    ColourGradientWithPreview backgroundGradient{ColourGradient::FillType::Background};
    ItemFollower backgroundPreset{*this};
    VidProperty<VID_SHAPE, ShapeType, uint8_t> shape{ShapeType::Rectangle};
    VidProperty<VID_THICKNESS, Thickness, uint8_t> thickness{Thickness::Thick};
    VidProperty<VID_ASPECT_RATIO, double> aspectRatio{1};
    VidProperty<VID_ANGLE_DEGREES, double> angle;
    // In a box of 80 x 80, 30 percent makes a marker 24 pixels wide.
    VidProperty<VID_SIZEXPCNT, double> widthPercent{30};
    VidProperty<VID_RADIUS, uint16_t> cornerRadius;
    VidProperty<VID_GRADIENT_FILL_ACTIVE, bool> gradientFill;
    VidProperty<VID_DIRECTION, Direction, uint8_t> gradientDirection;
    VidProperty<VID_GRADIENT_START_COLOUR_RGB, quor::ColourRgba> gradientStart{{255, 255, 255}};
    VidProperty<VID_GRADIENT_END_COLOUR_RGB, quor::ColourRgba> gradientEnd;
};
