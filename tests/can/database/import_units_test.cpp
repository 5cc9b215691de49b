/*
 * Checks which units imported CAN signals are shown and sent in, and whether the scaling between
 * units is right. The tests build DBC text in memory, import it and compare the channels' units,
 * multipliers and offsets with expected values. A table pairs unit texts with their meaning in GNU
 * units, which serves as an independent judge of the factors. Signals made from that table are
 * named after their index in it, so name, text and meaning stay linked through that number.
 */
#include <gtest/gtest.h>

#include "can/database/database_setup.h"
#include "can/transmit/can_transmit_msg.h"
#include "framework/base/exception.h"
#include "framework/units/unit_system.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/run_as_step.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/sensor_items.h"
#include "support/edit_checks.h"
#include "support/gnu_units.h"

using quor::units::Unit;
using quor::units::UnitID;

namespace {

/// The units in public databases, and their names in GNU units; nullptr if the program knows no such unit.
constexpr std::pair<const char*, const char*> unitsOfDatabases[] = {
    {"km/h", "km/hr"},
    {"kph", "km/hr"},
    {"km/hr", "km/hr"},
    {"MPH", "mile/hr"},
    {"mph", "mile/hr"},
    {"m/s", "m/s"},
    {"m", "m"},
    {"mm", "mm"},
    {"cm", "cm"},
    {"km", "km"},
    {"m/s^2", "m/s^2"},
    {"m/s2", "m/s^2"},
    {"rpm", "turn/min"},
    {"RPM", "turn/min"},
    {"U/min", "turn/min"},
    {"1/min", "turn/min"},
    {"Hz", "turn/s"},
    {"deg", "degree"},
    {"Deg", "degree"},
    {"rad", "radian"},
    {"deg/s", "degree/s"},
    {"Nm", "N m"},
    {"N", "N"},
    {"KW", "kW"},
    {"A", "A"},
    {"V", "V"},
    {"mV", "mV"},
    {"B", "byte"},
    {"C", "degC"},
    {"degC", "degC"},
    {"deg C", "degC"},
    {"°C", "degC"},
    {"K", "K"},
    {"bar", "bar"},
    {"Bar", "bar"},
    {"mbar", "mbar"},
    {"hPa", "hPa"},
    {"kPa", "kPa"},
    {"mmHg", "mmHg"},
    {"%", "percent"},
    {"g", nullptr},
    {"l", "liter"},
    {"ul", "microliter"},
    {"µl", "microliter"},
    {"s", "s"},
    {"sec", "s"},
    {"ms", "ms"},
    {"usec", "us"},
    {"min", "min"},
    {"h", "hr"},
    {" km/h ", "km/hr"},
    {"Km/h", "km/hr"},
    {"kmh", "km/hr"},
    {"DegC", "degC"},
    {"Deg C", "degC"},
    {"degrees C", "degC"},
    {"l/s", "liter/s"},
    {"rev/min", "turn/min"},
    {"r/min", "turn/min"},
    {"Volts", "V"},
    {"Amps", "A"},
    {"degrees", "degree"},
    {"Psi", "psi"},
    {"KPa", "kPa"},
    {"BAR", "bar"},
    {"Sec", "s"},
    {"percent", "percent"},
    {"km/h or MPH", nullptr},
    {"kph/mph", nullptr},
    {"pulse count", nullptr},
    {"m/s^3", nullptr},
    {"1/m", nullptr},
    {"Nm/s", nullptr},
    {"Vent./Zyl.", nullptr},
    {"dB", nullptr},
    {"ppm", nullptr},
    {"flag", nullptr},
    {"cNm", nullptr},
    {"Min", nullptr},
    {"Unit_KiloMeterPerHour", nullptr},
};

class ImportedUnits : public testing::Test, protected DatabaseSetup {
  protected:
    /// Imports a signal for each of these units: "U0", "U1" ...
    void importUnits() {
        // The signals are numbered because texts such as "m/s^2" can't be DBC names. They may all
        // share the same bits, as no frame is decoded here.
        std::string text = "BO_ 5 Frame: 8 ECU\n";
        for (size_t index = 0; index < std::size(unitsOfDatabases); ++index)
            text += " SG_ U" + std::to_string(index) + " : 0|8@1+ (1,0) [0|0] \"" +
                    unitsOfDatabases[index].first + "\" X\n";
        import(text);
    }
    // Needs importUnits() to have run, as the result of the lookup is dereferenced at once.
    UnifiedChannel& channel(size_t index) const {
        return *channels.findChannel("U" + quor::toString(index), ChannelFlag::Numeric);
    }
    /// Returns the scaling between the signal's value and the value that gauges show.
    static quor::units::UnitScaling shown(UnifiedChannel& channel) {
        // A channel has this member only if its value is converted for display. Otherwise the
        // default scaling has to mean "unchanged", with a factor of 1.
        const SetupChannel* const converted = channel.member(UnifiedChannel::Member::Units);
        if (!converted) return {};
        const SetupItem& sensor = *converted->sensorItem();
        return {getSensorMultiplier(sensor), getSensorOffset(sensor)};
    }
};

TEST_F(ImportedUnits, AreShownRightInEachUnitOfTheirQuantity) {
    if (!hasGnuUnits()) GTEST_SKIP() << "GNU units isn't installed";
    importUnits();
    std::vector<std::pair<std::string, std::string>> pairs;
    std::vector<double> factors;
    for (size_t index = 0; index < std::size(unitsOfDatabases); ++index) {
        const auto& [text, meaning] = unitsOfDatabases[index];
        UnifiedChannel& imported = channel(index);
        // Stays null for a text that the unit system can't assign to a quantity. That must be so
        // for exactly the table's nullptr entries.
        const quor::units::UnitQuantity* const quantity =
            setup->getUnitSystem()->findQuantity(imported.sensorUnits().quantity);
        ASSERT_EQ(bool(quantity), bool(meaning)) << text;
        // A unit without a quantity can't be converted, so the request for mph must have no effect
        // and the channel goes on showing its own text.
        if (!quantity) {
            imported.overrideDisplayUnits({"mph", "speed"});
            EXPECT_EQ(imported.displayUnits(), UnitID{quor::String(text)});
            continue;
        }
        // Tries each unit of the quantity, not just the preferred one. `pairs` and `factors` grow
        // together, so an index means the same conversion in both.
        for (const Unit& unit : quantity->units) {
            imported.overrideDisplayUnits(unit.id);
            EXPECT_EQ(imported.displayUnits(), unit.id);
            pairs.emplace_back("(" + std::string(meaning) + ")", gnuExpression(*quantity, unit));
            factors.push_back(shown(imported).m);
        }
    }
    // All conversions are asked for in one call. The size check comes first because the loop below
    // indexes both lists alike.
    const std::vector<double> answers = askGnuUnits(pairs);
    ASSERT_EQ(answers.size(), factors.size());
    // Compares the ratio with 1, so one tolerance of 0.2 % suits tiny and huge factors. Offsets
    // aren't covered here; the kelvin check in the next test does that.
    for (size_t index = 0; index < factors.size(); ++index)
        EXPECT_NEAR(factors[index] / answers[index], 1, 0.002)
            << pairs[index].first << " in " << pairs[index].second;
}

TEST_F(ImportedUnits, FollowThePreferencesAndServeAsTheSpeed) {
    // The preferences are in place before the import and no channel is overridden afterwards, so
    // the units shown come from the preset.
    setup->part<UnitPreferences>().applyPreset(UnitPreferences::Preset::US);
    setup->part<UnitPreferences>().setAutoApply(true);
    importUnits();
    EXPECT_EQ(channel(0).label(), "U0 [mph]");
    // 100 km/h divided by 1.609344 gives 62.137 mph.
    EXPECT_NEAR(shown(channel(0)).apply(100), 62.137, 0.001);
    EXPECT_EQ(channel(0).displayUnits().quantity, "speed");
    // Looks up the index of "K" in the table, so entries can be added or moved without breaking
    // this test.
    const auto kelvin = std::ranges::find(unitsOfDatabases, std::string_view("K"),
                                          [](const auto& each) { return each.first; });
    // Needs both factor and offset: 373.15 K is 100 °C, and 100 × 1.8 + 32 is 212 °F.
    EXPECT_NEAR(shown(channel(size_t(kelvin - unitsOfDatabases))).apply(373.15), 212, 0.001);
}

/// The preferred unit for distances doesn't suit a damper, and "AFR" doesn't tell for which fuel.
TEST_F(ImportedUnits, StayReadable) {
    setup->part<UnitPreferences>().setAutoApply(true);
    // Miles become the preferred km, but mm and m stay as they are, although all three are
    // distances. "AFR" keeps its text and gets no quantity.
    const struct {
        const char* text;
        UnitID shown;
    } cases[] = {
        {"mm", {"mm", "distance"}}, {"m", {"m", "distance"}}, {"mi", {"km", "distance"}}, {"AFR", {"AFR"}}};
    std::string text = "BO_ 5 Frame: 8 ECU\n";
    for (const auto& each : cases)
        text += std::string(" SG_ U_") + each.text + " : 0|8@1+ (0.1,0) [0|0] \"" + each.text + "\" X\n";
    import(text);
    for (const auto& [unit, shown] : cases)
        EXPECT_EQ(channels.findByName("U_" + quor::String(unit))->displayUnits(), shown) << unit;

    // Older programs stored only the unit's text.
    runAsStep(*setup, "Older", [&] { channels.findByName("U_mi")->item()->setString(VID_UNITS, "mm"); });
    // The quantity has to be worked out from the text alone.
    EXPECT_EQ(channels.findByName("U_mi")->displayUnits(), (UnitID{"mm", "distance"}));
    EXPECT_TRUE(reopensUnmodified(*setup));
}

// Labels alone don't make a signal a text channel. What counts is whether they name its ordinary
// values or just mark special ones such as "SNA".
TEST_F(ImportedUnits, MakeNumbersOfSignalsWithTextsForSingleValues) {
    import(R"(BO_ 5 Frame: 8 ECU
 SG_ Speed : 0|16@1+ (0.1,0) [0|0] "km/h" X
 SG_ Fan : 16|1@1+ (1,0) [0|0] "%" X
 SG_ Gear : 24|8@1+ (1,0) [0|0] "" X
 SG_ Jerk : 32|8@1+ (0.03,-15) [0|0] "m/s^3" X
 SG_ Year : 40|7@1+ (1,2000) [0|0] "Year" X
 SG_ Mode : 48|4@1+ (1,0) [0|0] "enum" X
 SG_ Warning : 52|4@1+ (1,0) [0|15] "" X
 SG_ Count : 56|8@1+ (1,0) [0|200] "" X
VAL_ 5 Speed 65535 "SNA" ;
VAL_ 5 Jerk 255 "SNA" ;
VAL_ 5 Year 126 "Init" 127 "SNA" ;
VAL_ 5 Mode 0 "Off" 1 "Wet" 2 "Dry" ;
VAL_ 5 Fan 0 "Off" 1 "Full" ;
VAL_ 5 Gear 0 "N" 1 "First" ;
VAL_ 5 Warning 2 "FCW" 3 "AEB" ;
VAL_ 5 Count 255 "SNA" ;
)");
    // Speed has a label for 65535 only, Jerk for 255 only, and Year for its top two values, 126
    // and 127. These stay numbers and keep their scaling: a raw Year of 24 means 2024.
    UnifiedChannel& speed = *channels.findByName("Speed");
    EXPECT_EQ(speed.displayUnits().quantity, "speed");
    EXPECT_EQ(getSensorMultiplier(*speed.sensorItem()), 0.1);
    EXPECT_EQ(getSensorMultiplier(*channels.findByName("Jerk")->sensorItem()), 0.03);
    EXPECT_EQ(getSensorOffset(*channels.findByName("Year")->sensorItem()), 2000);
    // The only label, 255, lies outside the declared range of 0 to 200.
    EXPECT_FALSE(channels.findByName("Count")->flags() & ChannelFlag::Text);
    // Here the labels name ordinary values. Fan has one for both states of its single bit and
    // becomes text despite its unit "%"; Warning's 2 and 3 lie within its range of 0 to 15.
    for (const char* const text : {"Fan", "Gear", "Mode", "Warning"})
        EXPECT_TRUE(channels.findByName(text)->flags() & ChannelFlag::Text) << text;
}

TEST_F(ImportedUnits, AreSentInAnyUnitOfTheirQuantity) {
    importUnits();
    // The source is the table's first entry, a channel in km/h.
    const CanTransmitSignal sent = CanTransmitMsg::create(*setup, 0, "Sent", quor::CanId(1), 0).addSignal();
    sent.setSourceChannel(channel(0).item());
    sent.setUnits({"mph", "speed"});
    // The conversion isn't part of the signal itself but a stage in the chain between its input
    // and the source channel. For km/h to mph its multiplier is 1 / 1.609344, or 0.62137.
    const auto stage = InputModifierChain(sent.item()->getReference(RID_INPUT), RID_INPUT).conversionStage();
    ASSERT_TRUE(stage);
    EXPECT_NEAR(getSensorMultiplier(*stage->getReference(RID_SENSOR)), 0.62137, 1e-5);
    // Speed and pressure are different quantities, so there is no factor between them and
    // setUnits() refuses with a message that names both units.
    EXPECT_EQ(refusalOf([&] { sent.setUnits({"bar", "pressure"}); }),
              "Values in \"km/h\" can't be converted to \"bar\".");
}

} // namespace
