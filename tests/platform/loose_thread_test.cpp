/*
 * Checks how a process ends while detached work may still be running. Each case runs in a child
 * process of EXPECT_EXIT, whose exit status tells which way the program ended.
 */
#include "platform/loose_thread.h"

#include <future>

#include <gtest/gtest.h>

using platform::LooseThread;

namespace {

constexpr int wholeEnd = 3;

/// Ends the program, with `wholeEnd` if that would destroy static objects.
void endProgram() {
    // `std::exit` runs this handler before it destroys static objects that were built earlier, so
    // status 3 shows that the usual end was taken.
    std::atexit([] { std::_Exit(wholeEnd); });
    LooseThread::endProcessBeside(EXIT_SUCCESS);
    std::exit(EXIT_SUCCESS);
}

TEST(LooseThreads, KeepTheStaticObjectsThatTheyMayUse) {
    const auto endWithDeadDisk = [] {
        // The temporary promise lives until the whole expression ends, so this wait never returns.
        LooseThread::start([] { std::promise<void>().get_future().wait(); });
        endProgram();
    };
    EXPECT_EXIT(endWithDeadDisk(), testing::ExitedWithCode(EXIT_SUCCESS), "");
}

TEST(LooseThreads, ThatHaveEndedLeaveTheProgramToItsUsualEnd) {
    const auto endLater = [] {
        LooseThread::start([] {});
        while (LooseThread::areAnyRunning()) std::this_thread::yield();
        endProgram();
    };
    EXPECT_EXIT(endLater(), testing::ExitedWithCode(wholeEnd), "");
}

TEST(LooseThreads, AProcessEndsThoughItWaitsForADisk) {
    const auto waitAtTheEnd = [] {
        std::atexit([] { std::promise<void>().get_future().wait(); });
        LooseThread::endProcessAfter(std::chrono::seconds(0), EXIT_SUCCESS);
        std::exit(wholeEnd);
    };
    EXPECT_EXIT(waitAtTheEnd(), testing::ExitedWithCode(EXIT_SUCCESS), "");
}

} // namespace
