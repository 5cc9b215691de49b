/*
 * Completes the screens of a setup and the gauges on them. The ensure functions search by number,
 * type or name first and create an item only if nothing is found, so that existing ones are kept.
 * Gauges for the display's own settings go to page 0, which is created on demand, so these
 * functions can be called before ensureScreens(). orderGaugeValues() covers only the gauges that
 * exist when it runs, so it belongs after the functions that add gauges.
 */
#include "setup/predefined/default_screens.h"

#include <algorithm>

#include "setup/store/ids.h"

using Builder = PredefinedChannelBuilder;
using Item = SetupItemAdaptor;

namespace {

constexpr uint16_t splashScreen = 253;
constexpr uint16_t noCanScreen = 252;

constexpr quor::ColourRgba grey{192, 192, 192};
constexpr quor::ColourRgba red{255, 0, 0};

void setFont(const Builder& builder, const Item& item, int points) {
    builder.setText(item, VID_FONT, "Arial");
    builder.set(item, VID_FONT_POINT_SIZE, points);
}

struct ScreenText {
    // These pointers aren't owned. They are needed only while addText() runs, so they may point
    // into a local string.
    const char* name;
    const char* text;
    int x;
    int y;
    quor::ColourRgba colour;
    int points;
};

void addText(const Builder& builder, const Item& screen, const ScreenText& text) {
    Item gauge = appendGauge(builder, screen, text.name, GAUGE_TEXT);
    builder.set(gauge, VID_POSX, text.x);
    builder.set(gauge, VID_POSY, text.y);
    gauge.setColour(VID_TEXT_RGB, text.colour);
    builder.setText(gauge, VID_VARSTR, text.text);
    builder.set(gauge, VID_DIRECTION, 0);
    setFont(builder, gauge, text.points);
}

void addLabels(const Builder& builder, const Item& screen, uint16_t number) {
    if (number <= builder.type.nScreens) {
        const std::string label = std::to_string(number) + ".";
        // The distance of the label from the right edge, which is larger for three digits. On a
        // display of 320 by 240, "7." stands at x = 298 and "120." at x = 295, both at y = 225.
        const int room = number < 100 ? 22 : 25;
        addText(builder, screen,
                {label.c_str(), label.c_str(), int(builder.type.width) - room, int(builder.type.height) - 15,
                 grey, 14});
    }
    if (number == splashScreen) {
        // The long text needs a smaller font on narrow displays: a width of 320 gives 10 points
        // and 480 gives 16. From 540 on, the size stays at 18.
        const int pointsThatFit = std::min(18, int(builder.type.width) / 30);
        addText(builder, screen,
                {"Splash", "Set the splash screen Duration property to a non-zero value to display", 10, 10,
                 red, pointsThatFit});
    }
    if (number == noCanScreen) {
        addText(builder, screen, {"No CAN", "NO CAN DATA RECEIVED", 40, 40, red, 36});
        addText(builder, screen, {"No CAN 2", "Applies to monitored channels only", 40, 80, grey, 36});
    }
}

Item findScreen(const Builder& builder, uint16_t number) {
    return VM5_findShallow(builder.infoItem().storeItem(), TID_SCREEN_PAGES, VID_IDNUM, &number);
}

} // namespace

Item createBareScreen(const Builder& builder, uint16_t number) {
    const Item screen = builder.appendItem(builder.infoItem(), TID_SCREEN_PAGES);
    // findScreen() looks for this number, so a screen without it would be created again.
    builder.set(screen, VID_IDNUM, number);
    return screen;
}

Item createScreen(const Builder& builder, uint16_t number) {
    Item screen = createBareScreen(builder, number);
    // These two pages keep only their number, without colours, font or labels.
    if (number == PAGE_ALL_SCREENS || number == PAGE_FONTS) return screen;
    screen.setColour(VID_SCREEN_RGB, {0, 0, 0});
    screen.setColour(VID_BK_RGB, {22, 29, 31});
    screen.setColour(VID_LINE_RGB, grey);
    screen.setColour(VID_FILL_RGB, {253, 184, 19});
    screen.setColour(VID_TEXT_RGB, grey);
    screen.setColour(VID_WARNING_RGB, red);
    setFont(builder, screen, 18);
    if (builder.hasScreenLabels) addLabels(builder, screen, number);
    return screen;
}

Item ensureScreen(const Builder& builder, uint16_t number) {
    const Item screen = findScreen(builder, number);
    // A screen that exists is returned untouched, so colours and texts that the user has changed
    // stay.
    return screen ? screen : createScreen(builder, number);
}

void ensureScreens(const Builder& builder) {
    // Page 0 and the last screen are both included, so 10 screens give 11 pages. The counter is
    // wider than a screen's number, so it can't wrap around before the loop ends.
    for (uint32_t number = 0; number <= builder.type.nScreens; ++number)
        ensureScreen(builder, uint16_t(number));
    ensureScreen(builder, splashScreen);
    if (builder.type.hasNoCANScreen) ensureScreen(builder, noCanScreen);
}

Item findGaugeOfType(const Item& screen, uint16_t gaugeType) {
    return VM5_findShallow(screen.storeItem(), TID_GAUGE, VID_GAUGE, &gaugeType);
}

Item appendGauge(const Builder& builder, Item screen, const std::string& name, uint16_t gaugeType) {
    const Item gauge = builder.appendItem(std::move(screen), TID_GAUGE);
    // The type is written before the name and anything else, which gives new gauges an order that
    // isInOrder() accepts.
    builder.set(gauge, VID_GAUGE, gaugeType);
    builder.setName(gauge, name);
    return gauge;
}

Item ensureGauge(const Builder& builder, const Item& screen, const std::string& name, uint16_t gaugeType) {
    // Type and name must both match. A gauge with the same name but another type doesn't count,
    // and a second one is added beside it.
    for (const Item gauge : screen.childRange(TID_GAUGE))
        if (gauge.getInteger(VID_GAUGE) == gaugeType && gauge.getUtf8String(VID_NAME) == name) return gauge;
    return appendGauge(builder, screen, name, gaugeType);
}

// Adds a gauge without looking for an existing one. ensureHolderGauge() makes that check.
void appendHolderGauge(const Builder& builder, const Item& channel) {
    const Item gauge =
        appendGauge(builder, ensureScreen(builder, 0), channel.getUtf8String(VID_NAME), GAUGE_HIDDEN);
    builder.set(gauge, VID_REL_RATE, 1);
    builder.refer(gauge, RID_CHANNEL, channel);
}

void ensureHolderGauge(const Builder& builder, const std::string& name) {
    const Item channel = builder.findChannel(name);
    if (!channel) return;
    // A reference of any number in a gauge of any type is enough, as long as it names the channel.
    for (const Item gauge : ensureScreen(builder, 0).childRange(TID_GAUGE))
        for (const Item reference : gauge.childRange(TID_REFERENCE))
            if (reference.getUtf8String(VID_NAME) == name) return;
    appendHolderGauge(builder, channel);
}

void nameHolderGauges(const Item& screen) {
    for (Item gauge : screen.childRange(TID_GAUGE)) nameHolderGauge(std::move(gauge));
}

void nameHolderGauge(Item gauge) {
    const uint64_t type = gauge.getInteger(VID_GAUGE);
    if (type != GAUGE_HIDDEN && type != GAUGE_EVENT) return;
    // A hidden gauge is named after its RID_CHANNEL reference, or after RID_INPUT if it has none.
    // An event gauge uses only RID_INPUT.
    Item reference = type == GAUGE_HIDDEN ? gauge.findReferenceItem(RID_CHANNEL) : Item();
    if (!reference) reference = gauge.findReferenceItem(RID_INPUT);
    if (!reference) return;
    const quor::String name = reference.getString(VID_NAME);
    // The name comes from the reference, so the channel needn't be looked up. With "Oil Low", an
    // event gauge becomes "Event: Oil Low" and a hidden one "Oil Low".
    gauge.changeString(VID_NAME, type == GAUGE_EVENT ? quor::String("Event: " + name) : name);
}

void ensureLoggerGauge(const Builder& builder) {
    const Item screen = ensureScreen(builder, 0);
    if (builder.type.hasLogging && !builder.find(screen, TID_GAUGE, "LOGGER"))
        appendGauge(builder, screen, "LOGGER", GAUGE_LOGGER);
}

void ensureLowSideDriverGauges(const Builder& builder) {
    const Item screen = ensureScreen(builder, 0);
    for (const LowSideDriver& driver : builder.type.lowSideDrivers) {
        Item found;
        for (const Item gauge : screen.childRange(TID_GAUGE)) {
            // A gauge without a number must not match, whatever getInteger() gives for the missing
            // value.
            const bool isDrivers = gauge.hasValue(VID_IDNUM) && gauge.getInteger(VID_IDNUM) == driver.id &&
                                   gauge.getInteger(VID_GAUGE) == driver.gaugeType;
            if (isDrivers) found = gauge;
        }
        // Without a match by number, a gauge with the driver's name and type is used or added. The
        // lines below then give it the name and the number, so the next run finds it by number
        // even if it has been renamed.
        if (!found) found = ensureGauge(builder, screen, driver.name, driver.gaugeType);
        builder.setName(found, driver.name);
        builder.set(found, VID_IDNUM, driver.id);
    }
}

namespace {

// True if nothing but the name and VID_REL_RATE stands before the type. Name, type, position is in
// order, but name, position, type isn't. A gauge without a type also counts as in order, since
// there is nothing to move.
bool isInOrder(const std::vector<uint16_t>& vids) {
    const auto type = std::ranges::find(vids, VID_GAUGE);
    return type == vids.end() || std::all_of(vids.begin(), type, [](uint16_t vid) {
               return vid == VID_NAME || vid == VID_REL_RATE;
           });
}

} // namespace

void orderGaugeValues(const Builder& builder) {
    for (const Item screen : builder.infoItem().childRange(TID_SCREEN_PAGES)) {
        // Index 0 puts the type before the name too. Gauges that are already in order aren't
        // changed.
        for (const Item gauge : screen.childRange(TID_GAUGE))
            if (!isInOrder(gauge.getValueList())) Velmora5::moveValueForward(gauge.storeItem(), VID_GAUGE, 0);
    }
}
