/*
 * Formats lap numbers and times for display. Lap 0 is the out lap, and negative numbers count as
 * unknown.
 */
#include "logdata/channels/formatter.h"

#include <cmath>

#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "logdata/channels/time_span.h"

namespace qtr {

quor::String LapFormatter::format(const quor::TaggedNumber& lap) const {
    const int64_t number = lap.convertedTo(quor::TaggedNumber::Int32).toInt64();
    if (number < 0) return quor::translate("Lap ?");
    if (number == 0) return quor::translate("Out Lap");
    return quor::translate("Lap %0").arg(number);
}

quor::String TimeFormatter::format(const quor::TaggedNumber& seconds) const {
    // Rounds, since the double for 1.001 is a little less than 1.001, and would show as 1.000.
    const double time = std::round(seconds.toDouble() * double(nanosecondsPerSecond));
    // Negated so that NaN takes this path too, along with infinities and times beyond about 9.2
    // billion seconds, whose nanoseconds would overflow.
    if (!(std::abs(time) < 0x1p63)) return quor::formatDouble(seconds.toDouble());
    return formatDuration(LogTime(time), 3);
}

} // namespace qtr
