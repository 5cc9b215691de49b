/*
 * Keeps a typed caption in two places, the base class's `text` and the item's VID_VARSTR: add()
 * and setText() write it to the item, and load() reads it back.
 */
#include "gauges/types/text_gauge.h"

#include "gauges/gauge_properties.h"

TextGauge::TextGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber)
    : TextBaseGauge(model, std::move(item), typeNumber) {
    leftEdgePosition = true;
}

void TextGauge::setText(const quor::String& caption) {
    if (!mayWrite() || caption == text) return;
    const GaugeChangeScope change(*this);
    text = caption;
    item()->setString(VID_VARSTR, text);
    // The gauge is as large as its text, so a new caption needs a new size.
    recalculate();
    updateDisplayName();
}

void TextGauge::add(const wxRect& rect) {
    TextBaseGauge::add(rect);
    // TextBaseGauge leaves storing the text to its derived classes.
    item()->setString(VID_VARSTR, text);
    updateDisplayName();
}

void TextGauge::load() {
    TextBaseGauge::load();
    text = item()->getString(VID_VARSTR);
}

void TextGauge::defineProperties(GaugeProperties& rows) {
    rows.addNames();
    rows.add("gauge/caption", &TextGauge::shownText, &TextGauge::setText, quor::StringPropertyPolicy());
    rows.addPosition();
    rows.addVisibility();
    defineTextColourProperty(rows);
    defineFontProperty(rows);
    defineDirectionProperty(rows);
    defineJustifyProperty(rows);
    defineColourModeProperties(rows);
    rows.addColourController();
}
