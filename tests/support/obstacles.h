#pragma once

#include <filesystem>

#include <sys/stat.h>

/// Something that others may have put in the place of a file. Opening a pipe never returns, and reading a
/// device never ends.
struct Obstacle {
    const char* name;
    void (*putAt)(const std::filesystem::path& path);
};

inline constexpr Obstacle obstacles[] = {
    {"pipe", [](const std::filesystem::path& path) { mkfifo(path.c_str(), 0666); }},
    {"socket", [](const std::filesystem::path& path) { mknod(path.c_str(), S_IFSOCK | 0666, 0); }},
    {"device", [](const std::filesystem::path& path) { std::filesystem::create_symlink("/dev/zero", path); }},
    {"folder", [](const std::filesystem::path& path) { std::filesystem::create_directory(path); }},
    {"link in a circle",
     [](const std::filesystem::path& path) { std::filesystem::create_symlink(path.filename(), path); }},
};
