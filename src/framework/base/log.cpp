/*
 * Builds log lines and hands them to the installed sink. The parts of a line are joined before
 * locking; writeText then locks the shared state, puts a number and the time in front, and calls
 * the sink. The same lock covers replacing and flushing the sink.
 */
#include "framework/base/log.h"

#include <algorithm>
#include <ctime>
#include <mutex>
#include <stdexcept>

#include "framework/base/paths.h"
#include "framework/base/text_encoding.h"

namespace quor::logging {

namespace {

// A sink may log its own errors. Without a limit, that could go on forever.
constexpr int deepestLine = 2;

// The lock is recursive because a sink that logs comes back to writeText on the same thread.
// openLines counts how deep these calls are nested.
struct State {
    std::recursive_mutex lock;
    std::unique_ptr<LoggerPolicy> sink;
    uint32_t nextLine = 0;
    int openLines = 0;
};

// The state is never destroyed, since other objects may still log while the process ends.
State& state() {
    static State& state = *new State;
    return state;
}

std::string sevenDigits(long long number) {
    const std::string digits = std::to_string(number);
    // 42 becomes "0000042". The minimum keeps the subtraction from wrapping for longer numbers,
    // which stay whole.
    return std::string(7 - std::min<size_t>(7, digits.size()), '0') + digits;
}

std::string localTimeText() {
    const std::time_t now = std::time(nullptr);
    char text[26] = "";
    ctime_r(&now, text);
    // ctime_r writes 24 characters, a line break and a null. The break is cut off.
    return std::string(text, 24);
}

std::string lineHead(uint32_t number, Level level) {
    return sevenDigits(number) + " < " + localTimeText() + " - " + sevenDigits(std::clock()) + " > ~ <" +
           levelWord(level) + "> :";
}

} // namespace

const char* levelWord(Level level) {
    switch (level) {
        case Level::Error:
            return "Error";
        case Level::Warning:
            return "Warning";
        case Level::Info:
            return "Info";
        case Level::Debug:
            return "Debug";
    }
    return "";
}

FileLoggerPolicy::FileLoggerPolicy(const String& path) : file(toSystemPath(path), std::ios::binary) {
    if (!file) throw std::runtime_error("Failed to open log file stream");
}

void FileLoggerPolicy::writeLine(const std::string& line) {
    // The check comes before the line is counted, so the last line may pass the limit.
    if (bytesWritten >= byteLimit) return;
    bytesWritten += line.size() + 2;
    file << line << "\r\n" << std::flush;
}

void FileLoggerPolicy::flush() {
    file.flush();
}

std::atomic<bool> Log::open = false;

void Log::install(std::unique_ptr<LoggerPolicy> sink) {
    State& log = state();
    const std::lock_guard guard(log.lock);
    open = sink != nullptr;
    log.sink = std::move(sink);
    log.nextLine = 0;
}

void Log::flush() {
    State& log = state();
    const std::lock_guard guard(log.lock);
    if (log.sink) log.sink->flush();
}

void Log::append(std::string& line, const char* utf8) {
    // Appending a null pointer to a std::string is undefined, so null adds nothing.
    if (utf8) line += utf8;
}

void Log::append(std::string& line, const wxString& text) {
    line += encodeUtf8(text.ToStdWstring());
}

void Log::append(std::string& line, double number) {
    line += toString(number).toUtf8();
}

void Log::writeText(Level level, const std::string& text) {
    State& log = state();
    const std::lock_guard guard(log.lock);
    // A line and one logged by the sink meanwhile get through; a third level is dropped without
    // using up a number.
    if (!log.sink || log.openLines == deepestLine) return;
    const std::string line = lineHead(log.nextLine++, level) + text;
    ++log.openLines;
    try {
        log.sink->writeLine(line);
        if (level <= Level::Error) log.sink->flush();
    } catch (...) {
        // An error of the log must not interrupt the work that writes to it.
    }
    // This is also reached after an exception. Otherwise failed lines would add up to the limit
    // and silence the log.
    --log.openLines;
}

} // namespace quor::logging
