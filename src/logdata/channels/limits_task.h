#pragma once

#include <chrono>
#include <functional>
#include <stop_token>

#include "logdata/channels/log_channel.h"
#include "logdata/channels/task_progress.h"

namespace qtr {

/// Finds a channel's limits and peak data: in its cache file or, without a valid one, by reading all samples.
class LimitThreadTask {
  public:
    using Clock = std::function<std::chrono::steady_clock::time_point()>;
    /// While samples are read, an automatic range is updated at most this often.
    static constexpr std::chrono::seconds interimInterval{6};

    explicit LimitThreadTask(LogChannel& channel);

    const quor::RCPtr<LogChannel> channel;

    /// Finds and stores the limits and peak data. Throws what reading the channel throws.
    void run(const Clock& now = std::chrono::steady_clock::now);
    /// Makes the task end soon. Thread-safe.
    void cancel() { stop.request_stop(); }
    bool isCancelled() const { return stop.stop_requested() || channel->isClosing(); }

  private:
    void scan(const Clock& now);

    const TaskProgressUse progress;
    std::stop_source stop;
};

} // namespace qtr
