#include "sim/host/stand_in_host.h"

#include <fstream>

quor::String StandInHost::program() {
    return STAND_IN_HOST;
}

quor::String StandInHost::writeFirmware(const std::string& python, const std::string& name) const {
    // Removes the log of the former run, or a second start in the same test would find old
    // messages.
    std::filesystem::remove(folder.path / "messages.txt");
    std::ofstream(folder.path / name) << python;
    return pathOf(name);
}

std::vector<std::string> StandInHost::messages(const std::string& beginning) const {
    std::ifstream file(folder.path / "messages.txt");
    std::vector<std::string> lines;
    // A last line without its line end sets eof and is left out, because the host may still be
    // writing it; a later call returns it whole.
    for (std::string line; std::getline(file, line) && !file.eof();)
        if (line.starts_with(beginning)) lines.push_back(line);
    return lines;
}
