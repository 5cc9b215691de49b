#include "features/leds/led_model.h"

#include "features/leds/led_colour_model.h"
#include "features/leds/led_fixture.h"
#include "setup/model/item_references.h"
#include "support/ui_thread.h"

namespace {

using Item = LedFixture::Item;

class LedTables : public UiThread {};

struct Table : LedFixture {
    using LedFixture::LedFixture;
    LEDModel model{setup};

    const DisplayLED& led(size_t index) const { return model.layout().items.at(index); }
    std::string column(int number) const {
        std::string text;
        for (int row = 0; row < model.rowCount(); ++row) text += model.getText({row, number}).toUtf8() + ";";
        return text;
    }
};

TEST_F(LedTables, HaveTheColumnsThatTheDisplayAllows) {
    const struct {
        uint16_t display;
        const char* titles; // with "-" behind what the first row doesn't let the user edit
    } cases[] = {{DISPLAY_KLX_JW7, "LED-,Limit,"},
                 {DISPLAY_QHW_43, "LED-,Channel,Limit,Colour,"},
                 {DISPLAY_JW6, "LED-,Channel,Flash Channel,Colour,"},
                 {DISPLAY_WZN_700GT, "LED-,Channel,Flash Channel,Colour-,"},
                 {DISPLAY_WZN_700, "LED-,Channel-,Flash Channel-,Colour-,"},
                 {DISPLAY_HVX1, "LED-,Channel,Colour,"}};
    for (const auto& each : cases) {
        const Table table(each.display);
        std::string titles;
        for (int column = 0; column < table.model.columnCount(); ++column)
            titles += table.model.getHeaderText(column).toUtf8() +
                      (table.model.getFlags({0, column}) & quor::ModelFlag::Editable ? "," : "-,");
        EXPECT_EQ(titles, each.titles);
    }
}

TEST_F(LedTables, WriteChannelsAndColoursWhereTheDisplayReadsThem) {
    Table table(DISPLAY_WZN_700GT);
    LEDModel& model = table.model;
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { model.setChannel(table.led(4), table.rpm); }));
    EXPECT_EQ(table.lastStep(), "Set LED S5 channel");
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { model.setFlashChannel(table.led(4), table.oil); }));
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { model.setColour(table.led(4), 3); }));
    const Item gauge = table.leds().ledGauge();
    EXPECT_EQ(gauge->getReference(5), table.rpm);
    EXPECT_EQ(gauge->getReference(1004), table.oil);
    EXPECT_EQ(gauge->itemAt(TID_GROUP, 4)->getInteger(VID_FILL_COLOUR), 3u) << "by its number, not its row";
    EXPECT_EQ(model.getText({7, 3}), "Blue");
    model.setChannel(table.led(4), nullptr);
    EXPECT_FALSE(gauge->hasReference(5));

    EXPECT_TRUE(changesNothing(*table.setup, [&] {
        model.setColour(table.led(15), 3);
        model.setColour(table.led(21), 3);
        model.setFlashChannel(table.led(22), table.rpm);
    }));
}

TEST(LEDColours, AreFoundByTheirNamesAndByWhatIsNearest) {
    LEDColourModel colours;
    colours.addColour({"OFF", 0, {}});
    colours.addColour({"Channel", 9, {0, 250, 0}, true});
    colours.addColour({"Red", 1, {255, 0, 0}});
    colours.addColour({"Green", 2, {0, 255, 0}});
    for (const auto& [text, code] : {std::pair("red", 1), {"#10F000", 2}, {"#000000", 0}})
        EXPECT_EQ(colours.codeOfName(text), code) << text;
    EXPECT_FALSE(colours.codeOfName("Lime"));
}

TEST_F(LedTables, KeepBothGaugesEquallyBright) {
    Table table(DISPLAY_QHW_43);
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { table.model.setMaxBrightness(9); }));
    for (const Item& gauge : {table.leds().ledGauge(), table.leds().ruleLedGauge()})
        EXPECT_EQ(gauge->getValueTP<double>(VID_MAX), 9);
    EXPECT_FALSE(table.leds().changeType(GAUGE_MONO_LED));
    EXPECT_TRUE(table.leds().isRuleBased());
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { table.leds().changeType(GAUGE_LED); }));
    EXPECT_FALSE(table.leds().isRuleBased());
    EXPECT_TRUE(table.leds().ledGauge()->getBool(VID_ENABLED, false));
}

TEST_F(LedTables, NeverHaveALowestBrightnessAboveTheHighest) {
    Table table(DISPLAY_OVX_L);
    const auto range = [&] { return std::pair(+table.model.minBrightness(), +table.model.maxBrightness()); };
    ASSERT_EQ(range(), std::pair(1, 7));
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { table.model.setMinBrightness(9); }));
    EXPECT_EQ(range(), std::pair(9, 9));
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { table.model.setMaxBrightness(3); }));
    EXPECT_EQ(range(), std::pair(3, 3));
    table.model.setMaxBrightness(8);
    EXPECT_EQ(range(), std::pair(3, 8));
}

TEST_F(LedTables, SpreadLimitsAndColoursOverTheShiftLightsOfAWheel) {
    Table table(DISPLAY_QHW_43);
    LEDModel& model = table.model;
    model.setShiftLightSource(table.rpm);
    model.setColour(table.led(3), 5);
    model.setColour(table.led(4), 9);
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { model.calculateShiftLights(6000, 250); }));
    EXPECT_EQ(table.column(2), ";;6000;6250;6500;6750;7000;7250;7500;7750;8000;;;");
    EXPECT_EQ(table.column(3), "OFF;OFF;Red;Magenta;Red;Red;Orange;Orange;Green;Green;Cyan;OFF;OFF;");
    EXPECT_EQ(model.firstShiftLightLimit(), 6000);
    EXPECT_EQ(model.shiftLightStep(), 250);
    EXPECT_TRUE(changesNothing(*table.setup, [&] { model.calculateShiftLights(6000, 250); }));
}

TEST_F(LedTables, AskForTheChannelOfTheShiftLights) {
    Table table(DISPLAY_QHW_43);
    ASSERT_FALSE(table.model.shiftLightSource());
    EXPECT_TRUE(changesNothing(*table.setup, [&] {
        EXPECT_THROW(table.model.calculateShiftLights(6000, 250), quor::Exception);
        EXPECT_THROW(table.model.setShiftLightLimit(table.led(2), 5000), quor::Exception);
    }));
}

TEST_F(LedTables, LeaveTheUsersOwnLogicChannelAlone) {
    Table table(DISPLAY_QHW_43);
    LEDModel& model = table.model;
    model.setShiftLightSource(table.rpm);
    model.calculateShiftLights(6000, 250);
    const Item pit = addChannel(*table.setup, ChannelKind::Logic, "Pit");
    model.setChannel(table.led(2), pit);
    EXPECT_EQ(model.firstShiftLightLimit(), std::nullopt);
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { model.setShiftLightSource(table.gear); }));
    EXPECT_EQ(model.channel(table.led(2)), pit);
    EXPECT_EQ(table.leds().shiftLightInput(3), table.gear);
    EXPECT_EQ(table.leds().shiftLightLimit(3), 6250);

    model.setShiftLightLimit(table.led(2), 5000);
    EXPECT_EQ(table.leds().shiftLightInput(2), table.gear);
    EXPECT_FALSE(table.setup->findChannelItem("LED.C1.1")) << "its former channel is taken up again";
    EXPECT_TRUE(changesNothing(*table.setup, [&] {
        EXPECT_THROW(model.setShiftLightSource(table.leds().ledAlarmChannel(5)), quor::Exception);
    }));
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { model.setShiftLightSource(nullptr); }));
    EXPECT_FALSE(table.setup->findChannelItem("LED.C1"));
    EXPECT_FALSE(table.leds().ledGauge()->hasReference(3));
}

TEST_F(LedTables, KeepTheChannelOfAShiftLightOnlyWhileSomethingReadsIt) {
    Table table(DISPLAY_QHW_43);
    LEDModel& model = table.model;
    model.setShiftLightSource(table.rpm);
    model.calculateShiftLights(6000, 250);
    const auto lightOf = [&](size_t led) { return table.leds().ledAlarmChannel(led); };
    const Item first = lightOf(2), second = lightOf(3), third = lightOf(4);
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { model.setChannel(table.led(2), nullptr); }));
    EXPECT_FALSE(first->isValid());
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { model.setChannel(table.led(3), table.oil); }));
    EXPECT_FALSE(second->isValid());

    model.setChannel(table.led(0), third);
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { model.setShiftLightLimit(table.led(4), std::nullopt); }));
    EXPECT_EQ(model.channel(table.led(4)), nullptr);
    EXPECT_EQ(model.channel(table.led(0)), third);
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { model.setChannel(table.led(0), nullptr); }));
    EXPECT_FALSE(third->isValid());

    const Item fourth = lightOf(5);
    for (const Item& channel : {fourth, Item()}) model.setChannel(table.led(0), channel);
    EXPECT_EQ(lightOf(5), fourth) << "its LED still needs it";
}

TEST_F(LedTables, GiveEachLedItsOwnChannelWhereTheDisplayNamesNone) {
    Table table(DISPLAY_OVX_L);
    if (!table.setup->findChannelItem("EngineSpeed")) table.add(ChannelKind::Scalar, "EngineSpeed");
    table.model.calculateShiftLights(8000, 100);
    EXPECT_EQ(table.column(2), "8000;8100;8200;8300;8400;8500;8600;");
    EXPECT_EQ(getReferenceName(*table.leds().ledAlarmChannel(6), RID_INPUT), "EngineSpeed");
    table.channels.findByName("EngineSpeed")->remove();
    EXPECT_TRUE(table.column(1).starts_with("Missing channel 'EngineSpeed';Missing")) << table.column(1);
}

} // namespace
