/*
 * Checks that numbers typed in the units of a channel are stored as the raw numbers of the CAN
 * frame, and are converted back when shown. Most tests use the signal Oil, put a filter or an
 * initial value on it, and compare the stored raw number with the displayed one. Then they change
 * factor, offset, units or database: the raw number has to move so that the displayed meaning
 * stays. Signals shown as text are the exception, since their numbers stay as they are in the
 * frame.
 */
#include "setup/channels/signal_numbers.h"

#include "can/database/import_dbc.h"
#include "can/database/import_dbc_model.h"
#include "checks/checked_setup.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_filter.h"
#include "setup/channels/channel_scaling.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/input_modifier_chain.h"

using ChannelFilter::Params;
using Item = CheckedSetup::Item;

namespace {

// The tid has to be one of ChannelFilter::types(), because the result of the search is
// dereferenced without a test.
const ChannelFilter::Type& typeOfTid(uint16_t tid) {
    return *std::ranges::find(ChannelFilter::types(), tid, &ChannelFilter::Type::tid);
}

// Meant for import(), which puts the signal keyword before it. The line break inside ends the
// signal's line, so that the value table gets a line of its own; its 1 is the id of the message
// that import() writes.
constexpr const char* gear = "Gear : 0|8@1+ (1,0) [0|0] \"\" X\nVAL_ 1 Gear 0 \"N\" 1 \"First\" ;";

/// Filters of signals use the numbers in the frames, while users see and enter the values of the channel.
class SignalNumbers : public testing::Test, protected CheckedSetup {
  protected:
    // Oil starts with value = raw - 40, so raw 190 reads as 150. The expected numbers of the tests
    // on Oil build on this offset until they change it.
    SignalNumbers() : CheckedSetup(DISPLAY_JW6) {
        CanSetupSignal oil = received("Oil");
        oil.scaling().setOffset(-40);
    }

    CanSetupSignal signal(const char* name) const { return CanSetupSignal(item(name)); }
    Item channel(const char* name) const { return primaryChannelItem(item(name)); }
    Item filter(const char* name = "Oil", size_t place = 0) const {
        return InputModifierChain(channel(name), RID_INPUT).filters().at(place);
    }
    // Works in two steps: an edit adds an empty filter to the end of the chain, then apply() gives
    // it its type and the parameters that the caller chose. The parameters are read from the new
    // filter first, so whatever the caller leaves alone keeps its initial value.
    void addFilter(uint16_t tid, const std::function<void(Params&)>& choose, const char* name = "Oil") {
        InputModifierChain chain(channel(name), RID_INPUT);
        Item added;
        edit([&] { added = chain.addFilter(); });
        Params params(added);
        choose(params);
        ChannelFilter::apply(chain, typeOfTid(tid), params);
    }
    void addTimeout(double fallback, const char* name = "Oil") {
        addFilter(
            TID_TIMEOUT_SSR, [&](Params& params) { params.timeout.fallbackValue.assign(fallback); }, name);
    }
    // Reads the raw number without any conversion. A result of -1 means that the filter has no
    // such value.
    static double storedFallback(const Item& filter) { return filter->getValueOr<double>(VID_DOUBLE, -1); }
    static double limitOf(const Item& filter, uint16_t vid) {
        return sensorOf(filter)->getValueOr<double>(vid, -1);
    }
    // Wraps the signal in a one-message database and imports it in Replace mode. A second import
    // with the same signal name therefore acts on the existing signal, which the tests use to
    // change its factor or units.
    void import(const std::string& signals) {
        ImportDbcModel model;
        model.loadText("BO_ 1 F: 8 X\n SG_ " + signals + "\n", "car.dbc");
        ImportDbc(model, 0, ImportDbcMode::Replace, {nullptr, "Import", setup}).run();
    }
};

} // namespace

TEST_F(SignalNumbers, AreTypedAsTheChannelGivesThem) {
    addTimeout(150);
    // 150 + 40 = 190, and below 90 + 40 = 130.
    EXPECT_EQ(storedFallback(filter()), 190);
    EXPECT_EQ(ChannelFilter::describe(filter()), "Timeout: 2000ms => 150");

    signal("Oil").timing().setInitialValueText("90");
    EXPECT_EQ(signal("Oil").timing().initialValue(), 130);
    EXPECT_EQ(signal("Oil").timing().initialValueText(), "90");
}

TEST_F(SignalNumbers, HaveTheUnitsInWhichTheChannelIsShown) {
    signal("Oil").scaling().setUnits(quor::units::UnitID::fromText("temperature:C"));
    signal("Oil").unifiedChannel()->overrideDisplayUnits(quor::units::UnitID::fromText("temperature:F"));
    addTimeout(302);
    // 302 °F is 150 °C, and 150 + 40 = 190. The entry passes through the display units first and
    // the scaling second.
    EXPECT_EQ(storedFallback(filter()), 190);
    EXPECT_EQ(ChannelFilter::describe(filter()).toUtf8(), "Timeout: 2000ms => 302 °F");

    signal("Oil").timing().setInitialValueText("302");
    EXPECT_EQ(signal("Oil").timing().initialValue(), 190);
    EXPECT_EQ(signal("Oil").timing().initialValueText(), "302");
}

TEST_F(SignalNumbers, OfTheDisplaysOwnInputsAreVolts) {
    addTimeout(2.5, "Analogue 1");
    const UnifiedChannel& volts = *unifiedChannelOfItem(item("Analogue 1"));
    EXPECT_EQ(ChannelFilter::describe(filter("Analogue 1")), "Timeout: 2000ms => 2.5 V");
    // The stored number is not in volts, so it is converted back with the scaling of the channel's
    // own sensor; the tolerance allows for rounding on the way.
    EXPECT_NEAR(ChannelScaling(volts.sensorItem().get()).rawToValue(storedFallback(filter("Analogue 1"))),
                2.5, 1e-9);
}

TEST_F(SignalNumbers, OfAFallingConversionChangeSides) {
    // The value is now -0.5 * raw - 40 and falls as raw rises. The minimum -100 is raw 120 and the
    // maximum -50 is raw 20, so the two limits are stored in each other's place, and reading them
    // back has to swap them again.
    signal("Oil").scaling().setMultiplier(-0.5);
    addFilter(TID_LIMIT_FILTER, [](Params& params) {
        params.limit.minimum.assign(-100);
        params.limit.maximum.assign(-50);
    });
    EXPECT_EQ(limitOf(filter(), VID_MIN), 20);
    EXPECT_EQ(limitOf(filter(), VID_MAX), 120);
    const Params shown(filter());
    EXPECT_EQ(shown.limit.minimum.value(), -100);
    EXPECT_EQ(shown.limit.maximum.value(), -50);

    addFilter(TID_MAX, [](Params&) {});
    // The largest value belongs to the smallest raw number, so the stored sensor type is the
    // opposite one while the description keeps what the user chose. Changing the sign of the
    // factor has to change the type too.
    EXPECT_EQ(sensorOf(filter("Oil", 1))->getTid(), TID_MIN);
    EXPECT_EQ(ChannelFilter::describe(filter("Oil", 1)), "Maximum Since Reset");
    signal("Oil").scaling().setMultiplier(0.5);
    EXPECT_EQ(sensorOf(filter("Oil", 1))->getTid(), TID_MAX);
    signal("Oil").scaling().setMultiplier(-0.5);
    // Frees place 1, where the next filter is expected.
    edit([&] { EXPECT_TRUE(InputModifierChain(channel("Oil"), RID_INPUT).remove(filter("Oil", 1))); });

    addFilter(TID_VALUE_OUT_OF_RANGE, [](Params& params) { params.errorText.value.assign(-60); });
    // A value above -60 means a raw number below 40, since -0.5 * 40 - 40 = -60. Both the number
    // and the direction of the comparison are converted.
    EXPECT_EQ(filter("Oil", 1)->getValueOr<Comparator>(VID_COMPARATOR, {}), Comparator::Less);
    EXPECT_EQ(storedFallback(filter("Oil", 1)), 40);
    EXPECT_EQ(Params(filter("Oil", 1)).errorText.comparator.value(), Comparator::Greater);
}

TEST_F(SignalNumbers, KeepWhatTheyMeanWhenTheFactorChanges) {
    addTimeout(150);
    signal("Oil").timing().setInitialValueText("90");
    // The factor and the numbers that depend on it must change in one undo step; otherwise an undo
    // could restore the factor and leave the fallback at (150 + 40) / 0.1 = 1900.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { signal("Oil").scaling().setMultiplier(0.1); }));
    EXPECT_EQ(storedFallback(filter()), 1900);
    EXPECT_EQ(signal("Oil").timing().initialValueText(), "90");
    history.undo();
    EXPECT_EQ(storedFallback(filter()), 190);
    history.redo();
    signal("Oil").scaling().setOffset(0);
    // Without the offset 150 is 150 / 0.1 = 1500, and with the factor 0.5 it is 300.
    EXPECT_EQ(storedFallback(filter()), 1500);
    signal("Oil").scaling().setMultiplier(0.5);
    EXPECT_EQ(storedFallback(filter()), 300);

    edit([&] { scalar("Other", signal("Oil").sourceItem()); });
    // Other reads the same source as Oil. Its sensor is unshared first, so that the 7 goes to
    // Other alone.
    edit([&] { unshareSensor(*item("Other"))->insertValueT<double>(VID_MULTIPLIER, 7); });
    EXPECT_EQ(signal("Oil").timing().initialValueText(), "90") << "its own factor counts";
}

TEST_F(SignalNumbers, KeepWhatTheyMeanInAnotherDatabase) {
    import("Fuel : 0|16@1+ (0.01,0) [0|0] \"l\" X");
    addTimeout(5, "Fuel");
    signal("Fuel").timing().setInitialValueText("30");
    // 5 / 0.01 = 500. The second database has the factor 0.1, so the same five litres become 50.
    EXPECT_EQ(storedFallback(filter("Fuel")), 500);
    import("Fuel : 0|16@1+ (0.1,0) [0|0] \"l\" X");
    EXPECT_EQ(storedFallback(filter("Fuel")), 50);
    EXPECT_EQ(signal("Fuel").timing().initialValueText(), "30");
}

TEST_F(SignalNumbers, KeepWhatTheyMeanInOtherUnits) {
    import("Oil : 0|8@1+ (1,-40) [0|0] \"degC\" X");
    addTimeout(100);
    signal("Oil").timing().setInitialValueText("90");
    const auto setUnits = [this](const char* units) {
        signal("Oil").scaling().setUnits(quor::units::UnitID::fromText(units));
    };
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { setUnits("temperature:F"); }));
    // The typed 100 °C is 212 °F, and 212 + 40 = 252. The initial 90 °C is 194 °F, which gives
    // 234.
    EXPECT_EQ(storedFallback(filter()), 252);
    EXPECT_EQ(signal("Oil").timing().initialValue(), 234);
    setUnits("temperature:C");
    EXPECT_EQ(storedFallback(filter()), 140);

    import("Oil : 0|8@1+ (2,-40) [0|0] \"degF\" X");
    // This database brings Fahrenheit and the factor 2 together: (212 + 40) / 2 = 126 and (194 +
    // 40) / 2 = 117.
    EXPECT_EQ(storedFallback(filter()), 126);
    EXPECT_EQ(signal("Oil").timing().initialValue(), 117);
}

TEST_F(SignalNumbers, ComparedWithALimitKeepItWhenADatabaseBringsTheUnitsBack) {
    const std::string pressure = "Press : 0|16@1+ (1,0) [0|0] \"kPa\" X";
    import(pressure);
    edit([&] { logic("Low", item("Press"), Comparator::Less, 50); });
    // The units go wrong twice, first to another pressure unit and then to none. Importing the
    // same database again has to end at the limit of 50 that was entered in kPa.
    for (const char* const slip : {"pressure:bar", ""})
        signal("Press").scaling().setUnits(quor::units::UnitID::fromText(slip));
    import(pressure);
    EXPECT_EQ(conditionOf(item("Low"))->getValueOr<double>(VID_DOUBLE, 0), 50);
}

// The signal is the time between two blades of a turbine.
TEST_F(SignalNumbers, KeepWhatTheyMeanWhenTheConversionBecomesReciprocal) {
    signal("Oil").scaling().setOffset(0);
    signal("Oil").scaling().setMultiplier(36000);
    signal("Oil").timing().setInitialValueText("600");
    addFilter(TID_LIMIT_FILTER, [](Params& params) {
        params.limit.minimum.assign(500);
        params.limit.maximum.assign(8000);
    });
    // The value changes from raw * 36000 to 36000 / raw, so 600 is now raw 60. The limits change
    // sides as with a negative factor: 36000 / 8000 = 4.5 becomes the minimum and 36000 / 500 = 72
    // the maximum.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { signal("Oil").scaling().setReciprocal(true); }));
    EXPECT_EQ(signal("Oil").timing().initialValue(), 60);
    EXPECT_EQ(signal("Oil").timing().initialValueText(), "600");
    EXPECT_DOUBLE_EQ(limitOf(filter(), VID_MIN), 4.5);
    EXPECT_DOUBLE_EQ(limitOf(filter(), VID_MAX), 72);
    signal("Oil").timing().setInitialValueText("1200");
    EXPECT_EQ(signal("Oil").timing().initialValue(), 30);
    signal("Oil").scaling().setReciprocal(false);
    EXPECT_EQ(signal("Oil").timing().initialValueText(), "1200");
    EXPECT_NEAR(Params(filter()).limit.maximum.value(), 8000, 1e-6);
}

TEST_F(SignalNumbers, StayThroughALookAtTexts) {
    signal("Oil").scaling().setMultiplier(0.1);
    signal("Oil").timing().setInitialValueText("90");
    // The type goes to text and back to a number. Raw numbers have no scaling while the channel is
    // a text, so the initial value must come through both changes still reading 90.
    for (const uint16_t tid : {TID_BIT_STRING, TID_SCALAR})
        signal("Oil").unifiedChannel()->changeSensorType(tid);
    EXPECT_EQ(signal("Oil").timing().initialValueText(), "90");
}

TEST_F(SignalNumbers, OfATextStayInTheFrameWhenADatabaseSendsANumber) {
    import("Speed : 0|16@1+ (0.1,0) [0|0] \"km/h\" X");
    signal("Speed").unifiedChannel()->changeSensorType(TID_BIT_STRING);
    signal("Speed").timing().setInitialValueText("7");
    import("Speed : 0|16@1+ (0.1,0) [0|0] \"km/h\" X");
    // The 7 was entered while the channel was a text, so it already was the number in the frame.
    // Converting it with the factor 0.1 would make it 70.
    EXPECT_EQ(signal("Speed").timing().initialValue(), 7);
}

TEST_F(SignalNumbers, OfATextAreThoseInTheFrame) {
    import(gear);
    addTimeout(1, "Gear");
    signal("Gear").timing().setInitialValueText("1");
    signal("Gear").scaling().setMultiplier(0.5);
    // The factor 0.5 would turn 1 into 2 for a number; for a text both stored numbers stay.
    EXPECT_EQ(storedFallback(filter("Gear")), 1);
    EXPECT_EQ(signal("Gear").timing().initialValue(), 1);
}

TEST_F(SignalNumbers, BehindATextAreAsTheyCome) {
    import(gear);
    addTimeout(7, "Gear");
    const InputModifierChain number(item("Gear:Value"), RID_INPUT);
    // The timeout went to the text channel Gear, and the number channel behind it must not get a
    // copy.
    EXPECT_TRUE(number.filters().empty());
    // An older program filtered the numbers as well as the text.
    const std::shared_ptr<::Setup> opened =
        openedAfter([&] { InputModifierChain(number).copyFiltersFrom({channel("Gear"), RID_INPUT}); });
    EXPECT_TRUE(InputModifierChain(opened->findChannelItem("Gear:Value"), RID_INPUT).filters().empty());
    EXPECT_THAT(newMessages(*opened),
                testing::Contains("I+ The filters of channel Gear now change only its text, "
                                  "no longer its number"));
}
