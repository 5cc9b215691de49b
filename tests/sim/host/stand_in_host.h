#pragma once

#include <string>
#include <vector>

#include "framework/base/string.h"
#include "support/temporary_folder.h"

/// Runs the simulator host of the tests, stand_in_host.py, in a folder of its own.
struct StandInHost {
    static quor::String program();

    const TemporaryFolder folder;

    quor::String pathOf(const std::string& name) const { return (folder.path / name).string(); }
    /// Writes a firmware, which is a Python script for this host, and returns its path.
    quor::String writeFirmware(const std::string& python, const std::string& name = "TEST.01x00.so") const;
    /// Returns the messages that the host has received so far, if they begin with this text.
    std::vector<std::string> messages(const std::string& beginning = {}) const;
    bool got(const std::string& beginning) const { return !messages(beginning).empty(); }
};
