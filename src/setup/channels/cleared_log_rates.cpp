/*
 * Keeps the log rates of a port's sources as named entries below its connection item, so that they
 * can be looked up by channel name later. Every change reads the entries into a map, edits it and
 * hands the whole map to `writeLogRates`. `keepLogRates` needs the sources, so it has to run
 * before they are removed.
 */
#include "setup/channels/cleared_log_rates.h"

#include "setup/channels/channel_names.h"
#include "setup/model/can_port_items.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"

using quor::RCPtr;
using quor::String;

namespace {

using LogRates = std::map<String, uint8_t>;

LogRates readLogRates(const SetupItem& connection) {
    LogRates rates;
    for (uint32_t index = 0; index < connection.itemCount(TID_GROUP); ++index) {
        const RCPtr<SetupItem> entry = connection.itemAt(TID_GROUP, index);
        // An entry without a rate is left out, so a rate of 0 remains distinct from none.
        if (const auto rate = entry->getValueTP<uint8_t>(VID_ABS_RATE))
            rates[entry->getString(VID_NAME)] = *rate;
    }
    return rates;
}

void writeLogRates(SetupItem& connection, const LogRates& rates) {
    // Without a difference the items aren't touched. Otherwise the map replaces all entries, in
    // the order of the names.
    if (rates == readLogRates(connection)) return;
    connection.deleteItems(TID_GROUP);
    for (const auto& [channel, rate] : rates) {
        const RCPtr<SetupItem> entry = connection.appendItem(TID_GROUP);
        entry->setString(VID_NAME, channel);
        entry->insertValueT<uint8_t>(VID_ABS_RATE, rate);
    }
}

} // namespace

void keepLogRates(Setup& setup, uint32_t port) {
    const RCPtr<SetupItem> connection = getConnectionItem(setup, port);
    const RCPtr<SetupItem> equipment = getCanPortItem(setup, port);
    if (!connection || !equipment) return;
    LogRates rates = readLogRates(*connection);
    for (const RCPtr<SetupItem>& source : equipment->getGroup(TID_SOURCE)->items()) {
        const String channel = channelBaseName(*source);
        // The source decides: its rate overwrites a kept one, and a source without a rate erases
        // it. Names that no source has keep their rates.
        if (const auto rate = source->getValueTP<uint8_t>(VID_ABS_RATE))
            rates[channel] = *rate;
        else
            rates.erase(channel);
    }
    writeLogRates(*connection, rates);
}

LogRates keptLogRates(const Setup& setup) {
    LogRates rates;
    for (uint32_t port = 0; const RCPtr<SetupItem> connection = getConnectionItem(setup, port); ++port)
        rates.merge(readLogRates(*connection));
    return rates;
}

void forgetLogRates(Setup& setup, const std::function<bool(const String& channel)>& isOver) {
    for (uint32_t port = 0; const RCPtr<SetupItem> connection = getConnectionItem(setup, port); ++port) {
        LogRates rates = readLogRates(*connection);
        std::erase_if(rates, [&](const auto& entry) { return isOver(entry.first); });
        writeLogRates(*connection, rates);
    }
}
