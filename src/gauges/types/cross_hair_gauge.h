#pragma once

#include "framework/base/enum_traits.h"
#include "gauges/types/background_graphic.h"

/// The shape of the cursor in a cross-hair gauge. Setups store these numbers.
enum class CrossHairType : uint8_t {
    SquareBlock,
    RoundBlock,
    Target,
    Circle,
    Square,
    Diamond,
    Plus,
    OpenPlus,
    Times,
    Corners
};
template <>
const quor::EnumTraits<CrossHairType>& quor::EnumTraits<CrossHairType>::instance();

/// Marks the point whose coordinates are two inputs. The gauge may have a background graphic. Higher values
/// are further right and further down.
class CrossHairGauge final : public Gauge {
  public:
    /// The reference numbers of the two inputs.
    static constexpr uint16_t inputX = 75;
    static constexpr uint16_t inputY = 76;

    using Gauge::Gauge;

    /// False if there is a background graphic, since the gauge then has the graphic's size.
    bool isResizable() const override { return !background.isShown(); }
    void draw(GaugeRenderer& renderer) override;
    void validate(SetupCheckModel& checks) override;

  private:
    void add(const wxRect& rect) override;
    void load() override;
    void recalculate() override;
    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override { return {40, 40}; }
    quor::String inputText() const override;
    void takePageDefaults() override;

    BackgroundGraphic background{*this};
    VidProperty<VID_LINE_RGB, quor::ColourRgba> lineColour;
    VidProperty<VID_SIZE, uint16_t> cursorSize{5};
    VidProperty<VID_X_AXIS_START, double> minimumX{0};
    VidProperty<VID_Y_AXIS_START, double> minimumY{0};
    VidProperty<VID_X_AXIS_OFFSET, double> maximumX{100};
    VidProperty<VID_Y_AXIS_OFFSET, double> maximumY{100};
    VidProperty<VID_XHAIR_TYPE, CrossHairType, uint8_t> shape;
    VidProperty<VID_LINE_WIDTH, uint8_t> thickness{2};
    double previewX = 50;
    double previewY = 50;
};
