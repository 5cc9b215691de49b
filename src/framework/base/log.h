#pragma once

#include <atomic>
#include <concepts>
#include <cstdint>
#include <fstream>
#include <memory>
#include <string>
#include <string_view>

#include "framework/base/string.h"

namespace quor::logging {

enum class Level { Error = 1, Warning, Info, Debug };
/// Returns the English word for a level.
const char* levelWord(Level level);

/// Receives the lines of the log. It is called while the log is locked, so that lines never mix.
class LoggerPolicy {
  public:
    virtual ~LoggerPolicy() = default;
    /// Writes a whole line, which is given without a line break.
    virtual void writeLine(const std::string& line) = 0;
    virtual void flush() = 0;
};

/// Writes the log to a file. Once the file has 2 MiB, further lines are dropped. Each line is passed to the
/// system at once, so that a crash loses none.
class FileLoggerPolicy : public LoggerPolicy {
  public:
    static constexpr uint64_t byteLimit = 0x200000;

    /// Replaces an existing file. Throws std::runtime_error if the file can't be opened.
    explicit FileLoggerPolicy(const String& path);

    void writeLine(const std::string& line) override;
    void flush() override;

  private:
    std::ofstream file;
    uint64_t bytesWritten = 0;
};

/// The log of the process. Thread-safe. Its lines are written by a LoggerPolicy, the sink.
class Log {
  public:
    /// Replaces the sink, and counts lines from 0 again. Null turns the log off.
    static void install(std::unique_ptr<LoggerPolicy> sink);
    static bool isOpen() { return open; }

    /// Writes one line that consists of the parts: texts, characters and numbers.
    template <typename... Parts>
    static void write(Level level, const Parts&... parts) {
        if (!isOpen()) return;
        std::string text;
        (append(text, parts), ...);
        writeText(level, text);
    }
    template <typename... Parts>
    static void writeError(const Parts&... parts) {
        write(Level::Error, parts...);
    }
    template <typename... Parts>
    static void writeInfo(const Parts&... parts) {
        write(Level::Info, parts...);
    }

    static void flush();

  private:
    static void append(std::string& line, const char* utf8);
    static void append(std::string& line, const std::string& utf8) { line += utf8; }
    static void append(std::string& line, std::string_view utf8) { line += utf8; }
    static void append(std::string& line, const wxString& text);
    static void append(std::string& line, char character) { line += character; }
    static void append(std::string& line, double number);
    template <std::integral Number>
    static void append(std::string& line, Number number) {
        line += std::to_string(number);
    }
    static void writeText(Level level, const std::string& text);

    static std::atomic<bool> open;
};

} // namespace quor::logging
