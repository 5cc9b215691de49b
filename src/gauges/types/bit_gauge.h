#pragma once

#include "framework/base/enum_traits.h"
#include "gauges/gauge.h"

/// The side at which the first element of a bit gauge is. Setups store these numbers.
enum class BitGaugeDirection : uint8_t { Left, Right, Top, Bottom };
template <>
const quor::EnumTraits<BitGaugeDirection>& quor::EnumTraits<BitGaugeDirection>::instance();

/// A row or column of boxes or circles. Each is lit by a bit of the input. The item's width and height are
/// those of one element.
class BitGauge final : public Gauge {
  public:
    using Gauge::Gauge;

    uint16_t bitCount() const { return static_cast<uint16_t>(masks.size()); }
    /// Adds or removes elements at the end.
    void setBitCount(uint16_t count);
    /// For circles, each of these two sets both the width and the height.
    void setBoxWidth(uint16_t pixels);
    void setBoxHeight(uint16_t pixels);
    void setCircleStyle(bool isOn);
    void setPreviewValue(uint32_t value);

    bool isResizable() const override { return false; }
    void draw(GaugeRenderer& renderer) override;
    void validate(SetupCheckModel& checks) override;

  private:
    void add(const wxRect& rect) override;
    void load() override;
    void recalculate() override;
    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override;
    SizeValues sizeValues() const override { return SizeValues::None; }
    void takePageDefaults() override;

    void loadMasks();
    /// Gives the item this number of children, each with a mask.
    void storeElements(uint16_t count);
    int lengthOfElements(int side, int gap) const;

    VidProperty<VID_BK_RGB, quor::ColourRgba> offColour;
    VidProperty<VID_FILL_RGB, quor::ColourRgba> onColour;
    VidProperty<VID_SIZE, uint16_t> spacing{5};
    VidProperty<VID_SIZEX, uint16_t> boxWidth{15};
    VidProperty<VID_SIZEY, uint16_t> boxHeight{15};
    VidProperty<VID_BOOL, bool> hasCircles{false};
    VidProperty<VID_RADIUS, uint16_t> cornerRadius{0};
    VidProperty<VID_DIRECTION, BitGaugeDirection, uint8_t> direction;
    std::vector<uint32_t> masks;
    uint32_t preview = 255;
};
