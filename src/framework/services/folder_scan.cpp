#include "framework/services/folder_scan.h"

#include <algorithm>
#include <filesystem>
#include <set>
#include <vector>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/wildcards.h"

namespace quor {

namespace {

namespace fs = std::filesystem;

class Scan {
  public:
    explicit Scan(const FolderScanOptions& options) : options(options) {}

    /// Returns false if the scan has to end.
    bool add(const fs::path& folder) {
        std::error_code error;
        if (!visited.insert(fs::canonical(folder, error)).second) return true;
        std::vector<fs::path> subFolders;
        if (!list(folder, subFolders)) return false;
        return !options.isRecursive || std::all_of(subFolders.begin(), subFolders.end(),
                                                   [&](const fs::path& subFolder) { return add(subFolder); });
    }

    StringList files;

  private:
    bool list(const fs::path& folder, std::vector<fs::path>& subFolders) {
        std::vector<fs::path> found;
        std::error_code error;
        fs::directory_iterator entry(folder, error);
        for (; !error && entry != fs::directory_iterator(); entry.increment(error)) {
            if (options.onEntry && !options.onEntry()) return false;
            std::error_code unknown; // both calls return false for a link to nothing
            if (entry->is_directory(unknown)) {
                subFolders.push_back(entry->path());
            } else if (entry->exists(unknown)) {
                found.push_back(entry->path());
            }
        }
        // The system lists files in no particular order.
        std::sort(found.begin(), found.end());
        std::sort(subFolders.begin(), subFolders.end());
        std::transform(found.begin(), found.end(), std::back_inserter(files), fromSystemPath);
        return !error || isToleratedAfterReport(folder, error);
    }

    /// Reports the error. Returns false if the folder is missing, which ends the scan. Other folders that
    /// can't be read are skipped.
    bool isToleratedAfterReport(const fs::path& folder, const std::error_code& error) const {
        const String name = fromSystemPath(folder);
        const bool isMissing = error == std::errc::no_such_file_or_directory;
        if (options.onError) {
            options.onError(
                isMissing
                    ? translate("Folder not found \"%1\".\n").arg(name)
                    : translate("An error occurred whilst attempting to scan \"%1\".\nSystem error (%2): %3")
                          .arg(name)
                          .arg(error.value())
                          .arg(systemErrorText(error.value())));
        }
        return !isMissing;
    }

    const FolderScanOptions& options;
    std::set<fs::path> visited;
};

} // namespace

std::optional<StringList> scanFolder(const String& folder, const FolderScanOptions& options) {
    Scan scan(options);
    if (folder.empty() || !scan.add(toSystemPath(folder))) return std::nullopt;
    return std::move(scan.files);
}

std::optional<StringList> findFiles(const String& folder, const StringList& patterns,
                                    const FolderScanOptions& options) {
    auto files = scanFolder(folder, options);
    if (files)
        std::erase_if(*files,
                      [&](const String& path) { return !matchesAnyWildcard(patterns, fileName(path)); });
    return files;
}

} // namespace quor
