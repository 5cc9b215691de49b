#pragma once

#include <atomic>
#include <functional>
#include <memory>

#include "framework/base/guarded_object.h"
#include "logdata/channels/log_data_lap_info.h"

namespace qtr {

class DistanceLookup;

/// What a user is told of a question to a log's thread.
class LogDataFuture {
  public:
    /// No answer comes any more. The log does it, too, when it fails to find one.
    void cancel() { cancelled = true; }
    bool isCancelled() const { return cancelled; }
    bool isFinished() const { return finished; }

  private:
    friend struct DistanceQuestion;
    std::atomic<bool> cancelled = false, finished = false;
};

struct DistanceRange {
    double start = 0, end = 0; ///< metres, the smaller one first
};

/// Something that a log's distance channel tells. Its answer goes to a receiver on the UI thread, while that
/// lives.
struct DistanceQuestion {
    using Report = std::function<void()>;
    using Find = std::function<Report(DistanceLookup&)>;

    DistanceQuestion(const quor::GuardedObject* receiver, Find find);
    /// Gives what tells the answer on the UI thread. Throws what reading the distance does.
    Report answer(DistanceLookup& distances) const;

    const std::shared_ptr<LogDataFuture> future = std::make_shared<LogDataFuture>();

    // What to find.

    static Find between(LogTime first, LogTime second, std::function<void(double metres)> report);
    static Find rangeFrom(LogTime reference, LogTimeRange times, std::function<void(DistanceRange)> report);
    static Find timesFrom(LogTime reference, DistanceRange metres, std::function<void(LogTimeRange)> report);

  private:
    quor::Guard guard;
    Find find;
};

} // namespace qtr
