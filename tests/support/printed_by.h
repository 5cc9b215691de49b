/*
 * Runs a command through popen and collects its standard output up to the end, without reporting
 * its exit status.
 */
#pragma once

#include <cstdio>
#include <string>

/// Returns what a shell command prints.
inline std::string printedBy(const std::string& command) {
    std::string output;
    FILE* const pipe = popen(command.c_str(), "r");
    for (int byte = fgetc(pipe); byte != EOF; byte = fgetc(pipe)) output += char(byte);
    pclose(pipe);
    return output;
}
