/*
 * Checks how channels choose, convert and show units. A channel has units at its input, units of
 * its sensor and units for display, and conversions between them are separate items: a conversion
 * stage before the input, or the Units member behind the sensor. The tests set units, sources and
 * sensor types in different orders, then read the units back and compare the multipliers of those
 * items with the expected factor. Several also check that a change with such side effects remains
 * one undo step.
 */
#include "setup/channels/channel_units.h"

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_setup.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/sensor_items.h"
#include "support/edit_checks.h"

using quor::RCPtr;
using quor::units::UnitID;

namespace {

const UnitID bar{"bar", "pressure"};
const UnitID psi{"psi", "pressure"};

class ChannelUnitsTest : public testing::Test, protected ChannelSetup {
  protected:
    const RCPtr<SetupItem> oil = add(ChannelKind::Scalar, "Oil").item();
};

} // namespace

// Without units of its own, a sensor is transparent and reports those of the input. Setting sensor
// units afterwards must leave the input units alone.
TEST_F(ChannelUnitsTest, SensorUnitsAreTheInputsUnlessTheyAreSet) {
    EXPECT_TRUE(isUnitsTransparent(*oil));
    setInputUnits(*oil, bar);
    EXPECT_EQ(getSensorUnits(*oil), bar);
    EXPECT_FALSE(isUnitsTransparent(*oil));
    setSensorUnits(*oil, psi);
    EXPECT_EQ(getSensorUnits(*oil), psi);
    EXPECT_EQ(getInputUnits(*oil), bar);
}

// Units are stored per channel and not in the common sensor: what Fuel sets must not show up at
// Oil. This has to hold for a sensor shared on request as well as for the one that freeze channels
// share by themselves.
TEST_F(ChannelUnitsTest, UnitsOfASharedSensorBelongToOneChannel) {
    const RCPtr<SetupItem> fuel = add(ChannelKind::Scalar, "Fuel").item();
    setSharedSensor(*fuel, *oil->getReference(RID_SENSOR));
    setInputUnits(*fuel, bar);
    EXPECT_EQ(getInputUnits(*fuel), bar);
    EXPECT_EQ(getInputUnits(*oil), UnitID());

    // Freeze channels share one sensor, but not their units.
    changeSensorType(*oil, TID_FREEZE);
    changeSensorType(*fuel, TID_FREEZE);
    setInputUnits(*fuel, psi);
    EXPECT_EQ(getInputUnits(*fuel), psi);
    EXPECT_EQ(getInputUnits(*oil), UnitID());
}

// Both spellings name one unit, and the label shows it as km/h whichever was set.
TEST_F(ChannelUnitsTest, AreCalledAlikeByAllTheirNames) {
    for (const char* const name : {"speed:kph", "speed:km/h"}) {
        UnifiedChannel& channel = *unifiedChannelOfItem(oil);
        channel.setSensorUnits(UnitID::fromText(name));
        EXPECT_EQ(channel.label(), "Oil [km/h]") << name;
    }
}

// These sensor types hand on a value of the same quantity, so a reader without units of its own is
// shown like its source. The preference goes from psi to bar in the loop, so the display has to
// follow a change and not just the first setting.
TEST_F(ChannelUnitsTest, WhatOnlyPassesAValueOnHasItsUnits) {
    UnifiedChannel& source = *unifiedChannelOfItem(oil);
    source.setSensorUnits(bar);
    for (const uint16_t tid : {TID_MAX, TID_LIMIT_FILTER, TID_RATE_FILTER, TID_FREEZE, TID_IF_SENSOR}) {
        SCOPED_TRACE(tid);
        UnifiedChannel& reader = add(ChannelKind::Scalar, std::to_string(tid).c_str());
        reader.changeSensorType(tid);
        reader.setSource(RID_INPUT, &source);
        for (const UnitID& preferred : {psi, bar}) {
            setup->part<UnitPreferences>().setUnits(preferred);
            EXPECT_EQ(reader.displayUnits(), preferred);
            EXPECT_EQ(source.displayUnits(), preferred);
        }
    }
}

// Preferred miles are not applied to millimetres, which stay as they are, also for a reader of the
// channel. Kilometres do become miles, and a preference for inches does apply to millimetres. The
// choice thus depends on the unit of the channel and not just on its quantity.
TEST_F(ChannelUnitsTest, LengthsStayReadableWhereRoadsArePreferred) {
    const UnitID mm{"mm", "distance"}, miles{"mi", "distance"};
    setup->part<UnitPreferences>().setUnits(miles);
    UnifiedChannel& damper = *unifiedChannelOfItem(oil);
    // Starting from a pressure makes the next line change the quantity too, which still has to be
    // one undo step.
    damper.setSensorUnits(bar);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { damper.setSensorUnits(mm); }));
    EXPECT_EQ(damper.displayUnits(), mm);
    UnifiedChannel& reader = add(ChannelKind::Scalar, "Reader");
    reader.setSource(RID_INPUT, &damper);
    EXPECT_EQ(reader.displayUnits(), mm);

    damper.setSensorUnits({"km", "distance"});
    EXPECT_EQ(damper.displayUnits(), miles);
    setup->part<UnitPreferences>().setUnits({"in", "distance"});
    damper.setSensorUnits(mm);
    EXPECT_EQ(damper.displayUnits(), UnitID({"in", "distance"}));
}

// Such a sensor can't convert by itself, so setting other units puts a conversion stage before its
// input. The stage has to survive changes of type, and to be adapted when the units or the source
// change.
TEST_F(ChannelUnitsTest, WhatOnlyPassesAValueOnConvertsItFirstWhenItGetsOtherUnits) {
    const UnitID kPa{"kPa", "pressure"}, celsius{"C", "temperature"};
    UnifiedChannel& source = *unifiedChannelOfItem(oil);
    source.setSensorUnits(kPa);
    UnifiedChannel& temperature = add(ChannelKind::Scalar, "Temperature");
    temperature.setSensorUnits(celsius);
    for (const uint16_t tid : {TID_MAX, TID_RATE_FILTER, TID_FREEZE, TID_IF_SENSOR}) {
        SCOPED_TRACE(tid);
        UnifiedChannel& reader = add(ChannelKind::Scalar, std::to_string(tid).c_str());
        reader.setSource(RID_INPUT, &source);
        reader.setSensorUnits(psi);
        reader.changeSensorType(tid);
        // Checks that input and sensor have the same units, and that the stage multiplies by the
        // given factor. Without a stage the factor counts as 1.
        const auto expect = [&](const UnitID& units, double factor) {
            EXPECT_EQ(reader.inputUnits().toText(), units.toText());
            EXPECT_EQ(reader.sensorUnits().toText(), units.toText());
            const RCPtr<SetupItem> stage = InputModifierChain(reader.item(), RID_INPUT).conversionStage();
            const double taken = stage ? getSensorMultiplier(*stage->getReference(RID_SENSOR)) : 1;
            EXPECT_NEAR(taken, factor, 1e-6);
            // The reader and its source are shown in the same units.
            const SetupChannel* const shown = reader.member(UnifiedChannel::Member::Units);
            // The display conversion has to undo the stage, as the source is shown in kPa. For
            // bar, the stage multiplies by 0.01 and the display by 100, so the product is 1.
            EXPECT_NEAR(taken * (shown ? getSensorMultiplier(*shown->sensorItem()) : 1), 1, 1e-6);
        };
        expect(psi, 0.1450377);
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { reader.setSensorUnits(bar); }));
        expect(bar, 0.01);
        // No conversion leads from a temperature to a pressure. The chosen bar stays, but the
        // stage goes away, and comes back when the pressure source is connected again.
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { reader.setSource(RID_INPUT, &temperature); }));
        EXPECT_EQ(reader.sensorUnits(), bar) << "Setup Check reports the mismatch";
        EXPECT_FALSE(InputModifierChain(reader.item(), RID_INPUT).conversionStage());
        reader.setSource(RID_INPUT, &source);
        // Setting the input units instead of the sensor units has to lead to the same state.
        reader.setInputUnits(bar);
        expect(bar, 0.01);
        reader.changeSensorType(TID_AVERAGE);
        expect(bar, 0.01);
    }
}

// A linear channel with its default scaling can take its input in the output units, so a stage
// converts km/h to mph. Tables, integrators and outputs of another quantity get no stage, and
// their input units stay empty.
TEST_F(ChannelUnitsTest, OutputUnitsConvertTheInputOfALinearChannelThatNobodyHasScaled) {
    const struct {
        uint16_t sensor;
        // The units that the source delivers, those set at the reader, and those that its input is
        // then expected to have.
        UnitID read, output, taken;
        double factor;
    } cases[] = {
        {TID_SCALAR, {"km/h", "speed"}, {"mph", "speed"}, {"mph", "speed"}, 0.6213712},
        {TID_FUNCTION, {"km/h", "speed"}, {"mph", "speed"}, {}, 1}, // a table doesn't convert units
        {TID_INTEGRATOR, {"L/h", "volume_flow"}, {"L", "volume"}, {}, 1},
        {TID_SCALAR, {"km/h", "speed"}, psi, {}, 1},
    };
    UnifiedChannel& source = *unifiedChannelOfItem(oil);
    for (const auto& each : cases) {
        source.setSensorUnits(each.read);
        // The source passes its units on as they are, so the reader gets them unconverted and the
        // factor depends on the table above alone.
        source.setUnitsMode(ChannelUnitsMode::PassThrough);
        // The output units are set before or after the source is connected. Both orders must give
        // the same result, each step in one undo step.
        for (const bool isInputLast : {false, true}) {
            SCOPED_TRACE(each.output.toText());
            UnifiedChannel& reader = add(ChannelKind::Scalar, "Reader");
            reader.changeSensorType(each.sensor);
            if (!isInputLast) reader.setSource(RID_INPUT, &source);
            EXPECT_TRUE(isOneUndoStep(*setup, [&] { reader.setSensorUnits(each.output); }));
            if (isInputLast)
                EXPECT_TRUE(isOneUndoStep(*setup, [&] { reader.setSource(RID_INPUT, &source); }));
            EXPECT_EQ(getInputUnits(*reader.item()), each.taken);
            EXPECT_EQ(reader.sensorUnits(), each.output);
            const RCPtr<SetupItem> stage = InputModifierChain(reader.item(), RID_INPUT).conversionStage();
            EXPECT_NEAR(stage ? getSensorMultiplier(*stage->getReference(RID_SENSOR)) : 1, each.factor, 1e-6);
            reader.remove();
        }
    }
}

// An integral or a derivative over time is a different quantity from its input: litres per hour
// add up to litres. Converting the input is allowed, but sensor and display units stay empty
// instead of following it.
TEST_F(ChannelUnitsTest, WhatCountsOverTimeNeverHasTheUnitsOfItsInput) {
    UnifiedChannel& source = *unifiedChannelOfItem(oil);
    source.setSensorUnits({"L/h", "volume_flow"});
    for (const uint16_t sensor : {TID_INTEGRATOR, TID_DIFFERENTIATOR}) {
        UnifiedChannel& reader = add(ChannelKind::Scalar, "Reader");
        reader.changeSensorType(sensor);
        reader.setSource(RID_INPUT, &source);
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { reader.setInputUnits({"L/s", "volume_flow"}); }));
        EXPECT_EQ(reader.sensorUnits(), UnitID());
        EXPECT_EQ(reader.displayUnits(), UnitID());
        reader.remove();
    }
}

// The units and the stage belong to the channel and not to one sensor, so they outlast changes
// among types that pass the value on, including a plain scalar.
TEST_F(ChannelUnitsTest, AnotherConversionThatPassesTheValueOnKeepsTheUnits) {
    UnifiedChannel& source = *unifiedChannelOfItem(oil);
    source.setSensorUnits({"kPa", "pressure"});
    UnifiedChannel& reader = add(ChannelKind::Scalar, "Reader");
    reader.setSource(RID_INPUT, &source);
    reader.setSensorUnits(psi);
    for (const uint16_t tid : {TID_MAX, TID_SCALAR, TID_AVERAGE}) {
        reader.changeSensorType(tid);
        EXPECT_EQ(reader.sensorUnits(), psi) << tid;
        EXPECT_TRUE(InputModifierChain(reader.item(), RID_INPUT).conversionStage()) << tid;
    }
    // Empty units withdraw the choice, after which the reader follows the display units of its
    // source again.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { reader.setSensorUnits({}); }));
    EXPECT_EQ(reader.sensorUnits(), source.displayUnits());
}

// A multiplier written by the user may already be the conversion, as 0.145 is about the factor
// from kPa to psi. Converting the input as well would apply it twice, so the new units just name
// the result and the input units stay empty.
TEST_F(ChannelUnitsTest, ALinearChannelStaysWhatTheUserMadeOfIt) {
    UnifiedChannel& source = *unifiedChannelOfItem(oil);
    source.setSensorUnits({"kPa", "pressure"});
    UnifiedChannel& reader = add(ChannelKind::Scalar, "Reader");
    reader.setSource(RID_INPUT, &source);
    // The scope is declared in the condition, so it ends with this statement, and the edit is
    // finished before the units are set.
    if (const SetupUndoScope scope(*setup, "Scale"); true)
        setSensorMultiplier(*unshareSensor(*reader.item()), 0.145);
    reader.setSensorUnits(psi);
    EXPECT_EQ(getInputUnits(*reader.item()), UnitID());
    EXPECT_EQ(reader.sensorUnits(), psi);
}

// The mode of a text channel is None, and setting another one is ignored without leaving a value
// in the item.
TEST_F(ChannelUnitsTest, TextsHaveNoUnits) {
    UnifiedChannel& text = add(ChannelKind::Text, "Text");
    EXPECT_EQ(text.unitsMode(), ChannelUnitsMode::None);
    setUnitsMode(*text.item(), ChannelUnitsMode::Override);
    EXPECT_FALSE(text.item()->hasValue(VID_IS_UNITS_OVERRIDE));
    EXPECT_EQ(text.displayUnits(), UnitID());
    EXPECT_EQ(text.label(), "Text");
}

TEST_F(ChannelUnitsTest, ModesReadBack) {
    EXPECT_EQ(getUnitsMode(*oil), ChannelUnitsMode::Convert);
    const SetupUndoScope scope(*setup, "Change");
    for (const auto mode :
         {ChannelUnitsMode::Override, ChannelUnitsMode::PassThrough, ChannelUnitsMode::Convert}) {
        setUnitsMode(*oil, mode);
        EXPECT_EQ(getUnitsMode(*oil), mode);
    }
}

// A numeric channel has no sensor that could hold the input units, so setting them throws instead
// of doing nothing.
TEST_F(ChannelUnitsTest, AChannelWithoutASensorTakesNoInputUnits) {
    EXPECT_THROW(setInputUnits(*add(ChannelKind::Numeric, "Fuel").item(), bar), quor::Exception);
}

// The result tells whether anything was written. From bar to bar there is nothing to do for a new
// sensor, and repeating a conversion changes nothing either. From Celsius to Fahrenheit the
// multiplier is 1.8 and the offset 32.
TEST_F(ChannelUnitsTest, AConversionIsWrittenOnce) {
    const SetupUndoScope scope(*setup, "Convert");
    EXPECT_FALSE(setUnitsConversion(*oil, bar, bar));
    EXPECT_TRUE(setUnitsConversion(*oil, {"C", "temperature"}, {"F", "temperature"}));
    const RCPtr<SetupItem> sensor = oil->getReference(RID_SENSOR);
    EXPECT_NEAR(getSensorMultiplier(*sensor), 1.8, 1e-9);
    EXPECT_NEAR(getSensorOffset(*sensor), 32, 1e-9);
    EXPECT_FALSE(setUnitsConversion(*oil, {"C", "temperature"}, {"F", "temperature"}));
}

TEST_F(ChannelUnitsTest, UnitsToWhichNoConversionLeadsConvertNothing) {
    UnifiedChannel& channel = *unifiedChannelOfItem(oil);
    channel.setSensorUnits(bar);
    UnifiedChannel& reader = add(ChannelKind::Scalar, "Reader");
    reader.setSource(RID_INPUT, &channel);
    // One unit belongs to another quantity, the other has no quantity at all. Neither may change
    // the display or create a stage.
    for (const UnitID& wrong : {UnitID{"km/h", "speed"}, UnitID{"furlong"}}) {
        channel.overrideDisplayUnits(wrong);
        reader.setInputUnits(wrong);
        EXPECT_EQ(channel.displayUnits(), bar);
        EXPECT_FALSE(InputModifierChain(reader.item(), RID_INPUT).conversionStage());
    }
    channel.overrideDisplayUnits({"psi"}); // the unit is looked up among pressures
    EXPECT_NEAR(getSensorMultiplier(*channel.displayChannel()->sensorItem()), 14.5038, 1e-4);

    // The chosen units are kept, and apply again as soon as they fit.
    channel.setSensorUnits({"C", "temperature"});
    EXPECT_EQ(channel.displayUnits().quantity, "temperature");
    // While the sensor measures a temperature, psi doesn't apply, so there is no display
    // conversion. The choice is still stored and takes effect once the sensor is back to a
    // pressure.
    EXPECT_FALSE(channel.member(UnifiedChannel::Member::Units));
    channel.setSensorUnits(bar);
    EXPECT_EQ(channel.displayUnits(), psi);
}

// Switching to Override stores the units shown at that moment, so the display doesn't change with
// the mode.
TEST_F(ChannelUnitsTest, OverrideKeepsTheUnitThatStands) {
    UnifiedChannel& channel = *unifiedChannelOfItem(oil);
    channel.setSensorUnits(bar);
    const UnitID before = channel.displayUnits();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { channel.setUnitsMode(ChannelUnitsMode::Override); }));
    EXPECT_EQ(unifiedChannelOfItem(oil)->displayUnits(), before);
    EXPECT_EQ(getUnitsOverride(*oil), before);
}

// Without limits the range is 0 to 10. A maximum of the channel replaces the upper end, and a
// range set with its ends swapped, 50 to 20, is stored in order.
TEST_F(ChannelUnitsTest, TheEditorRangeIsInOrder) {
    const auto expect = [&](double low, double high) {
        const EditorRange range = getEditorRange(*oil);
        EXPECT_EQ(range.low, low);
        EXPECT_EQ(range.high, high);
    };
    expect(0, 10);
    {
        const SetupUndoScope scope(*setup, "Limit");
        oil->insertValueT<double>(VID_MAX, 150);
    }
    expect(0, 150);
    setEditorRange(*oil, {50, 20});
    expect(20, 50);
}
