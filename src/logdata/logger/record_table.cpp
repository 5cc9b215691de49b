/*
 * Works out which records the logger writes for a setup, and what they cost. The constructor
 * collects CAN sources and then inputs into `logged`, where `add` keeps ids unique; what finds no
 * place is noted in `leftOut` and counted in `losses` for `warnings`. From `logged`, `schedule`
 * makes the timetable, and `runTime` tells how long the memory lasts. Ids of messages and GPS data
 * also encode their length, so these ranges and `LogRecord::byteCount` must change together.
 */
#include "logdata/logger/record_table.h"

#include <algorithm>
#include <array>
#include <numeric>

#include "framework/base/translate.h"
#include "logdata/logger/logger_channel.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/rate_code.h"

namespace {

/// The first id of each kind of record.
namespace FirstRecordId {
constexpr unsigned Analogue = 0x0100;
constexpr unsigned Speed = 0x0200;
constexpr unsigned CanSignal = 0x0300;
constexpr unsigned BusSource = 0x0500;
constexpr unsigned DudazOnFirstPort = 0x0800;
constexpr unsigned DudazOnOtherPort = 0x0900;

// Gives a bus 8 blocks of 0x100 ids, for lengths of 1 to 8 bytes. Bus 1 with 3 bytes gets 0x0F00 +
// 0x100 * 11 = 0x1A00, from which `byteCount` reads (0x1A & 7) + 1 = 3.
constexpr unsigned canMessage(unsigned bus, unsigned byteCount) {
    return 0x0F00 + 0x100 * (8 * bus + byteCount);
}
constexpr unsigned gps(unsigned byteCount) {
    return 0x2F00 + 0x100 * byteCount;
}
} // namespace FirstRecordId

// Indexed by the number of a `Loss`, so the order must follow that enumeration.
constexpr const char* lossTexts[] = {
    "%0: Too many CAN messages have a log rate. Not logged: %1",
    "%0: The logger takes the first 8 bytes of CAN messages. Signals that aren't logged: %1",
    "%0: The logger doesn't take this port. Signals that aren't logged: %1",
    "%0: Too many have a log rate. Not logged: %1",
};

} // namespace

unsigned LogRecord::byteCount() const {
    const bool tellsSize = (id & 0x3000) != 0;
    return tellsSize ? ((id >> 8) & 7) + 1 : 2;
}

RecordTable::RecordTable(const SetupItemAdaptor& root, CanLogging canLogging)
    : type(displayTypeInfo(root.getItem(EQUIP_JW24, 0).getValueOr<uint16_t>(VID_DISPLAY_TYPE, 0))) {
    const SetupItemAdaptor display = root.getItem(EQUIP_JW24, 0);
    // CAN records come first in `logged`, and `schedule` keeps this order among records of the
    // same period.
    addCanSources(root, canLogging);
    for (const SetupItemAdaptor& bus : root.childRange(EQUIP_EXTERNAL))
        for (const SetupItemAdaptor& source : bus.childRange(TID_SOURCE))
            addInput(source, FirstRecordId::BusSource);
    for (const SetupItemAdaptor& input : display.childRange(TID_A2D))
        addInput(input, FirstRecordId::Analogue);
    for (const SetupItemAdaptor& input : display.childRange(TID_SPEED_SSR))
        addInput(input, FirstRecordId::Speed);
    if (type.hasDudazCAN)
        for (const SetupItemAdaptor& source : display.childRange(TID_DUDAZ_CAN_SOURCE))
            if (source.hasValue(VID_CAN_PORT))
                addInput(source, source.getInteger(VID_CAN_PORT) == 0 ? FirstRecordId::DudazOnFirstPort
                                                                      : FirstRecordId::DudazOnOtherPort);
    if (type.hasUbloxGPS && canLogging == CanLogging::Messages)
        for (const SetupItemAdaptor& source : display.childRange(TID_UBLOX_GPS_SOURCE))
            if (source.hasValue(VID_BYTE_LENGTH))
                addInput(source, FirstRecordId::gps(unsigned(source.getInteger(VID_BYTE_LENGTH))));
}

void RecordTable::addCanSources(const SetupItemAdaptor& root, CanLogging canLogging) {
    // Messages are merged per bus, and become records after the last source, when their byte masks
    // are final.
    std::array<CanMessageGroups, loggedCanBusCount> groups;
    unsigned signalCount = 0;
    for (uint16_t bus = 0; bus < root.itemCount(EQUIP_EXTERNAL); ++bus) {
        for (const SetupItemAdaptor& source : root.getItem(EQUIP_EXTERNAL, bus).childRange(TID_SOURCE)) {
            const std::optional<uint8_t> rate = source.getValueTP<uint8_t>(VID_ABS_RATE);
            if (!rate) continue;
            auto message = canLogging == CanLogging::Messages ? readLoggedCanMessage(source) : std::nullopt;
            if (message) {
                if (bus >= groups.size())
                    leaveOut(*message, Loss::Port, bus);
                else if (!fitsIntoRecord(*message))
                    leaveOut(*message, Loss::Signal, bus);
                else
                    groups[bus].merge(std::move(*message));
            } else if (source.hasValue(VID_CAN_OUTPUT) || source.hasValue(VID_EXT_CAN_OUTPUT)) {
                addOrLeaveOut({uint16_t(FirstRecordId::CanSignal + signalCount++), *rate,
                               LogRecord::Kind::CanSignal, source});
            }
        }
    }
    // Counts on across the buses, so that a bus doesn't start again at 0.
    unsigned messageCount = 0;
    for (unsigned bus = 0; bus < groups.size(); ++bus) {
        addCanMessages(groups[bus], bus, messageCount);
        messageCount += unsigned(groups[bus].messages().size());
    }
}

void RecordTable::addCanMessages(const CanMessageGroups& groups, unsigned bus, unsigned firstNumber) {
    unsigned number = firstNumber;
    for (const CanDbcMessage& message : groups.messages()) {
        const CanByteMask bytes = canMessageByteMask(message);
        // The low byte wraps after 255. Message 256 meets the id of message 0 if both have the
        // same bus and length, and is then left out.
        const auto id = uint16_t(FirstRecordId::canMessage(bus, bytes.count) + uint8_t(number++));
        if (!add({id, *message.rate, LogRecord::Kind::CanMessage, message.signals.front().item, bytes.mask}))
            leaveOut(message, Loss::Message, bus);
    }
}

// A source without a rate or number is passed over, and isn't counted as a loss. Speed input 3
// gets the id 0x0203.
void RecordTable::addInput(const SetupItemAdaptor& source, unsigned firstId) {
    const std::optional<uint8_t> rate = source.getValueTP<uint8_t>(VID_ABS_RATE);
    const std::optional<uint16_t> number = source.getValueTP<uint16_t>(VID_IDNUM);
    if (rate && number) addOrLeaveOut({uint16_t(firstId + *number), *rate, LogRecord::Kind::Input, source});
}

// The first record with an id wins. A rate code above `slowestRate` is lowered to it.
bool RecordTable::add(LogRecord record) {
    if (!takenIds.insert(record.id).second) return false;
    record.rate = std::min(record.rate, LoggerChannel::slowestRate);
    logged.push_back(std::move(record));
    return true;
}

void RecordTable::addOrLeaveOut(LogRecord record) {
    // Taken before the move, which may empty `record.source`.
    const Velmora5::ItemHandle source = record.source.storeItem();
    if (add(std::move(record))) return;
    leftOut.insert(source);
    ++losses[{0, Loss::Input}];
}

// Counts one loss, however many signals the message has. `addCanSources` calls this per source,
// but `addCanMessages` per merged message.
void RecordTable::leaveOut(const CanDbcMessage& message, Loss loss, unsigned bus) {
    for (const CanDbcData& signal : message.signals) leftOut.insert(signal.item.storeItem());
    ++losses[{bus, loss}];
}

quor::StringList RecordTable::warnings() const {
    quor::StringList lines;
    for (const auto& [place, count] : losses) {
        const auto& [bus, loss] = place;
        const quor::String where = loss == Loss::Input ? quor::translate("Inputs") : type.canPortText(bus);
        lines.push_back(quor::translate(lossTexts[size_t(loss)]).arg(where).arg(count));
    }
    return lines;
}

// Since gcd(0, x) is x, the loop can start at 0. Periods of 20 and 50 ms give a step of 10 ms.
// Without records the step is 1, because 0 would keep the loop in `schedule` from ending.
uint16_t RecordTable::stepMs() const {
    uint32_t step = 0;
    for (const LogRecord& record : logged) step = std::gcd(step, ratePeriodMs(record.rate));
    return uint16_t(std::max(step, 1u));
}

// Covers one cycle, after which the pattern repeats. Periods of 20 and 50 ms give a cycle of 100
// ms in 10 steps: the first is due at 5 of them, the second at 2. A step with nothing due still
// gets its end mark, since the marks count the time.
std::vector<uint16_t> RecordTable::schedule() const {
    std::map<uint32_t, std::vector<uint16_t>> idsByPeriod;
    for (const LogRecord& record : logged) idsByPeriod[ratePeriodMs(record.rate)].push_back(record.id);
    uint32_t cycle = 1;
    for (const auto& [period, ids] : idsByPeriod) cycle = std::lcm(cycle, period);

    const uint16_t step = stepMs();
    std::vector<uint16_t> words;
    for (uint32_t time = 0; time < cycle; time += step) {
        for (const auto& [period, ids] : idsByPeriod)
            if (time % period == 0) words.insert(words.end(), ids.begin(), ids.end());
        words.push_back(endOfStep);
    }
    words.push_back(endOfTable);
    return words;
}

// A record of 8 bytes every 50 ms costs 8 * 20 = 160 bytes per second. Ids aren't counted.
uint64_t RecordTable::bytesPerSecond() const {
    uint64_t bytes = 0;
    for (const LogRecord& record : logged) bytes += record.byteCount() * (1000 / ratePeriodMs(record.rate));
    return bytes;
}

std::chrono::seconds RecordTable::runTime() const {
    const uint64_t bytes = bytesPerSecond();
    // Without data the result is 0 seconds, which also avoids a division by zero.
    return std::chrono::seconds(bytes == 0 ? 0 : logMemoryBytes / bytes);
}
