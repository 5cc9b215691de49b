#pragma once

#include <array>

#include "gauges/types/text_base_gauge.h"

/// A box with a frame that shows the text messages which the display has received. Unlike other texts, its
/// size can be changed.
class TextMsgGauge : public TextBaseGauge {
  public:
    /// The two fonts. Each is stored in a child of the gauge's item, in this order.
    enum Weight { Normal, Bold };

    TextMsgGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);

    void setMessageFont(Weight weight, const GaugeFont& wanted);
    void setMessageColour(Weight weight, quor::ColourRgba colour);

    bool isResizable() const override { return true; }
    void draw(GaugeRenderer& renderer) override;
    void validate(SetupCheckModel& checks) override;

  private:
    struct MessageFont {
        GaugeFont font;
        VidProperty<VID_TEXT_RGB, quor::ColourRgba> colour;
    };

    void add(const wxRect& rect) override;
    void load() override;
    void recalculate() override {}
    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override { return {150, 80}; }
    SizeValues sizeValues() const override { return SizeValues::WidthAndHeight; }
    void takePageDefaults() override;

    void defineMessageFontProperties(GaugeProperties& rows, Weight weight);
    /// Returns the item that holds a font, and adds the item if it is missing.
    quor::RCPtr<SetupItem> fontItem(Weight weight);

    std::array<MessageFont, 2> messageFonts;
    VidProperty<VID_LINE_RGB, quor::ColourRgba> borderColour;
    VidProperty<VID_BOOL, bool> urgentOnly;
    VidProperty<VID_NEWEST_ON_TOP, bool> newestOnTop;
    VidProperty<VID_NEWEST_IN_BOLD, bool> newestInBold;
};
