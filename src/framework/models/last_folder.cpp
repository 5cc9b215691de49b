#include "framework/models/last_folder.h"

#include <filesystem>

#include "framework/models/settings.h"
#include "framework/services/known_folders.h"

namespace quor {

namespace {

String keyOf(const String& kind) {
    return "folders/" + kind;
}

} // namespace

String getLastFolder(const String& kind, const String& defaultSubFolder) {
    const String folder = String::fromTrimmed(appSettings().getValue(keyOf(kind), String()).toString());
    std::error_code unreadable;
    const bool exists = std::filesystem::is_directory(folder.toUtf8(), unreadable);
    return exists ? folder : getDocumentsPath(defaultSubFolder);
}

void setLastFolder(const String& kind, const String& folder) {
    appSettings().setValue(keyOf(kind), folder);
}

} // namespace quor
