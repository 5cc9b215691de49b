#pragma once

#include <cstdlib>
#include <fstream>
#include <sstream>
#include <stdexcept>

#include "support/temporary_folder.h"

/// Returns what a Python script prints. Throws if the script fails.
inline std::stringstream pythonOutput(const std::string& script) {
    const TemporaryFolder folder;
    std::ofstream(folder.path / "oracle.py") << script;
    const std::string command = "cd '" + folder.path.string() + "' && /usr/bin/python3 oracle.py > output";
    if (std::system(command.c_str()) != 0) throw std::runtime_error("Python failed");
    std::stringstream output;
    output << std::ifstream(folder.path / "output").rdbuf();
    return output;
}
