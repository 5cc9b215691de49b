/*
 * Drives AlarmTriggerModel on whole setups, where ticking logic channels as triggers makes one
 * output channel, a maths channel that adds them up, and a gauge and keypad event that belong to
 * the output. The tests edit through the model or behind its back, then read the items directly to
 * see that they still agree. Inputs are numbered from 1 without gaps, up to 64, and reference 65
 * leads to the maths channel. Repairs have to land in the undo step that made them necessary. The
 * last test mixes random edits with undo and redo and checks these rules after every round.
 */
#include "features/logic/alarm_trigger_model.h"

#include <random>

#include <gmock/gmock.h>

#include "features/events/keypad_events.h"
#include "features/logic/logic_setup.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_pages.h"
#include "support/temporary_folder.h"
#include "support/ui_thread.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Extends the logic setup with two more logic channels and readers that look up the model's items
// afresh on each call, because edits and repairs may remove or replace them. output() and maths()
// may therefore be empty.
struct AlarmSetup : LogicSetup {
    using LogicSetup::LogicSetup;

    Item output() const { return setup->findChannelItem("Alarm Page Trigger"); }
    Item maths() const { return info->findLocalUtf8(TID_MATHS, VID_NAME, "Alarm Page Math"); }
    Item keyed(uint16_t tid) const {
        return KeypadEvents::findChildByKey(*getPageItem(*setup, PAGE_ALL_SCREENS), tid, 100);
    }
    /// Returns the names of the inputs, by the numbers of their references.
    Names inputs() const {
        Names names;
        // Stops at the first gap, so an input behind a missing number would not be listed. The
        // limit of 64 keeps the maths channel at reference 65 out of the names.
        for (uint16_t number = 1; output() && output()->hasReference(number) && number <= 64; ++number)
            names.push_back(nameOf(output()->getReference(number)));
        return names;
    }
    Names findings() const {
        Names texts;
        const SetupCheckModel& model = setup->getSetupCheck();
        for (int row = 0; row < model.rowCount(); ++row) texts.push_back(model.getText({row, 1}).toUtf8());
        return texts;
    }
    void addMany(int count) {
        change([&] {
            for (int number = 0; number < count; ++number)
                addChannel(*setup, ChannelKind::Logic, "L" + std::to_string(number));
        });
    }

    UnifiedChannel& hot = add(ChannelKind::Logic, "Hot");
    UnifiedChannel& dry = add(ChannelKind::Logic, "Dry");
    AlarmTriggerModel& alarms = setup->part<AlarmTriggerModel>();
};

// UiThread is the first base, so it is constructed before the setup and destroyed after it.
class AlarmTriggers : public UiThread, protected AlarmSetup {};

TEST_F(AlarmTriggers, BringTheirChannelAndTakeItAway) {
    // Taken before the first trigger, to show at the end that clearing the triggers leaves no
    // trace in the tree.
    const uint64_t before = treeHash(*setup);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { EXPECT_TRUE(alarms.setTrigger(hot, true)); }));
    EXPECT_EQ(lastStep(), "Set Alarm Trigger");
    EXPECT_TRUE(alarms.isTrigger(&hot));
    EXPECT_FALSE(alarms.isTrigger(&low));
    EXPECT_TRUE(output()->isPredefined());
    EXPECT_EQ(output()->getReference(65), maths());
    EXPECT_EQ(keyed(TID_GAUGE)->getReference(1), output());
    EXPECT_EQ(nameOf(keyed(TID_GAUGE)), "Event: Alarm Page Trigger");
    const std::pair<uint16_t, uint64_t> event[] = {
        {VID_EVENT_TYPE, 6}, {VID_IDNUM, 3}, {VID_PRIORITY, 0}, {VID_COUNT, 5}};
    for (const auto& [vid, value] : event) EXPECT_EQ(keyed(TID_KEYPAD_EVENT)->getInteger(vid), value);

    alarms.setTrigger(low, true);
    alarms.setTrigger(dry, true);
    // Low is the middle one of Hot, Low, Dry. Removing it must close the gap, so Dry moves from
    // reference 3 to 2.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { alarms.setTrigger(low, false); }));
    EXPECT_THAT(inputs(), ElementsAre("Hot", "Dry"));
    // Two inputs and the plus between them make three groups. In general n triggers need 2n - 1.
    EXPECT_EQ(maths()->itemCount(TID_GROUP), 3u);
    EXPECT_EQ(maths()->getUtf8String(VID_MATH_FUNCTION_SRC), "$1 + $2");
    EXPECT_THAT(maths()->getUtf8String(VID_LONG_VARSTR), testing::MatchesRegex(".*Hot.*\\+.*Dry.*"));
    // The items already agree, so validate() finds nothing to mend and returns false.
    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_FALSE(alarms.validate()); }));

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { alarms.setAll(false); }));
    EXPECT_EQ(lastStep(), "Alarm Triggers: Select None");
    EXPECT_EQ(treeHash(*setup), before);
    EXPECT_THAT(findings(), IsEmpty());
}

TEST_F(AlarmTriggers, AreNoMoreThanAChannelHasInputs) {
    // With Low, Hot and Dry this makes 73 logic channels, more than the 64 inputs can take.
    addMany(70);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { alarms.setAll(true); }));
    EXPECT_EQ(lastStep(), "Alarm Triggers: Select All");
    EXPECT_EQ(inputs().size(), 64u);
    EXPECT_TRUE(changesNothing(*setup, [&] {
        // While the inputs are full, ticking the last row is refused and writes nothing.
        EXPECT_FALSE(alarms.setValue({alarms.rowCount() - 1, 0}, quor::ValueRole::CheckState, true));
    }));

    // A reference beyond 65 is moved up to 66, directly behind the maths channel, instead of being
    // dropped. It is not yet an input there.
    change([&] { output()->setReference(90, setup->findChannelItem("L69")); }); // as in some files
    EXPECT_EQ(nameOf(output()->getReference(66)), "L69");
    EXPECT_EQ(output()->getReference(65), maths());
    // This frees an input, so L69 moves from 66 into the last place among the inputs.
    alarms.setTrigger(low, false);
    EXPECT_EQ(inputs().back(), "L69");
}

TEST_F(AlarmTriggers, AreMendedInTheStepThatBreaksThem) {
    alarms.setAll(true);
    int changeCount = 0;
    // Connected after setAll(), so the count covers what follows and not the ticking itself.
    alarms.changed.connect([&] { ++changeCount; });
    // Low stops being a logic channel and can no longer be a trigger. The edit and the repair must
    // be undone together.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { low.changeSensorType(TID_SCALAR); }));
    EXPECT_THAT(inputs(), ElementsAre("Hot", "Dry"));
    EXPECT_THAT(findings(), Contains("Removed invalid reference \"Low\" from Alarm Page Trigger"));
    EXPECT_GT(changeCount, 0);

    hot.rename("Very Hot");
    EXPECT_TRUE(alarms.isTrigger(&hot));
    // The old item is held to show below that maths() is a new one.
    const auto lost = maths();
    const auto steps = history.position();
    change([&] { lost->remove(); }); // the repair may restore the same contents
    EXPECT_EQ(history.position(), steps + 1);
    ASSERT_TRUE(maths() && maths() != lost);
    EXPECT_EQ(output()->getReference(65)->itemCount(TID_GROUP), 3u);

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { hot.remove(); }));
    EXPECT_THAT(inputs(), ElementsAre("Dry"));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { dry.remove(); }));
    // When the last trigger goes, the output channel, the maths channel, the gauge and the event
    // go with it.
    EXPECT_FALSE(output() || maths() || keyed(TID_GAUGE) || keyed(TID_KEYPAD_EVENT));
    EXPECT_THAT(findings(), Contains("Removed empty Alarm Page Trigger"));
    history.undo();
    // Looked up by name again, because dry refers to the channel that was removed.
    EXPECT_TRUE(alarms.isTrigger(channels.findByName("Dry")));
}

TEST_F(AlarmTriggers, ThatAnImportBringsAreCompleted) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        change([&] {
            const Item channel = alarms.ensureItems();
            // The events are handled while the channel still has no inputs. It must survive this,
            // since the references are set afterwards.
            setup->flushNodeEvents();
            // The numbers 4, 2 and 9 are out of order and have gaps, and one name matches no
            // channel. The repair drops that one and renumbers the others by their order, so Dry
            // (4) becomes 1 and Low (9) becomes 2.
            setReferenceByName(*channel, 4, TID_OUTPUT, "Dry");
            setReferenceByName(*channel, 2, TID_OUTPUT, "Unknown");
            setReferenceByName(*channel, 9, TID_OUTPUT, "Low");
        });
    }));
    EXPECT_THAT(inputs(), ElementsAre("Dry", "Low"));
    EXPECT_EQ(maths()->itemCount(TID_GROUP), 3u);
}

TEST_F(AlarmTriggers, AreMendedInFilesButNotInPreviews) {
    alarms.setAll(true);
    // With live checks off, removing Hot is not mended, so the file is saved with a list of three
    // references for two triggers.
    setup->getSetupCheck().setLive(false);
    hot.remove();
    const TemporaryFolder folder;
    const quor::String path = quor::String((folder.path / "car.").string()) + setupExtension(DISPLAY_KLX_JW7);
    setup->saveAs(path);

    const auto preview = ::Setup::openPreview(path);
    // The preview counts the two triggers that exist but keeps the reference numbers of the file.
    // Opening the setup closes the gap, which leaves reference 3 unused and marks the setup as
    // modified.
    EXPECT_EQ(preview->part<AlarmTriggerModel>().triggers().size(), 2u);
    EXPECT_TRUE(preview->findChannelItem("Alarm Page Trigger")->hasReference(3));
    const auto opened = ::Setup::openShared(path);
    EXPECT_TRUE(opened->isModified());
    EXPECT_FALSE(opened->findChannelItem("Alarm Page Trigger")->hasReference(3));
}

TEST_F(AlarmTriggers, LeaveAloneWhatUsersHaveOnOtherDisplays) {
    AlarmSetup other(DISPLAY_JW35);
    // The user's own event gets number 100, the same key that keyed() looks for. Ticking a trigger
    // must not redirect its gauge, and unticking must not remove it.
    other.change([&] { EXPECT_EQ(KeypadEvents(*other.setup).userEventForChannel(other.dry.item()), 100); });
    const uint64_t before = treeHash(*other.setup);
    other.alarms.setTrigger(other.hot, true);
    EXPECT_EQ(other.keyed(TID_GAUGE)->getReference(1), other.dry.item());
    other.alarms.setTrigger(other.hot, false);
    EXPECT_EQ(treeHash(*other.setup), before);

    // The name of the output channel is now taken by a user's scalar channel, so the model throws
    // instead of taking that channel over.
    const Item own = other.add(ChannelKind::Scalar, "Alarm Page Trigger").item();
    EXPECT_THROW(other.alarms.setTrigger(other.hot, true), quor::Exception);
    EXPECT_EQ(other.output(), own);
    EXPECT_TRUE(reopensUnmodified(*other.setup));
}

/// Each condition's limit is the number of its input, and each message's text is the name of its input.
TEST_F(AlarmTriggers, ConditionsAndMessagesStayWholeUnderRandomEdits) {
    using Messages = NotificationMessages;
    const Messages messages(add(ChannelKind::Notification, "Warning").item());
    // The index into this array doubles as the limit, so a limit of 2 says that the input must be
    // Fuel.
    const Item sources[] = {oil, water, fuel};
    UnifiedChannel* const logics[] = {&low, &hot, &dry};
    // The fixed seed makes each run repeat the same edits.
    std::mt19937 random(7);
    const auto below = [&](uint32_t end) { return uint32_t(random() % end); };
    const auto setCondition = [&](uint32_t position, uint32_t source) {
        conditions.setInput(position, sources[source]);
        conditions.setLimit(position, source);
    };
    const auto setMessage = [&](uint32_t position, uint32_t source) {
        messages.setInput(position, Messages::Input::Label, sources[source]);
        messages.setText(position, Messages::Text::Label, nameOf(sources[source]));
    };
    // Needs a count of at least 1, because 0 - 1 would wrap around and below(0) would divide by
    // zero. A count of 2 gives one position and a count of 1 gives none. Positions may repeat,
    // which the remove methods have to accept.
    const auto someBut = [&](uint32_t count) { // up to three, but never all
        std::vector<uint32_t> positions;
        for (uint32_t tries = std::min(count - 1, 1 + below(3)); tries > 0; --tries)
            positions.push_back(below(count));
        return positions;
    };
    const std::function<void()> edits[] = {
        [&] { setCondition(conditions.addCondition()->indexInGroup(), below(3)); },
        [&] { setCondition(conditions.addCondition()->indexInGroup(), below(3)); },
        [&] { setCondition(below(conditions.count()), below(3)); },
        [&] { conditions.removeConditions(someBut(conditions.count())); },
        [&] { setMessage(messages.addMessage()->indexInGroup(), below(3)); },
        [&] { setMessage(messages.addMessage()->indexInGroup(), below(3)); },
        [&] { messages.removeMessages(someBut(messages.count())); },
        [&] { alarms.setTrigger(*logics[below(3)], below(2)); },
        [&] { alarms.setAll(below(2)); },
    };
    // The first condition and message must follow the rule before the loop, as it checks them from
    // round one. The history is cleared afterwards, so undo cannot go back past this state.
    setCondition(0, 0);
    setMessage(0, 0);
    logic.setPreDelayTime(1.5);
    logic.setRetriggerTime(9);
    history.clear();
    const uint64_t first = treeHash(*setup);

    for (int round = 0; round < 1000; ++round) {
        // Of ten choices, 0 and 1 undo, 2 redoes and the other seven make a random edit.
        if (const uint32_t choice = below(10); choice < 2)
            history.undo();
        else if (choice < 3)
            history.redo();
        else
            change(edits[below(std::size(edits))]);

        // The 1.5 and 9 seconds must outlast the removal of any condition, also of the first one,
        // which stores them.
        ASSERT_EQ(logic.preDelaySeconds() + logic.retriggerSeconds(), 10.5);
        // Each condition has exactly one reference on the channel, so a removal may not leave one
        // behind.
        ASSERT_EQ(getReferenceNumbers(*low.item()).size(), conditions.count());
        for (uint32_t at = 0; at < conditions.count(); ++at) {
            ASSERT_EQ(conditions.input(at), sources[int(conditions.limit(at))]);
            // An operator joins a condition to the next, so the last condition, and no other, has
            // none.
            ASSERT_EQ(conditions.logic(at) == LogicOperator::None, at + 1 == conditions.count());
        }
        for (uint32_t at = 0; at < messages.count(); ++at)
            ASSERT_EQ(nameOf(messages.input(at, Messages::Input::Label)),
                      messages.text(at, Messages::Text::Label).toUtf8());
        const auto ticked =
            size_t(std::ranges::count_if(logics, [&](auto* each) { return alarms.isTrigger(each); }));
        ASSERT_EQ(inputs().size(), ticked);
        // Three triggers need five groups, and 5 + 1 = 2 * 3. Without triggers there is no maths
        // channel and both sides are 0.
        ASSERT_EQ(maths() ? maths()->itemCount(TID_GROUP) + 1 : 0, 2 * ticked);
    }
    EXPECT_TRUE(reopensUnmodified(*setup));
    while (history.position() > 0) history.undo();
    // Undoing everything must lead back to the exact tree from before the first round.
    EXPECT_EQ(treeHash(*setup), first);
    EXPECT_THAT(findings(), IsEmpty());
}

} // namespace
