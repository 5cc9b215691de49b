/*
 * Checks the table in which a user assigns channels, limits and colours to LEDs, together with the
 * items that it writes into the setup. A test builds a table for one display, edits it through the
 * model, then compares whole columns as text or looks up the references and channels behind them.
 * Edits are wrapped in checks that they make one undo step or change nothing. Limits live in alarm
 * channels that share one source as input, so that source must be known before a limit can be set.
 */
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

    // The index is a position in the layout, which can differ from the row: on one display tested
    // below, item 4 stands in row 7.
    const DisplayLED& led(size_t index) const { return model.layout().items.at(index); }
    // Each row ends with a semicolon, even when it is empty, so a gap in the expected text still
    // shows which row it belongs to.
    std::string column(int number) const {
        std::string text;
        for (int row = 0; row < model.rowCount(); ++row) text += model.getText({row, number}).toUtf8() + ";";
        return text;
    }
};

TEST_F(LedTables, HaveTheColumnsThatTheDisplayAllows) {
    const struct {
        uint16_t display;
        const char* titles; // with "-" after columns that can't be edited in the first row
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
    // The item at position 4 uses reference 4 + 1 for its channel, 1000 + 4 for its flash channel
    // and the group at index 4 for its colour.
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
    // Names match without regard to case, and other colours by the nearest value. #10F000 is (16,
    // 240, 0), which is closer to the 250 green of "Channel" than to the 255 of "Green", yet 2 is
    // expected: an entry whose last field is true doesn't take part in the search.
    for (const auto& [text, code] : {std::pair("red", 1), {"#10F000", 2}, {"#000000", 0}})
        EXPECT_EQ(colours.codeOfName(text), code) << text;
    EXPECT_FALSE(colours.codeOfName("Lime"));
}

TEST_F(LedTables, KeepBothGaugesEquallyBright) {
    Table table(DISPLAY_QHW_43);
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { table.model.setMaxBrightness(9); }));
    for (const Item& gauge : {table.leds().ledGauge(), table.leds().ruleLedGauge()})
        EXPECT_EQ(gauge->getValueTP<double>(VID_MAX), 9);
    // A minimum of 10 lies above the maximum of 9 and must not push it up.
    table.model.setMinBrightness(10);
    EXPECT_EQ(table.model.maxBrightness(), 9) << "the maximum stays as it is";
    EXPECT_FALSE(table.leds().changeType(GAUGE_MONO_LED));
    EXPECT_TRUE(table.leds().isRuleBased());
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { table.leds().changeType(GAUGE_LED); }));
    EXPECT_FALSE(table.leds().isRuleBased());
    EXPECT_TRUE(table.leds().ledGauge()->getBool(VID_ENABLED, false));
}

TEST_F(LedTables, SpreadLimitsAndColoursOverTheShiftLightsOfAWheel) {
    Table table(DISPLAY_QHW_43);
    LEDModel& model = table.model;
    model.setShiftLightSource(table.rpm);
    model.setColour(table.led(3), 5);
    model.setColour(table.led(4), 9);
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { model.calculateShiftLights(6000, 250); }));
    // The nine shift lights fill rows 2 to 10, and row r gets 6000 + (r - 2) * 250, so row 10 ends
    // at 8000. The rows around them keep an empty limit.
    EXPECT_EQ(table.column(2), ";;6000;6250;6500;6750;7000;7250;7500;7750;8000;;;");
    EXPECT_EQ(table.column(3), "OFF;OFF;Red;Magenta;Red;Red;Orange;Orange;Green;Green;Cyan;OFF;OFF;");
    EXPECT_EQ(model.firstShiftLightLimit(), 6000);
    EXPECT_EQ(model.shiftLightStep(), 250);
    EXPECT_TRUE(changesNothing(*table.setup, [&] { model.calculateShiftLights(6000, 250); }));
}

TEST_F(LedTables, AskForTheChannelOfTheShiftLights) {
    Table table(DISPLAY_QHW_43);
    ASSERT_FALSE(table.model.shiftLightSource());
    // The exceptions are caught inside the function, so the check can compare the setup afterwards
    // and prove that nothing was written before the throw.
    EXPECT_TRUE(changesNothing(*table.setup, [&] {
        EXPECT_THROW(table.model.calculateShiftLights(6000, 250), quor::Exception);
        EXPECT_THROW(table.model.setShiftLightLimit(table.led(2), 5000), quor::Exception);
    }));
}

TEST_F(LedTables, HaveLimitsWhereNoOtherChannelLightsThem) {
    Table table(DISPLAY_QHW_43);
    LEDModel& model = table.model;
    const Item pit = addChannel(*table.setup, ChannelKind::Logic, "Pit");
    const Item alarm = addChannel(*table.setup, ChannelKind::Logic, "LED.R2"); // as after a conversion
    // The scope lives as long as the if statement, so the undo step is closed before the model is
    // used again.
    if (const SetupUndoScope scope(*table.setup, "Alarm"); true) {
        alarm->setReference(1, table.oil);
        alarm->setReference(2, table.gear);
        alarm->getReference(RID_SENSOR)->appendItem(TID_GROUP);
    }
    model.setChannel(table.led(12), alarm);
    EXPECT_EQ(table.column(2), ";;;;;;;;;;;;;") << "there are no shift lights yet";
    if (const SetupUndoScope scope(*table.setup, "Alarm"); true)
        alarm->getReference(RID_SENSOR)->appendItem(TID_GROUP);
    model.setShiftLightSource(table.rpm);
    model.setShiftLightLimit(table.led(0), 9200);
    EXPECT_EQ(table.column(2), "9200;;;;;;;;;;;;;");
    model.calculateShiftLights(6000, 250);
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { model.setChannel(table.led(2), pit); }));
    // LED 2 loses its calculated limit of 6000 because it now has a channel of its own, while LED
    // 0 keeps its 9200, as the calculation leaves it out.
    const std::string limits = "9200;;;6250;6500;6750;7000;7250;7500;7750;8000;;;";
    EXPECT_EQ(table.column(2), limits);

    EXPECT_TRUE(changesNothing(*table.setup, [&] {
        // Both LEDs are lit by other channels, so setting or clearing a limit has to leave those
        // channels alone.
        for (const size_t led : {2, 12}) {
            EXPECT_FALSE(model.getFlags({int(led), 2}) & quor::ModelFlag::Editable);
            model.setShiftLightLimit(table.led(led), 5000);
            model.setShiftLightLimit(table.led(led), std::nullopt);
        }
        model.setShiftLightSource(nullptr);
        // The source is the input of the alarm channels, so taking one of them as the source would
        // make it feed itself.
        EXPECT_THROW(model.setShiftLightSource(table.leds().ledAlarmChannel(5)), quor::Exception);
    }));
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { model.setShiftLightSource(table.gear); }));
    // A new source replaces the input of the existing alarm channels in one step; their limits
    // don't change.
    for (const int led : {0, 3, 10})
        EXPECT_EQ(getReferenceName(*table.leds().ledAlarmChannel(led), RID_INPUT), "Cog") << led;
    EXPECT_EQ(table.column(2), limits);
    table.channels.findByName("Cog")->remove();
    EXPECT_EQ(table.column(2), limits) << "limits stay without their channel";
    // Choosing a source again reconnects the alarm channels that lost their input when the channel
    // was removed.
    model.setShiftLightSource(table.rpm);
    EXPECT_EQ(getReferenceName(*table.leds().ledAlarmChannel(0), RID_INPUT), "RPM");

    model.setChannel(table.led(2), nullptr);
    model.setShiftLightLimit(table.led(2), 5000);
    EXPECT_EQ(model.firstShiftLightLimit(), 5000);
    EXPECT_FALSE(table.setup->findChannelItem("LED.C1.1")) << "the former channel is used again";
    // Clearing the limit also removes the alarm channel that held it, within the same undo step.
    EXPECT_TRUE(isOneUndoStep(*table.setup, [&] { model.setShiftLightLimit(table.led(2), std::nullopt); }));
    EXPECT_FALSE(table.setup->findChannelItem("LED.C1"));
}

TEST_F(LedTables, GiveEachLedItsOwnChannelWhereTheDisplayNamesNone) {
    Table table(DISPLAY_OVX_L);
    if (!table.setup->findChannelItem("EngineSpeed")) table.add(ChannelKind::Scalar, "EngineSpeed");
    // No source is set before this call: on this display the model finds "EngineSpeed" by its
    // name. Seven LEDs run from 8000 to 8000 + 6 * 100 = 8600.
    table.model.calculateShiftLights(8000, 100);
    EXPECT_EQ(table.column(2), "8000;8100;8200;8300;8400;8500;8600;");
    EXPECT_EQ(getReferenceName(*table.leds().ledAlarmChannel(6), RID_INPUT), "EngineSpeed");
    table.channels.findByName("EngineSpeed")->remove();
    EXPECT_TRUE(table.column(1).starts_with("Missing channel 'EngineSpeed';Missing")) << table.column(1);
}

} // namespace
