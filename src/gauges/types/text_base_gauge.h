#pragma once

#include <limits>

#include "gauges/gauge.h"
#include "gauges/types/text_placement.h"
#include "graphics/colours/gauge_colour_map.h"
#include "graphics/fonts/gauge_font.h"

class FontManager;

/// What else than its own colour a text may get on the display.
enum class ColourMode {
    Normal,
    Limit, ///< the alarm colour, while the gauge's input exceeds the alarm limit
    Logic, ///< the alarm colour, while the colour input is true
    Direct ///< the colour input's value, as a colour or through a colour map
};

/// A gauge that draws a text in a font, and is as large as that. Its `x` is the point at which the text is
/// justified. A type sets `text` in its `add` and `load`, behind those of this class.
class TextBaseGauge : public Gauge {
  public:
    TextBaseGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);

    const quor::String& shownText() const { return text; }
    const GaugeFont& getFont() const { return font; }
    void setFont(const GaugeFont& wanted);
    /// The text stays where it is.
    void setJustify(GaugeJustify wanted);
    void setDirection(GaugeDirection wanted);

    /// Not stored: it follows from the colour input, the alarm limit and the display.
    ColourMode colourMode() const;
    /// The colour input is left to the user. Throws quor::PropertyError when the display has no direct
    /// colours.
    void setColourMode(ColourMode mode);
    quor::ColourRgba alarmColour() const;
    void setAlarmColour(quor::ColourRgba colour);
    bool alarmFlash() const;
    void setAlarmFlash(bool isOn);
    double alarmLimit() const;
    /// Takes the colour input away.
    void setAlarmLimit(double limit);

    /// A mode that needs its colour input stays without it.
    void setInput(uint16_t reference, Channel* channel) override;

    /// What the editor draws in. Alarms are for the display alone.
    quor::ColourRgba effectiveTextColour();

    void draw(GaugeRenderer& renderer) override;
    /// A text is as large as its font makes it.
    bool isResizable() const override { return false; }
    /// Also mends a limit beside a colour input.
    void validate(SetupCheckModel& checks) override;

  protected:
    /// Writes the identity, the position, the text colour and the font.
    void add(const wxRect& rect) override;
    /// All but the text and the background colour.
    void load() override;
    void recalculate() override;
    SizeValues sizeValues() const override { return SizeValues::None; }
    int anchorOffsetX(int boxWidth) const override;
    /// Also makes the name the text.
    void onPageSettingsChanged() override;

    void defineTextColourProperty(GaugeProperties& rows);
    void defineBackgroundColourProperty(GaugeProperties& rows);
    void defineFontProperty(GaugeProperties& rows);
    void defineJustifyProperty(GaugeProperties& rows);
    void defineDirectionProperty(GaugeProperties& rows);
    /// The mode, and the rows of the one that it has now.
    void defineColourModeProperties(GaugeProperties& rows);

    GaugeFont font;
    quor::String text;
    VidProperty<VID_TEXT_RGB, quor::ColourRgba> textColour;
    VidProperty<VID_BK_RGB, quor::ColourRgba> backgroundColour;
    VidProperty<VID_JUSTIFY, GaugeJustify, uint8_t> justify;
    VidProperty<VID_DIRECTION, GaugeDirection, uint8_t> direction;

    // What a type sets in its constructor.

    bool leftEdgePosition = false; ///< `x` is the left edge, and moves when the width changes
    bool offersLimit = false;      ///< its input is a number, which can exceed a limit
    bool sharesDirectSwitch =
        false; ///< VID_BOOL, which chooses direct colours, holds a setting of its own too

  private:
    bool hasDirectColours() const;
    TextMeasures measures(FontManager& fonts) const;
    bool needsColourInput() const;
    /// By a reference that leads nowhere yet: the mode is known by it.
    void keepPlaceOfColourInput();
    void removeColourInput();
    void validateAlarmColour();

    GaugeColourMap colourMap;
    double colourPreview = std::numeric_limits<double>::quiet_NaN();
    ColourMode listedMode = ColourMode::Normal; // whose rows the properties have
};

template <>
const quor::EnumTraits<ColourMode>& quor::EnumTraits<ColourMode>::instance();
