#include <functional>
#include <random>

#include "checks/checked_setup.h"
#include "features/channels/editor/channel_conversion.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_values.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/sensor_items.h"

using quor::units::UnitID;
using Item = CheckedSetup::Item;

namespace {

constexpr double pressure = 40; // in kPa

/// A Linear makes 3 times the pressure, and is compared with 50. One of its readers came after that.
struct ComparedLine : CheckedSetup {
    ComparedLine() {
        preferences().setAutoApply(true);
        preferences().setUnits(UnitID::fromText("pressure:kPa"));
        edit([&] { received("Oil").scaling().setUnits(UnitID::fromText("pressure:kPa")); });
        add(ChannelKind::Scalar, "Line").setSource(RID_INPUT, channels.findByName("Oil"));
        edit([&] {
            logic("Low", item("Line"), Comparator::Less, 50);
            gauge(GAUGE_VT_BAR, "Bar", item("Line"))->insertValueT<double>(VID_MAX, 50);
            sensorOf(channel(TID_LIMIT_FILTER, "Smooth", item("Line")))->insertValueT<double>(VID_MAX, 500);
        });
        edit([&] { logic("Smooth Low", item("Smooth"), Comparator::Less, 50); });
        UnifiedChannel& taker = add(ChannelKind::Scalar, "Taker");
        taker.setSource(RID_INPUT, channels.findByName("Line"));
        taker.setInputUnits(UnitID::fromText("pressure:psi"));
        scaleBy(find("Taker"), 2);
        scaleBy(line(), 3);
        edit([&] { logic("Late", item("Line"), Comparator::Less, 50); });
    }

    UnitPreferences& preferences() const { return opened->part<UnitPreferences>(); }
    UnifiedChannel& find(const char* name) const {
        return *opened->part<UnifiedChannelModel>().findByName(name);
    }
    UnifiedChannel& line() const { return find("Line"); }
    void scaleBy(UnifiedChannel& channel, double factor) const {
        const SetupUndoScope scope(*opened, "Scale");
        scaleChannel(channel, [&] { setSensorMultiplier(*unshareSensor(*channel.item()), factor); });
    }
    double valueOf(const char* name) const {
        setCurrentValue(*find("Oil").setupChannel(), pressure);
        return getCurrentValue(*opened->findChannelItem(name)->getChannel()).toDouble();
    }
    /// How far each limit is reached, and what the channel makes that takes the value in other units.
    std::vector<double> deeds() const {
        UnifiedChannel& shown = line();
        const char* const compared = shown.sensorItem()->getTid() == TID_BIT_STRING ? "Line:Value" : "Line";
        const Item bar = getPageItem(*opened, 1)->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, GAUGE_VT_BAR);
        std::vector<double> all{valueOf(compared) / bar->getValueOr<double>(VID_MAX, 0)};
        for (const auto& [logic, input] :
             {std::pair("Low", compared), std::pair("Late", compared), std::pair("Smooth Low", "Smooth")})
            all.push_back(valueOf(input) /
                          conditionOf(opened->findChannelItem(logic))->getValueOr<double>(VID_DOUBLE, 0));
        all.push_back(valueOf("Taker") / valueOfTaker);
        return all;
    }

    std::shared_ptr<::Setup> opened = setup;
    static constexpr double valueOfTaker = 2 * 0.145037738 * 50;
};

} // namespace

TEST(ComparedNumbers, MeanTheSameWhateverConversionTheChannelHadMeanwhile) {
    for (unsigned seed = 1; seed <= 30 && !testing::Test::HasFailure(); ++seed) {
        std::mt19937 random(seed);
        const auto pick = [&](const auto& all) { return all[random() % std::size(all)]; };
        const auto pickUnits = [&] {
            return UnitID::fromText(pick(std::array{"pressure:kPa", "pressure:bar", "pressure:psi"}));
        };
        ComparedLine car;
        const std::pair<const char*, std::function<void()>> edits[] = {
            {"Function", [&] { convertChannel(car.line(), ScalingKind::Function); }},
            {"Text", [&] { convertChannel(car.line(), ScalingKind::Text); }},
            {"Linear", [&] { convertChannel(car.line(), ScalingKind::Linear); }},
            {"preference", [&] { car.preferences().setUnits(pickUnits()); }},
            {"input's own units",
             [&] {
                 UnifiedChannel& oil = car.find("Oil");
                 oil.setSensorUnits(oil.sensorUnits().isEmpty() ? UnitID::fromText("pressure:kPa")
                                                                : UnitID());
             }},
            {"input units",
             [&] {
                 if (car.line().sensorItem()->getTid() != TID_BIT_STRING)
                     car.line().setInputUnits(random() % 3 ? pickUnits() : UnitID());
             }},
            {"reopen", [&] { car.opened = car.opened->clone(); }},
        };
        std::string trail = "Seed " + std::to_string(seed);
        for (int step = 0; step < 12; ++step) {
            const auto& [name, run] = pick(edits);
            run();
            trail += std::string(" > ") + name;
            const double times = car.line().sensorItem()->getTid() == TID_SCALAR ? 3 : 1;
            EXPECT_THAT(car.deeds(), testing::Each(testing::DoubleNear(times * pressure / 50, 1e-3)))
                << trail;
        }
    }
}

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
