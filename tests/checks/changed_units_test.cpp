/*
 * Checks that renaming, converting or choosing units changes only how numbers are written, and not
 * what a setup computes or compares. CheckedSetup supplies the setup, its channels and the undo
 * history, and Car adds readers of one pressure channel to it. Most tests follow one path: build
 * readers with typed limits or factors, change units, inputs or channels, then compare the limits,
 * the units kept for an input and the computed values with fixed numbers. Empty units mean that
 * none are named or kept, and a reader without kept units takes its input as it is shown today.
 * The numbers depend on the order of the steps, as each starts from the units that the last one
 * left.
 */
#include <functional>

#include "can/transmit/can_transmit_msg.h"
#include "checks/checked_setup.h"
#include "features/channels/editor/channel_conversion.h"
#include "features/leds/led_rule_logic_model.h"
#include "features/logic/logic_condition_list.h"
#include "features/panels/lap_timing_setup.h"
#include "framework/base/shortest_text.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/maths_channel.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/function_table.h"
#include "setup/sensors/sensor_items.h"

// A change of units must not change any results.

namespace {

using quor::units::UnitID;
using testing::Contains;
using testing::HasSubstr;
using Item = CheckedSetup::Item;

// The text holds a quantity and a unit, such as "pressure:kPa". Tests pass an empty text to take
// the units away.
UnitID unit(const char* text) {
    return UnitID::fromText(text);
}

/// A pressure is received in bar and shown in kPa. It has a reader of each kind for which the units matter.
struct Car : CheckedSetup {
    // The preference is set before 'Oil' gets its units, so 'Oil' is shown in kPa from the start
    // and the limits below are typed as kPa. At 2 bar the readers see 200, which is above the 150
    // of 'Low' and below the 800 of the bar gauge.
    Car() : CheckedSetup(DISPLAY_JW6) {
        preferences().setAutoApply(true);
        preferences().setUnits(unit("pressure:kPa"));
        edit([&] { received("Oil").scaling().setUnits(unit("pressure:bar")); });
        edit([&] {
            const Item oil = item("Oil");
            logic("Low", oil, Comparator::Less, 150);
            bar = gauge(GAUGE_VT_BAR, "Bar", oil);
            bar->insertValueT<double>(VID_MAX, 800);
            number = gauge(GAUGE_VALUE, "Number", oil);
            number->changeString(VID_FORMAT, "###");
            const Item colours = bar->appendItem(TID_COLOUR_GRADIENT);
            colours->insertValueT<double>(VID_MIN, 0);
            colours->insertValueT<double>(VID_MAX, 400);
            // The limit of a filter isn't stored at the filter item itself but at the sensor to
            // which it refers, which is why results() reads it through RID_SENSOR.
            const Item filter = InputModifierChain(number, RID_CHANNEL).addFilter();
            changeSensorType(*filter, TID_LIMIT_FILTER)->insertValueT<double>(VID_MAX, 500);
            light = ledRule("Light")->itemAt(TID_CONDITION, 0);
            light->setReference(1, oil);
            light->insertValueT<Comparator>(VID_COMPARATOR, Comparator::Greater);
            light->insertValueT<double>(VID_DOUBLE, 500);
            channel(TID_PERFORMANCE_TIMER, "Timer", oil)->insertValueT<double>(VID_HIGH, 300);
            channel(TID_MATHS, "Formula");
            channel(TID_SCALAR, "Line", oil);
            channel(TID_BIT_STRING, "Text", oil);
            CanTransmitMsg::createOnPort(*setup, {}, 0).addSignal().setSourceChannel(oil);
        });
        edit([&] {
            // The sensor is unshared first, so that the factor 3 belongs to 'Line' alone and other
            // linear channels keep theirs.
            setSensorMultiplier(*unshareSensor(*item("Line")), 3);
            const UnifiedChannel& text = *channels.findByName("Text");
            // This limit applies to the number behind the text, not to 'Oil' directly. It
            // therefore shows whether a change of units also gets through an intermediate channel
            // correctly.
            logic("Low Number", text.member(UnifiedChannel::Member::Raw)->item(), Comparator::Less, 100);
        });
        MathsChannel(*item("Formula")).apply("'Oil' * 2");
    }

    UnitPreferences& preferences() const { return setup->part<UnitPreferences>(); }
    UnifiedChannel& oil() const { return *channels.findByName("Oil"); }

    /// Returns the results at 2 bar: the ratios of the value to the limits, and the values that other readers
    /// get.
    static std::string results(const ::Setup& car) {
        const auto find = [&](const char* name) { return car.findChannelItem(name); };
        const auto valueAt = [](const Item& reader, uint16_t reference) {
            return getCurrentValue(*reader->getReference(reference)->getChannel()).toDouble();
        };
        UnifiedChannel& oil = *unifiedChannelOfItem(find("Oil"));
        // 2 bar is converted to the units that the sensor has at the moment: 2 is set while they
        // are bar, and 200 once the channel is received in kPa. Without this, a channel made anew
        // in other units would get a different pressure.
        const auto made = findUnitsConversion(car, unit("pressure:bar"), oil.sensorUnits());
        setCurrentValue(*oil.setupChannel(), made->apply(2));
        const auto gaugeOf = [&](uint16_t type) {
            return getPageItem(car, 1)->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, type);
        };
        const Item bar = gaugeOf(GAUGE_VT_BAR), filter = gaugeOf(GAUGE_VALUE)->getReference(RID_CHANNEL);
        const Item light =
            car.getInfoItem()->itemAt(TID_LED_GROUP, 0)->itemAt(TID_LED_RULE, 0)->itemAt(TID_CONDITION, 0);
        const CanTransmitSignal sent = CanTransmitMsg::listAll(car).at(0).signals().at(0);
        std::string text;
        // A limit may be rewritten in other units, so only its ratio to the value is comparable:
        // 200 kPa / 800 kPa and 2 bar / 8 bar both give 0.25. Computed and sent values are listed
        // as they are, because their readers must go on getting the same number. Four decimals
        // hide the rounding of repeated conversions.
        for (const double result :
             {valueAt(find("Low"), RID_INPUT) / LogicConditionList(find("Low")).limit(0),
              valueAt(bar, RID_CHANNEL) / bar->getValueOr<double>(VID_MAX, 0),
              valueAt(light, 1) / light->getValueOr<double>(VID_DOUBLE, 0),
              valueAt(find("Timer"), RID_INPUT) / find("Timer")->getValueOr<double>(VID_HIGH, 0),
              getCurrentValue(*find("Formula")->getChannel()).toDouble(),
              getCurrentValue(*find("Line")->getChannel()).toDouble(), valueAt(sent.item(), RID_INPUT),
              valueAt(find("Low Number"), RID_INPUT) / LogicConditionList(find("Low Number")).limit(0),
              valueAt(bar, RID_CHANNEL) / bar->itemAt(TID_COLOUR_GRADIENT, 0)->getValueOr<double>(VID_MAX, 0),
              valueAt(filter, RID_INPUT) / filter->getReference(RID_SENSOR)->getValueOr<double>(VID_MAX, 0)})
            text += quor::formatDouble(result, 'f', 4).toUtf8() + " ";
        return text;
    }

    // The constructor fills these in, and tests use them to read limits directly or to choose
    // another channel for a reader.
    Item bar, number, light;
};

} // namespace

// Walks one car through a chain of changes and expects the same ten results after each of them.
// The steps build on each other: a limit that was converted wrongly once would also fail the steps
// after it.
TEST(ChangedUnits, ChangeNoResult) {
    Car car;
    const std::string before = Car::results(*car.setup);
    // With 200 kPa for 'Oil': 200/150, 200/800, 200/500 and 200/300 for the limits, then 200 * 2,
    // 200 * 3 and 200 as sent, and finally 200/100, 200/400 and 200/500.
    EXPECT_EQ(before, "1.3333 0.2500 0.4000 0.6667 400.0000 600.0000 200.0000 2.0000 0.5000 0.4000 ");
    // The change has to be one undo step and stays in place afterwards. The copy must give the
    // same results without being marked as modified, so nothing may be left for the opening of a
    // setup to correct. The format "###" must survive, though the converted limits have decimals.
    const auto change = [&](const char* name, const std::function<void()>& run) {
        SCOPED_TRACE(name);
        EXPECT_TRUE(isOneUndoStep(*car.setup, run));
        EXPECT_EQ(Car::results(*car.setup), before);
        const std::shared_ptr<::Setup> reopened = car.setup->clone();
        EXPECT_FALSE(reopened->isModified());
        EXPECT_EQ(Car::results(*reopened), before) << "reopened";
        EXPECT_EQ(car.number->getString(VID_FORMAT), "###");
    };
    const auto prefer = [&](const char* units) {
        change(units, [&] { car.preferences().setUnits(unit(units)); });
    };
    const auto name = [&](const char* units) {
        // An empty text would leave the trace without a name, hence the substitute.
        change(*units ? units : "no units", [&] { car.oil().setSensorUnits(unit(units)); });
    };
    prefer("pressure:psi");
    EXPECT_THAT(messagesOf(*car.setup),
                Contains(HasSubstr("Updated limits of 'Screen 1: Bar' (800 kPa, 400 kPa => 116.03")));
    // 'Line' multiplies by 3, so it must go on reading 200 kPa and not 29.0 psi. The old units are
    // written down for it, while limits are converted instead.
    EXPECT_EQ(getInputUnits(*car.item("Line")), unit("pressure:kPa")) << "as Input Units";
    EXPECT_EQ(keptInputUnits(car.item("Formula"), RID_INPUT), unit("pressure:kPa"));
    name("");
    // Without a name, the channel shows the number that it receives. The limit of 116.03 psi
    // therefore becomes 8, which is the same pressure in bar, and the limit remembers that unit
    // although the channel no longer tells it.
    EXPECT_EQ(car.bar->getValueOr<double>(VID_MAX, 0), 8) << "as received, in bar";
    EXPECT_EQ(limitKindGetter(car.bar, RID_CHANNEL)().unit, unit("pressure:bar")) << "still in bar";
    const LEDRuleLogicModel rule(car.light);
    EXPECT_EQ(rule.getText(rule.index(0, LEDRuleLogicModel::LimitColumn)).toUtf8(), "5 bar");
    name("pressure:bar");
    // Here the preference changes while 'Oil' has no units. The limits stay in bar meanwhile, and
    // are converted to psi only when the units are named again.
    prefer("pressure:kPa");
    name("");
    prefer("pressure:psi");
    name("pressure:bar");
    change("as it comes", [&] { car.oil().setUnitsMode(ChannelUnitsMode::PassThrough); });
    change("chosen for it", [&] { car.oil().overrideDisplayUnits(unit("pressure:kPa")); });
    name("");
    EXPECT_EQ(car.oil().displayUnits(), UnitID()) << "nothing is converted";
    name("pressure:bar");
    // The units chosen for the channel outlast the time without a name: the limit returns to 800
    // kPa, although psi is preferred.
    EXPECT_EQ(car.bar->getValueOr<double>(VID_MAX, 0), 800);
    // Replaces 'Oil' by a new channel of the same name, which the readers then find. A factor of 1
    // in bar and one of 100 in kPa describe the same pressure, so the results have to agree.
    const auto makeAnew = [&](double factor, const char* units) {
        car.oil().remove();
        const CanSignalScaling made = car.received("Oil").scaling();
        made.setMultiplier(factor);
        made.setUnits(unit(units));
    };
    change("made anew", [&] { car.edit([&] { makeAnew(1, "pressure:bar"); }); });
    change("made anew otherwise", [&] { car.edit([&] { makeAnew(100, "pressure:kPa"); }); });
    prefer("pressure:kPa");
    while (car.history.canUndo()) car.history.undo();
}

// Readers of a channel without units get its plain number.
TEST(ChangedUnits, AreNamedForTheFirstTime) {
    // Until it has units, 'Fuel' is compared and multiplied as a plain number: the gauge ends at
    // 2, and 'Thrice' multiplies by 3.
    Car car;
    car.edit([&] { car.received("Fuel"); });
    UnifiedChannel& fuel = *car.channels.findByName("Fuel");
    Item bar, line;
    car.edit([&] {
        (bar = car.gauge(GAUGE_VS_BAR, "Fuel", fuel.item()))->insertValueT<double>(VID_MAX, 2);
        line = car.channel(TID_SCALAR, "Thrice", fuel.item());
    });
    car.edit([&] { setSensorMultiplier(*unshareSensor(*line), 3); });
    EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { fuel.setSensorUnits(unit("pressure:bar")); }));
    EXPECT_EQ(fuel.displayUnits(), unit("pressure:kPa"));
    // The plain 2 was 2 bar all along, and the channel is now shown in kPa, so the limit has to
    // become 200.
    EXPECT_EQ(bar->getValueOr<double>(VID_MAX, 0), 200);
    // A factor can't be converted like a limit, so the units of the former plain number are
    // written down for the input. A received 2 then still gives 2 * 3 = 6, and not 200 * 3.
    EXPECT_EQ(getInputUnits(*line), unit("pressure:bar"));
    setCurrentValue(*fuel.setupChannel(), 2);
    EXPECT_NEAR(getCurrentValue(*line->getChannel()).toDouble(), 6, 1e-9);
    // Only the units' name changes, and not the number, so nothing is converted.
    fuel.setUnitsMode(ChannelUnitsMode::PassThrough);
    car.edit([&] { line->getReference(RID_SENSOR)->changeString(VID_INPUT_UNITS, {}); });
    // The channel is passed through, so the reader gets the same number under the new name, and
    // there is no reason to write input units for it.
    fuel.setSensorUnits(unit("pressure:psi"));
    EXPECT_EQ(getInputUnits(*line), UnitID());
}

// A formula keeps the units in which it was written while preferences change. Applying it, or
// choosing an input, means that the user has seen today's units, so the kept ones are dropped.
TEST(ChangedUnits, OfAFormulaAreThoseOfTodayOnceItIsApplied) {
    Car car;
    car.edit([&] { car.received("Fuel").scaling().setUnits(unit("pressure:bar")); });
    const Item formula = car.item("Formula");
    car.preferences().setUnits(unit("pressure:psi"));
    EXPECT_EQ(keptInputUnits(formula, RID_INPUT), unit("pressure:kPa"));
    EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { MathsChannel(*formula).apply("max('Oil', 'Fuel')"); }));
    // The new script reads two channels, and neither input may inherit the kPa that was kept for
    // the first one.
    for (const uint16_t number : {1, 2}) EXPECT_EQ(keptInputUnits(formula, number), UnitID());
    EXPECT_THAT(messagesOf(*car.setup),
                Contains("W+ 'Formula' takes 'Oil' in \"psi\" now, and no longer in \"kPa\"."));
    car.history.undo();
    EXPECT_EQ(keptInputUnits(formula, RID_INPUT), unit("pressure:kPa"));

    // Applies the same script again, and undoes that
    EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { MathsChannel(*formula).apply("'Oil' * 2"); }));
    // Even an unchanged script counts as applied anew: the input is now read in psi.
    EXPECT_EQ(keptInputUnits(formula, RID_INPUT), UnitID());
    car.history.undo();

    // Leaves 'Oil' without units, so that the message has to say this instead of naming a unit.
    car.oil().setSensorUnits({});
    MathsChannel(*formula).apply("'Oil' * 2");
    EXPECT_THAT(messagesOf(*car.setup),
                Contains("W+ 'Formula' takes 'Oil' without units now, and no longer in \"kPa\"."));
    // One step takes back the formula and the other the units of 'Oil', so that 'Oil' is shown in
    // psi again for the checks below.
    car.history.undo();
    car.history.undo();

    // Choosing a channel for one input leaves the units of the other.
    const auto choose = [&](unsigned input, const char* name) {
        MathsChannel(*formula).setInput("$1 + $2", input, car.item(name));
    };
    // setInput() counts the inputs from 0, but keptInputUnits() counts them from 1. The first
    // input is chosen while psi is preferred, the second after the change to kPa, so only the
    // first has older units to keep.
    choose(0, "Oil");
    car.preferences().setUnits(unit("pressure:kPa"));
    choose(1, "Fuel");
    EXPECT_EQ(keptInputUnits(formula, 1), unit("pressure:psi"));
    EXPECT_EQ(keptInputUnits(formula, 2), UnitID());
    // Choosing the same channel again is enough to drop its kept psi.
    choose(0, "Oil");
    EXPECT_EQ(keptInputUnits(formula, 1), UnitID());

    // A channel that replaces a missing one is also read in the units in which it is shown.
    car.oil().remove();
    // Gives the input whose channel is gone units that differ from those of 'Fuel', so that the
    // check below notices if they are taken over.
    car.edit([&] { setInputLabel(formula->findReferenceItem(1).get(), unit("pressure:mbar")); });
    choose(0, "Fuel");
    EXPECT_EQ(keptInputUnits(formula, 1), UnitID());
}

// Points and factors that the user typed are never rescaled, whatever happens to the units around
// them. A change of units may alter what the numbers mean, but not the numbers.
TEST(ChangedUnits, LeaveACalibrationAsItWasTyped) {
    CheckedSetup car;
    car.edit([&] {
        car.received("Volts").scaling().setUnits(unit("voltage:V"));
        car.received("Millivolts").scaling().setUnits(unit("voltage:mV"));
    });
    UnifiedChannel &volts = *car.channels.findByName("Volts"),
                   &millivolts = *car.channels.findByName("Millivolts"),
                   &table = car.add(ChannelKind::FunctionTable, "Table"),
                   &line = car.add(ChannelKind::Scalar, "Line"),
                   &other = car.add(ChannelKind::Scalar, "Other");
    // The function table and the linear channel store their calibration differently, so both go
    // through the same changes.
    for (UnifiedChannel* const channel : {&table, &line}) channel->setSource(RID_INPUT, &volts);
    car.edit([&] {
        FunctionTable points;
        points.points = {{500.0, 0.0}, {4500.0, 10.0}};
        points.save(table.sensorItem().get());
        setSensorMultiplier(*unshareSensor(*line.item()), 10);
    });
    // Reads the points back from the sensor item rather than from the object that was saved, so it
    // sees what the setup holds now.
    const auto expectNumbers = [&] {
        FunctionTable points;
        points.load(table.sensorItem().get());
        EXPECT_EQ(points.points.front().raw.toDouble(), 500);
        EXPECT_EQ(points.points.back().real.toDouble(), 10);
        EXPECT_EQ(getSensorMultiplier(*line.sensorItem()), 10);
    };
    // These run in order on the same channels, each starting from what the one before left: input
    // units, output units, another input, no input units, the first input again, and finally other
    // units for the input itself. The last one ignores its argument.
    for (const auto& run : std::initializer_list<std::function<void(UnifiedChannel&)>>{
             [&](UnifiedChannel& channel) { channel.setInputUnits(unit("voltage:mV")); },
             [&](UnifiedChannel& channel) { channel.setSensorUnits(unit("pressure:bar")); },
             [&](UnifiedChannel& channel) { channel.setSensorUnits(unit("pressure:kPa")); },
             [&](UnifiedChannel& channel) { channel.setSource(RID_INPUT, &millivolts); },
             [&](UnifiedChannel& channel) { channel.setInputUnits({}); },
             [&](UnifiedChannel& channel) { channel.setSource(RID_INPUT, &volts); },
             [&](UnifiedChannel&) { volts.overrideDisplayUnits(unit("voltage:mV")); }}) {
        for (UnifiedChannel* const channel : {&table, &line}) run(*channel);
        expectNumbers();
    }
    // A shared conversion keeps the units for which it was made.
    EXPECT_EQ(getInputUnits(*line.item()), unit("voltage:V"));
    // 'Other' reads millivolts, but takes over a conversion made for volts. An input of 200 mV
    // must count as 0.2 V, which the factor 10 turns into 2. Multiplying the plain number would
    // give 2000.
    other.setSource(RID_INPUT, &millivolts);
    EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { shareConversion(other, line); }));
    setCurrentValue(*millivolts.setupChannel(), 200);
    EXPECT_NEAR(getCurrentValue(*other.displayChannel()).toDouble(), 2, 1e-9);
}

// The user hasn't entered a factor, so the output units alone decide about the conversion.
TEST(ChangedUnits, OfANewLinearChannelConvertItsInput) {
    CheckedSetup car;
    car.edit([&] { car.received("Speed").scaling().setUnits(unit("speed:km/h")); });
    UnifiedChannel& speed = *car.channels.findByName("Speed");
    // The user may choose the input or the output units first, and both orders have to end with
    // the same conversion.
    for (const bool isInputFirst : {true, false}) {
        UnifiedChannel& line = car.add(ChannelKind::Scalar, "Line");
        if (isInputFirst) line.setSource(RID_INPUT, &speed);
        line.setSensorUnits(unit("speed:mph"));
        if (!isInputFirst) line.setSource(RID_INPUT, &speed);
        line.setUnitsMode(ChannelUnitsMode::PassThrough);
        const auto shown = [&] {
            setCurrentValue(*speed.setupChannel(), 100);
            return getCurrentValue(*line.displayChannel()).toDouble();
        };
        // 100 km/h are 62.137 mph, so naming the output units has created the conversion and not
        // just a label.
        EXPECT_NEAR(shown(), 62.137, 1e-3);
        EXPECT_EQ(line.inputUnits(), unit("speed:mph")) << "users see them";
        // Naming the units of the input removes the conversion again, so that 100 stays 100.
        line.setSensorUnits(unit("speed:km/h"));
        EXPECT_NEAR(shown(), 100, 1e-9);
        // The next pass adds a channel of the same name.
        line.remove();
    }
}

// Limits of a missing channel stay in their last units until a channel of that name has units of
// the same quantity. Only then can they be converted.
TEST(ChangedUnits, LetLimitsWaitForTheirChannel) {
    Car car;
    car.oil().remove();
    EXPECT_EQ(limitKindGetter(car.bar, RID_CHANNEL)().unit, unit("pressure:kPa"));
    UnifiedChannel& oil = car.add(ChannelKind::Scalar, "Oil");
    UnifiedChannel* const analogue = car.channels.findByName("Analogue 1");
    ASSERT_TRUE(analogue);
    // The new 'Oil' first takes the volts of its input. A pressure limit can't be converted to
    // them, so it goes on waiting in kPa.
    oil.setSource(RID_INPUT, analogue);
    EXPECT_EQ(oil.displayUnits(), unit("voltage:V"));
    EXPECT_EQ(limitKindGetter(car.bar, RID_CHANNEL)().unit, unit("pressure:kPa"));
    // Without this, the preferred kPa would apply to the new channel and the limits would have
    // nothing to convert.
    car.preferences().setAutoApply(false);
    oil.setSensorUnits(unit("pressure:bar"));
    EXPECT_EQ(oil.displayUnits(), unit("pressure:bar"));
    // The limits that waited are converted now: 800 kPa to 8 bar, and 150 kPa to 1.5 bar.
    EXPECT_NEAR(car.bar->getValueOr<double>(VID_MAX, 0), 8, 1e-9);
    EXPECT_NEAR(LogicConditionList(car.item("Low")).limit(0), 1.5, 1e-9);
    // The channel exists, so its own units count.
    oil.setSensorUnits({});
    EXPECT_EQ(limitKindGetter(car.bar, RID_CHANNEL)().unit, unit("voltage:V"));
}

// If its channel is missing, a limit keeps its units until another channel is chosen.
TEST(ChangedUnits, OfALimitAreThoseOfTheChannelThatIsChosenForIt) {
    for (const bool isRemoved : {true, false}) {
        SCOPED_TRACE(isRemoved);
        Car car;
        car.edit([&] {
            car.received("Fuel").scaling().setUnits(unit("pressure:bar"));
            car.received("Heat").scaling().setUnits(unit("temperature:°C"));
        });
        car.channels.findByName("Fuel")->overrideDisplayUnits(unit("pressure:psi"));
        // The limits are left in kPa if the channel is removed, and in bar if it only loses its
        // units. Both must lead to the same numbers below.
        isRemoved ? car.oil().remove() : car.oil().setSensorUnits({});
        const auto choose = [&](const char* name) {
            car.edit([&] {
                car.item("Low")->setReference(RID_INPUT, car.item(name));
                car.bar->setReference(RID_CHANNEL, car.item(name));
                car.light->setReference(1, car.item(name));
            });
        };
        choose("Fuel");
        // 150 kPa, or 1.5 bar, are 21.7557 psi. Likewise, 800 kPa become 116.0302 and 500 kPa
        // become 72.5189.
        EXPECT_NEAR(LogicConditionList(car.item("Low")).limit(0), 21.7557, 1e-4);
        EXPECT_NEAR(car.bar->getValueOr<double>(VID_MAX, 0), 116.0302, 1e-4);
        EXPECT_NEAR(car.light->getValueOr<double>(VID_DOUBLE, 0), 72.5189, 1e-4);
        EXPECT_EQ(limitKindGetter(car.bar, RID_CHANNEL)().unit, unit("pressure:psi"));
        car.channels.findByName("Fuel")->remove();
        // 'Passed' has no units of its own, but takes those of 'Heat', which are a temperature.
        car.edit([&] { car.channel(TID_SCALAR, "Passed", car.item("Heat")); });
        choose("Passed");
        // There is no conversion from a pressure to a temperature, so the number stays and only
        // its units are replaced.
        EXPECT_NEAR(car.bar->getValueOr<double>(VID_MAX, 0), 116.0302, 1e-4);
        EXPECT_EQ(limitKindGetter(car.bar, RID_CHANNEL)().unit.quantity, "temperature");
        EXPECT_EQ(LogicConditionList(car.item("Low")).limitUnits(0).quantity, "temperature");
    }
}

// A result of a factor or a formula has no units until the user sets them.
TEST(ChangedUnits, AreLostWhenAChannelBeginsToCompute) {
    // Four ways for 'Mid' to stop passing on its input. With each, the kPa that it had from 'Oil'
    // no longer describe its result.
    const std::pair<const char*, std::function<void(Car&, UnifiedChannel&)>> cases[] = {
        {"scaled", [](Car&, auto& mid) { setSensorMultiplier(*unshareSensor(*mid.item()), 1.05); }},
        {"a formula", [](Car&, auto& mid) { mid.changeSensorType(TID_MATHS); }},
        {"without input", [](Car&, auto& mid) { mid.setSource(RID_INPUT, nullptr); }},
        {"made anew", [](Car& car, auto& mid) {
             mid.remove();
             car.add(ChannelKind::Scalar, "Mid");
         }}};
    for (const auto& [name, change] : cases) {
        SCOPED_TRACE(name);
        Car car;
        UnifiedChannel& mid = car.add(ChannelKind::Scalar, "Mid");
        Item logic, bar, twice, formula;
        car.edit([&] {
            logic = car.logic("High", mid.item(), Comparator::Greater, 600);
            (bar = car.gauge(GAUGE_HT_BAR, "Mid", mid.item()))->insertValueT<double>(VID_MAX, 800);
            twice = car.channel(TID_SCALAR, "Twice", mid.item());
            formula = car.channel(TID_MATHS, "Of Mid");
            // This is the second signal of the message, after the one for 'Oil' that Car adds, and
            // so it's read at index 1 below.
            CanTransmitMsg::listAll(*car.setup).at(0).addSignal().setSourceChannel(mid.item());
        });
        car.edit([&] { setSensorMultiplier(*unshareSensor(*twice), 2); });
        MathsChannel(*formula).apply("'Mid' * 2");
        // The same expectations hold before and after the change. The limit keeps its kPa as a
        // memory of what it meant, while the factor, the formula and the sent signal get no units
        // written for them, as their numbers aren't converted.
        const auto expectNumbers = [&](const UnitID& units) {
            EXPECT_EQ(LogicConditionList(logic).limit(0), 600);
            EXPECT_EQ(bar->getValueOr<double>(VID_MAX, 0), 800);
            EXPECT_EQ(limitKindGetter(bar, RID_CHANNEL)().unit, units);
            EXPECT_EQ(getInputUnits(*twice), UnitID());
            EXPECT_EQ(keptInputUnits(twice, RID_INPUT), UnitID());
            EXPECT_EQ(keptInputUnits(formula, RID_INPUT), UnitID());
            EXPECT_FALSE(CanTransmitMsg::listAll(*car.setup).at(0).signals().at(1).hasUnits());
        };
        // The limits were typed while 'Mid' had no units. When it gets kPa from 'Oil', 600 and 800
        // stay as they are.
        mid.setSource(RID_INPUT, &car.oil());
        expectNumbers(unit("pressure:kPa"));
        EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { car.edit([&] { change(car, mid); }); }));
        expectNumbers(unit("pressure:kPa"));
    }
}

// If a channel just passes on another one, a new input can change its units. A reader with a
// factor must then keep the units for which the factor was made.
TEST(ChangedUnits, OfAnInputThatIsPassedOnAreKept) {
    Car car;
    car.edit([&] {
        car.received("Celsius").scaling().setUnits(unit("temperature:°C"));
        car.received("Fahrenheit").scaling().setUnits(unit("temperature:°F"));
    });
    const auto named = [&](const char* name) { return car.channels.findByName(name); };
    for (const char* const name : {"Celsius", "Fahrenheit"})
        named(name)->setUnitsMode(ChannelUnitsMode::PassThrough);
    UnifiedChannel &pass = car.add(ChannelKind::Scalar, "Pass"),
                   &twice = car.add(ChannelKind::Scalar, "Twice");
    pass.setUnitsMode(ChannelUnitsMode::PassThrough);
    pass.setSource(RID_INPUT, named("Celsius"));
    twice.setSource(RID_INPUT, &pass);
    car.edit([&] { setSensorMultiplier(*unshareSensor(*twice.item()), 2); });
    pass.setSource(RID_INPUT, named("Fahrenheit"));
    EXPECT_EQ(pass.displayUnits(), unit("temperature:°F"));
    // 'Twice' was made for Celsius, so it goes on reading Celsius although 'Pass' is now shown in
    // Fahrenheit.
    EXPECT_EQ(twice.inputUnits(), unit("temperature:°C"));
}

// Covers inputs of a channel that isn't a formula: a change of preferences keeps the old units for
// each input, and clearing and choosing the input again drops them.
TEST(ChangedUnits, OfAnInputThatIsChosenAgainAreThoseOfToday) {
    Car car;
    UnifiedChannel& arrival = car.add(ChannelKind::Scalar, "Arrival");
    arrival.changeSensorType(TID_ETA_SSR);
    for (const uint16_t number : {1, 2}) arrival.setSource(number, &car.oil());
    car.preferences().setUnits(unit("pressure:psi"));
    for (const uint16_t number : {1, 2}) {
        EXPECT_EQ(keptInputUnits(arrival.item(), number), unit("pressure:kPa"));
        arrival.setSource(number, nullptr);
        arrival.setSource(number, &car.oil());
        EXPECT_EQ(keptInputUnits(arrival.item(), number), UnitID());
    }
}

// 'Oil' is now received in psi but is still shown in kPa, as preferred. Its reader gets the same
// units as before, so there is nothing to write down.
TEST(ChangedUnits, AreNotWrittenWhereTheInputIsShownAsBefore) {
    Car car;
    car.oil().setSensorUnits(unit("pressure:psi"));
    EXPECT_EQ(getInputUnits(*car.item("Line")), UnitID());
}

// One text names no quantity, and the other a quantity that doesn't fit a pressure. Neither gives
// a usable conversion for the input, but a change of preferences still has to leave the results
// alone.
TEST(ChangedUnits, ChangeNoResultWhereTheInputUnitsAreUnknown) {
    for (const char* const units : {"Psi", "temperature:C"}) {
        Car car;
        car.channels.findByName("Line")->setInputUnits(unit(units));
        const std::string before = Car::results(*car.setup);
        car.preferences().setUnits(unit("pressure:bar"));
        EXPECT_EQ(Car::results(*car.setup), before) << units;
    }
}

// The channel begins with a unit text that isn't a temperature, so its number is shown as
// received, and the limit of 100 is compared with that number. Naming it Celsius later must treat
// the 100 as Celsius.
TEST(ChangedUnits, ChangeNoResultWhereATextMeantAnotherQuantity) {
    Car car;
    car.preferences().setUnits(unit("temperature:F"));
    car.edit([&] { car.received("Heat").scaling().setUnits(unit("DEG")); });
    UnifiedChannel& heat = *car.channels.findByName("Heat");
    car.edit([&] { car.logic("Hot", heat.item(), Comparator::Greater, 100); });
    MathsChannel(*car.item("Formula")).apply("'Heat' * 2");
    heat.setSensorUnits(unit("temperature:C"));
    setCurrentValue(*heat.setupChannel(), 100);
    // The channel is now shown in Fahrenheit, and 100 °C are 100 * 1.8 + 32 = 212 °F. The formula
    // isn't rescaled: it goes on reading 100 and gives 200, not 424.
    EXPECT_EQ(LogicConditionList(car.item("Hot")).limit(0), 212);
    EXPECT_NEAR(getCurrentValue(*car.item("Formula")->getChannel()).toDouble(), 200, 1e-9);
}

// 'Peak' gets its number from a pressure, but the user names it as a gauge pressure, which is a
// different quantity. Value and limit have to stay comparable whichever pressure is preferred.
TEST(ChangedUnits, LeadToLimitsOfAChannelThatTheUserCallsByAnotherQuantity) {
    Car car;
    car.edit([&] { car.channel(TID_MAX, "Peak", car.item("Oil")); });
    car.channels.findByName("Peak")->setSensorUnits(unit("pressure_gauge:kPa(g)"));
    car.edit([&] { car.logic("High", car.item("Peak"), Comparator::Greater, 50); });
    for (const char* const preferred : {"pressure:psi", "pressure:kPa"}) {
        car.preferences().setUnits(unit(preferred));
        setCurrentValue(*car.oil().setupChannel(), 2); // bar
        // The ratio is checked rather than the value, as both may be converted: 200 kPa against a
        // limit of 50 gives 4 in any units.
        EXPECT_NEAR(getCurrentValue(*car.item("Peak")->getChannel()).toDouble() /
                        LogicConditionList(car.item("High")).limit(0),
                    200.0 / 50, 1e-6)
            << preferred;
    }
}

// 'Peak' reads the plain number behind 'Text', which was made from 'Oil' in kPa. A change of
// preferences must neither change that number nor make the gauge convert it: 2 bar stay 200, and
// don't become 29.0.
TEST(ChangedUnits, AreNotPassedOnByTheNumberBehindATextOfTheUser) {
    Car car;
    const UnifiedChannel& text = *car.channels.findByName("Text");
    car.edit([&] {
        const Item peak = car.channel(TID_MAX, "Peak", text.member(UnifiedChannel::Member::Raw)->item());
        car.number->setReference(RID_CHANNEL, peak);
    });
    for (const char* const preferred : {"pressure:psi", "pressure:kPa"}) {
        car.preferences().setUnits(unit(preferred));
        setCurrentValue(*car.oil().setupChannel(), 2); // bar
        EXPECT_NEAR(getCurrentValue(*car.number->getReference(RID_CHANNEL)->getChannel()).toDouble(), 200,
                    1e-9)
            << preferred;
    }
}

// A filter limits the input before the conversion, so its limit follows the input units of 'Line'.
// The message has to name the reader and the channel that it reads, so that the user can find
// both.
TEST(ChangedUnits, OfAFilterAreToldWithItsChannel) {
    Car car;
    car.edit([&] {
        const Item filter = InputModifierChain(car.item("Line"), RID_INPUT).addFilter();
        changeSensorType(*filter, TID_LIMIT_FILTER)->insertValueT<double>(VID_MAX, 600);
    });
    car.channels.findByName("Line")->setInputUnits(unit("pressure:bar"));
    EXPECT_THAT(messagesOf(*car.setup),
                Contains("W+ Updated limits of 'Line' (600 kPa => 6 bar) due to change of units of 'Oil'"));
}

// Applying the formula reads 'Oil' in bar instead of the kept kPa, so the filter limit of 600 has
// to become 6. As 'Oil' now feeds two inputs, the filter and its converted limit are needed at
// both.
TEST(ChangedUnits, OfAFilterCountWhereverAFormulaReadsItsInput) {
    Car car;
    const Item formula = car.item("Formula");
    car.edit([&] {
        const Item filter = InputModifierChain(formula, 1).addFilter();
        changeSensorType(*filter, TID_LIMIT_FILTER)->insertValueT<double>(VID_MAX, 600);
    });
    car.preferences().setUnits(unit("pressure:bar"));
    EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { MathsChannel(*formula).apply("'Oil' * 'Oil'"); }));
    for (const uint16_t number : {1, 2}) {
        const Item filter = InputModifierChain(formula, number).filters().at(0);
        EXPECT_EQ(filter->getReference(RID_SENSOR)->getValueOr<double>(VID_MAX, 0), 6) << "bar";
    }
}

// Two channels with the same input share one sensor, factor and input units included. A change of
// that input must neither separate them nor convert twice.
TEST(ChangedUnits, LeaveAConversionShared) {
    Car car;
    car.edit([&] { car.received("Raw"); });
    UnifiedChannel& raw = *car.channels.findByName("Raw");
    UnifiedChannel &first = car.add(ChannelKind::Scalar, "First"),
                   &second = car.add(ChannelKind::Scalar, "Second");
    for (UnifiedChannel* const channel : {&first, &second}) channel->setSource(RID_INPUT, &raw);
    car.edit([&] { setSensorMultiplier(*unshareSensor(*first.item()), 5); });
    shareConversion(second, first);
    // The first pass names the units and the second takes them away. The conversion was made for
    // the plain number, which is bar from then on, so a received 2 gives 2 * 5 = 10 in both.
    for (const char* const units : {"pressure:bar", ""}) {
        raw.setSensorUnits(unit(units));
        EXPECT_EQ(first.sensorItem(), second.sensorItem());
        for (UnifiedChannel* const channel : {&first, &second}) {
            EXPECT_EQ(channel->inputUnits(), unit("pressure:bar"));
            setCurrentValue(*raw.setupChannel(), 2);
            EXPECT_NEAR(getCurrentValue(*channel->displayChannel()).toDouble(), 10, 1e-9);
        }
    }
    // Channels with different inputs keep their own input units.
    car.edit([&] { first.sensorItem()->changeString(VID_INPUT_UNITS, {}); });
    second.setSource(RID_INPUT, &car.oil());
    // Only 'First' still reads 'Raw'. It has to keep Celsius once 'Raw' is shown in Fahrenheit,
    // but 'Second' reads 'Oil' and must not get a temperature as its input units.
    raw.setSensorUnits(unit("temperature:°C"));
    raw.overrideDisplayUnits(unit("temperature:°F"));
    EXPECT_EQ(first.inputUnits(), unit("temperature:°C"));
    EXPECT_EQ(second.inputUnits(), UnitID());
}

// Opens the same setup once as it is and once marked as written by an earlier version. Only in the
// second case are units filled in for channels that name none.
TEST(ChangedUnits, OfAnEarlierVersionNameWhatIsMadeOfTheInput) {
    for (const bool isEarlier : {false, true}) {
        CheckedSetup car;
        car.edit([&] { car.channel(TID_MAX, "Most"); });
        UnifiedChannel& line = car.add(ChannelKind::Scalar, "Line");
        car.edit([&] { setSensorMultiplier(*unshareSensor(*line.item()), 1.05); });
        line.setInputUnits(unit("pressure:bar"));
        // Three sources of units are set up: 'Line' has only input units, 'Most' reads 'Line' but
        // is shown in mbar, and 'Raw' has only the units chosen for its display.
        line.setUnitsMode(ChannelUnitsMode::PassThrough);
        car.channels.findByName("Most")->setSource(RID_INPUT, &line);
        car.channels.findByName("Most")->overrideDisplayUnits(unit("pressure:mbar"));
        car.edit([&] { car.received("Raw"); });
        car.channels.findByName("Raw")->overrideDisplayUnits(unit("pressure:bar"));
        const auto opened = car.openedAfter([&] {
            if (isEarlier) car.info->setString(VID_EDITOR_VERSION, "2.4.13");
        });
        for (const char* const name : {"Line", "Most", "Raw"})
            EXPECT_EQ(unifiedChannelOfItem(opened->findChannelItem(name))->sensorUnits().toText(),
                      isEarlier ? "pressure:bar" : "")
                << name;
    }
}

// Lap timing averages the speed as it is shown.
TEST(AverageLapSpeeds, HaveTheUnitsInWhichLapTimingGetsTheSpeed) {
    plugInLapTiming();
    CheckedSetup car(DISPLAY_JW35);
    UnitPreferences& preferences = car.setup->part<UnitPreferences>();
    preferences.setAutoApply(true);
    preferences.setUnits(unit("speed:km/h"));
    UnifiedChannel& speed = *car.channels.findByName("Speed Input");
    car.edit([&] { car.received("Wheel").scaling().setUnits(unit("speed:km/h")); });
    speed.setSource(RID_INPUT, car.channels.findByName("Wheel"));
    const Item last = car.item("Last Lap Average Speed");
    // A limit, a formula and a sent signal read the average, and 'Smooth' averages the same speed
    // outside lap timing for comparison.
    car.edit([&] {
        car.logic("Fast", last, Comparator::Greater, 150);
        car.channel(TID_MATHS, "Formula");
        car.channel(TID_AVERAGE, "Smooth", speed.item());
        CanTransmitMsg::createOnPort(*car.setup, {}, 0).addSignal().setSourceChannel(last);
    });
    MathsChannel(*car.item("Formula")).apply("'Last Lap Average Speed' * 2");
    const auto shownUnits = [&](const char* name) { return car.channels.findByName(name)->displayUnits(); };
    // The preferences are tried in this order on one setup. The limit of 150 km/h becomes 93.2057
    // mph and then 41.6667 m/s.
    for (const auto& [shown, limit] :
         {std::pair("speed:km/h", 150.0), {"speed:mph", 93.2057}, {"speed:m/s", 41.6667}}) {
        SCOPED_TRACE(shown);
        preferences.setUnits(unit(shown));
        for (const char* const name : {"Last Lap Average Speed", "Fastest Lap Average Speed"})
            EXPECT_EQ(shownUnits(name), unit(shown)) << name;
        EXPECT_EQ(last, car.item("Last Lap Average Speed")) << "nothing is converted";
        EXPECT_NEAR(LogicConditionList(car.item("Fast")).limit(0), limit, 1e-4);
        // In the first pass the shown units are those in which the readers were made, so nothing
        // is kept. From then on, the formula and the signal must go on getting km/h.
        const UnitID kept = limit == 150 ? UnitID() : unit("speed:km/h");
        EXPECT_EQ(keptInputUnits(car.item("Formula"), RID_INPUT), kept);
        EXPECT_EQ(CanTransmitMsg::listAll(*car.setup).at(0).signals().at(0).units(), kept);
        EXPECT_TRUE(reopensUnmodified(*car.setup));
    }
    // The units of the averages follow those chosen for the speed itself, and not just the
    // preference.
    EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { speed.overrideDisplayUnits(unit("speed:mph")); }));
    EXPECT_EQ(getSensorUnits(*last), unit("speed:mph"));
    EXPECT_EQ(shownUnits("Last Lap Average Speed"), shownUnits("Smooth"));
    speed.setUnitsMode(ChannelUnitsMode::PassThrough);
    // The speed now arrives as a plain number that was km/h before, so the limit returns to 150.
    car.channels.findByName("Wheel")->setSensorUnits({});
    EXPECT_NEAR(LogicConditionList(car.item("Fast")).limit(0), 150, 1e-4) << "as received";
}

// In older setups, these channels had no units, and their limits were compared with the plain number.
TEST(AverageLapSpeeds, OfOlderSetupsAreShownAsBefore) {
    plugInLapTiming();
    CheckedSetup car(DISPLAY_JW35);
    car.setup->part<UnitPreferences>().setAutoApply(true);
    car.setup->part<UnitPreferences>().setUnits(unit("speed:mph"));
    UnifiedChannel& speed = *car.channels.findByName("Speed Input");
    car.edit([&] { car.received("Wheel").scaling().setUnits(unit("speed:km/h")); });
    speed.setSource(RID_INPUT, car.channels.findByName("Wheel"));
    // The speed is shown in km/h although mph is preferred, so the checks can tell which of the
    // two the averages take over.
    speed.overrideDisplayUnits(unit("speed:km/h"));
    // Deleting the stored units brings the averages into the state of an older setup before it's
    // opened.
    car.edit([&] {
        for (const char* const name : {"Last Lap Average Speed", "Fastest Lap Average Speed"})
            primaryChannelItem(car.item(name))->deleteValue(VID_UNITS);
    });
    const auto opened = car.openedAfter(
        [&] { car.logic("Fast", car.item("Last Lap Average Speed"), Comparator::Greater, 150); });
    const Item last = opened->findChannelItem("Last Lap Average Speed");
    // The averages get the units of the shown speed when the setup is opened. A limit of 150 was
    // meant in these, so it must not become 93.2, and opening the result again must change nothing
    // more.
    EXPECT_EQ(unifiedChannelOfItem(last)->displayUnits(), unit("speed:km/h"));
    EXPECT_EQ(LogicConditionList(opened->findChannelItem("Fast")).limit(0), 150);
    EXPECT_TRUE(reopensUnmodified(*opened));
}

// A sensor from the library can't be edited, so its input has to come in the units that it names.
TEST(ChangedUnits, OfAnInputAreThoseOfASensorFromTheLibrary) {
    CheckedSetup car;
    const Velmora5::Session library;
    // The sensor is an item of the library session, not of the setup. Its input units are changed
    // below for each pass before it's assigned again.
    SetupItemAdaptor cell = SetupItemAdaptor(library.root()).appendItem(TID_SCALAR);
    cell.insertValueT<double>(VID_MULTIPLIER, 2);
    car.edit([&] { car.received("Signal").scaling().setUnits(unit("voltage:V")); });
    UnifiedChannel &signal = *car.channels.findByName("Signal"),
                   &force = car.add(ChannelKind::Scalar, "Force");
    force.setSource(RID_INPUT, &signal);
    // An input of 1 V is 1000 mV for a sensor that names millivolts, and gives 1000 * 2 = 2000. If
    // it names volts or nothing, the result is 1 * 2 = 2.
    for (const auto& [named, newtons] : {std::pair("voltage:mV", 2000.0), {"", 2.0}, {"voltage:V", 2.0}}) {
        cell.setString(VID_INPUT_UNITS, named);
        EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { setSensorFromLibrary(*force.item(), cell); }));
        // The result must not depend on how the signal is shown. The list ends with volts, so that
        // a sensor without named units is assigned in the next pass while the signal is shown in
        // volts, and goes on reading volts when millivolts are shown.
        for (const char* const shown : {"voltage:V", "voltage:mV", "voltage:V"}) {
            signal.overrideDisplayUnits(unit(shown));
            setCurrentValue(*signal.setupChannel(), 1);
            EXPECT_NEAR(getCurrentValue(*force.displayChannel()).toDouble(), newtons, 1e-9) << named << shown;
        }
        EXPECT_TRUE(reopensUnmodified(*car.setup));
    }
}
