/*
 * Finds the files that hold shortcuts and applies the user's own one. Named schemes are the files
 * with the common extension in one folder, while the shortcuts in use are stored in a separate
 * file in the user's data folder.
 */
#include "app/shortcuts/action_schemes.h"

#include <algorithm>

#include "app/shortcuts/action_groups.h"
#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/services/folder_scan.h"
#include "framework/services/known_folders.h"

using quor::String;

namespace {

constexpr const char* extension = ".quorvnact";

String userFolder() {
    return quor::getAppDataFolder(quor::ProgramFolder::UserData);
}

} // namespace

ActionSchemeTraits::ActionSchemeTraits() {
    columns.resize(1);
    columns[0].textGetter = [](const ActionScheme& scheme) { return scheme.name; };
}

String userActionSchemePath() {
    return quor::appendPath(userFolder(), String("user_actions") + extension);
}

String actionSchemesFolder() {
    return quor::getAppDataPath("action_schemes");
}

std::vector<ActionScheme> findActionSchemes() {
    std::vector<ActionScheme> schemes;
    const quor::StringList patterns = {String("*") + extension};
    // If the search gives no result, the list is simply empty. The name comes from the file's
    // name; the file isn't opened.
    for (const String& path : quor::findFiles(actionSchemesFolder(), patterns).value_or(quor::StringList()))
        schemes.push_back({quor::removeExtension(quor::fileName(path)), path});
    std::ranges::sort(schemes, {}, &ActionScheme::name);
    return schemes;
}

// A slash or backslash would lead out of the folder, as in "a/b". A usable name such as "Studio"
// gives "Studio.quorvnact".
String actionSchemePath(const String& name) {
    const bool isUsable =
        !name.empty() && !name.StartsWith(wxS(".")) && !name.Contains(wxS("/")) && !name.Contains(wxS("\\"));
    if (!isUsable) throw quor::Exception(quor::translate("\"%0\" can't be the name of a scheme.").arg(name));
    return quor::appendPath(actionSchemesFolder(), name + extension);
}

void applyUserActionScheme(MainFrameActions& actions) {
    const String path = userActionSchemePath();
    quor::readOptionalFile(path, [&] {
        ActionGroupModel model(actions);
        // Everything is read into a temporary model first, so if `load` throws, `apply` isn't
        // reached and the commands keep their shortcuts.
        if (model.load(path)) model.apply();
    });
}
