#include "framework/services/shutdown_checker.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <system_error>
#include <thread>

#include "framework/base/paths.h"
#include "framework/base/string_list.h"
#include "framework/base/uuid.h"
#include "platform/file.h"

namespace quor {

namespace {

/// Opens the file, which only one instance can have open at a time. Returns nothing if that fails.
std::optional<platform::File> openFile(const String& path) {
    constexpr int attempts = 100;
    constexpr auto pause = std::chrono::milliseconds(20);
    for (int attempt = 0; attempt < attempts; ++attempt) {
        try {
            return platform::File(toSystemPath(path), platform::FileMode::Read | platform::FileMode::Write);
        } catch (const std::system_error& error) {
            if (error.code() != std::errc::device_or_resource_busy) return std::nullopt;
        }
        std::this_thread::sleep_for(pause);
    }
    return std::nullopt;
}

StringList readLines(const platform::File& file) {
    std::string text(static_cast<size_t>(file.size()), '\0');
    text.resize(file.read(text.data(), text.size(), 0));
    return split(text, "\n");
}

void writeLines(platform::File& file, const StringList& lines) {
    std::string text;
    for (const String& line : lines) text += line.toUtf8() + '\n';
    file.write(text.data(), text.size(), 0);
    file.resize(static_cast<int64_t>(text.size()));
}

/// Returns the path of an instance's lock. Other machines with the same home folder must find the lock, too.
std::filesystem::path lockPath(const String& path, const Uuid& instance) {
    return toSystemPath(appendPath(parentPath(path), instance.toString() + ".lock"));
}

/// True if the instance of this line doesn't run any more. Deletes the lock's file then.
bool hasCrashed(const String& path, const String& line) {
    const auto instance = Uuid::tryFromString(line.toUtf8());
    if (!instance) return true;
    const auto lock = lockPath(path, *instance);
    if (platform::InstanceLock::isHeld(lock)) return false;
    std::error_code ignored;
    std::filesystem::remove(lock, ignored);
    return true;
}

} // namespace

void ShutdownChecker::registerInstance() {
    if (lock) return;
    try {
        const Uuid created = Uuid::create();
        auto taken = std::make_unique<platform::InstanceLock>(lockPath(path, created));
        auto file = openFile(path);
        if (!taken->isOwned() || !file) return;
        StringList lines = readLines(*file);
        lines.push_back(created.toString());
        writeLines(*file, lines);
        instance = created;
        lock = std::move(taken);
    } catch (const std::system_error&) {
        // Without its line, a crash of this instance won't be noticed.
    }
}

void ShutdownChecker::unregisterInstance() {
    if (!lock) return;
    try {
        if (auto file = openFile(path)) {
            StringList lines = readLines(*file);
            std::erase_if(lines, [&](const String& line) { return line.lower() == instance.toString(); });
            writeLines(*file, lines);
        }
    } catch (const std::system_error&) {
        // The next start will think that this instance has crashed, which does no harm.
    }
    lock.reset();
}

bool ShutdownChecker::wasCleanShutdown() {
    if (answer) return *answer;
    try {
        auto file = openFile(path);
        if (!file) return true;
        StringList lines = readLines(*file);
        const auto crashed = std::erase_if(lines, [&](const String& line) { return hasCrashed(path, line); });
        if (crashed > 0) writeLines(*file, lines);
        answer = crashed == 0;
        return *answer;
    } catch (const std::system_error&) {
        return true;
    }
}

} // namespace quor
