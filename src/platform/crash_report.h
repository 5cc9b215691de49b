#pragma once

#include <filesystem>
#include <string_view>

namespace platform {

/// From now on the process leaves a report when it crashes: the heading, where it crashed, and the names of
/// the attached files. It then ends as it would have otherwise. Nothing is sent anywhere.
///
/// Nothing happens when the folder can't be written. Called once, before there are other threads.
void reportCrashes(const std::filesystem::path& folder, std::string_view heading);

/// Names a file in reports to come, such as the log. All others of that kind are forgotten.
void attachToCrashReports(const std::filesystem::path& file);

} // namespace platform
