#pragma once

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <system_error>

/// An empty folder. At the end of its scope, it is deleted with everything in it.
class TemporaryFolder {
  public:
    TemporaryFolder() : path(make()) {}
    ~TemporaryFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(path, ignored);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const std::filesystem::path path;

  private:
    static std::filesystem::path make() {
        auto pattern = (std::filesystem::temp_directory_path() / "varneth-test.XXXXXX").string();
        if (!mkdtemp(pattern.data())) throw std::system_error(errno, std::generic_category(), pattern);
        return pattern;
    }
};
