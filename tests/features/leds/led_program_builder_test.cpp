/*
 * Builds LED programs from rules and checks them in two ways: by running them through the
 * interpreter and by looking at the stored records, references and hidden channels. The random
 * test describes each condition twice, once in the setup and once as a plain wish, and demands
 * that both light the same LEDs for many channel values. Other tests cover lost channels, record
 * order, several gauges, the group marks of pages, and saving. Rules have to be complete before
 * the build, since the program reflects the setup at that moment.
 */
#include "features/leds/led_program_builder.h"

#include <random>

#include "features/leds/led_fixture.h"
#include "features/leds/led_interpreter.h"
#include "features/leds/led_range.h"
#include "features/leds/led_rule_conditions_model.h"
#include "setup/model/item_references.h"
#include "support/edit_checks.h"
#include "support/temporary_folder.h"
#include "support/ui_thread.h"

namespace {

using Item = LedFixture::Item;
using Values = std::map<quor::String, double>;
// The lookup throws for a name that isn't in the map, so a hidden bitmask channel must have been
// resolved to its source before it is asked for.
Lights interpret(SetupItem& gauge, const Values& values) {
    return interpretLeds(gauge,
                         [&](const SetupItem& channel) { return values.at(channel.getString(VID_NAME)); });
}

/// A condition as a user would describe it.
struct Wish {
    // The operator of a term joins it to the next one, and the terms are evaluated from left to
    // right without precedence.
    LogicTerms terms;
    std::map<int, int> colours;
    LEDPatternMode mode;
    LEDRange range;
    bool isReversed;

    void light(const Values& values, std::set<std::pair<int, int>>& lit) const {
        bool holds = true;
        LogicOperator pending = LogicOperator::None;
        for (const LogicTerm& term : terms) {
            // The exchange hands over the operator of the previous term and stores this one for
            // the next. A AND, B OR, C thus becomes (A AND B) OR C, and an operator on the last
            // term has no effect. Without terms the condition holds.
            holds = joined(holds, std::exchange(pending, term.logic),
                           compares(values.at(term.channel->getString(VID_NAME)), term.comparator,
                                    *term.limit, term.tolerance.value_or(0)));
        }
        size_t position = 0;
        const double value = values.at("RPM");
        const auto limits = range.thresholds(colours.size());
        for (const auto& colour : colours) {
            // LEDs come in the order of their numbers because the map is sorted. With three
            // colours the places are 0, 1, 2, or 2, 1, 0 when reversed; just one branch runs, so
            // the position moves on once per LED.
            const size_t place = isReversed ? colours.size() - ++position : position++;
            // The mode is the index: no pattern lights all LEDs, a range compares the value with
            // the threshold of the place, and a bit pattern tests the bit of that place. An RPM of
            // 7.5 is cut to 7 and sets bits 0 to 2.
            const bool isChosen[] = {true, compares(value, limits[place].reached, limits[place].value),
                                     bool(int(value) >> place & 1)};
            if (holds && isChosen[int(mode)]) lit.insert(colour);
        }
    }
};

class LedPrograms : public UiThread, protected LedFixture {
  protected:
    LedPrograms() : LedFixture(DISPLAY_JW6, {plugInLedProgram}) {}

    uint8_t build() {
        const SetupUndoScope scope(*setup, SetupUndoScope::Mode::Amend);
        return LEDProgramBuilder(*setup).build();
    }

    /// Returns the values of each record, without its index.
    static std::vector<std::string> records(const Item& gauge) {
        // The order of this table fixes the order in the text, whatever order the record stores
        // its values in. Fields that a record lacks are left out, so an unexpected field makes the
        // comparison fail as well.
        const std::pair<uint16_t, const char*> names[] = {
            {VID_LED_GROUP, "group"},    {VID_PRIORITY, "priority"},  {VID_BITMASK_64, "mask"},
            {VID_FILL_COLOUR, "colour"}, {VID_FLASH_COLOUR, "flash"}, {VID_MILLISECS, "rate"},
            {VID_REF_INDEX, "channel"},  {VID_COMPARATOR, "is"},      {VID_LOGIC, "logic"}};
        std::vector<std::string> all;
        for (const Item& record : gauge->getGroup(TID_GROUP)->items()) {
            std::string& text = all.emplace_back(record->getUtf8String(VID_NAME));
            for (const auto& [vid, name] : names)
                if (record->hasValue(vid))
                    text += (text.empty() ? "" : " ") + (name + std::to_string(record->getInteger(vid)));
        }
        return all;
    }

    // Gives 0 to count - 1; the count must be above 0, as it is a divisor.
    int below(int count) { return int(random() % unsigned(count)); }

    // Writes a random condition into the setup and returns the same condition as a wish. Both have
    // to be changed together, or the random test compares different things.
    Wish makeWish(const Item& condition) {
        Wish wish{{},
                  {},
                  LEDPatternMode(below(3)),
                  {below(16) * 1.0, 0.5 + below(16), LEDRangeMode(below(4)), LEDRangeMode(below(4))},
                  below(2) == 1};
        LEDRuleLogicModel logic(condition);
        for (int row = 0, count = below(4); row < count; ++row) {
            logic.setTermChannel(row, below(2) ? gear : oil);
            logic.setTermComparator(row, Comparator(1 + below(6)));
            logic.setTermLimit(row, below(4));
            if (below(4) == 0) logic.setTermTolerance(row, 1);
            // One time in three the last term gets an operator too, which joins nothing. The
            // builder has to drop it, because the interpreter throws when an operator is followed
            // by something other than a condition.
            if (row + 1 < count || below(3) == 0) logic.setTermLogic(row, LogicOperator(1 + below(4)));
            // The term is read back from the model, so the wish holds what was really stored.
            wish.terms.push_back(logic.term(row));
        }
        for (int tries = below(7); tries > 0; --tries)
            if (const auto [led, isNew] = wish.colours.emplace(below(10), 1 + below(3)); isNew)
                light(condition, uint16_t(led->first), uint16_t(led->second));
        setPattern(condition, wish.mode, rpm, wish.range.from, wish.range.to);
        put<LEDRangeMode>(condition, VID_RANGE_MODE_MIN, wish.range.fromMode);
        put<LEDRangeMode>(condition, VID_RANGE_MODE_MAX, wish.range.toMode);
        put<bool>(condition, VID_DIRECTION, wish.isReversed);
        return wish;
    }

    // The fixed seed repeats the same draws in each run, so a failing round can be examined again.
    std::mt19937 random{41};
};

TEST_F(LedPrograms, LightWhatRandomRulesSay) {
    // Each round replaces the program of the one before.
    for (int round = 0; round < 12; ++round) {
        // Sorts by falling priority, and rules of equal priority keep the order in which they were
        // inserted. The program must list its rules in just this order, because the comparison
        // includes it.
        std::multimap<int, std::pair<std::string, std::vector<Wish>>, std::greater<>> wishes;
        SetupUndoScope scope(*setup, "Rules");
        group()->deleteItems(TID_LED_RULE);
        for (int count = 5 + below(20); count > 0; --count) {
            const std::string name = "R" + std::to_string(count);
            const Item first = newRule(name);
            const auto entry = wishes.insert({below(3), {name, {makeWish(first)}}});
            put<uint16_t>(first->getParent(), VID_PRIORITY, uint16_t(entry->first));
            if (below(2)) entry->second.second.push_back(makeWish(addDefaultCondition(*first->getParent())));
        }
        scope.end();
        build();
        for (int sample = 0; sample < 40; ++sample) {
            // RPM runs from 0 to 17.5 in steps of a half. It can therefore meet the ends of a
            // range exactly, where the range modes matter, and can also lie outside, as ranges
            // start at 0 to 15 and end at 0.5 to 15.5.
            const Values values = {{"RPM", below(36) / 2.0}, {"Cog", below(5)}, {"Oil", below(5)}};
            Lights expected;
            for (const auto& [priority, wished] : wishes) {
                expected.push_back({wished.first, {}});
                // The conditions of a rule add to one set, so an LED may appear there with two
                // colours.
                for (const Wish& wish : wished.second) wish.light(values, expected.back().second);
            }
            ASSERT_EQ(interpret(*leds().ruleLedGauge(), values), expected) << "round " << round;
        }
        // A second build of unchanged rules must not touch the setup.
        ASSERT_TRUE(changesNothing(*setup, [&] { build(); }));
    }
    EXPECT_TRUE(reopensUnmodified(*setup));
}

TEST_F(LedPrograms, KeepLedsDarkThatHaveLostTheirChannel) {
    const auto terms = [&](const char* name, std::initializer_list<Item> channelsOfTerms,
                           LogicOperator joint) {
        const Item condition = newRule(name);
        light(condition, 0, 1);
        LEDRuleLogicModel logic(condition);
        int row = 0;
        for (const Item& channel : channelsOfTerms) {
            logic.setTermChannel(row, channel);
            logic.setTermComparator(row, Comparator::Greater);
            logic.setTermLimit(row, 110);
            if (size_t(row) + 1 < channelsOfTerms.size()) logic.setTermLogic(row, joint);
            ++row;
        }
        return condition;
    };
    terms("Hot", {oil}, LogicOperator::None);
    terms("Both", {oil, rpm}, LogicOperator::And);
    terms("Any", {gear, oil, rpm}, LogicOperator::Or);
    terms("Other", {rpm}, LogicOperator::None);
    // Without a pattern mode the channel given here has no influence, so "Plain" stays lit when
    // that channel is lost.
    setPattern(newRule("Plain"), LEDPatternMode::None, oil);
    setPattern(terms("Shift", {}, LogicOperator::None), LEDPatternMode::Interpolate, oil, 0, 100);
    light(conditionOf("Plain"), 1, 2);
    const auto lit = [&](double value) {
        build();
        std::string names;
        for (const auto& [name, colours] :
             interpret(*leds().ruleLedGauge(), {{"RPM", value}, {"Cog", value}, {"Oil", value}}))
            if (!colours.empty()) names += name + " ";
        return names;
    };
    EXPECT_EQ(lit(200), "Hot Both Any Other Plain Shift ");
    channels.findByName("Oil")->remove();
    // A term with a lost channel counts as false: it makes "Both" false through its AND, while
    // "Any" still holds through its other terms. "Hot" and "Shift" have nothing else to go by and
    // stay dark.
    EXPECT_EQ(lit(200), "Any Other Plain ");
    EXPECT_EQ(lit(0), "Plain ");
    EXPECT_EQ(conditionSummary(conditionOf("Both")), "Missing channel 'Oil' > 110 AND RPM > 110");
    EXPECT_EQ(conditionSummary(conditionOf("Shift")), "Interpolate Missing channel 'Oil' [0...100]");
    EXPECT_TRUE(lostChannelsOf(*rule("Other")).empty());

    // Editing another term, with or without a tolerance, keeps the missing channel.
    LEDRuleLogicModel both(conditionOf("Both"));
    for (const std::optional<double> tolerance : {std::optional(1.0), std::optional<double>()}) {
        both.setTermTolerance(1, tolerance);
        EXPECT_EQ(both.term(0).lostChannel->name, "Oil");
        EXPECT_EQ(lit(200), "Any Other Plain ");
    }
    // A new channel with the old name is enough to bring the lost terms and the pattern back to
    // work.
    addChannel(*setup, ChannelKind::Scalar, "Oil");
    EXPECT_EQ(lit(200), "Hot Both Any Other Plain Shift ");
}

TEST_F(LedPrograms, HaveTheirRecordsInTheOrderOfPriorities) {
    addLedGroup(*setup, "Pit");
    const Item plain = newRule("Plain");
    // LEDs 2, 5, 7 and 8 give the rule the mask 4 + 32 + 128 + 256 = 420. LEDs 2 and 5 share
    // colour 1 and therefore one state with mask 36. A flash at rate 0 is dropped, which leaves
    // LED 7 with its plain colour and LED 8 without a state, though it stays in the mask of the
    // rule.
    light(plain, 2, 1), light(plain, 7, 3, 2, 0), light(plain, 5, 1), light(plain, 8, 0, 2, 0);
    const Item flashing = newRule("Flashing", 1);
    put<uint16_t>(flashing->getParent(), VID_PRIORITY, 9);
    LEDRuleLogicModel(flashing).setTermChannel(0, oil);
    LEDRuleLogicModel(flashing).setTermLogic(0, LogicOperator::Or);
    {
        const SetupUndoScope scope(*setup, "More");
        light(flashing, 0, 0, 9, 100)->setReference(1, gear);
        light(flashing, 1, 2)->setReference(1, rpm);
        newRule("Empty")->remove();
        put<bool>(newRule("Off")->getParent(), VID_ENABLED, false);
    }
    EXPECT_EQ(build(), 0);
    const Item gauge = leds().ruleLedGauge();
    // "Flashing" comes first for its priority, although it was made later. Its trailing OR is
    // gone, and the empty text is the condition of "Plain", which has no term and is always true.
    // The removed and the disabled rule leave no records.
    EXPECT_THAT(records(gauge), testing::ElementsAre("Flashing group1 priority9 mask3", "channel1 is4",
                                                     "mask1 colour0 flash9 rate100 channel2", "mask2 colour2",
                                                     "Plain group0 priority0 mask420", "", "mask36 colour1",
                                                     "mask128 colour3"));
    EXPECT_EQ(gauge->getInteger(VID_RULE_COUNT), 2u);
    EXPECT_EQ(gauge->getInteger(VID_CONDITION_COUNT), 2u);
    EXPECT_EQ(gauge->getInteger(VID_STATE_COUNT), 4u);
    EXPECT_EQ(gauge->getReference(3), rpm);
    EXPECT_TRUE(findMonitorGauge(*oil));

    LEDRuleLogicModel(flashing).setTermTolerance(0, 1);
    EXPECT_EQ(build(), 1);
    setPattern(plain, LEDPatternMode::Interpolate, rpm);
    EXPECT_EQ(build(), 3);
}

TEST_F(LedPrograms, OfOnScreenLedsLeaveTheGaugesOtherReferences) {
    leds().changeType(GAUGE_LED);
    const Item rules = addOnScreenLeds(24);
    const Item gauge = rules->getParent();
    {
        const SetupUndoScope scope(*setup, "Rules");
        gauge->setReference(RID_COLOUR_SOURCE, oil);
        for (const char* const name : {"A", "B", "C"}) {
            const Item condition = addLedRule(*rules, name)->itemAt(TID_CONDITION, 0);
            setPattern(condition, LEDPatternMode::BitPattern, gear);
            // The gauge has 24 LEDs, so the last six of these 30 get no channel. Three rules with
            // 24 bits each need 72 hidden channels.
            for (uint16_t led = 0; led < 30; ++led) light(condition, led, 1);
        }
    }
    EXPECT_EQ(build(), 2);
    // Channels 0 to 63 take references 1 to 64, and the rest go on from 1000, so channel 71 has
    // reference 1000 + 71 - 64 = 1007. With the colour source, which the build must not overwrite,
    // that makes 73.
    EXPECT_EQ(getReferenceName(*gauge, 64), "__led_bitmask_63");
    EXPECT_EQ(getReferenceName(*gauge, 1007), "__led_bitmask_71");
    EXPECT_EQ(gauge->itemCount(TID_REFERENCE), 73u);
    EXPECT_EQ(leds().ruleLedGauge()->itemCount(TID_GROUP), 0u);

    {
        const SetupUndoScope scope(*setup, "No rules");
        rules->deleteItems(TID_LED_RULE);
    }
    build();
    EXPECT_EQ(gauge->itemCount(TID_REFERENCE), 1u);
    EXPECT_EQ(gauge->getReference(RID_COLOUR_SOURCE), oil);
    // A hidden channel consists of several items, and all of these have to go with it.
    for (const uint16_t tid : {TID_OUTPUT, TID_BITMASK, TID_GAUGE})
        EXPECT_FALSE(info->findUtf8(tid, VID_NAME, "__led_bitmask_0")) << tid;
}

TEST_F(LedPrograms, LeaveNoHiddenChannelsBehindTheLastGauge) {
    const Item rules = addOnScreenLeds(4);
    for (const Item& condition : {newRule("Own"), addLedRule(*rules, "Drawn")->itemAt(TID_CONDITION, 0)}) {
        setPattern(condition, LEDPatternMode::BitPattern, gear);
        light(condition, 0, 1);
    }
    build();
    ASSERT_TRUE(findMonitorGauge(*setup->findChannelItem("__led_bitmask_1")));
    {
        const SetupUndoScope scope(*setup, "No rules at work");
        // One gauge is switched off and the other removed, so no program is at work any more. The
        // first one keeps its references, while the hidden channel looked for below must
        // disappear.
        leds().changeType(GAUGE_LED);
        rules->getParent()->remove();
    }
    EXPECT_EQ(build(), 0);
    for (const uint16_t tid : {TID_OUTPUT, TID_BITMASK, TID_GAUGE})
        EXPECT_FALSE(info->findUtf8(tid, VID_NAME, "__led_bitmask_1")) << tid;
    EXPECT_TRUE(leds().ruleLedGauge()->getReference(1)) << "the program that is switched off stays whole";
}

TEST_F(LedPrograms, MarkTheGroupsOnTheirPages) {
    const Item first = page(1), second = page(2);
    for (int number = 1; number <= 65; ++number) addLedGroup(*setup, quor::toString(number));
    setScreensOfGroup(*group(1), {PAGE_ALL_SCREENS});
    setScreensOfGroup(*group(2), {2, 77});
    setScreensOfGroup(*group(65), {1});
    build();
    // Bit n of the first mask stands for group n, and the second mask goes on with group 64. Group
    // 1 on all screens gives 2, group 65 gives bit 1 of the second mask, and page 2 has groups 1
    // and 2, hence 2 + 4 = 6.
    EXPECT_EQ(first->getInteger(VID_LED_GROUP_MASK_0), 2u);
    EXPECT_EQ(first->getInteger(VID_LED_GROUP_MASK_1), 2u);
    EXPECT_EQ(second->getInteger(VID_LED_GROUP_MASK_0), 6u);
    EXPECT_FALSE(page(0)->hasValue(VID_LED_GROUP_MASK_0));
    setScreensOfGroup(*group(65), {});
    build();
    // A mask without groups is removed rather than stored as 0.
    EXPECT_FALSE(first->hasValue(VID_LED_GROUP_MASK_1));
}

TEST_F(LedPrograms, AreBuiltBySavingWhichKeepsWhatCanBeRedone) {
    const TemporaryFolder folder;
    const Item condition = newRule("Bits");
    setPattern(condition, LEDPatternMode::BitPattern, gear);
    light(condition, 4, 1);
    setup->saveAs((folder.path / "saved.jw6.qvn").string());
    EXPECT_TRUE(::Setup::openShared(setup->getFilePath())->findChannelItem("__led_bitmask_0"));
    newRule("Later");
    // Leaves a step that can be redone. Saving builds the program again, and an ordinary edit at
    // that point would discard the step.
    history.undo();
    const auto copy = [&] { setup->saveCopy((folder.path / "copy.jw6.qvn").string()); };
    EXPECT_TRUE(changesNothing(*setup, copy));
    setup->save();
    EXPECT_TRUE(history.canRedo());
    EXPECT_FALSE(setup->isModified());

    setPattern(newRule("Copied"), LEDPatternMode::BitPattern, gear);
    // The new rule needs another hidden channel, which has to appear in the copy without being
    // added to the open setup. The equal counts at the end show that the copy had been built in
    // full.
    EXPECT_TRUE(changesNothing(*setup, copy));
    setup->save();
    const std::shared_ptr<::Setup> copied = ::Setup::openShared((folder.path / "copy.jw6.qvn").string());
    EXPECT_EQ(copied->getInfoItem()->itemCount(TID_OUTPUT), info->itemCount(TID_OUTPUT));
}

} // namespace
