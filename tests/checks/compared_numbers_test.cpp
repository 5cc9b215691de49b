/*
 * Checks that a number typed against a channel, such as a logic limit or the end of a gauge or
 * colour, keeps its meaning when the units or the conversion of that channel change. ComparedLine
 * and TypedNumbers build a car with a chain of channels and readers; the tests then change units,
 * factors or kinds of conversion and read the stored limits, or the quotient of value and limit.
 * Tables of edits that list limits are run from top to bottom on one car, so an expected limit
 * depends on the rows above it. Many edits must also form a single undo step.
 */
#include <functional>
#include <random>

#include "can/transmit/can_transmit_msg.h"
#include "checks/checked_setup.h"
#include "features/channels/editor/channel_conversion.h"
#include "features/leds/led_condition_properties.h"
#include "features/leds/led_model.h"
#include "features/leds/led_rule_logic_model.h"
#include "features/logic/logic_condition_list.h"
#include "gauges/gauge.h"
#include "gauges/gauge_model.h"
#include "screens/screen_page.h"
#include "setup/channels/channel_filter.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/maths_channel.h"
#include "setup/model/run_as_step.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/colour_gradient.h"
#include "setup/sensors/sensor_items.h"
#include "support/window_test.h"
#include "widgets/properties/properties.h"
#include "widgets/properties/typed_property.h"

using quor::units::UnitID;
using Item = CheckedSetup::Item;

namespace {

// Given to Oil as its number before each reading. With the factor of 3 it makes 120, so a limit of
// 50 is reached 2.4 times, and without the factor 0.8 times.
constexpr double pressure = 40; // in kPa

/// A Linear makes 3 times the pressure, and is compared with 50. One of its readers came after that.
struct ComparedLine : CheckedSetup {
    // The order matters. Low, Bar, Smooth and Taker are made while Line still passes on Oil's kPa,
    // so their numbers start out with units. Only then comes the factor of 3, and Late is added
    // last, when its 50 is compared with a value that has no units. If the scaling came first, no
    // reader would have to live through the change.
    explicit ComparedLine(bool isNamed = false) {
        preferences().setAutoApply(true);
        preferences().setUnits(UnitID::fromText("pressure:kPa"));
        edit([&] { received("Oil").scaling().setUnits(UnitID::fromText("pressure:kPa")); });
        add(ChannelKind::Scalar, "Line").setSource(RID_INPUT, channels.findByName("Oil"));
        edit([&] {
            logic("Low", item("Line"), Comparator::Less, 50);
            gauge(GAUGE_VT_BAR, "Bar", item("Line"))->insertValueT<double>(VID_MAX, 50);
            // 500 lies well above the 120 that Line makes, so the value passes unchanged as long
            // as this limit follows the units too. If it went wrong by the factor of 100 between
            // kPa and bar, it could be 5, which is below the value, and the quotient of Smooth Low
            // would show it.
            sensorOf(channel(TID_LIMIT_FILTER, "Smooth", item("Line")))->insertValueT<double>(VID_MAX, 500);
        });
        edit([&] { logic("Smooth Low", item("Smooth"), Comparator::Less, 50); });
        add(ChannelKind::Scalar, "Donor");
        UnifiedChannel& taker = add(ChannelKind::Scalar, "Taker");
        taker.setSource(RID_INPUT, channels.findByName("Line"));
        // Taker stands for readers with input units of their own. It takes Line in psi and doubles
        // it: 120 kPa are 17.4045 psi, which makes 34.809.
        taker.setInputUnits(UnitID::fromText("pressure:psi"));
        scaleBy(find("Taker"), 2);
        scaleBy(line(), 3);
        // The name of units that the value hasn't got
        if (isNamed) line().overrideDisplayUnits(UnitID::fromText("pressure:psi"));
        edit([&] { logic("Late", item("Line"), Comparator::Less, 50); });
    }

    // Looks in opened and not in setup, as do the helpers below, so that they go on working after
    // a test has put a reopened setup there. A channel that find() has returned belongs to the
    // setup that was open at the time, so it is looked up again instead of being kept across a
    // reopening.
    UnitPreferences& preferences() const { return opened->part<UnitPreferences>(); }
    UnifiedChannel& find(const char* name) const {
        return *opened->part<UnifiedChannelModel>().findByName(name);
    }
    UnifiedChannel& line() const { return find("Line"); }
    ScalingKind kind() const { return scalingKindOfChannel(*line().item()); }
    // The undo scope joins the unsharing of the sensor and the new factor to one step. Unsharing
    // comes first, so that the factor reaches this channel alone even if others use the same
    // conversion.
    void scaleBy(UnifiedChannel& channel, double factor) const {
        const SetupUndoScope scope(*opened, "Scale");
        scaleChannel(channel, [&] { setSensorMultiplier(*unshareSensor(*channel.item()), factor); });
    }
    // Sets Oil anew before each reading, because opened may be another setup by now. The result
    // has gone through the whole chain of channels, so for Line with its factor 40 comes out as
    // 120.
    double valueOf(const char* name) const {
        setCurrentValue(*find("Oil").setupChannel(), pressure);
        return getCurrentValue(*opened->findChannelItem(name)->getChannel()).toDouble();
    }
    /// How far each limit is reached, and what the channel makes that takes the value in other units.
    std::vector<double> deeds() const {
        // Each entry is a value divided by its own limit, so the units cancel out: 120 kPa over 50
        // and 1.2 bar over 0.5 both give 2.4. The entries must therefore be alike, in whatever
        // units the limits are stored, and one matcher serves for all of them.
        UnifiedChannel& shown = line();
        // When Line is converted to a text, the number to compare is found in its part
        // "Line:Value".
        const char* const compared = shown.sensorItem()->getTid() == TID_BIT_STRING ? "Line:Value" : "Line";
        const Item bar = getPageItem(*opened, 1)->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, GAUGE_VT_BAR);
        // A limit that got lost reads as 0 and makes the quotient infinite, which fails against
        // the finite number that is expected.
        std::vector<double> all{valueOf(compared) / bar->getValueOr<double>(VID_MAX, 0)};
        for (const auto& [logic, input] :
             {std::pair("Low", compared), std::pair("Late", compared), std::pair("Smooth Low", "Smooth")})
            all.push_back(valueOf(input) /
                          conditionOf(opened->findChannelItem(logic))->getValueOr<double>(VID_DOUBLE, 0));
        // Dividing by what Taker makes of 50 kPa brings this entry to the scale of the others:
        // 34.809 / 14.5037738 is 2.4.
        all.push_back(valueOf("Taker") / valueOfTaker);
        return all;
    }

    // Starts as the setup of the base class. This initializer runs before the body of the
    // constructor, which already needs it for preferences(), find() and scaleBy().
    std::shared_ptr<::Setup> opened = setup;
    // The factor of Taker, times the psi in one kPa, times the limit of 50: 14.5037738.
    static constexpr double valueOfTaker = 2 * 0.145037738 * 50;
};

} // namespace

TEST(ComparedNumbers, MeanTheSameWhateverConversionTheChannelHadMeanwhile) {
    // Each seed makes one chain of 12 edits. Odd seeds use the car whose Line names psi although
    // its value has no units. No further seed is started after a failure, so the output is about
    // one chain only.
    for (unsigned seed = 1; seed <= 30 && !testing::Test::HasFailure(); ++seed) {
        std::mt19937 random(seed);
        // The sequence of mt19937 is fixed by the standard, and a plain remainder adds nothing
        // that depends on the library, as a distribution would. A seed therefore repeats its chain
        // of edits.
        const auto pick = [&](const auto& all) { return all[random() % std::size(all)]; };
        const auto pickUnits = [&] {
            return UnitID::fromText(pick(std::array{"pressure:kPa", "pressure:bar", "pressure:psi"}));
        };
        ComparedLine car(seed % 2);
        const std::pair<const char*, std::function<void()>> edits[] = {
            {"Function", [&] { convertChannel(car.line(), ScalingKind::Function); }},
            {"Text", [&] { convertChannel(car.line(), ScalingKind::Text); }},
            {"Linear", [&] { convertChannel(car.line(), ScalingKind::Linear); }},
            {"Maths",
             [&] {
                 // The formula takes the place of the factor, so it has to multiply by 3 as well
                 // for Line to make 120.
                 convertChannel(car.line(), ScalingKind::Maths);
                 MathsChannel(*car.line().item()).apply("$1 * 3");
             }},
            {"a look at others",
             [&] {
                 // The kind is noted before and restored after the detour. Nothing is checked in
                 // between; what counts is that the way back leaves the limits and the factor as
                 // they were.
                 const ScalingKind kind = car.kind();
                 convertChannel(car.line(), pick(std::array{ScalingKind::Bitmask, ScalingKind::Integrator,
                                                            ScalingKind::Filter}));
                 convertChannel(car.line(), kind);
             }},
            {"preference", [&] { car.preferences().setUnits(pickUnits()); }},
            {"input's display units", [&] { car.find("Oil").overrideDisplayUnits(pickUnits()); }},
            {"input's own units",
             [&] {
                 UnifiedChannel& oil = car.find("Oil");
                 // Takes Oil's units away if it has them and gives back kPa otherwise. The
                 // expected quotients are the same in both states.
                 oil.setSensorUnits(oil.sensorUnits().isEmpty() ? UnitID::fromText("pressure:kPa")
                                                                : UnitID());
             }},
            {"input units",
             [&] {
                 // For Text and Maths this edit does nothing. Otherwise the input units are
                 // cleared about one time in three and chosen at random the other times.
                 if (car.kind() != ScalingKind::Text && car.kind() != ScalingKind::Maths)
                     car.line().setInputUnits(random() % 3 ? pickUnits() : UnitID());
             }},
            {"reopen", [&] { car.opened = car.opened->clone(); }},
        };
        std::string trail = "Seed " + std::to_string(seed);
        for (int step = 0; step < 12; ++step) {
            const auto& [name, run] = pick(edits);
            run();
            trail += std::string(" > ") + name;
            // The kind is read after the edit has run. Linear and Maths make 120, which is 2.4
            // times the limit, while Function and Text pass on 40, which is 0.8 times. A return to
            // Linear thus needs the factor of 3 to have outlived the other kinds.
            const bool isScaled = car.kind() == ScalingKind::Linear || car.kind() == ScalingKind::Maths;
            const double times = isScaled ? 3 : 1;
            EXPECT_THAT(car.deeds(), testing::Each(testing::DoubleNear(times * pressure / 50, 1e-3)))
                << trail;
        }
    }
}

// The rows act on one car, which starts with the factor 3. The first row sets the factor to 1,
// which gives Line the units of pressure back, and 50 kPa are 50 * 0.145037738 = 7.2518869 in the
// preferred psi. The other rows prefer kPa, so the limit is 50 both with the factor and without
// it.
TEST(ComparedNumbers, FollowTheUnitsThatAFactorOf1GivesBack) {
    const ComparedLine car;
    for (const auto& [units, factor, limit] : {std::tuple("pressure:psi", 1.0, 7.2518869),
                                               {"pressure:kPa", 3.0, 50.0},
                                               {"pressure:kPa", 1.0, 50.0}}) {
        car.preferences().setUnits(UnitID::fromText(units));
        EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { car.scaleBy(car.line(), factor); }));
        EXPECT_NEAR(CheckedSetup::conditionOf(car.item("Low"))->getValueOr<double>(VID_DOUBLE, 0), limit,
                    1e-6);
    }
}

// Oil being shown in bar doesn't touch the limit while Line is Linear, so it stays 50. The formula
// takes the number that Oil shows, so the same pressure becomes 0.5 bar. Going back to Linear has
// to give exactly 50 again.
TEST(ComparedNumbers, FollowAChannelThatBecomesAFormula) {
    ComparedLine car;
    car.scaleBy(car.line(), 1);
    car.find("Oil").overrideDisplayUnits(UnitID::fromText("pressure:bar"));
    // This item is held across both conversions, so they have to change the condition in place and
    // not put a new one there.
    const Item condition = CheckedSetup::conditionOf(car.item("Low"));
    EXPECT_EQ(condition->getValueOr<double>(VID_DOUBLE, 0), 50);
    EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { convertChannel(car.line(), ScalingKind::Maths); }));
    EXPECT_EQ(condition->getValueOr<double>(VID_DOUBLE, 0), 0.5);
    EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { convertChannel(car.line(), ScalingKind::Linear); }));
    EXPECT_EQ(condition->getValueOr<double>(VID_DOUBLE, 0), 50);
}

// Naming psi for a value without units declares that 50 was meant in psi. In the preferred kPa
// that is 50 / 0.145037738 = 344.737865. Clearing the units gives back the bare 50, yet as a
// Function the channel has a limit of 344.737865 again, so the limit still counts as psi. Low and
// Late must agree, although one was made before the scaling and the other after it.
TEST(ComparedNumbers, FollowAChannelWhoseUnitsAreNamedAndClearedAgain) {
    for (const ScalingKind kind : {ScalingKind::Linear, ScalingKind::Maths}) {
        const ComparedLine car;
        convertChannel(car.line(), kind);
        const std::tuple<const char*, std::function<void()>, double> edits[] = {
            {"psi", [&] { car.line().setSensorUnits(UnitID::fromText("pressure:psi")); }, 344.737865},
            {"no units", [&] { car.line().setSensorUnits({}); }, 50},
            {"Function", [&] { convertChannel(car.line(), ScalingKind::Function); }, 344.737865},
            {"back", [&] { convertChannel(car.line(), kind); }, 50},
        };
        for (const auto& [name, run, limit] : edits) {
            EXPECT_TRUE(isOneUndoStep(*car.setup, run)) << name;
            for (const char* const logic : {"Low", "Late"})
                EXPECT_NEAR(CheckedSetup::conditionOf(car.item(logic))->getValueOr<double>(VID_DOUBLE, 0),
                            limit, 1e-4)
                    << name;
        }
    }
}

// Without units the sum counts km/h times seconds. 3600 of these are one km, so the limit of 7200
// stands for 2 km, 2000 m or 1.242742384 miles.
TEST(ComparedNumbers, FollowASumThatCountsInOtherUnits) {
    CheckedSetup car;
    auto& preferences = car.setup->part<UnitPreferences>();
    preferences.setAutoApply(true);
    preferences.setUnits(UnitID::fromText("distance:km"));
    UnifiedChannel& sum = car.sumOfSpeed();
    Item bar;
    car.edit([&] {
        car.logic("Far", car.item("Sum"), Comparator::Greater, 7200); // 2 km
        car.scalar("Half", car.item("Sum"));
        (bar = car.gauge(GAUGE_VT_BAR, "Bar", car.item("Sum")))->insertValueT<double>(VID_MAX, 7200);
    });
    // Half makes 1 exactly at the limit, as 7200 * 0.5 / 3600 is 1. Its factor must therefore stay
    // the reciprocal of the limit in each row, such as 0.5 for 2 km and 0.0005 for 2000 m.
    car.edit([&] { setSensorMultiplier(*unshareSensor(*car.item("Half")), 0.5 / 3600); });
    const auto input = [&](const char* units) { sum.setInputUnits(UnitID::fromText(units)); };
    const auto output = [&](const char* units) { sum.setSensorUnits(UnitID::fromText(units)); };
    const auto prefer = [&](const char* units) { preferences.setUnits(UnitID::fromText(units)); };
    // Clearing the units doesn't bring back the first count: after m the limit is 2000, and after
    // miles it stays 1.242742384. New input units do start the count afresh, with 7200 for km/h
    // and 7200 / 3.6 = 2000 for m/s.
    const std::tuple<const char*, std::function<void()>, double> edits[] = {
        {"km", [&] { output("distance:km"); }, 2},
        {"shown in miles", [&] { prefer("distance:mi"); }, 1.242742384},
        {"m", [&] { output("distance:m"); }, 1.242742384},
        {"no units", [&] { output(""); }, 2000},
        {"miles", [&] { output("distance:mi"); }, 1.242742384},
        {"none again", [&] { output(""); }, 1.242742384},
        {"from km/h", [&] { input("speed:km/h"); }, 7200},
        {"from m/s", [&] { input("speed:m/s"); }, 2000},
    };
    for (const auto& [name, run, limit] : edits) {
        SCOPED_TRACE(name);
        EXPECT_TRUE(isOneUndoStep(*car.setup, run));
        // The quotient is compared with 1, because the limits lie between about 1.2 and 7200 and a
        // fixed tolerance would be far stricter for some than for others.
        EXPECT_NEAR(CheckedSetup::conditionOf(car.item("Far"))->getValueOr<double>(VID_DOUBLE, 0) / limit, 1,
                    1e-6);
        EXPECT_NEAR(bar->getValueOr<double>(VID_MAX, 0) / limit, 1, 1e-6);
        EXPECT_NEAR(getSensorMultiplier(*CheckedSetup::sensorOf(car.item("Half"))) * limit, 1, 1e-6);
    }
}

// A message carries bare numbers, so what is sent must not change when the sum gets other units
// within the setup. The limits of the other tests follow the units; here the conversion on the way
// to the bus has to make up for them.
TEST(ComparedNumbers, LeaveWhatIsSentOfASumThatCountsInOtherUnits) {
    CheckedSetup car;
    UnifiedChannel& sum = car.sumOfSpeed();
    const auto message = CanTransmitMsg::createOnPort(*car.setup, {}, 0);
    const CanTransmitSignal signal = message.addSignal(), scaled = message.addSignal();
    for (const CanTransmitSignal& each : {signal, scaled}) each.setSourceChannel(car.item("Sum"));
    // This scaling means value = 0.5 * raw + 100. Sending needs the inverse, raw = 2 * value -
    // 200, from which the 2 and the -200 below come.
    scaled.setScaling({0.5, 100});
    /// All that converts the speed on its way to the bus
    const auto factor = [&](const CanTransmitSignal& sent) {
        double all = 1;
        // Walks back from the channel that the signal sends, through the inputs, to Speed. The
        // sum's own factor is counted too, so whatever it gets for km has to be undone by a factor
        // further on. The walk needs an unbroken chain of inputs that ends at Speed.
        for (Item at = sent.item()->getReference(RID_INPUT); at != car.item("Speed");
             at = at->getReference(RID_INPUT))
            all *= getSensorMultiplier(*CheckedSetup::sensorOf(at));
        return all;
    };
    const std::pair<const char*, std::function<void()>> edits[] = {
        {"km", [&] { sum.setSensorUnits(UnitID::fromText("distance:km")); }},
        {"no units", [&] { sum.setSensorUnits({}); }},
        {"from km/h", [&] { sum.setInputUnits(UnitID::fromText("speed:km/h")); }},
        {"both",
         [&] {
             // The scope makes one step of two changes. The first leaves m/s only for a moment, so
             // the factors must fit km/s in the end and not be built on a half-finished state.
             const SetupUndoScope scope(*car.setup, "Both");
             sum.setInputUnits(UnitID::fromText("speed:m/s"));
             sum.setInputUnits(UnitID::fromText("speed:km/s"));
         }},
        {"m", [&] { sum.setSensorUnits(UnitID::fromText("distance:m")); }},
    };
    for (const auto& [name, run] : edits) {
        SCOPED_TRACE(name);
        EXPECT_TRUE(isOneUndoStep(*car.setup, run));
        EXPECT_NEAR(factor(signal), 1, 1e-9);
        EXPECT_NEAR(factor(scaled), 2, 1e-9);
        EXPECT_NEAR(scaled.inverseScaling().offset, -200, 1e-6);
    }
}

// The factor of 3 has taken Line's units away while readers such as Taker still have input units,
// so the message is there from the start. Several readers convert the value, but the message may
// appear only once for the channel.
TEST(ComparedNumbers, TellThatAChannelWithoutUnitsIsStillConverted) {
    const ComparedLine car;
    const std::string told =
        "W+ 'Line' has no units now. Channels with Input Units still convert it from \"kPa\".";
    const auto isTold = [&] { return std::ranges::count(messagesOf(*car.setup), told) == 1; };
    EXPECT_TRUE(isTold());
    convertChannel(car.line(), ScalingKind::Function);
    EXPECT_FALSE(isTold());
    convertChannel(car.line(), ScalingKind::Linear);
    EXPECT_TRUE(isTold());
    // Takes back the last conversion, so that Line is a Function again, for which the message
    // isn't due.
    car.history.undo();
    EXPECT_FALSE(isTold());
}

/// As older programs kept lost units, but for readers that take the value in others.
void keepAsLabels(SetupItem& item) {
    if (item.getTid() == TID_REFERENCE && item.hasValue(VID_UNITS_OVERRIDE)) {
        if (item.getParent()->getUtf8String(VID_NAME) != "Taker")
            item.setString(VID_UNITS, item.getString(VID_UNITS_OVERRIDE));
        item.deleteValue(VID_UNITS_OVERRIDE);
    }
    for (uint32_t at = 0; at < item.groupCount(); ++at)
        for (const Item& child : item.groupAt(at)->items()) keepAsLabels(*child);
}

// Line loses its units here because Oil's are cleared and not because of a factor. It passes on
// 40, so 40 / 50 = 0.8 is expected, both after the opening and once Oil has its kPa back. With psi
// preferred, the same must hold for limits that were rewritten to 7.2518869 beforehand.
TEST(ComparedNumbers, OfOlderFilesKeepTheUnitsThatTheirChannelHasLost) {
    for (const char* const preferred : {"pressure:kPa", "pressure:psi"}) {
        ComparedLine car;
        car.scaleBy(car.line(), 1);
        car.preferences().setUnits(UnitID::fromText(preferred));
        car.find("Oil").setSensorUnits({});
        // The labels are written into the stored items and the setup is opened from these. The
        // opening therefore has to find out again what the deleted overrides said.
        car.opened = car.openedAfter([&] { keepAsLabels(*car.info); });
        EXPECT_THAT(car.deeds(), testing::Each(testing::DoubleNear(pressure / 50, 1e-3))) << preferred;
        car.opened = car.opened->clone();
        // After the first opening nothing may be left to convert, so a further copy must not count
        // as modified.
        EXPECT_FALSE(car.opened->isModified());
        car.find("Oil").setSensorUnits(UnitID::fromText("pressure:kPa"));
        EXPECT_THAT(car.deeds(), testing::Each(testing::DoubleNear(pressure / 50, 1e-3))) << preferred;
    }
}

TEST(ComparedNumbers, FollowAnOldSumThatGetsUnitsOfItsOwn) {
    CheckedSetup car;
    UnifiedChannel& sum = car.oldSumOfSpeed();
    car.edit([&] { car.logic("Far", car.item("Sum"), Comparator::Greater, 7200); }); // 2000 m
    // 7200 km/h times seconds are 7200 / 3.6 = 2000 m, and these become 2 once the sum gets km.
    EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { sum.setSensorUnits(UnitID::fromText("distance:km")); }));
    EXPECT_NEAR(CheckedSetup::conditionOf(car.item("Far"))->getValueOr<double>(VID_DOUBLE, 0), 2, 1e-6);
}

// With the factor 1 Line has units, and 50 kPa are 7.2518869 psi. Taking over Donor's factor of 3
// costs Line its units, so the limit goes back to 50. In the second round Donor reads a speed, so
// the shared conversion comes from a channel of another quantity, which must make no difference.
TEST(ComparedNumbers, FollowAConversionThatIsShared) {
    for (const bool isForSpeeds : {false, true}) {
        ComparedLine car;
        car.scaleBy(car.line(), 1);
        car.line().overrideDisplayUnits(UnitID::fromText("pressure:psi"));
        const Item condition = CheckedSetup::conditionOf(car.item("Low"));
        const auto limit = [&] { return condition->getValueOr<double>(VID_DOUBLE, 0); };
        EXPECT_NEAR(limit(), 7.2518869, 1e-6);
        UnifiedChannel& donor = car.find("Donor");
        if (isForSpeeds) donor.setSource(RID_INPUT, car.sumOfSpeed().source()->unifiedChannel());
        car.scaleBy(donor, 3);
        EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { shareConversion(car.line(), donor); }));
        EXPECT_NEAR(limit(), 50, 1e-6);
        // Gives Line a sensor of its own again, so that the conversions below leave Donor alone.
        car.edit([&] { unshareSensor(*car.line().item()); });
        convertChannel(car.line(), ScalingKind::Function);
        EXPECT_NEAR(limit(), 7.2518869, 1e-6);
        convertChannel(car.line(), ScalingKind::Linear);
        EXPECT_NEAR(limit(), 50, 1e-6);
    }
}

// Scaling a shared conversion scales both of its channels, so the limits of both must follow,
// although only Line is named in the edit. Both limits are typed as 150 kPa. Oil is then shown in
// psi, and 150 * 0.145037738 is 21.755661.
TEST(ComparedNumbers, FollowForAllChannelsThatShareAConversion) {
    ComparedLine car;
    car.scaleBy(car.line(), 1);
    UnifiedChannel &oil = car.find("Oil"), &other = car.find("Donor");
    other.setSource(RID_INPUT, &oil);
    shareConversion(other, car.line());
    Item first, second;
    car.edit([&] {
        first = CheckedSetup::conditionOf(car.logic("High", car.item("Line"), Comparator::Greater, 150));
        second = CheckedSetup::conditionOf(car.logic("Also", car.item("Donor"), Comparator::Greater, 150));
    });
    oil.overrideDisplayUnits(UnitID::fromText("pressure:psi"));
    // The factor is written straight to the shared sensor. With unshareSensor(), as in scaleBy(),
    // it would reach Line only, and Donor's limit would have no reason to change.
    runAsStep(*car.setup, "Scale",
              [&] { scaleChannel(car.line(), [&] { setSensorMultiplier(*car.line().sensorItem(), 3); }); });
    for (const Item& condition : {first, second})
        EXPECT_NEAR(condition->getValueOr<double>(VID_DOUBLE, 0), 21.755661, 1e-5);
}

// Miles as display units change nothing while the sum has no units, so 7200 stays. As soon as it
// has km, the limit is in miles, 2 / 1.609344 = 1.242742384, and m makes no difference to that.
// The override outlives the cleared units and the new input units, so the last row gives miles
// again.
TEST(ComparedNumbers, FollowASumThatIsShownInUnitsOfItsOwn) {
    CheckedSetup car;
    UnifiedChannel& sum = car.sumOfSpeed();
    car.edit([&] { car.logic("Far", car.item("Sum"), Comparator::Greater, 7200); });
    const auto output = [&](const char* units) { sum.setSensorUnits(UnitID::fromText(units)); };
    const std::tuple<const char*, std::function<void()>, double> edits[] = {
        {"in miles", [&] { sum.overrideDisplayUnits(UnitID::fromText("distance:mi")); }, 7200},
        {"km", [&] { output("distance:km"); }, 1.242742384},
        {"m", [&] { output("distance:m"); }, 1.242742384},
        {"no units", [&] { output(""); }, 2000},
        {"from km/h", [&] { sum.setInputUnits(UnitID::fromText("speed:km/h")); }, 7200},
        {"km again", [&] { output("distance:km"); }, 1.242742384},
    };
    for (const auto& [name, run, limit] : edits) {
        SCOPED_TRACE(name);
        EXPECT_TRUE(isOneUndoStep(*car.setup, run));
        EXPECT_NEAR(CheckedSetup::conditionOf(car.item("Far"))->getValueOr<double>(VID_DOUBLE, 0) / limit, 1,
                    1e-6);
    }
}

// Here the limit belongs to the number that the text makes and not to the sum itself. Once the
// text takes km, neither miles as display units nor cleared units of the sum may move the 2. New
// input units do, back to 7200.
TEST(ComparedNumbers, BehindATextFollowASumThatCountsInOtherUnits) {
    for (const char* const shown : {"distance:km", "distance:mi"}) { // the text goes on to take km
        CheckedSetup car;
        UnifiedChannel& sum = car.sumOfSpeed();
        UnifiedChannel& text = car.add(ChannelKind::Scalar, "Text");
        text.setSource(RID_INPUT, &sum);
        convertChannel(text, ScalingKind::Text);
        car.edit([&] { car.logic("Far", car.item("Text:Value"), Comparator::Greater, 7200); });
        const std::tuple<const char*, std::function<void()>, double> edits[] = {
            {"km", [&] { sum.setSensorUnits(UnitID::fromText("distance:km")); }, 2},
            {"shown", [&] { sum.overrideDisplayUnits(UnitID::fromText(shown)); }, 2},
            {"no units", [&] { sum.setSensorUnits({}); }, 2},
            {"from km/h", [&] { sum.setInputUnits(UnitID::fromText("speed:km/h")); }, 7200},
            {"km again", [&] { sum.setSensorUnits(UnitID::fromText("distance:km")); }, 2},
        };
        for (const auto& [name, run, limit] : edits) {
            SCOPED_TRACE(std::string(name) + ", in " + shown);
            EXPECT_TRUE(isOneUndoStep(*car.setup, run));
            // The tolerance grows with the limit: it is 2e-6 for 2 and 0.0072 for 7200.
            EXPECT_NEAR(CheckedSetup::conditionOf(car.item("Far"))->getValueOr<double>(VID_DOUBLE, 0), limit,
                        1e-6 * limit);
        }
    }
}

/// Numbers that are compared with a channel of the user's, in all kinds of places.
struct TypedNumbers : CheckedSetup {
    // Text and Smooth both read Line, so some numbers are compared with Line directly and others
    // through a further channel. The last call, write(50), puts a number into all the places,
    // including those that had none before. Without units for Oil, Line has none from the start
    // either.
    explicit TypedNumbers(bool hasUnits = true) : CheckedSetup(DISPLAY_JW6) {
        setup->part<UnitPreferences>().setAutoApply(false);
        edit([&] {
            const CanSetupSignal oil = received("Oil");
            if (hasUnits) oil.scaling().setUnits(UnitID::fromText("pressure:kPa"));
        });
        add(ChannelKind::Scalar, "Line").setSource(RID_INPUT, channels.findByName("Oil"));
        add(ChannelKind::Scalar, "Text").setSource(RID_INPUT, channels.findByName("Line"));
        convertChannel(*channels.findByName("Text"), ScalingKind::Text);
        edit([&] {
            const Item smooth = sensorOf(channel(TID_LIMIT_FILTER, "Smooth", item("Line")));
            for (const char* const read : {"Line", "Text:Value", "Smooth"})
                places.push_back({conditionOf(logic((std::string(read) + " Low").c_str(), item(read),
                                                    Comparator::Less, 50)),
                                  VID_DOUBLE});
            bar = gauge(GAUGE_VT_BAR, "Bar", item("Line"));
            condition = ledRule("Lit", 1, addLedGroup(*setup, "All"))->itemAt(TID_CONDITION, 0);
            LEDRuleLogicModel(condition).setTermChannel(0, item("Line"));
            condition->setReference(ledPatternReference, item("Line"));
            condition->insertValueT<LEDPatternMode>(VID_INTERPOLATE, LEDPatternMode::Interpolate);
            // The order is relied on: TypedLimits takes the entries 0 and 3 to 6 as those in
            // Line's own units. The entries 1 and 2 are the limits for Text:Value and for the
            // output of Smooth.
            places.insert(places.end(),
                          {{smooth, VID_MAX}, {bar, VID_MAX}, {condition, VID_DOUBLE}, {condition, VID_MAX}});
        });
        write(50);
    }
    // Stores the number as it is in all the places, within one edit and without a field that could
    // convert it.
    void write(double number) {
        edit([&] {
            for (const auto& [holder, vid] : places) holder->changeValueT<double>(vid, number);
        });
    }
    // A place without a number gives 0, which can't be taken for the 50 or the 7 that the tests
    // write.
    std::vector<double> numbers() const {
        std::vector<double> all;
        for (const auto& [holder, vid] : places) all.push_back(holder->getValueOr<double>(vid, 0));
        return all;
    }
    UnifiedChannel& line() const { return *channels.findByName("Line"); }
    // Linear gets a factor of 3, because with a factor of 1 Line would keep the units of its
    // input, and the case of a value without units would be lost.
    void convert(ScalingKind kind) const {
        if (kind == ScalingKind::Linear)
            scaleChannel(line(), [&] { setSensorMultiplier(*unshareSensor(*line().item()), 3); });
        else
            convertChannel(line(), kind);
    }

    Item bar, condition;
    std::vector<std::pair<Item, uint16_t>> places;
};

TEST(ComparedNumbers, StayAsTheyWereTypedWhenTheirChannelGetsUnits) {
    // Both methods have the same signature, so one table can hold pointers to them. Line's own
    // units come and go first, and after that only the units in which it is shown change.
    const std::pair<const char*, decltype(&UnifiedChannel::setSensorUnits)> changes[] = {
        {"pressure:bar", &UnifiedChannel::setSensorUnits},
        {"", &UnifiedChannel::setSensorUnits},
        {"pressure:psi", &UnifiedChannel::setSensorUnits},
        {"", &UnifiedChannel::setSensorUnits},
        {"pressure:bar", &UnifiedChannel::overrideDisplayUnits},
        {"pressure:psi", &UnifiedChannel::overrideDisplayUnits}};
    for (const auto& [kind, hasUnits] : {std::pair(ScalingKind::Linear, true),
                                         {ScalingKind::Maths, false},
                                         {ScalingKind::Bitmask, true},
                                         {ScalingKind::Bitmask, false},
                                         {ScalingKind::Integrator, true}}) {
        TypedNumbers car(hasUnits);
        car.edit([&] { car.convert(kind); });
        // Written after the conversion, so 7 is compared with what Line makes now. Units that are
        // named later only say what the 7 counts in, so no factor may be applied to it.
        car.write(7);
        for (const auto& [units, change] : changes) {
            const bool isShown = change == &UnifiedChannel::overrideDisplayUnits;
            SCOPED_TRACE(testing::Message() << int(kind) << (hasUnits ? " of kPa" : "")
                                            << (isShown ? " shown in " : " in ") << units);
            EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { (car.line().*change)(UnitID::fromText(units)); }));
            EXPECT_THAT(car.numbers(), testing::Each(7));
        }
    }
}

// Joins a window, which the editors need, with the car of TypedNumbers, whose Oil has kPa by
// default.
class TypedLimits : public WindowTest, protected TypedNumbers {};

TEST_F(TypedLimits, AreInTheDisplayUnitsBesideThem) {
    convert(ScalingKind::Linear);
    line().overrideDisplayUnits(UnitID::fromText("pressure:bar"));
    SetupUndoTarget undoTarget(*setup);
    LEDRuleLogicModel terms(condition);
    Properties pattern(&undoTarget);
    defineConditionProperties(pattern, condition);
    const auto gauge = setup->part<Screen>().page(1)->gaugeModel().findGaugeByItem(*bar);
    // These three numbers are typed into real editors: the limit of the LED rule's term, the end
    // of its pattern and the end of the gauge. The 7 has to be taken as bar, in which Line is
    // shown, and Return must make one undo step of it.
    for (const quor::RCPtr<quor::Property>& field :
         {terms.createProperty(0, LEDRuleLogicModel::LimitColumn),
          quor::RCPtr<quor::Property>(pattern.tree().findProperty("to")),
          quor::RCPtr<quor::Property>(gauge->properties().tree().findProperty("gauge/endValue"))}) {
        ASSERT_TRUE(field);
        wxWindow* const editor = field->createEditor({.parent = frame});
        settle();
        EXPECT_TRUE(isOneUndoStep(*setup, [&] {
            typeOver(*editor, "7");
            press(WXK_RETURN);
            settle();
        })) << field->getLabel();
        editor->Destroy();
    }
    // The logic limit and the maximum of the filter are typed through their models, without a
    // window. With these, five of the seven places hold a 7.
    LogicConditionList(item("Line Low")).setTypedLimit(0, 7);
    ChannelFilter::Params filter(item("Smooth"));
    filter.limit.maximum.assign(7);
    ChannelFilter::apply(*typeOf(filter), filter);
    const auto typed = [&] {
        // Leaves out the entries 1 and 2, into which nothing was typed here, so they may hold
        // something else.
        const std::vector<double> all = numbers();
        return std::vector{all[0], all[3], all[4], all[5], all[6]};
    };
    EXPECT_THAT(typed(), testing::Each(7));
    // Line gets kPa of its own but is still shown in bar. As the 7 was typed in bar, it must
    // neither become 700 nor 0.07.
    line().setSensorUnits(UnitID::fromText("pressure:kPa"));
    EXPECT_THAT(typed(), testing::Each(7));
}

TEST_F(TypedLimits, OfColoursAreInTheUnitsBesideThem) {
    GaugeModel& gauges = setup->part<Screen>().page(1)->gaugeModel();
    Item text;
    edit([&] {
        text = gauge(GAUGE_VALUE, "Text", item("Line"));
        text->insertValueT<uint8_t>(VID_BOOL, 1);
        text->setReference(RID_COLOUR_MODE_INPUT, item("Line"));
    });
    // Has two uses: for the number 0 it only returns the end that is stored, and for others it
    // writes the number in one undo step, so 0 can't be written with it. The property is looked up
    // in each call. The cast is to a reference, so it throws if the property has another type.
    const auto end = [&](const Item& owner, const char* key, double number) {
        auto& row = dynamic_cast<quor::TypedProperty<ColourGradient>&>(
            *gauges.findGaugeByItem(*owner)->properties().tree().findProperty(key));
        ColourGradient colours = row.getValue();
        if (number == 0) return colours.end;
        colours.setStyle(ColourGradient::Style::Monochrome);
        colours.end = number;
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { row.assignValue(colours); })) << key;
        return number;
    };
    const std::pair<Item, const char*> maps[] = {{bar, "gauge/fillGradient"},
                                                 {text, "gauge/colourDriveColourMap"}};
    // Both gradients first get 50 while Line still has kPa. The 7 that is typed later thus
    // replaces a number that was in other units, which must not rub off on it.
    for (const auto& [owner, key] : maps) end(owner, key, 50);
    convert(ScalingKind::Linear);
    line().overrideDisplayUnits(UnitID::fromText("pressure:bar"));
    for (const auto& [owner, key] : maps) end(owner, key, 7);
    line().setSensorUnits(UnitID::fromText("pressure:kPa"));
    for (const auto& [owner, key] : maps) EXPECT_EQ(end(owner, key, 0), 7) << key;
}

// Limits from 7 in steps of 1 would put the second light at 8. Setting that light to 9 widens the
// step to 9 - 7 = 2. Both numbers are typed in bar and must stay the same when Line gets kPa of
// its own.
TEST(ComparedNumbers, OfShiftLightsAreInTheUnitsBesideThem) {
    CheckedSetup s(DISPLAY_QHW_43);
    s.edit([&] { s.received("Oil").scaling().setUnits(UnitID::fromText("pressure:kPa")); });
    UnifiedChannel& line = s.add(ChannelKind::Scalar, "Line");
    line.setSource(RID_INPUT, s.channels.findByName("Oil"));
    LEDModel lights(s.setup);
    lights.setShiftLightSource(line.item());
    lights.calculateShiftLights(50, 5);
    scaleChannel(line, [&] { setSensorMultiplier(*unshareSensor(*line.item()), 3); });
    line.overrideDisplayUnits(UnitID::fromText("pressure:bar"));
    // Holds positions in layout().items, so at(1) leads to the second shift light.
    const std::vector<uint8_t>& shown = lights.layout().shift_lights;
    EXPECT_TRUE(isOneUndoStep(*s.setup, [&] { lights.calculateShiftLights(7, 1); }));
    EXPECT_TRUE(isOneUndoStep(*s.setup,
                              [&] { lights.setShiftLightLimit(lights.layout().items.at(shown.at(1)), 9); }));
    line.setSensorUnits(UnitID::fromText("pressure:kPa"));
    EXPECT_EQ(lights.firstShiftLightLimit(), 7);
    EXPECT_EQ(lights.shiftLightStep(), 2);
}

// Low got its 50 before the conversion, while New gets its 7 afterwards. Once 7 is typed into Low
// too, the units of its old limit must have no effect any more. The two limits therefore have to
// stay equal through each change of units; which number they share then isn't checked.
TEST(ComparedNumbers, AreInTheUnitsThatTheUserSawWhenHeTypedThem) {
    using Edit = std::function<void(ComparedLine&)>;
    const auto formula = [](ComparedLine& car) {
        convertChannel(car.line(), ScalingKind::Maths);
        MathsChannel(*car.line().item()).apply("$1 / 100");
    };
    const std::pair<const char*, Edit> conversions[] = {
        {"Differentiator", [](auto& car) { convertChannel(car.line(), ScalingKind::Differentiator); }},
        {"formula", formula},
        {"formula that is shown in bar",
         [&](ComparedLine& car) {
             formula(car);
             car.line().overrideDisplayUnits(UnitID::fromText("pressure:bar"));
         }},
    };
    for (const auto& [name, convert] : conversions) {
        SCOPED_TRACE(name);
        ComparedLine car;
        convert(car);
        const LogicConditionList low(car.item("Low"));
        EXPECT_TRUE(isOneUndoStep(*car.setup, [&] { low.setTypedLimit(0, 7); }));
        car.edit([&] { car.logic("New", car.item("Line"), Comparator::Less, 7); });
        EXPECT_EQ(low.limit(0), 7);
        for (const char* const units : {"pressure:bar", "", "pressure:kPa"}) {
            EXPECT_TRUE(
                isOneUndoStep(*car.setup, [&] { car.line().setSensorUnits(UnitID::fromText(units)); }));
            EXPECT_EQ(low.limit(0), LogicConditionList(car.item("New")).limit(0)) << units;
        }
    }
}
