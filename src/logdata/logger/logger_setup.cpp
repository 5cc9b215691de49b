/*
 * Keeps the logger's settings in a single gauge on the page for all screens, and exchanges them
 * and the log rates with an archive. Getters look the gauge up by its name; setters make it if
 * necessary, inside their own undo scope. The setters of the ways to start also clear the values
 * of the other ways, so the order of calls matters when loading. `serialize` loads the settings
 * and then the rates as one step, and gathers warnings about entries that it can't use.
 */
#include "logdata/logger/logger_setup.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"
#include "framework/serial/archive/archive_errors.h"
#include "logdata/logger/logger_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/rate_code.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"

using quor::Archive;
using quor::String;
using quor::translate;

namespace {

// The gauge is found by this name. A gauge that was made without it would not be found again, and
// the next edit would add another one.
constexpr const char* loggerItemName = "LOGGER";

struct LogTriggerKind {
    LoggerSetup::Trigger trigger;
    const char* element;
    const char* stepName;

    uint16_t number() const { return static_cast<uint16_t>(trigger); }
};

// The order counts when an archive contains several triggers: a start or stop trigger is loaded
// after the single trigger and clears it. `setTrigger` needs an entry here for each value of
// `Trigger`.
constexpr LogTriggerKind logTriggerKinds[] = {
    {LoggerSetup::Trigger::Single, "single_trigger", "Set single log trigger channel"},
    {LoggerSetup::Trigger::Start, "start_trigger", "Set start log trigger channel"},
    {LoggerSetup::Trigger::Stop, "stop_trigger", "Set stop log trigger channel"},
};

void storeLogRates(Setup& setup, Archive& archive) {
    const quor::ArchiveScope list("channels", archive);
    // The slowest come first because channels can share sources. If A reads x (code 9) and y (code
    // 3), and B reads only y, then A has 9 and B has 3. Loading A sets both to 9, and B then sets
    // y back to 3; the other order would leave y at 9.
    for (const auto& [channel, code] : listLogged(LoggerChannel::listAll(setup))) {
        if (code > LoggerChannel::slowestRate) continue;
        String name = channel.name();
        String rate = rateText(code);
        const quor::ArchiveScope element("channel", archive);
        archive.serializeElement("name", name);
        archive.serializeElement("rate", rate);
    }
}

/// Loads a flag. Returns false if it is missing or invalid. An invalid flag adds a warning.
bool loadFlag(Archive& archive, const char* element, bool& isOn, quor::StringList& warnings) {
    // Catches the error here, so that one bad flag doesn't end the whole loading.
    try {
        return archive.serializeElement(element, isOn);
    } catch (const quor::ArchiveException& error) {
        warnings.push_back(String("%0: %1").arg(element).arg(error.message()));
        return false;
    }
}

/// Returns the same text for "100Hz" and "100 hz".
String withoutBlanks(String text) {
    text.Replace(String(" "), String());
    return text.lower();
}

void loadLogRates(Setup& setup, Archive& archive, quor::StringList& warnings) {
    const quor::ArchiveScope list("channels", archive);
    if (!list) return;
    const std::vector<LogRateChoice> choices = logRateChoices();
    // The model is held during the loop, since it is built again whenever nobody holds it.
    const auto outputs = setup.part<UnifiedChannelModel>().getChannelFilterModel(FilterWord::Outputs);
    for (quor::ArchiveSection element("channel", archive); element.next();) {
        String name;
        String rate;
        archive.serializeElement("name", name);
        archive.serializeElement("rate", rate);
        Channel* const channel = outputs->findByName(name);
        const LoggerChannel logged(channel);
        // An empty `logged` has two causes, and `channel` tells them apart: it is null if the name
        // is unknown, and set if the display can't log the channel.
        if (!logged) {
            warnings.push_back((channel ? translate("Channel '%0' isn't logged: the display can't log it.")
                                        : translate("Channel '%0' isn't logged: it isn't in the setup."))
                                   .arg(name));
            continue;
        }
        // The choices include the one for not logged, so an entry can also end the logging of a
        // channel.
        const auto choice = std::ranges::find_if(choices, [&](const LogRateChoice& each) {
            return withoutBlanks(each.text) == withoutBlanks(rate);
        });
        if (choice != choices.end())
            logged.setRate(choice->code);
        else if (logged.rate() <= LoggerChannel::slowestRate)
            warnings.push_back(
                translate("Channel '%0' keeps its log rate: \"%1\" is no rate.").arg(name).arg(rate));
        else
            warnings.push_back(
                translate("Channel '%0' isn't logged: \"%1\" is no rate.").arg(name).arg(rate));
    }
}

/// Finds a channel by the name of one of its items, or else by the name that the user sees.
LoggerSetup::Item findLogTriggerItem(Setup& setup, const String& name) {
    if (name.empty()) return nullptr;
    if (const LoggerSetup::Item item = setup.findChannelItem(name)) return item;
    const Channel* const channel = setup.part<UnifiedChannelModel>().findChannel(name, FilterWord::Outputs);
    return channel ? channel->item() : nullptr;
}

} // namespace

bool LoggerSetup::hasLogger() const {
    // The page must exist too, since the other methods use it without a check.
    return setup && setup->getDisplayType().hasLogging && getPageItem(*setup, PAGE_ALL_SCREENS);
}

LoggerSetup::Item LoggerSetup::loggerItem() const {
    if (!hasLogger()) return nullptr;
    return getPageItem(*setup, PAGE_ALL_SCREENS)->findLocalUtf8(TID_GAUGE, VID_NAME, loggerItemName);
}

LoggerSetup::Item LoggerSetup::makeLoggerItem() const {
    if (!hasLogger()) return nullptr;
    Item item = loggerItem();
    if (!item) item = getPageItem(*setup, PAGE_ALL_SCREENS)->appendItem(TID_GAUGE);
    item->changeValueT<uint16_t>(VID_GAUGE, GAUGE_LOGGER);
    item->changeString(VID_NAME, loggerItemName);
    return item;
}

bool LoggerSetup::isLogAlways() const {
    const Item item = loggerItem();
    return item && item->getBool(VID_BOOL, false);
}

void LoggerSetup::setLogAlways(bool isOn) const {
    if (!hasLogger()) return;
    // The scope starts before the gauge is made, so that one undo also removes a new gauge.
    const SetupUndoScope scope(*setup, translate("Set Log Always"));
    const Item item = makeLoggerItem();
    // Off is stored as a missing value, which `isLogAlways` reads as false and `store` leaves out.
    if (isOn)
        item->changeValueT<uint8_t>(VID_BOOL, 1);
    else
        item->deleteValue(VID_BOOL);
    for (const LogTriggerKind& kind : logTriggerKinds) item->setReference(kind.number(), nullptr);
}

bool LoggerSetup::isLoopLogging() const {
    const Item item = loggerItem();
    return item && item->getBool(VID_LOOP_LOG_ENABLED, false);
}

void LoggerSetup::setLoopLogging(bool isOn) const {
    if (!hasLogger()) return;
    const SetupUndoScope scope(*setup, translate("Set Loop Logging"));
    // Off is stored as 0 here, so that `store` writes it and loading can turn the setting off.
    makeLoggerItem()->changeValueT<uint8_t>(VID_LOOP_LOG_ENABLED, isOn);
}

LoggerSetup::Item LoggerSetup::trigger(Trigger which) const {
    const Item item = loggerItem();
    return item ? item->getReference(static_cast<uint16_t>(which)) : nullptr;
}

std::optional<LostChannel> LoggerSetup::lostTrigger(Trigger which) const {
    const Item item = loggerItem();
    return item ? findLostChannel(*item, static_cast<uint16_t>(which)) : std::nullopt;
}

void LoggerSetup::setTrigger(Trigger which, const Item& channel) const {
    if (!hasLogger()) return;
    const LogTriggerKind& chosen = *std::ranges::find(logTriggerKinds, which, &LogTriggerKind::trigger);
    const SetupUndoScope scope(*setup, translate(chosen.stepName));
    const Item item = makeLoggerItem();
    item->deleteValue(VID_BOOL);
    item->setReference(chosen.number(), channel);
    // Single excludes Start and Stop, but these two belong together: setting Start clears Single
    // and keeps Stop, and setting Single clears both. This also happens if `channel` is null.
    for (const LogTriggerKind& other : logTriggerKinds)
        if ((other.trigger == Trigger::Single) != (which == Trigger::Single))
            item->setReference(other.number(), nullptr);
}

RecordTable LoggerSetup::recordTable() const {
    return RecordTable(hasLogger() ? setup->getRoot()->storeItem() : nullptr, CanLogging::Messages);
}

bool LoggerSetup::lacksStart(const RecordTable& table) const {
    // A stop trigger alone doesn't count, since `hasTrigger` looks only at Single and Start.
    return hasLogger() && !isLogAlways() && !hasTrigger() && !table.records().empty();
}

bool LoggerSetup::lacksChannels(const RecordTable& table) const {
    // An empty table shows that no channel has a rate only if it is complete.
    return hasLogger() && (isLogAlways() || hasTrigger()) && table.records().empty() && table.isComplete();
}

quor::RCPtr<SetupNode> LoggerSetup::location() const {
    return hasLogger() ? getPageItem(*setup, PAGE_ALL_SCREENS)->findGroup(TID_GAUGE) : nullptr;
}

quor::StringList LoggerSetup::serialize(Archive& archive) const {
    if (!setup) throw quor::Exception("LoggerSetup::serialize: Setup not set");
    if (!hasLogger()) return {};
    if (!archive.isLoading()) {
        store(archive);
        return {};
    }
    return runAsStep(*setup, translate("Load log setup"), [&] {
        quor::StringList warnings;
        loadSettings(archive, warnings);
        loadLogRates(*setup, archive, warnings);
        return warnings;
    });
}

void LoggerSetup::store(Archive& archive) const {
    // Writes only values that exist, so that loading leaves the others unchanged.
    if (const Item item = loggerItem()) {
        if (auto isOn = item->getValueTP<bool>(VID_BOOL)) archive.serializeElement("log_always", *isOn);
        if (auto isOn = item->getValueTP<bool>(VID_LOOP_LOG_ENABLED))
            archive.serializeElement("loop_logging", *isOn);
        for (const LogTriggerKind& kind : logTriggerKinds)
            if (String name = getReferenceName(*item, kind.number()); !name.empty())
                archive.serializeElement(kind.element, name);
    }
    storeLogRates(*setup, archive);
}

void LoggerSetup::loadSettings(Archive& archive, quor::StringList& warnings) const {
    // Starts with the present state, which a missing or invalid flag then keeps.
    bool isAlways = isLogAlways();
    if (loadFlag(archive, "log_always", isAlways, warnings) && isAlways) setLogAlways(true);
    // Doesn't call `setLogAlways(false)`, which would also remove triggers that the archive may
    // not mention.
    if (const Item item = loggerItem(); item && !isAlways) item->deleteValue(VID_BOOL);

    bool isLoop = false;
    if (loadFlag(archive, "loop_logging", isLoop, warnings)) setLoopLogging(isLoop);

    // Comes after the flag for log always, since `setTrigger` deletes that value: if the archive
    // has both, the trigger wins. A missing or unknown name changes nothing here.
    for (const LogTriggerKind& kind : logTriggerKinds) {
        String name;
        archive.serializeElement(kind.element, name);
        if (const Item channel = findLogTriggerItem(*setup, name))
            setTrigger(kind.trigger, channel);
        else if (!name.empty())
            warnings.push_back(translate("%0: there is no channel '%1'.").arg(kind.element).arg(name));
    }
}
