#pragma once

#include "gauges/gauge.h"
#include "gauges/types/bar_scale.h"
#include "gauges/types/item_follower.h"
#include "graphics/colours/colour_gradient_with_preview.h"

/// A gauge that shows one input on a scale from a start to an end: the bars and the tachos. Each type draws
/// itself, and adds rows for the flags that it heeds.
class BarBaseGauge : public Gauge {
  public:
    BarBaseGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);

    /// As it is stored: draw with `scale().drawable()`.
    BarScale scale() const { return {start.value(), end.value(), segmentSize.value()}; }
    /// Both push the other end away where it is in the way, and fit the size of the segments.
    void setStart(double value);
    void setEnd(double value);
    /// Throws quor::PropertyError for one that isn't positive, or makes too many segments.
    void setSegmentSize(double size);

    /// Whether the value is shown between segments too.
    bool smoothPosition() const;
    void setSmoothPosition(bool isOn);
    bool flipX() const { return flips.value() & flipXBit; }
    bool flipY() const { return flips.value() & flipYBit; }
    void setFlipX(bool isOn) { setFlip(flipXBit, isOn); }
    void setFlipY(bool isOn) { setFlip(flipYBit, isOn); }
    /// Each of these two switches the other one off.
    void setFillFromCentre(bool isOn);
    void setSingleLineMode(bool isOn);

    void validate(SetupCheckModel& checks) override;

  protected:
    void add(const wxRect& rect) override;
    void load() override;
    /// Names, input, place, size, visibility, colours, gradients, the scale and anti-aliasing.
    void defineProperties(GaugeProperties& rows) override;
    void onPageSettingsChanged() override;

    void addInputPreviewProperty(GaugeProperties& rows);
    void addSmoothPositionProperty(GaugeProperties& rows);
    /// The colour that the colour source or a warning gives it now, over its scale.
    std::optional<quor::ColourRgba> controlledColourOnScale();

    VidProperty<VID_LINE_RGB, quor::ColourRgba> lineColour;
    VidProperty<VID_BK_RGB, quor::ColourRgba> backgroundColour;
    VidProperty<VID_FILL_RGB, quor::ColourRgba> fillColour;
    ColourGradientWithPreview fillGradient{ColourGradient::FillType::Fill};
    ColourGradientWithPreview backgroundGradient{ColourGradient::FillType::Background};

    VidProperty<VID_MIN, double> start{0};
    VidProperty<VID_MAX, double> end{10};
    VidProperty<VID_GRATICULE_SIZE, double> segmentSize{1};

    VidProperty<VID_SEPARATOR, bool> hasSeparators{true};
    VidProperty<VID_SQUARE_TACHO, bool> isSquare{false}; ///< a bar has no chamfer, a bar tacho no arc
    VidProperty<VID_BOOL, bool> fillsFromCentre{false};
    VidProperty<VID_GAUGE_NO_FILL, bool> isSingleLine{false};
    VidProperty<VID_TRANSPARENT, bool> hasTransparentBackground{false};
    VidProperty<VID_RADIUS, uint16_t> cornerRadius{0};

    uint16_t smoothVid = VID_SMOOTH; ///< where `smoothPosition` stands; a type may set it in its constructor
    double preview = 0;

  private:
    static constexpr uint8_t flipXBit = 1;
    static constexpr uint8_t flipYBit = 2;

    void setFlip(uint8_t bit, bool isOn);
    void setEnds(double newStart, double newEnd);
    void defineColourProperties(GaugeProperties& rows);

    VidProperty<VID_INVERT, uint8_t> flips{0};
    ItemFollower fillPreset{*this};
    ItemFollower backgroundPreset{*this};
};
