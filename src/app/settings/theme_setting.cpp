/*
 * Keeps a single Boolean in a file of its own; both functions build a settings object from the
 * path for just one call.
 */
#include "app/settings/theme_setting.h"

#include "framework/base/paths.h"
#include "framework/models/settings.h"
#include "framework/services/known_folders.h"

namespace {

constexpr const char* key = "theme/dark";

quor::String themePath() {
    return quor::appendPath(quor::getAppDataFolder(quor::ProgramFolder::UserData), "theme.xml");
}

} // namespace

bool readDarkThemeSetting() {
    // A missing value and one that is no Boolean both give true.
    return quor::Settings(themePath()).getValue(key, true).tryBool().value_or(true);
}

void writeDarkThemeSetting(bool dark) {
    quor::Settings theme(themePath());
    theme.setValue(key, dark);
    theme.save();
}
