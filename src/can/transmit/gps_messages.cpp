/*
 * Builds three CAN messages from constant tables. A row of `gpsMessages` leads to a table of
 * signals, whose rows name the channel, type, byte and scaling. `addGpsMessages` checks the names,
 * then creates the messages and has `addGpsSignal` fill them within one `runAsStep` call.
 */
#include "can/transmit/gps_messages.h"

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"

namespace {

struct GpsSignal {
    const char* channel;
    CanTransmitType type;
    uint16_t byte;
    CanScaling scaling; ///< as in DBC files
    const char* units;
};

constexpr GpsSignal gpsPosition[] = {
    {"GPSi_Latitude", CanTransmitType::FloatBE, 0, {}, "angle:deg"},
    {"GPSi_Longitude", CanTransmitType::FloatBE, 4, {}, "angle:deg"},
};

// With a factor of 0.01, a course of 123.45 degrees is sent as 12345, and 16 bits reach up to
// 655.35.
constexpr GpsSignal gpsOrientation[] = {
    {"GPSi_Speed", CanTransmitType::UInt16BE, 0, {.factor = 0.01}, "speed:mph"},
    {"GPSi_Altitude", CanTransmitType::Int16BE, 2, {}, "distance:ft"},
    {"GPSi_Course", CanTransmitType::UInt16BE, 4, {.factor = 0.01}, "angle:deg"},
    {"GPSi_SatelliteCount", CanTransmitType::UInt8, 6, {}, ""},
};

// The offset lets the year fit in a byte: 2024 is sent as 24. No signal covers byte 4.
constexpr GpsSignal gpsDateTime[] = {
    {"GPSi_Valid", CanTransmitType::UInt8, 0, {}, ""},
    {"GPSi_YearUTC", CanTransmitType::UInt8, 1, {.offset = 2000}, ""},
    {"GPSi_MonthUTC", CanTransmitType::UInt8, 2, {}, ""},
    {"GPSi_DayUTC", CanTransmitType::UInt8, 3, {}, "time:day"},
    {"GPSi_HoursUTC", CanTransmitType::UInt8, 5, {}, "time:hours"},
    {"GPSi_MinutesUTC", CanTransmitType::UInt8, 6, {}, "time:min"},
    {"GPSi_SecondsUTC", CanTransmitType::UInt8, 7, {}, "time:s"},
};

struct GpsMessage {
    const char* baseName;
    quor::CanId id;
    std::span<const GpsSignal> signals;

    // Ports count from 0, but names from 1: port 0 gives "GPSi Position Tx1".
    quor::String nameOn(uint32_t port) const { return quor::String("%0%1").arg(baseName).arg(port + 1); }
};

constexpr GpsMessage gpsMessages[] = {
    {"GPSi Position Tx", quor::CanId::extended(0xA0000), gpsPosition},
    {"GPSi Orientation Tx", quor::CanId::extended(0xA0001), gpsOrientation},
    {"GPSi Date Time Tx", quor::CanId::extended(0xA0002), gpsDateTime},
};

void addGpsSignal(const CanTransmitMsg& message, const GpsSignal& row) {
    auto& channels = message.item()->getSetup().part<UnifiedChannelModel>();
    UnifiedChannel* const channel = channels.findChannel(row.channel, ChannelFlag::Numeric);
    // A setup without this channel just gets no such signal. The others keep their places, as each
    // position comes from its own row.
    if (!channel) return;
    const CanTransmitSignal signal = message.addSignal(-1, row.type);
    signal.setBytePosition(row.byte);
    signal.setScaling(row.scaling);
    signal.setUnits(quor::units::UnitID::fromText(row.units));
    signal.setSourceChannel(channel->firstMatching(ChannelFlag::Numeric)->item());
}

} // namespace

std::vector<CanTransmitMsg> addGpsMessages(Setup& setup, uint32_t port, const quor::String& stepName) {
    // All names are checked before the first message is created, so a taken name leaves the setup
    // as it was.
    for (const GpsMessage& row : gpsMessages)
        if (isNameTaken(setup, TID_OUTPUT, row.nameOn(port)))
            throw quor::Exception(quor::translate("\"%0\" already exists").arg(row.nameOn(port)));
    return runAsStep(setup, stepName, [&] {
        std::vector<CanTransmitMsg> added;
        for (const GpsMessage& row : gpsMessages) {
            added.push_back(CanTransmitMsg::create(setup, port, row.nameOn(port), row.id));
            for (const GpsSignal& signal : row.signals) addGpsSignal(added.back(), signal);
        }
        return added;
    });
}
