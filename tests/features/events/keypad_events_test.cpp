/*
 * Exercises the keypad event records of a setup: how they are found or created, numbered by
 * priority, tied to event gauges through user keys, and removed again. Changes go through the
 * events object of EventSetup, inside an undo scope or an edit() call. The results are checked by
 * querying the records or by comparing tree hashes and undo steps of the whole setup. PageButtons
 * runs on DISPLAY_KLX_JW7, where standard button events can be repaired; the other fixture uses
 * the default display.
 */
#include "features/events/event_setup.h"
#include "support/thrown_message.h"

namespace {

class KeypadEventRecords : public testing::Test, protected EventSetup {};

// The fallback 999 makes an event without a stored priority fail the comparisons below instead of
// passing for a low one.
int priorityOf(const SetupItem& event) {
    return event.getValueOr<uint16_t>(VID_PRIORITY, 999);
}

TEST_F(KeypadEventRecords, AreMadeOnceAndComeLast) {
    const SetupUndoScope scope(*setup, "Edit");
    const auto make = [&](Effect effect, EventKind kind, const Item& target) {
        return events.findOrCreateKeypadEvent(3, effect, EventKey::Up, kind, target);
    };
    const Item first = make(Effect::Start, EventKind::Click, item("Stint"));
    EXPECT_EQ(priorityOf(*first), 1);
    // A different target or kind makes a separate record, numbered one above the highest priority
    // so far: 1, then 2, then 3.
    EXPECT_EQ(priorityOf(*make(Effect::Start, EventKind::Click, nullptr)), 2);
    EXPECT_EQ(priorityOf(*make(Effect::Start, EventKind::Hold, item("Stint"))), 3);
    EXPECT_EQ(make(Effect::Start, EventKind::Click, item("Stint")), first);
    // Counts the click and the hold for Stint; the record with a null target is not among them.
    EXPECT_EQ(events.keypadEvents(3, Effect::Start, item("Stint")).size(), 2u);
    EXPECT_FALSE(events.findOrCreateKeypadEvent(99, Effect::Start, 1, EventKind::Click, nullptr));

    // 65535 is the largest uint16_t. One more would wrap to 0 and put the new event first, so the
    // priority has to stay at 65535.
    first->insertValueT<uint16_t>(VID_PRIORITY, 65535);
    EXPECT_EQ(priorityOf(*make(Effect::Stop, EventKind::Click, nullptr)), 65535);
    // Without VID_EVENT_TYPE the record has no effect at all, and a query for Effect::None must
    // not take that for a match.
    first->deleteValue(VID_EVENT_TYPE);
    EXPECT_TRUE(events.keypadEvents(3, Effect::None, item("Stint")).empty());
}

TEST_F(KeypadEventRecords, TakeTheLowestFreeKeyUntilNoneIsLeft) {
    edit([&] {
        // The taken keys leave a gap: Hot gets 102, Dry has to skip 103 and gets 104, and asking
        // for Hot again returns its 102 instead of using up another key.
        for (const uint8_t key : {100, 101, 103}) events.findOrCreateEventGauge(0, key, std::nullopt);
        EXPECT_EQ(events.userEventForChannel(item("Hot")), 102);
        EXPECT_EQ(events.userEventForChannel(item("Dry")), 104);
        EXPECT_EQ(events.userEventForChannel(item("Hot")), 102);
    });
    const Item gauge = events.eventGaugesForChannel(*item("Hot")).at(0);
    EXPECT_EQ(gauge->getString(VID_NAME), "Event: Hot");
    EXPECT_EQ(gauge->getInteger(VID_GAUGE), 16u);
    EXPECT_EQ(gauge->getInteger(VID_REL_RATE), 1u);

    takeKeys(1);
    // 254 is the highest key handed out. Once that is taken too, the allocation throws.
    EXPECT_EQ(events.allocateUserEvent(), 254);
    takeKeys(0);
    EXPECT_EQ(messageThrownBy([&] { events.allocateUserEvent(); }), "No more event slots available");
    // The event gauges sit on page 0, so a missing page 0 is reported as such and not as a lack of
    // keys.
    edit([&] { page(0)->remove(); });
    EXPECT_EQ(messageThrownBy([&] { events.allocateUserEvent(); }), "Invalid screen ID");
}

TEST_F(KeypadEventRecords, KeepAKeyWhileAnyPageUsesIt) {
    const SetupUndoScope scope(*setup, "Edit");
    info->appendItem(TID_SCREEN_PAGES)->insertValueT<uint16_t>(VID_IDNUM, PAGE_NO_CAN_RX_SCREEN);
    const uint8_t key = events.userEventForChannel(item("Hot"));
    events.userEventForChannel(item("Dry"));
    const Item event = events.findOrCreateKeypadEvent(PAGE_NO_CAN_RX_SCREEN, Effect::Start, key,
                                                      EventKind::OutputEvent, item("Stint"));
    // Drops the gauge of Dry, whose key no event uses, and keeps that of Hot, because an event on
    // the page appended above still refers to its key.
    events.purgeEventGauges();
    EXPECT_EQ(events.channelsOfKey(key), std::vector{item("Hot")});
    EXPECT_EQ(keysInUse(), 1);
    event->remove();
    // The key counts as unused as soon as its last event is gone, but the gauge stays until the
    // next purge.
    EXPECT_FALSE(events.isKeyUsed(key));
    events.purgeEventGauges();
    EXPECT_EQ(keysInUse(), 0);
}

TEST_F(KeypadEventRecords, GoWithTheirGauge) {
    edit([&] {
        events.createOutputEvent(item("Hot"), 0, Effect::OpenScreen, 150, 7, 5);
        // 99 and 255 lie just outside the user keys 100 to 254, so these two events need no gauge,
        // while 150 has the one made for Hot.
        for (const uint8_t key : {99, 150, 255}) events.setOutputEvent(2, Effect::OpenScreen, key, 0, 1);
    });
    EXPECT_TRUE(changesNothing(*setup, [&] {
        edit([&] { events.createOutputEvent(item("Hot"), 0, Effect::OpenScreen, 150, 7, 5); });
        EXPECT_FALSE(events.removeInvalidUserEvents(2));
    }));
    edit([&] { events.findChildByKey(*page(0), TID_GAUGE, 150)->remove(); });
    // Only the event with key 150 has lost its gauge. Those with 99 and 255 remain, hence the 2
    // below.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { EXPECT_TRUE(events.removeInvalidUserEvents(2)); }));
    EXPECT_EQ(events.keypadEvents(2).size(), 2u);

    const uint64_t before = treeHash(*setup);
    edit([&] { events.createOutputEvent(item("Dry"), 2, Effect::OpenScreen, 101, 0, 6); });
    edit([&] { events.removeUserEvent(2, 101); });
    // Equal hashes show that removeUserEvent takes away the gauge along with the event, leaving no
    // trace of either.
    EXPECT_EQ(treeHash(*setup), before);
}

class PageButtons : public testing::Test, protected EventSetup {
  protected:
    PageButtons() : EventSetup(DISPLAY_KLX_JW7) {}

    // Returns true if something had to be repaired, so a second call right after it is expected to
    // return false.
    bool repair(uint16_t screen) {
        const SetupUndoScope scope(*setup, "Repair");
        return events.repairButtonEvents(screen);
    }
};

TEST_F(PageButtons, LeaveTwoKeysToTheAlarmAndOnChangePages) {
    edit([&] { events.findOrCreateEventGauge(0, EventKey::AlarmPage, std::nullopt); });
    // Only one gauge exists, yet allocation starts at 102: on this display 100 and 101 are held
    // back whether or not they have a gauge.
    EXPECT_EQ(events.allocateUserEvent(), 102);
    EXPECT_TRUE(changesNothing(*setup, [&] { edit([&] { events.purgeEventGauges(); }); }));
}

TEST_F(PageButtons, AreSoundInANewSetupAndComeBackAsTheyWere) {
    const uint64_t sound = treeHash(*setup);
    for (const uint16_t screen : events.screens()) EXPECT_FALSE(repair(screen)) << screen;
    for (uint16_t screen = 1; screen <= 6; ++screen) {
        edit([&] { page(screen)->deleteItems(TID_KEYPAD_EVENT); });
        EXPECT_TRUE(repair(screen));
        EXPECT_FALSE(repair(screen));
    }
    // The hash covers the whole setup, so the rebuilt events must equal the deleted ones in every
    // value, not just in number.
    EXPECT_EQ(treeHash(*setup), sound);
}

TEST_F(PageButtons, AreRepairedWithoutTouchingOtherEvents) {
    Item start;
    Item wrong;
    edit([&] {
        page(5)->deleteItems(TID_KEYPAD_EVENT);
        // Both events share key 5 with the standard buttons. The one for Stint must survive
        // untouched, while the one with a wrong effect and no target is corrected in place.
        start = events.findOrCreateKeypadEvent(5, Effect::Start, 5, EventKind::Click, item("Stint"));
        wrong = events.findOrCreateKeypadEvent(5, Effect::RevertToSwitchScreen, 5, EventKind::Hold, nullptr);
    });
    EXPECT_TRUE(repair(5));
    EXPECT_TRUE(events.matches(*start, Effect::Start, 5, EventKind::Click, item("Stint")));
    EXPECT_EQ(effectOf(*wrong), Effect::OpenScreen);
    EXPECT_EQ(wrong->getInteger(VID_COUNT), 1u);
    // Three are the Stint event, the corrected one, and a RevertToPreviousScreen event that the
    // repair adds at the end.
    ASSERT_EQ(events.keypadEvents(5).size(), 3u);
    EXPECT_EQ(effectOf(*events.keypadEvents(5).back()), Effect::RevertToPreviousScreen);
    EXPECT_FALSE(events.keypadEvents(5).back()->hasValue(VID_COUNT));
}

TEST_F(KeypadEventRecords, HaveNoStandardButtonsOnOtherDisplays) {
    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_FALSE(events.repairButtonEvents(1)); }));
}

} // namespace
