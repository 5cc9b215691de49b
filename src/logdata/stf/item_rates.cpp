/*
 * Converts between a `LogRate` and the three values by which an item can store it: a count of the
 * log's base units, a number of microseconds, and an old code for certain periods. `readRate`
 * takes the first that it finds, in this order. `writeRate` therefore updates or deletes all
 * three, so that no old value hides the new rate. Rates without a period are stored as negative
 * numbers in place of the microseconds.
 */
#include "logdata/stf/item_rates.h"

#include <limits>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/model/rate_code.h"
#include "setup/store/ids.h"

namespace qtr::stf {

using quor::Rational;
using quor::translate;

namespace {

constexpr Rational usualBaseUnit{1, 1000};

/// Returns the number by which VID_RATE_MICROSEC stores a kind of rate that has no period.
int32_t numberOfKind(LogRateKind kind) {
    switch (kind) {
        case LogRateKind::Variable:
            return -1;
        case LogRateKind::Undefined:
            return -2;
        case LogRateKind::Constant:
            return -3;
        default:
            // `writeRate` handles fixed rates and `Off` itself, so neither gets here.
            throw quor::Exception(translate("stf::File::writeRate: Log rate type not handled."));
    }
}

LogRate rateFromMicroseconds(int32_t number) {
    if (number >= 0) return LogRate::fromMicroseconds(number);
    // Searches with `numberOfKind`, so the numbers are listed only once. For example, -2 gives
    // `Undefined`, and -4 throws.
    for (const LogRateKind kind : {LogRateKind::Variable, LogRateKind::Undefined, LogRateKind::Constant})
        if (number == numberOfKind(kind)) return {kind};
    throw quor::Exception(translate("Unknown log rate %0").arg(number));
}

int64_t inBaseUnits(const Rational& period, const Rational& unit) {
    // Divides by the unit by multiplying with its reciprocal. The result is cut to a whole number:
    // 1/400 s in units of 1/1000 s is 2. A denominator of 0 gives 0, which `writePeriod` treats as
    // no count.
    const Rational count = multiply(period, {unit.denominator, unit.numerator});
    return count.denominator == 0 ? 0 : count.numerator / count.denominator;
}

void writePeriod(SetupItemAdaptor& item, const LogRate& rate, const Rational& baseUnit) {
    const LogTime microseconds = periodNs(rate) / 1000;
    const bool fits = microseconds > 0 && microseconds <= std::numeric_limits<int32_t>::max();
    const bool hasOtherUnit = baseUnit.denominator != 0 && baseUnit != usualBaseUnit;
    const int64_t count = inBaseUnits(rate.period, baseUnit);
    // The count is needed if the microseconds can't hold the period: one hour is 3,600,000,000 µs,
    // too much for an int32_t, but 3,600,000 units of 1 ms. A count that exists must be updated
    // too, because `readRate` prefers it.
    if (count != 0 && (!fits || hasOtherUnit || item.hasValue(VID_RATE_64)))
        item.changeValueT<int64_t>(VID_RATE_64, count);
    else
        item.deleteValue(VID_RATE_64);
    if (fits)
        item.changeValueT<int32_t>(VID_RATE_MICROSEC, int32_t(microseconds));
    else
        item.deleteValue(VID_RATE_MICROSEC);
    const std::optional<uint8_t> code = legacyCode(rate);
    if (code)
        item.changeValueT<uint8_t>(VID_ABS_RATE, *code);
    else
        item.deleteValue(VID_ABS_RATE);
}

} // namespace

LogRate readRate(const SetupItemAdaptor& item, const Rational& baseUnit) {
    // `baseUnit` must be the unit that the count was written with: 10 units of 1/1000 s are 1/100
    // s.
    if (const auto count = item.getValueTP<int64_t>(VID_RATE_64))
        return LogRate::fromPeriod(multiply({*count, 1}, baseUnit));
    // Here 0 means the same as a missing value, and leads to the old code. If that is missing too,
    // `rateCodeCount` is out of range and gives a default `LogRate`.
    const auto microseconds = item.getValueOr<int32_t>(VID_RATE_MICROSEC, 0);
    return microseconds != 0 ? rateFromMicroseconds(microseconds)
                             : rateFromLegacyCode(item.getValueOr<uint8_t>(VID_ABS_RATE, rateCodeCount));
}

void writeRate(SetupItemAdaptor item, const LogRate& rate, const Rational& baseUnit) {
    if (rate.isFixed()) return writePeriod(item, rate, baseUnit);
    // `Off` has no number: all three values are deleted.
    const int32_t number = rate.kind == LogRateKind::Off ? 0 : numberOfKind(rate.kind);
    if (number != 0)
        item.changeValueT<int32_t>(VID_RATE_MICROSEC, number);
    else
        item.deleteValue(VID_RATE_MICROSEC);
    // Otherwise, `readRate` could still return the old period.
    item.deleteValue(VID_RATE_64);
    item.deleteValue(VID_ABS_RATE);
}

LogRate rateFromLegacyCode(uint8_t code) {
    return code < rateCodeCount ? LogRate::fromMilliseconds(int32_t(ratePeriodMs(code))) : LogRate();
}

std::optional<uint8_t> legacyCode(const LogRate& rate) {
    // The period must match exactly, to the nanosecond. If several codes have the same period, the
    // lowest is returned.
    if (rate.isFixed())
        for (uint8_t code = 0; code < rateCodeCount; ++code)
            if (periodNs(rate) == LogTime(ratePeriodMs(code)) * 1'000'000) return code;
    return std::nullopt;
}

} // namespace qtr::stf
