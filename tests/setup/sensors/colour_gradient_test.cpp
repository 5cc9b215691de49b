/*
 * Writes colour gradients to a channel item, reads them back and checks the colours they give. A
 * gradient either keeps its own stops in the channel or refers to a preset that the setup item
 * holds by name, so reading one depends on both items. The fixture supplies two presets for this,
 * and the colour tests work without a store.
 */
#include "setup/sensors/colour_gradient.h"

#include <cmath>

#include <gtest/gtest.h>

#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

namespace {

class ColourGradientInStore : public testing::Test {
  protected:
    ColourGradientInStore() {
        for (const char* name : {"Colours", "Tyres"})
            setupItem.appendItem(TID_COLOUR_GRADIENT).setString(VID_NAME, name);
        SetupItemAdaptor stop = setupItem.getItem(TID_COLOUR_GRADIENT, 1).appendItem(TID_GROUP);
        // The stop gets a position but no colour, and is expected to be read as black.
        stop.insertValueT<double>(VID_DOUBLE, 0.5);
        tyres.style = ColourGradient::Style::SharedPreset;
        tyres.preset = "Tyres";
    }
    ColourGradient readBack() const {
        ColourGradient gradient;
        gradient.readFromItem(channel);
        return gradient;
    }

    Velmora5::Session session;
    SetupItemAdaptor setupItem = session.root();
    // Declared after session and setupItem because it is created from them.
    SetupItemAdaptor channel = setupItem.appendItem(TID_OUTPUT);
    ColourGradient tyres;
};

} // namespace

TEST_F(ColourGradientInStore, IsReadAsItWasWritten) {
    ColourGradient custom;
    custom.start = -1;
    custom.useGaugeRange = true;
    custom.fillType = ColourGradient::FillType::Fill;
    custom.addStop({{1, 2, 3}, 1});
    custom.addStop({{4, 5, 6}, 0});
    custom.addStop({{7, 8, 9}, 0});
    // Stops are kept in order of position, and one added at a position already taken goes behind
    // the others there. The two at 0 therefore come first, with the later one at index 1.
    EXPECT_EQ(custom.stops[1].colour, quor::ColourRgba(7, 8, 9));
    ColourGradient preset = tyres;
    preset.usePresetRange = true;
    // These are the stops of the preset item "Tyres", which reading the channel has to bring back.
    preset.stops = {{{0, 0, 0}, 0.5}};
    ColourGradient ramp;
    ramp.setStyle(ColourGradient::Style::SteppedColours);

    // Each gradient also replaces the previous one.
    for (const ColourGradient& gradient : {custom, preset, ramp, custom}) {
        gradient.writeToItem(channel);
        EXPECT_EQ(readBack(), gradient) << int(gradient.style);
    }
    ramp.writeToItem(channel);
    // The loop ended with the custom gradient, so its three stops have to be gone from the channel
    // again.
    EXPECT_EQ(channel.itemCount(TID_GROUP), 0);
    EXPECT_EQ(channel.getReference(RID_SENSOR).getString(VID_NAME), "Colours");
}

TEST_F(ColourGradientInStore, HasNoColoursWithoutItsPreset) {
    tyres.writeToItem(channel);
    setupItem.getItem(TID_COLOUR_GRADIENT, 1).remove();
    EXPECT_EQ(readBack().style, ColourGradient::Style::None);
    // With the value missing altogether, five stops are read, whereas a reference to a missing
    // preset gives no gradient.
    channel.deleteValue(VID_COLOUR_GRADIENT);
    EXPECT_EQ(readBack().stops.size(), 5u);
    ColourGradient unknown;
    unknown.setStyle(ColourGradient::Style(15));
    EXPECT_EQ(unknown, ColourGradient());
}

TEST(ColourGradientColours, AreMixedBetweenStops) {
    using Style = ColourGradient::Style;
    // The step at 0.25 is a very short ramp: 0.2505 gives the middle between {0, 0, 89} and {0,
    // 255, 0}, which is 127.5 and 44.5 with the fractions dropped. Positions outside 0 to 1 take
    // the colour of the nearer end, and one that isn't a number takes the first.
    const struct {
        Style style;
        double position;
        quor::ColourRgba colour;
    } cases[] = {
        {Style::None, 0.5, {255, 0, 0}},           {Style::Colour5, 0.375, {0, 255, 127}},
        {Style::SteppedColours, 0.25, {0, 0, 89}}, {Style::SteppedColours, 0.2505, {0, 127, 44}},
        {Style::SteppedColours, 0.3, {0, 255, 0}}, {Style::Monochrome, -1, {0, 0, 0}},
        {Style::Monochrome, 2, {255, 255, 255}},   {Style::Monochrome, std::nan(""), {0, 0, 0}},
    };
    ColourGradient gradient;
    for (const auto& each : cases) {
        gradient.setStyle(each.style);
        EXPECT_EQ(gradient.colourAtPosition(each.position), each.colour)
            << int(each.style) << " " << each.position;
    }
    gradient.setStyle(Style::Monochrome);
    // A range without width gives nothing to divide by, so its own value takes the first colour
    // and anything above it the last.
    EXPECT_EQ(gradient.colourAt(10, {10, 10}), (quor::ColourRgba{0, 0, 0}));
    EXPECT_EQ(gradient.colourAt(11, {10, 10}), (quor::ColourRgba{255, 255, 255}));
}

TEST_F(ColourGradientInStore, PresetsAreFoundByName) {
    ColourGradient heat;
    heat.start = 20;
    heat.addStop({{1, 2, 3}, 0.25});
    heat.writePresetItem(setupItem.getItem(TID_COLOUR_GRADIENT, 1));
    // The equality also shows that the stop at 0.5 from the fixture was replaced and not joined by
    // the new one.
    EXPECT_EQ(findColourGradient(setupItem, "Tyres"), heat);
    EXPECT_FALSE(findColourGradient(setupItem, "tyres"));
}
