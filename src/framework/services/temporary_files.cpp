#include "framework/services/temporary_files.h"

#include <filesystem>
#include <functional>
#include <map>
#include <mutex>
#include <optional>

#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/base/uuid.h"
#include "framework/serial/streams/file_stream.h"
#include "framework/services/files.h"
#include "framework/services/folder_scan.h"
#include "framework/services/wildcards.h"
#include "platform/folders.h"
#include "platform/instance_lock.h"

namespace quor {

namespace {

namespace fs = std::filesystem;

/// The names of all scratch folders begin with this, so that later runs find them.
constexpr const char* folderPrefix = "QVNTMP-CD9A7FEB-30B2-4506-9CF4-3CD5626BD0B6";
constexpr const char* lockExtension = ".lock";

/// The scratch folder of this run in one base folder. The lock is taken first, so that no other run deletes
/// the folder.
class ScratchFolder {
  public:
    explicit ScratchFolder(const fs::path& base)
        : folder(base / (std::string(folderPrefix) + "-" + Uuid::create().toStdString())),
          lock(folder.string() + lockExtension) {}
    ScratchFolder(const ScratchFolder&) = delete;
    ScratchFolder& operator=(const ScratchFolder&) = delete;
    /// Deletes the folder only if it is empty, since other programs may still read its files. The next run
    /// deletes the rest.
    ~ScratchFolder() {
        std::error_code isFull;
        fs::remove(folder, isFull);
    }

    /// Creates the folder if it is missing. Only the user can access it.
    const fs::path& make() {
        if (!fs::create_directory(folder)) return folder;
        std::error_code refused; // some media have no permissions
        fs::permissions(folder, fs::perms::owner_all, refused);
        claim.emplace(folder);
        return folder;
    }

  private:
    const fs::path folder;
    const platform::InstanceLock lock;
    std::optional<platform::FolderClaim> claim; ///< in case that somebody deletes the lock's file
};

struct ScratchPlaces {
    std::mutex mutex;
    String configured;
    std::map<String, std::unique_ptr<ScratchFolder>> folders;
};

ScratchPlaces& places() {
    static ScratchPlaces places;
    return places;
}

/// Creates the folder if it is missing. Returns its path, or an empty one if that fails.
String made(const String& folder) {
    if (folder.empty()) return {};
    std::error_code error;
    fs::create_directories(toSystemPath(folder), error);
    return isDirectory(folder) ? folder : String();
}

bool hasOwner(const fs::path& found) {
    fs::path lock = found;
    if (lock.extension() != lockExtension) lock += lockExtension;
    return platform::InstanceLock::isHeld(lock) || platform::FolderClaim::isHeld(found);
}

/// Calls `work` for each scratch folder and each lock that ended runs have left.
void forEachWithoutOwner(const std::function<void(const fs::path& found)>& work) {
    std::error_code error;
    fs::directory_iterator entry(toSystemPath(baseTemporaryFolder()), error);
    for (; !error && entry != fs::directory_iterator(); entry.increment(error)) {
        if (!entry->path().filename().string().starts_with(folderPrefix)) continue;
        try {
            if (!hasOwner(entry->path())) work(entry->path());
        } catch (const std::system_error&) {
            // The folder belongs to another user, or the medium fails. The next run tries again.
        }
    }
}

bool isScratchFolder(const fs::path& found) {
    return fs::is_directory(fs::symlink_status(found));
}

} // namespace

void setConfiguredTemporaryFolder(const String& folder) {
    const std::scoped_lock guard(places().mutex);
    places().configured = folder;
}

String wantedTemporaryFolder() {
    const std::scoped_lock guard(places().mutex);
    return places().configured;
}

String configuredTemporaryFolder() {
    return made(wantedTemporaryFolder());
}

String baseTemporaryFolder() {
    const String configured = configuredTemporaryFolder();
    return configured.empty() ? made(systemTemporaryFolder()) : configured;
}

String systemTemporaryFolder() {
    return fromSystemPath(platform::scratchFolder());
}

String temporaryFolder() {
    const String base = baseTemporaryFolder();
    if (base.empty()) return {};
    const std::scoped_lock guard(places().mutex);
    try {
        auto& folder = places().folders[base];
        if (!folder) folder = std::make_unique<ScratchFolder>(toSystemPath(base));
        return fromSystemPath(folder->make());
    } catch (const std::system_error&) {
        return {};
    }
}

String temporaryFileName(const String& prefix) {
    const String folder = temporaryFolder();
    if (folder.empty()) throw Exception(translate("Failed to generate temporary file name"));
    return appendPath(folder, prefix + "-" + Uuid::create().toString() + ".tmp");
}

String generateTemporaryFileName(const String& prefix, const String& folder) {
    const String path = folder.empty() ? temporaryFileName(prefix)
                                       : appendPath(folder, prefix + Uuid::create().toString() + ".tmp");
    FileStream(path, FileMode::Create);
    return path;
}

void deleteTemporaryFiles(const String& kept) {
    logging::Log::writeInfo("APP_DeleteTempFiles");
    forEachWithoutOwner([&kept](const fs::path& found) {
        if (isScratchFolder(found)) {
            const platform::FolderClaim claim(found);
            if (claim.ownFolder().empty()) return;
            for (const fs::directory_entry& file : fs::directory_iterator(claim.ownFolder()))
                if (!wildcardMatch(fromSystemPath(file.path().filename()), kept)) fs::remove_all(file.path());
        }
        std::error_code isFull;
        fs::remove(found, isFull);
    });
}

LeftTemporaryFiles::LeftTemporaryFiles(const String& pattern) {
    forEachWithoutOwner([&](const fs::path& folder) {
        auto claim = std::make_unique<platform::FolderClaim>(folder);
        if (claim->ownFolder().empty()) return;
        const StringList files =
            findFiles(fromSystemPath(claim->ownFolder()), {pattern}).value_or(StringList());
        if (files.empty()) return;
        claims.push_back(std::move(claim));
        found.insert(found.end(), files.begin(), files.end());
    });
}

LeftTemporaryFiles::~LeftTemporaryFiles() = default;

} // namespace quor
