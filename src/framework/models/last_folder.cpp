#include "framework/models/last_folder.h"

#include "framework/models/settings.h"
#include "framework/services/answering_disk.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"

namespace quor {

namespace {

String keyOf(const String& kind) {
    return "folders/" + kind;
}

} // namespace

String getLastFolder(const String& kind, const String& defaultSubFolder) {
    const String folder = String::fromTrimmed(appSettings().getValue(keyOf(kind), String()).toString());
    return answersSoon(folder) && isDirectory(folder) ? folder : getDocumentsPath(defaultSubFolder);
}

void setLastFolder(const String& kind, const String& folder) {
    appSettings().setValue(keyOf(kind), folder);
}

} // namespace quor
