/*
 * Tests the colour map that sits as a stage between a gauge and its source. The fixture attaches
 * the map to the gauge's colour source and counts its announcements, so a test can check that one
 * change, undo or redo is told once. The chain looks at the same reference from outside and shows
 * what the gauge is connected to.
 */
#include "graphics/colours/gauge_colour_map.h"

#include "setup/channels/input_modifier_chain.h"
#include "setup/store/setup_item_adaptor.h"
#include "support/new_setup.h"

namespace {

using Style = ColourGradient::Style;

class GaugeColourMaps : public testing::Test, protected NewSetup {
  protected:
    GaugeColourMaps() {
        gauge->setReference(RID_COLOUR_SOURCE, oil);
        map.attach(gauge, RID_COLOUR_SOURCE);
        // Connected after attach(), so the count starts with the changes made by the tests.
        map.changed.connect([this] { ++announcements; });
    }
    static ColourGradient ofStyle(Style style) {
        ColourGradient gradient;
        gradient.setStyle(style);
        return gradient;
    }

    const quor::RCPtr<SetupItem> oil = add(ChannelKind::Scalar, "Oil").item();
    const quor::RCPtr<SetupItem> gauge = addItem(TID_GAUGE, "Bar");
    const InputModifierChain chain{gauge, RID_COLOUR_SOURCE};
    GaugeColourMap map;
    int announcements = 0;
};

TEST_F(GaugeColourMaps, AreAStageThatComesAndGoesWithOneAnnouncementEach) {
    EXPECT_EQ(map.value().style, Style::None);
    map.setValue(ofStyle(Style::BlueRed));
    EXPECT_EQ(announcements, 1);
    EXPECT_EQ(map.value(), ofStyle(Style::BlueRed));
    // source() looks past the stage to the channel; once the map is cleared below, head() is the
    // channel itself.
    EXPECT_EQ(chain.source(), oil);
    EXPECT_TRUE(changesNothing(*setup, [&] { map.setValue(ofStyle(Style::BlueRed)); }));

    history.undo();
    EXPECT_EQ(announcements, 2);
    EXPECT_EQ(map.value().style, Style::None);
    history.redo();
    EXPECT_EQ(announcements, 3);
    EXPECT_EQ(map.value().style, Style::BlueRed);

    map.setValue({});
    EXPECT_EQ(announcements, 4);
    EXPECT_EQ(chain.head(), oil);
}

TEST_F(GaugeColourMaps, FollowTheirPresetWhoseRangeWins) {
    const quor::RCPtr<SetupItem> presetItem = addItem(TID_COLOUR_GRADIENT, "Heat");
    ColourGradient preset = ofStyle(Style::Monochrome);
    preset.end = 10;
    preset.writePresetItem(presetItem.get());
    map.setValue({.style = Style::SharedPreset,
                  .usePresetRange = true,
                  .useGaugeRange = true,
                  .preset = "Heat",
                  .fillType = ColourGradient::FillType::Fill});
    // The preset's range up to 10 applies, not the gauge's 0 to 1000: 5 is halfway, and half of
    // 255 is cut to 127.
    EXPECT_EQ(map.colourAt(5, {0, 1000}).red, 127);

    announcements = 0;
    {
        // The colour and the end of the preset change within one scope, so the map announces them
        // once.
        const SetupUndoScope scope(*setup, "Edit preset");
        preset.stops.back().colour = {100, 0, 0};
        preset.end = 5;
        preset.writePresetItem(presetItem.get());
    }
    EXPECT_EQ(announcements, 1);
    // With the end at 5, the value 5 gets the colour of the last stop.
    EXPECT_EQ(map.colourAt(5, {0, 1000}), (quor::ColourRgba{100, 0, 0}));
}

TEST_F(GaugeColourMaps, OutliveGaugeAndSetupButCannotBeSetWithout) {
    GaugeColourMap orphan;
    EXPECT_THROW(orphan.setValue(ofStyle(Style::Sunrise)), quor::InternalException);
    {
        NewSetup other;
        orphan.attach(other.addItem(TID_GAUGE, "Bar"), RID_INPUT);
        // orphan lives on after the setup it was attached to, and is destroyed at the end of the
        // test.
        orphan.setValue(ofStyle(Style::Sunrise));
    }
    auto removed = std::make_unique<GaugeColourMap>();
    removed->attach(gauge, RID_INPUT);
    gauge->remove();
    EXPECT_EQ(removed->value().style, Style::None);
    removed.reset();
    // Changes the setup after the map is gone, which would reach a connection it had left behind.
    add(ChannelKind::Scalar, "Water");
}

} // namespace
