#pragma once

#include <cstdint>

#include "logdata/channels/rational.h"
#include "logdata/channels/time_span.h"

namespace qtr {

/// Files hold these numbers.
enum class LogRateKind : uint8_t {
    Off = 0,
    Fixed = 1, ///< sample i lies i periods behind the start
    Burst = 251,
    Periodic = 252,
    Constant = 253,  ///< one value, at the start
    Undefined = 254, ///< not known yet
    Variable = 255,  ///< each sample has its own time
};

/// How often a channel is sampled.
struct LogRate {
    LogRateKind kind = LogRateKind::Off;
    quor::Rational period{1, 1}; ///< seconds; it counts for the periodic kinds

    // Fixed rates; without a duration they are off.

    static LogRate fromPeriod(quor::Rational seconds);
    static LogRate fromNanoseconds(int64_t count) { return fromPeriod({count, nanosecondsPerSecond}); }
    static LogRate fromMicroseconds(int32_t count) { return fromPeriod({count, 1'000'000}); }
    static LogRate fromMilliseconds(int32_t count) { return fromPeriod({count, 1000}); }
    static LogRate undefined() { return {LogRateKind::Undefined}; }

    bool isFixed() const { return kind == LogRateKind::Fixed; }
    /// Whether it is fixed, a burst or periodic, and its period isn't 0.
    bool hasPeriod() const;
    /// 0 when it is off, -1 for all other kinds but the fixed one. Throws std::domain_error when the period
    /// of that isn't positive.
    double frequencyHz() const;
    quor::String text() const;

    bool operator==(const LogRate&) const = default;
};

/// Whether the left one is faster. Periods come first, the shortest in front; then variable, constant, off,
/// and all others alike.
bool operator<(const LogRate& left, const LogRate& right);
/// The right one where neither is.
LogRate faster(const LogRate& left, const LogRate& right);

/// Exact where a second has a whole number of the period's units. 0 without a period that is positive and
/// fits.
LogTime periodNs(const LogRate& rate);

/// A frequency such as "50 Hz", or from a second on the period itself.
quor::String rateText(const quor::Rational& period);

} // namespace qtr
