#include "setup/sensors/colour_gradient.h"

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
    EXPECT_EQ(custom.stops[1].colour, quor::ColourRgba(7, 8, 9));
    ColourGradient preset = tyres;
    preset.usePresetRange = true;
    preset.stops = {{{0, 0, 0}, 0.5}};
    ColourGradient ramp;
    ramp.setStyle(ColourGradient::Style::SteppedColours);

    // Each also replaces the one before it.
    for (const ColourGradient& gradient : {custom, preset, ramp, custom}) {
        gradient.writeToItem(channel);
        EXPECT_EQ(readBack(), gradient) << int(gradient.style);
    }
    ramp.writeToItem(channel);
    EXPECT_EQ(channel.itemCount(TID_GROUP), 0);
    EXPECT_EQ(channel.getReference(RID_SENSOR).getString(VID_NAME), "Colours");
}

TEST_F(ColourGradientInStore, HasNoColoursWithoutItsPreset) {
    tyres.writeToItem(channel);
    setupItem.getItem(TID_COLOUR_GRADIENT, 1).remove();
    EXPECT_EQ(readBack().style, ColourGradient::Style::None);
    channel.deleteValue(VID_COLOUR_GRADIENT);
    EXPECT_EQ(readBack().stops.size(), 5u);
    ColourGradient unknown;
    unknown.setStyle(ColourGradient::Style(15));
    EXPECT_EQ(unknown, ColourGradient());
}
