/*
 * Checks how the conversion stored in a channel's sensor follows edits to its type, source, input
 * units and output units. Source channels pass their units through, and the channel under test
 * reads one of them. After the edits, describe() turns the stored table or scaling and both units
 * into one line of text, which is compared with the expected one. The tests cover a new conversion
 * built in every order of the steps, a calibrated one that is edited again and again, and an
 * unscaled one that changes its kind.
 */
#include "setup/channels/conversion_numbers.h"

#include <algorithm>
#include <functional>

#include <gtest/gtest.h>

#include "framework/base/shortest_text.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_setup.h"
#include "setup/sensors/function_table.h"
#include "setup/sensors/sensor_items.h"
#include "support/edit_checks.h"

using quor::units::UnitID;

namespace {

/// A channel reads a sensor, and is described by what its user sees of it.
class ConversionsInOtherUnits : public testing::Test, protected ChannelSetup {
  protected:
    // The units serve as the name as well. PassThrough is set so that the source hands its values
    // on in these units.
    UnifiedChannel& addSource(const char* units) {
        UnifiedChannel& source = add(ChannelKind::Scalar, units);
        source.setSensorUnits(UnitID::fromText(units));
        source.setUnitsMode(ChannelUnitsMode::PassThrough);
        return source;
    }
    // Writes the points straight to the sensor item, past the channel's own setters, so nothing is
    // converted on the way. The change needs an undo scope of its own.
    static void calibrate(UnifiedChannel& channel, std::vector<FunctionTable::Point> points) {
        const SetupUndoScope scope(channel.getSetup(), "Calibrate");
        FunctionTable table;
        table.points = std::move(points);
        table.save(channel.sensorItem().get());
    }
    // A table reads as "0.5>0 4.5>10 >bar": raw>real for each point, then input units>output
    // units, where the input units are empty here. A scaling reads as "x2.5 +-1.25 >bar"; the plus
    // sign is fixed text, so a negative offset shows both signs.
    static std::string describe(const UnifiedChannel& channel) {
        const SetupItemAdaptor sensor = channel.sensorItem().get();
        std::string text;
        if (isFunctionTableSensorItem(sensor)) {
            FunctionTable table;
            table.load(sensor);
            for (const auto& [raw, real] : table.points)
                text += quor::shortestText(raw.toDouble()) + ">" + quor::shortestText(real.toDouble()) + " ";
        } else {
            text = "x" + quor::shortestText(getSensorMultiplier(sensor)) + " +" +
                   quor::shortestText(getSensorOffset(sensor)) + " ";
        }
        return text + channel.inputUnits().unit.toUtf8() + ">" + channel.sensorUnits().unit.toUtf8();
    }
};

} // namespace

TEST_F(ConversionsInOtherUnits, StartAlikeInWhateverOrderTheUserFillsInThePage) {
    // A new table runs from 0 to 100 in the units that are read, so 0 and 100 degrees C become
    // 273.15>32 and 373.15>212 for K to F. Volts can't be converted to bar, so there both columns
    // hold the same numbers, scaled to mV only if the input units ask for it.
    const struct {
        const char *read, *input, *output, *expected;
    } cases[] = {
        {"temperature:C", "", "temperature:F", "32>32 212>212 F>F"},
        {"temperature:C", "temperature:K", "temperature:F", "273.15>32 373.15>212 K>F"},
        {"temperature:C", "temperature:K", "", "273.15>273.15 373.15>373.15 K>K"},
        {"voltage:V", "voltage:mV", "pressure:bar", "0>0 1e+05>1e+05 mV>bar"},
        {"voltage:V", "", "pressure:bar", "0>0 100>100 >bar"},
        {"", "speed:kph", "speed:mph", "0>0 100>62.1371191667 kph>mph"},
    };
    for (const auto& each : cases) {
        UnifiedChannel& source = addSource(each.read);
        // Has to start sorted, since next_permutation reports the end once it wraps round to the
        // sorted order. Each case thus runs through all 24 orders.
        std::vector<int> order{0, 1, 2, 3};
        do {
            UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
            std::string trail;
            const std::pair<const char*, std::function<void()>> steps[] = {
                {"Function ", [&] { oil.changeSensorType(TID_FUNCTION); }},
                {"Input ", [&] { oil.setSource(RID_INPUT, &source); }},
                {"Input Units ",
                 [&] {
                     // An empty text stands for a user who leaves this field alone, so the setter
                     // isn't called at all.
                     if (*each.input) oil.setInputUnits(UnitID::fromText(each.input));
                 }},
                {"Output Units ",
                 [&] {
                     if (*each.output) oil.setSensorUnits(UnitID::fromText(each.output));
                 }},
            };
            for (const int step : order) {
                trail += steps[step].first;
                steps[step].second();
            }
            // The trail lists the steps in the order they were made, so a failure names the order
            // that caused it.
            EXPECT_EQ(describe(oil), each.expected) << trail;
            // The next order needs a new channel, or it would start from the conversion that this
            // one left behind.
            oil.remove();
        } while (std::ranges::next_permutation(order).found);
        source.remove();
    }
}

TEST_F(ConversionsInOtherUnits, KeepWhatTheUserCalibrated) {
    UnifiedChannel &volts = addSource("voltage:V"), &millivolts = addSource("voltage:mV"),
                   &celsius = addSource("temperature:C");
    const auto output = [](const char* units) {
        return [=](UnifiedChannel& oil) { oil.setSensorUnits(UnitID::fromText(units)); };
    };
    const auto input = [](const char* units) {
        return [=](UnifiedChannel& oil) { oil.setInputUnits(UnitID::fromText(units)); };
    };
    const auto read = [](UnifiedChannel& source) {
        return [&](UnifiedChannel& oil) { oil.setSource(RID_INPUT, &source); };
    };
    // The edits add up: each row starts from the result of the row before. The first units only
    // label the numbers, then 10 bar become 1000 kPa and x2.5 becomes x250. From kPa to mm and on
    // to bar nothing can be converted, so 1000 stays. Reading mV turns 0.5 into 500 and x250 into
    // x0.25. With the input units cleared, the numbers follow the units of the source, except for
    // a temperature, which volts can't be converted to.
    const struct {
        std::function<void(UnifiedChannel&)> edit;
        const char *table, *scalar;
    } cases[] = {
        {output("pressure:bar"), "0.5>0 4.5>10 >bar", "x2.5 +-1.25 >bar"},
        {output("pressure:kPa"), "0.5>0 4.5>1000 >kPa", "x250 +-125 >kPa"},
        {output("distance:mm"), "0.5>0 4.5>1000 >mm", "x250 +-125 >mm"},
        {output("pressure:bar"), "0.5>0 4.5>1000 >bar", "x250 +-125 >bar"},
        {input("voltage:mV"), "500>0 4500>1000 mV>bar", "x0.25 +-125 mV>bar"},
        {read(millivolts), "500>0 4500>1000 mV>bar", "x0.25 +-125 mV>bar"},
        {input("voltage:V"), "0.5>0 4.5>1000 V>bar", "x250 +-125 V>bar"},
        {input(""), "500>0 4500>1000 >bar", "x0.25 +-125 >bar"},
        {read(volts), "0.5>0 4.5>1000 >bar", "x250 +-125 >bar"},
        {read(celsius), "0.5>0 4.5>1000 >bar", "x250 +-125 >bar"},
    };
    UnifiedChannel &table = add(ChannelKind::FunctionTable, "Table"),
                   &scalar = add(ChannelKind::Scalar, "Scalar");
    for (UnifiedChannel* const oil : {&table, &scalar}) oil->setSource(RID_INPUT, &volts);
    calibrate(table, {{0.5, 0.0}, {4.5, 10.0}});
    // The scope ends with this block, so that the scaling is a finished undo step before the edits
    // are counted below. It gives the same line as the table: 0.5 * 2.5 - 1.25 = 0 and 4.5 * 2.5 -
    // 1.25 = 10.
    if (const SetupUndoScope scope(*setup, "Scale"); true) {
        setSensorMultiplier(*scalar.sensorItem(), 2.5);
        setSensorOffset(*scalar.sensorItem(), -1.25);
    }
    for (const auto& each : cases) {
        for (UnifiedChannel* const oil : {&table, &scalar})
            EXPECT_TRUE(isOneUndoStep(*setup, [&] { each.edit(*oil); }));
        // The pointer difference is the index of the row, which tells failures apart.
        EXPECT_EQ(describe(table), each.table) << &each - cases;
        EXPECT_EQ(describe(scalar), each.scalar) << &each - cases;
    }
}

TEST_F(ConversionsInOtherUnits, TakeUnitsAlongToAnotherKindThatNobodyHasScaled) {
    UnifiedChannel& source = addSource("temperature:C");
    UnifiedChannel& water = add(ChannelKind::Scalar, "Water");
    water.setSource(RID_INPUT, &source);
    // The last units are those of the source itself, so the case without any conversion is covered
    // too.
    for (const char* const units : {"temperature:F", "temperature:K", "temperature:C"}) {
        water.setSensorUnits(UnitID::fromText(units));
        // Goes to a table and back to a scaling, and the units have to survive both changes.
        for (const uint16_t tid : {TID_FUNCTION, TID_SCALAR}) {
            EXPECT_TRUE(isOneUndoStep(*setup, [&] { water.changeSensorType(tid); }));
            EXPECT_EQ(water.sensorUnits(), UnitID::fromText(units));
        }
    }
}
