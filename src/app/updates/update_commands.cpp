#include "app/updates/update_commands.h"

#include "app/shell/main_frame_actions.h"
#include "app/updates/app_updater.h"
#include "framework/models/settings.h"

namespace {

constexpr const char* betaSetting = "update_use_beta_channel";

bool usesBetaChannel() {
    return quor::appSettings().getValue(betaSetting, false).toBool();
}

} // namespace

void addUpdateCommands(MainFrameActions& actions, AppUpdater& updater) {
    const auto add = [&](const char* key, quor::String (*feedUrl)()) {
        if (feedUrl().empty()) return;
        actions.add({key, "app-update", [&updater, feedUrl] {
                         updater.checkForUpdates(feedUrl());
                         return true;
                     }});
    };
    add("checkForUpdate", updateFeedUrl);
    add("checkForUpdateTest", updatesTestingUrl);
    if (updateFeedUrl().empty()) return;
    actions.add({"updateUseBetaChannel",
                 nullptr,
                 [&updater] {
                     quor::appSettings().setValue(betaSetting, !usesBetaChannel());
                     updater.checkForUpdatesAuto(updateFeedUrl());
                     return true;
                 },
                 {},
                 usesBetaChannel});
}
