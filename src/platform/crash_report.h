#pragma once

#include <filesystem>
#include <string_view>

namespace platform {

/// Makes the process write a report when it crashes: the heading, where it crashed, and the name of the
/// attached file. Nothing is sent anywhere. Call this once, before there are other threads.
void reportCrashes(const std::filesystem::path& folder, std::string_view heading);

/// Sets the file that later reports mention, such as the log.
void attachToCrashReports(const std::filesystem::path& file);

} // namespace platform
