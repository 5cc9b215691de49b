/*
 * Edits small setups so that each holds one known fault, then compares the texts of the setup
 * check with the expected ones. Most tests build a CheckedSetup for one display type, change it
 * inside edit() so that the changes form one undo step, and read newMessages(). Large tables of
 * faults go through expectMessages(), which also checks a clone and the undo; tests with several
 * stages drive the setup by hand and use undo to return to an earlier stage. In the texts, a colon
 * after the first letter marks a message that is still open and a plus sign one that was repaired.
 * Expectations therefore depend on the order of edits within a test.
 */
#include "can/receive/can_port_setup.h"
#include "can/transmit/can_transmit_msg.h"
#include "checks/checked_setup.h"
#include "features/channels/editor/bit_string_model.h"
#include "features/events/keypad_events.h"
#include "features/leds/led_model.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_rule_logic_model.h"
#include "features/leds/led_rules_clipboard.h"
#include "features/leds/led_states_model.h"
#include "features/logic/logic_condition_list.h"
#include "features/logic/notification_messages.h"
#include "features/panels/event_manager_item.h"
#include "features/panels/lap_timing_setup.h"
#include "features/panels/low_side_drivers.h"
#include "features/panels/page_select_channel.h"
#include "features/panels/pdu_model.h"
#include "graphics/fonts/font_setup.h"
#include "logdata/logger/logger_channel.h"
#include "logdata/logger/logger_setup.h"
#include "setup/channels/channel_filter.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/gauge_format_text.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/maths_channel.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup_pages.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/function_table.h"
#include "setup/sensors/maths_sensor.h"
#include "support/ui_thread.h"

using quor::units::UnitID;
using testing::Contains;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;
using testing::UnorderedElementsAre;
using testing::UnorderedElementsAreArray;
using Item = CheckedSetup::Item;
using S = CheckedSetup;

namespace {

// Holds no setup of its own, so that tests share no state: each one builds its CheckedSetup
// itself, with the display type it needs.
class SetupChecks : public UiThread {};

// Goes through the display types that a user can select and expects that a fresh setup gives no
// reason for a repair. A new check that complains about defaults, or writes something while it
// looks, fails here first, under the name of the display type.
TEST_F(SetupChecks, TellNothingElseOfANewSetupAndLeaveItAlone) {
    for (const uint16_t type : selectableDisplayTypes()) {
        SCOPED_TRACE(displayTypeInfo(type).name);
        CheckedSetup s(type);
        // The loop accepts a setup without messages as well as one with the odometer warning. Any
        // other text fails, so a check that newly speaks up on a default setup has to be made
        // quiet or be added here.
        for (const std::string& text : messagesOf(*s.setup))
            EXPECT_EQ(text, "W: Odometer input 'Speed Input' does not have an input");
        EXPECT_FALSE(s.setup->isModified());
        // Runs the checks once more by hand. They have to find the setup already in order, because
        // a repair at this point would mean that a first run doesn't reach a stable state.
        EXPECT_TRUE(changesNothing(*s.setup, [&] {
            runStartupChecks(s.setup->getSetupCheck());
            runOrphanChecks(s.setup->getSetupCheck());
            clearAndRecheck(s.setup->getSetupCheck());
        }));
        // The same rule across saving and opening: a setup that the user hasn't touched must not
        // come back as modified.
        EXPECT_TRUE(reopensUnmodified(*s.setup));
    }
}

// One row of a table for expectMessages(): what to break, which messages must follow and on which
// display type. An empty list of messages is an expectation too: it says that this arrangement is
// legal and must stay silent.
struct Fault {
    // A plain function pointer takes only lambdas without captures, so each fault has to build
    // what it needs from the setup it is handed. No state can leak from one row of a table to the
    // next.
    void (*make)(CheckedSetup& s);
    // The complete list, in any order. A message too many fails as well as one that doesn't come,
    // and repaired ones ("W+", "I+") have to be listed beside the open ones.
    Texts messages;
    uint16_t display = DISPLAY_JW24;
};

/// Makes each fault in an undo step of the user, and expects that the repairs belong to the same step.
void expectMessages(std::initializer_list<Fault> faults) {
    // Each fault gets a setup of its own, so a row can reuse names such as "A" or "L" without
    // meeting the channels of the row before.
    for (const Fault& fault : faults) {
        // Rows are traced by their first message. A row that expects silence has none, so it is
        // traced by its position, counted from 0: the third row of a table appears as "number 2".
        SCOPED_TRACE(fault.messages.empty() ? "number " + std::to_string(&fault - faults.begin())
                                            : fault.messages.front());
        CheckedSetup s(fault.display);
        EXPECT_TRUE(isOneUndoStep(*s.setup, [&] {
            s.edit([&] {
                // A change beside the fault, so that the undo step isn't empty when the fault
                // cancels itself out, as in the row that adds a scalar channel and removes it
                // again at once.
                setNotes(*s.setup, "What the user meant");
                fault.make(s);
            });
        }));
        EXPECT_THAT(s.newMessages(*s.setup), UnorderedElementsAreArray(fault.messages));
        // A message that is still open must lead to an item that exists, or to none. Repaired
        // messages are exempt, since the repair may have removed the very item they speak of.
        for (const auto& message : s.setup->getSetupCheck().rows())
            EXPECT_TRUE(message->fixed || !message->location.node || message->location.node->isValid())
                << message->message;
        // Looks at the second character: "W: Reference to" has a colon there and is open, "W+
        // Fixed input" has a plus sign and is done.
        const auto isOpen = [](const std::string& text) { return text[1] == ':'; };
        // A clone is checked afresh. Open faults have to be found again in it, while repaired ones
        // are gone from the data and stay out of the count. A row with two "W+" and one "E:"
        // message thus expects one open message in the clone. Numbers are compared here, not
        // texts.
        EXPECT_EQ(std::ranges::count_if(s.newMessages(*s.setup->clone()), isOpen),
                  std::ranges::count_if(fault.messages, isOpen));
        // One undo has to take back the fault together with its repairs. If a repair had landed in
        // a step of its own, the fault would still be there and its open message with it.
        s.history.undo();
        EXPECT_TRUE(std::ranges::none_of(s.newMessages(*s.setup), isOpen));
    }
}

// Gives an item a reference that knows its target by the name "Gone" alone, without a channel
// behind it. That is the state a setup is in after a channel was lost. The number picks the input,
// since gauges, warnings and the event manager keep theirs under other numbers than RID_INPUT.
void referToNothing(const Item& user, uint16_t number = RID_INPUT) {
    setReferenceByName(*user, number, TID_OUTPUT, "Gone");
}

// Covers references that run in a circle, lead nowhere or have lost their sensor. Circles are
// broken by the check and told as repaired; a lost target stays in place and is told as open,
// under the name of the place where the user can set it.
TEST_F(SetupChecks, FollowReferences) {
    expectMessages({
        {[](S& s) {
             // The shortest circle: the channel is its own input.
             const Item a = s.scalar("A");
             a->setReference(RID_INPUT, a);
         },
         {"W+ Circular reference detected for channel \"A\".  Input \"A\" was automatically removed."}},
        {[](S& s) {
             // Two circles run through A. A reads B, which reads A; and the reset source C reads
             // B, which reads A again. Cutting B off leaves the second circle A, C, B, A, so C has
             // to go as well. The input "Harmless" is on no circle and must cause no message.
             const Item a = s.scalar("A");
             a->setReference(1, s.scalar("B", a));
             a->setReference(2, s.scalar("Harmless"));
             a->setReference(RID_RESET_SOURCE, s.scalar("C", s.item("B")));
         },
         {"W+ Circular reference detected for channel \"A\".  Input \"B\" was automatically removed.",
          "W+ Circular reference detected for channel \"A\".  Input \"C\" was automatically removed."}},
        {[](S& s) { S::sensorOf(s.scalar("A"))->remove(); },
         {"E: Missing sensor definition \"A\" on channel \"A\".",
          "E: Output \"A\" is not associated with a sensor"}},
        {[](S& s) { referToNothing(s.item("EVENT MGR"), 9); },
         {"W: Reference to missing channel \"Gone\" from Event Manager."}},
        {[](S& s) { referToNothing(s.item("EVENT MGR"), 3); },
         {"W: Reference to missing channel \"Gone\" from Brightness."},
         DISPLAY_JW6},
        {[](S& s) {
             // The outputs are gauges on the page for all screens. The message has to name the
             // output as the user knows it, "LSD 1", and not the gauge behind it.
             const Item page = getPageItem(*s.setup, PAGE_ALL_SCREENS);
             referToNothing(page->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, GAUGE_PWM_DRIVER));
         },
         {"W: Reference to missing channel \"Gone\" from \"LSD 1\"."},
         DISPLAY_JW6},
        {[](S& s) { referToNothing(ensureSensorSupplyItem(*s.setup), RID_SENSOR_SUPPLY); },
         {"W: Reference to missing channel \"Gone\" from Sensor Supply."},
         DISPLAY_JW6},
        {[](S& s) {
             // Three channels lose their input, but two messages are expected: the two trips take
             // the same Distance Input, which the user sets in one place and should hear of once.
             for (const char* const trip : {"TotalTripRaw", "IntTripRaw", "FuelTotal"})
                 referToNothing(s.item(trip));
         },
         {"W: Reference to missing channel \"Gone\" from Distance Input.",
          "W: Reference to missing channel \"Gone\" from Fuel Input."},
         DISPLAY_JW6},
        {[](S& s) {
             // H is hidden, so a message that names it would lead the user nowhere. The check has
             // to follow the readers of H up to a visible channel and name V instead.
             const Item hidden = s.scalar("H");
             hidden->insertValueT<bool>(VID_HIDDEN, true);
             referToNothing(hidden);
             s.scalar("V", hidden);
         },
         {"W: Reference to missing channel \"Gone\" from \"V\"."}},
        {[](S& s) { s.scalar("A")->remove(); }, {}},
        {[](S& s) { s.channel(TID_AUDIO_CONTROL, "Volume"); },
         {"W: Audio volume control \"Volume\" does not have source assigned to it.",
          "I+ Set \"Audio Volume Text\" source to \"Volume\"."},
         DISPLAY_HKVX4},
    });
}

// Brightness is read in percent, so an input that can't get above 1 leaves the display as good as
// dark. The test raises the range of the inputs step by step and watches each warning go by
// itself.
TEST_F(SetupChecks, TellWhatLeavesScreenAndLedsDark) {
    constexpr auto screen = EventManagerItem::Input::Brightness;
    CheckedSetup s(DISPLAY_QHW_43);
    const CanSetupSignal lights = s.received("Lights");
    const EventManagerItem manager(*s.setup);
    s.edit([&] {
        // One bit gives 0 or 1, which as brightness means at most 1 percent. The logic channel
        // "Night" has the same range by nature, so both the screen and the LEDs are told of.
        lights.place().setBitLength(1);
        manager.setInput(screen, s.logic("Night", lights.channelItem(), Comparator::Greater, 0));
        LEDModel(s.setup).setBrightnessChannel(lights.channelItem());
    });
    const std::string problem = "is read in percent, but is never above 1.";
    EXPECT_THAT(s.newMessages(*s.setup), UnorderedElementsAre("W: Brightness: 'Night' " + problem,
                                                              "W: LED Brightness: 'Lights' " + problem));
    // Seven bits reach 127 and so cover 100 percent: the warning about the LEDs goes. "Night"
    // reads the same signal, but is still just 0 or 1, so the warning about the screen has to
    // stay.
    s.edit([&] { lights.place().setBitLength(7); });
    EXPECT_THAT(s.newMessages(*s.setup), UnorderedElementsAre("W: Brightness: 'Night' " + problem));
    // Now the screen reads the signal itself and no longer the comparison, and gets its range of 0
    // to 127.
    s.edit([&] { manager.setInput(screen, lights.channelItem()); });
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());

    // On this display type the same input doesn't carry a percentage, but switches to the night
    // mode. A channel of 0 and 1 is just right there, so the check has to tell the display types
    // apart.
    CheckedSetup switched(DISPLAY_KLX_JW7);
    switched.edit([&] {
        const Item night =
            switched.logic("Night", switched.received("Lights").channelItem(), Comparator::Greater, 0);
        EventManagerItem(*switched.setup).setInput(screen, night);
    });
    EXPECT_THAT(switched.newMessages(*switched.setup), IsEmpty()) << "it switches the night mode";
}

// Puts a filter between an input and its source and gives it the wanted type. The reader still
// gets its value through the same reference number, which for a gauge is RID_CHANNEL and not the
// default.
void addFilter(const Item& reader, uint16_t sensorTid, uint16_t number = RID_INPUT) {
    changeSensorType(*InputModifierChain(reader, number).addFilter(), sensorTid);
}

// Takes the kinds of sensors one after another and breaks what each of them asks of its inputs: a
// source, a reset, a formula that can be read, a gap-free row of references, or a display that
// supports the sensor at all.
TEST_F(SetupChecks, LookAtTheInputsOfEachKindOfSensor) {
    expectMessages({
        {[](S& s) {
             // Both outputs are enabled, but each lacks something else. Output 0 has no input and
             // is told as "Control1", since the names count from 1. Output 1 has an input, so the
             // check gets as far as its limit, which is still 0 A. An output without an input
             // isn't told of its limit as well.
             const PduModel unit(*s.setup, 0);
             unit.setModeControl();
             for (const uint8_t output : {0, 1}) unit.output(output).setEnabled(true);
             unit.output(1).setControlInput(unifiedChannelOfItem(s.scalar("Fan")));
         },
         {"W: Power Distribution: \"PDU1.Control1\" is enabled, but has no input.",
          "W: Power Distribution: \"PDU1.Control2\" is enabled, but its limit is 0 A."},
         DISPLAY_KLX_JW7},
        {[](S& s) { KeypadEvents(*s.setup).userEventForChannel(s.channel(TID_ON_CHANGE, "Changed")); },
         {"W: On Change Channel \"Changed\" has no inputs."}},
        {[](S& s) { KeypadEvents(*s.setup).userEventForChannel(s.channel(TID_MATHS, "M")); },
         {"E: Math channel \"M\" does not use any inputs in its definition."}},
        {[](S& s) {
             // The formula needs $1 and $2, but the inputs sit at 1 and 3. Inputs count as far as
             // they follow one another from 1, so the gap at 2 leaves one of the two expected,
             // although two channels are connected.
             const Item sum = s.channel(TID_MATHS, "M", s.scalar("A"));
             setMathScript(S::sensorOf(sum).get(), "$1 + $2");
             sum->setReference(3, s.item("A"));
         },
         {"E: Math channel \"M\" has invalid inputs expected 2, got 1 consecutive inputs."}},
        {[](S& s) {
             // The channel starts with a formula that can be read and then gets one that can't.
             // The message must be about the formula the user typed last, and the former one must
             // not hide the error.
             const Item product = s.channel(TID_MATHS, "M", s.scalar("A"));
             setMathScript(S::sensorOf(product).get(), "$1 * $2");
             MathsChannel(*product).apply("$1 * 2 + foo(");
         },
         {"E: Math channel \"M\" has an error in its formula: Expected Expression"}},
        {[](S& s) { MathsChannel(*s.channel(TID_MATHS, "M")).apply("2 +"); },
         {"E: Math channel \"M\" has an error in its formula: Expected Expression"}},
        {[](S& s) {
             // Breaks the channel in three ways: a second group of operators, a second reference
             // with the number 1 and a reference 5 far behind the others. Two repairs are told,
             // and what they leave is still invalid, so an open error remains beside them.
             const Item logic = s.logic("L", s.scalar("A"), Comparator::Less, 1);
             S::sensorOf(logic)->appendItem(TID_GROUP);
             logic->appendCopyOf(*logic->findReferenceItem(1));
             logic->setReference(5, s.item("A"));
         },
         {"W+ Fixed invalid logic operators on logic channel \"L\".",
          "W+ Fixed input references on logic channel \"L\".", "E: Logic Channel \"L\" has invalid inputs."}},
        {[](S& s) {
             // The inputs stand at 2 and 5, with free numbers before and between them. This is
             // told as information about a clean-up and leaves nothing open for the user to do.
             const Item mux = s.channel(TID_ON_CHANGE, "X");
             mux->setReference(2, s.scalar("A"));
             mux->setReference(5, s.scalar("B"));
         },
         {"I+ Cleaned up source references for \"X\"."}},
        {[](S& s) {
             // Unlike the row before, the channel begins as a scalar and turns into an on-change
             // channel within the same step, so its references stem from the former type.
             // Adjusting them is reported as done.
             const Item mux = s.scalar("X");
             changeSensorType(*mux, TID_ON_CHANGE);
             mux->setReference(1, s.scalar("A"));
         },
         {"I+ Updated source references for \"X\" to match \"X\"."}},
        {[](S& s) { s.channel(TID_BITMAP_SEL, "G"); },
         {"E: Graphic selector \"G\" does not have an input channel assigned to it."}},
        {[](S& s) { s.received("Ack").sourceItem()->remove(); },
         {"W: Channel \"Ack\" has lost its CAN signal."}},
        {[](S& s) { S::sensorOf(s.logic("L", s.scalar("A"), Comparator::Less, 1))->deleteItems(TID_GROUP); },
         {"W+ Fixed input references on logic channel \"L\".", "W: Logic Channel \"L\" has no conditions."}},
        {[](S& s) { s.channel(TID_MAX, "F"); },
         {"W: Resettable filter \"F\" does not have a reset source assigned to it."}},
        {[](S& s) { s.channel(TID_MAX, "F"); }, {}, DISPLAY_KLX_JW7},
        {[](S& s) { addFilter(s.scalar("Peak", s.scalar("A")), TID_MAX); },
         {"W: Resettable filter \"Peak\" does not have a reset source assigned to it."}},
        {[](S& s) { addFilter(s.gauge(GAUGE_VALUE, "Oil", s.scalar("A")), TID_MAX, RID_CHANNEL); },
         {"W: Resettable filter \"Oil\" does not have a reset source assigned to it."}},
        {[](S& s) { addFilter(s.scalar("Peak", s.scalar("A")), TID_RATE_FILTER); },
         {"W: Peak: Sensor \"Rate Reject\" is not supported by the current display type / application "
          "version."},
         DISPLAY_WZN_700},
        {[](S& s) { s.channel(TID_FUNCTION, "T", s.scalar("A")); },
         {"W: T: Sensor \"T\" is not supported by the current display type / application version."},
         DISPLAY_WZN_700},
        {[](S& s) { s.channel(TID_COMSTR, "T"); },
         {"W: ECU Text \"T\" does not have source assigned to it."}},
        {[](S& s) { s.channel(TID_COMSTR, "T", s.scalar("A")); },
         {"E: ECU Text \"T\" source is not a raw CAN source."}},
    });
}

// Builds the channel "L" with "A less than 1" and two times in milliseconds: how soon it may
// trigger again and how long the condition must hold first. A delay of 2500 appears as 2.5 [s] in
// the messages. The widths of the two values differ, 32 and 16 bits, and have to match what the
// reader of the setup asks for.
Item timed(S& s, uint32_t retrigger, uint16_t delay) {
    const Item logic = s.logic("L", s.scalar("A"), Comparator::Less, 1);
    S::conditionOf(logic)->insertValueT<uint32_t>(VID_LONG, retrigger);
    S::conditionOf(logic)->insertValueT<uint16_t>(VID_TIME_DELAY_MS, delay);
    return logic;
}

// Compares a received signal whose range is known to be 0 to 255, as the messages show. With a
// plain scalar channel there would be no range, and so nothing to judge a limit by.
Item onByte(S& s, Comparator comparator, double limit) {
    return s.logic("L", s.received("A").channelItem(), comparator, limit);
}

// The first rows are about time. A retrigger time of 0 is no limit and stays silent with any
// delay. With 2000 against a delay of 2500 the channel never triggers, and with 500 against 500
// the warnings become unreliable, so equal times get a text of their own.
TEST_F(SetupChecks, TellOfLogicThatCannotWork) {
    using enum Comparator;
    // The later rows are about limits against the range 0 to 255. "Greater 300" can't fire and "at
    // least 0" always does. The byte holds whole numbers, so "not equal 3.25" is always true,
    // while "equal 3.25" with a tolerance of 0.5 accepts 3 and is fine. In the same way "equal -1"
    // becomes possible with a tolerance of 1, which reaches 0.
    expectMessages({
        {[](S& s) { timed(s, 0, 2500); }, {}},
        {[](S& s) { timed(s, 2000, 2500); },
         {"W: Logic Channel 'L' will never trigger: 'Retrigger After' time (2 [s]) is less than the 'Delay "
          "Before Trigger' time (2.5 [s])."}},
        {[](S& s) { timed(s, 500, 500); },
         {"W: Logic Channel 'L' may not display warning messages correctly: 'Retrigger After' time (0.5 [s]) "
          "is "
          "equal to the 'Delay Before Trigger' time (0.5 [s])."}},
        {[](S& s) {
             // The same equal times as in the row before, but the channel also opens the alarm
             // page. That part still works, so the text has to tell the two effects apart instead
             // of calling the channel unreliable as a whole.
             const Item logic = timed(s, 500, 500);
             s.setup->part<AlarmTriggerModel>().setTrigger(*unifiedChannelOfItem(logic), true);
         },
         {"W: Logic Channel 'L' will trigger the alarm page but it will not trigger warning messages: "
          "'Retrigger After' time (0.5 [s]) is equal to the 'Delay Before Trigger' time (0.5 [s])."},
         DISPLAY_KLX_JW7},
        {[](S& s) { S::sensorOf(timed(s, 0, 0))->remove(); },
         {"E: Logic Channel 'L' invalid sensor configuration.",
          "E: Missing sensor definition \"L\" on channel \"L\".",
          "E: Output \"L\" is not associated with a sensor"}},
        {[](S& s) { onByte(s, Less, 10); }, {}},
        {[](S& s) { onByte(s, Equal, 3); }, {}},
        {[](S& s) { onByte(s, Greater, 300); },
         {"W: Logic Channel 'L' condition with limit 300 will not fire for any possible input value (0 ... "
          "255) "
          "on row 1"}},
        {[](S& s) { onByte(s, GreaterEqual, 0); },
         {"W: Logic Channel 'L' condition with limit 0 will always be active on row 1"}},
        {[](S& s) { s.logic("K", onByte(s, Less, 10), Greater, 1); },
         {"W: Logic Channel 'K' condition with limit 1 will not fire for any possible input value (0 ... 1) "
          "on "
          "row 1"}},
        {[](S& s) { s.logic("K", onByte(s, Less, 10), Equal, 1); }, {}},
        {[](S& s) { onByte(s, NotEqual, 3.25); },
         {"W: Logic Channel 'L' condition will always fire due to floating point rounding errors (3 vs 3.25) "
          "on "
          "row 1"}},
        {[](S& s) { S::conditionOf(onByte(s, Equal, 3.25))->insertValueT<double>(VID_TOLERANCE, 0.5); }, {}},
        {[](S& s) { onByte(s, Equal, -1); },
         {"W: Logic Channel 'L' condition with limit -1 will not fire for any possible input value (0 ... "
          "255) on row 1"}},
        {[](S& s) { onByte(s, NotEqual, 256); },
         {"W: Logic Channel 'L' condition with limit 256 will always be active on row 1"}},
        {[](S& s) { S::conditionOf(onByte(s, Equal, -1))->insertValueT<double>(VID_TOLERANCE, 1); }, {}},
        {[](S& s) {
             // A formula can widen the range: 255 times 100 is far above 300. The check must not
             // take the range of A for that of M, and so stays silent where it can't know better.
             const Item product = s.channel(TID_MATHS, "M", s.received("A").channelItem());
             setMathScript(S::sensorOf(product).get(), "$1 * 100");
             s.logic("L", product, Greater, 300);
         },
         {}},
    });
}

// Units clash in three places: between a sensor and its display, between a channel and its input,
// and between a calculation per second and an input per hour. Lap timing and Speed Input also ask
// for a certain quantity.
TEST_F(SetupChecks, TellOfUnitsThatDoNotFit) {
    expectMessages({
        {[](S& s) {
             // The scalar has no units at all, so there is nothing to convert from. This differs
             // from the next row, where both sides have units, but of different quantities.
             unifiedChannelOfItem(s.scalar("A"))->overrideDisplayUnits(UnitID::fromText("speed:mph"));
         },
         {"W: Display unit conversion cannot be applied on channel \"A\".  The sensor output units are not "
          "defined."}},
        {[](S& s) {
             // The display units come first, while the signal has no units yet. The clash arises
             // with the second call, so it has to be judged by the state after the step.
             const CanSetupSignal signal = s.received("A");
             signal.unifiedChannel()->overrideDisplayUnits(UnitID::fromText("speed:mph"));
             signal.scaling().setUnits(UnitID::fromText("distance:km"));
         },
         {"W: Display unit type mismatch on channel \"A\".  The display unit quantity \"speed\" does not "
          "match "
          "the sensor output quantity \"distance\"."}},
        {[](S& s) {
             // The units belong to the input of B and not to its output. "speed:mph" asks for a
             // conversion that a source in kilometres can't give.
             const CanSetupSignal signal = s.received("A");
             signal.scaling().setUnits(UnitID::fromText("distance:km"));
             setInputUnits(*s.scalar("B", signal.channelItem()), UnitID::fromText("speed:mph"));
         },
         {"W: Input unit type mismatch on channel \"B\".  Its input has the units \"km\", which can't be "
          "converted to \"mph\"."}},
        {[](S& s) {
             // The integrator adds up its input once for each second of time. At a steady 3600 L/h
             // one litre flows in a second, but the sum would grow by 3600, so the result isn't in
             // litres.
             const CanSetupSignal signal = s.received("A");
             signal.scaling().setUnits(UnitID::fromText("volume_flow:L/h"));
             const Item used = s.channel(TID_INTEGRATOR, "Used", signal.channelItem());
             setSensorUnits(*used, UnitID::fromText("volume:L"));
         },
         {"W: Channel \"Used\" calculates per second: input in \"L/h\" doesn't give \"L\"."}},
        {[](S& s) {
             // None of these sums has units of its own, so the input alone decides. Flow, speed
             // and revolutions are given per hour or minute and are told of. Power in kW is per
             // second by definition, as kW times seconds gives kJ, and has to stay silent.
             const CanSetupSignal flow = s.received("A"), speed = s.received("B"), power = s.received("C"),
                                  engine = s.received("D");
             flow.scaling().setUnits(UnitID::fromText("volume_flow:L/h"));
             speed.scaling().setUnits(UnitID::fromText("speed:km/h"));
             power.scaling().setUnits(UnitID::fromText("power:kW"));
             engine.scaling().setUnits(UnitID::fromText("angular_speed:rpm"));
             for (const CanSetupSignal& signal : {flow, speed, power, engine})
                 s.channel(TID_INTEGRATOR, ("Sum " + signal.name().toUtf8()).c_str(), signal.channelItem());
             // The same flow, but the input is converted to L/s before it is summed. This is the
             // way out for the user, so it must not be told of.
             setInputUnits(*s.channel(TID_INTEGRATOR, "Converted", flow.channelItem()),
                           UnitID::fromText("volume_flow:L/s"));
         },
         {"W: Channel \"Sum A\" calculates per second, but its input is in \"L/h\".",
          "W: Channel \"Sum B\" calculates per second, but its input is in \"km/h\".",
          "W: Channel \"Sum D\" calculates per second, but its input is in \"rpm\"."}},
        {[](S& s) { s.item("Speed Input")->setReference(RID_INPUT, s.scalar("A")); },
         {"E: Speed Input source 'A' does not have units of speed",
          "E: Odometer input 'Speed Input' does not have units of speed"},
         DISPLAY_JW6},
        {[](S& s) {
             // Temperature has no way to speed. Two messages follow from one cause: Speed Input
             // itself, and the odometer, which reads Speed Input and finds the units passed on
             // from the source.
             const CanSetupSignal signal = s.received("A");
             signal.scaling().setUnits(UnitID::fromText("temperature:C"));
             s.item("Speed Input")->setReference(RID_INPUT, signal.channelItem());
         },
         {"E: Speed Input source 'A [°C]' does not have units of speed",
          "E: Odometer input 'Speed Input [°C]' does not have units of speed"},
         DISPLAY_JW6},
        {[](S& s) {
             // The counterpart of the two rows before: with a unit of speed both messages must
             // stay away.
             const CanSetupSignal signal = s.received("A");
             signal.scaling().setUnits(UnitID::fromText("speed:kph"));
             s.item("Speed Input")->setReference(RID_INPUT, signal.channelItem());
         },
         {},
         DISPLAY_JW6},
        {[](S& s) { s.scalar("_LTM_DATA_COLLATOR_", s.scalar("A")); },
         {"E: Lap timing input 'A' does not have units of speed"}},
        {[](S& s) {
             // Two of the four inputs fit and two don't. Longitude is an angle, but in radians,
             // and the course has units of speed; both have to be in degrees. Speed in kph and
             // latitude in degrees are right and must not be told of.
             const Item laps = s.scalar("_LTM_DATA_COLLATOR_");
             const std::pair<const char*, const char*> inputs[] = {{"Speed", "speed:kph"},
                                                                   {"Long", "angle:rad"},
                                                                   {"Lat", "angle:deg"},
                                                                   {"Course", "speed:kph"}};
             // The reference numbers start at 1 and follow the order of the table, so moving a row
             // in it would hand the signal to another input of lap timing.
             for (uint16_t number = 1; const auto& [name, units] : inputs) {
                 const CanSetupSignal signal = s.received(name);
                 signal.scaling().setUnits(UnitID::fromText(units));
                 laps->setReference(number++, signal.channelItem());
             }
         },
         {"E: Lap timing input 'Long [rad]' has to be in degrees",
          "E: Lap timing input 'Course [km/h]' has to be in degrees"}},
    });
}

// Lap timing gets the value in the units the channel is displayed in, so a change of display units
// alone can spoil it. The test changes nothing about the sensor after the first step.
TEST_F(SetupChecks, TellOfLapTimingThatGetsOtherUnits) {
    S s(DISPLAY_JW6);
    const LapTimingSetup laps(*s.setup);
    const CanSetupSignal latitude = s.received("Lat"), speed = s.received("Speed");
    s.edit([&] {
        laps.ensureItems();
        laps.setInput(LapTimingSetup::Input::Speed, s.item("Speed Input")); // it has no input yet
        latitude.scaling().setUnits(UnitID::fromText("angle:deg"));
        laps.setInput(LapTimingSetup::Input::Latitude, latitude.channelItem());
    });
    EXPECT_EQ(s.newMessages(*s.setup), Texts());
    // The sensor still gives degrees, but the override turns what lap timing receives into
    // radians. The message shows these units and not those of the sensor.
    latitude.unifiedChannel()->overrideDisplayUnits(UnitID::fromText("angle:rad"));
    EXPECT_EQ(s.newMessages(*s.setup), Texts{"E: Lap timing input 'Lat [rad]' has to be in degrees"});
    // Passing the sensor units through ends the override, so degrees arrive again and the message
    // has to go without a change to lap timing.
    latitude.unifiedChannel()->setUnitsMode(ChannelUnitsMode::PassThrough);
    EXPECT_EQ(s.newMessages(*s.setup), Texts());
    // "Speed Input" without a source was tolerated, because it is merely not set up yet. A
    // received signal without units is a real source, and there the units are demanded.
    s.edit([&] { laps.setInput(LapTimingSetup::Input::Speed, speed.channelItem()); });
    EXPECT_EQ(s.newMessages(*s.setup), Texts{"E: Lap timing input 'Speed' does not have units of speed"});
}

// Gauges, events and notifications of a screen refer to channels, fonts and other screens. These
// rows check that a lost target is told of with the screen and gauge in front, and that leftovers
// the user never sees are dealt with quietly.
TEST_F(SetupChecks, KeepGaugesAndEventsWithTheirChannels) {
    expectMessages({
        {[](S& s) {
             // A hidden gauge without its channel is of no use to the user and is tidied away. As
             // a part of the edit this isn't reported; TellOfWhatWasTidiedInAFile shows the same
             // fault in a file, where it is.
             referToNothing(s.gauge(GAUGE_HIDDEN, "Gone", {}, PAGE_ALL_SCREENS), RID_CHANNEL), s.scalar("A");
         },
         {}},
        {[](S& s) {
             // The channel gets an event gauge and a key number, and the screen event is bound to
             // that number. When the event gauge loses its channel, the screen event is still
             // there with nothing to trigger it, so the message has to lead to screen 2 and name
             // the lost channel.
             KeypadEvents events(*s.setup);
             const uint8_t key = events.userEventForChannel(s.scalar("A"));
             events.findOrCreateKeypadEvent(2, EventEffectCode::RevertToPreviousScreen, key,
                                            EventKind::OutputEvent, {});
             referToNothing(events.eventGauges().front());
         },
         {"E: Screen 2: Event: Revert to previous screen (Missing channel 'Gone')"}},
        {[](S& s) {
             // The event sits on screen 2, and VID_COUNT holds the screen that it opens. The event
             // is sound in itself; it is the disabled screen 3 that makes it useless.
             KeypadEvents(*s.setup)
                 .findOrCreateKeypadEvent(2, EventEffectCode::OpenScreen, EventKey::Select, EventKind::Hold,
                                          {})
                 ->insertValueT<uint16_t>(VID_COUNT, 3);
             getPageItem(*s.setup, 3)->insertValueT<uint8_t>(VID_ENABLED, 0);
         },
         {"W: Screen 2: Event: Open screen 3 (this screen is disabled)"}},
        {[](S& s) { getPageItem(*s.setup, 3)->deleteItems(TID_KEYPAD_EVENT); },
         {"I+ Fixed button events on Screen 3"},
         DISPLAY_KLX_JW7},
        {[](S& s) { s.gauge(GAUGE_CAMERA, "Mirror"); },
         {"W: Unsupported Gauge: Gauge 'Camera: Camera' is not supported by the current display type."}},
        {[](S& s) { s.gauge(GAUGE_VALUE, "Value"); }, {"W: Screen 1: Value: Missing input"}},
        {[](S& s) {
             // One gauge loses three inputs at once. Each gets a message of its own that names the
             // input, since the user has to mend them one by one.
             const Item gauge = s.gauge(GAUGE_VALUE, "Value", s.scalar("A"));
             for (const uint16_t input : {RID_VISIBILITY_INPUT, RID_WARNING_1_SOURCE, RID_COLOUR_MODE_INPUT})
                 referToNothing(gauge, input);
         },
         {"W: Screen 1: Value: A: Visibility Input: Missing channel 'Gone'",
          "W: Screen 1: Value: A: Colour Input: Missing channel 'Gone'",
          "W: Screen 1: Value: A: Warning 1 Source: Missing channel 'Gone'"},
         DISPLAY_JW6},
        {[](S& s) {
             // Four warnings with the same source show four cases. The first has no comparator and
             // the second compares for equality without a tolerance, so both are told of. The
             // third has a tolerance of 0.5 and the fourth compares with "less", and both stay
             // silent.
             const Item gauge = s.gauge(GAUGE_VALUE, "Value", s.scalar("A"));
             const Item source = s.scalar("B");
             // The sources of the four warnings have consecutive reference numbers, so level 0 to
             // 3 reaches warning 1 to 4.
             for (int level = 0; level < 4; ++level)
                 gauge->setReference(uint16_t(RID_WARNING_1_SOURCE + level), source);
             gauge->insertValueT<uint8_t>(VID_WARNING_2_COMPARATOR, uint8_t(Comparator::Equal));
             gauge->insertValueT<uint8_t>(VID_WARNING_3_COMPARATOR, uint8_t(Comparator::Equal));
             gauge->insertValueT<double>(VID_WARNING_3_TOLERANCE, 0.5);
             gauge->insertValueT<uint8_t>(VID_WARNING_4_COMPARATOR, uint8_t(Comparator::Less));
         },
         {"W: Screen 1: Value: A: Warning 1 has no comparator, and is never active",
          "W: Screen 1: Value: A: Warning 2 is never active: '=' needs a tolerance"},
         DISPLAY_JW6},
        {[](S& s) {
             // No limit is set, and the outcome is that of a limit of 0. A byte is never less than
             // 0, so warning 1 can't come. It can be equal to 0, so "less or equal" on warning 2
             // is possible and isn't told of.
             const Item gauge = s.gauge(GAUGE_VALUE, "Value", s.scalar("A"));
             gauge->setReference(RID_WARNING_1_SOURCE, s.received("Oil").channelItem());
             gauge->insertValueT<uint8_t>(VID_WARNING_1_COMPARATOR, uint8_t(Comparator::Less));
             gauge->setReference(RID_WARNING_2_SOURCE, s.received("Fuel").channelItem());
             gauge->insertValueT<uint8_t>(VID_WARNING_2_COMPARATOR, uint8_t(Comparator::LessEqual));
         },
         {"W: Screen 1: Value: A: Warning 1 is never active: the range of 'Oil' is 0 ... 255"},
         DISPLAY_JW6},
        {[](S& s) {
             // The lost reference is on a line inside the graph. The message has to name the gauge
             // and the number of the line, counted from 1.
             const Item line = s.gauge(GAUGE_GRAPH, "Graph")->appendItem(TID_GROUP);
             referToNothing(line, RID_CHANNEL);
         },
         {"W: Screen 1: Graph: Gone: Line 1 Input: Missing channel 'Gone'"}},
        {[](S& s) { referToNothing(s.gauge(GAUGE_BITMAP, "Image"), RID_INPUT); },
         {"E: Screen 1: Image: Missing channel 'Gone'"}},
        {[](S& s) {
             // The text has a letter outside ASCII, which is where bitmap and vector fonts can
             // disagree. Two gauges show it, one with each kind of font, and this gives the
             // conflict. The second message is separate: the vector font was named, but never
             // embedded in the setup.
             const Item text = s.channel(TID_BIT_STRING, "T", s.scalar("A"));
             S::sensorOf(text)->firstItem(TID_GROUP)->setUtf8(VID_VARSTR, "Öl");
             for (const bool isVector : {false, true}) {
                 const Item gauge = s.gauge(GAUGE_TEXT_INPUT, "Text", text);
                 gauge->setUtf8(VID_FONT, "Arial");
                 gauge->insertValueT<bool>(VID_ANTI_ALIASED_FONT, isVector);
             }
         },
         {"W: Charset Conflict: Channel 'T' is used by some gauges that use bitmap fonts and some that use "
          "vector fonts. This may result in incorrect characters being displayed.",
          "E: Screen 1: Value Text: T: The vector font 'Arial' is missing"},
         DISPLAY_JW6},
        {[](S& s) {
             // Fills three gauges with 48, 48 and 33 different letters: 0x400 to 0x42F, 0x430 to
             // 0x45F and 0x460 to 0x480. That makes 129, and one letter is expected to find no
             // room, the last one. The count must therefore run over all gauges together, not over
             // each alone.
             for (const wchar_t first : {0x400, 0x430, 0x460}) {
                 std::wstring letters;
                 for (wchar_t letter = first; letter < first + 48 && letter <= 0x480; ++letter)
                     letters += letter;
                 const Item gauge = s.gauge(GAUGE_TEXT, "Text");
                 gauge->setUtf8(VID_FONT, "Arial");
                 gauge->setString(VID_VARSTR, letters);
             }
         },
         {"W: The display has no room for these letters in bitmap fonts, and shows blanks: Ҁ. "
          "Vector fonts show all letters."}},
    });
}

// Makes the notification "N" together with a gauge that shows it. Without the gauge, tests would
// also get the message that the notification never appears. The returned object lets the caller
// give the row a condition, which is left out here.
NotificationMessages addNotification(S& s, const char* label) {
    const NotificationMessages messages(s.channel(TID_ERROR_STRING, "N"));
    s.gauge(GAUGE_VALUE, "Shown", s.item("N"));
    // Row 0 has to exist before its label is set. The channel may already bring a first message
    // with its type, so one is added only to an empty list.
    if (messages.count() == 0) messages.addMessage();
    messages.setText(0, NotificationMessages::Text::Label, label);
    return messages;
}

// Sets the mode of the first low side driver, which the messages call "LSD 1". It needs a display
// type that has such outputs, since front() of an empty list is undefined; the callers here use
// DISPLAY_JW6.
DriverOutput drive(S& s, OutputDriveMode mode) {
    DriverOutput driver = DriverOutput::listAll(*s.setup).front();
    driver.setMode(mode);
    return driver;
}

// Takes the frequency from a channel and the duty from a fixed number. With a duty of 0 the output
// never switches on, whatever the frequency is; 50 is the sound counterpart.
void switchByFrequency(S& s, uint16_t duty) {
    const DriverOutput driver = drive(s, OutputDriveMode::VariableFrequency);
    driver.setFrequencyInput(s.scalar("A"));
    driver.setDuty(duty);
}

// Binds the effects to the channel of the menu. The key and the kind of press are the same each
// time, as the check asks which effects can be triggered and on which screen. By default the
// events apply to all screens.
void triggerMenu(S& s, std::initializer_list<EventEffectCode> effects, uint16_t screen = PAGE_ALL_SCREENS) {
    for (const EventEffectCode effect : effects)
        KeypadEvents(*s.setup).findOrCreateKeypadEvent(screen, effect, EventKey::Up, EventKind::Click,
                                                       s.setup->getMenuChannelItem());
}

// Makes a menu with one entry for each number, where the number is the screen that the entry
// opens. Repeated numbers are allowed and give several entries, which decides whether the menu has
// to be moved through at all.
void addMenu(S& s, std::initializer_list<uint16_t> screens) {
    const Item menu = s.gauge(GAUGE_MENU, "Menu", s.setup->getMenuChannelItem());
    menu->insertValueT<uint16_t>(VID_SIZEY, 200);
    for (const uint16_t screen : screens) {
        const Item entry = menu->appendItem(TID_GROUP);
        entry->setUtf8(VID_VARSTR, "Pit");
        entry->insertValueT<uint16_t>(VID_IDNUM, screen);
    }
}

// Collects what looks complete on the screen but never does anything: notifications without a
// condition, timers that nothing starts, sums without an input, outputs that never switch on,
// menus without buttons and GPS laps without a position.
TEST_F(SetupChecks, TellOfAlarmsThatTheDriverNeverGets) {
    expectMessages({
        {[](S& s) { addNotification(s, "BRAKES"); },
         {"W: Notification 'N': The message on row 1 has no input, so that it never comes."}},
        {[](S& s) {
             // Now the row has its condition, so the first message stays away. Deleting the gauges
             // of screen 1 takes the one that showed "N", which leaves the other reason for
             // silence.
             addNotification(s, "BRAKES").setInput(0, NotificationMessages::Input::Condition, s.scalar("A"));
             getPageItem(*s.setup, 1)->deleteItems(TID_GAUGE);
         },
         {"W: Notification 'N' never appears, as no gauge has it as its input."}},
        {[](S& s) {
             // Three timers in three situations. "Idle" is used by nothing and isn't worth a
             // message. "Started" has an event that toggles it. "Never" is used too, but its only
             // event is a reset, which doesn't set a timer going, so it is the one that is told
             // of.
             s.channel(TID_STOPWATCH, "Idle");
             // The names pick the timer by their first letter: "Stint" reads "Never" and "Pit"
             // reads "Started".
             for (const char* const name : {"Stint", "Pit"})
                 s.scalar(name, s.channel(TID_JW_TIMER_SSR, *name == 'S' ? "Never" : "Started"));
             KeypadEvents(*s.setup).findOrCreateKeypadEvent(1, EventEffectCode::Toggle, EventKey::Up,
                                                            EventKind::Click, s.item("Started"));
             KeypadEvents(*s.setup).findOrCreateKeypadEvent(1, EventEffectCode::Reset, EventKey::Up,
                                                            EventKind::Click, s.item("Never"));
         },
         {"W: Timer \"Never\" never runs, as nothing starts it."}},
        {[](S& s) {
             // A sum is told of only where it is used, by a gauge or by a logic channel. The
             // interval trip is used as well, but its raw channel gets an input, so it counts and
             // must not appear.
             s.gauge(GAUGE_VALUE, "Used", s.item("FuelTotalLap"));
             s.logic("Far", s.item("TotalTrip"), Comparator::Greater, 5);
             s.item("IntTripRaw")->setReference(RID_INPUT, s.scalar("A"));
             s.gauge(GAUGE_VALUE, "Trip", s.item("IntervalTrip"));
         },
         {"W: \"TotalTrip\" doesn't count, as Speed / Odometer has no Distance Input.",
          "W: \"FuelTotalLap\" doesn't count, as Speed / Odometer has no Fuel Input."},
         DISPLAY_JW6},
        {[](S& s) { s.gauge(GAUGE_VALUE, "Used", s.item("FuelTotalLap")); }, {}, DISPLAY_WZN8E},
        {[](S& s) { switchByFrequency(s, 0); },
         {"W: Low Side Driver \"LSD 1\" is never on, as its duty is 0."},
         DISPLAY_JW6},
        {[](S& s) { switchByFrequency(s, 50); }, {}, DISPLAY_JW6},
        {[](S& s) { drive(s, OutputDriveMode::VariableDuty); },
         {"W: Low Side Driver \"LSD 1\" has no input."},
         DISPLAY_JW6},
        {[](S& s) { drive(s, OutputDriveMode::VariableDuty).setInputChannel(s.scalar("A")); },
         {"W: Low Side Driver \"LSD 1\" has no frequency."},
         DISPLAY_JW6},
        {[](S& s) {
             // The complete arrangement, with a channel for the duty and a fixed frequency. It
             // shows that the two messages of the rows before have no other cause.
             const DriverOutput driver = drive(s, OutputDriveMode::VariableDuty);
             driver.setInputChannel(s.scalar("A"));
             driver.setFrequency(100);
         },
         {},
         DISPLAY_JW6},
        {[](S& s) {
             // The duty is read in percent, but a logic channel gives 0 or 1. The pump would run
             // at 1 percent at most, although the user meant fully on.
             const DriverOutput pump = drive(s, OutputDriveMode::VariableDuty);
             pump.setInputChannel(s.logic("Hot", s.scalar("A"), Comparator::Greater, 90));
             pump.setFrequency(100);
         },
         {"W: Low Side Driver \"LSD 1\" has an input that sets its duty in percent, and is never above 1."},
         DISPLAY_JW6},
        {[](S& s) { drive(s, OutputDriveMode::VariableDutyAndFrequency).setInputChannel(s.scalar("A")); },
         {"W: Low Side Driver \"LSD 1\" has no frequency."},
         DISPLAY_JW6},
        {[](S& s) { addMenu(s, {1, 1}); },
         {"W: Screen 1: Menu: The driver can't use it, as nothing triggers Up, Down and Select"},
         DISPLAY_JW6},
        {[](S& s) {
             // Select on screen 1 works there. Up is triggered only on screen 2, which doesn't
             // help a menu on screen 1, so Up and Down are still told of. A menu with two entries
             // needs them; the next row has one entry and needs just Select.
             addMenu(s, {1, 1});
             triggerMenu(s, {EventEffectCode::MenuSelect}, 1);
             triggerMenu(s, {EventEffectCode::MenuUp}, 2);
         },
         {"W: Screen 1: Menu: The driver can't use it, as nothing triggers Up and Down"},
         DISPLAY_JW6},
        {[](S& s) { addMenu(s, {1}); },
         {"W: Screen 1: Menu: The driver can't use it, as nothing triggers Select"},
         DISPLAY_JW6},
        {[](S& s) {
             // Screens 1 and 2 can be opened, 3 is disabled and 300 doesn't exist, so two of the
             // four entries are told of. Down and Select without Up give no message: one direction
             // is enough to reach every entry.
             getPageItem(*s.setup, 3)->insertValueT<uint8_t>(VID_ENABLED, 0);
             addMenu(s, {1, 2, 3, 300});
             triggerMenu(s, {EventEffectCode::MenuDown, EventEffectCode::MenuSelect});
         },
         {"W: Screen 1: Menu: \"Pit\" opens screen 3 (this screen is disabled)",
          "W: Screen 1: Menu: \"Pit\" opens screen 300 (there is no such screen)"},
         DISPLAY_JW6},
        {[](S& s) {
             // The mode asks for a position, and the longitude is taken away on purpose. One
             // message covers the pair, as neither coordinate is of use without the other.
             const LapTimingSetup timing(*s.setup);
             timing.ensureItems();
             timing.setLapPredictMode(LapTimingSetup::Mode::Gps);
             timing.setInput(LapTimingSetup::Input::Longitude, nullptr);
         },
         {"W: Lap Timing Setup: GPS counts no laps without the channels of longitude and latitude."},
         DISPLAY_JW6},
        {[](S& s) {
             // Both inputs are set, so a check for empty inputs finds nothing. The first call
             // creates "Place" and the second finds it by its name, so their order matters.
             const LapTimingSetup timing(*s.setup);
             timing.ensureItems();
             timing.setLapPredictMode(LapTimingSetup::Mode::Gps);
             timing.setInput(LapTimingSetup::Input::Longitude, s.scalar("Place"));
             timing.setInput(LapTimingSetup::Input::Latitude, s.item("Place"));
         },
         {"W: Lap Timing Setup: GPS counts no laps, as longitude and latitude are the same channel."},
         DISPLAY_JW6},
        {[](S& s) {
             // On this display GPS can't count laps whatever the inputs are. Just this message is
             // expected, because advice about the inputs would be of no use.
             const LapTimingSetup timing(*s.setup);
             timing.ensureItems();
             timing.setLapPredictMode(LapTimingSetup::Mode::Gps);
         },
         {"W: Lap Timing Setup: GPS counts no laps on this display, which can't store tracks."},
         DISPLAY_HKVX4},
    });
}

// Follows a timer whose start event is removed and brought back. The timer itself isn't touched,
// so the check has to look at it again when an event elsewhere changes.
TEST_F(SetupChecks, TellOfAStartThatIsTakenAway) {
    CheckedSetup s(DISPLAY_JW6);
    Item start;
    s.edit([&] {
        s.scalar("Shown", s.channel(TID_JW_TIMER_SSR, "Stint"));
        s.item("Stint")->insertValueT<uint8_t>(VID_MINUTES, 40);
        start = KeypadEvents(*s.setup).findOrCreateKeypadEvent(1, EventEffectCode::Start, EventKey::Up,
                                                               EventKind::Click, s.item("Stint"));
    });
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
    // The event was kept in a variable outside the first edit so that it can be removed here as a
    // step of its own, which the undo below then takes back.
    s.edit([&] { start->remove(); });
    EXPECT_THAT(s.newMessages(*s.setup),
                testing::ElementsAre("W: Timer \"Stint\" never runs, as nothing starts it."));
    s.history.undo();
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
}

// Sends a channel in the message "Out" on the first port. One channel goes in, so the front of the
// returned list is its signal. The format stays the default, which isn't DBC, as the message about
// counters and CRC shows.
CanTransmitSignal sentByte(S& s, const Item& channel) {
    const auto message = CanTransmitMsg::createOnPort(*s.setup, {}, 0);
    message.setName("Out");
    return message.addChannelSignals(-1, std::array{channel}).front();
}

// The same with a new scalar channel "A", which has no units and no known range. It must not be
// used where the setup already has another channel "A" that is meant.
CanTransmitSignal sentByte(S& s) {
    return sentByte(s, s.scalar("A"));
}

// The first rows test the edges of what a display may receive. Standard identifiers may go from
// 0x400 to 0x4FF and extended ones must be 0x103, so 0x4FF and extended 0x103 pass. Swapping the
// kinds makes 0x103 and 0x400 fail, which shows that the two ranges are kept apart.
TEST_F(SetupChecks, TellOfWhatCannotBeReceivedOrSent) {
    using quor::CanId;
    expectMessages({
        {[](S& s) { s.received("A").setCanId(CanId::standard(0x4FF)); }, {}, DISPLAY_WZN8D},
        {[](S& s) { s.received("A").setCanId(CanId::extended(0x103)); }, {}, DISPLAY_WZN8D},
        {[](S& s) { s.received("A").setCanId(CanId::standard(0x103)); },
         {"E: CAN Source 'A' CAN ID is not in the range 0x400-0x4FF allowed by regulations."},
         DISPLAY_WZN8D},
        {[](S& s) { s.received("A").setCanId(CanId::extended(0x400)); },
         {"E: CAN Source 'A' Extended CAN ID is not in the range 0x103-0x103 allowed by regulations."},
         DISPLAY_WZN8D},
        {[](S& s) { s.received("A").setCanId(CanId::standard(0x410)); },
         {"E: CAN Source 'A' CAN ID 0x410 may not be configured on this display."},
         DISPLAY_WZN_700},
        {[](S& s) {
             // The signal knows its multiplexor value, but the length of the multiplexor is
             // deleted. There is a multiplexor in the message to take it from, so this can be
             // repaired. In the next row there is none, and the user has to act.
             s.received("Mux").multiplexing().set({CanMultiplexor::Mode::Multiplexor});
             const CanSetupSignal signal = s.received("A");
             signal.multiplexing().set(CanMultiplexor::multiplexed(1));
             signal.sourceItem()->deleteValue(VID_CAN_MULTIPLEX_LENGTH);
         },
         {"W+ Fixed multiplex setup on CAN source 'A'"}},
        {[](S& s) { s.received("A").multiplexing().set(CanMultiplexor::multiplexed(1)); },
         {"W: CAN Source 'A' is read in every frame of its message, as the display isn't told where the "
          "multiplexor is."}},
        {[](S& s) {
             // Four bits hold 0 to 15. A waits for 15 and can be received, while B waits for 16,
             // which this multiplexor can't be.
             const CanSetupSignal multiplexor = s.received("Mux");
             multiplexor.place().setBitLength(4);
             multiplexor.multiplexing().set({CanMultiplexor::Mode::Multiplexor});
             s.received("A").multiplexing().set(CanMultiplexor::multiplexed(15));
             s.received("B").multiplexing().set(CanMultiplexor::multiplexed(16));
         },
         {"W: CAN Source 'B' is never received: its multiplexor has 4 bits, and can't be 16."}},
        {[](S& s) { s.received("A").place().setBitOffset(56); }, {}},
        {[](S& s) { s.received("A").place().setBitOffset(3); },
         {"W: CAN Source 'A' lies beyond the 8 bytes of its frame."}},
        {[](S& s) { CanPortSetup(*s.setup, 0).setDataBitRate(100'000); },
         {"E: CAN Port 1: Data Bit Rate should match or exceed Bit Rate."},
         DISPLAY_JW6},
        {[](S& s) {
             // One port in both directions. Receiving and sending are told of separately, as the
             // user changes them in different places, although the same setting of the port mends
             // both.
             const CanSetupSignal received = s.received("A");
             received.setCanFd(true);
             sentByte(s, received.channelItem()).message().setCanFd(true);
         },
         {"E: Port 1 receives CAN FD messages, but CAN FD is disabled.",
          "E: Port 1 sends CAN FD messages, but CAN FD is disabled."},
         DISPLAY_JW6},
        {[](S& s) {
             // Setting a data bit rate above the bit rate is what enables CAN FD on the port, so
             // the same received message is now fine.
             s.received("A").setCanFd(true);
             CanPortSetup(*s.setup, 0).setDataBitRate(2'000'000);
         },
         {},
         DISPLAY_JW6},
        {[](S& s) {
             // The units of the sent signal are those its input is converted to. The clash comes
             // with the last line, where the source gets units of distance, and the message names
             // the signal as "Out: A".
             const CanSetupSignal received = s.received("A");
             sentByte(s, received.channelItem()).setUnits(UnitID::fromText("speed:mph"));
             received.scaling().setUnits(UnitID::fromText("distance:km"));
         },
         {"W: Input unit type mismatch on channel \"Out: A\".  Its input has the units \"km\", which can't "
          "be "
          "converted to \"mph\"."}},
        {[](S& s) {
             // Units and export units agree, so nothing is told. The next row differs in the
             // export units alone.
             const CanTransmitSignal bar = sentByte(s);
             bar.setUnits(UnitID::fromText("pressure:bar"));
             bar.setExportUnits("bar");
         },
         {}},
        {[](S& s) {
             // The export units are a label for others who read the message and convert nothing.
             // The values leave in bar, so a label of kPa would mislead the receiver.
             const CanTransmitSignal signal = sentByte(s);
             signal.setUnits(UnitID::fromText("pressure:bar"));
             signal.setExportUnits("kPa");
         },
         {"W: CAN transmit signal 'A' on message 'Out' is sent in bar, but its Export Units are kPa."}},
        {[](S& s) { setReferenceByName(*sentByte(s).item(), RID_INPUT, TID_OUTPUT, "__cantx_signal_9"); },
         {"E: Reference to missing channel \"Unsigned_Int16_LE\" from \"Out\"."}},
        {[](S& s) { sentByte(s).item()->deleteValue(VID_POS); },
         {"W+ Fixed CAN transmit signal data specification on message 'Out', channel A"}},
        {[](S& s) {
             // Turns a plain signal into a CRC and spoils its position and its source. Four checks
             // find something, each for its own reason. Two texts end right after "channel ",
             // because the source they would name has been taken away.
             const CanTransmitSignal signal = sentByte(s);
             signal.setType(CanTransmitType::Crc);
             signal.item()->insertValueT<uint16_t>(VID_POS, 8);
             signal.setSourceChannel(nullptr);
         },
         {"W: CAN transmit signal has an invalid bit layout or exceeds DLC on message 'Out', channel ",
          "E: CAN transmit CRC configuration is invalid on message 'Out'",
          "E: CAN transmit counter and CRC signals require DBC format on message 'Out'",
          "E: CAN transmit signal does not have an input channel, even special values such as 'version' "
          "require "
          "an input channel to be specified even if its value is unused.  Message 'Out', channel "}},
    });
}

// XCP needs two identifiers of its own on the port. The test moves them about while one received
// message stays at 0x100.
TEST_F(SetupChecks, TellOfIdentifiersThatXcpHasToShare) {
    using quor::CanId;
    CheckedSetup s(DISPLAY_JW6);
    const CanPortSetup port(*s.setup, 0);
    s.edit([&] { s.received("Revs").setCanId(CanId(0x100)); });
    // Each call replaces the identifiers of the call before, so the messages that it returns are
    // about the new pair alone.
    const auto enable = [&](uint32_t deviceTx, uint32_t deviceRx) {
        s.edit([&] { port.enableXcp(CanId(deviceTx), CanId(deviceRx)); });
        return s.newMessages(*s.setup);
    };
    EXPECT_THAT(enable(0x700, 0x701), IsEmpty());
    // 0x100 belongs to "Revs". Just the clash on this identifier is told, as 0x701 is still free.
    EXPECT_THAT(enable(0x100, 0x701),
                testing::ElementsAre("W: CAN Port 1: another message has the Device TX ID of XCP, 0x100."));
    // Both are free on the bus, but equal to each other, so the two directions couldn't be told
    // apart.
    EXPECT_THAT(enable(0x700, 0x700),
                testing::ElementsAre("W: CAN Port 1: XCP has one CAN ID for both directions."));
    s.edit([&] { port.disableXcp(); });
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
}

// A message that is sent under an identifier that is also received on the same port is told of.
// The test varies the port, the identifier, whether the message is enabled and whether it has
// signals, and finds out which of them count.
TEST_F(SetupChecks, TellOfAMessageThatIsSentAndReceived) {
    using quor::CanId;
    CheckedSetup s(DISPLAY_JW6);
    const std::string both =
        "W: CAN transmit message 'Out' has the CAN ID of 'Revs', which is received on port 1";
    const auto messages = [&] { return s.newMessages(*s.setup); };
    s.edit([&] {
        // "Revs" is received on the first port and "Other" on the second, so that equal
        // identifiers on different ports can be tried below.
        s.received("Revs").setCanId(CanId(0x100));
        s.received("Other", 1);
    });
    const CanTransmitMsg sent = sentByte(s).message();
    EXPECT_EQ(sent.canId(), CanId(0x101)) << "a free one";
    EXPECT_THAT(messages(), IsEmpty());
    sent.setCanId(CanId(0x4A0));
    EXPECT_THAT(messages(), IsEmpty()) << "0x4A0 comes on another port";
    // Now it is the received side that moves. The check has to look at sent messages again when a
    // received one changes, not just the other way round.
    CanSetupSignal(s.item("Revs")).setCanId(CanId(0x4A0));
    EXPECT_THAT(messages(), testing::ElementsAre(both));
    // A disabled message isn't sent and can't disturb. The undo below enables it again and must
    // bring the message back.
    sent.setEnabled(false);
    EXPECT_THAT(messages(), IsEmpty());
    s.history.undo();
    EXPECT_THAT(messages(), testing::ElementsAre(both));
    // Takes out the only signal. The frame still goes out under its identifier, so the clash
    // remains.
    sent.signalAt(0).remove();
    EXPECT_THAT(messages(), testing::ElementsAre(both)) << "an empty message is sent, too";
    // With the channel, the port no longer receives this identifier, and the clash is gone without
    // a change to the sent message.
    s.channels.findByName("Revs")->remove();
    EXPECT_THAT(messages(), IsEmpty());
}

// A CAN request is sent as well, so it follows the same rule as a sent message, but has its own
// text. The clash is made by moving the received signal to 0x101 and ended by moving the request
// to 0x102.
TEST_F(SetupChecks, TellOfARequestUnderAnIdentifierThatIsReceived) {
    using quor::CanId;
    CheckedSetup s(DISPLAY_JW6);
    const auto messages = [&] { return s.newMessages(*s.setup); };
    s.edit([&] { s.received("Revs").setCanId(CanId(0x100)); });
    const CanRequestItem request = CanRequestItem::create(*s.setup, {}, 0, CanId(0x101));
    EXPECT_THAT(messages(), IsEmpty());
    CanSetupSignal(s.item("Revs")).setCanId(CanId(0x101));
    EXPECT_THAT(messages(),
                testing::ElementsAre("W: CAN request 'CAN Request P1-1' has the CAN ID of 'Revs', which is "
                                     "received on port 1"));
    request.setCanId(CanId(0x102));
    EXPECT_THAT(messages(), IsEmpty());
}

// The gauge holds the name of its font, while the font itself is embedded elsewhere in the setup.
// Erasing it changes nothing in the gauge, so the check has to follow the name.
TEST_F(SetupChecks, FollowTheFontThatAGaugeKnowsByItsName) {
    CheckedSetup s(DISPLAY_JW6);
    const GaugeFont font = vectorFontOf(embedFont(*s.setup, fileOfFamily("DejaVu Serif")), 20);
    s.edit([&] { font.writeToItem(*s.gauge(GAUGE_TEXT, "Text")); });
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
    eraseFont(*s.setup, font.name);
    EXPECT_THAT(s.newMessages(*s.setup), testing::ElementsAre(testing::HasSubstr("The vector font")));
    // Erasing the font is a step that can be undone, and the font has to come back under the name
    // that the gauge still holds.
    s.history.undo();
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
}

// Fonts that this computer doesn't have are told of once for each font with the number of texts,
// instead of once for each gauge.
TEST_F(SetupChecks, CountTheTextsWhoseFontIsntInstalled) {
    CheckedSetup s;
    const GaugeFont race("Race Digital", 20);
    Item text, message;
    // Both ways a text can hold a font: the gauge itself, and a row inside a message gauge. Both
    // have to be counted, which makes 2.
    s.edit([&] {
        text = s.gauge(GAUGE_TEXT, "Text");
        message = s.gauge(GAUGE_TXT_MSG, "Message", s.scalar("A"))->appendItem(TID_GROUP);
        for (const Item& holder : {text, message}) race.writeToItem(*holder);
    });
    // The font that steps in depends on the computer the test runs on, so the expected text asks
    // the platform for it instead of naming one.
    const std::string standIn = platform::findStandIn("Race Digital");
    const auto told = [&](const char* texts) {
        return testing::ElementsAre(std::string("W: The font 'Race Digital' isn't installed, so ") + texts +
                                    " drawn in " + standIn + ", also on the display");
    };
    EXPECT_THAT(s.newMessages(*s.setup), told("2 texts are"));
    // With one text left the wording changes to the singular, so the count and the grammar are
    // both checked.
    s.edit([&] { text->remove(); });
    EXPECT_THAT(s.newMessages(*s.setup), told("1 text is"));
    s.edit([&] { GaugeFont("Arial", 20).writeToItem(*message); });
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty()) << "an equal font replaces Arial";
}

// Filters are items of their own between a gauge and its channel. When the gauge goes, nobody
// reads them, and they have to go in the same undo step.
TEST_F(SetupChecks, RemoveTheFiltersOfADeletedGaugeInItsStep) {
    CheckedSetup s;
    // Makes and deletes a first gauge before the hash is taken. Channel A and whatever else a
    // first gauge leaves in the setup are then part of both states, and the comparison is about
    // the filters alone.
    s.edit([&] { s.gauge(GAUGE_VALUE, "Value", s.scalar("A"))->remove(); });
    const uint64_t before = treeHash(*s.setup);
    Item gauge;
    s.edit([&] {
        gauge = s.gauge(GAUGE_VALUE, "Value", s.item("A"));
        // Each filter is put into the same chain, so removing the last reader has to work its way
        // along 12 of them and not just take the nearest.
        for (int count = 0; count < 12; ++count) InputModifierChain(gauge, RID_CHANNEL).addFilter();
    });
    EXPECT_TRUE(isOneUndoStep(*s.setup, [&] { s.edit([&] { gauge->remove(); }); }));
    // Equal hashes mean that not one filter or reference was left behind.
    EXPECT_EQ(treeHash(*s.setup), before);
}

// Creating the volume channel makes it the source of "Audio Volume Text" by itself. Deleting the
// channel has to release that text in the same step and leave a setup that opens without a repair.
TEST_F(SetupChecks, LetTheTextOfTheVolumeOutliveItsChannel) {
    CheckedSetup s(DISPLAY_HKVX4);
    s.edit([&] { s.channel(TID_AUDIO_CONTROL, "Volume", s.scalar("Knob")); });
    EXPECT_EQ(s.item("Audio Volume Text")->getReference(RID_INPUT), s.item("Volume"));
    EXPECT_TRUE(isOneUndoStep(*s.setup, [&] { s.edit([&] { removeChannelItem(*s.item("Volume")); }); }));
    EXPECT_TRUE(reopensUnmodified(*s.setup));
}

// All shift lights read one channel. When it is removed, one message has to stand for them all, on
// display types whose LEDs are arranged differently, and the limits must survive.
TEST_F(SetupChecks, TellOnceOfTheChannelThatAllShiftLightsHaveLost) {
    for (const uint16_t display : {DISPLAY_OVX_L, DISPLAY_KLX_JW7, DISPLAY_QHW_43}) {
        SCOPED_TRACE(display);
        CheckedSetup s(display);
        auto& leds = s.setup->part<LEDSetup>();
        leds.changeType(leds.layout().ledGaugeType);
        LEDModel model(s.setup);
        s.edit([&] { model.setShiftLightSource(s.scalar("Rpm")); });
        // The first light comes on at 5000 and each further one 100 higher, so the light with
        // index 1 has 5100.
        model.calculateShiftLights(5000, 100);
        // Gives one LED another limit and colour than its neighbours, so that a single message is
        // expected even when the lights aren't uniform.
        const DisplayLED& first = model.rowAt({0, 0}); // on some displays, this is a side LED
        model.setShiftLightLimit(first, 9000);
        model.setColour(first, 1);
        EXPECT_TRUE(isOneUndoStep(*s.setup, [&] { s.channels.findByName("Rpm")->remove(); }));
        EXPECT_THAT(s.newMessages(*s.setup), testing::ElementsAre("E: Shift lights: Missing channel 'Rpm'"));
        // The limit calculated above is still there after the channel was lost, so the user can
        // choose another channel without setting the lights again.
        EXPECT_EQ(leds.shiftLightLimit(leds.layout().shift_lights.at(1)), 5100);
    }
}

// One LED leaves the row of shift lights for a channel of its own, and the others move on to
// another source. After that nothing should refer to "Rpm". A message would show that a limit has
// kept the former channel.
TEST_F(SetupChecks, KeepSilentAboutTheLimitOfAnLedThatHasAnotherChannel) {
    CheckedSetup s(DISPLAY_QHW_43);
    auto& leds = s.setup->part<LEDSetup>();
    leds.changeType(leds.layout().ledGaugeType);
    LEDModel model(s.setup);
    s.edit([&] { model.setShiftLightSource(s.scalar("Rpm")); });
    model.calculateShiftLights(5000, 100);
    s.edit([&] { model.setChannel(model.rowAt({2, 0}), s.scalar("Oil")); });
    s.edit([&] { model.setShiftLightSource(s.scalar("Speed")); });
    s.channels.findByName("Rpm")->remove();
    EXPECT_THAT(s.newMessages(*s.setup), testing::IsEmpty());
}

// Taking the input away from the channel behind a shift light leaves a light that can never work.
// It is removed within the edit, and the removal is told, as the user would otherwise wonder where
// the light has gone.
TEST_F(SetupChecks, SwitchOffAShiftLightThatNeverHadAnInput) {
    CheckedSetup s(DISPLAY_KLX_JW7);
    s.edit([&] { s.setup->part<LEDSetup>().populateShiftLights(5000, 100, s.scalar("Rpm")); });
    s.edit([&] { s.item("Auto_Shift_Light_1")->removeReference(RID_INPUT); });
    EXPECT_FALSE(s.item("Auto_Shift_Light_1"));
    EXPECT_THAT(s.newMessages(*s.setup), testing::ElementsAre("W+ Removed invalid shift lights."));
}

// The event manager selects pages by a channel. Losing it has to give one message that names "Page
// Select", although more than one check could come across the same reference.
TEST_F(SetupChecks, TellOnceOfTheChannelThatNoLongerSelectsPages) {
    CheckedSetup s(DISPLAY_JW34);
    const Item eventManager = s.setup->getEventManagerItem();
    s.edit([&] {
        setPageSelectChannel(eventManager, s.channel(TID_SCALAR, "Knob"),
                             isNativelyOneBased(s.setup->getDisplayType()));
    });
    // The result is dropped, as the messages before the removal aren't what is tested.
    s.newMessages(*s.setup);
    s.channels.findByName("Knob")->remove();
    EXPECT_THAT(s.newMessages(*s.setup),
                testing::ElementsAre("W: Reference to missing channel \"Knob\" from Page Select."));
}

// A logger needs something to start it and something to log. The test changes both conditions in
// turn and checks that the message names the one that is lacking.
TEST_F(SetupChecks, TellOfALoggerThatNothingStarts) {
    CheckedSetup s(DISPLAY_JW6);
    s.edit([&] {
        s.received("Oil");
        s.logic("Racing", s.item("Oil"), Comparator::Greater, 1);
    });
    const std::string idle = "W: Nothing starts the logger.";
    const auto lost = [](const std::string& name) {
        return "W: Reference to missing channel \"" + name + "\" from Logger.";
    };
    const auto messages = [&] { return s.newMessages(*s.setup); };
    const LoggerSetup logger(s.setup);
    // The channel gets a log rate first, so that the messages below are about starting the logger
    // and not about an empty log.
    LoggerChannel(s.item("Oil")->getChannel()).setRate(3);
    EXPECT_THAT(messages(), testing::ElementsAre(idle));
    logger.setLogAlways(true);
    EXPECT_THAT(messages(), IsEmpty());
    // The expected message shows that choosing a trigger ends the permanent logging set above. A
    // trigger that stops is of no use without one that starts, so the logger is idle again.
    logger.setTrigger(LoggerSetup::Trigger::Stop, s.item("Racing"));
    EXPECT_THAT(messages(), testing::ElementsAre(idle));
    logger.setTrigger(LoggerSetup::Trigger::Start, s.item("Racing"));
    EXPECT_THAT(messages(), IsEmpty());
    // No channel has a rate any more. A logger with nothing to log is told of as such, and
    // starting it, below with permanent logging, doesn't change that.
    LoggerChannel(s.item("Oil")->getChannel()).setRate(LoggerChannel::notLogged);
    const std::string empty = "W: The logger has nothing to log: no channel has a log rate.";
    EXPECT_THAT(messages(), testing::ElementsAre(empty));
    logger.setLogAlways(true);
    EXPECT_THAT(messages(), testing::ElementsAre(empty));
    // Takes back two steps, the permanent logging and the removed rate. The start trigger "Racing"
    // and the rate of "Oil" are then in force again, which the removal below relies on.
    s.history.undo();
    s.history.undo();
    s.channels.findByName("Racing")->remove();
    // The removed channel has two effects, a reference that leads nowhere and a logger that
    // nothing starts. ElementsAre also fixes their order.
    EXPECT_THAT(messages(), testing::ElementsAre(lost("Racing"), idle));
    s.history.undo();
    EXPECT_THAT(messages(), IsEmpty());
}

// The logger takes 256 messages of a port. With 258 identifiers of one signal each, two are left
// out, and the message has to give that number.
TEST_F(SetupChecks, CountWhatTheLoggerDoesNotTake) {
    CheckedSetup s(DISPLAY_JW6);
    LoggerSetup(s.setup).setLogAlways(true);
    const auto name = [](uint32_t id) { return "S" + std::to_string(id); };
    s.edit([&] {
        for (uint32_t id = 0; id < 258; ++id) s.received(name(id).c_str()).setCanId(quor::CanId(id));
    });
    // A step of its own after the channels exist, since each is looked up by its name to get a log
    // rate.
    s.edit([&] {
        for (uint32_t id = 0; id < 258; ++id)
            LoggerChannel(s.item(name(id).c_str())->getChannel()).setRate(3);
    });
    EXPECT_THAT(s.newMessages(*s.setup),
                testing::Contains("W: Port 1: Too many CAN messages have a log rate. Not logged: 2"));
    const RecordTable table = LoggerSetup(s.setup).recordTable();
    // Marks the edge: S255 is the 256th message and the last that is recorded, S256 is the first
    // that isn't.
    EXPECT_TRUE(LoggerChannel(s.item("S255")->getChannel()).isRecorded(table));
    EXPECT_FALSE(LoggerChannel(s.item("S256")->getChannel()).isRecorded(table));
    // Freeing two places at the front lets the last two move up, so the table is complete with
    // exactly 256 messages.
    s.edit([&] {
        for (const char* const freed : {"S0", "S1"})
            LoggerChannel(s.item(freed)->getChannel()).setRate(LoggerChannel::notLogged);
    });
    EXPECT_TRUE(LoggerSetup(s.setup).recordTable().isComplete());
    for (const std::string& text : s.newMessages(*s.setup)) EXPECT_EQ(text.find("Not logged"), text.npos);
}

// A limit is a bare number in the units of the input. When these change, the number has to be
// converted in the same undo step, or the channel would switch at another speed.
TEST_F(SetupChecks, KeepALimitInTheUnitsOfItsInput) {
    CheckedSetup s;
    s.edit([&] {
        s.received("Speed").scaling().setUnits(UnitID::fromText("speed:kph"));
        s.logic("Fast", s.item("Speed"), Comparator::Greater, 100);
        // This channel doesn't read the speed directly, but through a rate filter, so the change
        // of units has to be passed on along the chain to reach its limit.
        s.logic("Surely Fast", s.channel(TID_RATE_FILTER, "Smooth", s.item("Speed")), Comparator::Greater,
                100);
    });
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
    EXPECT_TRUE(isOneUndoStep(
        *s.setup, [&] { s.setup->part<UnitPreferences>().setUnits(UnitID::fromText("speed:mph")); }));
    // 100 km/h are 62.137 mph. The limit has changed as a number, but not as a speed.
    EXPECT_NEAR(LogicConditionList(s.item("Surely Fast")).limit(0), 62.137, 0.001);
    const LogicConditionList conditions(s.item("Fast"));
    EXPECT_NEAR(conditions.limit(0), 62.137, 0.001);
    EXPECT_THAT(messagesOf(*s.setup),
                Contains(StartsWith("W+ Updated Logic Channel 'Fast' limit (100 km/h => 62.137")));

    s.edit([&] {
        // Points the channel at the sensor behind "Speed" and gives a limit without units, as an
        // unusual file might. The reference is led back to the channel, and the limit of 200 km/h
        // becomes 124.274 mph, since "Speed" is displayed in mph.
        s.item("Fast")->setReference(RID_INPUT, s.item("Speed:Sensor"));
        conditions.setLimitUnits(0, {});
        conditions.setLimit(0, 200);
    });
    EXPECT_NEAR(conditions.limit(0), 124.274, 0.001);
    EXPECT_THAT(
        messagesOf(*s.setup),
        Contains("W+ Logic Channel 'Fast' input implicitly changed on row 1 (Speed:Sensor => Speed)"));
}

// A filter that cuts off at a maximum has to keep it as a pressure when its units change. Going
// through several units and back also shows that nothing is converted twice.
TEST_F(SetupChecks, KeepTheLimitsOfAFilterThatGetsOtherUnits) {
    CheckedSetup s;
    s.edit([&] {
        s.received("Oil").scaling().setUnits(UnitID::fromText("pressure:kPa"));
        s.channel(TID_LIMIT_FILTER, "Smooth", s.item("Oil"));
    });
    UnifiedChannel& filter = *s.channels.findByName("Smooth");
    const auto maximum = [&] { return filter.sensorItem()->getValueOr<double>(VID_MAX, 0); };
    s.edit([&] { filter.sensorItem()->insertValueT<double>(VID_MAX, 500); });
    // Each step starts from the result of the one before: 500 kPa are 5 bar, 5 bar are 72.5189
    // psi, and these are 500 kPa again. A step that converted from the first units would miss
    // these numbers.
    const std::pair<const char*, double> changes[] = {{"bar", 5}, {"psi", 72.5189}, {"kPa", 500}, {"bar", 5}};
    for (const auto& [unit, limit] : changes) {
        EXPECT_TRUE(isOneUndoStep(*s.setup, [&] { filter.setSensorUnits({unit, "pressure"}); }));
        EXPECT_NEAR(maximum(), limit, 1e-3) << unit;
    }
    // Only the display of the source changes now. The filter has units of its own, bar, so its
    // maximum must stay at 5.
    s.channels.findByName("Oil")->overrideDisplayUnits({"psi", "pressure"});
    EXPECT_NEAR(maximum(), 5, 1e-3);
}

/// The limits were set in the units of the former conversion.
TEST_F(SetupChecks, KeepTheLimitsOfAFilterWhoseChannelGetsAnotherConversion) {
    // The limit of 100 is set behind a conversion from km/h to mph. Other kinds of channels may do
    // without this conversion, and then the filter sees km/h again.
    CheckedSetup s;
    s.edit([&] { s.received("A").scaling().setUnits(UnitID::fromText("speed:km/h")); });
    UnifiedChannel* channel = nullptr;
    s.edit([&] { channel = unifiedChannelOfItem(s.scalar("Shown", s.item("A"))); });
    channel->setInputUnits(UnitID::fromText("speed:mph"));
    CheckedSetup::Item filter;
    s.edit([&] {
        filter = InputModifierChain(channel->item(), RID_INPUT).addFilter();
        changeSensorType(*filter, TID_LIMIT_FILTER);
        ChannelFilter::Params params(filter);
        params.limit.maximum.assign(100);
        ChannelFilter::apply(*ChannelFilter::typeOf(filter), params);
    });
    // The same channel goes through all kinds in turn, so each change starts from what the one
    // before has left. An error in one conversion would add up and show in the later ones.
    for (const uint16_t kind : {TID_BITMASK, TID_MATHS, TID_SCALAR, TID_FUNCTION, TID_INTEGRATOR}) {
        channel->changeSensorType(kind);
        const InputModifierChain input(channel->item(), RID_INPUT);
        // Stops the test if the filter was lost or doubled, since the next line reads the first
        // element.
        ASSERT_EQ(input.filters().size(), 1U) << kind;
        const double highest = input.filters()[0]->getReference(RID_SENSOR)->getValueOr<double>(VID_MAX, 0);
        // With a conversion stage the filter works in mph and keeps 100. Without one it works in
        // km/h, and the same speed is 160.934.
        EXPECT_NEAR(highest, input.conversionStage() ? 100 : 160.934, 0.001) << kind;
    }
}

// The entry "STOP" belongs to 121 °C. Whatever units the user prefers to see, the text must appear
// at the same temperature, and the selection of pictures must keep reading in °C.
TEST_F(SetupChecks, KeepTheTextsOfAChannelWhoseInputGetsOtherUnits) {
    CheckedSetup s;
    s.edit([&] {
        s.received("Oil").scaling().setUnits(UnitID::fromText("temperature:C"));
        const Item text = s.channel(TID_BIT_STRING, "Alarm", s.item("Oil"));
        BitStringItem(S::sensorOf(text)).appendEntry("STOP", 121);
        s.channel(TID_BITMAP_SEL, "Pictures", s.item("Oil"));
    });
    const Texts before = messagesOf(*s.setup);
    // Sets the value of the source and returns the text that "Alarm" makes of it. The channels are
    // looked up on each call, so that the result is that of the setup after the latest change of
    // units.
    const auto shown = [&](double value) {
        SetupChannel& alarm = *s.channels.findByName("Alarm")->setupChannel();
        setCurrentValue(*s.channels.findByName("Oil")->setupChannel(), value);
        return formatChannelValue(alarm, getCurrentValue(alarm));
    };
    EXPECT_EQ(shown(121), "STOP");
    UnitPreferences& preferences = s.setup->part<UnitPreferences>();
    // Without this, a change of the preferred units wouldn't reach the channels by itself, and the
    // loop would test nothing.
    preferences.setAutoApply(true);
    for (const char* const unit : {"temperature:F", "temperature:K", "temperature:C"}) {
        SCOPED_TRACE(unit);
        EXPECT_TRUE(isOneUndoStep(*s.setup, [&] { preferences.setUnits(UnitID::fromText(unit)); }));
        EXPECT_EQ(messagesOf(*s.setup), before);
        // The display may now show 249.8 °F or 394.15 K, but the entry is still found at 121 °C.
        EXPECT_EQ(shown(121), "STOP");
        // 49 °C are 120.2 °F, close to the number of the entry. No text may appear, as the entry
        // doesn't mean °F.
        EXPECT_EQ(shown(49), "");
        EXPECT_EQ(inputKind(s.item("Pictures")).unit, UnitID::fromText("temperature:C"));
    }
}

// A dial has the ends of its scale as numbers in the units of its channel. They are converted when
// the display units change, and this is told, because the scale may no longer end at a round
// number.
TEST_F(SetupChecks, TellOfTheDialWhoseScaleFollowsOtherUnits) {
    CheckedSetup s;
    s.edit([&] {
        s.received("Speed").scaling().setUnits(UnitID::fromText("speed:kph"));
        s.gauge(GAUGE_ROUND_TACHO, "Dial", s.item("Speed"))->insertValueT<double>(VID_MAX, 300);
    });
    const Texts before = messagesOf(*s.setup);
    s.edit([&] { s.channels.findByName("Speed")->overrideDisplayUnits(UnitID::fromText("speed:mph")); });
    EXPECT_THAT(messagesOf(*s.setup),
                Contains(StartsWith("W+ Updated limits of 'Screen 1: Dial' (300 km/h => 186.41")));
    s.history.undo();

    // A gauge from a setup with other units
    Item pasted;
    // The opposite direction: the channel is in kph, but the gauge brings limits that were made in
    // mph. The units noted on its reference tell which they are, so 186.411358 has to become 300
    // and the note has to become "speed:kph".
    s.edit([&] {
        pasted = s.gauge(GAUGE_ROUND_TACHO, "Pasted", s.item("Speed"));
        pasted->insertValueT<double>(VID_MAX, 186.411358);
        pasted->findReferenceItem(RID_CHANNEL)->setString(VID_UNITS, "speed:mph");
    });
    EXPECT_NEAR(pasted->getValueOr<double>(VID_MAX, 0), 300, 1e-4);
    EXPECT_EQ(pasted->findReferenceItem(RID_CHANNEL)->getString(VID_UNITS), "speed:kph");
}

// A tolerance is a difference and not a temperature. 100 °C become 212 °F with the offset of 32,
// but a width of 5 becomes 9 by the factor 1.8 alone; with the offset it would be 41.
TEST_F(SetupChecks, KeepTheWidthOfAToleranceInOtherUnits) {
    CheckedSetup s;
    s.edit([&] {
        s.received("Heat").scaling().setUnits(UnitID::fromText("temperature:C"));
        s.logic("Warm", s.item("Heat"), Comparator::Equal, 100);
    });
    const LogicConditionList conditions(s.item("Warm"));
    conditions.setTolerance(0, 5);
    s.channels.findByName("Heat")->overrideDisplayUnits(UnitID::fromText("temperature:F"));
    EXPECT_NEAR(conditions.limit(0), 212, 1e-6);
    EXPECT_NEAR(conditions.tolerance(0).value_or(0), 9, 1e-6);
}

// Besides the text, a message carries the item that a click should lead to. For a rule of the
// display's own LEDs this is the rule.
TEST_F(SetupChecks, LeadToTheLedRuleThatHasLostItsChannel) {
    CheckedSetup s(DISPLAY_JW6);
    const Item rule = s.ledRule("Hot");
    LEDRuleLogicModel(rule->itemAt(TID_CONDITION, 0)).setTermChannel(0, s.scalar("Oil"));
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
    s.channels.findByName("Oil")->remove();
    EXPECT_THAT(s.newMessages(*s.setup), testing::ElementsAre("E: LED rule 'Hot': Missing channel 'Oil'"));
    EXPECT_EQ(s.setup->getSetupCheck().rows().back()->location.node, rule);
    s.history.undo();
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());

    // This rule belongs to a row of LEDs drawn on a screen. There the message has to lead to the
    // gauge that holds it, since that is what the user can open.
    const Item gauge = s.gauge(GAUGE_ONSCREEN_LED, "Row");
    const Item drawn = addLedRule(*gauge->appendItem(TID_LED_GROUP), "Drawn");
    LEDRuleLogicModel(drawn->itemAt(TID_CONDITION, 0)).setTermChannel(0, s.scalar("Water"));
    s.channels.findByName("Water")->remove();
    EXPECT_THAT(s.newMessages(*s.setup), Contains("E: LED rule 'Drawn': Missing channel 'Water'"));
    EXPECT_EQ(s.setup->getSetupCheck().rows().back()->location.node, gauge);
}

// An LED lights if it has a colour and is in the mask of its rule. The test breaks these
// conditions for single LEDs, then for a whole rule that was pasted from another display.
TEST_F(SetupChecks, TellOfLedsThatStayDark) {
    CheckedSetup s(DISPLAY_JW6);
    const Item rule = addLedRule(*s.info->itemAt(TID_LED_GROUP, 0), "Hot");
    s.edit([&] {
        constexpr uint16_t off = 0, red = 1, fromChannel = 9;
        // Four LEDs, four cases. 1 has a colour and is in the mask, so it is fine. 3 has a colour
        // but isn't in the mask. 4 is off and outside the mask, which is no contradiction. 5 is in
        // the mask and takes its colour from a channel that was never chosen. The messages count
        // from 1, so 3 and 5 appear as S4 and S6.
        for (const auto& [led, colour] : {std::pair(1, red), {3, red}, {4, off}, {5, fromChannel}}) {
            const Item state = rule->itemAt(TID_CONDITION, 0)->appendItem(TID_STATE);
            state->insertValueT<uint16_t>(VID_IDNUM, uint16_t(led));
            state->insertValueT<uint16_t>(VID_FILL_COLOUR, colour);
        }
        // The mask has one bit for each LED that the rule controls, here 1 and 5. Leaving out 3 is
        // the point of the first message.
        rule->insertValueT<uint64_t>(VID_BITMASK_64, ledBit(1) | ledBit(5));
    });
    EXPECT_THAT(s.newMessages(*s.setup),
                testing::ElementsAre(
                    "W: LED rule 'Hot': LEDs with colours stay dark, as they aren't in its LED mask: S4",
                    "W: LED rule 'Hot': LEDs stay dark, as no channel was chosen for their colour: S6"));
    EXPECT_EQ(s.setup->getSetupCheck().rows().back()->location.node, rule);
    s.edit([&] { rule->remove(); });

    CheckedSetup wheel(DISPLAY_HFRW_43);
    // The rule lights LED 16, which this other display has on a button. The display it is pasted
    // into can't light it, so the paste leaves an empty mask and has to tell which LED was lost.
    const std::vector<char> copied = ledRulesToBytes({wheel.ledRule("Pit", 16)}); // a button's LED
    const Item pasted = pasteLedRules(*s.setup, s.info->itemAt(TID_LED_GROUP, 0), copied).front();
    const char* const lost = "W+ The rule 'Pit' can't light these LEDs on this display: BL4";
    EXPECT_THAT(
        s.newMessages(*s.setup),
        testing::ElementsAre("W: LED rule 'Pit': Its LED mask is empty, so that it lights nothing.", lost));
    // With an LED in the mask the next reason comes to light: that LED has no colour. One reason
    // is told at a time, while the note about the lost LED stays.
    s.edit([&] { pasted->changeValueT<uint64_t>(VID_BITMASK_64, ledBit(1)); });
    EXPECT_THAT(
        s.newMessages(*s.setup),
        testing::ElementsAre(lost, "W: LED rule 'Pit': Its LEDs have no colour, so that it lights nothing."));
    EXPECT_EQ(s.setup->getSetupCheck().rows().back()->location.node, pasted);
}

// After an edit, tidying is a part of the edit and isn't reported.
TEST_F(SetupChecks, TellOfWhatWasTidiedInAFile) {
    CheckedSetup s;
    s.edit([&] {
        s.channel(TID_LIMIT_FILTER, "Smooth", s.scalar("A"));
        s.scalar("Gone");
    });
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
    // What is done in here isn't tidied as an edit would be. The faults are first met when the
    // result is opened as a setup of its own, so the four repairs are reported.
    const auto opened = s.openedAfter([&] {
        // Four leftovers, one message each: a channel without its monitor gauge, a sensor whose
        // channel is gone, a hidden gauge that points nowhere and an event gauge that points
        // nowhere.
        findMonitorGauge(*s.item("Smooth"))->remove();
        s.item("Gone")->remove();
        referToNothing(s.gauge(GAUGE_HIDDEN, "Gone", {}, PAGE_ALL_SCREENS), RID_CHANNEL);
        KeypadEvents events(*s.setup);
        events.userEventForChannel(s.item("A"));
        referToNothing(events.eventGauges().front());
    });
    EXPECT_THAT(s.newMessages(*opened),
                testing::UnorderedElementsAre("I+ Added missing monitor gauge for \"Smooth\".",
                                              "I+ Removed dangling references from monitor gauge(s).",
                                              "I+ Removed dangling references from event gauge(s).",
                                              "I+ Removed unreferenced auto sensor \"Gone\"."));
}

// The rule is sound, but its group is shown on no screen. The message names the rule and the
// group's fault, and goes as soon as the group gets the page that stands for all screens.
TEST_F(SetupChecks, TellOfLedRulesThatStandOnNoScreen) {
    CheckedSetup s(DISPLAY_JW6);
    const Item group = addLedGroup(*s.setup, "WET");
    s.ledRule("Rain", 1, group);
    EXPECT_THAT(
        s.newMessages(*s.setup),
        testing::ElementsAre("W: LED rule 'Rain': Its group has no screens, so that it lights nothing."));
    setScreensOfGroup(*group, {PAGE_ALL_SCREENS});
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
}

// A rule without a colour usually lights nothing by mistake. It has a purpose, though, if it puts
// out an LED that a lower rule would light, so the check has to weigh the priorities.
TEST_F(SetupChecks, TellOfALedRuleWithoutColours) {
    CheckedSetup s(DISPLAY_JW6);
    const Item rule = s.ledRule("Oil"), state = rule->itemAt(TID_CONDITION, 0)->itemAt(TID_STATE, 0);
    s.edit([&] { state->insertValueT<uint16_t>(VID_FILL_COLOUR, 0); });
    const Texts dark{"W: LED rule 'Oil': Its LEDs have no colour, so that it lights nothing."};
    EXPECT_EQ(s.newMessages(*s.setup), dark);
    EXPECT_EQ(s.setup->getSetupCheck().rows().back()->location.node, rule);

    const Item other = s.ledRule("Pit");
    // With priority 5 "Oil" stands above "Pit", which lights the same LED. Being dark now has an
    // effect, so nothing is told.
    s.edit([&] { rule->changeValueT<uint16_t>(VID_PRIORITY, 5); });
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty()) << "it puts out the other one's LED";
    // "Pit" goes above it with 6, so there is nothing left for "Oil" to put out and the message
    // returns.
    s.edit([&] { other->changeValueT<uint16_t>(VID_PRIORITY, 6); });
    EXPECT_EQ(s.newMessages(*s.setup), dark);
}

// An alarm has a lower priority than a rule that always lights the same LED.
TEST_F(SetupChecks, TellOfLedRulesThatAreNeverSeen) {
    CheckedSetup s(DISPLAY_JW6);
    // "Shift" and "Oil" share LED 1, "Other" has LED 2. Only "Oil" gets a condition below; the
    // other two are always active and can hide a rule for good.
    const Item shift = s.ledRule("Shift", 1), other = s.ledRule("Other", 2), oil = s.ledRule("Oil", 1);
    LEDRuleLogicModel(oil->itemAt(TID_CONDITION, 0)).setTermChannel(0, s.scalar("Low"));
    const auto put = [&](const Item& rule, uint16_t priority) {
        s.edit([&] { rule->insertValueT<uint16_t>(VID_PRIORITY, priority); });
    };
    put(shift, 5);
    const Texts unseen{
        "W: LED rule 'Oil' is never seen, as its LEDs belong to rules that are always active and "
        "have a higher priority: Shift"};
    EXPECT_EQ(s.newMessages(*s.setup), unseen);
    EXPECT_EQ(s.setup->getSetupCheck().rows().back()->location.node, oil);

    // Gives "Oil" a second LED that "Shift" doesn't cover. The colour alone isn't enough; the bit
    // in the mask has to be added too, and the former bits are kept. A rule that shows on one LED
    // is seen.
    LEDStatesModel leds(oil->itemAt(TID_CONDITION, 0));
    leds.createProperty(2, LEDStatesModel::ColourColumn)->setStringValue("Red");
    s.edit([&] { oil->changeValueT<uint64_t>(VID_BITMASK_64, oil->getInteger(VID_BITMASK_64) | ledBit(2)); });
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
    // Now LED 2 is covered as well, by another rule. No single rule hides "Oil", but the two
    // together do, so the message has to name both.
    put(other, 5);
    EXPECT_THAT(s.newMessages(*s.setup), testing::ElementsAre(testing::EndsWith("priority: Shift, Other")));

    // An interpolated pattern doesn't count as lighting its LED all the time, so "Oil" may be seen
    // through it. Other messages may come from this change, so only the one about unseen rules is
    // excluded.
    const Item pattern = shift->itemAt(TID_CONDITION, 0);
    s.edit([&] { pattern->insertValueT<LEDPatternMode>(VID_INTERPOLATE, LEDPatternMode::Interpolate); });
    EXPECT_THAT(s.newMessages(*s.setup), testing::Not(testing::Contains(testing::HasSubstr("never seen"))));
    s.history.undo();
    // Above both rules with priority 6, "Oil" is seen whenever its condition holds.
    put(oil, 6);
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
}

// A byte reaches 255, so "greater than 254" is true for just one value and is accepted. "Greater
// than 255" is the first limit that no value can meet.
TEST_F(SetupChecks, TellOfLedLogicThatIsNeverTrue) {
    CheckedSetup s(DISPLAY_JW6);
    LEDRuleLogicModel logic(s.ledRule("Hot")->itemAt(TID_CONDITION, 0));
    logic.setTermChannel(0, s.received("Oil").channelItem());
    logic.setTermComparator(0, Comparator::Greater);
    logic.setTermLimit(0, 254);
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
    logic.setTermLimit(0, 255);
    const Texts idle{
        "W: LED rule 'Hot': A term of its logic is never true for any possible value of Oil (0 ... 255)."};
    EXPECT_EQ(s.newMessages(*s.setup), idle);
}

// Each term can be true by itself, but not together with the other. The check has to combine the
// ranges of terms that are joined by AND and read the same channel.
TEST_F(SetupChecks, TellOfConditionsThatExcludeEachOther) {
    CheckedSetup s(DISPLAY_JW6);
    const Item speed = s.received("Speed").channelItem();
    LEDRuleLogicModel logic(s.ledRule("Window")->itemAt(TID_CONDITION, 0));
    // Sets both terms and the operator between them, then compares the messages. The rule is
    // reused, so each call has to write every part of both terms; otherwise a value from the call
    // before would take part.
    const auto expect = [&](std::pair<Comparator, double> first, LogicOperator joint,
                            std::pair<Comparator, double> second, bool isTold) {
        for (const int row : {0, 1}) {
            logic.setTermChannel(row, speed);
            logic.setTermComparator(row, (row ? second : first).first);
            logic.setTermLimit(row, (row ? second : first).second);
            logic.setTermLogic(0, joint);
        }
        const Texts told{
            "W: LED rule 'Window': A condition is never true: no value of 'Speed' meets all terms "
            "that are joined by AND."};
        EXPECT_EQ(s.newMessages(*s.setup), isTold ? told : Texts()) << first.second << " " << second.second;
    };
    using enum Comparator;
    // Below 10 and above 50 exclude each other, but with OR either will do. From 10 upwards and up
    // to 10 leaves the single value 10, so it is possible, while 10 and 11 at once isn't.
    expect({Less, 10}, LogicOperator::And, {Greater, 50}, true);
    expect({Less, 10}, LogicOperator::Or, {Greater, 50}, false);
    expect({Greater, 10}, LogicOperator::And, {Less, 50}, false);
    expect({GreaterEqual, 10}, LogicOperator::And, {LessEqual, 10}, false);
    expect({Equal, 10}, LogicOperator::And, {Equal, 11}, true);

    // Makes the rule harmless first, since its last state, equal to 10 and to 11, would add a
    // message to those of the logic channel below.
    logic.setTermLogic(0, LogicOperator::Or);
    // The same contradiction in a logic channel, which has its own list of conditions and its own
    // text. No operator is set, and the message shows that conditions are joined by AND unless
    // told otherwise.
    const LogicConditionList conditions(s.logic("L", speed, Less, 10));
    conditions.addCondition();
    conditions.setInput(1, speed);
    conditions.setComparator(1, Greater);
    conditions.setLimit(1, 50);
    EXPECT_EQ(
        s.newMessages(*s.setup),
        Texts{"W: Logic Channel 'L' is never on: no value of 'Speed' meets all conditions that are joined "
              "by AND."});
    conditions.setLogic(0, LogicOperator::Or);
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
}

// An LED with a flash colour needs a rate to flash at. Without one it stays dark, although a
// colour is set. The names of the LEDs follow the colon and are left out of the comparison.
TEST_F(SetupChecks, TellOfLedsThatFlashWithoutARate) {
    CheckedSetup s(DISPLAY_JW6);
    const Item led = s.ledRule("Shift")->itemAt(TID_CONDITION, 0)->appendItem(TID_STATE);
    s.edit([&] {
        led->insertValueT<uint16_t>(VID_IDNUM, 1);
        led->insertValueT<uint16_t>(VID_FLASH_COLOUR, 1);
    });
    EXPECT_THAT(s.newMessages(*s.setup),
                testing::ElementsAre(StartsWith("W: LED rule 'Shift': LEDs with a flash colour stay dark, as "
                                                "their flash rate is Off: ")));
    s.edit([&] { led->insertValueT<uint16_t>(VID_MILLISECS, 100); });
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
}

// The simple LED setup without rules: a channel decides when an LED lights and a colour how. An
// LED with a channel and no colour is surely a mistake, while one without either is just unused.
TEST_F(SetupChecks, TellOfLedsWithAChannelAndNoColour) {
    CheckedSetup s(DISPLAY_JW6);
    auto& leds = s.setup->part<LEDSetup>();
    leds.changeType(leds.layout().ledGaugeType);
    LEDModel model(s.setup);
    // A copy, so that its name and place stay usable while the model changes.
    const DisplayLED led = model.rows().at(2);
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
    s.edit([&] { model.setChannel(led, s.scalar("Fuel low")); });
    EXPECT_THAT(s.newMessages(*s.setup),
                testing::ElementsAre("W: LEDs with a channel stay dark, as their colour is OFF: " +
                                     led.name.text().toUtf8()));
    model.setColour(led, 1);
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
}

// The same LED works in the simple setup. Switching to rules makes its channel and colour count
// for nothing until there is a rule, and the user may not notice that the tick has this effect.
TEST_F(SetupChecks, TellOfLedsThatWaitForRules) {
    CheckedSetup s(DISPLAY_JW6);
    auto& leds = s.setup->part<LEDSetup>();
    leds.changeType(leds.layout().ledGaugeType);
    LEDModel model(s.setup);
    const DisplayLED led = model.rows().at(2);
    s.edit([&] { model.setChannel(led, s.scalar("Fuel low")); });
    model.setColour(led, 1);
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
    // Changes only the kind of setup. The channel and the colour are still stored, which is what
    // tells this case from LEDs that were never set up.
    leds.changeType(leds.layout().ruleGaugeType);
    EXPECT_THAT(
        s.newMessages(*s.setup),
        testing::ElementsAre("W: LEDs with a channel stay dark, as \"Use Rule Based Setup\" is ticked "
                             "and there are no rules: " +
                             led.name.text().toUtf8()));
    EXPECT_EQ(s.setup->getSetupCheck().rows().back()->location.node, leds.ledGauge());
    // One rule is enough. The user has evidently moved on to rules, so the leftovers of the simple
    // setup are no longer worth a message.
    s.ledRule("Low");
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
}

// The same loss weighs differently by format: a warning in a DBC message, an error in a
// byte-aligned one. A factor on the signal must change neither the severity nor the item that the
// message leads to.
TEST_F(SetupChecks, LeadToTheSentSignalThatHasLostItsChannel) {
    constexpr const char* warning = "W: Reference to missing channel \"Oil\" from \"Out\".";
    constexpr const char* error = "E: Reference to missing channel \"Oil\" from \"Out\".";
    for (const auto& [format, isScaled, message] : {std::tuple{CanTransmitFormat::Dbc, false, warning},
                                                    {CanTransmitFormat::Dbc, true, warning},
                                                    {CanTransmitFormat::ByteAligned, false, error},
                                                    {CanTransmitFormat::ByteAligned, true, error}}) {
        SCOPED_TRACE(testing::Message() << message << (isScaled ? " scaled" : ""));
        CheckedSetup s(DISPLAY_JW6);
        CanTransmitSignal signal;
        s.edit([&] {
            const auto sent = CanTransmitMsg::createOnPort(*s.setup, {}, 0);
            sent.setFormat(format);
            sent.setName("Out");
            signal = sent.addChannelSignals(-1, std::array{s.scalar("Oil")}).front();
            // With a factor the signal may no longer read the channel directly. The lost channel
            // still has to be named as "Oil" and located at the signal.
            if (isScaled) signal.setDbcFactor(0.5);
        });
        // Guards the table: if the factor had switched the message to another format, the row
        // would test the wrong severity.
        ASSERT_EQ(signal.message().format(), format);
        EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
        s.channels.findByName("Oil")->remove();
        EXPECT_THAT(s.newMessages(*s.setup), testing::ElementsAre(message));
        EXPECT_EQ(s.setup->getSetupCheck().rows().back()->location.node, signal.item());
        s.history.undo();
        EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
    }
}

// Two messages with one CAN ID on one port disturb each other unless they are made as pages of one
// message. The test changes one of them little by little and watches when the warning goes and
// when it returns.
TEST_F(SetupChecks, LeadToMessagesThatDisturbOneAnother) {
    CheckedSetup s(DISPLAY_JW6);
    std::vector<CanTransmitMsg> sent;
    s.edit([&] {
        const std::array channels{s.scalar("Oil"), s.scalar("Fuel")};
        for (const char* const name : {"A", "B", "Elsewhere"}) {
            // The comparison gives the number of the port: 0 for "A" and "B", 1 for "Elsewhere".
            // All three have the CAN ID 5, so the third shows that other ports don't count.
            sent.push_back(CanTransmitMsg::create(*s.setup, *name == 'E', name, quor::CanId(5)));
            sent.back().setFormat(CanTransmitFormat::Dbc);
            sent.back().addChannelSignals(-1, channels);
        }
    });
    EXPECT_THAT(s.newMessages(*s.setup),
                testing::ElementsAre("W: CAN transmit messages 'A' and 'B' have the same CAN ID on port 1"));
    // Of the two messages it is the later one that the user is led to.
    EXPECT_EQ(s.setup->getSetupCheck().rows().back()->location.node, sent[1].item());
    const auto isWarned = [&] { return !s.newMessages(*s.setup).empty(); };
    sent[0].signalAt(0).setStartBit(32);
    EXPECT_TRUE(isWarned()) << "one signal has moved";
    s.edit([&] { sent[0].signalAt(1).remove(); });
    EXPECT_TRUE(isWarned());
    // Puts the remaining signal back to where "B" has it. The frames now agree where both have a
    // signal, but what "A" no longer sends is still absent from every second frame.
    sent[0].signalAt(0).setStartBit(sent[1].signalAt(0).startBit());
    EXPECT_TRUE(isWarned()) << "the others have no value in every other frame";
    s.edit([&] { sent[0].addChannelSignals(0, std::array{s.scalar("Gear")}); });
    EXPECT_FALSE(isWarned()) << "two pages of one message, each with its number";
    // Both messages now give different values for the same bits, as one is scaled and the other
    // isn't, so the warning returns.
    sent[0].signalAt(0).setDbcFactor(0.5);
    EXPECT_TRUE(isWarned());
    sent[0].setEnabled(false);
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty()) << "only one is sent";

    // 255 stands for no rate here, as the message shows. The message is enabled, but never goes
    // out.
    sent[1].setRate(255);
    EXPECT_THAT(s.newMessages(*s.setup),
                testing::ElementsAre("W: CAN transmit message 'B' has no rate, and is never sent"));
    s.history.undo();

    // Moves the second signal of "B" into the bits of the first. The message names both and leads
    // to the first of them.
    sent[1].signalAt(1).setStartBit(4);
    EXPECT_THAT(s.newMessages(*s.setup),
                testing::ElementsAre("W: CAN transmit signals 'Oil' and 'Fuel' overlap on message 'B'"));
    EXPECT_EQ(s.setup->getSetupCheck().rows().back()->location.node, sent[1].signalAt(0).item());
    s.history.undo();
    EXPECT_THAT(s.newMessages(*s.setup), IsEmpty());
}

// An on-change channel has several numbered inputs. A filter at input 1 must stay in the chain of
// that input: its source is still "A", and input 2 still reads "B" without a filter.
TEST_F(SetupChecks, KeepAFilterAtItsInputOfAnOnChangeChannel) {
    CheckedSetup s;
    const Item mux = s.channel(TID_ON_CHANGE, "Mux");
    s.edit([&] {
        mux->setReference(1, s.scalar("A"));
        mux->setReference(2, s.scalar("B"));
    });
    s.edit([&] { InputModifierChain(mux, 1).addFilter(); });
    EXPECT_EQ(InputModifierChain(mux, 1).filters().size(), 1u);
    EXPECT_EQ(InputModifierChain(mux, 1).source(), s.item("A"));
    EXPECT_EQ(mux->getReference(2), s.item("B"));
}

// A file may hold faults from before the checks saw it. Undo has to bring such a state back
// exactly; a check that repaired it at once would write to the setup in the middle of the history.
TEST_F(SetupChecks, WriteNothingToWhatUndoBringsBack) {
    CheckedSetup s;
    // Leaves a channel behind that was never tidied. The opened copy isn't needed here, so the
    // result is dropped; what counts is the state of the setup itself.
    s.openedAfter([&] { s.channel(TID_MAX, "Unmonitored"); });
    const uint64_t unsound = treeHash(*s.setup);
    // From here on the checks follow each change, so the edit below can bring repairs to the
    // unsound part in its own step, and the undo takes them back.
    s.setup->getSetupCheck().setLive(true);
    s.edit([&] { s.scalar("A"); });
    s.history.undo();
    EXPECT_EQ(treeHash(*s.setup), unsound);
    // A new change after an undo would cut off the steps that can be redone. That redo is still
    // possible shows a second time that nothing was written.
    EXPECT_TRUE(s.history.canRedo());
}

} // namespace
