#pragma once

#include <functional>

#include <gtest/gtest.h>

/// The base of tests whose code posts work to the UI thread. The test's own thread is the UI thread; no
/// window and no display are needed. What a test leaves posted never runs.
class UiThread : public testing::Test {
  public:
    UiThread();
    ~UiThread() override;

  protected:
    /// Runs the work that is posted, and what it posts in turn. What the work throws reaches the caller.
    void runPosted();
    /// Runs posted work, timers and events until the condition holds; false when it still doesn't after
    /// twenty seconds.
    [[nodiscard]] bool runUntil(const std::function<bool()>& condition);
};
