/*
 * Checks that a setup without mistakes gives no messages, and that a newly made object gives only
 * those that ask the user to complete it. Each test builds a CheckedSetup, changes it and then
 * reads newMessages. The setups come from the tables of sensor and gauge types, from a list of
 * small examples, and from DBC files that are imported once for receiving and once for sending. A
 * new entry in the tables is thus covered without a change here.
 */
#include <filesystem>

#include "can/database/can_tx_import.h"
#include "can/database/database_setup.h"
#include "can/transmit/can_transmit_msg.h"
#include "checks/checked_setup.h"
#include "features/logic/logic_channel_info.h"
#include "gauges/gauge_model.h"
#include "gauges/types/gauge_types.h"
#include "screens/screen_page.h"
#include "setup/sensors/maths_sensor.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"
#include "support/ui_thread.h"

using quor::CanId;
using quor::units::UnitID;
using testing::AnyOf;
using testing::Each;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

/// Users only read the messages of Setup Check if there are none about things that work.
class ToldFaults : public UiThread {};

TEST_F(ToldFaults, AreNoneInNewObjectsWithAnInput) {
    // These messages ask for something that a new object can't have yet. Each(needsMore) also
    // accepts an empty list, so silence passes as well.
    const auto needsMore =
        AnyOf(HasSubstr("does not have a reset source"), HasSubstr("is not a raw CAN source"),
              HasSubstr("does not use any inputs"), HasSubstr("calculates per second"),
              HasSubstr("nothing triggers Up, Down and Select"), HasSubstr("Graphic missing"),
              HasSubstr("Animation file has not been set"), HasSubstr("Missing Input "));
    for (const uint16_t display : {DISPLAY_JW6, DISPLAY_QHW_43, DISPLAY_KLX_JW7}) {
        CheckedSetup s(display);
        const CanSetupSignal speed = s.received("Speed");
        s.edit([&] {
            speed.place().setBitLength(16);
            speed.scaling().setUnits(UnitID::fromText("speed:km/h"));
        });
        const auto expectSilence = [&](const std::string& name, const std::function<void()>& add) {
            SCOPED_TRACE(displayTypeInfo(display).name + ": " + name);
            s.edit(add);
            EXPECT_THAT(s.newMessages(*s.setup), Each(needsMore));
            // Takes the new object away again, so that the next type is checked beside Speed
            // alone. This needs edit to make a single step of the history, whatever add does.
            s.history.undo();
        };
        for (const SensorTypeInfo& type : sensorTypeTable()) {
            // Users can't create channels of these kinds.
            if (type.page.empty() || !s.setup->getDisplayType().supportsSensor(type.tid)) continue;
            const std::string name = "New " + std::string(type.name);
            expectSilence(name, [&] {
                // An alarm needs a condition, so it is made as the comparison Speed > 0 instead of
                // through channel.
                if (type.tid == TID_ALARM)
                    s.logic(name.c_str(), s.item("Speed"), Comparator::Greater, 0);
                else
                    s.channel(type.tid, name.c_str(), s.item("Speed"));
            });
        }
        for (const GaugeType& type : gaugeTypes()) {
            if (!type.make || !s.setup->getDisplayType().supportsGauge(type.code)) continue;
            expectSilence(type.title().toUtf8(), [&] {
                GaugeModel& page = s.setup->part<Screen>().page(1)->gaugeModel();
                const auto gauge = page.createGauge(type.code, {10, 10, 100, 100});
                if (type.code != GAUGE_GRAPH && type.code != GAUGE_MENU)
                    gauge->setInputChannel(s.item("Speed")->getChannel());
            });
        }
    }
}

TEST_F(ToldFaults, AreNoneInSoundSetups) {
    using enum Comparator;
    using S = CheckedSetup;
    const auto send = [](S& s, const char* name, const CheckedSetup::Item& channel) {
        // Each message gets the identifier 5, so two calls for one setup make two messages that
        // share it.
        const auto message = CanTransmitMsg::create(*s.setup, 0, name, CanId(5));
        message.setFormat(CanTransmitFormat::Dbc);
        return message.addChannelSignals(-1, std::array{channel}).front();
    };
    const std::pair<const char*, std::function<void(S&)>> setups[] = {
        {"signals that share bits",
         [](S& s) {
             // If A starts at bit 0, its 12 bits end at bit 11, so B from bit 8 shares four of
             // them.
             s.received("A").place().setBitLength(12);
             s.received("B").place().setBitOffset(8);
         }},
        {"identifiers of both kinds",
         [](S& s) {
             // CAN keeps standard and extended identifiers apart, so the same number in both kinds
             // is no clash.
             s.received("A").setCanId(CanId::standard(0x123));
             s.received("B").setCanId(CanId::extended(0x123));
         }},
        {"messages that their first bytes tell apart",
         [&](S& s) {
             send(s, "First", s.scalar("A"));
             send(s, "Second", s.scalar("B"));
         }},
        {"sent bits without a channel",
         [&](S& s) {
             send(s, "Out", s.scalar("A")).message().addSignal();
             send(s, "Sum", s.scalar("B")).changeType(CanTransmitType::Crc);
         }},
        {"a sensor with its own supply",
         [](S& s) { setSensorMultiplier(*S::sensorOf(s.scalar("Oil", s.item("Analogue 1"))), 2.5); }},
        {"an alarm that latches",
         [](S& s) {
             LogicChannelInfo(s.logic("Hot", s.scalar("A"), Greater, 1)->getChannel()).setLatch(true);
         }},
        {"a value that is computed and compared",
         [](S& s) { s.logic("Hour", s.channel(TID_TIME_OF_DAY, "Clock"), Equal, 3600); }},
        {"LEDs of two rules",
         [](S& s) {
             s.ledRule("Shift");
             s.ledRule("Pit");
         }},
        {"a formula with several units",
         [](S& s) {
             s.received("Oil").scaling().setUnits(UnitID::fromText("pressure:bar"));
             s.channel(TID_MATHS, "Margin", s.item("Oil"))
                 ->setReference(2, s.received("Limit").channelItem());
             // $1 is the Oil that channel was given, and $2 the Limit set as reference 2. Here,
             // only Oil has been given a unit.
             setMathScript(S::sensorOf(s.item("Margin")).get(), "$1 - $2");
         }},
        {"a gauge that is hidden",
         [](S& s) { s.gauge(GAUGE_VALUE, "Oil", s.scalar("A"))->insertValueT<bool>(VID_VISIBLE, false); }},
    };
    for (const auto& [name, make] : setups) {
        // Each example starts from a setup of its own, as several of them use the names A and B.
        S s(DISPLAY_JW6);
        s.edit([&] { make(s); });
        EXPECT_THAT(s.newMessages(*s.setup), IsEmpty()) << name;
    }
}

TEST_F(ToldFaults, AreNoneInPublicDatabases) {
    std::vector<std::filesystem::path> files{std::string(canmatrixFolder) + "j1939.dbc"};
    // With an error code, a folder that can't be opened gives an iterator at its end instead of an
    // exception, so only j1939.dbc is checked then.
    std::error_code isMissing;
    for (const auto& each : std::filesystem::directory_iterator(DBC_SAMPLES, isMissing))
        files.push_back(each);
    for (const std::filesystem::path& file : files) {
        SCOPED_TRACE(file);
        // Received and sent signals go to separate setups, so that a message can be traced to one
        // kind of import.
        CheckedSetup received(DISPLAY_JW6), sent(DISPLAY_JW6);
        ImportDbcModel model;
        model.load(file.string());
        ImportDbc(model, 0, ImportDbcMode::Import, {nullptr, "Import", received.setup}).run();
        EXPECT_THAT(received.newMessages(*received.setup), IsEmpty());

        validateTxSignals(model, *sent.setup);
        CanTxImport{model, 0, {nullptr, "Import", sent.setup}, CanTransmitFormat::Dbc}.run();
        // A file may itself hold signals that overlap or don't fit the length of their message.
        // Sending may report that, whereas receiving above has to stay silent.
        EXPECT_THAT(sent.newMessages(*sent.setup),
                    Each(AnyOf(HasSubstr("overlap on message"), HasSubstr("exceeds DLC"))))
            << "faults of the files";
    }
}

} // namespace
