/*
 * Checks whether the logger can start and has something to record, and reports what it lacks.
 * While a setup is not yet initialized, channels with an impossible log rate are first switched
 * off, so that the following checks see the corrected rates. The trigger checks themselves only
 * report and run each time.
 */
#include "checks/setup_check_logging.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "logdata/logger/logger_channel.h"
#include "logdata/logger/logger_setup.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/log_sources.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"

using quor::translate;

void SetupCheckLogging::run() {
    if (!model.getSetup().isInitialized()) endImpossibleLogging();
    checkTriggers();
}

void SetupCheckLogging::endImpossibleLogging() {
    Setup& setup = model.getSetup();
    // Hardly any setup needs the slow search through all channels.
    if (std::ranges::none_of(setup.getInfoItem()->getGroup(TID_A2D)->items(), [](const Item& source) {
            // Only sources that have a rate are of interest; if all of these can be logged, the
            // channel list isn't walked at all.
            return source->hasValue(VID_ABS_RATE) && !canBeLogged(*source);
        }))
        return;
    const SetupUndoScope scope(setup, SetupUndoScope::Mode::Amend); // keeps the channel list until the end
    // The global function of the same name does the change and returns whether there was one, so
    // that only altered channels are reported. The leading colons are needed, as the member
    // function would hide it.
    for (const std::unique_ptr<UnifiedChannel>& channel : setup.part<UnifiedChannelModel>().rows())
        if (channel->flags() & ChannelFlag::Output && ::endImpossibleLogging(*channel))
            model.addWarning(
                translate("Fixed: Channel '%0' was configured for logging but it can't be logged.")
                    .arg(channel->name()),
                channel->item(), true);
}

void SetupCheckLogging::checkTriggers() {
    const LoggerSetup logger(model.getSetup().shared_from_this());
    // Each trigger is looked at separately, so that one setup can give up to three of these
    // warnings.
    for (const auto which :
         {LoggerSetup::Trigger::Single, LoggerSetup::Trigger::Start, LoggerSetup::Trigger::Stop})
        if (const std::optional<LostChannel> lost = logger.lostTrigger(which))
            model.addWarning(translate("Reference to missing channel \"%1\" from %0.")
                                 .arg("Logger")
                                 .arg(withoutProgramEndings(lost->name)),
                             logger.location(), false);
    // One table serves the warnings and both tests below, so that they judge the same state.
    const RecordTable table = logger.recordTable();
    for (const quor::String& warning : table.warnings()) model.addWarning(warning, logger.location(), false);
    if (logger.lacksStart(table))
        model.addWarning(translate("Nothing starts the logger."), logger.location(), false);
    if (logger.lacksChannels(table))
        model.addWarning(translate("The logger has nothing to log: no channel has a log rate."),
                         logger.location(), false);
}
