#pragma once

#include <filesystem>
#include <string_view>

namespace platform {

/// Makes the process write a report when it crashes: the heading, where it crashed, and the name of the
/// attached file. The process then ends as it would without a report. Nothing is sent anywhere.
///
/// If the folder can't be written, there is no report. Call this once, before there are other threads.
void reportCrashes(const std::filesystem::path& folder, std::string_view heading);

/// Sets the file that later reports mention, such as the log. Replaces the one that was set before.
void attachToCrashReports(const std::filesystem::path& file);

} // namespace platform
