#include "checks/setup_check_logging.h"

#include "framework/base/translate.h"
#include "logdata/logger/logger_channel.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_undo_scope.h"

void SetupCheckLogging::run() {
    if (!model.mayRepair()) return;
    Setup& setup = model.getSetup();
    const SetupUndoScope scope(setup, SetupUndoScope::Mode::Amend); // the list stays as it is until its end
    for (const std::unique_ptr<UnifiedChannel>& channel : setup.part<UnifiedChannelModel>().rows()) {
        if (!(channel->flags() & ChannelFlag::Output) || isChannelLoggable(channel->item())) continue;
        const LoggerChannel logged(channel.get());
        if (logged.rate() == LoggerChannel::notLogged) continue;
        logged.setRate(LoggerChannel::notLogged);
        model.addWarning(
            quor::translate("Fixed: Channel '%0' was configured for logging but it can't be logged.")
                .arg(channel->name()),
            channel->item(), true);
    }
}
