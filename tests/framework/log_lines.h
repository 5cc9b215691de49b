/*
 * Swaps in a log sink that stores lines and counts flushes for the tests to read.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/base/log.h"

/// Collects the lines that are logged while this object exists.
struct LogLines {
    struct Sink : quor::logging::LoggerPolicy {
        explicit Sink(LogLines& owner) : owner(owner) {}
        void writeLine(const std::string& line) override { owner.lines.push_back(line); }
        void flush() override { ++owner.flushes; }
        LogLines& owner;
    };

    LogLines() { quor::logging::Log::install(std::make_unique<Sink>(*this)); }
    // The sink refers to this object, so it has to go first. Afterwards no sink is installed, even
    // if there was one before.
    ~LogLines() { quor::logging::Log::install(nullptr); }
    LogLines(const LogLines&) = delete;

    std::vector<std::string> lines;
    int flushes = 0;
};
