/*
 * Derives the sample text from the gauge's item whenever the gauge is added or loaded or its input
 * is set, and checks it again during validation. The base class runs first in these methods, so
 * that the item is up to date when getDefaultStringText reads it.
 */
#include "gauges/types/channel_text_gauge.h"

#include "gauges/gauge_properties.h"
#include "gauges/types/default_text.h"

void ChannelTextGauge::setInputChannel(Channel* channel) {
    if (!mayWrite()) return;
    const GaugeChangeScope change(*this);
    TextBaseGauge::setInputChannel(channel);
    text = getDefaultStringText(*item());
    // The base class worked with the old text, so what depends on the text is computed again.
    recalculate();
}

void ChannelTextGauge::validate(SetupCheckModel& checks) {
    TextBaseGauge::validate(checks);
    validateInput(checks);
    // The gauge isn't notified when the texts of its channel change.
    if (text != getDefaultStringText(*item())) reloadFromItem();
}

void ChannelTextGauge::add(const wxRect& rect) {
    TextBaseGauge::add(rect);
    text = getDefaultStringText(*item());
}

void ChannelTextGauge::load() {
    TextBaseGauge::load();
    text = getDefaultStringText(*item());
}

void ChannelTextGauge::defineProperties(GaugeProperties& rows) {
    rows.addNames();
    rows.addInput("gauge/input", inputRef, ChannelFlag::Text);
    rows.addPosition();
    rows.addVisibility();
    defineTextColourProperty(rows);
}
