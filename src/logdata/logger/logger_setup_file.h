#pragma once

#include <span>
#include <vector>

#include "logdata/logger/logger_channel.h"

/// A file "*.dashlogsetup" with names of channels and their log rates. It is used to copy rates from one
/// setup to another.
class LoggerSetupFile {
  public:
    /// Returns the contents of a file for those channels that are logged.
    static std::vector<char> bytesFor(std::span<const LoggerChannel> channels);
    /// Reads a file. Any thread may call this. Throws a quor::Exception if the file can't be read, or has no
    /// rates.
    static LoggerSetupFile open(const quor::String& path);

    /// Sets the rates of the channels that the file names. For a single undo step, open the step first.
    void apply(std::span<const LoggerChannel> channels) const;

  private:
    struct Entry {
        quor::String name;
        uint8_t rate;
    };

    std::vector<Entry> entries;
};
