/*
 * Checks the editing of a logic channel's conditions and times through LogicConditionList and
 * LogicChannelInfo, and the answer the channel computes from them. Most tests edit the channel Low
 * and compare undo steps, stored values or inputs. The pre-delay and retrigger times are kept in
 * the first condition, so removing or copying conditions has to carry them along. Edits that are
 * refused must leave the setup unchanged, whether they throw or are ignored. The last test
 * compares random chains of conditions with the same expression run by SQLite.
 */
#include "features/logic/logic_condition_list.h"

#include <cmath>
#include <random>

#include <gmock/gmock.h>

#include "features/logic/logic_setup.h"
#include "framework/services/sqlite.h"
#include "setup/channels/channel_values.h"
#include "support/ui_thread.h"

using testing::ElementsAre;

namespace {

class LogicConditions : public UiThread, protected LogicSetup {
  protected:
    /// Makes four conditions with the inputs Oil, Water, none, and Fuel.
    void makeFour() {
        // The channel starts with one condition, so three more make four. Position 2 is left
        // without an input.
        for (int more = 0; more < 3; ++more) conditions.addCondition();
        conditions.setInput(3, fuel);
        conditions.setInput(0, oil);
        conditions.setInput(1, water);
    }
};

TEST_F(LogicConditions, AreEditedInNamedSteps) {
    const auto bar = quor::units::UnitID::fromText("pressure:bar");
    // The entries run in this order on one setup. The NaN entry needs the tolerance set before it,
    // as it removes that value, and the latch reset channel can be cleared only after it was set.
    const std::pair<const char*, std::function<void()>> edits[] = {
        {"Set condition input channel", [&] { conditions.setInput(0, oil); }},
        {"Set logic condition comparison operator", [&] { conditions.setComparator(0, Comparator::Equal); }},
        {"Set logic condition limit value", [&] { conditions.setLimit(0, 2.5); }},
        {"Set alarm limit units", [&] { conditions.setLimitUnits(0, bar); }},
        {"Set logic condition tolerance value", [&] { conditions.setTolerance(0, 0.25); }},
        {"Set logic condition tolerance value", [&] { conditions.setTolerance(0, std::nan("")); }},
        {"Set logic condition logical operator", [&] { conditions.setLogic(0, LogicOperator::Nor); }},
        {"Set logic channel pre-delay time (Low)", [&] { logic.setPreDelayTime(2); }},
        {"Set logic channel retrigger time (Low)", [&] { logic.setRetriggerTime(3); }},
        {"Set logic channel 'Low' latch = true", [&] { logic.setLatch(true); }},
        {"Set logic channel latch timeout (Low)", [&] { logic.setLatchTimeout(4); }},
        {"Set logic channel 'Low' latch reset channel 'Fuel'", [&] { logic.setLatchResetChannel(fuel); }},
        {"Clear logic channel 'Low' latch reset channel", [&] { logic.setLatchResetChannel(nullptr); }},
    };
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { conditions.addCondition(); }));
    EXPECT_EQ(lastStep(), "Add alarm condition (Low)");
    for (const auto& [name, edit] : edits) {
        EXPECT_TRUE(isOneUndoStep(*setup, edit)) << name;
        EXPECT_EQ(lastStep(), name);
        // Repeating the same edit must not write anything.
        EXPECT_TRUE(changesNothing(*setup, edit)) << name;
    }
    // Times are entered in seconds and stored in milliseconds, so 2 becomes 2000. The two delays
    // are in the first condition, the latch timeout is in the channel itself.
    EXPECT_EQ(conditions.conditionAt(0)->getValueTP<uint16_t>(VID_TIME_DELAY_MS), 2000);
    EXPECT_EQ(conditions.conditionAt(0)->getValueTP<uint32_t>(VID_LONG), 3000u);
    EXPECT_EQ(low.item()->getValueTP<uint32_t>(VID_TIMEOUT_MS_32), 4000u);
    EXPECT_FALSE(conditions.conditionAt(0)->hasValue(VID_TOLERANCE));
    EXPECT_EQ(conditions.limitUnits(0), bar);
}

TEST_F(LogicConditions, TakeNeitherNothingNorTheirOwnChannel) {
    conditions.setInput(0, oil);
    // Ignored without an exception are an empty input, the channel itself, a limit that is not a
    // number, and position 1 in a list that has just position 0.
    EXPECT_TRUE(changesNothing(*setup, [&] {
        conditions.setInput(0, nullptr);
        conditions.setInput(0, low.item());
        conditions.setInput(1, water);
        conditions.setLimit(0, std::nan(""));
        conditions.removeCondition(1);
    }));
    // Oil is not a logic channel, so the constructor refuses it.
    EXPECT_THROW(LogicChannelInfo(oil->getChannel()), quor::InternalException);
}

TEST_F(LogicConditions, RefuseWhatWouldCloseACircle) {
    UnifiedChannel& high = add(ChannelKind::Logic, "High");
    // Low now depends on High. High may not use Low as an input or for its latch reset, because
    // each would then need the other's value first.
    conditions.setInput(0, high.item());
    const LogicChannelInfo other{&high};
    const LogicConditionList others{other};
    EXPECT_TRUE(changesNothing(*setup, [&] {
        EXPECT_THROW(others.setInput(0, low.item()), quor::Exception);
        EXPECT_THROW(other.setLatchResetChannel(low.item()), quor::Exception);
    }));
    others.setInput(0, oil);
    // Low no longer has High as an input, but depends on it again through the latch reset channel.
    // The check has to follow that path too.
    conditions.setInput(0, water);
    logic.setLatchResetChannel(high.item());
    EXPECT_TRUE(
        changesNothing(*setup, [&] { EXPECT_THROW(others.setInput(0, low.item()), quor::Exception); }));
}

TEST_F(LogicConditions, HaveTimesThatAreRoundedAndLimited) {
    const struct {
        // Times are rounded to whole milliseconds, so 1.2346 becomes 1.235. The pre-delay has 16
        // bits and ends at 65.535 seconds, the others have 32 bits and end at 4294967.295.
        // Negative values and NaN become 0.
        double entered, preDelay, others;
    } cases[] = {{1.001, 1.001, 1.001},        {1.2346, 1.235, 1.235}, {70, 65.535, 70}, {-1, 0, 0},
                 {1e300, 65.535, 4294967.295}, {std::nan(""), 0, 0}};
    for (const auto& each : cases) {
        logic.setPreDelayTime(each.entered);
        logic.setRetriggerTime(each.entered);
        logic.setLatchTimeout(each.entered);
        EXPECT_EQ(logic.preDelaySeconds(), each.preDelay);
        EXPECT_EQ(logic.retriggerSeconds(), each.others);
        EXPECT_EQ(logic.latchTimeoutSeconds(), each.others);
    }
}

TEST_F(LogicConditions, LeaveTheOthersTheirInputsAndTheChannelItsDelays) {
    makeFour();
    logic.setLatchResetChannel(water);
    logic.setPreDelayTime(1.5);
    // This condition becomes the first one below. Its stray 99 must then not turn into the
    // channel's retrigger time, while the pre-delay of 1.5 seconds has to move over to it.
    change([&] { conditions.conditionAt(1)->insertValueT<uint32_t>(VID_LONG, 99); }); // only the first counts

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { conditions.removeCondition(0); }));
    EXPECT_EQ(lastStep(), "Remove alarm condition (Low)");
    EXPECT_THAT(inputsOf(conditions), ElementsAre("Water", "", "Fuel"));
    EXPECT_EQ(logic.preDelaySeconds(), 1.5);
    EXPECT_FALSE(logic.hasRetriggerTime());
    EXPECT_EQ(logic.latchResetChannel(), water);

    history.undo();
    // The positions are unsorted and 3 is there twice. They all refer to the list before the
    // removal, so just position 1, Water, is left.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { conditions.removeConditions({0, 3, 2, 3}); }));
    EXPECT_EQ(lastStep(), "Remove alarm conditions (Low)");
    EXPECT_THAT(inputsOf(conditions), ElementsAre("Water"));
    // The operator that led to the next condition has to go when there is no next one.
    EXPECT_EQ(conditions.logic(0), LogicOperator::None);

    // The times go with the last condition. Without a condition to hold it, a new pre-delay is
    // ignored.
    conditions.removeCondition(0);
    EXPECT_EQ(logic.preDelaySeconds(), 0);
    EXPECT_TRUE(changesNothing(*setup, [&] { logic.setPreDelayTime(1); }));
}

TEST_F(LogicConditions, NeverTakeTheReferenceToTheSensor) {
    while (conditions.count() < 64) conditions.addCondition();
    // Fills the last valid position, so that its move can be followed after the removal below.
    conditions.setInput(63, oil);
    EXPECT_TRUE(
        changesNothing(*setup, [&] { EXPECT_THROW(conditions.addCondition(), NoFreeAlarmSlotsException); }));

    const Item sensor = low.sensorItem();
    // Makes a 65th condition behind the back of the list. It has no input of its own, so reading
    // gives nothing and setting throws, and the channel's reference to its sensor stays as it is.
    change([&] { sensor->appendItem(TID_GROUP); }); // as in some files
    EXPECT_FALSE(conditions.input(64));
    EXPECT_THROW(conditions.setInput(64, oil), NoFreeAlarmSlotsException);
    // Removing position 0 shifts Oil from 63 to 62. Removing position 64 must not take the
    // reference to the sensor with it.
    conditions.removeConditions({64, 0});
    EXPECT_EQ(low.sensorItem(), sensor);
    EXPECT_EQ(conditions.input(62), oil);
}

TEST_F(LogicConditions, ThatAreSharedAreCopiedWithTheFirstEdit) {
    UnifiedChannel& high = add(ChannelKind::Logic, "High");
    const LogicConditionList others(high.item());
    const std::function<void()> edits[] = {
        [&] { others.setLimit(0, 7); }, [&] { others.addCondition(); }, [&] { others.removeCondition(0); },
        [&] { others.setTolerance(0, 1); }, [&] { LogicChannelInfo(&high).setPreDelayTime(1); }};
    // Both channels now use the same sensor item, so an edit made through High would also change
    // Low if it were not copied first.
    share(low, high);
    for (const auto& edit : edits) {
        EXPECT_TRUE(isOneUndoStep(*setup, edit));
        EXPECT_NE(low.sensorItem(), high.sensorItem());
        EXPECT_EQ(conditions.count(), 1u);
        // The edits above set 7 or 1, so a single one that reached Low would make this sum differ
        // from 0.
        EXPECT_EQ(conditions.limit(0) + logic.preDelaySeconds() + conditions.tolerance(0).value_or(0), 0);
        // Undo must join the channels again, as the next edit needs a shared sensor to start from.
        history.undo();
        EXPECT_EQ(low.sensorItem(), high.sensorItem());
    }
}

// Builds each chain twice, as conditions and as an SQL expression over the same values, and
// compares the two answers.
TEST_F(LogicConditions, AreWorkedThroughFromTheTopAsADatabaseDoes) {
    const quor::SQLite::Db database(":memory:");
    std::vector<Item> inputs;
    for (const char* name : {"A", "B", "C"}) {
        inputs.push_back(add(ChannelKind::Numeric, name).item());
        inputs.back()->getChannel()->setSource(RID_INPUT, addItem(TID_SOURCE, name)->getChannel());
    }
    std::mt19937 random(42);
    const auto below = [&](uint32_t end) { return uint32_t(random() % end); };
    int onCount = 0;
    for (int chain = 0; chain < 10'000; ++chain) {
        const int values[] = {int(below(4)), int(below(4)), int(below(4))};
        std::string query;
        change([&] {
            // Keeps the chain between one and six conditions. A full one always shrinks, and a
            // single condition is never removed.
            if (conditions.count() < 6 && below(2))
                conditions.addCondition();
            else if (conditions.count() > 1)
                conditions.removeCondition(below(conditions.count()));
            // Sets every condition anew, because the query is written from scratch for each chain.
            for (uint32_t position = 0; position < conditions.count(); ++position) {
                const uint32_t input = below(3), limit = below(4);
                const auto comparator = Comparator(1 + below(6));
                conditions.setInput(position, inputs[input]);
                conditions.setComparator(position, comparator);
                conditions.setLimit(position, limit);
                const std::string test = "(" + std::to_string(values[input]) +
                                         comparisonOperatorSymbol(comparator).toUtf8() +
                                         std::to_string(limit) + ")";
                if (position == 0) {
                    query = test;
                    continue;
                }
                const auto joint = LogicOperator(1 + below(3));
                // The operator belongs to the earlier condition and joins it to this one.
                conditions.setLogic(position - 1, joint);
                // The parentheses make SQLite work from the first condition to the last, where AND
                // would otherwise bind tighter than OR. The chain a Or b And c becomes ((((a OR
                // b)) AND c)), and a Nor b becomes (NOT(a OR b)).
                query = std::string(joint == LogicOperator::Nor ? "(NOT(" : "((") + query +
                        (joint == LogicOperator::And ? " AND " : " OR ") + test + "))";
            }
        });
        // The channels get the numbers that were written into the query, so both sides work with
        // the same values.
        for (size_t input = 0; input < inputs.size(); ++input)
            setCurrentValue(*inputs[input]->getChannel(), values[input]);
        quor::SQLite::Statement statement(database, "SELECT " + query);
        auto answer = statement.run();
        ASSERT_TRUE(answer.next());
        ASSERT_EQ(getCurrentValue(*low.setupChannel()), quor::Variant(answer.integer(0) != 0)) << query;
        onCount += int(answer.integer(0));
    }
    // Between 3000 and 7000 of the 10,000 chains must be on, so the comparison has covered plenty
    // of both answers.
    EXPECT_NEAR(onCount, 5000, 2000);
}

} // namespace
