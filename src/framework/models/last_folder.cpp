#include "framework/models/last_folder.h"

#include "framework/models/settings.h"
#include "framework/services/known_folders.h"
#include "framework/services/quick_look.h"

namespace quor {

namespace {

String keyOf(const String& kind) {
    return "folders/" + kind;
}

} // namespace

String getLastFolder(const String& kind, const String& defaultSubFolder) {
    const String folder = String::fromTrimmed(appSettings().getValue(keyOf(kind), String()).toString());
    return lookQuickly(folder).findsFolder ? folder : getDocumentsPath(defaultSubFolder);
}

void setLastFolder(const String& kind, const String& folder) {
    appSettings().setValue(keyOf(kind), folder);
}

} // namespace quor
