/*
 * Checks how the triggers that start or stop a channel are chosen, written and told as text. The
 * tests set them through choose() or through a TriggerChoice, which gathers triggers per screen
 * and writes them only in apply(). They then read the result back from the summaries, the keypad
 * events and the number of keys in use. An alarm or other channel that serves as a trigger takes
 * up a key, which its uses share, so key counts show whether keys are reused and freed. Screen 0
 * stands for all screens.
 */
#include "features/events/event_setup.h"
#include "setup/sensors/sensor_value_names.h"

namespace {

class Triggers : public testing::Test, protected EventSetup {
  protected:
    quor::String details() const { return TriggerSummary(item("Stint"), Effect::Start).detailsText(); }
    quor::String lastStep() const { return history.getText(history.currentIndex()); }

    // The condition and its input are stored apart: the values go into a group below the alarm's
    // RID_SENSOR reference, the input into a numbered reference of the alarm itself. The number is
    // the group's index plus one, so the condition with index 0 belongs to reference 1. A null
    // input leaves a condition without a channel, which the summary tells as "?".
    void addCondition(const char* alarm, const Item& input, Comparator comparator, double limit,
                      LogicOperator logic) {
        edit([&] {
            const Item condition = item(alarm)->getReference(RID_SENSOR)->appendItem(TID_GROUP);
            condition->insertValueT<Comparator>(VID_COMPARATOR, comparator);
            condition->insertValueT<double>(VID_DOUBLE, limit);
            condition->insertValueT<LogicOperator>(VID_LOGIC, logic);
            item(alarm)->setReference(uint16_t(condition->indexInGroup() + 1), input);
        });
    }
};

TEST_F(Triggers, OfButtonsAreToldByKeyAndScreen) {
    EXPECT_EQ(summary(Effect::Start), "");
    choose(3, Effect::Start, {upHold});
    // Choosing again replaces the set for that screen. The Hold kept from the first call is told
    // before the Click that the second one adds.
    choose(3, Effect::Start, {upHold, upClick, selectLongClick});
    EXPECT_EQ(summary(Effect::Start), "Screen 3: Select Button [Long Click], Up Button [Hold, Click]");
    EXPECT_EQ(summary(Effect::Stop), "");

    choose(3, Effect::Start, {upClick});
    choose(1, Effect::Start, {upClick});
    // Screens 1 and 3 agree, so one text serves both. As soon as screen 2 differs, only the
    // details can tell the triggers, sorted by screen although screen 3 was chosen first.
    EXPECT_EQ(summary(Effect::Start), "Multiple Screens: Up Button [Click]");
    choose(2, Effect::Start, {upHold});
    EXPECT_EQ(summary(Effect::Start), "Multiple Screens: { Mixed Configurations }");
    EXPECT_EQ(details(),
              "Screen 1:\nUp Button [Click]\n\nScreen 2:\nUp Button [Hold]\n\nScreen 3:\nUp Button [Click]");

    // Written directly, because this key and kind have no names. The summary falls back to their
    // numbers.
    edit([&] { events.findOrCreateKeypadEvent(0, Effect::Stop, 255, EventKind(9), item("Stint")); });
    EXPECT_EQ(summary(Effect::Stop), "All Screens: Button255 [9]");
}

TEST_F(Triggers, OfChannelsAreToldWithTheirConditions) {
    const Item oil = add(ChannelKind::Scalar, "Oil").item();
    addCondition("Hot", oil, Comparator::Greater, 120.5, LogicOperator::And);
    // The operator belongs to the condition before it: the AND stored with the first one leads
    // over to this one, whose None ends the text.
    addCondition("Hot", nullptr, Comparator::Less, 2, LogicOperator::None);
    choose(0, Effect::Start, {upClick}, {"Hot"});
    EXPECT_EQ(summary(Effect::Start),
              "All Screens: Up Button [Click] Hot: Oil Greater than 120.5 AND ? Less than 2");

    addAlarm("Late");
    addCondition("Late", setup->findChannelItem("Time"), Comparator::Less, 52200, LogicOperator::None);
    choose(0, Effect::Stop, {}, {"Late"});
    EXPECT_EQ(summary(Effect::Stop), "All Screens: Late: Time Less than 52200");

    UnifiedChannel& driver = add(ChannelKind::Text, "Driver");
    // Driver is a text channel fed by Oil, and the condition refers to its raw member. The summary
    // must still name the channel that the user knows, Driver.
    driver.setSource(RID_INPUT, unifiedChannelOfItem(oil));
    const SetupChannel* const number = driver.member(UnifiedChannel::Member::Raw);
    ASSERT_TRUE(number);
    addAlarm("Anna");
    addCondition("Anna", number->item(), Comparator::Equal, 1, LogicOperator::None);
    choose(0, Effect::Stop, {}, {"Anna"});
    EXPECT_EQ(summary(Effect::Stop), "All Screens: Anna: Driver Equal to 1");

    // A third condition is too much for the summary, which then gives only the alarm's name. The
    // details further down still list all three.
    addCondition("Hot", oil, Comparator::Equal, 1, LogicOperator::None);
    EXPECT_EQ(summary(Effect::Start), "All Screens: Up Button [Click] Hot: { multiple conditions }");

    addCondition("Dry", oil, Comparator::Less, 1, LogicOperator::None);
    // With this value set, the alarm's own name is left out: the details go straight to "Oil Less
    // than 1", whereas those of Hot start with "Hot:".
    edit([&] { item("Dry")->insertValueT<uint8_t>(VID_AUTO, 1); });
    add(ChannelKind::OnChange, "Gear Change");
    choose(0, Effect::Start, {}, {"Hot", "Dry", "Gear Change"});
    EXPECT_EQ(summary(Effect::Start), "All Screens: { Multiple Alarms }");
    EXPECT_EQ(details(),
              "All Screens:\nHot:\nOil Greater than 120.5 AND\n? Less than 2\nOil Equal to 1\n"
              "Oil Less than 1\nGear Change");
}

TEST_F(Triggers, AreWrittenForAllScreensInOneStep) {
    choose(4, Effect::Start, {upHold});
    TriggerChoice choice(channel("Stint"), Effect::Start);
    // Hot is given twice but counts once, so screen 1 gets two events, the Up click and Hot.
    // Screen 2 uses Hot through the same key, which leaves two keys in use, one for Hot and one
    // for Dry.
    choice.setTriggersOn(page(1), {{upClick}, {&channel("Hot"), &channel("Hot")}});
    choice.setTriggersOn(page(2), {{}, {&channel("Hot"), &channel("Dry")}});
    choice.setTriggersOn(page(99), {{upClick}, {}});
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { choice.apply(); }));
    EXPECT_EQ(lastStep(), "Set Trigger");
    EXPECT_EQ(events.keypadEvents(1).size(), 2u);
    // The choice never dealt with screen 4, so the event written there beforehand stays.
    EXPECT_EQ(events.keypadEvents(4).size(), 1u);
    EXPECT_EQ(keysInUse(), 2);
    EXPECT_TRUE(findMonitorGauge(*item("Dry")));

    TriggerChoice again(channel("Stint"), Effect::Start);
    // Reading the triggers of a screen must not count as choosing them, or apply() would add an
    // undo step without a change.
    for (const uint16_t screen : events.screens()) again.triggersOn(page(screen));
    EXPECT_TRUE(changesNothing(*setup, [&] { again.apply(); }));
}

TEST_F(Triggers, ChangeOnlyWhatDiffers) {
    choose(1, Effect::Start, {upClick});
    const Item first = events.keypadEvents(1).at(0);
    Item unknown;
    edit([&] { unknown = events.findOrCreateKeypadEvent(1, Effect::Start, 5, EventKind(9), item("Stint")); });
    choose(1, Effect::Start, {upClick, upHold});
    // The event of the Up click is kept, not written anew, so the item held since before the call
    // still has its priority. The three events are this one, the unknown one and the new Up hold.
    EXPECT_EQ(first->getInteger(VID_PRIORITY), 1u);
    EXPECT_TRUE(unknown->isValid()) << "the dialog can't show it, so the user hasn't taken it away";
    EXPECT_EQ(events.keypadEvents(1).size(), 3u);
}

TEST_F(Triggers, AreHeldAsLongAsThePageEventsOffers) {
    const ButtonTrigger upLongHold{EventKey::Up, EventKind::LongHold};
    choose(1, Effect::Start, {upLongHold});
    // Unlike the unknown kind in the test before, a long hold is read back by the choice. That is
    // why the next choice, which lacks it, removes it.
    EXPECT_EQ(TriggerChoice(channel("Stint"), Effect::Start).triggersOn(page(1)).buttons,
              std::set{upLongHold});
    choose(1, Effect::Start, {upClick});
    EXPECT_EQ(summary(Effect::Start), "Screen 1: Up Button [Click]");
}

TEST_F(Triggers, ShareTheKeyOfAChannelAndFreeItWithTheLast) {
    choose(1, Effect::Start, {}, {"Hot"});
    EXPECT_EQ(lastStep(), "Set Trigger Channels on Stint");
    choose(2, Effect::Stop, {}, {"Hot"});
    EXPECT_EQ(keysInUse(), 1);
    // Stop on screen 2 still uses Hot, so the key has to outlive this call. Keys are shared across
    // screens and effects alike.
    choose(1, Effect::Start, {});
    EXPECT_EQ(lastStep(), "Clear Trigger Channels on Stint");
    EXPECT_EQ(keysInUse(), 1);
    choose(2, Effect::Stop, {});
    EXPECT_EQ(keysInUse(), 0);
}

TEST_F(Triggers, AreNotWrittenAtAllWhenKeysRunOut) {
    // Leaves one key free, too few for two channels. The failure must come before anything is
    // written, so the Up click is missing afterwards, too.
    takeKeys(1);
    EXPECT_TRUE(changesNothing(
        *setup, [&] { EXPECT_THROW(choose(1, Effect::Start, {upClick}, {"Hot", "Dry"}), quor::Exception); }));
    choose(1, Effect::Start, {}, {"Hot"});
    // Dry replaces Hot while no other key is free, which works only if the key of Hot counts as
    // available by then.
    choose(1, Effect::Start, {}, {"Dry"});
    EXPECT_EQ(summary(Effect::Start), "Screen 1: Dry: ");
}

TEST_F(Triggers, FollowChannelsThatAreRenamedOrComeBack) {
    TriggerChoice choice(channel("Stint"), Effect::Start);
    choice.setTriggersOn(page(1), {{}, {&channel("Hot"), &channel("Dry")}});
    channel("Hot").rename("Warm");
    channel("Dry").remove();
    EXPECT_EQ(choice.triggersOn(page(1)).channels.size(), 1u);
    // Takes back the removal but not the renaming. The choice still knows both channels, so it
    // writes Warm and the restored Dry.
    history.undo();
    choice.apply();
    EXPECT_EQ(TriggerSummary(item("Stint"), Effect::Start).triggerChannels(1),
              (std::vector{item("Warm"), item("Dry")}));
    channel("Stint").remove();
    // Without its target channel, the choice has nowhere to write and leaves the setup alone.
    EXPECT_TRUE(changesNothing(*setup, [&] { choice.apply(); }));
}

TEST_F(Triggers, BringNothingBackThatIsUndoneWhileTheyAreChosen) {
    choose(1, Effect::Start, {upClick}, {"Hot"});
    TriggerChoice choice(channel("Stint"), Effect::Start);
    ScreenTriggers shown = choice.triggersOn(page(1));
    shown.buttons.insert(upHold);
    shown.channels.emplace_back(&channel("Dry"));
    // Undoes the Up click and Hot, which are still part of the triggers shown. Only what differs
    // from the triggers handed out earlier counts as the user's choice, so just the Up hold and
    // Dry are taken over.
    history.undo();
    choice.setTriggersOn(page(1), shown);
    EXPECT_EQ(choice.triggersOn(page(1)).buttons, std::set{upHold});
    choice.apply();
    EXPECT_EQ(summary(Effect::Start), "Screen 1: Up Button [Hold] Dry: ");
}

TEST_F(Triggers, AreAddedInTheOrderInWhichTheUserPutsThem) {
    TriggerChoice choice(channel("Stint"), Effect::Start);
    // The second pass gives the same two channels in reverse. A mere change of order must count as
    // a change, and the last order is the one written.
    for (const auto& [first, second] : {std::pair("Hot", "Dry"), {"Dry", "Hot"}}) {
        choice.setTriggersOn(page(1), {{}, {&channel(first), &channel(second)}});
        EXPECT_EQ(choice.triggersOn(page(1)).channels.front(), &channel(first));
    }
    choice.apply();
    EXPECT_EQ(TriggerSummary(item("Stint"), Effect::Start).triggerChannels(1),
              (std::vector{item("Dry"), item("Hot")}));
}

TEST_F(Triggers, OfAMissingChannelStayUntilTheyAreCleared) {
    choose(1, Effect::Start, {upClick}, {"Hot", "Dry"});
    edit([&] { item("Hot")->remove(); });
    // The choice names only Dry, yet the trigger of the removed Hot stays and is told as missing.
    choose(1, Effect::Start, {}, {"Dry"});
    EXPECT_TRUE(summary(Effect::Start).EndsWith(L"Missing channel 'Hot'")) << summary(Effect::Start).toUtf8();
    // A new alarm of the same name takes up the old trigger, so the summary counts two alarms
    // again.
    addAlarm("Hot");
    EXPECT_TRUE(summary(Effect::Start).EndsWith(L"{ Multiple Alarms }")) << summary(Effect::Start).toUtf8();
    edit([&] { item("Hot")->remove(); });
    // Clearing goes further than choosing: it also removes the trigger whose channel is missing.
    clearTriggers(item("Stint"), Effect::Start);
    EXPECT_EQ(summary(Effect::Start), "");
}

TEST_F(Triggers, AreClearedOnEveryScreen) {
    choose(0, Effect::Start, {upClick});
    choose(16, Effect::Start, {upHold}, {"Hot"});
    choose(16, Effect::Stop, {upHold});
    // One step covers both screens. The Stop trigger on screen 16 is left, and the key of Hot is
    // freed because only Start used it.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { clearTriggers(item("Stint"), Effect::Start); }));
    EXPECT_EQ(summary(Effect::Start), "");
    EXPECT_EQ(summary(Effect::Stop), "Screen 16: Up Button [Hold]");
    EXPECT_EQ(keysInUse(), 0);
}

} // namespace
