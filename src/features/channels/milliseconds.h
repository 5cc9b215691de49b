#pragma once

#include <algorithm>
#include <cmath>
#include <concepts>
#include <limits>

/// Users enter times in seconds, and setups hold them in milliseconds: the nearest number that can be stored,
/// and 0 for what is no time.
template <std::unsigned_integral Stored>
Stored toMilliseconds(double seconds) {
    constexpr double most = std::numeric_limits<Stored>::max();
    return seconds > 0 ? static_cast<Stored>(std::min(std::round(seconds * 1000), most)) : 0;
}
