#include "widgets/dialogs/last_folder.h"

#include <wx/window.h>

#include "framework/models/settings.h"
#include "framework/services/known_folders.h"
#include "widgets/dialogs/look_with_progress.h"

namespace quor {

namespace {

String keyOf(const String& kind) {
    return "folders/" + kind;
}

} // namespace

String getLastFolder(const String& kind, const String& defaultSubFolder) {
    const String folder = String::fromTrimmed(appSettings().getValue(keyOf(kind), String()).toString());
    const bool isThere = !folder.empty() && lookWithProgress(wxGetActiveWindow(), folder).findsFolder;
    return isThere ? folder : getDocumentsPath(defaultSubFolder);
}

void setLastFolder(const String& kind, const String& folder) {
    appSettings().setValue(keyOf(kind), folder);
}

} // namespace quor
