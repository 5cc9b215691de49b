#include <clocale>
#include <cstdlib>
#include <fstream>

#include <gtest/gtest.h>

#include "platform/loose_thread.h"
#include "support/temporary_folder.h"

namespace {

/// Gives the process settings, caches and documents of its own, since tests run side by side, and on machines
/// where people work.
void useOwnUserFolders(const std::filesystem::path& home) {
    for (const char* kind : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME"}) {
        setenv(kind, (home / kind).c_str(), true);
    }
    const auto configuration = home / "XDG_CONFIG_HOME";
    std::filesystem::create_directory(configuration);
    std::ofstream(configuration / "user-dirs.dirs")
        << "XDG_DOCUMENTS_DIR=\"" << (home / "Documents").string() << "\"\n";
}

} // namespace

int main(int count, char** arguments) {
    std::setlocale(LC_ALL, "");
    testing::InitGoogleTest(&count, arguments);
    int status = EXIT_FAILURE;
    {
        const TemporaryFolder home;
        useOwnUserFolders(home.path);
        status = RUN_ALL_TESTS();
    }
    platform::LooseThread::endProcessBeside(status);
    return status;
}
