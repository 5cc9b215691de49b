/*
 * Creates the channels for lap times, the trip computer and the timers, along with the button
 * events that control them. ensureTripComputer chooses between two designs: timers driven by key
 * events on screen 0, or a network of channels in which raw values pass through freeze and
 * conversion sensors. ensureEditionChannels adds page navigation, filters, battery voltage and
 * texts for power distribution errors. The setup itself is the only shared state, so the functions
 * find each other's items by name, TID or position in a list. This makes the order of calls
 * matter, above all for the events on screen 0.
 */
#include "setup/predefined/trip_channels.h"

#include "maths/math_operator_list.h"
#include "setup/predefined/default_screens.h"
#include "setup/predefined/predefined_channel_builder.h"
#include "setup/store/ids.h"

using Builder = PredefinedChannelBuilder;
using Found = Builder::Found;
using Item = Builder::Item;

void ensureLapTiming(const Builder& builder) {
    if (!builder.type.hasLapTime) return;
    // A time and a number channel can share one value and differ only in isTime: "Last Lap Time"
    // and "Last Lap Num" both use 0. The two deltas have no number channel.
    constexpr struct {
        const char* name;
        int value;
        bool isTime;
    } laps[] = {{"Last Lap Time", 0, true},          {"Last Lap Num", 0, false},
                {"Fastest Lap Time", 1, true},       {"Fastest Lap Num", 1, false},
                {"Current Lap Time", 2, true},       {"Current Lap Num", 2, false},
                {"Fastest Lap Time Delta", 4, true}, {"Last Lap Time Delta", 5, true},
                {"Split Lap Time", 3, true},         {"Split Lap Num", 3, false}};
    constexpr int splitLap = 3;
    const Item sensor = builder.ensureSensor(TID_LAP_TIME_SSR, "LAPTIME_SSR").item;
    for (const auto& lap : laps) {
        // Split laps are created for one type of display only. Others skip both rows.
        if (lap.value == splitLap && builder.type.id != DISPLAY_MVK4) continue;
        const Item channel = builder.ensureChannel(lap.name).item;
        builder.set(channel, VID_BOOL, lap.isTime);
        builder.set(channel, VID_LT_TYPE, lap.value);
        // The type and the time flag are rewritten on every run, but a sensor that the channel
        // already refers to is kept.
        if (!channel.getReference(RID_SENSOR)) builder.refer(channel, RID_SENSOR, sensor);
    }
}

namespace {

/// The sensors of the trip computer. They are empty if the display doesn't support them.
struct TripSensors {
    // Creating this object writes to the setup, as each initialiser finds or creates a sensor.
    // ensureTripComputer therefore builds it only in the branch that needs it.
    explicit TripSensors(const Builder& builder);

    Item countdownTimer;
    Item timeOfDay;
    Item freeze;
    Item distance;
    Item countdownDistance;
    Item calibration;
    Item stopwatch;
    Item conversion; ///< multiplies two inputs
};

Item ensureProduct(const Builder& builder) {
    const Found product = builder.ensureSensor(TID_MATHS, "DistCvtSSR");
    // Also marks a sensor that an existing setup already has. The formula, in contrast, is written
    // only to a new one.
    builder.set(product.item, VID_PREDEFINED, 1);
    if (product.isNew) {
        builder.setText(product.item, VID_MATH_FUNCTION_SRC, "$1 * $2");
        using Operator = qtr::DisplayOperator;
        constexpr qtr::MathOperatorEntry steps[] = {
            {Operator::FirstInput}, {Operator::Multiply}, {Operator::FirstInput}};
        builder.appendFormula(product.item, steps);
    }
    return product.item;
}

TripSensors::TripSensors(const Builder& builder)
    : countdownTimer(builder.ensureSingleton(TID_JW_TIMER_SSR, "CDTimerSSR")),
      timeOfDay(builder.ensureSingleton(TID_TIME_OF_DAY, "TimeSSR")),
      freeze(builder.ensureSingleton(TID_FREEZE, "FreezeSSR")),
      distance(builder.ensureSingleton(TID_JW99_DISTANCE, "DistTripSSR")),
      countdownDistance(builder.ensureSingleton(TID_DIST_COUNTDOWN, "CDTripSSR")),
      calibration(builder.ensureSingleton(TID_USER_MODIFIER, "CalibFactorSSR")),
      stopwatch(builder.ensureSingleton(TID_STOPWATCH, "StopwatchSSR")),
      conversion(ensureProduct(builder)) {}

/// Creates a counter for fuel. Each has a sensor of its own, as the settings differ.
Item ensureFuelCounter(const Builder& builder, const char* name) {
    // The channel is created even if the display has no fuel sensor, so the freeze channel that
    // reads it still gets its input. An existing channel keeps its own sensor.
    const Found counter = builder.ensureChannel(name);
    if (counter.isNew && builder.type.supportsSensor(TID_FUEL))
        builder.refer(counter.item, RID_SENSOR, builder.ensureSensor(TID_FUEL, name).item);
    return counter.item;
}

void ensureTripChannels(const Builder& builder, const TripSensors& sensors) {
    const Found calibration = builder.ensureChannel("CalibFactor", sensors.calibration, {});
    // The starting value is written only once. Writing it on every run would discard the user's
    // calibration.
    if (calibration.isNew) builder.set(calibration.item, VID_MULTIPLIER, 1);
    const Item& factor = calibration.item;
    // Returns the channel, because later calls take it as an input. A channel thus has to be added
    // before those that read it.
    const auto add = [&](const char* name, const Item& sensor, std::initializer_list<Item> inputs = {}) {
        return builder.ensureChannel(name, sensor, inputs).item;
    };
    // For the ends of the chains: no other channel here reads them, so they are created as held
    // channels to be computed even without a gauge.
    const auto hold = [&](const char* name, const Item& sensor, std::initializer_list<Item> inputs = {}) {
        builder.ensureHeldChannel(name, sensor, inputs);
    };
    const Item time = add("Time", sensors.timeOfDay);
    hold("TimeLap", sensors.freeze, {time});
    const Item total = add("TotalTripRaw", sensors.distance);
    const Item interval = add("IntTripRaw", sensors.distance);
    const Item countdown = add("CDTripRaw", sensors.countdownDistance);
    hold("TotalTrip", sensors.conversion, {total, factor});
    hold("IntervalTrip", sensors.conversion, {interval, factor});
    hold("CountdownTrip", sensors.conversion, {countdown, factor});
    // The raw trip is frozen first, and the frozen channel then goes through the conversion
    // together with the factor. TotalTripLap thus takes its input from RawFzTotalTrip, not from
    // TotalTrip.
    const Item frozenTotal = add("RawFzTotalTrip", sensors.freeze, {total});
    const Item frozenInterval = add("RawFzIntTrip", sensors.freeze, {interval});
    const Item frozenCountdown = add("RawFzCDTrip", sensors.freeze, {countdown});
    hold("TotalTripLap", sensors.conversion, {frozenTotal, factor});
    hold("IntvlTripLap", sensors.conversion, {frozenInterval, factor});
    hold("CountdownLap", sensors.conversion, {frozenCountdown, factor});
    hold("StopwatchLap", sensors.freeze, {add("Stopwatch", sensors.stopwatch)});
    hold("FuelTotalLap", sensors.freeze, {ensureFuelCounter(builder, "FuelTotal")});
    hold("FuelIntvlLap", sensors.freeze, {ensureFuelCounter(builder, "FuelInterval")});
    hold("CDTimer", sensors.countdownTimer);
}

// ---- The KLX JW7

// Setups store these numbers.
enum class Key : uint8_t { Reset = 1, Page = 5 };
// Stored in VID_IDNUM. ensureLapKeyEvents also uses the numbers as list positions, so they have to
// run from 0 without gaps and in the order of allPresses.
enum class Press : uint8_t { Click = 0, LongClick = 1, Hold = 2 };
// Stored in VID_EVENT_TYPE, so changing a number would alter the meaning of events in existing
// setups.
enum class KeyAction : uint8_t { StartAndStop = 0, Reset = 2, OpenScreen = 6, PreviousScreen = 29 };

constexpr Press allPresses[] = {Press::Click, Press::LongClick, Press::Hold};

/// The effect of a press of a button.
struct KeyEvent {
    // An event is recognised by key, action and press, together with its channel. Priority and
    // screen take no part in that comparison.
    Key key;
    KeyAction action;
    Press press;
    int priority = 0;
    int screen = 0; ///< the screen to open, for OpenScreen
};

Item appendKeyEvent(const Builder& builder, const Item& screen, const KeyEvent& event) {
    const Item item = builder.appendItem(screen, TID_KEYPAD_EVENT);
    builder.set(item, VID_KEY_ID, int(event.key));
    builder.set(item, VID_EVENT_TYPE, int(event.action));
    builder.set(item, VID_IDNUM, int(event.press));
    builder.set(item, VID_PRIORITY, event.priority);
    // Other actions leave VID_COUNT unwritten, so the default screen 0 never reaches the setup for
    // them.
    if (event.action == KeyAction::OpenScreen) builder.set(item, VID_COUNT, event.screen);
    return item;
}

/// Adds an event to the screen, unless its list already has one at this position.
void ensureKeyEventAt(const Builder& builder, const Item& screen, int position, const KeyEvent& event,
                      const Item& channel = {}) {
    // The position is a threshold for the number of events, not a place to insert at. Callers have
    // to go upwards from 0: on an empty screen, position 1 alone would add the event as the first
    // one.
    if (screen.itemCount(TID_KEYPAD_EVENT) > position) return;
    builder.refer(appendKeyEvent(builder, screen, event), RID_CHANNEL, channel);
}

// An event with another priority still counts as present, so a user's change to the priority
// doesn't lead to a second event.
bool hasKeyEvent(const Builder& builder, const Item& screen, const KeyEvent& event, const Item& channel) {
    for (const Item item : screen.childRange(TID_KEYPAD_EVENT)) {
        const bool isSame = item.getInteger(VID_KEY_ID) == uint64_t(event.key) &&
                            item.getInteger(VID_EVENT_TYPE) == uint64_t(event.action) &&
                            item.getInteger(VID_IDNUM) == uint64_t(event.press);
        // The comparison by refersTo also accepts the channel's companion for other units, so
        // switching units doesn't cause duplicates.
        if (isSame && builder.refersTo(item, RID_CHANNEL, channel)) return true;
    }
    return false;
}

/// Creates a timer that the reset button starts, stops and resets.
void ensureTimer(const Builder& builder, uint16_t sensorTid, const char* name, int priority) {
    // Two actions with three presses each make six events for a timer. They are checked one by
    // one, so an incomplete set is filled up.
    const Item screen = ensureScreen(builder, 0);
    const Item channel = builder.ensureChannel(name, builder.ensureSensor(sensorTid, name).item, {}).item;
    for (const KeyAction action : {KeyAction::Reset, KeyAction::StartAndStop}) {
        for (const Press press : allPresses) {
            // Reset gets the given priority and start and stop the next one. A timer thus occupies
            // two numbers: 2 and 3 for counting up, 4 and 5 for counting down.
            const KeyEvent event{Key::Reset, action, press,
                                 action == KeyAction::Reset ? priority : priority + 1};
            if (!hasKeyEvent(builder, screen, event, channel))
                builder.refer(appendKeyEvent(builder, screen, event), RID_CHANNEL, channel);
        }
    }
    ensureHolderGauge(builder, name);
}

/// True if the screen has as many button events as a complete setup.
bool hasAllButtonEvents(const Item& screen) {
    // Events with key numbers from 100 are left out of the count. A screen with 17 lower keys and
    // five higher ones therefore still counts as incomplete.
    constexpr uint64_t firstUserEventKey = 100;
    constexpr int complete = 18;
    int count = 0;
    for (const Item event : screen.childRange(TID_KEYPAD_EVENT))
        count += event.getInteger(VID_KEY_ID) < firstUserEventKey;
    return count >= complete;
}

void ensureTimers(const Builder& builder) {
    // A complete screen is left alone, so neither timer channels nor events are added to it. The
    // screen itself is created first if it is missing.
    if (hasAllButtonEvents(ensureScreen(builder, 0))) return;
    ensureTimer(builder, TID_STOPWATCH, "Count Up Timer", 2);
    ensureTimer(builder, TID_JW_TIMER_SSR, "Count Down Timer", 4);
}

/// Makes the page button go from screen to screen, and the reset button reset the fastest lap.
void ensureLapKeyEvents(const Builder& builder) {
    constexpr uint16_t cycledScreens = 4;
    constexpr uint16_t lastScreen = 6;
    for (uint16_t number = 1; number <= cycledScreens; ++number) {
        // The remainder closes the circle: 1 leads to 2, 3 leads to 4, and 4 leads back to 1.
        const int next = number % cycledScreens + 1;
        ensureKeyEventAt(builder, ensureScreen(builder, number), 0,
                         {Key::Page, KeyAction::OpenScreen, Press::Click, 0, next});
    }
    for (uint16_t number = cycledScreens + 1; number <= lastScreen; ++number) {
        const Item screen = ensureScreen(builder, number);
        // Screens 5 and 6 lie outside the circle: a click returns to the previous screen, and
        // holding the button opens screen 1. The click has to be added first, as its position is
        // 0.
        ensureKeyEventAt(builder, screen, 0, {Key::Page, KeyAction::PreviousScreen, Press::Click});
        ensureKeyEventAt(builder, screen, 1, {Key::Page, KeyAction::OpenScreen, Press::Hold, 0, 1});
    }
    // The channel comes from ensureLapTiming, which has to run earlier. Without it, no reset
    // events are added.
    if (const Item fastest = builder.findChannel("Fastest Lap Time"))
        for (const Press press : allPresses)
            ensureKeyEventAt(builder, ensureScreen(builder, 0), int(press),
                             {Key::Reset, KeyAction::Reset, press}, fastest);
}

void ensureFilters(const Builder& builder) {
    constexpr std::pair<uint16_t, const char*> filters[] = {
        {TID_MIN, "Minimum"}, {TID_MAX, "Maximum"}, {TID_AVERAGE, "Average"}};
    for (const auto& [tid, name] : filters) {
        const Found filter = builder.ensureSensor(tid, name);
        // Written only once, so the user can choose another reset type.
        if (filter.isNew) builder.set(filter.item, VID_RESET_TYPE, 0);
    }
    const Found hold = builder.ensureSensor(TID_TIME_FILTER_SSR, "Button Hold Filter");
    if (hold.isNew) {
        builder.set(hold.item, VID_UPDATE_PERIOD, 100);
        builder.set(hold.item, VID_ROLLING_PERIOD, 1500);
        builder.set(hold.item, VID_ROLLING_MODIFIER, 1);
    }
    // The status channel is only looked up, not created. Without it, "Reset Button Hold" is still
    // created, but with an empty item in place of the filter.
    const Item status = builder.findChannel("Reset Button Status");
    builder.ensureChannel("Reset Button Hold", status ? hold.item : Item(), {status});
}

void ensureInternalBattery(const Builder& builder) {
    constexpr const char* name = "Battery Volts (Internal)";
    // Scalar, input and channel all bear this name. They stay distinct because each lookup
    // includes the TID.
    const Found scalar = builder.ensureSensor(TID_SCALAR, name);
    if (scalar.isNew) {
        builder.set(scalar.item, VID_MULTIPLIER, 0.0022222222);
        builder.set(scalar.item, VID_OFFSET, 0.5);
    }
    const Found input = builder.ensureSensor(TID_A2D, name);
    if (input.isNew) builder.set(input.item, VID_IDNUM, 0);
    builder.ensureChannel(name, scalar.item, {input.item});
}

void ensurePowerDistributionStatus(const Builder& builder) {
    constexpr std::pair<const char*, int> states[] = {
        {"Short Circuit", 4}, {"Current Limit Exceeded", 2}, {"Open Circuit", 1}, {"OK", 0}};
    // Ensured before the test for text support, so the control exists even on a display that can't
    // show the error texts.
    builder.ensureSingleton(TID_PDU_CONTROL, "PDUControl");
    if (!builder.type.supportsSensor(TID_BIT_STRING)) return;
    const Found texts = builder.ensureSensor(TID_BIT_STRING, "PDUErrorStatusText");
    builder.set(texts.item, VID_PREDEFINED, 1);
    if (!texts.isNew) return;
    int priority = 0;
    // The order of the rows sets the priorities: "Short Circuit" gets 1 and "OK" gets 4. Moving a
    // row changes them for new setups only, as existing texts aren't rewritten.
    for (const auto& [text, value] : states) {
        const Item entry = builder.appendItem(texts.item, TID_GROUP);
        builder.setText(entry, VID_VARSTR, text);
        builder.set(entry, VID_PRIORITY, ++priority);
        builder.set(entry, VID_LONG_BITMASK, value);
    }
}

} // namespace

void ensureTripComputer(const Builder& builder) {
    // This type is tested first, so it gets the timers even if it also has the co-driver
    // functions.
    if (builder.type.id == DISPLAY_KLX_JW7)
        ensureTimers(builder);
    else if (builder.type.hasCoDriver)
        ensureTripChannels(builder, TripSensors(builder));
}

void ensureEditionChannels(const Builder& builder) {
    // ensureTripChannels uses the same channel name. Whichever runs first creates the channel, and
    // the other finds it and leaves its sensor alone.
    builder.ensureChannel("Time", builder.ensureSensor(TID_TIME_OF_DAY, "TimeSSR").item, {});
    ensureLapKeyEvents(builder);
    ensureFilters(builder);
    ensureInternalBattery(builder);
    ensurePowerDistributionStatus(builder);
}
