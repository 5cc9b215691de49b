#pragma once

#include <span>
#include <vector>

#include "logdata/logger/logger_channel.h"

/// A file "*.dashlogsetup": names of channels with their log rates, to take from one setup to another.
class LoggerSetupFile {
  public:
    /// That with those channels that are logged, as it is to be written.
    static std::vector<char> bytesFor(std::span<const LoggerChannel> channels);
    /// Reads all of it, on any thread. Throws a quor::Exception for a file that can't be read, or that has no
    /// rates.
    static LoggerSetupFile open(const quor::String& path);

    /// Each entry sets the rate of the first channel that has its name, in the file's order. The other
    /// channels keep theirs. To make one step of it, open that before.
    void apply(std::span<const LoggerChannel> channels) const;

  private:
    struct Entry {
        quor::String name;
        uint8_t rate;
    };

    std::vector<Entry> entries;
};
