#include "framework/services/desktop_files.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include "framework/services/files.h"
#include "framework/services/paths.h"
#include "platform/desktop.h"

namespace quor {

namespace {

namespace fs = std::filesystem;

/// The sources by the paths that they will have; empty when two would have the same, when one exists already,
/// or when a folder would come into itself.
std::map<String, String> planTransfer(const StringList& sources, const StringList& targets) {
    const bool isIntoFolder = targets.size() == 1 && (sources.size() > 1 || isDirectory(targets[0]));
    if (!isIntoFolder && sources.size() != targets.size()) return {};
    std::map<String, String> plan;
    for (size_t at = 0; at < sources.size(); ++at) {
        const String target = isIntoFolder ? appendPath(targets[0], fileName(sources[at])) : targets[at];
        const bool isPossible =
            !pathExists(target) && !isSameOrAncestorPath(sources[at], parentPath(absolutePath(target)));
        if (!isPossible || !plan.emplace(target, sources[at]).second) return {};
    }
    return plan;
}

bool copyWithContent(const String& from, const String& to) {
    if (!isDirectory(from)) return copyFile(from, to, false);
    std::error_code error;
    fs::copy(toSystemPath(from), toSystemPath(to),
             fs::copy_options::recursive | fs::copy_options::copy_symlinks, error);
    return !error;
}

bool moveWithContent(const String& from, const String& to) {
    if (moveFile(from, to)) return true;
    return isDirectory(from) && copyWithContent(from, to) && deleteWithContent(from);
}

} // namespace

bool transferFiles(FileTransfer kind, const StringList& sources, const StringList& targets) {
    if (sources.empty()) return true;
    const auto plan = planTransfer(sources, targets);
    if (plan.empty()) return false;
    std::error_code error;
    fs::create_directories(toSystemPath(parentPath(absolutePath(plan.begin()->first))), error);
    const auto transfer = kind == FileTransfer::Copy ? copyWithContent : moveWithContent;
    return std::all_of(plan.begin(), plan.end(),
                       [&](const auto& step) { return transfer(step.second, step.first); });
}

bool moveToWastebasket(const StringList& paths) {
    return std::all_of(paths.begin(), paths.end(),
                       [](const String& path) { return platform::moveToTrash(toSystemPath(path)); });
}

bool deleteWithContent(const String& path) {
    std::error_code error;
    fs::remove_all(toSystemPath(path), error);
    return !error;
}

bool openOnDesktop(const String& path) {
    return platform::openOnDesktop(toSystemPath(path));
}

bool revealOnDesktop(const String& path) {
    return platform::revealOnDesktop(toSystemPath(path));
}

} // namespace quor
