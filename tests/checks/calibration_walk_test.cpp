/*
 * Checks that changing units, channel kinds, filters or preferences leaves the meaning of a
 * calibrated channel alone. Each test builds a setup, wires an input to one or more channels and
 * applies edits, drawn at random or taken from a list. Those that check values put a known number
 * into the input before they read the result, and compare it with arithmetic done by hand or with
 * a reading from before the edit. The random walks use fixed seeds and write each edit into a
 * trail, so that a failure can be repeated and read. scaleBy() stands in for typed numbers and
 * gives both scalar and table channels the same straight line.
 */
#include <array>
#include <functional>
#include <random>

#include "checks/checked_setup.h"
#include "features/channels/editor/channel_conversion.h"
#include "setup/channels/channel_scaling.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/function_table.h"
#include "setup/sensors/sensor_items.h"

using quor::units::UnitID;

namespace {

/// One value comes in as volts and as millivolts. At 0.5 V the pressure is 0, at 4.5 V it is 10 bar.
struct CalibratedCar : CheckedSetup {
    // The members below are initialised before this body runs, in the order of their declaration,
    // so the raw channel and the four others exist when they are wired here. Values run from raw
    // to volts and millivolts, and from volts to the table and the line, until a walk picks
    // another source.
    CalibratedCar() {
        // Both factors describe the same signal: a raw value of 125 is 125 × 0.02 = 2.5 V and 125
        // × 20 = 2500 mV. That is why a walk may swap the two sources without changing the
        // pressure.
        for (const auto& [channel, units, factor] :
             {std::tuple(&volts, "voltage:V", 0.02), std::tuple(&millivolts, "voltage:mV", 20.0)}) {
            channel->setSource(RID_INPUT, channelOfItem(raw));
            edit([&, factor = factor] { setSensorMultiplier(*channel->sensorItem(), factor); });
            channel->setSensorUnits(UnitID::fromText(units));
        }
        for (UnifiedChannel* const oil : {&table, &line}) {
            oil->setSource(RID_INPUT, &volts);
            oil->setSensorUnits(UnitID::fromText("pressure:bar"));
        }
        // The table and the line hold the same calibration in two forms. 10 bar over 4 V is 2.5
        // bar per volt, and 2.5 × 0.5 V - 1.25 = 0, so one expected value serves both. If you
        // change one form, change the other and the formula in the test.
        edit([&] {
            FunctionTable points;
            points.points = {{0.5, 0.0}, {4.5, 10.0}};
            points.save(table.sensorItem().get());
            setSensorMultiplier(*line.sensorItem(), 2.5);
            setSensorOffset(*line.sensorItem(), -1.25);
        });
    }

    // Feeds the raw channel, then reads what the user sees of this one. The units on display can
    // be different after each edit, so the result is converted back to bar before it is compared.
    double barOf(UnifiedChannel& oil, int value) {
        setCurrentValue(*channelOfItem(raw), value);
        const auto toBar = findUnitsConversion(*setup, oil.displayUnits(), UnitID::fromText("pressure:bar"));
        return toBar->apply(getCurrentValue(*oil.displayChannel()).toDouble());
    }

    const Item raw = channels.createChannel(ChannelKind::CanSource1, "Raw")->item();
    UnifiedChannel &volts = add(ChannelKind::Scalar, "Volts"),
                   &millivolts = add(ChannelKind::Scalar, "Millivolts");
    UnifiedChannel &table = add(ChannelKind::FunctionTable, "Table"),
                   &line = add(ChannelKind::Scalar, "Line");
};

} // namespace

TEST(CalibrationWalks, NoChangeOfUnitsChangesWhatTheUserCalibrated) {
    CalibratedCar car;
    // The fixed seed gives the same walk on each run. The choice of channel, source, edit and
    // units all draw from this one generator, so adding an edit or another draw changes everything
    // that comes after it.
    std::mt19937 random(1);
    const auto pick = [&](auto... texts) {
        const char* const all[] = {texts...};
        return UnitID::fromText(all[random() % std::size(all)]);
    };
    const auto pickVolts = [&] { return pick("voltage:V", "voltage:mV"); };
    const auto pickPressure = [&] { return pick("pressure:bar", "pressure:kPa", "pressure:psi"); };
    std::string trail;
    // Stopping at the first failure keeps the trail short: its last entry is the edit that broke
    // the value.
    for (int step = 0; step < 300 && !testing::Test::HasFailure(); ++step) {
        UnifiedChannel& oil = random() % 2 ? car.table : car.line;
        UnifiedChannel& source = random() % 2 ? car.volts : car.millivolts;
        InputModifierChain chain(oil.item(), RID_INPUT);
        // Built anew in each step, because the functions refer to the oil, source and chain picked
        // for this step. Units are drawn only when a function runs.
        const std::pair<const char*, std::function<void()>> edits[] = {
            {"input", [&] { oil.setSource(RID_INPUT, &source); }},
            {"input units", [&] { oil.setInputUnits(pick("", "voltage:V", "voltage:mV")); }},
            {"output units", [&] { oil.setSensorUnits(pickPressure()); }},
            {"display units", [&] { oil.overrideDisplayUnits(pickPressure()); }},
            {"source's display units", [&] { source.overrideDisplayUnits(pickVolts()); }},
            {"preferred volts", [&] { car.setup->part<UnitPreferences>().setUnits(pickVolts()); }},
            {"match", [&] { source.setUnitsMode(ChannelUnitsMode::Convert); }},
            {"filter",
             [&] {
                 // Adds an average if the input has no filter and otherwise takes the first one
                 // away, so these edits leave at most one. The expected pressure is the same with
                 // and without it.
                 car.edit([&] {
                     if (chain.filters().empty())
                         changeSensorType(*chain.addFilter(), TID_AVERAGE);
                     else
                         chain.remove(chain.filters().front());
                 });
             }},
        };
        const auto& [name, run] = edits[random() % std::size(edits)];
        trail += "\n" + oil.name().toUtf8() + ": " + name;
        run();
        // After every third step, beginning with the first, the last change is undone and redone.
        // The checks below then see the redone state, so a redo that restores only part of an edit
        // shows up as a wrong pressure.
        if (step % 3 == 0 && car.history.canUndo()) {
            car.history.undo();
            car.history.redo();
        }
        // Both channels are checked though the edit was aimed at one, since a source or a
        // preference can reach the other too. A raw 50 is 1 V and (1 - 0.5) × 2.5 = 1.25 bar; 200
        // is 4 V and 8.75 bar. All three inputs lie between the two points of the table.
        for (UnifiedChannel* const each : {&car.table, &car.line})
            for (const int value : {50, 125, 200})
                EXPECT_NEAR(car.barOf(*each, value), (value * 0.02 - 0.5) * 2.5, 1e-3)
                    << each->name() << trail;
    }
}

/// As the user types it.
void scaleBy(UnifiedChannel& channel, double factor, double offset) {
    // The numbers are written inside the callback of scaleChannel(), to the item that
    // unshareSensor() returns, and not straight to the sensor. Callers wrap this in edit().
    scaleChannel(channel, [&] {
        const CheckedSetup::Item sensor = unshareSensor(*channel.item());
        // A scalar stores factor and offset as they are. Any other kind is given a table, so call
        // this only for channels that work with one.
        if (sensor->getTid() == TID_SCALAR) {
            setSensorMultiplier(*sensor, factor);
            setSensorOffset(*sensor, offset);
            return;
        }
        FunctionTable table;
        // Two points on the same straight line: factor 3 and offset 5 give (0, 5) and (1000,
        // 3005), so an input of 40 makes 125, as it does for a scalar. The inputs of these tests
        // have to stay between 0 and 1000 for the two forms to agree.
        table.points = {{0.0, offset}, {1000.0, 1000 * factor + offset}};
        table.save(sensor.get());
    });
}

// The parameter seeds the generator of the walk. What a seed does depends on the list of edits and
// the order of the draws, so after a change to either the seeds listed below lead through other
// walks.
class UncalibratedWalks : public testing::TestWithParam<unsigned> {};

// Each of these seeds has found a fault.
INSTANTIATE_TEST_SUITE_P(CalibrationWalks, UncalibratedWalks,
                         testing::Values(1, 27, 55, 96, 105, 109, 211, 265, 454, 660, 742));

// The speed channel never gets numbers of its own, so whatever units and kind it passes through,
// it has to show the speed of its source.
TEST_P(UncalibratedWalks, OnlyConvertUnits) {
    CheckedSetup car;
    const UnitID base = UnitID::fromText("speed:m/s");
    const CheckedSetup::Item raw = car.channels.createChannel(ChannelKind::CanSource1, "Raw")->item();
    std::vector<UnifiedChannel*> sources;
    // Both sources mean the same speed: a raw 70 is 70 × 0.1 = 7 m/s and 70 × 0.36 = 25.2 km/h,
    // which is 7 m/s again. The text of the units also serves as the name of the channel.
    for (const auto& [units, factor] : {std::pair("speed:m/s", 0.1), std::pair("speed:kph", 0.36)}) {
        UnifiedChannel& source = *sources.emplace_back(&car.add(ChannelKind::Scalar, units));
        source.setSource(RID_INPUT, channelOfItem(raw));
        car.edit([&, factor = factor] { setSensorMultiplier(*source.sensorItem(), factor); });
        source.setSensorUnits(UnitID::fromText(units));
    }
    UnifiedChannel& speed = car.add(ChannelKind::FunctionTable, "Speed");
    speed.setSource(RID_INPUT, sources.front());
    std::mt19937 random(GetParam());
    const auto pick = [&] {
        const char* const all[] = {"", "speed:m/s", "speed:kph", "speed:mph"};
        return UnitID::fromText(all[random() % std::size(all)]);
    };
    // One list is enough for the whole walk here, as the functions refer to objects that stay the
    // same from step to step. What varies is drawn when they run.
    const std::pair<const char*, std::function<void()>> edits[] = {
        {"input", [&] { speed.setSource(RID_INPUT, sources[random() % 2]); }},
        {"input units", [&] { speed.setInputUnits(pick()); }},
        {"output units", [&] { speed.setSensorUnits(pick()); }},
        {"display units", [&] { speed.overrideDisplayUnits(pick()); }},
        {"source's display units", [&] { sources[random() % 2]->overrideDisplayUnits(pick()); }},
        {"preferred", [&] { car.setup->part<UnitPreferences>().setUnits(pick()); }},
        {"match", [&] { speed.setUnitsMode(ChannelUnitsMode::Convert); }},
        {"kind",
         [&] {
             constexpr uint16_t kinds[] = {TID_SCALAR, TID_FUNCTION, TID_AVERAGE};
             speed.changeSensorType(kinds[random() % std::size(kinds)]);
         }},
    };
    std::string trail;
    for (int step = 0; step < 300 && !testing::Test::HasFailure(); ++step) {
        const auto& [name, run] = edits[random() % std::size(edits)];
        run();
        // Written after the edit, unlike in the walk above, because it also records the input,
        // output and display units that the edit led to.
        trail += std::string("\n") + name + ": " + speed.inputUnits().unit.toUtf8() + " > " +
                 speed.sensorUnits().unit.toUtf8() + " > " + speed.displayUnits().unit.toUtf8();
        setCurrentValue(*channelOfItem(raw), 70);
        const auto toBase = findUnitsConversion(*car.setup, speed.displayUnits(), base);
        EXPECT_NEAR(toBase->apply(getCurrentValue(*speed.displayChannel()).toDouble()), 7, 1e-4) << trail;
    }
}

// The table is never edited, so its end has to move with the preferred units: 100 °C is 212 °F.
// The comparison is exact, so a remainder from converting there and back would fail it. Going back
// to Celsius in the second pass checks the return as well.
TEST(CalibrationWalks, ANewTableEndsAtTheSameHeatWhenOtherUnitsArePreferred) {
    CheckedSetup car;
    auto& preferences = car.setup->part<UnitPreferences>();
    preferences.setAutoApply(true);
    preferences.setUnits(UnitID::fromText("temperature:C"));
    UnifiedChannel &heat = car.add(ChannelKind::Scalar, "Heat"),
                   &oil = car.add(ChannelKind::FunctionTable, "Oil");
    heat.setSensorUnits(UnitID::fromText("temperature:C"));
    oil.setSource(RID_INPUT, &heat);
    for (const auto& [units, end] : {std::pair("temperature:F", 212.0), std::pair("temperature:C", 100.0)}) {
        preferences.setUnits(UnitID::fromText(units));
        FunctionTable table;
        table.load(oil.sensorItem().get());
        EXPECT_EQ(table.rawMaximum.toDouble(), end);
        EXPECT_EQ(table.realMaximum.toDouble(), end);
    }
}

// The line makes 3 × 40 + 5 = 125 from 40 kPa. With such numbers the result is no longer a
// pressure in known units, so neither the input's units nor the preferred ones may be given to it.
TEST(CalibrationWalks, WhatNumbersMakeHasNoUnitsUntilSomebodyNamesThem) {
    CheckedSetup car;
    auto& preferences = car.setup->part<UnitPreferences>();
    preferences.setAutoApply(true);
    preferences.setUnits(UnitID::fromText("pressure:kPa"));
    car.edit([&] { car.received("Oil").scaling().setUnits(UnitID::fromText("pressure:kPa")); });
    UnifiedChannel& oil = *car.channels.findByName("Oil");
    for (const uint16_t tid : {TID_SCALAR, TID_FUNCTION}) {
        SCOPED_TRACE(tid);
        UnifiedChannel &line = car.add(ChannelKind::Scalar, "Line"),
                       &reader = car.add(ChannelKind::Scalar, "Reader");
        line.changeSensorType(tid);
        line.setSource(RID_INPUT, &oil);
        reader.setSource(RID_INPUT, &line);
        reader.setUnitsMode(ChannelUnitsMode::PassThrough);
        // Checks the line and the channel that reads it together, because the reader passes the
        // value through and must not convert a number that has no units.
        const auto expect = [&](double made) {
            setCurrentValue(*oil.setupChannel(), 40);
            EXPECT_NEAR(getCurrentValue(*line.displayChannel()).toDouble(), made, 1e-3);
            EXPECT_NEAR(getCurrentValue(*reader.displayChannel()).toDouble(), made, 1e-3);
        };
        car.edit([&] { scaleBy(line, 3, 5); });
        expect(125);
        reader.setInputUnits(UnitID::fromText("pressure:kPa"));
        // The result has to stay 125 although the input is taken in other units: 40 kPa is 0.4
        // bar, and 3 per kPa is 300 per bar, so 0.4 × 300 + 5 is 125 again. Neighbours in the list
        // differ, so that each call has something to change and can make its one undo step.
        for (const char* const taken : {"pressure:bar", "pressure:psi", "", "pressure:bar"}) {
            EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { line.setInputUnits(UnitID::fromText(taken)); }));
            EXPECT_TRUE(line.sensorUnits().isEmpty()) << taken;
            expect(125);
        }
        // The preference changes while the channel is of the other kind. Coming back must restore
        // the same result and must not pick up the units preferred in the meantime.
        const uint16_t other = tid == TID_SCALAR ? TID_FUNCTION : TID_SCALAR;
        for (const char* const preferred : {"pressure:psi", "pressure:kPa"}) {
            line.changeSensorType(other);
            preferences.setUnits(UnitID::fromText(preferred));
            line.changeSensorType(tid);
            EXPECT_TRUE(line.sensorUnits().isEmpty()) << preferred;
            expect(125);
        }
        // The reader goes first because it takes its input from the line. Both are removed so that
        // the next pass can add channels of the same names.
        reader.remove();
        line.remove();
    }
}

TEST(CalibrationWalks, LimitsFollowWhatTheirUserMakesOfAnInputInOtherUnits) {
    CheckedSetup car;
    auto& preferences = car.setup->part<UnitPreferences>();
    preferences.setAutoApply(true);
    preferences.setUnits(UnitID::fromText("pressure:kPa"));
    car.edit([&] { car.received("Oil").scaling().setUnits(UnitID::fromText("pressure:kPa")); });
    UnifiedChannel &oil = *car.channels.findByName("Oil"), &trimmed = car.add(ChannelKind::Scalar, "Trimmed");
    trimmed.setSource(RID_INPUT, &oil);
    trimmed.setInputUnits(UnitID::fromText("pressure:bar"));
    EXPECT_EQ(trimmed.displayUnits(), UnitID::fromText("pressure:kPa"));
    car.edit([&] { car.logic("Low", car.item("Trimmed"), Comparator::Less, 50); });
    const auto expect = [&](double shown, double limit) {
        // The input is set before anything is read. The limit falls back to 0 when the condition
        // holds no value, which matches none of the expected limits and so fails the check.
        setCurrentValue(*oil.setupChannel(), 40);
        EXPECT_NEAR(getCurrentValue(*trimmed.displayChannel()).toDouble(), shown, 1e-3);
        EXPECT_NEAR(CheckedSetup::conditionOf(car.item("Low"))->getValueOr<double>(VID_DOUBLE, 0), limit,
                    1e-3);
    };
    const auto scale = [&](double factor) {
        // The callback changes only the factor. The limit of the condition has to follow within
        // the same undo step, or one undo would leave a limit that does not fit the value.
        EXPECT_TRUE(isOneUndoStep(*car.setup, [&] {
            car.edit(
                [&] { scaleChannel(trimmed, [&] { setSensorMultiplier(*trimmed.sensorItem(), factor); }); });
        }));
    };
    expect(40, 50);
    // With a factor the channel shows its own result without units: 40 kPa is 0.4 bar, times 1.05
    // is 0.42. The limit of 50 kPa becomes 0.5, the same pressure in bar, and is not multiplied by
    // the factor. A factor of 1 brings back both kPa values.
    scale(1.05);
    EXPECT_TRUE(trimmed.displayUnits().isEmpty());
    expect(0.42, 0.5);
    scale(1);
    expect(40, 50);
}

TEST(CalibrationWalks, AFileInWhichNumbersHaveTheUnitsOfTheirInputKeepsThem) {
    CheckedSetup car;
    car.setup->part<UnitPreferences>().setUnits(UnitID::fromText("pressure:kPa"));
    car.edit([&] { car.received("Oil").scaling().setUnits(UnitID::fromText("pressure:kPa")); });
    UnifiedChannel& line = car.add(ChannelKind::Scalar, "Line");
    line.setSource(RID_INPUT, car.channels.findByName("Oil"));
    // Factor and input units are written straight to the item, past scaleChannel() and
    // setInputUnits(), so the output keeps the units of the input: 0.4 bar × 3 = 1.2 bar, shown as
    // 120 kPa.
    car.edit([&] {
        setSensorMultiplier(*line.sensorItem(), 3);
        line.sensorItem()->setUtf8(VID_INPUT_UNITS, "pressure:bar");
    });
    // The copy plays the part of the opened file. It has channels of its own, so the value below
    // is set on its Oil and not on the one in the first setup.
    const std::shared_ptr<::Setup> opened = car.setup->clone();
    UnifiedChannel& old = *unifiedChannelOfItem(opened->findChannelItem("Line"));
    for (const char* const taken : {"pressure:bar", "pressure:psi", ""}) {
        old.setInputUnits(UnitID::fromText(taken));
        EXPECT_EQ(old.displayUnits(), UnitID::fromText("pressure:kPa")) << taken;
        setCurrentValue(*unifiedChannelOfItem(opened->findChannelItem("Oil"))->setupChannel(), 40);
        EXPECT_NEAR(getCurrentValue(*old.displayChannel()).toDouble(), 120, 1e-3) << taken;
    }
}

// Whatever the user does, the value is what the fields of the page make of the input. It only changes with
// his numbers, or when it gets its first units or loses them.
TEST(CalibrationWalks, TheFieldsOfAConversionTellWhatItMakes) {
    constexpr double pressure = 40; // in kPa
    const UnitID kPa = UnitID::fromText("pressure:kPa");
    // Each seed starts with a new setup, and odd seeds start with a table instead of a scalar. A
    // failure ends the run after the remaining steps of its seed.
    for (unsigned seed = 1; seed <= 60 && !testing::Test::HasFailure(); ++seed) {
        std::mt19937 random(seed);
        // Returns a copy, also of the pairs in the list of edits. The reference that takes it
        // below keeps that copy alive until the end of the step.
        const auto pick = [&](const auto& all) { return all[random() % std::size(all)]; };
        const auto pickUnits = [&] {
            return UnitID::fromText(pick(std::array{"pressure:kPa", "pressure:bar", "pressure:psi"}));
        };
        // One draw in four gives no units, so that gaining and losing them comes up often enough.
        const auto pickUnitsOrNone = [&] { return random() % 4 ? pickUnits() : UnitID(); };
        CheckedSetup car;
        auto& preferences = car.setup->part<UnitPreferences>();
        preferences.setAutoApply(true);
        car.edit([&] { car.received("Oil").scaling().setUnits(kPa); });
        UnifiedChannel &oil = *car.channels.findByName("Oil"), &line = car.add(ChannelKind::Scalar, "Line");
        line.setSource(RID_INPUT, &oil);
        if (seed % 2) line.changeSensorType(TID_FUNCTION);
        const auto convert = [&](double value, const UnitID& from, const UnitID& to) {
            return findUnitsConversion(*car.setup, from, to)->apply(value);
        };
        const auto shown = [&] {
            setCurrentValue(*oil.setupChannel(), pressure);
            return getCurrentValue(*line.displayChannel()).toDouble();
        };
        std::string trail = "Seed " + std::to_string(seed);
        for (int step = 0; step < 14; ++step) {
            // The state before the edit has to be read here, as the second check compares against
            // it and "there and back" needs the kind to return to.
            const double before = shown();
            const UnitID shownBefore = line.displayUnits(), madeBefore = line.sensorUnits();
            const uint16_t tid = line.sensorItem()->getTid();
            const std::pair<const char*, std::function<void()>> edits[] = {
                {"scale",
                 [&] {
                     const double factor = pick(std::array{3.0, 1.0, 0.145, 1.05}),
                                  offset = pick(std::array{0, 5});
                     car.edit([&] { scaleBy(line, factor, offset); });
                 }},
                {"input units", [&] { line.setInputUnits(pickUnitsOrNone()); }},
                {"output units", [&] { line.setSensorUnits(pickUnitsOrNone()); }},
                {"there and back",
                 [&] {
                     line.changeSensorType(tid == TID_SCALAR ? TID_FUNCTION : TID_SCALAR);
                     line.changeSensorType(tid);
                 }},
                {"preference", [&] { preferences.setUnits(pickUnits()); }},
                {"input's own units",
                 [&] { oil.setSensorUnits(oil.sensorUnits().isEmpty() ? kPa : UnitID()); }},
            };
            const auto& [name, run] = pick(edits);
            run();
            const UnitID made = line.sensorUnits(), read = line.setupChannel()->sourceDisplayUnits();
            trail += std::string("\n") + name + ": " + line.inputUnits().unit.toUtf8() + " > " +
                     made.unit.toUtf8() + " > " + line.displayUnits().unit.toUtf8();
            // Works out the result from the fields alone: the pressure in the units the input is
            // read in, then in the line's input units, then through its numbers. With bar, factor
            // 3 and offset 5, 40 kPa becomes 0.4 and then 6.2.
            const double taken = convert(convert(pressure, kPa, read), read, line.inputUnits()),
                         output = ChannelScaling(line.sensorItem().get()).rawToValue(taken);
            // Compares a ratio, because the same pressure is 40 in kPa but 0.4 in bar, and a fixed
            // tolerance would be too loose for one or too strict for the other. Factors above zero
            // and offsets of 0 or 5 keep the divisor from being zero.
            EXPECT_NEAR(shown() / convert(output, made, line.displayUnits()), 1, 1e-3) << trail;
            // The name is compared as a string, since two plain pointers would compare addresses.
            // Steps in which the output gains or loses its units are left out, as the value may
            // change there.
            if (name != std::string("scale") && made.isEmpty() == madeBefore.isEmpty())
                EXPECT_NEAR(convert(shown(), line.displayUnits(), shownBefore) / before, 1, 1e-3) << trail;
        }
    }
}

// There is nothing to convert from when the input has no units, so naming them is only a label and
// the factor stays exactly 0.05. With an input in kPa it is the result that stays and the numbers
// that adapt.
TEST(CalibrationWalks, NumbersForAnInputWithoutUnitsStayWhateverItIsCalled) {
    CheckedSetup car;
    car.edit([&] { car.received("Speed"); });
    UnifiedChannel &signal = *car.channels.findByName("Speed"), &line = car.add(ChannelKind::Scalar, "Line");
    line.setSource(RID_INPUT, &signal);
    for (UnifiedChannel* const channel : {&signal, &line}) {
        car.edit([&] { scaleBy(*channel, 0.05, -25); });
        for (const char* const taken : {"speed:mph", "speed:kph", ""}) {
            EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { channel->setInputUnits(UnitID::fromText(taken)); }));
            EXPECT_EQ(getSensorMultiplier(*channel->sensorItem()), 0.05) << taken;
        }
    }
}

TEST(CalibrationWalks, WhatHasNoNumbersGivesTheSameInOtherInputUnits) {
    CheckedSetup car;
    const UnitID kPa = UnitID::fromText("pressure:kPa");
    car.setup->part<UnitPreferences>().setUnits(kPa);
    car.edit([&] { car.received("Oil").scaling().setUnits(kPa); });
    UnifiedChannel &oil = *car.channels.findByName("Oil"), &line = car.add(ChannelKind::Scalar, "Line");
    line.setSource(RID_INPUT, &oil);
    // The numbers are set before the kind changes, to show that they have no effect afterwards:
    // they would make 125 of the input, while these kinds have to hand on its 40.
    car.edit([&] { scaleBy(line, 3, 5); });
    line.setInputUnits(UnitID::fromText("pressure:bar"));
    for (const uint16_t tid : {TID_USER_MODIFIER, TID_BITMASK}) {
        SCOPED_TRACE(tid);
        line.changeSensorType(tid);
        for (const char* const taken : {"pressure:bar", "pressure:psi", ""}) {
            line.setInputUnits(UnitID::fromText(taken));
            setCurrentValue(*oil.setupChannel(), 40);
            EXPECT_NEAR(getCurrentValue(*line.displayChannel()).toDouble(), 40, 1e-3) << taken;
        }
    }
}

TEST(CalibrationWalks, AFactorThatIsTypedIsNoConversionOfUnits) {
    // Both are factors from km/h to mph, one rounded. Calling the result mph must not make the
    // program take the typed number for a conversion and replace or drop it, so the factor is
    // compared exactly.
    for (const double factor : {0.6214, 0.621371}) {
        CheckedSetup car;
        car.edit([&] { car.received("Speed").scaling().setUnits(UnitID::fromText("speed:kph")); });
        UnifiedChannel& line = car.add(ChannelKind::Scalar, "Line");
        line.setSource(RID_INPUT, car.channels.findByName("Speed"));
        car.edit([&] { scaleBy(line, factor, 0); });
        for (const char* const given : {"speed:mph", "", "speed:mph"}) {
            line.setSensorUnits(UnitID::fromText(given));
            EXPECT_EQ(getSensorMultiplier(*line.sensorItem()), factor) << given;
            EXPECT_EQ(line.sensorUnits(), UnitID::fromText(given));
        }
    }
}

TEST(CalibrationWalks, NumbersStayTheSameInOtherInputUnitsWhileTheInputHasLostItsOwn) {
    const UnitID kPa = UnitID::fromText("pressure:kPa");
    for (const auto& [tid, isFiltered] :
         {std::pair(TID_SCALAR, false), {TID_SCALAR, true}, {TID_FUNCTION, false}, {TID_FUNCTION, true}})
        for (const char* const first : {"", "pressure:bar"})
            for (const char* const made : {"", "pressure:bar"}) {
                // Names the combination, as the loops run sixteen of them: two kinds, with and
                // without a filter, two input units and two output units.
                SCOPED_TRACE(std::to_string(tid) + (isFiltered ? " filtered, " : ", ") + first + " > " +
                             made);
                CheckedSetup car;
                car.setup->part<UnitPreferences>().setAutoApply(false);
                car.edit([&] { car.received("Oil").scaling().setUnits(kPa); });
                UnifiedChannel &oil = *car.channels.findByName("Oil"),
                               &line = car.add(ChannelKind::Scalar, "Line");
                line.setSource(RID_INPUT, &oil);
                line.changeSensorType(tid);
                if (isFiltered)
                    car.edit([&] {
                        changeSensorType(*InputModifierChain(line.item(), RID_INPUT).addFilter(),
                                         TID_AVERAGE);
                    });
                car.edit([&] { scaleBy(line, 3, 5); });
                line.setInputUnits(UnitID::fromText(first));
                line.setSensorUnits(UnitID::fromText(made));
                // Takes the setup as an argument and finds both channels by name in it, so the
                // same reading works for the edited setup and for a copy of it.
                const auto shown = [&](const ::Setup& setup) {
                    setCurrentValue(*unifiedChannelOfItem(setup.findChannelItem("Oil"))->setupChannel(), 40);
                    return getCurrentValue(*setup.findChannelItem("Line")->getChannel()).toDouble();
                };
                // Measured while the input still has its units, and the reference for everything
                // below: neither losing them, nor renaming the input, nor getting them back may
                // move it.
                const double before = shown(*car.setup);
                oil.setSensorUnits({});
                for (const char* const taken : {"pressure:psi", "pressure:bar", "", "pressure:psi"}) {
                    EXPECT_TRUE(
                        isOneUndoStep(*car.setup, [&] { line.setInputUnits(UnitID::fromText(taken)); }));
                    EXPECT_NEAR(shown(*car.setup), before, 1e-3) << taken;
                    // A copy has to give the same value too, which shows that the result rests on
                    // what is stored in the setup and not on something the edited channels merely
                    // remember.
                    EXPECT_NEAR(shown(*car.setup->clone()), before, 1e-3) << taken << ", reopened";
                }
                oil.setSensorUnits(kPa);
                EXPECT_NEAR(shown(*car.setup), before, 1e-3) << "with its units again";
            }
}

TEST(CalibrationWalks, SumsOfOlderProgramsStayTheSame) {
    CheckedSetup car;
    UnifiedChannel& sum = car.oldSumOfSpeed();
    // Takes the units away from the stored item of the sum. The copy made afterwards has to arrive
    // at km/h without them.
    SetupItemAdaptor(sum.item()->storeItem()).deleteValue(VID_UNITS);
    const std::shared_ptr<::Setup> opened = car.setup->clone();
    EXPECT_EQ(unifiedChannelOfItem(opened->findChannelItem("Sum"))->displayUnits(),
              UnitID::fromText("speed:km/h"));
}
