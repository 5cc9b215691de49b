#pragma once

#include "gauges/types/item_follower.h"
#include "gauges/types/text_base_gauge.h"
#include "setup/channels/gauge_format_text.h"

/// Shows the value of its input in a format, the name or the units of the input, or a fact about the display
/// such as its serial number. The gauge is as large as a sample of the format.
class ValueGauge final : public TextBaseGauge {
  public:
    ValueGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);

    const quor::String& formatText() const { return format.text(); }
    /// Throws quor::PropertyError if the text is no format.
    void setFormatText(const quor::String& wanted);
    /// True if the gauge shows a fact about the display, and so needs no input.
    bool usesDeviceInfo() const { return format.text().StartsWith(L"v"); }
    /// Returns the text that is drawn.
    quor::String valueText() const;

    /// Setting a colour input removes the alarm limit.
    void setInput(uint16_t reference, Channel* channel) override;
    /// Also sets the usual format for the new channel, unless the user has chosen a format.
    void setInputChannel(Channel* channel) override;
    bool isAt(wxPoint point) const override;
    void draw(GaugeRenderer& renderer) override;
    void validate(SetupCheckModel& checks) override;

  private:
    void add(const wxRect& rect) override;
    void load() override;
    void defineProperties(GaugeProperties& rows) override;
    void takePageDefaults() override;

    /// Sets the text that determines the size.
    void updateText();
    quor::String channelText() const;
    /// Returns the distance from the gauge's left edge to the start of a text with this width.
    int textLeft(int textWidth) const;

    GaugeFormatText format;
    double preview = std::numeric_limits<double>::quiet_NaN();
    ItemFollower commonPage{*this, ItemFollower::Watched::OwnValues};
    bool followsChannels = false;
};
