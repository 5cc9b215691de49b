/*
 * Compares sampling rates and turns them into frequencies, nanoseconds and text. A rate is a kind
 * plus a period in seconds, and `hasPeriod` tells whether that period counts. Two rates with a
 * period are ordered by it, other pairs by `rankOf`.
 */
#include "logdata/channels/log_rate.h"

#include <stdexcept>

#include "framework/base/translate.h"

namespace qtr {

namespace {

int rankOf(const LogRate& rate) {
    if (rate.hasPeriod()) return 0;
    if (rate.kind == LogRateKind::Variable) return 1;
    if (rate.kind == LogRateKind::Constant) return 2;
    // Undefined rates come last, and so do fixed, burst and periodic ones with a zero period.
    return rate.kind == LogRateKind::Off ? 3 : 4;
}

struct FrequencyUnit {
    double longestPeriod, hertz;
    const char* name;
};
// Sorted from the shortest period, because `rateText` takes the first unit that fits.
constexpr FrequencyUnit frequencyUnits[] = {{1e-9, 1e9, " GHz"}, {1e-6, 1e6, " MHz"}, {1e-3, 1e3, " KHz"}};

} // namespace

LogRate LogRate::fromPeriod(quor::Rational seconds) {
    return {seconds.numerator == 0 ? LogRateKind::Off : LogRateKind::Fixed, seconds};
}

bool LogRate::hasPeriod() const {
    return (isFixed() || kind == LogRateKind::Burst || kind == LogRateKind::Periodic) &&
           period.numerator != 0;
}

double LogRate::frequencyHz() const {
    if (!isFixed()) return kind == LogRateKind::Off ? 0 : -1;
    const quor::Rational seconds = period.normalised();
    if (seconds.numerator <= 0) throw std::domain_error("Invalid rational for fixed rate type");
    return 1 / seconds.toDouble();
}

quor::String LogRate::text() const {
    switch (kind) {
        case LogRateKind::Off:
            return quor::translate("OFF");
        case LogRateKind::Fixed:
        case LogRateKind::Periodic:
            return rateText(period);
        case LogRateKind::Burst:
            return quor::translate("Burst: ") + rateText(period);
        case LogRateKind::Constant:
            return quor::translate("Constant");
        case LogRateKind::Undefined:
            return quor::translate("Undefined");
        case LogRateKind::Variable:
            return quor::translate("Variable");
    }
    return quor::translate("Invalid");
}

bool operator<(const LogRate& left, const LogRate& right) {
    return left.hasPeriod() && right.hasPeriod() ? left.period < right.period : rankOf(left) < rankOf(right);
}

LogRate faster(const LogRate& left, const LogRate& right) {
    // Rates of equal rank are not less than each other, so a tie returns the right one.
    return left < right ? left : right;
}

LogTime periodNs(const LogRate& rate) {
    const auto [count, perSecond] = rate.period;
    if (!rate.hasPeriod() || count < 0 || perSecond <= 0) return 0;
    if (perSecond > nanosecondsPerSecond) return count / (perSecond / nanosecondsPerSecond);
    LogTime period = 0;
    // A period of 1/50 s is 1 * 20,000,000 ns. A product that doesn't fit into the result counts
    // as no valid period.
    return __builtin_mul_overflow(count, nanosecondsPerSecond / perSecond, &period) ? 0 : period;
}

quor::String rateText(const quor::Rational& period) {
    if (period.denominator <= 0 || period.numerator < 0) return quor::translate("Invalid Rate");
    if (period.numerator == 0) return "0 Hz";
    const quor::Rational reduced = period.normalised();
    const double seconds = reduced.toDouble();
    if (seconds >= 60) return quor::toString(seconds / 60) + " min";
    if (seconds >= 1) return quor::toString(seconds) + " s";
    // Dividing the integers directly avoids a second rounding through `seconds`.
    const double hertz = double(reduced.denominator) / double(reduced.numerator);
    // 1/2000 s is 0.0005 s, too long for MHz but within the limit for KHz, so 2000 Hz becomes 2
    // KHz.
    for (const FrequencyUnit& unit : frequencyUnits)
        if (seconds <= unit.longestPeriod) return quor::toString(hertz / unit.hertz) + unit.name;
    return quor::toString(hertz) + " Hz";
}

} // namespace qtr
