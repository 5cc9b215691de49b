#pragma once

#include <cstdint>

#include "logdata/channels/rational.h"
#include "logdata/channels/time_span.h"

namespace qtr {

/// Files contain these numbers.
enum class LogRateKind : uint8_t {
    Off = 0,
    Fixed = 1, ///< sample i is taken i periods after the start
    Burst = 251,
    Periodic = 252,
    Constant = 253,  ///< one value, at the start
    Undefined = 254, ///< not known yet
    Variable = 255,  ///< each sample has its own time
};

/// How often a channel is sampled.
struct LogRate {
    LogRateKind kind = LogRateKind::Off;
    quor::Rational period{1, 1}; ///< seconds; used by `Fixed`, `Burst` and `Periodic`

    // The `from` functions return a fixed rate, or `Off` if the period is 0.

    static LogRate fromPeriod(quor::Rational seconds);
    static LogRate fromNanoseconds(int64_t count) { return fromPeriod({count, nanosecondsPerSecond}); }
    static LogRate fromMicroseconds(int32_t count) { return fromPeriod({count, 1'000'000}); }
    static LogRate fromMilliseconds(int32_t count) { return fromPeriod({count, 1000}); }
    static LogRate undefined() { return {LogRateKind::Undefined}; }

    bool isFixed() const { return kind == LogRateKind::Fixed; }
    /// True for fixed, burst and periodic rates whose period isn't 0.
    bool hasPeriod() const;
    /// Returns the frequency of a fixed rate, 0 for `Off`, and -1 for all other kinds. Throws
    /// std::domain_error if a fixed rate's period isn't positive.
    double frequencyHz() const;
    quor::String text() const;

    bool operator==(const LogRate&) const = default;
};

/// True if the left rate is faster. Rates with a period come first, then variable, constant and off.
bool operator<(const LogRate& left, const LogRate& right);
LogRate faster(const LogRate& left, const LogRate& right);

/// Returns the period in nanoseconds; 0 without a valid period.
LogTime periodNs(const LogRate& rate);

/// Returns a text such as "50 Hz" or, for long periods, "2 s".
quor::String rateText(const quor::Rational& period);

} // namespace qtr
