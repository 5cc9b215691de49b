#include "platform/crash_report.h"

#include <csignal>
#include <fstream>
#include <iterator>

#include <gtest/gtest.h>

#include "support/temporary_folder.h"

namespace {

/// Calls something that isn't a function. That is often how the use of a deleted object is noticed.
TEST(CrashReports, TellWhoCalledWhatIsNoFunction) {
    for (const uintptr_t place : {uintptr_t(0), uintptr_t(4711)}) {
        SCOPED_TRACE(place);
        const TemporaryFolder folder;
        const auto crash = [&] {
            platform::reportCrashes(folder.path, "Test");
            void (*const volatile nothing)() = reinterpret_cast<void (*)()>(place);
            nothing();
        };
        EXPECT_EXIT(crash(), testing::KilledBySignal(SIGSEGV), "");
        std::string report;
        for (const auto& file : std::filesystem::directory_iterator(folder.path))
            report.assign(std::istreambuf_iterator<char>(std::ifstream(file.path()).rdbuf()), {});
        EXPECT_NE(report.find("__libc_start_main"), std::string::npos) << report;
    }
}

} // namespace
