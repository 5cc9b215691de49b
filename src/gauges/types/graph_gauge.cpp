/*
 * Edits and previews a graph with one or more lines. Each line is a child of the gauge's item,
 * with its own input, colour and limits, and a line's number is the position of its child. The
 * setters check for write access and for a real change, and then write within a GaugeChangeScope.
 * The property rows hold on to the children they were built for, so load() compares those with the
 * present children and asks for new rows when they differ.
 */
#include "gauges/types/graph_gauge.h"

#include "framework/base/translate.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "gauges/input_name.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/logic_terms.h"
#include "setup/channels/setup_channel.h"
#include "setup/pickers/input_channel_property.h"

using quor::ColourRgba;
using quor::translate;

namespace {

// These limits are written into new lines, and they also stand in for a line that has no stored
// limits.
constexpr double usualLineMinimum = 0;
constexpr double usualLineMaximum = 100;
// New lines get this colour stored, while the next one is shown for a line whose item has no
// colour.
constexpr ColourRgba newLineColour{255, 255, 0};
constexpr ColourRgba usualLineColour{255, 0, 0};

GaugeProperties::Key linePropertyKey(const char* key, int line) {
    PropInfo info = *gaugeProperty(key, GaugeCategory::Data);
    info.name += quor::String(quor::String("/%0").arg(line + 1));
    info.category = {translate("Line %0").arg(line + 1), quor::String("line_%0_").arg(line), {}};
    return std::make_shared<const PropInfo>(std::move(info));
}

} // namespace

// ---- Lines

void GraphGauge::setLineCount(uint16_t count) {
    // Lines are added and removed only at the end, so the remaining lines keep their numbers,
    // inputs and colours.
    if (!mayWrite() || count == lineCount()) return;
    const GaugeChangeScope change(*this);
    while (lineCount() < count) {
        const quor::RCPtr<SetupItem> line = item()->appendItem(TID_GROUP);
        line->setColour(VID_LINE_RGB, newLineColour);
        line->insertValueT<double>(VID_MIN, usualLineMinimum);
        line->insertValueT<double>(VID_MAX, usualLineMaximum);
    }
    while (lineCount() > count) {
        // The input's chain of modifiers is cleared while the line still exists, since it is
        // reached through the line's item.
        InputModifierChain(subItem(lineCount() - 1), RID_CHANNEL).clear();
        item()->removeLastGroup();
    }
}

SetupChannel* GraphGauge::lineInput(uint16_t line) const {
    return InputModifierChain(subItem(line), RID_CHANNEL).sourceChannel();
}

quor::String GraphGauge::inputText() const {
    return inputDisplayName(subItem(0), RID_CHANNEL);
}

void GraphGauge::setLineInput(uint16_t line, Channel* channel) {
    if (!mayWrite() || !subItem(line)) return;
    const bool isSame = channel == lineInput(line);
    // A lost channel also reads as null. Setting null is then still a change, because it removes
    // the reference that was left behind.
    if (isSame && (channel || !findLostChannel(*subItem(line), RID_CHANNEL))) return;
    const GaugeChangeScope change(*this);
    InputModifierChain(subItem(line), RID_CHANNEL).setSource(channel ? channel->item() : nullptr);
    if (line == 0) updateDisplayName();
}

// A line that doesn't exist gives a default colour, while an existing line without a stored colour
// gives the usual one.
ColourRgba GraphGauge::lineColour(uint16_t line) const {
    const quor::RCPtr<SetupItem> holder = subItem(line);
    return holder ? holder->getColour(VID_LINE_RGB, usualLineColour) : ColourRgba();
}

void GraphGauge::setLineColour(uint16_t line, ColourRgba colour) {
    // The comparison uses the shown colour, so choosing the usual colour for a line that stores
    // none writes nothing.
    if (!mayWrite() || !subItem(line) || colour == lineColour(line)) return;
    const GaugeChangeScope change(*this);
    subItem(line)->setColour(VID_LINE_RGB, colour);
}

// ---- The item

void GraphGauge::takePageDefaults() {
    backgroundColour.resetTo(pageDefaults().background);
}

void GraphGauge::add(const wxRect& rect) {
    takePageDefaults();
    writeIdentity();
    setGeometry(rect);
    writeValues(x, y, width, height, timeBase, backgroundColour);
    // A new graph starts with one line, which gets the colour and limits for new lines.
    setLineCount(1);
}

void GraphGauge::load() {
    loadCommon();
    takePageDefaults();
    loadValues(backgroundColour, timeBase);
    // The rows read and write through the items kept in listedLines. If the number of lines or any
    // item has changed, they would edit the wrong item, so they must be built again.
    bool isListed = listedLines.size() == lineCount();
    for (uint32_t line = 0; isListed && line < listedLines.size(); ++line)
        isListed = listedLines[line] == subItem(line);
    if (!isListed) queuePropertyRebuild();
}

void GraphGauge::draw(GaugeRenderer& renderer) {
    renderer.setBrush(backgroundColour.value());
    renderer.fillRectangle(wxRect(size()));
    const int bottom = height.value();
    const int count = lineCount();
    for (int line = 0; line < count; ++line) {
        // Spreads the sample lines over the height. With a height of 120 and two lines, the first
        // goes from 105 over 90 to 40 and the second from 90 over 60 to 0, so the last line ends
        // at the top. The product is computed in 64 bits.
        const int64_t rise = int64_t(line + 1) * bottom;
        const wxPoint bend(width.value() / 2, bottom - int(rise / (2 * count)));
        renderer.setPen(lineColour(uint16_t(line)));
        renderer.drawLine({0, bottom - int(rise / (4 * count))}, bend);
        renderer.drawLine(bend, {width.value(), 2 * bottom / 3 - int(2 * rise / (3 * count))});
    }
}

// ---- Properties

void GraphGauge::defineProperties(GaugeProperties& rows) {
    Gauge::defineProperties(rows);
    rows.addSize();
    rows.add("gauge/backgroundColour", backgroundColour);
    rows.add({"gauge/Graph/timeBase", GaugeCategory::Data}, timeBase);
    rows.add({"gauge/Graph/lineCount", GaugeCategory::Data}, &GraphGauge::lineCount,
             &GraphGauge::setLineCount, quor::BoundedIntPolicy(1, mostLines));
    // The list is rebuilt together with the rows, because defineLineProperties() appends one item
    // per line and load() compares by position.
    listedLines.clear();
    for (uint16_t line = 0; line < lineCount(); ++line) defineLineProperties(rows, line);
}

void GraphGauge::defineLineProperties(GaugeProperties& rows, uint16_t line) {
    using Input = InputChannelPolicy::Value;
    const quor::RCPtr<SetupItem> holder = listedLines.emplace_back(subItem(line));
    // Builds the row for one end of the line's range. The closures hold the line's item itself,
    // not its number, and reading falls back to the usual limit without storing it.
    const auto addEnd = [&](const char* key, uint16_t vid, double usual) {
        const auto put = [this, holder, vid](double value) {
            const GaugeChangeScope change(*this);
            holder->changeValueT<double>(vid, value);
        };
        const auto get = [holder, vid, usual] { return holder->getValueOr<double>(vid, usual); };
        quor::RealPropertyPolicy number;
        number.kind = limitKindGetter(holder, RID_CHANNEL);
        rows.add(linePropertyKey(key, line), get, put, number);
    };

    // Without a channel, the value is made from the stored reference, so that the row can still
    // tell a lost channel from an input that was never set.
    rows.add(
        linePropertyKey("gauge/Graph/input", line),
        [this, line] {
            SetupChannel* const channel = lineInput(line);
            return channel ? Input(channel) : Input::ofReference(subItem(line), RID_CHANNEL);
        },
        [this, line](const Input& channel) { setLineInput(line, channel.get()); },
        InputChannelPolicy(getSetup()));
    rows.addInputFilter(linePropertyKey("gauge/Graph/inputFilter", line), holder, RID_CHANNEL);
    addEnd("gauge/Graph/minimum", VID_MIN, usualLineMinimum);
    addEnd("gauge/Graph/maximum", VID_MAX, usualLineMaximum);
    rows.add(
        linePropertyKey("gauge/Graph/colour", line), [this, line] { return lineColour(line); },
        [this, line](ColourRgba colour) { setLineColour(line, colour); },
        quor::ColourPropertyPolicy([] { return usualLineColour; }));
}
