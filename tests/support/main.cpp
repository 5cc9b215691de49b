#include <clocale>
#include <cstdlib>

#include <gtest/gtest.h>

#include "support/temporary_folder.h"

namespace {

/// Tests run side by side, and on machines where people work: each process has settings and caches of its
/// own.
void useOwnUserFolders(const std::filesystem::path& home) {
    for (const char* kind : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME"}) {
        setenv(kind, (home / kind).c_str(), true);
    }
}

} // namespace

int main(int count, char** arguments) {
    std::setlocale(LC_ALL, "");
    testing::InitGoogleTest(&count, arguments);
    const TemporaryFolder home;
    useOwnUserFolders(home.path);
    return RUN_ALL_TESTS();
}
