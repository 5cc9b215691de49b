#pragma once

#include <string>
#include <vector>

#include "framework/base/string.h"
#include "support/temporary_folder.h"

/// The files of stand_in_host.py, in a folder of their own.
struct StandInHost {
    static quor::String program();

    const TemporaryFolder folder;

    quor::String pathOf(const std::string& name) const { return (folder.path / name).string(); }
    /// Answers its path.
    quor::String writeFirmware(const std::string& python, const std::string& name = "TEST.01x00.so") const;
    /// What it has got so far, as far as the lines begin so.
    std::vector<std::string> messages(const std::string& beginning = {}) const;
    bool got(const std::string& beginning) const { return !messages(beginning).empty(); }
};
