#pragma once

#include <cstdlib>
#include <fstream>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "support/temporary_folder.h"

/// Returns the output of a shell command that runs in a folder. The command has to succeed.
inline std::vector<std::string> linesOfCommand(const TemporaryFolder& folder, const std::string& command) {
    const TemporaryFolder output;
    const auto path = output.path / "lines";
    EXPECT_EQ(
        std::system(
            ("cd '" + folder.path.string() + "' && (" + command + ") > '" + path.string() + "'").c_str()),
        0)
        << command;
    std::ifstream file(path);
    std::vector<std::string> lines;
    for (std::string line; std::getline(file, line);) lines.push_back(line);
    return lines;
}

inline std::vector<std::string> linesOfPython(const std::string& script, const TemporaryFolder& folder = {}) {
    std::ofstream(folder.path / "cases.py") << script;
    return linesOfCommand(folder, "/usr/bin/python3 cases.py");
}
