#pragma once

#include "gauges/types/item_follower.h"
#include "gauges/types/text_base_gauge.h"
#include "setup/channels/gauge_format_text.h"

/// Shows its input's value in a format, or that channel's name or units, or something that the display knows
/// of itself. It is as large as the format's sample, and shows that until a value is previewed.
class ValueGauge final : public TextBaseGauge {
  public:
    ValueGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);

    const quor::String& formatText() const { return format.text(); }
    /// Throws quor::PropertyError for a text that is no format. A channel's name or units begin at the left.
    void setFormatText(const quor::String& wanted);
    /// Whether it shows something of the display, and so needs no input.
    bool usesDeviceInfo() const { return format.text().StartsWith(L"v"); }
    /// What is drawn.
    quor::String valueText() const;

    /// A colour input takes the alarm limit away.
    void setInput(uint16_t reference, Channel* channel) override;
    /// A format that nobody has chosen changes with the channel: times have their own.
    void setInputChannel(Channel* channel) override;
    bool isAt(wxPoint point) const override;
    void draw(GaugeRenderer& renderer) override;
    void validate(SetupCheckModel& checks) override;

  private:
    void add(const wxRect& rect) override;
    void load() override;
    void defineProperties(GaugeProperties& rows) override;
    void onPageSettingsChanged() override;

    /// Sets the text that gives the size.
    void updateText();
    quor::String channelText() const;
    /// Where a text of that width begins, from the gauge's left edge.
    int textLeft(int textWidth) const;

    GaugeFormatText format;
    double preview = std::numeric_limits<double>::quiet_NaN();
    ItemFollower commonPage{*this, ItemFollower::Watched::OwnValues};
    bool followsChannels = false;
};
