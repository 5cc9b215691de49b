/*
 * Writes the rates of channels to a session file, and applies such a file to the channels of a
 * setup, which it matches by name. `bytesFor` stores the slowest channels first, and `open` and
 * `apply` keep this order, so that channels which share sources get their rates back.
 */
#include "logdata/logger/logger_setup_file.h"

#include <map>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_names.h"
#include "setup/store/file_problem.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

std::vector<char> LoggerSetupFile::bytesFor(std::span<const LoggerChannel> channels) {
    const Velmora5::Session file;
    SetupItemAdaptor logger = Velmora5::appendItem(file.root(), TID_JWXX_LOGGER);
    for (const auto& [channel, rate] : listLogged(channels)) {
        SetupItemAdaptor entry = logger.appendItem(TID_OUTPUT);
        if (!entry) throw quor::Exception(file.lastErrorString());
        entry.setString(VID_NAME, channel.storedName());
        entry.insertValueT<uint8_t>(VID_ABS_RATE, rate);
    }
    return file.toBytes();
}

LoggerSetupFile LoggerSetupFile::open(const quor::String& path) {
    Velmora5::Session file;
    if (file.openFile(path, Velmora5::FileReading::Whole) != VM5_ERROR_NONE)
        throw quor::Exception(describeFileProblem(file, path));
    LoggerSetupFile result;
    const SetupItemAdaptor logger = Velmora5::getItemAt(file.root(), TID_JWXX_LOGGER, 0);
    // An entry without a rate counts as not logged, so `apply` ends the logging of its channel.
    for (const SetupItemAdaptor& entry : logger.childRange(TID_OUTPUT))
        result.entries.push_back(
            {entry.getString(VID_NAME), entry.getValueOr<uint8_t>(VID_ABS_RATE, LoggerChannel::notLogged)});
    // Refuses a file without entries, because `LoggerChannelModel::load` would clear the rates and
    // set none.
    if (result.entries.empty())
        throw quor::Exception(quor::translate("File does not contain a logger setup."));
    return result;
}

void LoggerSetupFile::apply(std::span<const LoggerChannel> channels) const {
    // `emplace` keeps the first channel for a name, so a later channel with the same name isn't
    // found by it.
    std::map<quor::String, const LoggerChannel*> firstByName;
    for (const LoggerChannel& channel : channels) {
        firstByName.emplace(channel.storedName(), &channel);
        firstByName.emplace(channel.name(), &channel);
    }
    for (const Entry& entry : entries) {
        // The name has a suffix if the channel had texts in the setup that the file comes from.
        auto found = firstByName.find(entry.name);
        // The full name is tried first, so that a channel whose own name ends like the suffix is
        // preferred.
        if (found == firstByName.end())
            found = firstByName.find(withoutSuffix(entry.name, ChannelSuffix::value));
        if (found != firstByName.end()) found->second->setRate(entry.rate);
    }
}
