/*
 * Finds the reason for a failed opening by examining the file itself, and puts it into words for
 * the user. Causes that the system can name come first: a folder, a refusal, an empty file. Only
 * then does the store's error code decide, and its own message is the last resort.
 */
#include "setup/store/file_problem.h"

#include <filesystem>
#include <system_error>

#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "platform/file.h"

using quor::translate;

namespace {

// Opens the file as a test and closes it again on return. An empty code, which counts as false,
// means that it could be opened. Sharing everything keeps the test from getting in the way of
// other programs.
std::error_code findRefusal(const std::filesystem::path& path) {
    try {
        const platform::File file(path, platform::FileMode::Read | platform::FileMode::ShareAll);
        return {};
    } catch (const std::system_error& error) {
        return error.code();
    }
}

} // namespace

quor::String describeFileProblem(const Velmora5::Session& failed, const quor::String& path) {
    const uint32_t code = VM5_lastError(failed.handle());
    const std::filesystem::path file = quor::toSystemPath(path);
    std::error_code isUnknown;
    // Folders are sorted out before the test opening, so its result can't hide this simpler
    // reason. With the error code as an argument, a failed query returns false instead of
    // throwing.
    if (std::filesystem::is_directory(file, isUnknown)) return translate("This is a folder, and no file.");
    if (const std::error_code refusal = findRefusal(file)) {
        if (refusal == std::errc::permission_denied)
            return translate(
                "You aren't allowed to read this file. Ask its owner for access, or for a copy.");
        if (refusal == std::errc::no_such_file_or_directory)
            return translate("The file doesn't exist. It may have been moved, renamed or deleted.");
        return translate("The system can't read the file: %0.").arg(refusal.message());
    }
    // If the query fails, file_size returns the largest number and not 0, so the store's code
    // decides instead.
    if (std::filesystem::file_size(file, isUnknown) == 0 && !isUnknown)
        return translate(
            "The file is empty. Copy it again from where it came from, or open an earlier version.");
    if (code == VM5_ERROR_FILE_ACCESS)
        return translate(
            "The file is damaged or incomplete. Copy it again from where it came from, or open an "
            "earlier version.");
    if (code == VM5_ERROR_UNKNOWN_FILE_TYPE)
        return translate(
            "This is a file of another kind, or its beginning is damaged. Look whether it is the right "
            "one, or open an earlier version.");
    return failed.lastErrorString();
}
