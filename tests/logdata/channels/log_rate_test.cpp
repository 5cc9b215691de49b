/*
 * Checks exact fractions and the sample rates built on them, whose periods are fractions of a
 * second. The first tests fix when a fraction is reduced, approximated or refused. The later ones
 * cover order, equality, conversion to nanoseconds and hertz, and display texts, with Python's
 * Fraction as an independent reference for random periods.
 */
#include "logdata/channels/log_rate.h"

#include <limits>

#include <gtest/gtest.h>

#include "framework/base/narrow_cast.h"
#include "logdata/python_output.h"

using namespace qtr;
using quor::Rational;

namespace {

// Gives the bare terms, because comparing two Rationals goes by value and would not show whether
// they were reduced.
std::pair<int64_t, int64_t> termsOf(const Rational& fraction) {
    return {fraction.numerator, fraction.denominator};
}

} // namespace

TEST(Rationals, AreReducedAndRefuseWhatHasNoDivisor) {
    EXPECT_EQ(quor::gcd(12, 18), 6);
    EXPECT_EQ(quor::lcm(4, 6), 12);
    EXPECT_THROW(quor::gcd(0, 5), std::runtime_error);
    // The sign moves to the numerator, so 6/-4 becomes -3/2. Zero keeps its denominator.
    EXPECT_EQ(termsOf(Rational{6, -4}.normalised()), termsOf({-3, 2}));
    EXPECT_EQ(termsOf(Rational{0, 7}.normalised()), termsOf({0, 7}));
    EXPECT_THROW((Rational{1, 0}.normalised()), std::runtime_error);
    // The smallest int64_t has no positive counterpart, so its sign cannot be removed.
    EXPECT_THROW((Rational{std::numeric_limits<int64_t>::min(), 3}.normalised()), std::runtime_error);
    // Comparison expects positive denominators; normalise a fraction first if its sign may be
    // below.
    EXPECT_THROW((void)(Rational{1, -2} == Rational{1, 2}), std::runtime_error);
}

TEST(Rationals, MultiplyExactlyOrCloselyOrNotAtAll) {
    EXPECT_EQ(termsOf(multiply(Rational{20, 1000}, {1000, 1})), termsOf({20, 1}));
    // The product is exact but not necessarily in lowest terms: 15/24 is not turned into 5/8.
    EXPECT_EQ(termsOf(multiply(Rational{3, 4}, {5, 6})), termsOf({15, 24}));
    constexpr int64_t large = 4'000'000'000'000'000'037;
    // Multiplying the numerators directly would overflow int64_t, so common factors have to go
    // first, leaving 3/4.
    EXPECT_EQ(multiply(Rational{large, 6}, {9, 2 * large}), (Rational{3, 4}));
    // Nothing useful cancels here, and a close approximation is accepted instead of an exact
    // result.
    EXPECT_NEAR(multiply(Rational{-large, large - 2}, {large - 4, large - 6}).toDouble(), -1, 1e-8);
    // The value itself, about 5e36, is beyond int64_t, so not even an approximation is possible.
    EXPECT_THROW(multiply(Rational{large, 1}, {large, 3}), std::domain_error);
    // 25/1,000,000 * 100,000 + 1/2 = 2.5 + 0.5 = 3, so the fractions are added before the result
    // becomes whole.
    EXPECT_EQ(quor::evaluateLinear({25, 1'000'000}, {1, 2}, 100'000), 3);
    // -5/3 is cut towards zero to -1, not rounded to -2.
    EXPECT_EQ(quor::evaluateLinear({-1, 3}, {0, 1}, 5), -1);
}

TEST(LogRates, AgreeWithPythonsFractions) {
    // Each line holds two periods, whether the first is less or equal, and the first in
    // nanoseconds, or -1 if that is not whole. The factor leaves many fractions unreduced, and
    // doubling both terms yields equal pairs with different terms. The fixed seed makes failures
    // repeatable.
    auto cases = pythonOutput(R"(
import random
from fractions import Fraction
random.seed(1)
def period():
    factor = random.choice([1, 1, 3, 7])
    below = random.choice([2 ** random.randint(0, 9) * 5 ** random.randint(0, 9), random.randint(1, 10 ** 12)])
    return random.randint(1, 10 ** random.randint(0, 8)) * factor, below * factor
for _ in range(5000):
    a = period()
    b = random.choice([period(), period(), (a[0] * 2, a[1] * 2)])
    time = Fraction(*a) * 10 ** 9
    print(*a, *b, int(Fraction(*a) < Fraction(*b)), int(Fraction(*a) == Fraction(*b)), time if time.denominator == 1 else -1)
)");
    int count = 0;
    Rational a, b;
    for (int64_t isLess, isEqual, time;
         cases >> a.numerator >> a.denominator >> b.numerator >> b.denominator >> isLess >> isEqual >> time;
         ++count) {
        // Rates sort by period, so the faster rate is the lesser one.
        ASSERT_EQ(LogRate::fromPeriod(a) < LogRate::fromPeriod(b), isLess == 1);
        ASSERT_EQ(LogRate::fromPeriod(a) == LogRate::fromPeriod(b), isEqual == 1);
        if (time >= 0) ASSERT_EQ(periodNs(LogRate::fromPeriod(a.normalised())), time);
    }
    // If Python failed or its output broke off, the loop would just end early; the count reveals
    // that.
    EXPECT_EQ(count, 5000);
}

TEST(LogRates, StandInOneOrder) {
    using enum LogRateKind;
    // Listed in ascending order. Fixed and burst rates mix by period, and kinds without a period
    // follow them.
    const LogRate rates[] = {
        {Fixed, {1, 100}}, {Burst, {1, 50}}, {Fixed, {1, 10}}, {Variable}, {Constant}, {Off}, {Undefined}};
    for (size_t left = 0; left < std::size(rates); ++left)
        for (size_t right = 0; right < std::size(rates); ++right)
            EXPECT_EQ(rates[left] < rates[right], left < right) << left << " " << right;
    EXPECT_FALSE(LogRate::fromMilliseconds(0) < LogRate{Off});
    // An undefined rate loses even to a fixed rate with a period of 0.
    EXPECT_EQ(faster({Undefined}, {Fixed, {0, 1}}).kind, Fixed);
}

TEST(LogRates, TellPeriodAndFrequency) {
    using enum LogRateKind;
    // The remaining third of a nanosecond is lost.
    EXPECT_EQ(periodNs({Fixed, {1, 3}}), 333'333'333);
    // A rate without a usable period gives 0: a kind that has none, a zero denominator, a negative
    // period, or one whose nanoseconds exceed int64_t.
    for (const LogRate rate :
         {LogRate{Variable}, {Fixed, {1, 0}}, {Fixed, {-1, 5}}, {Fixed, {int64_t(1) << 62, 1}}})
        EXPECT_EQ(periodNs(rate), 0);
    EXPECT_EQ(LogRate::fromMicroseconds(20'000).frequencyHz(), 50);
    // Here -1 means that the kind has no frequency. A rate made from 0 ns gives 0, but a fixed
    // rate with period 0/1 throws.
    EXPECT_EQ(LogRate{Variable}.frequencyHz(), -1);
    EXPECT_EQ(LogRate::fromNanoseconds(0).frequencyHz(), 0);
    EXPECT_THROW((LogRate{Fixed, {0, 1}}.frequencyHz()), std::domain_error);
}

TEST(LogRates, HaveTexts) {
    using enum LogRateKind;
    // Periods longer than a second are shown as times, as 3/2 becomes 1.5 s, and shorter ones as
    // frequencies with a fitting prefix. A zero period reads 0 Hz, while a negative one and an
    // unknown kind each have their own text.
    const std::pair<LogRate, const char*> cases[] = {{{Off}, "OFF"},
                                                     {{LogRateKind(2)}, "Invalid"},
                                                     {{Burst, {1, 100}}, "Burst: 100 Hz"},
                                                     {{Periodic, {1, 3}}, "3 Hz"},
                                                     {{Fixed, {0, 5}}, "0 Hz"},
                                                     {{Fixed, {1, -5}}, "Invalid Rate"},
                                                     {{Fixed, {60, 1}}, "1 min"},
                                                     {{Fixed, {3, 2}}, "1.5 s"},
                                                     {{Fixed, {1, 1000}}, "1 KHz"},
                                                     {{Fixed, {1, 1'000'000}}, "1 MHz"},
                                                     {{Fixed, {1, 2'500'000'000}}, "2.5 GHz"},
                                                     {{Constant}, "Constant"},
                                                     {{Undefined}, "Undefined"},
                                                     {{Variable}, "Variable"}};
    for (const auto& [rate, text] : cases) EXPECT_EQ(rate.text(), text);
}
