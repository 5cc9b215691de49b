/*
 * Sets up a car that uses much of one display, converts it to each selectable display type and
 * checks that no setting is lost in silence. The constructor of Car adds channels, inputs, LEDs,
 * drivers, events and colours as far as the display supports them. deedsOf() then reduces a setup
 * to texts about what it does, once for the original and once for the result. expectKeptOrTold()
 * compares these and looks for the key of a lost deed in the messages, so the keys have to match
 * the wording of the messages.
 */
#include <map>

#include "checks/checked_setup.h"
#include "checks/conversion/setup_converter.h"
#include "features/events/event_effect_model.h"
#include "features/events/keypad_events.h"
#include "features/leds/led_interpreter.h"
#include "features/leds/led_model.h"
#include "features/leds/led_rule_items.h"
#include "features/logic/logic_condition_list.h"
#include "features/panels/event_manager_item.h"
#include "features/panels/low_side_drivers.h"
#include "gauges/gauge_gradient_items.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/colours/colour_map_presets.h"
#include "logdata/logger/logger_channel.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/setup_channel.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/rate_code.h"
#include "support/ui_thread.h"

// After a conversion for any display, the car must still do what the engineer has set, or a message must
// report the loss.

namespace {

using Item = CheckedSetup::Item;
using quor::units::UnitID;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;
/// What the car does. The keys are the words by which messages report a loss.
using Deeds = std::map<std::string, std::string>;

/// Returns the position of an LED on the display, such as "S1".
std::string placeOfLed(const DisplayLED& led) {
    // Displays have different names for LEDs in the same position. Bringing these to one name lets
    // the deeds of two displays be compared as plain texts. A name that isn't in the table is
    // returned unchanged.
    static const std::map<std::string, std::string> places = {
        {"C1", "S1"},        {"C2", "S2"},           {"M1L", "L1"},         {"M2L", "L2"},
        {"M3L", "L3"},       {"M1R", "R1"},          {"M2R", "R2"},         {"M3R", "R3"},
        {"1 - Green", "S1"}, {"1 - Top Left", "L1"}, {"Left: Yellow", "L1"}};
    const std::string name = led.name.english().toUtf8();
    return places.contains(name) ? places.at(name) : name;
}

// Returns null if the display has no LEDs or none in that position. Otherwise the result points
// into the layout of the display type.
const DisplayLED* findLed(const ::Setup& setup, const std::string& place) {
    const auto& leds = setup.getDisplayType().leds;
    if (!leds) return nullptr;
    const auto found = std::ranges::find(leds->items, place, placeOfLed);
    return found == leds->items.end() ? nullptr : &*found;
}

/// A setup that uses much of what the display supports.
struct Car : CheckedSetup {
    // The channels are added first, because addEvents() looks up Hot Oil by its name.
    explicit Car(uint16_t type) : CheckedSetup(type) {
        edit([&] {
            const Item oil = received("Oil").channelItem(), speed = received("Speed").channelItem();
            addChannels(oil, speed);
            calibrateInputs();
            // The ids are later split into even and odd ones, and by this rule each half can hold
            // both ways of configuring LEDs: 4 and 6 are both even, but only 4 gets rules.
            const bool usesRules = type % 4 < 2; // otherwise the LEDs are configured one by one
            addLeds(usesRules, oil);
            for (const DriverOutput& driver : DriverOutput::listAll(*setup)) driver.setInputChannel(oil);
            if (setup->getDisplayType().supportsSensor(TID_STOPWATCH)) addEvents();
            const EventManagerItem manager(*setup);
            if (setup->getDisplayType().hasBrightnessInput)
                manager.setInput(EventManagerItem::Input::Brightness, speed);
            if (LEDModel(setup).canEditBrightnessChannel()) LEDModel(setup).setBrightnessChannel(oil);
            if (Item own = item("Speed Input")) own->setReference(RID_INPUT, speed);

            // This object is used twice. While it holds the stop it is stored as the preset
            // "Tyres"; then it is turned into a link to that preset by name and written to the
            // channel. The preset has to be created before the style changes.
            ColourGradient colours;
            colours.addStop({{1, 2, 3}, 0.5});
            const Item map = channel(TID_COLOUR_GRADIENT, "Tyre Colours", oil);
            ColourMapPresets(*setup).create("Tyres", colours);
            colours.style = ColourGradient::Style::SharedPreset;
            colours.preset = "Tyres";
            colours.writeToItem(map.get());
        });
    }

    // Several names and units from here are relied on later: Hot Oil triggers an event, and
    // expectKeptOrTold() looks for mph on Speed and miles on Odometer. Not each display has an
    // Odometer, so it may be missing.
    void addChannels(const Item& oil, const Item& speed) {
        logic("Hot Oil", oil, Comparator::GreaterEqual, 0);
        CanSetupSignal(speed).scaling().setUnits(UnitID::fromText("speed:kph"));
        CanSetupSignal(speed).unifiedChannel()->overrideDisplayUnits(UnitID::fromText("speed:mph"));
        logic("Fast", speed, Comparator::Greater, 100);
        channel(TID_BIT_STRING, "Gear Name", received("Gear").channelItem());
        channel(TID_FUNCTION, "Table", speed);
        gauge(GAUGE_VALUE, "Value", speed);
        Graphic::newFromPicture(*setup, "logo.png", EncodedPicture(wxImage(9, 9)))
            ->referFrom(*gauge(GAUGE_BITMAP, "Logo"), RID_GRAPHIC);
        if (UnifiedChannel* const odometer = channels.findByName("Odometer"))
            odometer->overrideDisplayUnits(UnitID::fromText("distance:mi"));
    }

    /// Connects a sensor to each of the display's inputs, and logs it at a rate of its own.
    void calibrateInputs() {
        uint8_t rate = 0;
        // Only inputs that the display itself brings along get a sensor. Its name is that of the
        // input after "On ", by which addInputs() finds it again and tells which input it had.
        for (const Item& raw : getChannelItems(*setup)) {
            const std::string name = raw->getUtf8String(VID_NAME);
            if (!raw->isPredefined() || !isRawInput(name)) continue;
            scalar(("On " + name).c_str(), raw);
            // The rates run from 1 to slowestRate and then go on with 0. Inputs that follow each
            // other get different rates, so the deeds show it if a conversion mixes them up.
            if (setup->getDisplayType().hasLogging)
                LoggerChannel(channels.findByName(name)).setRate(++rate % (LoggerChannel::slowestRate + 1));
        }
    }
    // Doesn't match the sensors that calibrateInputs() adds: "On A01 Raw" ends with " Raw" but
    // doesn't start with "A0".
    static bool isRawInput(const std::string& name) {
        return name.ends_with(" Raw") &&
               (name.starts_with("A0") || name.starts_with("A1") || name.starts_with("Speed "));
    }

    /// Returns the input's name and what the display itself measures with it.
    static std::string describeInput(const Item& raw) {
        // The outputs that the display derives from the input belong to its description. A sensor
        // that is moved to an input with another purpose therefore gets another deed.
        std::string text = raw->getUtf8String(VID_NAME);
        for (const Item& reader : getConsumers(*raw))
            if (reader->isPredefined() && reader->getTid() == TID_OUTPUT) {
                const std::string name = reader->getUtf8String(VID_NAME);
                // If there is no such ending, find() returns npos and substr() keeps the whole
                // name.
                text += ", " + name.substr(0, name.find(" (JW")); // some names tell the type of display
            }
        return text;
    }

    static void addInputs(Deeds& deeds, ::Setup& car) {
        for (const Item& sensor : getChannelItems(car)) {
            const std::string name = sensor->getUtf8String(VID_NAME);
            const Item raw = sensor->getReference(RID_INPUT);
            // A sensor whose input is gone makes no deed, so the comparison finds the deed missing
            // and asks for a message.
            if (!name.starts_with("On ") || !raw) continue;
            // sizeof("On") is 3, two letters and the closing zero, which is also the length of
            // "On" with the space after it. "On A01 Raw" thus gives "A01 Raw".
            const std::string input = name.substr(sizeof("On"));
            deeds[input] = name + ": " + describeInput(raw);
            if (const uint8_t rate = logRateOf(sensor); rate != notLoggedRate)
                deeds[input] += ", logged at " + rateText(rate).toUtf8();
        }
    }

    void addLeds(bool usesRules, const Item& input) {
        auto& leds = setup->part<LEDSetup>();
        const LedLayout& layout = leds.layout();
        // A display that lacks the way chosen for it by its id gets no LED settings at all, and
        // the same goes for single LEDs on a layout with CAN channels.
        if (usesRules && layout.supports_led_rules) {
            leds.changeType(layout.ruleGaugeType);
            const std::pair<const char*, std::vector<const char*>> rules[] = {
                {"Rule S1", {"S1"}},
                {"Rule L1", {"L1"}},
                {"Left flags", {"L1", "L2", "L3"}},
                {"Flags", {"L1", "L2", "L3", "R1", "R2", "R3"}},
                {"Gap", {"L2", "S1", "S2"}},
                {"Mixed", {"L1", "S1"}}};
            for (const auto& [name, places] : rules) addPattern(name, places, input);
        } else if (!usesRules && layout.ledGaugeType && !layout.hasCanChannels) {
            leds.changeType(layout.ledGaugeType);
            const DisplayLED& led = *findLed(*setup, layout.kind == "HVX1LED" ? "L1" : "S1");
            // Where there are shift lights, the LED is lit by an alarm at 110 instead of directly
            // by the channel. addLights() describes this as, for example, "S1Oil>110".
            if (layout.shift_lights.empty())
                LEDModel(setup).setChannel(led, input);
            else
                leds.setShiftLightAlarm(led, 110, input);
            // LEDs with colours need one other than 0 here, or addLights() wouldn't count this LED
            // as set.
            if (!layout.isMonochrome) LEDModel(setup).setColour(led, 2);
        }
    }

    /// Adds a rule that lights one LED for each bit of the input, from the left to the right.
    void addPattern(const char* name, const std::vector<const char*>& places, const Item& input) {
        // LEDs that the display lacks are skipped and get no state, so the bits go to those that
        // exist, in the order of the places. The longest rule has six places, which is why
        // addLights() tries six bits.
        const Item rule = addLedRule(*info->itemAt(TID_LED_GROUP, 0), name);
        const Item condition = rule->itemAt(TID_CONDITION, 0);
        uint64_t mask = 0;
        for (const char* const place : places)
            if (const DisplayLED* const led = findLed(*setup, place)) {
                const Item state = condition->appendItem(TID_STATE);
                state->insertValueT<uint16_t>(VID_IDNUM, led->index);
                state->insertValueT<uint16_t>(VID_FILL_COLOUR, led->fixedColour.value_or(1));
                // The mask must name the same LEDs as the states, so both grow in the same pass.
                mask |= ledBit(led->index);
            }
        rule->insertValueT<uint64_t>(VID_BITMASK_64, mask);
        condition->insertValueT<LEDPatternMode>(VID_INTERPOLATE, LEDPatternMode::BitPattern);
        condition->setReference(ledPatternReference, input);
    }

    void addEvents() {
        KeypadEvents events(*setup);
        // One stopwatch is controlled from two pages: a click toggles it on page 1, and Hot Oil
        // resets it on page 2. This covers a button as well as an event that comes from a channel.
        const Item timer = setup->part<UnifiedChannelModel>().createChannel(ChannelKind::Stopwatch)->item();
        events.findOrCreateKeypadEvent(1, EventEffectCode::Toggle, EventKey::Reset, EventKind::Click, timer);
        events.findOrCreateKeypadEvent(2, EventEffectCode::Reset, events.userEventForChannel(item("Hot Oil")),
                                       EventKind::OutputEvent, timer);
        // Keeps only those button events that reset the trip by holding. The removed ones let
        // expectKeptOrTold() see whether a conversion brings them back.
        if (UnifiedChannel* const trip = channels.findByName("Distance Trip"))
            for (const Item& event : events.buttonEvents(EventEffectCode::Reset, trip->item()))
                if (kindOf(*event) != EventKind::Hold) event->remove();
        // deedsOf() files the events under the names of their pages, so the two names must differ,
        // and a message about a lost event has to contain them.
        getPageItem(*setup, 1)->setUtf8(VID_NAME, "Race");
        getPageItem(*setup, 2)->setUtf8(VID_NAME, "Pit");
    }

    /// Returns the buttons that reset the trip, or nothing if the display has no such channel.
    static std::optional<Texts> buttonsOfTrip(::Setup& car) {
        UnifiedChannel* const trip = car.part<UnifiedChannelModel>().findByName("Distance Trip");
        // No value means that the display has no trip, while an empty list means that no button
        // resets it. Only lists can be compared between two displays.
        if (!trip) return {};
        Texts buttons;
        for (const Item& event : KeypadEvents(car).buttonEvents(EventEffectCode::Reset, trip->item()))
            buttons.push_back(buttonEventText(keyOf(*event), kindOf(*event)).toUtf8());
        return buttons;
    }

    // Describes the original and the result in the same way, so equal settings give equal texts. A
    // setting that is absent makes no entry, which is how its loss is noticed.
    static Deeds deedsOf(const std::shared_ptr<::Setup>& car) {
        Deeds deeds;
        addLights(deeds, car);
        addInputs(deeds, *car);
        for (const DriverOutput& driver : DriverOutput::listAll(*car))
            if (driver.inputChannel())
                deeds[driver.outputName().toUtf8()] = driver.inputChannel()->getUtf8String(VID_NAME);
        const KeypadEvents events(*car);
        for (const uint16_t page : {1, 2})
            for (const Item& event : events.keypadEvents(page))
                if (const Item timer = event->getReference(RID_CHANNEL)) {
                    const uint8_t key = keyOf(*event);
                    std::string cause = "button " + std::to_string(key);
                    // For a user event the key is just a number that stands for a channel. The
                    // deed names the channel instead, so another number in the result doesn't
                    // count as a loss.
                    if (events.isUserEvent(key))
                        cause = events.channelsOfKey(key).at(0)->getUtf8String(VID_NAME);
                    deeds[getPageItem(*car, page)->getUtf8String(VID_NAME)] =
                        cause + ": " + effectText(effectOf(*event), timer->getString(VID_NAME)).toUtf8();
                }
        for (const Item& gauge : getPageItem(*car, 1)->getGroup(TID_GAUGE)->items())
            if (const Item picture =
                    gauge->getInteger(VID_GAUGE) == GAUGE_BITMAP ? gauge->getReference(RID_GRAPHIC) : nullptr)
                deeds["'Logo'"] = picture->getUtf8String(VID_FILE_NAME);
        const EventManagerItem manager(*car);
        if (const Item input = manager.input(EventManagerItem::Input::Brightness))
            deeds["brightness of the screen can't be controlled by a channel any more: Speed"] =
                input->getUtf8String(VID_NAME);
        const uint16_t ledBrightness = car->getDisplayType().variableLEDBrightnessRID;
        // A reference of 0 means that this display has none for the brightness of its LEDs. A
        // predefined input makes no deed, since Car hasn't chosen it.
        if (const Item input = ledBrightness ? manager.item()->getReference(ledBrightness) : nullptr)
            if (!input->isPredefined())
                deeds["brightness of the LEDs can't be controlled by a channel any more: Oil"] =
                    input->getUtf8String(VID_NAME);
        if (const Item own = car->findChannelItem("Speed Input"))
            if (const Item input = own->getReference(RID_INPUT); input && !input->isPredefined())
                deeds["Speed Input"] = input->getUtf8String(VID_NAME);
        if (const Item map = car->findChannelItem("Tyre Colours"))
            if (const Item shared = map->getReference(RID_SENSOR)) {
                // The colour is read from the shared item and not from the channel that links to
                // it. A preset that kept its name but got other colours can thus give another
                // deed.
                ColourGradient colours;
                colours.readPresetItem(shared.get());
                deeds["Tyre Colours"] =
                    shared->getUtf8String(VID_NAME) + std::to_string(colours.stops.at(0).colour.blue);
            }
        return deeds;
    }

    static void addLights(Deeds& deeds, const std::shared_ptr<::Setup>& car) {
        const auto& leds = car->part<LEDSetup>();
        if (leds.isRuleBased()) {
            // The program has to be built before the rules are interpreted. Building it changes
            // the setup, so this happens within an undo scope.
            const SetupUndoScope scope(*car, "Save");
            LEDProgramBuilder(*car).build();
            const Item gauge = leds.ruleLedGauge();
            // Sets one bit of the input at a time and notes which LEDs light up. A rule for L1 and
            // L2 in colour 1 gives "0L1 in colour 1, 1L2 in colour 1, ", so a wrong order, place
            // or colour changes the text.
            for (int bit = 0; bit < 6; ++bit)
                for (const auto& [rule, lights] :
                     interpretLeds(*gauge, [&](const SetupItem&) { return 1 << bit; }))
                    for (const auto& [led, colour] : lights)
                        deeds[rule] += std::to_string(bit) + placeOfLed(leds.layout().items.at(size_t(led))) +
                                       " in colour " + std::to_string(colour) + ", ";
            return;
        }
        for (const DisplayLED& led : leds.layout().items) {
            const Item gauge = leds.ledGauge();
            Item driver = gauge ? gauge->getReference(LEDSetup::driveReference(led)) : nullptr;
            if (!driver || leds.layout().hasCanChannels) continue;
            std::string limit;
            // With an alarm in between, the driver isn't yet the channel that was set. The limit
            // is noted, and one step back through the input leads to the channel itself.
            if (const Item sensor = driver->getReference(RID_SENSOR); sensor->getTid() == TID_ALARM) {
                limit = ">" +
                        std::to_string(int(sensor->itemAt(TID_GROUP, 0)->getValueOr<double>(VID_DOUBLE, 0)));
                driver = driver->getReference(RID_INPUT);
            }
            // On layouts with colours, an LED whose colour is 0 makes no deed, even if it has a
            // driver.
            if (leds.layout().isMonochrome || LEDModel(car).colour(led))
                deeds["LEDs can't be converted: " + led.name.text().toUtf8()] =
                    placeOfLed(led) + driver->getUtf8String(VID_NAME) + limit;
        }
    }
};

void expectKeptOrTold(Car& car, uint16_t type) {
    const DisplayTypeInfo &from = car.setup->getDisplayType(), &to = displayTypeInfo(type);
    SCOPED_TRACE(from.name + " to " + to.name);
    // While the conversion runs, told gets only what isn't a warning. The warnings are added
    // afterwards, so from then on told holds the messages of all levels.
    std::string told, warnings;
    SetupConverter converter(*car.setup, type, true, [&](auto level, const quor::String& text) {
        (level == quor::logging::Level::Warning ? warnings : told) += text.toUtf8() + "\n";
    });
    converter.convert({});
    const std::shared_ptr<::Setup> result = converter.openResult();
    told += warnings;
    EXPECT_THAT(told, Not(HasSubstr("missing channel"))) << "nothing was missing before";
    EXPECT_EQ(result->getDisplayType().id, type);

    const Deeds before = Car::deedsOf(car.setup), after = Car::deedsOf(result);
    // A conversion to the same display has to act like a copy, with the same deeds and without a
    // single warning.
    if (type == from.id) EXPECT_EQ(std::pair(after, warnings), std::pair(before, std::string()));
    // Only the deeds are collected and not their keys, because an LED or an output may have
    // another name on the new display and still do the same.
    std::set<std::string> kept;
    for (const auto& [what, deed] : after) kept.insert(deed);
    // A lost deed is accepted if a message contains its key. For raw inputs a message of any level
    // will do, while the loss of anything else must be a warning.
    for (const auto& [what, deed] : before)
        if (!kept.contains(deed))
            EXPECT_THAT(Car::isRawInput(what) ? told : warnings, HasSubstr(what)) << deed;

    // Compared only if both displays have the trip. The lists must be equal, so no button may be
    // lost and none added.
    const auto buttons = Car::buttonsOfTrip(*car.setup), buttonsNow = Car::buttonsOfTrip(*result);
    if (buttons && buttonsNow) EXPECT_EQ(*buttonsNow, *buttons) << "what was removed stays away";

    const auto& channels = result->part<UnifiedChannelModel>();
    for (const auto& channel : car.channels.rows()) {
        const std::string name = channel->name().toUtf8();
        const bool isLeds = name.starts_with("LED.") || name.starts_with("Auto_Shift_Light") ||
                            name.starts_with("__led_bitmask_");
        // A predefined channel matters only if a gauge shows it; the loss of one that nobody looks
        // at needs no message. Channels for LEDs are left out by their names, as the lights have
        // deeds of their own.
        const bool isUsed = !channel->item()->isPredefined() || isShownByGauge(*channel->item());
        if (channel->flags() & ChannelFlag::Output && isUsed && !isLeds &&
            !channels.findByName(channel->name()))
            EXPECT_THAT(told, HasSubstr("'" + name + "'"));
    }
    // A page that exists in the result must hold as many gauges as before, even if a gauge has
    // lost its channel.
    for (const uint16_t page : car.setup->part<Screen>().pageIds()) {
        if (const Item converted = getPageItem(*result, page))
            EXPECT_EQ(converted->itemCount(TID_GAUGE), getPageItem(*car.setup, page)->itemCount(TID_GAUGE));
        else
            EXPECT_THAT(warnings, Not(HasSubstr("screen '"))) << "nobody has edited page " << page;
    }
    EXPECT_EQ(channels.findByName("Speed")->displayUnits().unit, "mph");
    if (car.item("Odometer") && channels.findByName("Odometer"))
        EXPECT_EQ(channels.findByName("Odometer")->displayUnits().unit, "mi");
    // Whatever was lost, the result must be a setup in order: its own messages may contain none
    // that starts with E and none about CAN or the Event Manager.
    EXPECT_THAT(messagesOf(*result), Not(Contains(testing::AnyOf(testing::StartsWith("E"), HasSubstr("CAN"),
                                                                 HasSubstr("Event Manager")))));
}

class ConvertedCars : public UiThread, public testing::WithParamInterface<uint16_t> {};

/// Returns half of all displays, even if new setups can't be made for them. Each half is tested in its own
/// process.
std::set<uint16_t> halfOfDisplays(int which) {
    // The parameter is the remainder of the id divided by 2, so 0 gives the even ids and 1 the odd
    // ones.
    std::set<uint16_t> types;
    for (const DisplayTypeTableEntry& type : displayTypeTable())
        if (type.id % 2 == which) types.insert(type.id);
    return types;
}

} // namespace

// Building a Car is done once for each display, and the same one is then converted to the
// selectable types in turn. Anything that a conversion changed in the original would carry over to
// the next round.
TEST_P(ConvertedCars, DoWhatWasSetOrTheUserIsTold) {
    Car car(GetParam());
    for (const uint16_t type : selectableDisplayTypes()) expectKeptOrTold(car, type);
}

INSTANTIATE_TEST_SUITE_P(First, ConvertedCars, testing::ValuesIn(halfOfDisplays(0)));
INSTANTIATE_TEST_SUITE_P(Second, ConvertedCars, testing::ValuesIn(halfOfDisplays(1)));
