#pragma once

#include <atomic>
#include <functional>
#include <memory>

#include "framework/base/guarded_object.h"
#include "logdata/channels/log_data_lap_info.h"

namespace qtr {

class DistanceLookup;

/// The state of a question to a log's thread.
class LogDataFuture {
  public:
    /// Cancels the question, so that no answer is reported. The log also calls this if it can't find an
    /// answer.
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

/// A question that a log's distance channel answers. The answer is reported on the UI thread, unless the
/// receiver has been destroyed.
struct DistanceQuestion {
    using Report = std::function<void()>;
    using Find = std::function<Report(DistanceLookup&)>;

    DistanceQuestion(const quor::GuardedObject* receiver, Find find);
    /// Finds the answer, and returns a function that reports it. Call that function on the UI thread.
    Report answer(DistanceLookup& distances) const;

    const std::shared_ptr<LogDataFuture> future = std::make_shared<LogDataFuture>();

    // These make `find` for the constructor. See `LogFile::requestDistance`.

    static Find between(LogTime first, LogTime second, std::function<void(double metres)> report);
    static Find rangeFrom(LogTime reference, LogTimeRange times, std::function<void(DistanceRange)> report);
    static Find timesFrom(LogTime reference, DistanceRange metres, std::function<void(LogTimeRange)> report);

  private:
    quor::Guard guard;
    Find find;
};

} // namespace qtr
