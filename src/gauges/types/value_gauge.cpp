/*
 * Shows one line of text that a single format determines: a number format applied to the preview
 * value, a placeholder that the input channel fills in, or a code starting with "v" for a fact
 * about the display. updateText() derives the sample text from the format, so it has to run after
 * each step that reads or sets the format. valueText() then chooses between the sample and the
 * formatted preview, and draw() and isAt() both place its result with textLeft(), so that hits
 * match what is drawn. The setters open a GaugeChangeScope before they change several values
 * together.
 */
#include "gauges/types/value_gauge.h"

#include <cmath>

#include "framework/base/translate.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "graphics/fonts/font_manager.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"

using quor::String;
using quor::translate;

namespace {

// Serves both as the default format and as the "None" entry of the special formats, so the two
// properties must agree on it.
constexpr const char* plainFormat = "#";

/// Returns the format of new gauges for the channel.
const char* usualFormatOf(const SetupChannel* channel) {
    // A missing channel counts as a plain number.
    if (!channel || !isShownAsTime(*channel->item())) return plainFormat;
    // The sensor is looked up at the root source, not at the channel itself. A time whose root has
    // no sensor gets "mss.ff".
    const quor::RCPtr<SetupItem> sensor = getRootSourceItem(channel->item())->getReference(RID_SENSOR);
    return sensor && sensor->getTid() == TID_TIME_OF_DAY ? "HMs" : "mss.ff";
}

quor::StringMapPolicy specialFormatsOf(const DisplayTypeInfo& display) {
    struct SpecialFormat {
        const char* label;
        const char* text;
        // Entries without a third value are offered for every display type.
        bool isOffered = true;
    };
    const SpecialFormat formats[] = {{"None", plainFormat},
                                     {"Serial Number", "vs"},
                                     {"Version Number", "vv"},
                                     {"Setup Name", "vz"},
                                     {"Log Support", "vl"},
                                     {"Usage Hours", "vu"},
                                     {"Reset Count", "vr"},
                                     {"File Name", "vc"},
                                     {"Frame Rate", "va"},
                                     {"Processor Speed", "vp"},
                                     {"FRAM Size", "vf"},
                                     {"Boot Version", "vw"},
                                     {"OS Version", "vo", display.osVersion.canBeAvailable()},
                                     {"PCB Serial", "vg", display.pcbSerialNumber.canBeAvailable()},
                                     {"Network Status", "vn", display.hasEthernet},
                                     {"Network Client Status", "vnc", display.hasEthernet},
                                     {"Channel Name", "@name"},
                                     {"Channel Units", "@units"}};
    quor::StringMapPolicy choices({});
    // The format text is the stored key and only the label is translated. Without Ethernet, for
    // example, both "vn" and "vnc" are left out.
    for (const auto& [label, text, isOffered] : formats)
        if (isOffered) choices.entries.push_back({text, translate(label)});
    return choices;
}

} // namespace

ValueGauge::ValueGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber)
    : TextBaseGauge(model, std::move(item), typeNumber), format(&getSetup()) {
    offersLimit = true;
    commonPage.follow(getPageItem(getSetup(), PAGE_ALL_SCREENS));
}

void ValueGauge::setFormatText(const String& wanted) {
    if (!isValid()) return;
    const GaugeChangeScope change(*this);
    // The text moves to the left only if setFormat() returns true and the new format is a
    // placeholder. Number formats leave the justification as it is.
    if (setFormat(format, wanted) && format.isPlaceholder()) setJustify(GaugeJustify::Left);
}

void ValueGauge::setInput(uint16_t reference, Channel* channel) {
    // Removing the colour input (a null channel) also takes this path, so it doesn't delete the
    // limit here.
    if (reference != RID_COLOUR_MODE_INPUT || !channel || !mayWrite())
        return TextBaseGauge::setInput(reference, channel);
    // Choosing the same channel again must not delete the limit.
    if (inputChannel(reference) == channel) return;
    const GaugeChangeScope change(*this);
    TextBaseGauge::setInput(reference, channel);
    item()->deleteValue(VID_LIMITER_START);
}

void ValueGauge::setInputChannel(Channel* channel) {
    if (!mayWrite()) return;
    const GaugeChangeScope change(*this);
    // This has to be compared before the base class replaces the channel. A gauge with "#" that
    // gets a time of day switches to "HMs", while one with "vs" keeps its format.
    const bool isUsual = formatText() == usualFormatOf(mainInputChannel());
    TextBaseGauge::setInputChannel(channel);
    if (isUsual) setFormatText(usualFormatOf(mainInputChannel()));
}

// ---- The text

String ValueGauge::channelText() const {
    SetupChannel* const channel = mainInputChannel();
    return channel ? resolvePlaceholder(format.text(), *channel) : String(translate("???"));
}

void ValueGauge::updateText() {
    text = format.isPlaceholder() ? channelText() : String();
    // A placeholder can resolve to nothing, such as the units of a channel without units. The
    // sample then keeps the gauge from having an empty text.
    if (text.empty()) text = format.format().sampleText();

    // The names and units of channels may change without any change of the gauge's item.
    if (std::exchange(followsChannels, format.isPlaceholder()) == format.isPlaceholder()) return;
    // Only a switch between a placeholder and another format gets here, so repeated calls don't
    // connect a second time.
    const auto& channelsChanged = getSetup().part<UnifiedChannelModel>().changed;
    if (followsChannels)
        channelsChanged.connect(this, [this] { reloadFromItem(); });
    else
        channelsChanged.disconnect(this);
}

// A placeholder ignores the preview value. For other formats, NaN means that no preview is set and
// gives the sample text, and an invalid format falls back to "#".
String ValueGauge::valueText() const {
    if (format.isPlaceholder()) return channelText();
    if (std::isnan(preview)) return text;
    return format.format().isValid() ? format.format().format(preview)
                                     : GaugeFormat("#", &getSetup()).format(preview);
}

int ValueGauge::textLeft(int textWidth) const {
    // Both offsets refer to the same anchor, so their difference is relative to the left edge. A
    // text exactly as wide as the gauge starts at 0.
    return justificationOffset(justify.value(), textWidth) -
           justificationOffset(justify.value(), width.value());
}

bool ValueGauge::isAt(wxPoint point) const {
    if (TextBaseGauge::isAt(point)) return true;
    if (!isValid()) return false;
    // This function is called for all selected gauges whenever the pointer moves, so it measures the text
    // only if necessary.
    const String value = valueText();
    // The sample without a font offset fills the gauge's own area, which the base class has
    // already tested.
    if (value == text && font.offsetX == 0 && font.offsetY == 0) return false;
    const wxSize shown = FontManager::of(getSetup()).getMetrics(font)->textExtent(value);
    // The font's offset is added here because textLeft() doesn't include it.
    const wxPoint corner(textLeft(shown.x) + font.offsetX, font.offsetY);
    return wxRect(drawOrigin() + corner, shown).Contains(point);
}

void ValueGauge::draw(GaugeRenderer& renderer) {
    // The font comes first, since measureText() below depends on it.
    renderer.setFont(font, effectiveTextColour());
    const String shown = valueText();
    renderer.drawText(shown, {textLeft(renderer.measureText(shown).x), 0});
}

// ---- The item

void ValueGauge::takePageDefaults() {
    TextBaseGauge::takePageDefaults();
    // Replaces whatever justification the base class has set.
    justify.assign(GaugeJustify::Right);
}

void ValueGauge::add(const wxRect& rect) {
    writeIdentity();
    takePageDefaults();
    setPosition(rect.GetPosition());
    // Follows takePageDefaults() and setPosition(), so that the item gets the values which these
    // have set.
    writeValues(x, y, textColour, backgroundColour, justify);
    font.writeToItem(*item());
    setFormat(format, plainFormat);
    // Needs the format from the line above, so a new gauge is sized for "#".
    updateText();
}

void ValueGauge::load() {
    TextBaseGauge::load();
    loadValues(backgroundColour);
    // The direction is fixed, whatever the base class has loaded.
    direction.assign(GaugeDirection::Right);
    format.readFromItem(*item());
    updateText();
}

void ValueGauge::validate(SetupCheckModel& checks) {
    TextBaseGauge::validate(checks);
    // Facts about the display need no channel, so a missing input is no problem for them.
    if (!usesDeviceInfo()) validateInput(checks);
    format.reportProblems(checks, item());
    // A time channel is reported if its format isn't a time format. Without an input, there is
    // nothing to compare.
    if (const SetupChannel* const channel = mainInputChannel();
        channel && isShownAsTime(*channel->item()) && !format.format().isTime()) {
        reportTimeInput(checks, translate("Value gauge input \"%0\" requires a time format (e.g. \"sff\").")
                                    .arg(channel->displayName()));
    }
    updateText();
    recalculate();
}

void ValueGauge::defineProperties(GaugeProperties& rows) {
    rows.addNames();
    rows.addInput("gauge/input", inputRef);
    rows.addPreview("gauge/inputPreviewValue", preview, inputRef);
    rows.addInputFilter();
    rows.addPosition();
    rows.addVisibility();
    defineTextColourProperty(rows);
    defineFontProperty(rows);
    defineJustifyProperty(rows);
    if (displayType().requiresBackgroundColour) defineBackgroundColourProperty(rows);
    rows.add("gauge/formatString", &ValueGauge::formatText, &ValueGauge::setFormatText,
             quor::StringPropertyPolicy());
    // For all formats of numbers, this property shows "None".
    const auto special = [this] {
        // Number formats are mapped to "#", the key of "None", because the list has no entry for
        // them.
        return usesDeviceInfo() || format.isPlaceholder() ? formatText() : String(plainFormat);
    };
    // A batch sets all properties. There, "formatString" determines the format.
    const auto setSpecial = [this, special](const String& chosen) {
        // Choosing "None" while a number format is set changes nothing, since special() already
        // returns "#". This keeps the user's own number format.
        if (!chosen.empty() && chosen != special() && !getSetup().isBatch()) setFormatText(chosen);
    };
    rows.add("gauge/specialFormat", special, setSpecial, specialFormatsOf(displayType()));
    defineColourModeProperties(rows);
    rows.addColourController();
}
