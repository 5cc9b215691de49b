#pragma once

#include <atomic>
#include <mutex>

#include "framework/base/string.h"

namespace quor {

/// What long work and whoever waits for it tell each other. Any thread may call all of it.
class WorkProgress {
  public:
    /// From 0 to 1. It is negative at first, and while the end isn't known.
    void setFraction(double done) { share = done; }
    double fraction() const { return share; }
    /// What is being done just now.
    void setMessage(const String& text);
    String message() const;

    void cancel() { cancelled = true; }
    /// The work asks many times a second.
    bool isCancelled() const { return cancelled; }
    /// Throws an OperationAbortedException once it is cancelled.
    void throwIfCancelled() const;

  private:
    std::atomic<double> share = -1;
    std::atomic<bool> cancelled = false;
    mutable std::mutex lock;
    String currentMessage;
};

} // namespace quor
