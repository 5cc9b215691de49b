#pragma once

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <future>
#include <optional>
#include <sstream>

#include <gio/gio.h>
#include <gtest/gtest.h>

#include "support/printed_by.h"

/// A session's D-Bus for this process and those that it starts.
class SessionBus {
  public:
    SessionBus() {
        std::istringstream started(printedBy("dbus-daemon --session --fork --print-address=1 --print-pid=1"));
        std::string address;
        started >> address >> daemon;
        setenv("DBUS_SESSION_BUS_ADDRESS", address.c_str(), 1);
    }
    SessionBus(const SessionBus&) = delete;
    SessionBus& operator=(const SessionBus&) = delete;
    ~SessionBus() { kill(daemon, SIGTERM); }

  private:
    pid_t daemon = 0;
};

/// Gives a suite a bus of its own, so that its tests can offer objects to other processes.
template <class Test>
class WithSessionBus : public Test {
  protected:
    static void SetUpTestSuite() { bus.emplace(); }
    static void TearDownTestSuite() { bus.reset(); }

    /// Returns what a shell command prints, including errors. The command starts once this process has the
    /// name on the bus, and this process answers its calls.
    std::string outputOfClient(const std::string& name, const std::string& command) {
        auto output = std::async(std::launch::async, [&] {
            return printedBy("exec 2>&1; gdbus wait --session --timeout 15 " + name + "; " + command);
        });
        const auto isOver = [&] {
            // Without windows, the event loop doesn't handle the bus.
            g_main_context_iteration(nullptr, false);
            return output.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        };
        EXPECT_TRUE(this->runUntil(isOver));
        return output.get();
    }

  private:
    static inline std::optional<SessionBus> bus;
};
