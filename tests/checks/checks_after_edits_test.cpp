/*
 * Checks that setup checks which run after each edit reach the same messages as checks that look
 * at the whole setup. RandomEdits makes equal sequences of edits in two setups, and their messages
 * are compared after each step. The other tests follow single cases through several edits: what is
 * looked at again, what is removed or kept when a gauge or channel goes, and what is connected
 * when a channel comes later. Each `edit` is one undo step, and the expectations after it rely on
 * the checks having run by then.
 */
#include <random>

#include "can/transmit/can_transmit_msg.h"
#include "checks/checked_setup.h"
#include "features/events/keypad_events.h"
#include "gauges/gauge_model.h"
#include "screens/screen_page.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/sensors/maths_sensor.h"
#include "support/ui_thread.h"

namespace {

using Item = CheckedSetup::Item;

/// Edits a setup at random, with valid and invalid changes. The same seed makes the same edits in an equal
/// setup.
class RandomEdits {
  public:
    RandomEdits(CheckedSetup& s, uint32_t seed) : s(s), random(seed) {}

    // Kinds 2 to 11, which add things, are repeated one to three times in a step. From 12 on, each
    // change draws its own kind below 35, so that a step can mix additions, removals and moves.
    void next() {
        const int kind = upTo(40);
        if (kind == 0) return s.history.undo();
        if (kind == 1) return s.history.redo();
        s.edit([&] {
            // The exception is caught inside the edit, so changes made before the refused one stay
            // and the rest of the step is dropped. An equal setup refuses at the same point, which
            // keeps both sequences equal.
            try {
                for (int count = 1 + upTo(3); count > 0; --count) change(kind < 12 ? kind : upTo(35));
            } catch (const quor::Exception&) {
                // Some edits are refused.
            }
        });
    }

  private:
    // Expects a count above zero, as the remainder of a division by zero is undefined. The
    // remainder is used directly because the standard fixes the numbers of mt19937, but not those
    // of its distributions.
    int upTo(int count) { return int(random() % uint32_t(count)); }
    template <class Type, size_t count>
    Type oneOf(const Type (&list)[count]) {
        return list[upTo(count)];
    }
    // Returns null for a missing or empty group, without drawing a number. Callers have to test
    // the result.
    Item any(const quor::RCPtr<SetupGroup>& group) {
        return group && group->count() ? group->itemAt(uint32_t(upTo(int(group->count())))) : nullptr;
    }
    /// Returns a channel, usually one of those that were added here.
    Item channel() {
        // Four times out of five, this picks from the last 12 channels: with 100 channels,
        // positions 88 to 99. Edits thus meet often enough to affect each other. There must be at
        // least one channel left.
        const auto channels = s.info->getGroup(TID_OUTPUT);
        const uint32_t count = channels->count();
        return channels->itemAt(upTo(5) ? count - 1 - uint32_t(upTo(int(std::min(count, 12u))))
                                        : uint32_t(upTo(int(count))));
    }
    Item page() { return getPageItem(*s.setup, oneOf<uint16_t>({1, 1, 2, PAGE_ALL_SCREENS})); }
    Item gauge() { return any(page()->findGroup(TID_GAUGE)); }
    // The equipment is drawn once for the test and again for use, so the two can differ. Without
    // equipment or sources, the result is null.
    Item source() {
        return any(any(s.setup->getRoot()->findGroup(EQUIP_EXTERNAL))
                       ? any(s.setup->getRoot()->findGroup(EQUIP_EXTERNAL))->findGroup(TID_SOURCE)
                       : nullptr);
    }
    /// Returns an unused name for a channel, often that of a removed one.
    std::string name() {
        std::string text(1, char('A' + upTo(9)));
        while (s.setup->findChannelItem(text)) text += char('a' + upTo(9));
        return text;
    }

    void change(int kind);

    CheckedSetup& s;
    std::mt19937 random;
};

void RandomEdits::change(int kind) {
    // These values are drawn for every kind, even if it doesn't use them. `one` and `other` can be
    // the same channel, which lets a channel refer to itself, and `shown` is null if the page has
    // no gauges.
    const Item one = channel(), other = channel(), shown = gauge();
    const std::string text = name();
    const int number = upTo(300);
    constexpr uint16_t sensors[] = {TID_SCALAR, TID_MATHS,           TID_ON_CHANGE,   TID_BITMAP_SEL,
                                    TID_MAX,    TID_AUDIO_CONTROL,   TID_COMSTR,      TID_TOGGLE_SSR,
                                    TID_FREEZE, TID_FUNCTION_STRING, TID_LIMIT_FILTER};
    constexpr uint16_t gauges[] = {GAUGE_VALUE,   GAUGE_VT_BAR, GAUGE_ROUND_TACHO,
                                   GAUGE_WARNING, GAUGE_TEXT,   GAUGE_HIDDEN};
    const uint16_t sensorTid = oneOf(sensors), gaugeType = oneOf(gauges);
    const auto reference = uint16_t(1 + upTo(3));
    switch (kind) {
        case 2:
        case 3:
            return void(s.channel(sensorTid, text.c_str(), one));
        case 4:
            return void(s.logic(text.c_str(), one, Comparator(upTo(6)), number));
        case 5:
        case 6: {
            // Two ports and three identifiers, 0x4A0 to 0x4A2, make signals often share a message.
            // Half of them also get a multiplexing mode, either as a multiplexed signal or as the
            // multiplexor.
            const CanSetupSignal signal = s.received((text + "_raw").c_str(), uint32_t(upTo(2)));
            signal.setCanId(quor::CanId::standard(0x4A0 + uint32_t(upTo(3))));
            if (upTo(2))
                signal.multiplexing().set(upTo(2) ? CanMultiplexor::multiplexed(1)
                                                  : CanMultiplexor{CanMultiplexor::Mode::Multiplexor, 0});
            return;
        }
        case 7:
        case 8:
        case 9:
            return void(s.gauge(gaugeType, text.c_str(), one, uint16_t(upTo(3))));
        case 10: {
            const CanTransmitMsg message = CanTransmitMsg::createOnPort(*s.setup, {}, 0);
            // Uses an identifier that received signals also get, so that sent and received
            // messages can collide.
            if (upTo(2)) message.setCanId(quor::CanId::standard(0x4A0));
            return void(message.addChannelSignals(-1, std::vector{one, other}));
        }
        case 11: {
            KeypadEvents events(*s.setup);
            const uint8_t key = events.userEventForChannel(one);
            return void(events.findOrCreateKeypadEvent(uint16_t(upTo(3)), EventEffectCode::NextMessage, key,
                                                       EventKind::Click, nullptr));
        }
        case 12:
            return one->setName(text);
        case 13:
            return void(one->setUtf8(VID_NAME, text));
        case 14:
        case 15:
            return one->setReference(RID_INPUT, other);
        case 16:
            return one->setReference(reference, other);
        case 17:
            return one->removeReference(reference);
        case 18:
            return one->remove();
        case 19:
            return removeChannelItem(*one);
        case 20:
            // Leaves a channel without a sensor, so later edits that need one test for null first.
            if (const Item sensor = CheckedSetup::sensorOf(one)) sensor->remove();
            return;
        case 21:
            return void(changeSensorType(*one, sensorTid));
        case 22:
            if (shown) shown->insertValueT<int16_t>(VID_POSX, int16_t(number * 5));
            return;
        case 23:
            if (shown) shown->setReference(RID_CHANNEL, one);
            return;
        case 24:
            if (shown) shown->remove();
            return;
        case 25:
            return void(InputModifierChain(one, 1).addFilter());
        case 26:
            return InputModifierChain(one, 1).setSource(other);
        case 27:
            if (const Item sensor = CheckedSetup::sensorOf(one)) setMathScript(sensor.get(), "$1 + $2 * 2");
            return;
        case 28:
            return void(one->insertValueT<bool>(VID_HIDDEN, upTo(2)));
        case 29:
            if (UnifiedChannel* const family = unifiedChannelOfItem(one))
                family->overrideDisplayUnits(
                    quor::units::UnitID::fromText(upTo(2) ? "speed:mph" : "distance:km"));
            return;
        case 30:
            if (UnifiedChannel* const family = unifiedChannelOfItem(one)) family->rename(text);
            return;
        case 31:
            // Changes the name kept in a reference and not the channel that it refers to.
            if (const Item item = any(one->findGroup(TID_REFERENCE))) item->setUtf8(VID_NAME, text);
            return;
        case 32:
            return void(one->duplicate(text));
        case 33:
            if (const Item item = source()) item->setUtf8(VID_NAME, text);
            return;
        case 34: {
            const Item screen = page();
            if (upTo(2)) return void(screen->setUtf8(VID_NAME, text));
            return void(screen->insertValueT<bool>(VID_ENABLED, upTo(2)));
        }
        default:
            // Reached by kinds 0 and 1, which next() treats as undo and redo only when it draws
            // them first. The remainder keeps the position inside the group: 250 among 100
            // channels becomes 50.
            return void(one->moveTo(uint32_t(number) % one->getGroup()->count()));
    }
}

std::string listOf(const CheckedSetup& s) {
    std::string list;
    for (const std::string& message : messagesOf(*s.setup)) list += message + '\n';
    return list;
}

/// False if the message of an open problem leads to an item that no longer exists.
bool leadsToSomething(const std::unique_ptr<SetupCheckItem>& message) {
    // Completed repairs are exempt because what they tell of may have been removed. Messages
    // without a location pass too.
    return message->fixed || !message->location.node || message->location.node->isValid();
}

/// Counts the runs that look at all items.
class WholeCheck final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;
    int count = 0;
    // Adds 1 for a run over everything and 0 for a run over changed items only.
    void run() override { count += areAllDue(); }
};

class ChecksAfterEdits : public UiThread, public testing::WithParamInterface<uint16_t> {};

// The checks of `whole` always look at all items. --gtest_random_seed chooses other edits.
TEST_P(ChecksAfterEdits, FindAndMendAsMuchAsChecksOfTheWholeSetup) {
    // With the flag at its default of 0, the seed is 63. A failure prints the seed, from which the
    // flag's value follows.
    const uint32_t seed = 63 + uint32_t(GTEST_FLAG_GET(random_seed));
    CheckedSetup edited(GetParam()), whole(GetParam());
    // Random numbers are also drawn according to the number of items, so the two sequences stay
    // equal only while both setups do.
    RandomEdits edits(edited, seed), same(whole, seed);
    for (int step = 0; step < 150; ++step) {
        edits.next();
        // Has to come before the edits of this step, whose checks are the ones that should look at
        // everything.
        whole.setup->getSetupCheck().setLive(true);
        same.next();
        // Stops at the first difference, since later steps would then edit unequal setups.
        ASSERT_EQ(listOf(edited), listOf(whole)) << "step " << step << " of seed " << seed;
        ASSERT_TRUE(std::ranges::all_of(edited.setup->getSetupCheck().rows(), leadsToSomething))
            << "step " << step << " of seed " << seed;
    }
}

TEST_P(ChecksAfterEdits, LookAtNothingElseWhenAScreenIsRenamedOrATagDefined) {
    CheckedSetup s(GetParam());
    SetupCheckModel& checks = s.setup->getSetupCheck();
    s.edit([&] { s.scalar("Another"); });
    checks.runCheck<WholeCheck>();
    s.edit([&] {
        getPageItem(*s.setup, 1)->setUtf8(VID_NAME, "Race");
        s.setup->getRoot()->appendItem(TID_TAG)->setUtf8(VID_NAME, "Wet");
    });
    checks.runCheck<WholeCheck>();
    // The first run looks at everything and counts 1. The second follows a renamed screen and a
    // new tag, and must add nothing.
    EXPECT_EQ(checks.algorithm<WholeCheck>().count, 1);
}

// An event and the gauge that raises it have only a key in common.
TEST_P(ChecksAfterEdits, KeepWhatFollowsOnAChannelThatMayComeBack) {
    CheckedSetup s(GetParam());
    KeypadEvents events(*s.setup);
    const auto triggerCount = [&] { return events.keypadEvents(2).size(); };
    const size_t usual = triggerCount();
    Item raising;
    s.edit([&] {
        raising = s.logic("Raising", s.scalar("Read"), Comparator::Less, 1);
        events.findOrCreateKeypadEvent(2, EventEffectCode::RevertToPreviousScreen,
                                       events.userEventForChannel(raising), EventKind::OutputEvent, nullptr);
    });
    // An unrelated edit makes the checks run again, which must not take the event for a leftover.
    s.edit([&] { s.scalar("Another"); });
    ASSERT_EQ(triggerCount(), usual + 1);
    // Without its gauge, the event is removed within the same edit. That is why a single undo
    // brings back both.
    s.edit([&] { events.eventGaugesForChannel(*raising).front()->remove(); });
    EXPECT_EQ(triggerCount(), usual);
    s.history.undo();
    ASSERT_EQ(triggerCount(), usual + 1);

    const std::string lost = "E: Screen 2: Event: Revert to previous screen (Missing channel 'Raising')";
    // Unlike a removed gauge, a removed channel leaves the event in place with an error, so that
    // it can be connected again.
    s.edit([&] { s.item("Raising")->remove(); });
    EXPECT_EQ(triggerCount(), usual + 1);
    EXPECT_EQ(std::ranges::count(messagesOf(*s.setup), lost), 1);
    // This is a new item with the old name. The error goes, and the key of the event leads to the
    // new channel.
    s.edit([&] { raising = s.logic("Raising", s.item("Read"), Comparator::Less, 1); });
    EXPECT_EQ(std::ranges::count(messagesOf(*s.setup), lost), 0);
    EXPECT_EQ(events.channelsOfKey(keyOf(*events.keypadEvents(2).back())), std::vector{raising});
}

TEST_P(ChecksAfterEdits, TellOfEventsWhoseTimerIsGone) {
    CheckedSetup s(GetParam());
    KeypadEvents events(*s.setup);
    s.edit([&] {
        events.findOrCreateKeypadEvent(2, EventEffectCode::Start, EventKey::Select, EventKind::Click,
                                       s.channel(TID_STOPWATCH, "Stint"));
    });
    const Texts before = messagesOf(*s.setup);
    const std::string lost = "W: Screen 2: Event: Missing channel 'Stint' : start";
    s.edit([&] { s.item("Stint")->remove(); });
    EXPECT_EQ(std::ranges::count(messagesOf(*s.setup), lost), 1);
    // The warning must survive a run that was caused by something else, and must not appear twice.
    s.edit([&] { s.scalar("Another"); });
    EXPECT_EQ(std::ranges::count(messagesOf(*s.setup), lost), 1);
    // The first undo takes back the unrelated channel, the second the removal of the timer.
    s.history.undo();
    s.history.undo();
    EXPECT_EQ(std::ranges::count(messagesOf(*s.setup), lost), 0);
}

TEST_P(ChecksAfterEdits, GiveMenusTheMenuChannelThatComesLater) {
    CheckedSetup s(GetParam());
    if (!s.setup->getDisplayType().hasMenu) GTEST_SKIP() << "no menus";
    // Removes whatever could serve as a menu channel, so that the gauge added next finds none.
    s.edit([&] {
        while (const Item control = s.setup->getMenuChannelItem()) control->remove();
        s.info->deleteItems(TID_MENU_SSR);
    });
    s.edit([&] { s.gauge(GAUGE_MENU, "Menu"); });
    const Item menu = getPageItem(*s.setup, 1)->getGroup(TID_GAUGE)->lastItem();
    // Shows that the reference stays empty while only unsuitable channels are added. Otherwise the
    // last expectation would prove little.
    s.edit([&] { s.scalar("Another"); });
    ASSERT_FALSE(menu->getReference(RID_CHANNEL));
    // The gauge isn't touched here. Its reference is filled in because the new channel makes the
    // checks look at the menu again.
    s.edit([&] { s.channel(TID_MENU_SSR, "Control"); });
    EXPECT_EQ(menu->getReference(RID_CHANNEL), s.item("Control"));
}

INSTANTIATE_TEST_SUITE_P(Displays, ChecksAfterEdits, testing::Values(DISPLAY_JW24, DISPLAY_KLX_JW7));

} // namespace
