#pragma once

#include <limits>

#include "gauges/gauge.h"
#include "gauges/types/text_placement.h"
#include "graphics/colours/gauge_colour_map.h"
#include "graphics/fonts/gauge_font.h"

class FontManager;

/// What gives a text its colour on the display.
enum class ColourMode {
    Normal,
    Limit, ///< the alarm colour, while the gauge's input exceeds the alarm limit
    Logic, ///< the alarm colour, while the colour input is true
    Direct ///< the colour input's value, as a colour or through a colour map
};

/// The base of gauges that show a text in a font, and are as large as the text. The text is justified at the
/// point `x`.
class TextBaseGauge : public Gauge {
  public:
    TextBaseGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);

    const quor::String& shownText() const { return text; }
    const GaugeFont& getFont() const { return font; }
    void setFont(const GaugeFont& wanted);
    /// The text stays where it is.
    void setJustify(GaugeJustify wanted);
    void setDirection(GaugeDirection wanted);

    ColourMode colourMode() const;
    /// Throws quor::PropertyError if the display doesn't support the mode.
    void setColourMode(ColourMode mode);
    quor::ColourRgba alarmColour() const;
    void setAlarmColour(quor::ColourRgba colour);
    bool alarmFlash() const;
    void setAlarmFlash(bool isOn);
    double alarmLimit() const;
    /// Also removes the colour input.
    void setAlarmLimit(double limit);

    /// Removing the colour input keeps the colour mode.
    void setInput(uint16_t reference, Channel* channel) override;

    /// Returns the colour in which the editor draws the text. Alarms appear only on the display.
    quor::ColourRgba effectiveTextColour();

    void draw(GaugeRenderer& renderer) override;
    /// False, since the font determines how large the text is.
    bool isResizable() const override { return false; }
    void validate(SetupCheckModel& checks) override;

  protected:
    /// Writes the type, the name, the position, the text colour and the font.
    void add(const wxRect& rect) override;
    /// Reads everything except the text and the background colour.
    void load() override;
    void recalculate() override;
    SizeValues sizeValues() const override { return SizeValues::None; }
    int anchorOffsetX(int boxWidth) const override;
    /// Also makes the gauge's name its text.
    void takePageDefaults() override;

    void defineTextColourProperty(GaugeProperties& rows);
    void defineBackgroundColourProperty(GaugeProperties& rows);
    void defineFontProperty(GaugeProperties& rows);
    void defineJustifyProperty(GaugeProperties& rows);
    void defineDirectionProperty(GaugeProperties& rows);
    /// Adds the colour mode, and the properties that belong to the present mode.
    void defineColourModeProperties(GaugeProperties& rows);

    GaugeFont font;
    quor::String text;
    VidProperty<VID_TEXT_RGB, quor::ColourRgba> textColour;
    VidProperty<VID_BK_RGB, quor::ColourRgba> backgroundColour;
    VidProperty<VID_JUSTIFY, GaugeJustify, uint8_t> justify;
    VidProperty<VID_DIRECTION, GaugeDirection, uint8_t> direction;

    // Derived classes set these in their constructors.

    bool leftEdgePosition = false;   ///< true if `x` is the left edge
    bool offersLimit = false;        ///< true if the input is a number, which can exceed a limit
    bool sharesDirectSwitch = false; ///< true if VID_BOOL also means something else in this type

  private:
    bool hasDirectColours() const;
    TextMeasures measures(FontManager& fonts) const;
    bool needsColourInput() const;
    /// Adds a colour input without a channel, which keeps the colour mode.
    void keepPlaceOfColourInput();
    void removeColourInput();
    void validateAlarmColour();

    GaugeColourMap colourMap;
    double colourPreview = std::numeric_limits<double>::quiet_NaN();
    ColourMode listedMode = ColourMode::Normal; // the mode whose properties are shown
};

template <>
const quor::EnumTraits<ColourMode>& quor::EnumTraits<ColourMode>::instance();
