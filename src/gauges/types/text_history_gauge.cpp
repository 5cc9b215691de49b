/*
 * Shows one text repeated in `lineCount` lines. The height grows with the count, so a new count
 * means a new size, while draw() stops at the lower edge of the clipping area.
 */
#include "gauges/types/text_history_gauge.h"

#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "gauges/types/bar_scale.h"
#include "graphics/fonts/font_manager.h"

void TextHistoryGauge::setLineCount(uint16_t count) {
    if (!isValid()) return;
    const GaugeChangeScope change(*this);
    if (setValue(lineCount, count)) recalculate();
}

void TextHistoryGauge::draw(GaugeRenderer& renderer) {
    renderer.setFont(font, textColour.value());
    const int lineHeight = renderer.textHeight();
    // A height of zero would never get past `lowest`, so the loop below could run for the full
    // count.
    if (lineHeight <= 0) return;
    // The font's offset can move a line up into the clipping area.
    const int lowest = renderer.clip().GetBottom() - renderer.origin().y - font.offsetY + lineHeight;
    for (int line = 0; line < lineCount.value() && line * lineHeight <= lowest; ++line)
        renderer.drawText(text, {0, line * lineHeight});
}

void TextHistoryGauge::add(const wxRect& rect) {
    ChannelTextGauge::add(rect);
    writeValues(lineCount, justify);
}

void TextHistoryGauge::load() {
    ChannelTextGauge::load();
    loadValues(lineCount);
}

void TextHistoryGauge::recalculate() {
    const wxSize line = FontManager::of(getSetup()).getMetrics(font)->textExtent(text);
    // The product is a double, since a height times a count of up to 65535 can exceed an int.
    if (setSize({line.x, truncateToPixels(double(line.y) * lineCount.value())})) notifyParentGeometry();
}

void TextHistoryGauge::defineProperties(GaugeProperties& rows) {
    ChannelTextGauge::defineProperties(rows);
    defineFontProperty(rows);
    defineJustifyProperty(rows);
    const auto getCount = [this] { return lineCount.value(); };
    rows.add("gauge/textHistoryLineCount", getCount, &TextHistoryGauge::setLineCount,
             quor::BoundedIntPolicy::fullRange<uint16_t>());
    rows.addColourController();
}
