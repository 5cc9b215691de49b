#pragma once

#include <functional>

#include <gtest/gtest.h>

/// The base of tests whose code posts work to the UI thread. The test's own thread is the UI thread. No
/// window and no display are needed. Posted work that is left at a test's end never runs.
class UiThread : public testing::Test {
  public:
    UiThread();
    ~UiThread() override;

  protected:
    /// Runs the posted work, and the work that it posts in turn. Passes on their exceptions.
    void runPosted();
    /// Runs posted work, timers and events until the condition holds. Returns false if it still doesn't after
    /// twenty seconds.
    [[nodiscard]] bool runUntil(const std::function<bool()>& condition);
};
