#pragma once

#include <algorithm>
#include <cmath>
#include <concepts>
#include <limits>

/// Converts seconds to the nearest number of milliseconds that can be stored.
template <std::unsigned_integral Stored>
Stored toMilliseconds(double seconds) {
    constexpr double most = std::numeric_limits<Stored>::max();
    return seconds > 0 ? static_cast<Stored>(std::min(std::round(seconds * 1000), most)) : 0;
}
