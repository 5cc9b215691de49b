/*
 * Sends the toolkit's messages to the program's log, opens a new log file, writes the first lines
 * and clears out old files on a separate thread. An exception while the file is set up gives an
 * empty path, so the program can also run without a log file.
 */
#include "app/shell/application_log.h"

#include <cstdlib>
#include <memory>
#include <random>

#include <wx/utils.h>

#include "app/shell/app_wx_log.h"
#include "framework/base/date_time.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/services/files.h"
#include "framework/services/folder_scan.h"
#include "framework/services/known_folders.h"
#include "platform/loose_thread.h"
#include "platform/system_name.h"

using quor::String;
using quor::logging::Level;
using quor::logging::Log;

namespace {

/// Returns the path of a new file. The random number separates instances that start in the same second.
String newLogFilePath(const String& folder) {
    std::random_device random;
    // A name that is taken leads to another round with a new time and a new random number.
    while (true) {
        const String name = quor::formatDateTime(quor::DateTime::now(), "yyyyMMddThhmmss") + "-" +
                            quor::toString(random() & 10000) + ".log";
        const String path = quor::appendPath(folder, name);
        if (!quor::pathExists(path)) return path;
    }
}

void writeFirstLines() {
    Log::writeInfo(quor::product::title, " Version: ", quor::product::version, " (64 Bit)");
    Log::writeInfo(platform::systemName());
}

void deleteOldLogFiles(const String& folder) try {
    constexpr uint64_t daysKept = 14;
    // 4 << 20 is 4 * 1,048,576 = 4,194,304 bytes, or 4 MiB.
    constexpr uint64_t largestKept = 4 << 20;
    Log::writeInfo("Deleting old log files...");
    const auto files = quor::findFiles(folder, {"*.log"});
    // Without a list the loop below runs over an empty one.
    if (!files) Log::writeError("DeleteOldLogFiles: Failed to get file list");
    for (const String& file : files.value_or(quor::StringList())) {
        const bool isOld = quor::fileAgeDays(file) > daysKept;
        // A file of 14 days or less goes only if it is larger than the limit; an older one goes
        // whatever its size.
        if (!isOld && quor::getFileSize(file) <= largestKept) continue;
        Log::writeInfo(isOld ? "Delete log file: " : "Delete large log file: ", file);
        quor::deleteFile(file);
    }
    Log::writeInfo("done.");
} catch (const std::exception&) {
    // The next start tries again.
}

} // namespace

String startApplicationLog() {
    // `SetActiveTarget` returns the former target, which now belongs to the caller and must be
    // deleted. The new one belongs to the toolkit.
    delete wxLog::SetActiveTarget(new AppWxLog);
    wxLog::DisableTimestamp(); // the log's lines have their own
    try {
        const String folder = quor::appendPath(quor::getAppDataFolder(quor::ProgramFolder::State), "log");
        quor::createDirectories(folder);
        const String path = newLogFilePath(folder);
        Log::install(std::make_unique<quor::logging::FileLoggerPolicy>(path));
        writeFirstLines();
        // The thread gets its own copy of `folder`, because this function may return before the
        // deletion ends.
        platform::LooseThread::start([folder] { deleteOldLogFiles(folder); });
        return path;
    } catch (const std::exception&) {
        return {}; // the disk is full, or the folder can't be written
    }
}
