#pragma once

#include <atomic>
#include <mutex>

#include "framework/base/string.h"

namespace quor {

/// Connects long work with the code that waits for it. Thread-safe.
class WorkProgress {
  public:
    /// Sets how much is done, from 0 to 1; negative if the end isn't known.
    void setFraction(double done) { share = done; }
    double fraction() const { return share; }
    /// Sets a text that tells what is being done.
    void setMessage(const String& text);
    String message() const;

    void cancel() { cancelled = true; }
    /// True once `cancel` was called. The work has to check this many times a second.
    bool isCancelled() const { return cancelled; }
    /// Throws an OperationAbortedException if the work was cancelled.
    void throwIfCancelled() const;

  private:
    std::atomic<double> share = -1;
    std::atomic<bool> cancelled = false;
    mutable std::mutex lock;
    String currentMessage;
};

} // namespace quor
