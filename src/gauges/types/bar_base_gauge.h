#pragma once

#include "gauges/gauge.h"
#include "gauges/types/bar_scale.h"
#include "gauges/types/item_follower.h"
#include "graphics/colours/colour_gradient_with_preview.h"

/// The base of bars and tachos, which show one input on a scale. Derived classes draw themselves, and add the
/// properties that only some types have.
class BarBaseGauge : public Gauge {
  public:
    BarBaseGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);

    /// Returns the scale as it is stored. Draw with `scale().drawable()`, since a stored scale may be
    /// unusable.
    BarScale scale() const { return {start.value(), end.value(), segmentSize.value()}; }
    /// These two also adapt the size of the segments, and keep the start below the end.
    void setStart(double value);
    void setEnd(double value);
    /// Throws quor::PropertyError if the size isn't positive, or leads to too many segments.
    void setSegmentSize(double size);

    /// True if the gauge also shows positions between two segments.
    bool smoothPosition() const;
    void setSmoothPosition(bool isOn);
    bool flipX() const { return flips.value() & flipXBit; }
    bool flipY() const { return flips.value() & flipYBit; }
    void setFlipX(bool isOn) { setFlip(flipXBit, isOn); }
    void setFlipY(bool isOn) { setFlip(flipYBit, isOn); }
    /// If one of these two is switched on, the other is switched off.
    void setFillFromCentre(bool isOn);
    void setSingleLineMode(bool isOn);

    void validate(SetupCheckModel& checks) override;

  protected:
    void add(const wxRect& rect) override;
    void load() override;
    /// Adds the properties that all types have.
    void defineProperties(GaugeProperties& rows) override;
    void takePageDefaults() override;

    void addInputPreviewProperty(GaugeProperties& rows);
    void addSmoothPositionProperty(GaugeProperties& rows);
    /// Returns the colour from the colour source or from a warning, if there is one.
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
    /// A square bar has no cut-off corner, a square bar tacho no arc.
    VidProperty<VID_SQUARE_TACHO, bool> isSquare{false};
    VidProperty<VID_BOOL, bool> fillsFromCentre{false};
    VidProperty<VID_GAUGE_NO_FILL, bool> isSingleLine{false};
    VidProperty<VID_TRANSPARENT, bool> hasTransparentBackground{false};
    VidProperty<VID_RADIUS, uint16_t> cornerRadius{0};

    /// The value that holds `smoothPosition`; a type may change it in its constructor.
    uint16_t smoothVid = VID_SMOOTH;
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
