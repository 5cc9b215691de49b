/*
 * Checks how notification messages are stored, without any editor window. A message is spread over
 * two places: the shared sensor of the channel, and numbered entries under the channel's own item
 * that hold its inputs. The tests edit through `NotificationMessages` and then look at the raw
 * items, to see that steps are named, values limited, and broken or shared data put right by the
 * first edit.
 */
#include "features/logic/notification_messages.h"

#include <gmock/gmock.h>

#include "features/logic/logic_setup.h"
#include "support/ui_thread.h"

using testing::ElementsAre;

namespace {

class NotificationMessageLists : public UiThread, protected LogicSetup {
  protected:
    using Input = NotificationMessages::Input;
    using Text = NotificationMessages::Text;
    using Time = NotificationMessages::Time;

    // Lists the numbers in stored order. An entry without a number gives 999, so it stands out in
    // a failed comparison.
    std::vector<int> entryNumbers() const {
        std::vector<int> numbers;
        for (const Item& entry : warning.item()->getGroup(TID_GROUP)->items())
            numbers.push_back(entry->getValueOr<uint16_t>(VID_IDNUM, 999));
        return numbers;
    }

    UnifiedChannel& warning = add(ChannelKind::Notification, "Warning");
    const NotificationMessages messages{warning.item()};
};

TEST_F(NotificationMessageLists, AreEditedInNamedSteps) {
    // Each edit runs twice: first it must make one step with the given name, then, as the value is
    // already there, none. So the functions have to set fixed values.
    const std::pair<const char*, std::function<void()>> edits[] = {
        {"Set condition input channel", [&] { messages.setInput(1, Input::Condition, low.item()); }},
        {"Set condition input channel", [&] { messages.setInput(1, Input::Label, oil); }},
        {"Set Label to Öl @", [&] { messages.setText(1, Text::Label, "Öl @"); }},
        {"Set Label Input Format to #.#", [&] { messages.setText(1, Text::Format, "#.#"); }},
        {"Set notification message 'on time' (Warning)", [&] { messages.setSeconds(Time::On, 1.001); }},
        {"Set notification message 'off time' (Warning)", [&] { messages.setSeconds(Time::Off, 1e12); }},
        {"Set notification message 'min on time' (Warning)",
         [&] { messages.setSeconds(Time::MinimumOn, 7.5); }},
    };
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { messages.addMessage(); }));
    EXPECT_EQ(lastStep(), "Add notification message (Warning)");
    for (const auto& [name, edit] : edits) {
        EXPECT_TRUE(isOneUndoStep(*setup, edit)) << name;
        EXPECT_EQ(lastStep(), name);
        EXPECT_TRUE(changesNothing(*setup, edit)) << name;
    }
    const Item entry = warning.item()->itemAt(TID_GROUP, 1);
    EXPECT_EQ(entry->getReference(68), low.item());
    EXPECT_EQ(entry->getReference(1), oil);
    // Times are given in seconds and stored in milliseconds: 1.001 becomes 1001. The 1e12 seconds
    // are cut to 4294967295, the largest 32-bit number.
    EXPECT_EQ(warning.sensorItem()->getValueTP<double>(VID_ON_TIME), 1001);
    EXPECT_EQ(warning.sensorItem()->getValueTP<double>(VID_OFF_TIME), 4294967295.0);
    messages.setSeconds(Time::On, -1);
    EXPECT_EQ(messages.seconds(Time::On), 0);
    // Neither null nor the notification channel itself is taken as a label input, so "Oil" stays.
    EXPECT_TRUE(changesNothing(*setup, [&] {
        messages.setInput(1, Input::Label, nullptr);
        messages.setInput(1, Input::Label, warning.item());
    }));
}

TEST_F(NotificationMessageLists, AreReadByNumberAndMendedWithTheFirstEdit) {
    // Makes three messages whose entries are in disorder: numbers 7, 2, 0 and 2 again, then one
    // with no number.
    change([&] {
        warning.sensorItem()->getGroup(TID_GROUP)->resize(3);
        warning.item()->deleteItems(TID_GROUP);
        for (const auto& [number, input] : {std::pair{7, oil}, {2, water}, {0, fuel}, {2, oil}}) {
            const Item entry = warning.item()->appendItem(TID_GROUP);
            entry->insertValueT<uint16_t>(VID_IDNUM, number);
            entry->setReference(RID_MESSAGE_CONDITION, input);
        }
        warning.item()->appendItem(TID_GROUP);
    });
    // Entries are found by number, not place, and the first of two equals wins. Number 1 is
    // missing and reads as empty.
    EXPECT_EQ(messages.input(2, Input::Condition), water);
    EXPECT_FALSE(messages.input(1, Input::Condition));
    EXPECT_THROW(messages.repairEntries(), quor::InternalException);

    // The edit mends the list in the same step: 7 is out of range, the second 2 is surplus, and 1
    // is created.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { messages.setInput(1, Input::Condition, oil); }));
    EXPECT_THAT(entryNumbers(), ElementsAre(0, 1, 2));
    EXPECT_EQ(messages.input(0, Input::Condition), fuel);
    EXPECT_EQ(messages.input(1, Input::Condition), oil);

    history.undo();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { messages.removeMessages({0}); }));
    EXPECT_EQ(lastStep(), "Remove logic condition(s) (Warning)");
    // With message 0 gone, 1 and 2 move down, so "Water" goes from 2 to 1.
    EXPECT_THAT(entryNumbers(), ElementsAre(0, 1));
    EXPECT_EQ(messages.input(1, Input::Condition), water);
}

TEST_F(NotificationMessageLists, ThatAreSharedAreCopiedWithTheFirstEdit) {
    UnifiedChannel& other = add(ChannelKind::Notification, "Other");
    messages.setText(0, Text::Label, "Hot");
    share(warning, other);
    EXPECT_TRUE(
        isOneUndoStep(*setup, [&] { NotificationMessages(other.item()).setText(0, Text::Label, "Cold"); }));
    EXPECT_EQ(messages.text(0, Text::Label), "Hot");
}

} // namespace
