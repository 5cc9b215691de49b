#include "framework/services/known_folders.h"

#include <filesystem>

#include "framework/base/product.h"
#include "platform/folders.h"

namespace quor {

namespace {

std::filesystem::path programFolder(ProgramFolder kind) {
    const auto folder =
        kind == ProgramFolder::Documents ? platform::documentsFolder() : platform::configurationFolder();
    return folder / product::maker / product::name;
}

String madeIf(bool create, const std::filesystem::path& folder) {
    if (create) std::filesystem::create_directories(folder);
    return folder.string();
}

} // namespace

String getAppDataFolder(ProgramFolder kind, bool create) {
    return madeIf(create, programFolder(kind));
}

String getDocumentsPath(const String& subPath, bool create) {
    return madeIf(create, programFolder(ProgramFolder::Documents) / subPath.toUtf8());
}

} // namespace quor
