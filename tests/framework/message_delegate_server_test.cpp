/*
 * Checks work that is posted to a server, often from other threads, and run later by the
 * application's event loop. The tests queue functions that write to a log, turn the loop with
 * runPosted and compare the order. They also cover withdrawal, exceptions, and signals or targets
 * that die before their work is due. SignalProxy builds on this to reach a signal that may be gone
 * by then.
 */
#include "framework/base/message_delegate_server.h"

#include <memory>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include <wx/app.h>

#include "framework/base/signal_proxy.h"
#include "support/ui_thread.h"

using quor::MessageDelegateServer;
using quor::Signal;
using quor::SignalProxy;

namespace {

class PostedWork : public UiThread {
  protected:
    MessageDelegateServer& server = MessageDelegateServer::instance();
    std::string log;
};

} // namespace

TEST_F(PostedWork, WaitsForAnApplicationAndEndsWithIt) {
    const auto held = std::make_shared<int>();
    server.post([this, held] { log += "never "; });
    // Stopping destroys the waiting work without running it, which the count of the shared pointer
    // shows.
    server.stop();
    EXPECT_EQ(held.use_count(), 1);
    // Work posted while the server is stopped is kept, and runs ahead of later work once it
    // starts.
    server.post([this] { log += "early "; });
    runPosted();
    EXPECT_EQ(log, "");
    server.start();
    server.post([this] { log += "later "; });
    runPosted();
    EXPECT_EQ(log, "early later ");
}

TEST_F(PostedWork, ThatPostsItselfWaitsForTheNextTurnAndIsNotOvertaken) {
    int slices = 0;
    std::function<void()> slice = [&] {
        log += "slice ";
        if (++slices == 3) return;
        // Each slice queues its successor before "other", so the next slice runs first. Work
        // posted during a turn has to wait for the following one, or a slice that keeps posting
        // itself would hold up the event loop.
        server.post(slice);
        server.post([this] { log += "other "; });
    };
    server.post(slice);
    wxAppConsole::GetInstance()->ProcessPendingEvents();
    EXPECT_EQ(log, "slice ");
    runPosted();
    EXPECT_EQ(log, "slice slice other slice other ");
}

TEST_F(PostedWork, RunsOnceAndMayPostMore) {
    // The captured unique_ptr makes the function impossible to copy, so the server may only move
    // it.
    const auto ran = server.post([this, owned = std::make_unique<int>(1)] {
        log += std::to_string(*owned);
        server.post([this] { log += "3"; });
    });
    const auto withdrawn = server.post([this] { log += "x"; });
    server.post([this] { log += "2"; });
    EXPECT_TRUE(server.withdraw(withdrawn));
    // Withdrawal succeeds once, and only before the work has run, which the last check shows for
    // the first post.
    EXPECT_FALSE(server.withdraw(withdrawn));
    runPosted();
    EXPECT_EQ(log, "123");
    EXPECT_FALSE(server.withdraw(ran));
}

TEST_F(PostedWork, IsDestroyedWhenItThrows) {
    const auto held = std::make_shared<int>();
    server.post([held] { throw std::runtime_error("work"); });
    EXPECT_THROW(runPosted(), std::runtime_error);
    EXPECT_EQ(held.use_count(), 1);
    // The work that threw has left the queue, so another turn must not throw again.
    runPosted();
}

TEST_F(PostedWork, EmitsSignalsThatAreStillThere) {
    Signal<int, const std::string&> changed;
    auto dying = std::make_unique<Signal<>>();
    changed.connect([&](int number, const std::string& text) { log += std::to_string(number) + text; });
    dying->connect([&] { log += "x"; });
    std::thread([proxy = SignalProxy(changed), dead = SignalProxy(*dying)] {
        std::string text = "a";
        // The argument is copied on posting: the signal gets "a" although text changes before it
        // is delivered.
        proxy.post(1, text);
        text = "b";
        dead.post();
        proxy.post(2, text);
    }).join();
    // The signal dies between posting and delivery, so its call is dropped and no x is logged.
    dying.reset();
    runPosted();
    EXPECT_EQ(log, "1a2b");

    SignalProxy(changed).post(3, "c");
    // Blocking counts at delivery, so a call that was posted earlier is lost too.
    const quor::SignalBlocker blocker(changed);
    runPosted();
    EXPECT_EQ(log, "1a2b");
}

TEST_F(PostedWork, IsNotNeededToForwardASignalToAnother) {
    const Signal<int, const std::string&> source;
    auto target = std::make_unique<Signal<>>();
    target->connect([&] { log += "t"; });
    // The proxy acts directly as a slot and drops the arguments that its target doesn't take. No
    // turn of the loop is needed.
    source.connect(SignalProxy(*target));
    // Runs after the forwarding slot, so the first emit still arrives and the second finds the
    // target gone.
    source.connect([&] { target.reset(); });
    source.emit(1, "");
    source.emit(2, "");
    EXPECT_EQ(log, "t");
}

TEST_F(PostedWork, ComesInOrderFromEachThreadWhileItsTargetsDie) {
    constexpr int threadCount = 8, postCount = 12'500, targetCount = 50;
    struct Target : quor::GuardedObject {};
    std::vector<std::unique_ptr<Target>> targets;
    std::vector<quor::GuardedPtr<Target>> known;
    for (int index = 0; index < targetCount; ++index) {
        targets.push_back(std::make_unique<Target>());
        known.emplace_back(targets.back().get());
    }

    std::vector<int> next(threadCount, 0);
    int met = 0, missed = 0;
    std::vector<std::thread> threads;
    for (int thread = 0; thread < threadCount; ++thread) {
        threads.emplace_back([&, thread] {
            for (int post = 0; post < postCount; ++post) {
                // The guarded pointer is captured by value and read only when the work runs. The
                // counters have no lock, so this relies on all work running on one thread.
                server.post([&, thread, post, target = known[post % targetCount]] {
                    EXPECT_EQ(next[thread]++, post);
                    ++(target ? met : missed);
                });
            }
        });
    }
    // The first target goes before any work has run, so its posts are certain to miss. One target
    // is left alive to the end.
    while (targets.size() > 1) {
        targets.pop_back();
        runPosted();
    }
    for (auto& thread : threads) thread.join();
    runPosted();
    EXPECT_EQ(met + missed, threadCount * postCount);
    // The surviving target gets 8 × 12,500 / 50 = 2,000 posts, and each of them must meet it.
    EXPECT_GE(met, threadCount * postCount / targetCount);
    EXPECT_GT(missed, 0);
}
