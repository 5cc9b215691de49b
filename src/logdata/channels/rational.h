#pragma once

#include <compare>
#include <cstdint>

namespace quor {

/// These functions throw std::runtime_error unless the numbers are positive. `lcm` throws std::domain_error
/// if its result is too large.
int64_t gcd(int64_t first, int64_t second);
int64_t lcm(int64_t first, int64_t second);

/// An exact fraction. Logs use it for seconds. It isn't reduced automatically. Comparing needs positive
/// denominators.
struct Rational {
    int64_t numerator = 0;
    int64_t denominator = 1;

    /// Returns the fraction in lowest terms, with the sign in the numerator.
    Rational normalised() const;
    double toDouble() const { return double(numerator) / double(denominator); }

    std::weak_ordering operator<=>(const Rational& other) const;
    bool operator==(const Rational& other) const { return *this <=> other == 0; }
};

/// Returns the exact product if it fits 64 bits, and a close one otherwise. Throws std::domain_error if the
/// product is too large or too small.
Rational multiply(const Rational& left, const Rational& right);
/// Returns scale * x + offset, truncated to an integer. Throws like `multiply`.
int64_t evaluateLinear(const Rational& scale, const Rational& offset, int64_t x);

} // namespace quor
