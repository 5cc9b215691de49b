/*
 * Imitates a GPS receiver that speaks the UBX protocol. `feed` collects the bytes sent to it into
 * `frame`, and a complete frame with a correct checksum is answered. Answers gather in `output`,
 * together with the position and satellite reports that `tick` adds once a message has enabled
 * them. `takeOutput` hands over all of this and empties it. `tick` has to be called regularly, as
 * it also gives up frames that were never completed.
 */
#include "sim/feed/sim_gps_receiver.h"

#include <algorithm>

#include "framework/models/variant.h"

namespace {

namespace Ubx {

constexpr std::string_view sync = "\xB5\x62";
// The class, the id and two bytes for the payload's length. The sync bytes aren't counted, because
// `frame` doesn't contain them.
constexpr size_t headerSize = 4;
constexpr size_t checksumSize = 2;

// The class and the id of each message.
constexpr uint16_t navPvt = 0x0107;
constexpr uint16_t navSat = 0x0135;
constexpr uint16_t ackNak = 0x0500;
constexpr uint16_t ackAck = 0x0501;
constexpr uint16_t cfgPrt = 0x0600;
constexpr uint16_t cfgMsg = 0x0601;
constexpr uint16_t cfgInf = 0x0602;
constexpr uint16_t cfgRate = 0x0608;
constexpr uint16_t cfgCfg = 0x0609;

// Both sums wrap at 256, as the protocol demands. The second depends on the order of the bytes: 01
// 02 gives 03 04.
std::string checksum(std::string_view bytes) {
    uint8_t sum = 0, sumOfSums = 0;
    for (const char byte : bytes) {
        sum += uint8_t(byte);
        sumOfSums += sum;
    }
    return {char(sum), char(sumOfSums)};
}

struct Field {
    size_t offset;
    size_t size;
    int64_t value; ///< only its lowest `size` bytes are written
};

/// Returns a payload with these fields. All other bytes are 0.
std::string payload(size_t size, std::initializer_list<Field> fields) {
    std::string bytes(size, '\0');
    // The lowest byte comes first, so 0x8C0 in 4 bytes becomes C0 08 00 00. Fields must lie within
    // `size`, which isn't checked here.
    for (const Field& field : fields)
        for (size_t index = 0; index < field.size; ++index)
            bytes[field.offset + index] = char(field.value >> 8 * index);
    return bytes;
}

} // namespace Ubx

int64_t truncated(double value) {
    return quor::Variant(value).toInt64();
}

} // namespace

SimGpsReceiver::SimGpsReceiver(Time now)
    : portConfig(Ubx::payload(20,
                              {
                                  {0, 1, 1},      // port
                                  {4, 4, 0x8C0},  // 8 bits, no parity, 1 stop bit
                                  {8, 4, 115200}, // baud
                                  {12, 2, 1},     // UBX in
                                  {14, 2, 1},     // and out
                              })),
      frameStart(now),
      lastPeriod(now) {}

void SimGpsReceiver::setInput(uint16_t input, double value) {
    // Inputs that the receiver doesn't have are ignored.
    if (input < inputs.size()) inputs[input] = value;
}

void SimGpsReceiver::feed(std::string_view bytes, Time now) {
    for (const char byte : bytes) {
        // Moves on with each byte until the first one is stored after the sync bytes, so the
        // timeout in `tick` counts from the start of the header.
        if (frame.empty()) frameStart = now;
        receive(byte);
    }
}

void SimGpsReceiver::receive(char byte) {
    // Until both sync bytes have come in succession, bytes are compared but not stored.
    if (syncBytesSeen < Ubx::sync.size()) {
        syncBytesSeen = byte == Ubx::sync[syncBytesSeen] ? syncBytesSeen + 1 : 0;
        return;
    }
    frame += byte;
    if (frame.size() < Ubx::headerSize) return;
    // The length has its lower byte first: 14 00 is a payload of 20 bytes, and the frame is
    // complete at 4 + 20 + 2 = 26. Bytes arrive one by one, so the size can't skip this number.
    const size_t length = uint8_t(frame[2]) | uint8_t(frame[3]) << 8;
    if (frame.size() == Ubx::headerSize + length + Ubx::checksumSize) finishFrame();
}

void SimGpsReceiver::finishFrame() {
    // `takeOutput` also calls this with an unfinished or empty frame. The size test keeps the
    // subtraction from wrapping below 0.
    if (frame.size() >= Ubx::headerSize + Ubx::checksumSize &&
        frame.ends_with(Ubx::checksum(std::string_view(frame).substr(0, frame.size() - Ubx::checksumSize))))
        answer(uint8_t(frame[0]) << 8 | uint8_t(frame[1]));
    // Also done after a wrong checksum, so that the search for sync bytes starts again.
    syncBytesSeen = 0;
    frame.clear();
}

void SimGpsReceiver::answer(uint16_t message) {
    switch (message) {
        case Ubx::cfgPrt:
            // A request without a payload just asks for the settings. One with a payload replaces
            // them, and the answer then contains the new ones.
            if (frame.size() >= Ubx::headerSize + portConfig.size())
                portConfig = frame.substr(Ubx::headerSize, portConfig.size());
            writeUbx(Ubx::ackAck);
            return writeUbx(Ubx::cfgPrt, portConfig);
        case Ubx::cfgMsg:
            // Any message of this kind starts the reports, whatever its payload says.
            navEnabled = true;
            [[fallthrough]];
        case Ubx::cfgInf:
        case Ubx::cfgRate:
        case Ubx::cfgCfg:
            return writeUbx(Ubx::ackAck);
        default:
            return writeUbx(Ubx::ackNak);
    }
}

void SimGpsReceiver::writeUbx(uint16_t message, std::string_view payload) {
    // The fields of one byte keep only the lower half of what they get, so 0x0107 is written as 01
    // 07. The checksum covers header and payload but not the sync bytes.
    std::string checked = Ubx::payload(
        Ubx::headerSize, {{0, 1, message >> 8}, {1, 1, message}, {2, 2, int64_t(payload.size())}});
    checked += payload;
    output += Ubx::sync;
    output += checked + Ubx::checksum(checked);
}

void SimGpsReceiver::tick(Time now) {
    constexpr auto period = std::chrono::milliseconds(50);
    const auto periods = (now - lastPeriod) / period;
    if (periods < 1) return;
    // Advances by whole periods, so the remainder isn't lost: after 130 ms it moves by 100 ms, and
    // 30 ms count towards the next period. However many periods have passed, the reports are
    // written once.
    lastPeriod += periods * period;
    // A frame whose end got lost would otherwise swallow the bytes of the next ones.
    if (now - frameStart > std::chrono::seconds(1)) {
        frameStart = now;
        syncBytesSeen = 0;
        frame.clear();
    }
    if (!navEnabled) return;
    writeUbx(Ubx::navPvt, positionReport());
    writeUbx(Ubx::navSat, satelliteReport());
}

std::string SimGpsReceiver::takeOutput() {
    std::string taken = std::exchange(output, {});
    // Taking output also ends a frame that is still being received. If nothing was taken, the
    // frame goes on.
    if (!taken.empty()) finishFrame();
    return taken;
}

int64_t SimGpsReceiver::whole(Input input) const {
    return truncated(inputs[input]);
}

std::string SimGpsReceiver::positionReport() const {
    // Converts feet to millimetres. Both height fields get the same number, as if the sea were
    // level with the ellipsoid.
    const int64_t millimetres = truncated(inputs[Height] / 0.00328084);
    return Ubx::payload(92, {
                                {4, 2, truncated(inputs[Year] + 2000)},
                                {6, 1, whole(Month)},
                                {7, 1, whole(Day)},
                                {8, 1, whole(Hour)},
                                {9, 1, whole(Minute)},
                                {10, 1, whole(Second)},
                                {20, 1, inputs[Fix] != 0 ? 3 : 0},
                                {23, 1, whole(Satellites)},
                                {24, 4, whole(Longitude)},
                                {28, 4, whole(Latitude)},
                                {32, 4, millimetres}, // above the ellipsoid
                                {36, 4, millimetres}, // above the sea
                                {40, 4, whole(HorizontalAccuracy)},
                                {44, 4, whole(VerticalAccuracy)},
                                {60, 4, truncated(inputs[Speed] / 0.223694)},
                                {64, 4, truncated(inputs[Heading] * 1000)},
                                {68, 4, 1}, // the accuracy of the speed
                                {72, 4, 1}, // and of the heading
                            });
}

std::string SimGpsReceiver::satelliteReport() const {
    // At most 31 satellites are reported, in blocks of 12 bytes after a header of 8, so the report
    // has no more than 380 bytes.
    const int count = std::min<uint8_t>(uint8_t(whole(Satellites)), 31);
    std::string report = Ubx::payload(8, {{4, 1, 1}, {5, 1, count}});
    // The azimuths are spread evenly and stay below 360 degrees: 4 satellites are at 120, 180, 240
    // and 300.
    for (int number = 1; number <= count; ++number) {
        report += Ubx::payload(12, {
                                       {1, 1, number},
                                       {2, 1, truncated(inputs[SignalStrength] / 10)},
                                       {3, 1, 45},                                 // elevation
                                       {4, 2, (number * 360 + 360) / (count + 2)}, // azimuth
                                       {8, 4, 31},                                 // locked, used and healthy
                                   });
    }
    return report;
}
