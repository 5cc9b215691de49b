/*
 * Runs tasks on worker threads and checks what their signals tell the UI thread. make() connects a
 * new task to a log of strings, the work posts messages from its own thread, and ends() lets the
 * UI thread run until "end" is the last entry. The tests then compare the log and the state for
 * work that completes, throws, is cancelled before it begins or is cancelled while it runs.
 */
#include "framework/services/background_task.h"

#include <gmock/gmock.h>

#include <future>
#include <thread>

#include "framework/base/exception.h"
#include "framework/services/async_service.h"
#include "support/ui_thread.h"

using quor::BackgroundTask;
using quor::String;
using quor::logging::Level;
using State = BackgroundTask::State;
using testing::ElementsAre;

namespace {

class BackgroundTasks : public UiThread {
  protected:
    std::shared_ptr<BackgroundTask> make(BackgroundTask::Work work) {
        const auto task = std::make_shared<BackgroundTask>("Export", std::move(work));
        // The slots capture the fixture but not the task. A shared pointer to the task inside its
        // own signals would keep it alive, and the last test expects it to expire.
        const auto note = [this, uiThread = std::this_thread::get_id()](const String& text) {
            EXPECT_EQ(std::this_thread::get_id(), uiThread);
            told.push_back(text.toUtf8());
        };
        task->message.connect(
            [=](Level level, const String& text) { note(quor::logging::levelWord(level) + (": " + text)); });
        task->heading.connect(note);
        task->finished.connect([=] { note("end"); });
        told.clear();
        return task;
    }
    bool ends() {
        return runUntil([&] { return !told.empty() && told.back() == "end"; });
    }

    std::vector<std::string> told;
};

// Progress is 0 before the start, negative while the work hasn't reported any, and 1 at the end.
// The second start() must have no effect, or the messages would appear twice.
TEST_F(BackgroundTasks, TellTheirMessagesInOrderAndThenTheirEnd) {
    const auto task = make([](BackgroundTask& self) {
        self.postHeading("Fonts");
        self.postMessage(Level::Warning, "One is missing");
    });
    EXPECT_EQ(task->progress(), 0);
    task->start();
    task->start();
    EXPECT_LT(task->progress(), 0);
    ASSERT_TRUE(ends());
    EXPECT_THAT(told, ElementsAre("Fonts", "Warning: One is missing", "end"));
    EXPECT_EQ(task->state(), State::Completed);
    EXPECT_EQ(task->progress(), 1);
}

TEST_F(BackgroundTasks, FailWithWhatTheWorkThrows) {
    const auto task = make([](BackgroundTask&) { throw quor::Exception("Überlauf"); });
    task->start();
    ASSERT_TRUE(ends());
    EXPECT_THAT(told, ElementsAre("Error: Überlauf", "end"));
    EXPECT_EQ(task->state(), State::Failed);
    EXPECT_EQ(task->error(), "Überlauf");
}

TEST_F(BackgroundTasks, NeverBeginOnceTheyAreCancelled) {
    quor::AsyncService worker(nullptr, 1);
    std::promise<void> release;
    // Keeps the worker busy so that the task is still queued when it is cancelled.
    worker.post([&] { release.get_future().wait(); });
    const auto task = make([](BackgroundTask&) { ADD_FAILURE(); });
    task->start(worker);
    task->cancel();
    EXPECT_EQ(task->progress(), 0);
    EXPECT_TRUE(ends()); // without waiting for the others
    EXPECT_EQ(task->state(), State::Aborted);
    // The worker is released only now, which proves that the end was told while it was still
    // blocked.
    release.set_value();
}

TEST_F(BackgroundTasks, OutliveWhoeverLetsThemGo) {
    std::atomic<bool> hasBegun = false;
    auto task = make([&](BackgroundTask& self) {
        hasBegun = true;
        while (!self.workProgress().isCancelled()) std::this_thread::yield();
        self.postMessage(Level::Info, "Tidying");
        self.workProgress().throwIfCancelled();
    });
    task->start();
    // Cancelling earlier could keep the work from beginning at all, which is the case tested
    // above.
    ASSERT_TRUE(runUntil([&] { return hasBegun.load(); }));
    task->cancel();
    // Gives up the test's only shared pointer while the work still runs, so the task has to stay
    // alive by other means until its end is told.
    const std::weak_ptr<BackgroundTask> left = std::exchange(task, nullptr);
    ASSERT_TRUE(ends());
    EXPECT_THAT(told, ElementsAre("Info: Tidying", "end"));
    EXPECT_TRUE(left.expired());
}

} // namespace
