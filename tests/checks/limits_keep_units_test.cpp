/*
 * Builds small setups, changes the units, source or existence of a channel, and checks that the
 * limits tied to it still mean the same quantity. The limits sit in bar gauges, LED rules, logic
 * conditions, input filters and colour ranges. Most tests add channels through the Car fixture,
 * attach limits, change the channel and compare the limits as text with their unit. Some also feed
 * a value into a channel and read what calculations and transmitted signals make of it. Later
 * tests open setups altered to look like those of earlier versions, where the limits have to come
 * out right after opening.
 */
#include <functional>

#include "can/transmit/can_transmit_msg.h"
#include "checks/checked_setup.h"
#include "features/leds/led_rule_logic_model.h"
#include "features/logic/logic_condition_list.h"
#include "framework/base/shortest_text.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/maths_channel.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/colour_gradient.h"
#include "setup/sensors/sensor_items.h"

// Each limit keeps its unit. If its channel is shown in another one, the limit is converted.

namespace {

using quor::units::UnitID;
using testing::Contains;
using Item = CheckedSetup::Item;

UnitID unit(const char* text) {
    return UnitID::fromText(text);
}

// Pressure is preferred in kPa and the preference is applied automatically. A pressure channel
// without a display unit of its own is therefore shown in kPa, which is why a limit of 2 bar can
// come back as "200 kPa" below.
struct Car : CheckedSetup {
    Car() : CheckedSetup(DISPLAY_JW6) {
        setup->part<UnitPreferences>().setAutoApply(true);
        setup->part<UnitPreferences>().setUnits(unit("pressure:kPa"));
    }

    // The channel has to exist, since the result of the search is dereferenced unchecked.
    UnifiedChannel& named(const char* name) const { return *channels.findByName(name); }
    /// Adds a received channel, shown in these units.
    UnifiedChannel& signal(const char* name, const char* units) {
        edit([&] { received(name).scaling().setUnits(unit(units)); });
        // Pins the display unit, so that the kPa preference doesn't take over. A signal in bar is
        // then shown in bar until a test changes that.
        named(name).overrideDisplayUnits(unit(units));
        return named(name);
    }
    // Stores `end` as a bare number, which counts in the unit the channel is shown in at that
    // time. Without an input, the number has no unit yet.
    Item bar(const char* input, double end) {
        Item made;
        edit([&] { (made = gauge(GAUGE_VT_BAR, "Bar", item(input)))->insertValueT<double>(VID_MAX, end); });
        return made;
    }
    // Returns the condition item and not the model, which lives only during this call. Later
    // changes and checks build a new model on the same item.
    Item light(std::initializer_list<std::pair<const char*, double>> terms) {
        const Item condition = ledRule("Light")->itemAt(TID_CONDITION, 0);
        LEDRuleLogicModel model(condition);
        int row = 0;
        for (const auto& [name, limit] : terms) {
            // The operator belongs to the row before the new term, so three terms set it on rows 0
            // and 1 and leave none after the last.
            if (row) model.setTermLogic(row - 1, LogicOperator::And);
            model.setTermChannel(row, item(name));
            model.setTermComparator(row, Comparator::Greater);
            model.setTermLimit(row++, limit);
        }
        return condition;
    }

    // Limits as users see them

    static std::string limitOf(const Item& gauge, uint16_t vid = VID_MAX) {
        // Takes the number from the gauge but the unit from its channel reference, so a number
        // that is left unconverted under a new unit shows up as a wrong text. A missing value
        // reads as 0.
        return textWithUnit(gauge->getValueOr<double>(vid, 0), limitKindGetter(gauge, RID_CHANNEL)())
            .toUtf8();
    }
    // Reads through a new model each time, so the text comes from what the rule has stored and not
    // from the model that edited it.
    static std::string limitsOf(const Item& condition) {
        std::string text;
        const LEDRuleLogicModel model(condition);
        for (int row = 0; row < model.rowCount(); ++row)
            text +=
                (row ? ", " : "") + model.getText(model.index(row, LEDRuleLogicModel::LimitColumn)).toUtf8();
        return text;
    }
    // Looks at the first condition only, which is enough for the channels with a single condition
    // made here.
    static std::string limitOfLogic(const Item& logic) {
        const LogicConditionList conditions(logic);
        return textWithUnit(conditions.limit(0),
                            {.unit = conditions.limitUnits(0), .system = logic->getSetup().getUnitSystem()})
            .toUtf8();
    }
};

} // namespace

TEST(LimitsKeepUnits, WhileTheirChannelIsMissing) {
    // Only "AN1" is added by the test. "Analogue 1" has to be in the setup already, as named()
    // needs a channel to return.
    for (const char* const input : {"AN1", "Analogue 1"}) {
        SCOPED_TRACE(input);
        Car car;
        car.signal("AN1", "voltage:V");
        // Called twice, to create the channel and to bring it back after its removal. It leaves
        // the display unit alone, so the caller decides between an override and the preferred kPa.
        const auto make = [&]() -> UnifiedChannel& {
            UnifiedChannel& oil = car.add(ChannelKind::Scalar, "Oil Press");
            oil.setSource(RID_INPUT, &car.named(input));
            car.edit([&] { setSensorMultiplier(*unshareSensor(*oil.item()), 2.5); });
            oil.setSensorUnits(unit("pressure:bar"));
            return oil;
        };
        make().overrideDisplayUnits(unit("pressure:bar"));
        Item low;
        car.edit([&] { low = car.logic("Low", car.item("Oil Press"), Comparator::Less, 2); });
        const Item bar = car.bar("Oil Press", 2), light = car.light({{"Oil Press", 2}});
        const auto expectLimits = [&](const char* text) {
            EXPECT_EQ(car.limitOfLogic(low), text);
            EXPECT_EQ(car.limitOf(bar), text);
            EXPECT_EQ(car.limitsOf(light), text);
        };
        expectLimits("2 bar");
        car.named("Oil Press").remove();
        // There is no channel left to ask for a unit, so "bar" has to come from what was kept with
        // each limit.
        expectLimits("2 bar");
        // The new channel has the old name but no override, so it is shown in kPa. The waiting
        // limits find it by name and go from 2 bar to 200 kPa.
        make();
        expectLimits("200 kPa");
        // Repeating the step must not convert again, which would turn 200 into 20,000.
        car.history.undo();
        car.history.redo();
        expectLimits("200 kPa");
    }
}

TEST(LimitsKeepUnits, WhenOtherTermsOfAnLedRuleGo) {
    Car car;
    UnifiedChannel& oil = car.signal("OilP", "pressure:bar");
    car.signal("Boost", "pressure:kPa");
    car.signal("Water", "temperature:°C");
    const Item light = car.light({{"Boost", 150}, {"OilP", 2}, {"Water", 110}});
    // Rows are counted as they stand after earlier erasures, so OilP is row 1 at first and row 0
    // once Boost has gone.
    const auto erase = [&](int row) {
        LEDRuleLogicModel model(light);
        model.eraseSelection(quor::ModelSelection(model.index(row, 0)));
    };
    EXPECT_EQ(car.limitsOf(light), "150 kPa, 2 bar, 110 °C");
    // Only the middle term changes, from 2 bar to 200 kPa. Its neighbours have other channels and
    // must keep their numbers.
    oil.overrideDisplayUnits(unit("pressure:kPa"));
    EXPECT_EQ(car.limitsOf(light), "150 kPa, 200 kPa, 110 °C");
    erase(2);
    EXPECT_EQ(car.limitsOf(light), "150 kPa, 200 kPa");
    oil.overrideDisplayUnits(unit("pressure:bar"));
    // OilP moves up from row 1 to row 0 and has to take its unit along. If units stayed with the
    // row, it would inherit the kPa of Boost.
    erase(0);
    EXPECT_EQ(car.limitsOf(light), "2 bar");
    oil.remove();
    // A number typed while the channel is missing counts in the unit that was kept, so 3 means 3
    // bar.
    LEDRuleLogicModel(light).setTermLimit(0, 3);
    EXPECT_EQ(car.limitsOf(light), "3 bar");
}

TEST(LimitsKeepUnits, OfTheChannelThatIsChosenForThem) {
    // Each case starts with 300 and no channel, then chooses the channels in turn. From Boost to
    // OilP, 300 kPa becomes 3 bar. A channel without a unit, or no channel at all, makes it a
    // plain 300, and OilP then takes that number as it is, giving 300 bar. Clearing the channel
    // thus forgets the unit, while removing the channel from the setup keeps it.
    const struct {
        std::initializer_list<const char*> chosen;
        const char* limit;
    } cases[] = {{{"Boost"}, "300 kPa"},         {{"Boost", "OilP"}, "3 bar"},
                 {{"Boost", "Water"}, "300 °C"}, // can't be converted
                 {{"Boost", "Plain"}, "300"},    {{"Boost", "Plain", "OilP"}, "300 bar"},
                 {{"Boost", nullptr}, "300"},    {{"Boost", nullptr, "OilP"}, "300 bar"}};
    Car car;
    car.signal("Boost", "pressure:kPa");
    car.signal("OilP", "pressure:bar");
    car.signal("Water", "temperature:°C");
    car.edit([&] { car.received("Plain"); });
    for (const auto& [chosen, limit] : cases) {
        const Item bar = car.bar(nullptr, 300);
        // Every choice is an edit of its own, so the limit really passes through the channels in
        // between instead of seeing only the last one.
        for (const char* const name : chosen)
            car.edit([&] { bar->setReference(RID_CHANNEL, name ? car.item(name) : nullptr); });
        EXPECT_EQ(car.limitOf(bar), limit);
    }
}

TEST(LimitsKeepUnits, UnlessTheNumberOfTheChannelGetsAnotherName) {
    // The channel gets its volts in two ways: from its own sensor units if it is scaled, or else
    // from its input. Both have to give the same results.
    for (const bool isScaled : {true, false}) {
        SCOPED_TRACE(isScaled);
        Car car;
        UnifiedChannel& oil = car.add(ChannelKind::Scalar, "Oil Press");
        oil.setSource(RID_INPUT, &car.signal("AN1", "voltage:V"));
        if (isScaled) car.edit([&] { setSensorMultiplier(*unshareSensor(*oil.item()), 2.5); });
        if (isScaled) oil.setSensorUnits(unit("voltage:V"));
        const Item bar = car.bar("Oil Press", 2);
        EXPECT_EQ(car.limitOf(bar), "2 V");
        // Volts can't be converted to bar, so the sensor still gives the same number under another
        // name. The limit of 2 V becomes 2 bar, which is shown as 200 kPa.
        oil.setSensorUnits(unit("pressure:bar"));
        EXPECT_EQ(car.limitOf(bar), "200 kPa");
        car.history.undo();
        EXPECT_EQ(car.limitOf(bar), "2 V");
        // Without conversion the channel is shown in its sensor units, so the same renaming now
        // ends at 2 bar instead of 200 kPa.
        oil.setUnitsMode(ChannelUnitsMode::PassThrough);
        oil.setSensorUnits(unit("pressure:bar"));
        EXPECT_EQ(car.limitOf(bar), "2 bar");
    }
}

TEST(LimitsKeepUnits, AndCalculationsTheNumberThatGetsAnotherName) {
    Car car;
    UnifiedChannel& oil = car.signal("Oil", "voltage:V");
    oil.setUnitsMode(ChannelUnitsMode::Convert);
    Item line, twice;
    car.edit([&] {
        line = car.channel(TID_SCALAR, "Line", car.item("Oil"));
        twice = car.channel(TID_MATHS, "Twice");
        CanTransmitMsg::createOnPort(*car.setup, {}, 0).addSignal().setSourceChannel(car.item("Oil"));
    });
    car.edit([&] { setSensorMultiplier(*unshareSensor(*line), 3); });
    MathsChannel(*twice).apply("'Oil' * 2");
    // Feeds 20 into the channel and lets only the displayed number differ between calls. The
    // scaled channel stays at 20 * 3 = 60, the formula at 20 * 2 = 40, and the transmitted signal
    // at 20.
    const auto expectResults = [&](double shown) {
        setCurrentValue(*oil.setupChannel(), 20);
        const Item sent = CanTransmitMsg::listAll(*car.setup).at(0).signals().at(0).item();
        EXPECT_NEAR(getCurrentValue(*oil.displayChannel()).toDouble(), shown, 1e-9);
        EXPECT_NEAR(getCurrentValue(*line->getChannel()).toDouble(), 60, 1e-9);
        EXPECT_NEAR(getCurrentValue(*twice->getChannel()).toDouble(), 40, 1e-9);
        EXPECT_NEAR(getCurrentValue(*sent->getReference(RID_INPUT)->getChannel()).toDouble(), 20, 1e-9);
    };
    expectResults(20);
    EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { oil.setSensorUnits(unit("pressure:bar")); }));
    // The 20 now means 20 bar and is shown as 2,000 kPa. Calculations that took the displayed
    // number would be a hundred times too high.
    expectResults(2'000);
    oil.setSensorUnits(unit("voltage:V"));
    expectResults(20);
}

// A newer database may tell both for a signal.
TEST(LimitsKeepUnits, WhenUnitAndFactorChangeAtOnce) {
    for (const bool isOneStep : {true, false}) {
        SCOPED_TRACE(isOneStep);
        Car car;
        std::optional<CanSetupSignal> signal;
        car.edit([&] { (signal = car.received("VBat"))->scaling().setUnits(unit("voltage:mV")); });
        // A raw value of 12,000 needs more than 8 bits, which end at 255.
        car.edit([&] { signal->place().setBitLength(16); });
        UnifiedChannel& volts = car.named("VBat");
        volts.setUnitsMode(ChannelUnitsMode::PassThrough);
        const Item bar = car.bar("VBat", 11'500);
        Item line, watts;
        car.edit([&] {
            line = car.channel(TID_SCALAR, "Line", volts.item());
            watts = car.channel(TID_MATHS, "Watts");
            CanTransmitMsg::createOnPort(*car.setup, {}, 0).addSignal().setSourceChannel(volts.item());
        });
        // This factor and the division in the formula below both expect millivolts: 12,000 gives
        // 12. They aren't touched again, so their input has to stay in millivolts when the signal
        // changes to volts.
        car.edit([&] { setSensorMultiplier(*unshareSensor(*line), 0.001); });
        MathsChannel(*watts).apply("'VBat' / 1000");
        const auto expectResults = [&](double received) {
            setCurrentValue(*volts.setupChannel(), received);
            const Item sent = CanTransmitMsg::listAll(*car.setup).at(0).signals().at(0).item();
            EXPECT_NEAR(getCurrentValue(*line->getChannel()).toDouble(), 12, 1e-9);
            EXPECT_NEAR(getCurrentValue(*watts->getChannel()).toDouble(), 12, 1e-9);
            EXPECT_NEAR(getCurrentValue(*sent->getReference(RID_INPUT)->getChannel()).toDouble(), 12'000,
                        1e-9);
        };
        expectResults(12'000);
        car.edit([&] {
            // Setting the factor in the same edit as the unit shows that the number itself
            // changes. The signal then gives 12 instead of 12,000, and what depends on it must be
            // fed 12,000 again to keep its result.
            if (isOneStep) signal->scaling().setMultiplier(0.001);
            signal->scaling().setUnits(unit("voltage:V"));
        });
        expectResults(isOneStep ? 12 : 12'000); // without the factor, only the name is another one
        // The limit ends the same either way, as millivolts convert to volts: 11,500 / 1000 =
        // 11.5.
        EXPECT_EQ(car.limitOf(bar), "11.5 V");
    }
}

TEST(LimitsKeepUnits, OfFiltersUntilTheInputIsAnotherQuantity) {
    Car car;
    car.signal("Boost", "pressure:kPa");
    car.signal("OilP", "pressure:bar");
    UnifiedChannel& oil = car.add(ChannelKind::Scalar, "Oil Press");
    oil.setSource(RID_INPUT, &car.signal("AN1", "voltage:V"));
    const InputModifierChain input(oil.item(), RID_INPUT);
    // Adds a filter with a limit and then one without, to tell apart what a change of the input
    // does to each. It works on a copy of the chain, but the filters are stored with the channel,
    // so `input` finds them too.
    const auto addFilters = [&](double highest) {
        car.edit([&] {
            InputModifierChain chain = input;
            changeSensorType(*chain.addFilter(), TID_LIMIT_FILTER)->insertValueT<double>(VID_MAX, highest);
            changeSensorType(*chain.addFilter(), TID_AVERAGE);
        });
    };
    addFilters(4.8);
    // A limit of 4.8 V means nothing in kPa, so that filter goes and the average stays. Its
    // removal belongs to the same undo step as the new source.
    EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { oil.setSource(RID_INPUT, &car.named("Boost")); }));
    ASSERT_EQ(input.filters().size(), 1u) << "an average has no limits";
    EXPECT_EQ(input.filters()[0]->getReference(RID_SENSOR)->getTid(), TID_AVERAGE);
    EXPECT_THAT(messagesOf(*car.setup),
                Contains("W+ Removed a filter of 'Oil Press': its limits were in \"V\", "
                         "and 'Boost' is in \"kPa\"."));
    addFilters(500);
    oil.setSource(RID_INPUT, &car.named("OilP"));
    // These are the average that was left and the two new filters, so the new limit is at index 1.
    // Both units are pressures this time, and 500 kPa becomes 5 bar.
    ASSERT_EQ(input.filters().size(), 3u);
    EXPECT_EQ(input.filters()[1]->getReference(RID_SENSOR)->getValueOr<double>(VID_MAX, 0), 5);
}

// The filters of a signal have raw numbers, which users see as values of the channel.
TEST(LimitsKeepUnits, OfFiltersWhoseSignalGivesWayToAChannel) {
    // The raw limit of 50 stands for 50 * 0.1 = 5 bar. Boost is in kPa, so the filter must then
    // have 500. Water can't be converted to, and the 0 marks that no filter is expected.
    for (const auto& [name, highest] : {std::pair("Boost", 500.0), {"Water", 0.0}}) {
        Car car;
        car.signal("Boost", "pressure:kPa");
        car.signal("Water", "temperature:°C");
        UnifiedChannel& oil = car.signal("OilP", "pressure:bar");
        const InputModifierChain input(oil.item(), RID_INPUT);
        car.edit([&] { setSensorMultiplier(*unshareSensor(*oil.item()), 0.1); });
        car.edit([&] {
            InputModifierChain chain = input;
            changeSensorType(*chain.addFilter(), TID_LIMIT_FILTER)->insertValueT<double>(VID_MAX, 50);
        });
        EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { oil.setSource(RID_INPUT, &car.named(name)); }));
        // Starts from the channel that has the name now, as `input` was made before the signal
        // gave way.
        const auto filters = InputModifierChain(car.named("OilP").item(), RID_INPUT).filters();
        ASSERT_EQ(filters.size(), highest ? 1u : 0u) << name;
        if (highest) EXPECT_EQ(filters[0]->getReference(RID_SENSOR)->getValueOr<double>(VID_MAX, 0), highest);
    }
}

// These showed a signal in m in km, if the user preferred that.
TEST(LimitsKeepUnits, OfSetupsOfEarlierVersions) {
    Car car;
    car.setup->part<UnitPreferences>().setUnits(unit("distance:km"));
    UnifiedChannel& way = car.signal("Way", "distance:m");
    way.overrideDisplayUnits(unit("distance:km"));
    const Item bar = car.bar("Way", 5), light = car.light({{"Way", 4.5}});
    Item far;
    car.edit([&] {
        far = car.logic("Far", car.item("Way"), Comparator::Greater, 4);
        car.channel(TID_MATHS, "Twice");
    });
    MathsChannel(*car.item("Twice")).apply("'Way' * 2");
    // Empties the labels of all references below an item, so that nothing tells which units the
    // limits were in. It is a std::function because it calls itself for the children.
    const std::function<void(SetupItemAdaptor)> forget = [&](SetupItemAdaptor item) {
        if (item.getTid() == TID_REFERENCE) ReferenceLabels().writeTo(item);
        for (const uint16_t tid : Velmora5::getTypeList(item.storeItem()))
            for (const SetupItemAdaptor child : item.childRange(tid)) forget(child);
    };
    // Writes to the bare store, as the setup would keep the channel up to date.
    SetupItemAdaptor(way.item()->storeItem()).changeValueT<bool>(VID_IS_UNITS_OVERRIDE, false);
    forget(car.info->storeItem());
    // The copy is opened from the altered store, and the checks below look at it and not at the
    // setup of the car.
    const std::shared_ptr<::Setup> opened = car.setup->clone();
    const auto found = [&](const char* name) { return opened->findChannelItem(name); };
    // Converts from whatever unit the opened setup shows, so the checks hold whether it chose m or
    // km. A limit of 5 in km and one of 5,000 in m both pass.
    const auto inMetres = [&](double limit) {
        const auto scaling = findUnitsConversion(*opened, unifiedChannelOfItem(found("Way"))->displayUnits(),
                                                 unit("distance:m"));
        return scaling->apply(limit);
    };
    const Item openedBar = getPageItem(*opened, 1)->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, GAUGE_VT_BAR),
               condition = opened->getInfoItem()
                               ->itemAt(TID_LED_GROUP, 0)
                               ->itemAt(TID_LED_RULE, 0)
                               ->itemAt(TID_CONDITION, 0);
    EXPECT_NEAR(inMetres(openedBar->getValueOr<double>(VID_MAX, 0)), 5'000, 1e-9);
    EXPECT_NEAR(inMetres(condition->getValueOr<double>(VID_DOUBLE, 0)), 4'500, 1e-9);
    EXPECT_NEAR(inMetres(LogicConditionList(found("Far")).limit(0)), 4'000, 1e-9);
    // The formula was written for kilometres: 250 m is 0.25 km, and twice that is 0.5. Taking
    // metres would give 500.
    setCurrentValue(*unifiedChannelOfItem(found("Way"))->setupChannel(), 250);
    EXPECT_NEAR(getCurrentValue(*found("Twice")->getChannel()).toDouble(), 0.5, 1e-9);
}

// These could show a number without Output Units in Display Units. It was then a plain number.
TEST(LimitsKeepUnits, OfPlainNumbersInEarlierVersions) {
    Car car;
    UnifiedChannel& heat = car.signal("Heat", "temperature:°C");
    car.edit([&] { car.logic("Hot", heat.item(), Comparator::Greater, 110); });
    const auto opened = car.openedAfter([&] {
        // Clears the sensor units but still shows the channel in °F, and marks the setup as saved
        // by an earlier editor. The number 110 was compared as it is, so it must only be called
        // °F. Converting it from °C would give 230.
        heat.setSensorUnits({});
        heat.overrideDisplayUnits(unit("temperature:°F"));
        car.info->setString(VID_EDITOR_VERSION, "2.4.13");
    });
    EXPECT_EQ(Car::limitOfLogic(opened->findChannelItem("Hot")), "110 °F");
}

TEST(LimitsKeepUnits, WhenTheConversionIsChosenAgain) {
    Car car;
    UnifiedChannel& speed = car.signal("Spd", "speed:km/h");
    UnifiedChannel& twice = car.add(ChannelKind::Scalar, "F");
    twice.changeSensorType(TID_MATHS);
    MathsChannel(*twice.item()).apply("'Spd' * 2");
    // Feeds 100 km/h whatever the display unit is. The formula has to give 200 each time; if it
    // took the displayed mph, it would give about 124.
    const auto resultOf = [&](UnifiedChannel& channel) {
        setCurrentValue(*speed.setupChannel(), 100);
        return getCurrentValue(*channel.displayChannel()).toDouble();
    };
    for (const char* const units : {"speed:mph", "speed:m/s"}) {
        // The order matters. The first pass leaves the speed in the other unit, and the second
        // starts from there and returns to km/h while the formula is switched off. A conversion
        // remembered from before the switch would then be out of date.
        for (const bool isShownMeanwhile : {false, true}) {
            if (!isShownMeanwhile) speed.overrideDisplayUnits(unit(units));
            EXPECT_NEAR(resultOf(twice), 200, 1e-9);
            twice.changeSensorType(TID_SCALAR);
            if (isShownMeanwhile) speed.overrideDisplayUnits(unit("speed:km/h"));
            twice.changeSensorType(TID_MATHS);
            EXPECT_NEAR(resultOf(twice), 200, 1e-9);
        }
    }
    UnifiedChannel& oil = car.signal("Oil", "pressure:bar");
    oil.overrideDisplayUnits(unit("pressure:kPa"));
    // Changing the type and back must neither lose the conversion to kPa nor add a second one: 2
    // bar stays 200 kPa.
    oil.changeSensorType(TID_LIMIT_FILTER);
    oil.changeSensorType(TID_SCALAR);
    setCurrentValue(*oil.setupChannel(), 2);
    EXPECT_NEAR(getCurrentValue(*oil.displayChannel()).toDouble(), 200, 1e-9);
}

TEST(LimitsKeepUnits, WhereColoursAreShared) {
    Car car;
    UnifiedChannel& heat = car.signal("Heat", "temperature:°C");
    Item map, bar, own;
    car.edit([&] {
        map = car.addItem(TID_COLOUR_GRADIENT, "Heat Map");
        ColourGradient colours;
        colours.setStyle(ColourGradient::Style::HeatedMetal);
        colours.start = 60;
        colours.end = 120;
        colours.writePresetItem(map.get());
        bar = car.gauge(GAUGE_VT_BAR, "Bar", heat.item());
        own = bar->appendItem(TID_COLOUR_GRADIENT);
        ColourGradient chosen;
        chosen.style = ColourGradient::Style::SharedPreset;
        chosen.preset = "Heat Map";
        // The gauge has no range of its own and takes 60 to 120 from the shared map, which is in
        // the unit of the channel at that time.
        chosen.usePresetRange = true;
        chosen.writeToItem(own.get());
    });
    EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { heat.overrideDisplayUnits(unit("temperature:°F")); }));
    ColourGradient shown;
    shown.readFromItem(own.get());
    // The gauge now needs 60 °C as 140 °F and 120 °C as 248 °F, but still follows the colours of
    // the map.
    EXPECT_EQ(shown.start, 140);
    EXPECT_EQ(shown.end, 248);
    EXPECT_EQ(shown.preset, "Heat Map");
    // The map itself must stay as it is, since other gauges could use it for channels in °C.
    EXPECT_EQ(map->getValueOr<double>(VID_MAX, 0), 120);
}

TEST(LimitsKeepUnits, OfALogicChannelThatIsCopied) {
    Car car;
    car.signal("OilP", "pressure:kPa");
    car.signal("FuelP", "pressure:bar");
    Item oil, fuel;
    car.edit([&] {
        oil = car.logic("Oil Low", car.item("OilP"), Comparator::Less, 150);
        fuel = addChannel(*car.setup, ChannelKind::Logic, "Fuel Low");
    });
    const Velmora5::Session clipboard;
    CheckedSetup::sensorOf(oil)->copyInto(clipboard.root());
    const SetupItemAdaptor copied = SetupItemAdaptor(clipboard.root()).getItem(TID_ALARM, 0);
    // Outside its setup the copy can't ask OilP for a unit. Naming the kPa in it beforehand lets
    // the 150 be converted after pasting.
    nameInputUnits(copied, *oil);
    const auto expectLimit = [](const Item& logic, const char* limit) {
        EXPECT_EQ(Car::limitOfLogic(logic), limit);
        EXPECT_EQ(logic->getReference(RID_INPUT), logic->getSetup().findChannelItem("FuelP")) << "as shown";
    };
    car.edit([&] { pasteSensor(*fuel, copied); });
    LogicConditionList(fuel).setInput(0, car.item("FuelP"));
    // The copied 150 kPa is 1.5 bar for the new input. A limit set afterwards already counts in
    // bar and stays 3.
    expectLimit(fuel, "1.5 bar");
    LogicConditionList(fuel).setLimit(0, 3);
    expectLimit(fuel, "3 bar");

    // Earlier versions gave the copy Input Units, and compared the number in them.
    const auto opened = car.openedAfter([&] {
        CheckedSetup::sensorOf(fuel)->setUtf8(VID_INPUT_UNITS, "pressure:kPa");
        // Recreates such a copy: the input is converted from bar to kPa and compared with the bare
        // 3. That 3 means 3 kPa, so it has to be shown as 0.03 bar after opening.
        convertInput(fuel, RID_INPUT, unit("pressure:bar"), unit("pressure:kPa"));
        CheckedSetup::conditionOf(fuel)->setUtf8(VID_UNITS, "pressure:kPa");
    });
    expectLimit(opened->findChannelItem("Fuel Low"), "0.03 bar");
}
