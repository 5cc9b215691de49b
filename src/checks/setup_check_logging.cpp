#include "checks/setup_check_logging.h"

#include <algorithm>
#include <iterator>

#include "framework/base/translate.h"
#include "logdata/logger/logger_channel.h"
#include "logdata/logger/logger_setup.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"

using quor::translate;

void SetupCheckLogging::run() {
    if (model.mayRepair()) followChannels();
    checkTriggers();
}

void SetupCheckLogging::followChannels() {
    Setup& setup = model.getSetup();
    const SetupUndoScope scope(setup, SetupUndoScope::Mode::Amend); // the list stays as it is until its end
    std::vector<Item> due;
    for (const quor::RCPtr<SetupGroup>& group : getChannelGroups(setup))
        std::ranges::copy(dueItems(group), std::back_inserter(due));
    // All sources are among them then, and whoever is logged has a rate.
    if (setup.isInitialized() && areAllDue())
        std::erase_if(due, [](const Item& item) { return !item->hasValue(VID_ABS_RATE); });
    for (const Item& item : due) endImpossibleLogging(item);
    if (setup.isInitialized())
        updateLoggedSources(due);
    else
        adoptSourceRates(setup);
}

void SetupCheckLogging::checkTriggers() {
    const LoggerSetup logger(model.getSetup().shared_from_this());
    for (const auto which :
         {LoggerSetup::Trigger::Single, LoggerSetup::Trigger::Start, LoggerSetup::Trigger::Stop})
        if (const std::optional<LostChannel> lost = logger.lostTrigger(which))
            model.addWarning(translate("Reference to missing channel \"%1\" from %0.")
                                 .arg("Logger")
                                 .arg(withoutProgramEndings(lost->name)),
                             logger.location(), false);
    const RecordTable table = logger.recordTable();
    for (const quor::String& warning : table.warnings()) model.addWarning(warning, logger.location(), false);
    if (logger.lacksStart(table))
        model.addWarning(translate("Nothing starts the logger: choose Log Always or a trigger."),
                         logger.location(), false);
    if (logger.lacksChannels(table))
        model.addWarning(translate("The logger is started, but has no channel to log: none has a rate."),
                         logger.location(), false);
}

void SetupCheckLogging::endImpossibleLogging(const Item& item) {
    SetupChannel* const member = item->getChannel();
    UnifiedChannel* const channel = member ? member->ownFamily() : nullptr;
    if (!channel || !(channel->flags() & ChannelFlag::Output) || isChannelLoggable(item)) return;
    const LoggerChannel logged(channel);
    if (logged.rate() == LoggerChannel::notLogged) return;
    logged.setRate(LoggerChannel::notLogged);
    model.addWarning(translate("Fixed: Channel '%0' was configured for logging but it can't be logged.")
                         .arg(channel->name()),
                     item, true);
}
