#include "framework/services/known_folders.h"

#include <filesystem>
#include <map>
#include <mutex>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/services/files.h"
#include "platform/folders.h"

namespace quor {

namespace {

std::mutex overrideLock;
std::map<ProgramFolder, String> overrides;

std::filesystem::path systemFolder(ProgramFolder kind) {
    switch (kind) {
        case ProgramFolder::UserData:
            return platform::configurationFolder();
        case ProgramFolder::State:
            return platform::stateFolder();
        case ProgramFolder::SharedData:
            return platform::dataFolder();
        case ProgramFolder::Documents:
            return platform::documentsFolder();
        case ProgramFolder::Downloads:
            return platform::downloadsFolder();
        case ProgramFolder::Cache:
            return platform::cacheFolder();
    }
    throw InternalException("Unknown kind of folder");
}

String folderIn(ProgramFolder kind, const String& subPath, bool create) {
    const String folder = appendPath(getAppDataFolder(kind, false), subPath);
    if (create) createDirectories(folder);
    return folder;
}

} // namespace

String knownFolder(ProgramFolder kind) {
    const std::scoped_lock guard(overrideLock);
    const auto found = overrides.find(kind);
    return found == overrides.end() ? fromSystemPath(systemFolder(kind)) : found->second;
}

String getAppDataFolder(ProgramFolder kind, bool create) {
    const auto folder = toSystemPath(knownFolder(kind)) / product::maker / product::name;
    if (create) createDirectories(fromSystemPath(folder));
    return fromSystemPath(folder);
}

String getAppDataPath(const String& subPath, bool create) {
    return folderIn(ProgramFolder::UserData, subPath, create);
}

String getDocumentsPath(const String& subPath, bool create) {
    return folderIn(ProgramFolder::Documents, subPath, create);
}

String getCommonDataPath(const String& subPath, bool create) {
    return folderIn(ProgramFolder::SharedData, subPath, create);
}

void overrideKnownFolder(ProgramFolder kind, const String& folder) {
    const std::scoped_lock guard(overrideLock);
    if (folder.empty()) {
        overrides.erase(kind);
    } else {
        overrides[kind] = folder;
    }
}

String applicationFolder() {
    return parentPath(executablePath());
}

String executablePath() {
    return fromSystemPath(platform::executablePath());
}

} // namespace quor
