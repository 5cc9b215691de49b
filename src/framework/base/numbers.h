#pragma once

#include "framework/base/string.h"

namespace quor {

/// The text of a number as `printf` writes it with the given format letter; -1 stands for its usual
/// precision. The decimal sign is always a point.
String formatDouble(double value, char format = 'g', int precision = -1);

} // namespace quor
