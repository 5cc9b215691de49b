#pragma once

#include "framework/units/typed_number.h"

namespace quor::units {

/// Seconds that people write as a time. The qualifier tells what "14:30" has: minutes and seconds, or, on a
/// clock, hours and minutes.
UnitID secondsOfTime(bool isClock);
/// A number in such units as "1:32.5". Empty for others, and where the number alone is clearer.
String timeText(double number, const UnitID& unit);
/// Such a time, or else the number with all the digits that somebody may have typed.
String numberText(double number, const UnitID& unit);
/// Whether the text is such a time, and the unit one for it.
bool isTimeText(const String& text, const UnitID& unit);

} // namespace quor::units
