#pragma once

#include <span>
#include <vector>

#include "framework/base/string_list.h"
#include "logdata/logger/logger_channel.h"

/// A file "*.dashlogsetup": names of channels with their log rates, to take from one setup to another.
class LoggerSetupFile {
  public:
    /// Replaces the file by one with those channels that are logged. Throws a quor::Exception.
    static void write(const quor::String& path, std::span<const LoggerChannel> channels);
    /// Reads all of it. Throws a quor::Exception for a file that can't be read, or that has no rates.
    static LoggerSetupFile open(const quor::String& path);

    /// Each entry sets the rate of the first channel that has its name, in the file's order. The other
    /// channels keep theirs. To make one step of it, open that before. Answers the names that no
    /// channel has.
    quor::StringList apply(std::span<const LoggerChannel> channels) const;

  private:
    struct Entry {
        quor::String name;
        uint8_t rate;
    };

    std::vector<Entry> entries;
};
