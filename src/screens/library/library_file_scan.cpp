/*
 * Finds and sorts library files in a job of the service, and passes the list to the caller's
 * function. Each scan has its own atomic flag, shared by the object, the job and the answer.
 * Clearing it stops the search and also suppresses the answer, so a late result of an old scan
 * isn't mixed up with a new one.
 */
#include "screens/library/library_file_scan.h"

#include <algorithm>

#include "framework/base/name_order.h"
#include "framework/services/async_service.h"
#include "framework/services/files.h"
#include "framework/services/folder_scan.h"
#include "setup/displaytypes/setup_file_patterns.h"

namespace {

quor::StringList patternsOf(LibraryFileScan::Kinds kinds) {
    // Locked setups aren't listed, as they have only pictures of their screens.
    quor::StringList patterns = quor::split(unlockedSetupPatterns, ";");
    if (kinds == LibraryFileScan::Kinds::SetupsAndPackages) patterns.emplace_back(screenPackagePattern);
    return patterns;
}

std::vector<LibraryFile> listLibraryFiles(const quor::String& folder, LibraryFileScan::Kinds kinds,
                                          const quor::FolderScanOptions& options) {
    quor::StringList paths = quor::findFiles(folder, patternsOf(kinds), options).value_or(quor::StringList());
    std::ranges::stable_sort(
        paths, [](const auto& left, const auto& right) { return quor::compareNames(left, right) < 0; });
    // Keeps the sorted order within both groups: setup A, package B, setup C, package D become B,
    // D, A, C.
    std::ranges::stable_partition(paths, isScreenPackageFile);

    std::vector<LibraryFile> files;
    for (const quor::String& path : paths)
        if (quor::isRegularFile(path)) // reading a pipe would never end
            files.push_back({path, quor::getFileModifiedTime(path)});
    return files;
}

} // namespace

void LibraryFileScan::start(quor::AsyncService& service, const quor::String& folder, Kinds kinds,
                            bool isRecursive, Found found) {
    cancel();
    const auto wanted = std::make_shared<std::atomic<bool>>(true);
    const auto answer = [this, wanted, found = std::move(found)](const std::vector<LibraryFile>& files) {
        if (!*wanted) return;
        // Reset before the call, so that isRunning() is already false in `found`, which may start
        // the next scan.
        isWanted.reset();
        found(files);
    };
    const quor::FolderScanOptions options{isRecursive, [wanted] { return wanted->load(); }, {}};
    service.post(
        this, [folder, kinds, options] { return listLibraryFiles(folder, kinds, options); }, answer,
        [answer](const quor::Exception&) { answer({}); });
    // Set after posting, so that isRunning() stays false if post() throws.
    isWanted = wanted;
}

void LibraryFileScan::cancel() {
    if (isWanted) *isWanted = false;
    isWanted.reset();
}
