#pragma once

#include "gauges/gauge.h"
#include "gauges/types/placeholder_icon.h"

/// The area in which the display shows the picture of a camera. The editor shows a grey box instead.
class CameraGauge final : public Gauge {
  public:
    /// How the picture is fitted into the gauge. Setups store these numbers.
    enum class DisplayMode : uint8_t { PreserveAspectRatio, Crop, Scale, CropToArea };

    using Gauge::Gauge;

    /// Returns `PreserveAspectRatio` if the display doesn't support these modes.
    DisplayMode displayMode() const;
    void setDisplayMode(DisplayMode mode);
    bool isMirrored() const;
    void setMirrored(bool isOn);

    /// In the mode PreserveAspectRatio, the gauge keeps the proportions of the camera's picture.
    void setRect(const wxRect& rect, GaugeEdges dragged = {}) override;

    void draw(GaugeRenderer& renderer) override;

  private:
    static constexpr uint8_t mirrorBit = 0x80;

    void add(const wxRect& rect) override;
    void load() override;
    void recalculate() override;
    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override;
    wxSize shapedSize(wxSize wanted, wxOrientation leading) const override;
    quor::String inputText() const override;

    bool hasPictureSize() const;
    bool keepsShape() const { return hasPictureSize() && displayMode() == DisplayMode::PreserveAspectRatio; }
    int heightForWidth(int pixels) const;
    int widthForHeight(int pixels) const;

    PlaceholderIcon icon{*this};
    VidProperty<VID_CAMERA_MODE, uint8_t> modeAndMirror{0};
    VidProperty<VID_LEFT_CROP, uint16_t> cropLeft{0};
    VidProperty<VID_TOP_CROP, uint16_t> cropTop{0};
    VidProperty<VID_RIGHT_CROP, uint16_t> cropRight{0};
    VidProperty<VID_BOTTOM_CROP, uint16_t> cropBottom{0};
};
