/*
 * Checks the condition of an LED rule: its logic terms, the states of its LEDs, the patterns that
 * spread a channel's value over them, and the texts that sum all this up. The models and helper
 * functions work on one condition item, so the tests write through one of them and read through
 * another or from the item itself. Terms are stored in one of two formats, and the model moves
 * between them as terms come and go. Several tests therefore check the stored form as well as the
 * text.
 */
#include <sstream>

#include "features/leds/led_condition_properties.h"
#include "features/leds/led_fixture.h"
#include "features/leds/led_range.h"
#include "features/leds/led_rule_conditions_model.h"
#include "features/leds/led_states_model.h"
#include "support/printed_by.h"
#include "support/ui_thread.h"

namespace {

using quor::ModelSelection;

class LedConditions : public UiThread, protected LedFixture {
  protected:
    LedConditions() : LedFixture(DISPLAY_WZN_700GT) {}

    const Item condition = newRule("Rule");
    // Built from the condition, which has to be declared before it.
    LEDRuleLogicModel logic{condition};

    // The operator joins a term to the one below, so an And or Or opens a further, empty row. The
    // default None makes this the last term.
    void addTerm(int row, const Item& channel, double limit, LogicOperator next = LogicOperator::None) {
        logic.setTermChannel(row, channel);
        logic.setTermLimit(row, limit);
        logic.setTermLogic(row, next);
    }
};

TEST_F(LedConditions, KeepTheOlderFormatWheneverTheTermsFit) {
    // In the older format, a comparator lies on the condition item itself. The last two checks
    // must therefore agree.
    const auto expect = [&](const char* summary, int rows, bool isLegacy) {
        EXPECT_EQ(logic.summaryText(), summary);
        EXPECT_EQ(logic.rowCount(), rows) << summary;
        EXPECT_EQ(hasLegacyTerms(*condition), isLegacy) << summary;
        EXPECT_EQ(condition->hasValue(VID_COMPARATOR), isLegacy) << summary;
    };
    expect("Always Active", 1, true);
    addTerm(0, rpm, 7000, LogicOperator::And);
    // The operator alone already opens the second row, so the text ends with "AND " and the table
    // has two rows.
    expect("RPM <> 7000 AND ", 2, true);
    addTerm(1, gear, 2);
    expect("RPM <> 7000 AND Cog <> 2", 2, true);
    EXPECT_EQ(condition->getReference(2), gear);
    // The older format has room for two terms. The operator behind the second one calls for a
    // third, so all terms change their format within the same undo step.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { logic.setTermLogic(1, LogicOperator::Or); }));
    EXPECT_EQ(lastStep(), "Set LED Rule Logic Operator");
    expect("RPM <> 7000 AND Cog <> 2 OR ", 3, false);
    EXPECT_TRUE(changesNothing(*setup, [&] {
        // Row 2 is the open row and has no limit to clear, while row 4 lies beyond it. Neither
        // call may write anything.
        logic.setTermLimit(2, std::nullopt);
        logic.setTermLimit(4, 1);
    }));
    logic.setTermChannel(2, oil);
    expect("RPM <> 7000 AND Cog <> 2 OR Oil <> 0", 3, false);
    // No limit has been set for this term: its cell stays empty, although the summary counts it as
    // 0.
    EXPECT_EQ(logic.getText({2, LEDRuleLogicModel::LimitColumn}), "");
    // Erases the middle term. The two left fit the older format again, and the first keeps its
    // AND.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { logic.eraseSelection(ModelSelection({1, 3})); }));
    expect("RPM <> 7000 AND Oil <> 0", 2, true);
    // The older format can't hold a tolerance, so even two terms need the other one.
    logic.setTermTolerance(0, 0.5);
    expect("RPM <> 7000 ±0.5 AND Oil <> 0", 2, false);
    // The tolerance has no meaning for this comparator and is neither told nor offered for
    // editing. It is still stored, however, which keeps the newer format and lets it reappear with
    // NotEqual.
    logic.setTermComparator(0, Comparator::Greater);
    expect("RPM > 7000 AND Oil <> 0", 2, false);
    EXPECT_FALSE(logic.createProperty(0, LEDRuleLogicModel::ToleranceColumn));
    logic.setTermComparator(0, Comparator::NotEqual);
    expect("RPM <> 7000 ±0.5 AND Oil <> 0", 2, false);
    logic.setTermTolerance(0, std::nullopt);
    expect("RPM <> 7000 AND Oil <> 0", 2, true);
}

TEST_F(LedConditions, TellTheUnitsThatALimitIsIn) {
    // The sensor measures in bar, but the limit is kept in kPa. The summary names that unit, and
    // the 1.5 is not converted.
    channelOfItem(oil)->unifiedChannel()->setSensorUnits(quor::units::UnitID::fromText("pressure:bar"));
    addTerm(0, oil, 1.5);
    EXPECT_EQ(logic.summaryText(), "Oil [kPa] <> 1.5");
}

TEST_F(LedConditions, TellNumbersAsTheirCellsTakeThem) {
    using enum LEDRuleLogicModel::Column;
    addTerm(0, setup->findChannelItem("Time"), 52200, LogicOperator::And);
    logic.setTermTolerance(0, 60);
    // The number must come out with all its digits, as rounding would change the limit when the
    // text is entered again.
    addTerm(1, rpm, 151.20931234);
    EXPECT_EQ(logic.getText({0, LimitColumn}), "52200 s");
    EXPECT_EQ(logic.getText({0, ToleranceColumn}), "60 s");
    EXPECT_EQ(logic.summaryText(), "Time <> 52200 ±60 AND RPM <> 151.20931234");
    setPattern(condition, LEDPatternMode::Interpolate, setup->findChannelItem("Time"), 3600, 5400);
    EXPECT_THAT(conditionSummary(condition).toUtf8(), testing::EndsWith("Interpolate Time [3600...5400]"));
}

TEST_F(LedConditions, MoveTheSecondTermUpWhenTheFirstIsDeleted) {
    addTerm(0, rpm, 7000, LogicOperator::And);
    addTerm(1, gear, 2);
    // The second term becomes the first, so its channel moves from reference 2 to reference 1.
    logic.eraseSelection(ModelSelection({0, 0}));
    EXPECT_EQ(logic.summaryText(), "Cog <> 2");
    EXPECT_EQ(condition->getReference(1), gear);
    logic.eraseSelection(ModelSelection({0, 0}));
    // Erasing the last term must leave neither values nor references behind.
    EXPECT_TRUE(condition->getValueList().empty());
    EXPECT_EQ(condition->itemCount(TID_REFERENCE), 0u);
}

TEST_F(LedConditions, LoseTheOperatorWithTheTermsBehindIt) {
    for (const int firstErased : {1, 2, 3}) {
        addTerm(0, rpm, 7000, LogicOperator::And);
        addTerm(1, gear, 2, LogicOperator::And);
        addTerm(2, oil, 0, LogicOperator::Or);
        // The Or of the third term opens row 3, so the selection reaches to the end of the table.
        // With firstErased = 1 only the RPM term is left, and its AND must go as well, or an empty
        // second row would remain and the count would be 2.
        EXPECT_TRUE(isOneUndoStep(
            *setup, [&] { logic.eraseSelection(ModelSelection({firstErased, 0}, {3, 0}, &logic)); }));
        EXPECT_EQ(logic.rowCount(), firstErased) << logic.summaryText();
    }
}

TEST_F(LedConditions, KeepRowsWithoutAChannelInTheOtherFormat) {
    logic.setTermChannel(1, gear);
    logic.setTermTolerance(1, 3);
    // The first row stays empty, and the term in row 1 doesn't move up to fill it.
    EXPECT_FALSE(logic.term(0).channel);
    EXPECT_EQ(logic.termSummary(1), "Cog <> 0 ±3");
}

TEST_F(LedConditions, ListTheirBreakpointsByTheNumbersOfTheLeds) {
    using enum LEDRangeMode;
    // Only LEDs 0 to 3 get breakpoints, sorted although they are lit out of order. Number 99 gets
    // none, nor does LED 7, whose colour is 0.
    for (const uint16_t led : {2, 0, 3, 1, 99}) light(condition, led, 1);
    light(condition, 7, 0);
    EXPECT_EQ(breakpointsText(*condition), "No breakpoints");
    // An end with Inset moves inwards by the range divided by the number of LEDs, one with
    // HalfInset by half of that, and the thresholds spread evenly between the ends. For 0 to 80
    // and four LEDs the share is 20, so half insets give ends of 10 and 70, and thresholds of 10,
    // 30, 50 and 70. Reversing swaps the LEDs but not the thresholds, and a falling range compares
    // with <=.
    const struct {
        LEDRange range;
        bool isReversed;
        const char* text;
    } cases[] = {
        {{0, 100}, false, "S1: v >= 25\nS2: v >= 50\nS3: v >= 75\nS4: v >= 100\n"},
        {{0, 100}, true, "S4: v >= 25\nS3: v >= 50\nS2: v >= 75\nS1: v >= 100\n"},
        {{100, 0}, false, "S1: v <= 75\nS2: v <= 50\nS3: v <= 25\nS4: v <= 0\n"},
        {{0, 100, Exclusive, Inset}, false, "S1: v > 0\nS2: v >= 25\nS3: v >= 50\nS4: v >= 75\n"},
        {{0, 90, Inclusive, Exclusive}, false, "S1: v >= 0\nS2: v > 30\nS3: v > 60\nS4: v > 90\n"},
        {{0, 80, HalfInset, HalfInset}, false, "S1: v >= 10\nS2: v >= 30\nS3: v >= 50\nS4: v >= 70\n"},
    };
    for (const auto& each : cases) {
        setPattern(condition, LEDPatternMode::Interpolate, rpm, each.range.from, each.range.to);
        put<LEDRangeMode>(condition, VID_RANGE_MODE_MIN, each.range.fromMode);
        put<LEDRangeMode>(condition, VID_RANGE_MODE_MAX, each.range.toMode);
        put<bool>(condition, VID_DIRECTION, each.isReversed);
        EXPECT_EQ(breakpointsText(*condition), each.text);
    }
    // Each end moves inwards by 100 / 2 = 50, so both meet at 50.
    EXPECT_EQ((LEDRange{100, 0, Inset, Inset}.thresholds(2)[0]),
              (LEDRange::Threshold{50, Comparator::LessEqual, Comparator::Greater}));
}

TEST_F(LedConditions, SpreadInclusiveRangesAsNumpyDoes) {
    // For each count, Python prints the rising range and then the falling one. The numbers carry
    // no labels, so the loops below must read them in the same order, from 2 to 24.
    std::istringstream expected(
        printedBy("/usr/bin/python3 -c 'import numpy\nfor n in range(2, 25): "
                  "print(*numpy.linspace(-12.5, 7000, n), *numpy.linspace(9, 0.1, n))'"));
    // Python writes a decimal point, which the stream must accept whatever the global locale is.
    expected.imbue(std::locale::classic());
    for (size_t count = 2; count < 25; ++count) {
        for (const auto& [from, to] : {std::pair(-12.5, 7000.0), {9, 0.1}}) {
            for (const auto& limit : LEDRange{from, to, LEDRangeMode::Inclusive}.thresholds(count)) {
                double value = 0;
                // Stops the test if the output is too short, for instance because numpy couldn't
                // be loaded.
                ASSERT_TRUE(expected >> value);
                EXPECT_NEAR(limit.value, value, 1e-11);
            }
        }
    }
}

TEST_F(LedConditions, AreSummedUpWithTheirPattern) {
    // A pattern without a channel has no effect and is left out of the summary.
    setPattern(condition, LEDPatternMode::Interpolate, nullptr, 1000, 7000);
    EXPECT_EQ(conditionSummary(condition), "Always Active");
    setPattern(condition, LEDPatternMode::Interpolate, rpm, 1000, 7000);
    put<bool>(condition, VID_DIRECTION, true);
    EXPECT_EQ(conditionSummary(condition), "Interpolate RPM [1000...7000] RTL");
    // The direction is still set from before and a range is stored, too, but neither is told for a
    // bit pattern. Logic terms come before the pattern.
    setPattern(condition, LEDPatternMode::BitPattern, gear);
    addTerm(0, oil, 1);
    EXPECT_EQ(conditionSummary(condition), "Oil <> 1, Bit Pattern: Cog");
}

TEST_F(LedConditions, KeepStatesByTheNumberOfTheLed) {
    // Rows follow the layout and not the numbers: row 0 is the LED with number 15, row 3 the one
    // with number 0.
    LEDStatesModel states(condition);
    EXPECT_EQ(states.getRowText(0), "L1");
    EXPECT_EQ(states.getText({0, LEDStatesModel::FlashRateColumn}), "Off");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { states.createProperty(0, 0)->setVariant(5); }));
    EXPECT_EQ(findLedState(*condition, 15)->getInteger(VID_FILL_COLOUR), 6u) << "the LED's only colour";
    EXPECT_EQ(states.getText({0, 0}), "ON");
    states.createProperty(3, LEDStatesModel::FlashColourColumn)->setStringValue("Blue");
    states.createProperty(3, LEDStatesModel::ChannelColumn)->setStringValue("Oil");
    EXPECT_EQ(findLedState(*condition, 0)->getInteger(VID_FLASH_COLOUR), 3u);
    EXPECT_EQ(findLedState(*condition, 0)->getReference(1), oil);

    EXPECT_TRUE(changesNothing(*setup, [&] { states.normaliseSingleColours(); }));
    // Written past the model, with a colour other than the only one of this LED. Normalising puts
    // that colour in its place, but keeps the flash colour at 0, which means none.
    const Item red = light(condition, 17, 8, 0);
    states.normaliseSingleColours();
    EXPECT_EQ(red->getInteger(VID_FILL_COLOUR), 1u);
    EXPECT_EQ(red->getInteger(VID_FLASH_COLOUR), 0u);
}

TEST_F(LedConditions, HavePropertiesThatExpireWithThemOrTheirTable) {
    auto states = std::make_unique<LEDStatesModel>(condition);
    const auto colour = states->createProperty(0, 0);
    const auto limit = logic.createProperty(0, LEDRuleLogicModel::LimitColumn);
    // The property outlives its table but must not be usable any longer.
    states.reset();
    EXPECT_TRUE(colour->isExpired());
    // Takes back the new rule and with it the condition. The logic model is still there and must
    // cope with the loss by having no rows.
    history.undo();
    EXPECT_TRUE(limit->isExpired());
    EXPECT_EQ(logic.rowCount(), 0);
}

TEST_F(LedConditions, PassOnTheirStatesWithoutTheirLogic) {
    addTerm(0, rpm, 1);
    light(condition, 4, 2);
    const Item other = newRule("Other");
    light(other, 5, 1);
    SetupUndoTarget target(*setup);
    Properties from(&target), to(&target);
    defineConditionProperties(from, condition);
    defineConditionProperties(to, other);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        // The states travel as a single value that replaces those of the other rule: LED 4 takes
        // the place of LED 5, while the RPM term stays behind.
        to.tree().findProperty("leds")->setVariant(from.tree().findProperty("leds")->getVariant());
    }));
    EXPECT_EQ(patternLeds(*other, 64), std::vector<uint16_t>{4});
    EXPECT_EQ(conditionSummary(other), "Always Active");
}

TEST_F(LedConditions, AreDrawnAsSquaresThatFitTheCell) {
    const LEDStatesPainter painter(genericLedLayout(8));
    // Squares are 4 pixels apart, so eight of width 8 need 8 * 12 = 96 of the 100 pixels. The
    // second starts at 10 + 12 = 22, and (20 - 8) / 2 = 6 centres it vertically.
    EXPECT_EQ(painter.squareAt({10, 0, 100, 20}, 1), wxRect(22, 6, 8, 8));
    EXPECT_EQ(painter.squareAt({10, 0, 200, 20}, 1), wxRect(30, 2, 16, 16));
    // Eight squares of this width don't fit into 40 pixels, yet they don't shrink below 8.
    EXPECT_EQ(painter.squareAt({0, 0, 40, 20}, 0).width, 8);
    EXPECT_EQ(painter.squareAt({0, 0, 10, 20}, 0).width, 16);
}

} // namespace
