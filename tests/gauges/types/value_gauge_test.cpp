/*
 * Checks how a gauge that writes a channel's value as text picks its text, its box and its format.
 * The fixture supplies a fresh setup holding a gauge and a channel. The tests change these through
 * property texts given to set(), through the gauge's own setters, or by writing to the stored item
 * inside a SetupUndoScope. They then read back the text, the box, the drawn pixels and the list of
 * problems. Many edits are wrapped in isOneUndoStep or changesNothing, which tie them to the undo
 * history.
 */
#include "gauges/types/value_gauge.h"

#include "gauges/types/drawn_setup.h"
#include "setup/channels/input_modifier_chain.h"

namespace {

// DrawnSetup is a base class, so it is complete before the two members below call addGauge() and
// addChannel() on it. The gauge starts without an input; tests that need one connect `oil`
// themselves.
class ValueGauges : public testing::Test, protected DrawnSetup {
  protected:
    const std::shared_ptr<ValueGauge> value = addGauge<ValueGauge>(GAUGE_VALUE, {200, 100, 30, 30});
    SetupChannel& oil = addChannel("Oil");
};

} // namespace

// The gauge was placed at x = 200, and its box has to end there, so the text is aligned to the
// right and the box grows to the left. The box is sized by the format's sample, which is why a
// shorter preview leaves it unchanged.
TEST_F(ValueGauges, ShowAPreviewInTheBoxOfTheirSample) {
    set(*value, {{"formatString", "###.9"}});
    const wxRect box = value->boundingRect();
    EXPECT_EQ(box.x + box.width, 200);
    EXPECT_EQ(value->valueText(), GaugeFormat("###.9").sampleText());

    // The preview value is a matter of display and must not reach the setup. The format has one
    // decimal, so 2.34 appears as 2.3.
    EXPECT_TRUE(changesNothing(*setup, [&] { set(*value, {{"inputPreviewValue", "2.34"}}); }));
    EXPECT_EQ(value->valueText(), "2.3");
    EXPECT_EQ(value->boundingRect(), box);
    const wxImage shown = picture();
    // A new wxImage is black, so this says that the first ten columns of the box are empty. The
    // next line says that the last eight, x = 192 to 199, are not.
    EXPECT_TRUE(hasSamePixels(shown.GetSubImage({box.x, box.y, 10, box.height}), wxImage(10, box.height)));
    EXPECT_FALSE(hasSamePixels(shown.GetSubImage({192, box.y, 8, box.height}), wxImage(8, box.height)));

    EXPECT_TRUE(changesNothing(*setup, [&] { set(*value, {{"formatString", "9.9.9"}}); }));
    EXPECT_TRUE(refusal.starts_with("Invalid Format String"));
    {
        // The property refuses this format, so it is written straight into the item to see how the
        // gauge copes with it. The value 2.34 then appears without decimals, and a second problem
        // follows the missing input.
        const SetupUndoScope step(*setup, "Damage");
        value->item()->setString(VID_FORMAT, "9.9.9");
    }
    EXPECT_EQ(value->valueText(), "2");
    EXPECT_TRUE(problemsOf(*value).starts_with("Missing input\n"));
}

// A preview is a number in the units on display. When these change it must be converted, so that
// it still means the same physical value: 250 kPa are 2.5 bar.
TEST_F(ValueGauges, GoOnToTryTheSameValueInOtherUnits) {
    const auto show = [&](const char* unit) {
        oil.unifiedChannel()->overrideDisplayUnits(quor::units::UnitID::fromText(unit));
    };
    {
        const SetupUndoScope step(*setup, "Input");
        oil.item()->setReference(RID_INPUT, setup->getInfoItem()->itemAt(TID_A2D, 0));
    }
    oil.unifiedChannel()->setSensorUnits(quor::units::UnitID::fromText("pressure:kPa"));
    show("pressure:kPa");
    value->setInputChannel(&oil);
    set(*value, {{"inputPreviewValue", "250"}});
    show("pressure:bar");
    EXPECT_EQ(textOf(*value, "inputPreviewValue"), "2.5");
    // Undo takes back the change to bar, and the preview has to follow the units back as well.
    history.undo();
    EXPECT_EQ(textOf(*value, "inputPreviewValue"), "250");
    {
        // With a filter in the chain the conversion must still work. The filter and the change of
        // units are two steps, hence the two undos below.
        const SetupUndoScope step(*setup, "Filter");
        InputModifierChain(value->item(), RID_CHANNEL).addFilter();
    }
    show("pressure:bar");
    EXPECT_EQ(textOf(*value, "inputPreviewValue"), "2.5");
    for (int steps = 0; steps < 2; ++steps) history.undo();
    SetupChannel& other = addChannel("Other");
    value->setInputChannel(&other);
    EXPECT_EQ(textOf(*value, "inputPreviewValue"), "250");
}

// The format "#" has room for one digit while the preview has five, so the text runs far out of
// the box. The offset of -7 moves it further still. A click must find the gauge by its visible
// text.
TEST_F(ValueGauges, AreFoundWhereverTheirValueIsShown) {
    GaugeFont font = value->getFont();
    font.offsetX = -7;
    value->setFont(font);
    set(*value, {{"formatString", "#"}, {"inputPreviewValue", "12345"}});
    const wxImage shown = picture();
    // Grows to enclose the pixels that have some red in them, which here means the text. Union()
    // with the empty starting rectangle gives the other one.
    wxRect text;
    for (int y = 0; y < shown.GetHeight(); ++y)
        for (int x = 0; x < shown.GetWidth(); ++x)
            if (shown.GetRed(x, y) != 0) text.Union({x, y, 1, 1});
    // If the text fitted the box, the hits below would say nothing about the text outside it, so
    // the test stops here.
    ASSERT_GT(text.width, 3 * value->size().x);
    EXPECT_EQ(model.gaugeAtPoint(text.GetTopLeft()), value);
    EXPECT_EQ(model.gaugeAtPoint(text.GetBottomRight()), value);
    EXPECT_EQ(model.gaugeAtPoint(text.GetTopLeft() - wxPoint(5, 0)), nullptr);
}

TEST_F(ValueGauges, ShowTheNameOfTheirChannelAndFollowIt) {
    // The choice sets both the format and the alignment, and one undo must take back the two
    // together.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set(*value, {{"specialFormat", "Channel Name"}}); }));
    EXPECT_EQ(value->formatText(), "@name");
    EXPECT_EQ(textOf(*value, "textJustify"), "Left");
    EXPECT_EQ(value->valueText(), "???");
    value->setInputChannel(&oil);
    // Measured while the text is "Oil". The twelve characters of the new name need more than twice
    // that width, so the box must have been measured again after the renaming.
    const int narrow = value->size().x;
    oil.unifiedChannel()->rename("Oil pressure");
    EXPECT_EQ(value->valueText(), "Oil pressure");
    EXPECT_GT(value->size().x, 2 * narrow);
    // An unknown word after the @ shows up in the gauge's text but is not listed as a problem.
    value->setFormatText("@other");
    EXPECT_EQ(value->valueText(), "!FORMAT");
    EXPECT_EQ(problemsOf(*value), "");
}

TEST_F(ValueGauges, KeepTheirDecimalsWithoutASpecialFormat) {
    value->setFormatText("#.#");
    EXPECT_EQ(textOf(*value, "specialFormat"), "None");
    // Choosing "None" where it already applies must not write the plain format "#", or the
    // decimals of "#.#" would be lost. They do go after a detour through another special format.
    EXPECT_TRUE(changesNothing(*setup, [&] { set(*value, {{"specialFormat", "None"}}); }));
    set(*value, {{"specialFormat", "Serial Number"}});
    set(*value, {{"specialFormat", "None"}});
    EXPECT_EQ(value->formatText(), "#");
}

TEST_F(ValueGauges, OfferWhatTheDisplayKnowsOfItself) {
    set(*value, {{"specialFormat", "Network Client Status"}});
    EXPECT_EQ(value->formatText(), "vnc");
    EXPECT_EQ(problemsOf(*value), "");

    // A second setup for another display. The same kind of choice must leave that one as it was.
    DrawnSetup old(DISPLAY_JW24);
    const auto plain = old.addGauge<ValueGauge>(GAUGE_VALUE);
    EXPECT_TRUE(changesNothing(*old.setup, [&] { set(*plain, {{"specialFormat", "Network Status"}}); }));
}

TEST_F(ValueGauges, ShowTheSetupsNameAndAreLeftAloneByWhateverElseAllScreensShare) {
    value->setFormatText("vz");
    setSetupName(*setup, "Spa");
    EXPECT_EQ(value->valueText(), "Spa");
    // The edits above may have caused redraws already, so counting starts again here. A new
    // monitor channel must then cause none, and a new setup name exactly one.
    page.redraws = 0;
    ASSERT_TRUE(addMonitorChannel(oil.item()));
    EXPECT_EQ(page.redraws, 0);
    setSetupName(*setup, "Imola");
    EXPECT_EQ(page.redraws, 1);
}

TEST_F(ValueGauges, WantAFormatOfTimesForATime) {
    {
        // The channel must carry a time before it is connected, because the gauge picks the format
        // "HMs" when it gets its input.
        const SetupUndoScope step(*setup, "Sensor");
        oil.item()->setReference(RID_SENSOR, addItem(TID_TIME_OF_DAY, "Time"));
    }
    value->setInputChannel(&oil);
    EXPECT_EQ(value->formatText(), "HMs");
    value->setFormatText("#");
    EXPECT_EQ(problemsOf(*value), "Value gauge input \"Oil\" requires a time format (e.g. \"sff\").");
    {
        const SetupUndoScope step(*setup, "Sensor");
        oil.item()->setReference(RID_SENSOR, addItem(TID_LAP_TIME_SSR, "Lap"));
    }
    EXPECT_TRUE(problemsOf(*value).ends_with(
        "\"sff\").  For lap timing channels, using an intermediate channel will convert the time to "
        "seconds."));
    value->setFormatText("sff");
    EXPECT_EQ(problemsOf(*value), "");
}

TEST_F(ValueGauges, BeginALapTimeWithItsMinutes) {
    SetupChannel& lap = addChannel("Lap");
    {
        const SetupUndoScope step(*setup, "Sensor");
        lap.item()->setReference(RID_SENSOR, addItem(TID_LAP_TIME_SSR, "Lap"));
    }
    // Input and matching format change in one step. The preview of 83.45 seconds is 60 + 23.45,
    // hence "1:23.45".
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set(*value, {{"input", "Lap"}}); }));
    set(*value, {{"inputPreviewValue", "83.45"}});
    EXPECT_EQ(value->valueText(), "1:23.45");
    set(*value, {{"input", "Oil"}});
    EXPECT_EQ(value->formatText(), "#");
    // A format that the gauge picked itself is replaced along with the input, as "#" was just now.
    // One that was set explicitly has to survive the change to a lap time.
    value->setFormatText("##.#");
    set(*value, {{"input", "Lap"}});
    EXPECT_EQ(value->formatText(), "##.#") << "somebody has chosen it";
}

TEST_F(ValueGauges, LoseTheirLimitToAColourInput) {
    set(*value, {{"colourMode", "Limit"}, {"alarmLimit", "90"}});
    // Connecting a colour input also removes the stored limit and switches the mode to Logic. Undo
    // has to restore all of it at once.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { value->setInput(RID_COLOUR_MODE_INPUT, &oil); }));
    EXPECT_FALSE(value->item()->hasValue(VID_LIMITER_START));
    EXPECT_EQ(value->colourMode(), ColourMode::Logic);
}

// The gauge stands close to the right edge, whose last column is 799. The longer name makes it
// wider, so it must also move left to stay on the screen.
TEST(ValueGaugesAtTheEdge, FollowALongerNameInTheStepThatGaveIt) {
    DrawnSetup drawn;
    SetupChannel& oil = drawn.addChannel("Oil");
    const auto gauge = drawn.addGauge(GAUGE_VALUE, {700, 20, 30, 30});
    gauge->setInputChannel(&oil);
    drawn.set(*gauge, {{"formatString", "@name"}, {"left", "760"}});
    const wxRect before = gauge->boundingRect();
    EXPECT_TRUE(isOneUndoStep(*drawn.setup, [&] {
        // Size and position must be adjusted before this scope closes. Otherwise they would form a
        // step of their own, and the single undo below would not bring back the old box.
        const SetupUndoScope step(*drawn.setup, "Rename");
        oil.item()->changeString(VID_NAME, "Oil pressure behind the filter");
    }));
    EXPECT_GT(gauge->size().x, before.width);
    EXPECT_LE(gauge->boundingRect().GetRight(), 799);
    drawn.history.undo();
    EXPECT_EQ(gauge->boundingRect(), before);
}
