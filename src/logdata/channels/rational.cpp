/*
 * Calculates with fractions of 64-bit integers. Products that don't fit are first reduced exactly,
 * and only then approximated by halving both sides of the fraction. Comparisons and linear
 * evaluation use 128-bit intermediates instead. Terms that can't be made to fit, or that aren't
 * positive where they must be, end in an exception.
 */
#include "logdata/channels/rational.h"

#include <numeric>
#include <optional>
#include <stdexcept>

namespace quor {

namespace {

__extension__ using WideTerm = __int128;

void requirePositive(int64_t first, int64_t second) {
    if (first < 1 || second < 1) throw std::runtime_error("gcd: x and y must be positive");
}

[[noreturn]] void failToReduce() {
    throw std::domain_error("Rational: Can't reduce terms");
}

/// Returns -term. The lowest integer has no opposite, and is returned unchanged.
int64_t oppositeOf(int64_t term) {
    // Unsigned arithmetic wraps, whereas negating the lowest signed integer would be undefined.
    return int64_t(0 - uint64_t(term));
}

int64_t magnitudeOf(int64_t term) {
    return term < 0 ? oppositeOf(term) : term;
}

/// A numerator or a denominator, as a product of two factors.
struct Factors {
    int64_t first, second;

    std::optional<int64_t> product() const {
        int64_t result = 0;
        return __builtin_mul_overflow(first, second, &result) ? std::nullopt : std::optional(result);
    }
    void halve() {
        // Halving the larger factor loses the least precision: 1000 and 7 become 500 and 7.
        int64_t& larger = magnitudeOf(first) > magnitudeOf(second) ? first : second;
        if (magnitudeOf(larger) < 2) failToReduce();
        larger /= 2;
    }
    void cancel(Factors& others) {
        for (int64_t* const own : {&first, &second}) {
            for (int64_t* const other : {&others.first, &others.second}) {
                const int64_t divisor = gcd(magnitudeOf(*own), magnitudeOf(*other));
                *own /= divisor;
                *other /= divisor;
            }
        }
    }
};

} // namespace

int64_t gcd(int64_t first, int64_t second) {
    requirePositive(first, second);
    return std::gcd(first, second);
}

int64_t lcm(int64_t first, int64_t second) {
    // Dividing first keeps the intermediate small: for 4 and 6 this is 4 * (6 / 2) = 12.
    const std::optional<int64_t> multiple = Factors{first, second / gcd(first, second)}.product();
    if (!multiple) failToReduce();
    return *multiple;
}

Rational Rational::normalised() const {
    if (numerator == 0) return *this;
    // A denominator of 0 makes `gcd` throw, and so does the lowest integer, whose magnitude stays
    // negative.
    const int64_t divisor = gcd(magnitudeOf(numerator), magnitudeOf(denominator));
    // The sign moves to the numerator: 6/-4 becomes -3/2.
    return {(denominator < 0 ? -numerator : numerator) / divisor, magnitudeOf(denominator) / divisor};
}

std::weak_ordering Rational::operator<=>(const Rational& other) const {
    if (denominator == other.denominator) return numerator <=> other.numerator;
    requirePositive(denominator, other.denominator);
    // Cross-multiplying keeps the order only for positive denominators. The products of 64-bit
    // terms fit into 128 bits.
    return WideTerm(numerator) * other.denominator <=> WideTerm(other.numerator) * denominator;
}

Rational multiply(const Rational& left, const Rational& right) {
    if (left.numerator == 0 || right.numerator == 0) return {};
    if (left.numerator == left.denominator) return right;
    if (right.numerator == right.denominator) return left;
    // Equal terms cancel across the fractions: 3/4 * 5/3 is 5/4.
    if (left.numerator == right.denominator) return {right.numerator, left.denominator};
    if (right.numerator == left.denominator) return {left.numerator, right.denominator};

    Factors above{left.numerator, right.numerator}, below{left.denominator, right.denominator};
    // Cancelling is exact, so it comes before the halving, which may drop remainders.
    if (!above.product() || !below.product()) above.cancel(below);
    while (!above.product() || !below.product()) {
        // Both sides are halved together, so the quotient stays roughly the same.
        above.halve();
        below.halve();
    }
    return {*above.product(), *below.product()};
}

int64_t evaluateLinear(const Rational& scale, const Rational& offset, int64_t x) {
    const Rational scaled = multiply(scale, {x, 1});
    requirePositive(scaled.denominator, offset.denominator);
    const WideTerm sum =
        WideTerm(scaled.numerator) * offset.denominator + WideTerm(offset.numerator) * scaled.denominator;
    // The division cuts towards zero: a scale of 1/2, an offset of 1/3 and x = 4 give 14 / 6, so
    // 2.
    const WideTerm whole = sum / (WideTerm(scaled.denominator) * offset.denominator);
    // The cast changes the value if it doesn't fit into 64 bits.
    if (whole != int64_t(whole)) failToReduce();
    return int64_t(whole);
}

} // namespace quor
