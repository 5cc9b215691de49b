#pragma once

#include <chrono>
#include <functional>
#include <stop_token>

#include "logdata/channels/log_channel.h"
#include "logdata/channels/task_progress.h"

namespace qtr {

/// Finds a channel's limits and peak data: in its cache file, or else in all its samples. It stands in the
/// list of tasks for as long as it lives.
class LimitThreadTask {
  public:
    using Clock = std::function<std::chrono::steady_clock::time_point()>;
    /// So often an automatic range grows while the samples are read.
    static constexpr std::chrono::seconds interimInterval{6};

    explicit LimitThreadTask(LogChannel& channel);

    const quor::RCPtr<LogChannel> channel;

    /// Throws what reading the channel throws.
    void run(const Clock& now = std::chrono::steady_clock::now);
    /// Any thread may call. Under the channel's lock, nothing is stored afterwards.
    void cancel() { stop.request_stop(); }
    bool isCancelled() const { return stop.stop_requested() || channel->isClosing(); }

  private:
    void scan(const Clock& now);

    const TaskProgressUse progress;
    std::stop_source stop;
};

} // namespace qtr
