#pragma once

#include <compare>
#include <cstdint>

namespace quor {

/// Both throw std::runtime_error unless the numbers are positive.
int64_t gcd(int64_t first, int64_t second);
int64_t lcm(int64_t first, int64_t second);

/// An exact fraction; in logs one of seconds. Nothing reduces it by itself. What needs a positive denominator
/// and finds none throws as `gcd` does.
struct Rational {
    int64_t numerator = 0;
    int64_t denominator = 1;

    /// In lowest terms, with the sign in the numerator. Zero stays as it is.
    Rational normalised() const;
    double toDouble() const { return double(numerator) / double(denominator); }

    std::weak_ordering operator<=>(const Rational& other) const;
    bool operator==(const Rational& other) const { return *this <=> other == 0; }
};

/// Exact as long as 64 bits hold it, else close. Throws std::domain_error for what is too large or too small.
Rational multiply(const Rational& left, const Rational& right);
/// scale * x + offset, without its fraction. Throws as `multiply` does.
int64_t evaluateLinear(const Rational& scale, const Rational& offset, int64_t x);

} // namespace quor
