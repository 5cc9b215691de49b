/*
 * Compares a database with the port that is to receive its messages, and collects a warning for
 * each mismatch. The checks of bit rate, CAN FD and J1939 don't depend on each other, so one call
 * can return several warnings. Nothing is changed or refused here.
 */
#include "can/database/lacks_of_bus.h"

#include <algorithm>

#include "can/database/signal_database.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"

using quor::translate;

namespace {

/// 0 when the database doesn't tell it.
uint32_t bitRateOf(const sdb::Database& database) {
    constexpr const char* attribute = "Baudrate";
    // A value set on the database itself wins. Otherwise the default from the attribute's
    // definition applies, as is usual in DBC files.
    const sdb::AttributeValue* rate = database.attributes.find(attribute);
    const auto definition = std::ranges::find(database.attributeDefs, attribute, &sdb::AttributeDef::name);
    if (!rate && definition != database.attributeDefs.end()) rate = &definition->defaultValue;
    const int64_t number = rate ? rate->toInteger() : 0;
    // Some have it in kbit/s, and no bus is that slow.
    const int64_t bitsPerSecond = number <= 1000 ? number * 1000 : number;
    // 500 becomes 500000, and 250000 stays as it is. Zero, negative numbers and rates above
    // 1000000 count as unknown.
    return bitsPerSecond > 0 && bitsPerSecond <= 1000000 ? uint32_t(bitsPerSecond) : 0;
}

} // namespace

TransferLog lacksOfBus(const sdb::Database& database, const CanPortSetup& port) {
    TransferLog lacks;
    const auto add = [&](const quor::String& text) {
        lacks.push_back({quor::logging::Level::Warning, text});
    };
    // Without a port, or with a virtual one, there is nothing to compare, and the log stays empty.
    if (!port || port.isVirtual()) return lacks;
    // An unknown rate gives no warning, since 0 would differ from every real rate.
    if (const uint32_t rate = bitRateOf(database); rate != 0 && rate != port.bitRate())
        add(translate("The database is for %0, and port %1 has %2.")
                .arg(formatBitRate(rate))
                .arg(port.port() + 1)
                .arg(formatBitRate(port.bitRate())));
    const bool hasFd = port.item()->getSetup().getDisplayType().hasCANFD;
    // A data bit rate of 0 means that CAN FD is disabled. Display types without CAN FD get no
    // warning, because its text asks for a setting of CAN FD.
    if (hasFd && port.fdDataBitRate() == 0 &&
        std::ranges::any_of(database.selectedMessages(), &sdb::Message::isCanFd))
        add(translate(
                "The database has CAN FD messages, and CAN FD is disabled on port %0: choose its Data Bit "
                "Rate.")
                .arg(port.port() + 1));
    if (std::ranges::any_of(database.selectedMessages(), &sdb::Message::isJ1939Group))
        add(translate("The database leaves the priority and sender of its J1939 messages open. Port %0 uses "
                      "their IDs as they stand: compare them with those on your bus.")
                .arg(port.port() + 1));
    return lacks;
}
