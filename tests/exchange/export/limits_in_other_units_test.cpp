/*
 * Checks that temperature limits keep their meaning when the units in which a channel is shown
 * change. HotCar builds a setup around one CAN channel, "Heat", whose signal is in °C, and adds
 * LED rules, an alert and a formula that depend on it. deedsOf saves a setup, opens it as a
 * display would and writes down its reactions to a row of temperatures, so that two texts can be
 * compared before and after an edit. Other tests look at the stored numbers themselves, where a
 * limit of 100 must become 212, a difference of 5 must become 9, and factors must stay as they
 * are.
 */
#include "can/transmit/can_transmit_msg.h"
#include "checks/conversion/setup_converter.h"
#include "exchange/components/component_copy.h"
#include "exchange/whole_setup.h"
#include "exchange/xml/display_setup_xml.h"
#include "features/leds/led_interpreter.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_rule_logic_model.h"
#include "features/leds/led_rules_clipboard.h"
#include "features/logic/logic_condition_list.h"
#include "features/panels/event_manager_item.h"
#include "features/panels/low_side_drivers.h"
#include "features/panels/page_select_channel.h"
#include "gauges/gauge_copy_data.h"
#include "screens/library/library_page_assignment.h"
#include "screens/library/screen_reduction.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/maths_channel.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_check_runs.h"
#include "setup/model/unit_preferences.h"
#include "support/ui_thread.h"

// A limit of 110 °C must stay the same temperature, whatever the units in which the channel is shown.

namespace {

using quor::units::UnitID;
using Item = WholeSetup::Item;

const UnitID celsius = UnitID::fromText("temperature:C"), fahrenheit = UnitID::fromText("temperature:F");

// The signal is always scaled in °C, while `shown` decides what the user sees. The preference is
// set before the signal exists, so the channel appears in those units from the start and no limit
// has to be converted yet.
struct HotCar : WholeSetup {
    explicit HotCar(const UnitID& shown = celsius) {
        // Later calls to setUnits and applyPreset must reach channels that exist already, and the
        // tests that change preferences depend on that.
        preferences.setAutoApply(true);
        preferences.setUnits(shown);
        const SetupUndoScope scope(*setup, "Build");
        CanSetupSignal::createNamed(*setup, 0, "Heat").scaling().setUnits(celsius);
    }

    // Looks the channel up by name at each call, so it also finds a Heat that was removed and
    // created again. An Item kept from before the removal would not be the new channel.
    Item heat() const { return setup->findChannelItem("Heat"); }

    // Builds one rule with four conditions: above 110, between 20 and 30, 60 with a tolerance of
    // 5, and a pattern that runs from 0 to 90. Three conditions are added, yet indexes 0 to 3 are
    // used, because the rule starts with one of its own.
    Item addRules() const {
        const SetupUndoScope scope(*setup, "Add rules");
        const Item rule = addLedRule(*info->itemAt(TID_LED_GROUP, 0), "Hot");
        for (int count = 0; count < 3; ++count) addDefaultCondition(*rule);
        const auto conditionAt = [&](uint32_t index) { return rule->itemAt(TID_CONDITION, index); };
        const auto addTerm = [&](uint32_t index, int row, Comparator comparator, double limit) {
            LEDRuleLogicModel logic(conditionAt(index));
            // The operator belongs to the earlier of the two rows that it joins, hence row - 1.
            // Condition 1 thus reads "above 20 and below 30".
            if (row > 0) logic.setTermLogic(row - 1, LogicOperator::And);
            logic.setTermChannel(row, heat());
            logic.setTermComparator(row, comparator);
            logic.setTermLimit(row, limit);
        };
        addTerm(0, 0, Comparator::Greater, 110);
        addTerm(1, 0, Comparator::Greater, 20);
        addTerm(1, 1, Comparator::Less, 30);
        addTerm(2, 0, Comparator::Equal, 60);
        // A tolerance is a difference, so it converts by the factor alone: 60 ± 5 °C becomes 140 ±
        // 9 °F. deedsOf samples 55 and 65, exactly the ends of this band.
        LEDRuleLogicModel(conditionAt(2)).setTermTolerance(0, 5);
        const Item pattern = conditionAt(3);
        pattern->insertValueT<LEDPatternMode>(VID_INTERPOLATE, LEDPatternMode::Interpolate);
        pattern->setReference(ledPatternReference, heat());
        pattern->insertValueT<double>(VID_MAX, 90); // from 0, which is the default
        // The colour is the index of the condition plus one, so the output of deedsOf tells which
        // condition has lit an LED. Colour 3, for example, comes from the condition with the
        // tolerance.
        for (uint32_t index = 0; index < 4; ++index) {
            for (uint16_t led = 0; led < 3; ++led) {
                const Item state = conditionAt(index)->appendItem(TID_STATE);
                state->insertValueT<uint16_t>(VID_IDNUM, led);
                state->insertValueT<uint16_t>(VID_FILL_COLOUR, uint16_t(index + 1));
            }
        }
        rule->insertValueT<uint64_t>(VID_BITMASK_64, ledBit(0) | ledBit(1) | ledBit(2));
        return rule;
    }

    // Takes Heat in twice, as the numbered input $1 and by its name in quotes, because both ways
    // must keep their units. At 125 °C the result is 125 * 1000 + 125 = 125125. A slip in the
    // first shows in the thousands, a slip in the second in the last digits.
    void addFormula() const {
        const Item formula = addChannel(*setup, ChannelKind::Scalar, "Formula");
        changeSensorType(*formula, TID_MATHS);
        MathsChannel(*formula).apply("$1 * 1000 + 'Heat'");
        MathsChannel(*formula).setInput(MathsChannel(*formula).script(), 0, heat());
    }

    // Raises the alert above 100 °C, so among the samples of deedsOf it is off at 95 and on from
    // 105.
    void addLogic() const {
        const LogicConditionList conditions(addChannel(*setup, ChannelKind::Logic, "Alert"));
        conditions.setInput(0, heat());
        conditions.setComparator(0, Comparator::Greater);
        conditions.setLimit(0, 100);
    }

    // Initialised before the constructor's body runs, which uses it at once. It refers to a part
    // of this car's setup and must not outlive it.
    UnitPreferences& preferences = setup->part<UnitPreferences>();
};

/// Returns what the display does at temperatures from 5 to 125 °C.
std::string deedsOf(::Setup& edited, const TemporaryFolder& folder) {
    // The setup is judged from a saved copy, not from the model in memory, so limits also have to
    // be right in the file. Each call uses the same path in the folder.
    const quor::String path = quor::fromSystemPath(folder.path / "display");
    edited.saveCopy(path);
    const std::shared_ptr<::Setup> display = ::Setup::openPreview(path);
    // If the copy has a separate "Heat:Sensor", the temperature goes in there, ahead of the
    // conversion to the shown units. Otherwise Heat itself takes it. Either way the samples are in
    // °C, which makes texts from setups with different units comparable.
    const Item converted = display->findChannelItem("Heat:Sensor");
    const Item sensor = converted ? converted : display->findChannelItem("Heat");
    const auto& leds = display->getDisplayType().leds;
    // A display type without LEDs gives type 0 here. The loop below leaves the LEDs out if no
    // gauge is found.
    const Item gauge = getPageItem(*display, PAGE_ALL_SCREENS)
                           ->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, leds ? leds->ruleGaugeType : 0);
    std::string deeds;
    // Takes 13 samples: 5, 15 and so on up to 125. They avoid the bare limits 20, 30, 100 and 110,
    // where the last bit of a converted number could decide.
    for (double degrees = 5; degrees < 130; degrees += 10) {
        setCurrentValue(*sensor->getChannel(), degrees);
        deeds += std::to_string(int(degrees)) + ":";
        // Each lit LED adds its number times ten plus its colour, so LED 1 in colour 4 gives 14. A
        // channel without a numeric value counts as 0.
        if (gauge)
            for (const auto& [rule, lights] : interpretLeds(*gauge, [](const SetupItem& channel) {
                     return getCurrentValue(*channel.getChannel()).tryDouble().value_or(0);
                 }))
                for (const auto& [led, colour] : lights) deeds += " " + std::to_string(led * 10 + colour);
        // Rounded to a whole number, so that tiny errors from converting there and back do not
        // make two texts differ.
        if (const Item formula = display->findChannelItem("Formula"))
            deeds += " " + std::to_string(
                               std::lround(getCurrentValue(*formula->getChannel()).tryDouble().value_or(0)));
        if (const Item alert = display->findChannelItem("Alert"))
            if (getCurrentValue(*alert->getChannel()).tryInt() == 1) deeds += " alert";
        deeds += "\n";
    }
    return deeds;
}

class LimitsInOtherUnits : public UiThread {};

} // namespace

// Each edit gets a car of its own, and the display must do the same before and after it. An edit
// may change the car's setup or hand back another one to be judged instead.
TEST_F(LimitsInOtherUnits, LightAndWarnAtTheSameHeat) {
    const struct {
        const char* name;
        std::function<std::shared_ptr<::Setup>(HotCar&)> run; ///< returns null if the setup itself is edited
    } edits[] = {
        {"the channel gets other units",
         [](HotCar& car) {
             // The new units and the limits converted with them must form a single undo step. If
             // they were separate, one undo could leave °F limits on a °C channel.
             EXPECT_TRUE(isOneUndoStep(
                 *car.setup, [&] { car.channels.findByName("Heat")->overrideDisplayUnits(fahrenheit); }));
             return nullptr;
         }},
        {"others are preferred, undone and redone",
         [](HotCar& car) {
             EXPECT_TRUE(isOneUndoStep(*car.setup,
                                       [&] { car.preferences.applyPreset(UnitPreferences::Preset::US); }));
             // After undo and redo the US units apply again, so what is compared is the replayed
             // conversion, not the first one.
             car.history.undo();
             car.history.redo();
             return nullptr;
         }},
        {"others are preferred, and then the first ones again",
         [](HotCar& car) {
             // The limit of 110 goes to 230 °F, then to 383.15 K and back to °C. The check below
             // is exact, so rounding errors must not pile up over the three conversions.
             for (const UnitID& units : {fahrenheit, UnitID::fromText("temperature:K"), celsius})
                 car.preferences.setUnits(units);
             const Item rule = car.info->itemAt(TID_LED_GROUP, 0)->itemAt(TID_LED_RULE, 0);
             EXPECT_EQ(rule->itemAt(TID_CONDITION, 0)->getValueOr<double>(VID_DOUBLE, 0), 110);
             return nullptr;
         }},
        {"it is received anew in other units",
         [](HotCar& car) {
             const SetupUndoScope scope(*car.setup, "Import");
             // The limits lose their channel here and find one of the same name again within the
             // same undo scope, now shown in °F although its signal is in °C.
             car.channels.findByName("Heat")->remove();
             const CanSetupSignal heat = CanSetupSignal::createNamed(*car.setup, 0, "Heat");
             heat.scaling().setUnits(celsius);
             setUnitsMode(*heat.channelItem(), ChannelUnitsMode::Override);
             setUnitsOverride(*heat.channelItem(), fahrenheit);
             return nullptr;
         }},
        {"it is removed, and comes back in other units once the setup was saved and opened again",
         [](HotCar& car) {
             car.channels.findByName("Heat")->remove();
             car.setup->saveCopy(car.pathOf("lost"));
             const std::shared_ptr<::Setup> opened = ::Setup::openShared(car.pathOf("lost"));
             EXPECT_FALSE(opened->isModified());
             // History has to be kept before the edits that are undone below.
             opened->keepHistory();
             const auto addHeat = [&](const UnitID& units) {
                 opened->part<UnitPreferences>().setUnits(units);
                 CanSetupSignal::createNamed(*opened, 0, "Heat").scaling().setUnits(celsius);
             };
             addHeat(celsius);
             // The first Heat arrives in °C and is taken back. The second then meets limits that
             // have already been joined to a channel once, and they must still count as °C when °F
             // comes.
             opened->keepHistory().undo();
             opened->keepHistory().undo();
             addHeat(fahrenheit);
             return opened;
         }},
        {"its rules are pasted into another setup",
         [](HotCar& car) {
             // Held by a shared pointer because the setup that is returned belongs to this car,
             // which would otherwise end with the lambda.
             const auto other = std::make_shared<HotCar>(fahrenheit);
             other->addLogic();
             // addLogic has written 100, which in this setup would mean 100 °F. The alert is not
             // among the things copied in this case, so its limit is set by hand to 212 °F, the
             // same as 100 °C.
             LogicConditionList(other->setup->findChannelItem("Alert")).setLimit(0, 212);
             copyComponents({car.setup->findChannelItem("Formula")}, *other->setup);
             pasteLedRules(
                 *other->setup, other->info->itemAt(TID_LED_GROUP, 0),
                 ledRulesToBytes(car.info->itemAt(TID_LED_GROUP, 0)->getGroup(TID_LED_RULE)->items()));
             // This pointer leads to the setup but shares ownership of the whole HotCar, so the
             // car lives until the caller has let go of the setup.
             return std::shared_ptr<::Setup>(other, other->setup.get());
         }},
        {"its components are copied into another setup",
         [](HotCar& car) {
             const auto other = std::make_shared<HotCar>(fahrenheit);
             // Heat itself is not in this list. The copies have to join the other setup's own
             // Heat, which is shown in °F, and their limits must be converted on the way.
             copyComponents({car.info->itemAt(TID_LED_GROUP, 0), car.setup->findChannelItem("Alert"),
                             car.setup->findChannelItem("Formula")},
                            *other->setup);
             return std::shared_ptr<::Setup>(other, other->setup.get());
         }},
        {"the setup is written and read again",
         [](HotCar& car) {
             // The limits are converted before they are written, so the XML must carry °F numbers
             // that are read back as such.
             car.preferences.setUnits(fahrenheit);
             writeDisplaySetupXml(*car.setup, car.pathOf("setup.xml"));
             return readDisplaySetupXml(car.pathOf("setup.xml")).setup;
         }},
    };
    for (const auto& edit : edits) {
        SCOPED_TRACE(edit.name);
        HotCar car;
        car.addRules();
        car.addLogic();
        car.addFormula();
        const std::string before = deedsOf(*car.setup, car.folder);
        // Proves that the text holds something worth comparing. At 125 °C the first condition
        // (colour 1) and the pattern (colour 4) light LEDs 0 to 2, the formula gives 125125 and
        // the alert is on. Two empty texts would be equal as well.
        EXPECT_NE(before.find("125: 1 4 11 14 21 24 125125 alert"), before.npos) << before;
        const std::shared_ptr<::Setup> other = edit.run(car);
        EXPECT_EQ(deedsOf(other ? *other : *car.setup, car.folder), before);
    }
}

TEST_F(LimitsInOtherUnits, AreConvertedWhereverTheyStand) {
    HotCar car;
    // One stored number, with the item and the id under which it stands and the values expected in
    // °C and after the change to US units.
    struct Number {
        Item holder;
        uint16_t vid;
        double before, after;
    };
    std::vector<Number> numbers;
    // Writes the number and notes it for expectNumbers. Where `before` and `after` are the same,
    // the number must not be converted.
    const auto hold = [&](const Item& holder, uint16_t vid, double before, double after) {
        holder->insertValueT<double>(vid, before);
        numbers.push_back({holder, vid, before, after});
    };
    {
        const SetupUndoScope scope(*car.setup, "Fill");
        const Item bar = car.addGauge(GAUGE_BAR_TACHO, "Heat").item();
        hold(bar, VID_MIN, 0, 32);
        hold(bar, VID_MAX, 200, 392);
        // The spacing of a scale is a difference: 10 becomes 18, not 50. The tolerances and the
        // limiter offset below follow the same rule, while positions on the scale also move by 32.
        hold(bar, VID_GRATICULE_SIZE, 10, 18);
        hold(bar, VID_LIMITER_START, 100, 212);
        bar->setReference(RID_WARNING_4_SOURCE, car.heat());
        hold(bar, VID_WARNING_4_THRESHOLD, 110, 230);
        hold(bar, VID_WARNING_4_TOLERANCE, 5, 9);
        // The gradient has no channel reference set here, so its limit follows the channel of the
        // bar that contains it.
        hold(bar->appendItem(TID_COLOUR_GRADIENT), VID_MAX, 50, 122);
        hold(car.addGauge(GAUGE_VALUE, "Heat").item(), VID_LIMITER_START, 100, 212);
        const Item lights = car.addGauge(GAUGE_LIMITER, "Heat").item();
        hold(lights, VID_LIMITER_START, 100, 212);
        hold(lights, VID_LIMITER_OFFSET, 5, 9);
        const Item graph = car.addGauge(GAUGE_GRAPH).item();
        // In a graph the channel is set on a group inside the gauge, so that is also where the
        // limit stands.
        graph->firstItem(TID_GROUP)->setReference(RID_CHANNEL, car.heat());
        hold(graph->firstItem(TID_GROUP), VID_MAX, 100, 212);

        const Item filtered = car.addGauge(GAUGE_RTACHO_BMP, "Heat").item();
        hold(filtered, VID_MAX, 100, 212);
        // A filter now stands between Heat and the gauge. Both the gauge's own maximum and the
        // filter's must be converted: 150 °C is 302 °F.
        const Item stage = InputModifierChain(filtered, RID_CHANNEL).addFilter();
        hold(changeSensorType(*stage, TID_LIMIT_FILTER), VID_MAX, 150, 302);

        const Item timer = addChannel(*car.setup, ChannelKind::Stopwatch, "Warm-up");
        changeSensorType(*timer, TID_PERFORMANCE_TIMER);
        timer->setReference(RID_INPUT, car.heat());
        hold(timer, VID_HIGH, 80, 80); // the timer's input stays in °C
        const Item twice = addChannel(*car.setup, ChannelKind::Scalar, "Twice");
        twice->setReference(RID_INPUT, car.heat());
        const Item scalar = unshareSensor(*twice);
        // Factor and offset are parts of a calculation, not temperatures to compare with.
        // Converting them would change the result, so they are expected to stay.
        hold(scalar, VID_MULTIPLIER, 1.8, 1.8);
        hold(scalar, VID_OFFSET, 32, 32);
    }
    const Item sum = addChannel(*car.setup, ChannelKind::Scalar, "Sum");
    changeSensorType(*sum, TID_MATHS);
    MathsChannel(*sum).apply("'Heat' + 1");
    const CanTransmitMsg message = CanTransmitMsg::createOnPort(*car.setup, {}, 0);
    const CanTransmitSignal sent = message.addSignal();
    sent.setSourceChannel(car.heat());
    // The pointer to a member chooses the column to compare with. NAN stands in for a number that
    // is absent, and as it is near nothing, the check then fails.
    const auto expectNumbers = [&](double Number::* expected) {
        for (const Number& number : numbers)
            EXPECT_NEAR(number.holder->getValueOr<double>(number.vid, NAN), number.*expected, 1e-9)
                << number.holder->getTid() << " " << number.vid;
    };
    expectNumbers(&Number::before);
    EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { car.preferences.applyPreset(UnitPreferences::Preset::US); }));
    expectNumbers(&Number::after);
    EXPECT_EQ(sent.effectiveUnits(), celsius) << "receivers expect the former units";
    // Returns the units in which the current script takes its first input. After the preset these
    // are still °C, so 'Heat' + 1 goes on adding one degree Celsius.
    const auto unitsOfScript = [&] {
        return MathsChannel(*sum).check(MathsChannel(*sum).script()).inputs.at(0).units;
    };
    EXPECT_EQ(unitsOfScript(), celsius);
    MathsChannel(*sum).setInput("$1 + 1", 0, car.heat());
    EXPECT_EQ(unitsOfScript(), UnitID()) << "a new script reads its inputs as they are shown";

    // If the bar gets a channel in °C, its limit stays the same temperature.
    const Item bar = numbers.front().holder;
    CanSetupSignal::createNamed(*car.setup, 0, "Cold").scaling().setUnits(celsius);
    // The US preset would show the new channel in °F too, so °C is forced on it. Giving it to the
    // bar must then turn 392 back into 200.
    car.channels.findByName("Cold")->overrideDisplayUnits(celsius);
    bar->setReference(RID_CHANNEL, car.setup->findChannelItem("Cold"));
    EXPECT_NEAR(bar->getValueOr<double>(VID_MAX, 0), 200, 1e-9);
}

// A pattern that is switched off keeps its range, and that range must be right when someone
// switches it on again.
TEST_F(LimitsInOtherUnits, OfAPatternAreConvertedWhileItIsOff) {
    HotCar car;
    const Item pattern = car.addRules()->itemAt(TID_CONDITION, 3);
    {
        const SetupUndoScope scope(*car.setup, "Switch off");
        pattern->insertValueT<LEDPatternMode>(VID_INTERPOLATE, LEDPatternMode::None);
    }
    car.channels.findByName("Heat")->overrideDisplayUnits(fahrenheit);
    // The minimum was never written and counts as 0 by default. As 0 °C is 32 °F, the conversion
    // has to store a number where there was none.
    EXPECT_EQ(pattern->getValueTP<double>(VID_MIN), 32);
    EXPECT_EQ(pattern->getValueTP<double>(VID_MAX), 194);
}

// Converts typed numbers there and back and compares exactly, so limits must not pick up stray
// last digits when units are switched to and fro. The numbers include zero, a negative one and a
// very small one, and millimetres to miles adds a very large factor.
TEST_F(LimitsInOtherUnits, ComeBackAsTheyWereTyped) {
    const HotCar car;
    for (const auto& [one, other] : {std::pair("speed:kph", "speed:mph"),
                                     {"temperature:C", "temperature:F"},
                                     {"temperature:K", "temperature:F"},
                                     {"pressure:bar", "pressure:psi"},
                                     {"distance:mm", "distance:mi"}}) {
        const auto scaling =
            findUnitsConversion(*car.setup, UnitID::fromText(one), UnitID::fromText(other)).value();
        for (const double typed : {0.0, 0.1, -17.8, 49.9, 50.0, 123.456, 7250.0, 0.00025}) {
            EXPECT_EQ(convertLimit(convertLimit(typed, scaling), scaling.inverse()), typed) << one;
            // Distances such as tolerances take the factor without the offset, and must come back
            // just as exactly.
            EXPECT_EQ(convertDistance(convertDistance(typed, scaling), scaling.inverse()), typed) << one;
        }
    }
}

// One mile is 1.609344 km, so 321.8688 km/h is 200 mph. The result must be exactly 200, without a
// tail of digits.
TEST_F(LimitsInOtherUnits, AreRoundWhereTheyWereTypedInTheseUnits) {
    const HotCar car;
    const auto scaling = findUnitsConversion(*car.setup, {"kph", "speed"}, {"mph", "speed"}).value();
    EXPECT_EQ(convertLimit(321.8688, scaling), 200);
}

// Drivers, brightness and page selection use the value itself instead of comparing it with a limit
// that could be converted. They therefore go on taking Heat in the units it had when it was
// chosen, however it is shown later.
TEST_F(LimitsInOtherUnits, LeaveItToTheInputWhereTheValueItselfCounts) {
    const HotCar car;
    const Item events = car.setup->getEventManagerItem();
    const auto drivers = DriverOutput::listAll(*car.setup);
    const auto choose = [&](const Item& input) {
        const SetupUndoScope scope(*car.setup, "Choose");
        drivers.at(0).setInputChannel(input);
        drivers.at(2).setFrequencyInput(input);
        EventManagerItem(*car.setup).setInput(EventManagerItem::Input::Brightness, input);
        setPageSelectChannel(events, input, true);
    };
    // First makes sure that the inputs still refer to Heat itself, then that each one takes it in
    // the given units.
    const auto expectUnits = [&](const UnitID& units) {
        EXPECT_EQ(drivers.at(0).inputChannel(), car.heat());
        EXPECT_EQ(drivers.at(2).frequencyInput(), car.heat());
        EXPECT_EQ(EventManagerItem(*car.setup).input(EventManagerItem::Input::Brightness), car.heat());
        EXPECT_EQ(pageSelectChannel(events), car.heat());
        const auto taken = [](const Item& reader, uint16_t number) {
            return ChannelLimits{reader.get(), number, {}}.units();
        };
        EXPECT_EQ(taken(drivers.at(0).item(), RID_INPUT), units);
        for (const int member : {2, 3}) // these drivers share their input
            EXPECT_EQ(taken(drivers.at(member).item(), RID_FREQUENCY_INPUT), units);
        EXPECT_EQ(taken(events, uint16_t(EventManagerItem::Input::Brightness)), units);
        // The stage for page numbering has no units.
        const UnitID kept = keptInputUnits(events, pageSelectReference(car.setup->getDisplayType()));
        // With no units kept, the input follows what is shown. Once Heat is shown in °F this would
        // yield °F, so the check for °C passes only if °C was really kept.
        EXPECT_EQ(kept.isEmpty() ? car.channels.findByName("Heat")->displayUnits() : kept, units);
    };
    choose(car.heat());
    expectUnits(celsius);
    // Two changes in a row show that the inputs hold on to the units of the choice, not to those
    // shown just before the latest change.
    for (const UnitID& units : {fahrenheit, UnitID::fromText("temperature:K")}) {
        EXPECT_TRUE(
            isOneUndoStep(*car.setup, [&] { car.channels.findByName("Heat")->overrideDisplayUnits(units); }));
        expectUnits(celsius);
    }
    choose({});
    choose(car.heat());
    expectUnits(UnitID::fromText("temperature:K")); // a new choice takes the shown units
}

// Takes a bar that ends at 100 °C into a °F setup by clipboard, by copying its page and by way of
// a library package. Each copy must end at 212.
TEST_F(LimitsInOtherUnits, OfGaugesGoWithThemIntoOtherSetups) {
    const HotCar car, other(fahrenheit);
    Gauge& bar = car.addGauge(GAUGE_VS_BAR, "Heat");
    WholeSetup::setProperty(bar, "gauge/endValue", "100");
    // Looks at the number and at the channel together, since 212 is right only if the copy refers
    // to a Heat shown in °F.
    const auto expectHot = [](const Item& copy) {
        EXPECT_EQ(copy->getValueOr<double>(VID_MAX, 0), 212);
        EXPECT_EQ(copy->findReferenceItem(RID_CHANNEL)->getString(VID_UNITS), "temperature:F");
    };
    GaugeCopyData copied({bar.model().findGaugeByItem(*bar.item())});
    expectHot(copied.paste(other.addGauge(GAUGE_SHAPE)).at(0)->item());
    copyComponents({car.page(1).item()}, *other.setup);
    expectHot(other.page(1).item()->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, GAUGE_VS_BAR));
    const std::shared_ptr<::Setup> package = makeScreenPackage(*car.setup, 1);
    LibraryPageAssignment(*package->part<Screen>().page(1), other.page(2)).assign();
    expectHot(other.page(2).item()->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, GAUGE_VS_BAR));

    // Here the units change first, and the conversion to another display type must then carry over
    // 212 together with °F.
    car.channels.findByName("Heat")->overrideDisplayUnits(fahrenheit);
    SetupConverter converter(*car.setup, DISPLAY_WZN_700, false);
    converter.convert({});
    expectHot(
        getPageItem(*converter.openResult(), 1)->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, GAUGE_VS_BAR));
}

// The channel is gone when the XML is written, so its limits have to remember their units through
// the file. They are converted when a Heat shown in °F turns up in the setup that was read.
TEST_F(LimitsInOtherUnits, WaitInXmlForTheirChannel) {
    const HotCar car;
    WholeSetup::setProperty(car.addGauge(GAUGE_VS_BAR, "Heat"), "gauge/endValue", "100");
    car.addLogic();
    car.channels.findByName("Heat")->remove();
    writeDisplaySetupXml(*car.setup, car.pathOf("waiting.xml"));
    const std::shared_ptr<::Setup> read = readDisplaySetupXml(car.pathOf("waiting.xml")).setup;
    ASSERT_TRUE(read);
    // Set before Heat exists, so the limits are still waiting at this point and 100 must not be
    // touched until the channel arrives.
    read->part<UnitPreferences>().setUnits(fahrenheit);
    {
        const SetupUndoScope scope(*read, "Add");
        CanSetupSignal::createNamed(*read, 0, "Heat").scaling().setUnits(celsius);
    }
    const Item bar = getPageItem(*read, 1)->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, GAUGE_VS_BAR);
    EXPECT_EQ(bar->getValueOr<double>(VID_MAX, 0), 212);
    EXPECT_EQ(LogicConditionList(read->findChannelItem("Alert")).limit(0), 212);
}
