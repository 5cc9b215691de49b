/*
 * Draws a framed box with two sample messages and stores how the display shows real ones. The base
 * class's single font isn't used for drawing: each weight has its own font and colour in
 * `messageFonts`, which is kept in step with a child item of the gauge. Setters reach that child
 * through fontItem(), which creates it when needed, whereas load() accepts that it is missing.
 */
#include "gauges/types/text_msg_gauge.h"

#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "graphics/fonts/gauge_font_property.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"

TextMsgGauge::TextMsgGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber)
    : TextBaseGauge(model, std::move(item), typeNumber) {
    // VID_BOOL holds `urgentOnly` in this type.
    sharesDirectSwitch = true;
}

// Adds children until the wanted one exists. Asking for Bold on an item without children therefore
// adds Normal first and then Bold, since a child's position tells its weight.
quor::RCPtr<SetupItem> TextMsgGauge::fontItem(Weight weight) {
    while (!subItem(weight)) {
        // The number of groups present is the weight of the next one: 0 gives Normal, 1 gives
        // Bold. It has to be read before appendItem() raises it.
        const MessageFont& entry = messageFonts[item()->itemCount(TID_GROUP)];
        const quor::RCPtr<SetupItem> added = item()->appendItem(TID_GROUP);
        // The new child receives the values in use, so creating it for one weight doesn't lose the
        // other's font or colour.
        entry.font.writeToItem(*added);
        entry.colour.store(*added);
        added->changeValueT<uint8_t>(VID_ANTI_ALIASED_FONT, entry.font.embedded);
    }
    return subItem(weight);
}

void TextMsgGauge::setMessageFont(Weight weight, const GaugeFont& wanted) {
    if (!mayWrite() || wanted == messageFonts[weight].font) return;
    const GaugeChangeScope change(*this);
    // The pointer that fontItem() returns lives until the end of this statement, so the item stays
    // valid during the call.
    setFontKeepingPosition(messageFonts[weight].font, wanted, *fontItem(weight));
}

void TextMsgGauge::setMessageColour(Weight weight, quor::ColourRgba wanted) {
    auto& colour = messageFonts[weight].colour;
    if (!mayWrite() || wanted == colour.value()) return;
    const GaugeChangeScope change(*this);
    colour.set(*fontItem(weight), wanted);
}

void TextMsgGauge::draw(GaugeRenderer& renderer) {
    renderer.setBrush(backgroundColour.value());
    renderer.setPen(borderColour.value(), 2);
    renderer.drawRectangle(wxRect(size()));

    wxPoint corner(1, 1);
    // Draws one message and moves `corner` down by the height of the font just set. If the first
    // line is 20 high, the second begins at y = 21, whichever weight each has.
    const auto drawLine = [&](const quor::String& message, Weight weight) {
        renderer.setFont(messageFonts[weight].font, messageFonts[weight].colour.value());
        renderer.drawText(message, corner);
        corner.y += renderer.textHeight();
    };
    // Just one of the two conditions holds, so the previous message is drawn once, either above or
    // below the latest.
    if (!newestOnTop.value()) drawLine("Previous Message", Normal);
    drawLine("Latest Message", newestInBold.value() ? Bold : Normal);
    if (newestOnTop.value()) drawLine("Previous Message", Normal);
}

void TextMsgGauge::validate(SetupCheckModel& checks) {
    TextBaseGauge::validate(checks);
    validateInput(checks);
}

void TextMsgGauge::takePageDefaults() {
    TextBaseGauge::takePageDefaults();
    borderColour.resetTo(pageDefaults().line);
    for (MessageFont& entry : messageFonts) {
        entry.font = pageDefaults().font;
        entry.colour.resetTo(pageDefaults().text);
    }
}

// Doesn't call TextBaseGauge::add(), so it writes the identity and takes the defaults itself. The
// defaults must come before writeValues() and fontItem(), which store the values present at that
// moment.
void TextMsgGauge::add(const wxRect& rect) {
    writeIdentity();
    takePageDefaults();
    setGeometry(rect);
    writeValues(x, y, borderColour, backgroundColour, justify, urgentOnly, newestOnTop, newestInBold);
    // Creates the children of both weights, as Normal has to precede Bold.
    fontItem(Bold);
    UnifiedChannel* const source =
        getSetup().part<UnifiedChannelModel>().findChannel("TEXT MESSAGE SOURCE", ChannelFlag::Text);
    // Without a matching channel the gauge starts with no input.
    setInputChannel(source ? source->firstMatching(ChannelFlag::Text) : nullptr);
}

void TextMsgGauge::load() {
    TextBaseGauge::load();
    loadValues(borderColour, backgroundColour, urgentOnly, newestOnTop, newestInBold);
    for (const Weight weight : {Normal, Bold}) {
        const quor::RCPtr<SetupItem> holder = subItem(weight);
        // A missing child keeps the weight's present font and colour.
        if (!holder) continue;
        // An invalid stored font is ignored, but the colour is still read from the same child.
        if (GaugeFont stored(*holder); stored.isValid()) messageFonts[weight].font = std::move(stored);
        messageFonts[weight].colour.load(*holder);
    }
}

void TextMsgGauge::defineProperties(GaugeProperties& rows) {
    rows.addNames();
    rows.addInput("gauge/input", inputRef, ChannelFlag::Text);
    rows.addSize();
    rows.addVisibility();
    defineBackgroundColourProperty(rows);
    rows.add("gauge/borderColour", borderColour);
    defineMessageFontProperties(rows, Normal);
    defineMessageFontProperties(rows, Bold);
    rows.add({"gauge/TextMessage/urgentOnly", GaugeCategory::Appearance}, urgentOnly);
    rows.add({"gauge/TextMessage/newestInBold", GaugeCategory::Appearance}, newestInBold);
    rows.add({"gauge/TextMessage/newestOnTop", GaugeCategory::Appearance}, newestOnTop);
    defineJustifyProperty(rows);
    defineColourModeProperties(rows);
}

// Adds the font and colour rows of one weight. The functions copy `weight`, so they don't depend
// on this call's parameter, and edits go through the setters, which skip unchanged values and
// create a missing child.
void TextMsgGauge::defineMessageFontProperties(GaugeProperties& rows, Weight weight) {
    const bool isBold = weight == Bold;
    const GaugeCategory category = isBold ? GaugeCategory::BoldFont : GaugeCategory::NormalFont;
    rows.add(
        {isBold ? "gauge/TextMessage/boldFont" : "gauge/TextMessage/normalFont", category},
        [this, weight] { return messageFonts[weight].font; },
        [this, weight](const GaugeFont& chosen) { setMessageFont(weight, chosen); },
        GaugeFontPropertyPolicy(getSetup()));
    rows.add(
        {isBold ? "gauge/TextMessage/boldTextColour" : "gauge/TextMessage/normalTextColour", category},
        [this, weight] { return messageFonts[weight].colour.value(); },
        [this, weight](quor::ColourRgba chosen) { setMessageColour(weight, chosen); },
        quor::ColourPropertyPolicy([this, weight] { return messageFonts[weight].colour.defaultValue(); }));
}
