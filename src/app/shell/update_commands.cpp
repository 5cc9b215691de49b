/*
 * Registers an update command for each feed that has an address. The beta switch depends on the
 * release feed alone; flipping it stores the setting and then starts a check.
 */
#include "app/shell/update_commands.h"

#include "app/shell/shell.h"
#include "app/updates/app_updater.h"
#include "framework/base/log.h"
#include "framework/models/settings.h"

namespace {

constexpr const char* betaSetting = "update_use_beta_channel";

bool usesBetaChannel() {
    return quor::appSettings().getValue(betaSetting, false).toBool();
}

} // namespace

void addUpdateCommands(Shell& shell) {
    const auto add = [&](const char* key, const char* logged, quor::String (*feedUrl)()) {
        if (feedUrl().empty()) return;
        // Runs long after this function has returned: it copies the pointers, so `logged` must be
        // a literal, and asks for the address anew each time.
        shell.actions.add(key, "app-update", [=, &shell] {
            quor::logging::Log::writeInfo(logged);
            shell.updater.checkForUpdates(feedUrl());
        });
    };
    add("checkForUpdate", "AppMainFrame::onCheckForUpdate", updateFeedUrl);
    add("checkForUpdateTest", "AppMainFrame::onCheckForUpdateTest", updatesTestingUrl);
    if (updateFeedUrl().empty()) return;
    shell.actions.addSwitch("updateUseBetaChannel", usesBetaChannel, [&shell](bool on) {
        quor::appSettings().setValue(betaSetting, on);
        shell.updater.checkForUpdatesAuto(updateFeedUrl());
    });
}
