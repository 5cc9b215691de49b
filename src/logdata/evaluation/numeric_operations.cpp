// Functions of plain numbers.

#include <cmath>
#include <limits>
#include <numbers>

#include "logdata/evaluation/math_call.h"
#include "logdata/evaluation/math_lookup_table.h"
#include "logdata/evaluation/math_operations.h"
#include "logdata/evaluation/math_operators.h"
#include "maths/math_errors.h"

namespace qtr {

namespace {

// Turns a function of one double into a handler. The argument is converted first, so integers work
// too.
template <double (*function)(double)>
void ofReal(MathCall& call) {
    const MathValueBlock& x = call.reals(0);
    call.give([&](size_t lane) { return function(x.real(lane)); });
}

// Shares the operator's code. The result goes to the first argument's block, which is where call()
// in the machine expects it.
template <MathOp op>
void asOperator(MathCall& call) {
    applyBinary(op, call.values(0), call.values(1));
}

double fractionOf(double x) {
    // modf stores the whole part in the local copy, which is dropped. The fraction keeps its sign:
    // -2.75 gives -0.75.
    return std::modf(x, &x);
}

double roundHalfAway(double x) {
    // 2.5 becomes 3 and -2.5 becomes -3. Adding 0.0 turns a negative zero into a plain one, as for
    // -0.3, where ceil(-0.8) is -0. NaN takes the second branch and stays NaN.
    return x < 0 ? std::ceil(x - 0.5) + 0.0 : std::floor(x + 0.5);
}

void requireDomain(bool isInside, const char* function) {
    if (!isInside) throw MathVMException(quor::String("Invalid value passed to %0 function").arg(function));
}

double checkedAsinh(double x) {
    // Infinity is reported as overflow rather than as an invalid value, so NaN is checked
    // separately.
    requireDomain(!std::isnan(x), "asinh");
    if (std::isinf(x)) throw std::overflow_error("Overflow in asinh function");
    return std::asinh(x);
}

double checkedAcosh(double x) {
    // The condition is also false for NaN, which is therefore rejected.
    requireDomain(x >= 1, "acosh");
    return std::acosh(x);
}

double checkedAtanh(double x) {
    // Values outside of the range and NaN are invalid. The limits 1 and -1 pass this check, but
    // count as overflow below because the result would be infinite.
    requireDomain(std::abs(x) <= 1, "atanh");
    if (std::abs(x) > 1 - std::numeric_limits<double>::epsilon())
        throw std::overflow_error("Overflow in atanh function");
    return std::atanh(x);
}

// The kind is kept for each lane: integers aren't converted to real numbers, which would lose
// digits of large ones.
void absoluteValue(MathCall& call) {
    const MathValueBlock& x = call.values(0);
    call.give([&](size_t lane) {
        if (x[lane].isReal()) return MathValue(std::abs(x.real(lane)));
        const bool isNegative = x.kinds[lane] == MathValueKind::Int && x.integer(lane) < 0;
        // Negates the unsigned bits, so -5 gives 5 without signed overflow being possible. The
        // lowest integer keeps its bits.
        return isNegative ? MathValue(MathValueKind::Int, 0 - x.bits(lane)) : x[lane];
    });
}

void signOfValue(MathCall& call) {
    const MathValueBlock& x = call.values(0);
    call.give([&](size_t lane) {
        if (!x[lane].isNumber()) throw MathVMInvalidArgument("sgn");
        if (x.kinds[lane] == MathValueKind::UInt) return MathValue(uint64_t(x.bits(lane) != 0));
        // The difference of two truth values is 1, 0 or -1: -3.5 gives 0 - 1. For NaN both
        // comparisons are false, so the result is 0.
        return MathValue(int64_t(x[lane].toReal() > 0) - int64_t(x[lane].toReal() < 0));
    });
}

void arcTangent2(MathCall& call) {
    const MathValueBlock &y = call.reals(0), &x = call.reals(1);
    call.give([&](size_t lane) { return std::atan2(y.real(lane), x.real(lane)); });
}

void highestBitOf(MathCall& call) {
    const MathValueBlock& x = call.raws(0);
    call.give([&](size_t lane) {
        // Gives the position of the highest set bit, not a fractional logarithm: 8 and 10 both
        // have a width of 4 and give 3. Setting the lowest bit makes 0 give 0 instead of wrapping
        // around. A negative integer gives 63, since its top bit is set.
        return MathValue(x.kinds[lane], uint64_t(std::bit_width(x.bits(lane) | 1) - 1));
    });
}

void castAllToReals(MathCall& call) {
    // The index is tested before it is decremented, so the unsigned counter stops after 0. Nothing
    // happens without arguments.
    for (size_t index = call.argumentCount(); index-- > 0;) call.reals(index);
}

/// Finds the smallest or the largest argument. The order of the loop matters if an argument is NaN.
template <class Beats>
void extremeOf(MathCall& call) {
    castAllToReals(call);
    // Folds from the last argument to the first, where the result must end up. max(3, 7, 5) first
    // keeps 7 over 5 and then writes 7 over 3. A comparison with NaN is false and keeps the
    // earlier value, so max(2, NaN) is 2, but max(NaN, 2) is NaN.
    for (size_t index = call.argumentCount(); index-- > 1;) {
        const MathValueBlock& kept = call.argument(index);
        MathValueBlock& earlier = call.argument(index - 1);
        earlier.generate([&](size_t lane) {
            return Beats()(kept.real(lane), earlier.real(lane)) ? kept.real(lane) : earlier.real(lane);
        });
    }
}

template <bool countsZeros>
void averageOf(MathCall& call) {
    castAllToReals(call);
    call.give([&](size_t lane) {
        double sum = 0, count = 0;
        for (size_t index = 0; index < call.argumentCount(); ++index) {
            const double value = call.argument(index).real(lane);
            sum += value;
            // The values 4, 0 and 2 have the sum 6. Divided by 3 they give 2, and by 2 if zeros
            // don't count, which gives 3. NaN differs from 0, so it is counted and makes the
            // result NaN.
            count += countsZeros || value != 0;
        }
        // The count is 0 if there are no arguments, or if zeros are skipped and there is nothing
        // else. The result is then 0 rather than NaN.
        return count == 0 ? 0 : sum / count;
    });
}

void isValidNumber(MathCall& call) {
    const MathValueBlock& x = call.reals(0);
    // Infinite values count as valid.
    call.give([&](size_t lane) { return !std::isnan(x.real(lane)); });
}

// Computes (a * x + b) / (c * x + d). With x = 2 and the coefficients 3, 1, 0 and 2 this is 7 / 2
// = 3.5. A denominator of 0 gives an infinite value or NaN, not an exception.
void firstOrderRational(MathCall& call) {
    const MathValueBlock &x = call.reals(0), &a = call.reals(1), &b = call.reals(2), &c = call.reals(3),
                         &d = call.reals(4);
    call.give([&](size_t lane) {
        return (a.real(lane) * x.real(lane) + b.real(lane)) / (c.real(lane) * x.real(lane) + d.real(lane));
    });
}

template <class Compare>
void compareWithTolerance(MathCall& call) {
    const MathValueBlock &x = call.reals(0), &tolerance = call.reals(1);
    // For x = -0.3 and a tolerance of 0.5 the difference is -0.2, which is near. The limit itself
    // is near as well. With NaN both variants are false, so one isn't simply the opposite of the
    // other.
    call.give([&](size_t lane) { return Compare()(std::abs(x.real(lane)) - tolerance.real(lane), 0); });
}

void clampToRange(MathCall& call) {
    const MathValueBlock &x = call.reals(0), &low = call.reals(1), &high = call.reals(2);
    call.give([&](size_t lane) {
        // The lower limit is checked first and wins if the limits are swapped: 5 with the limits
        // 10 and 1 gives 10. If x is NaN, the result is NaN.
        return low.real(lane) > x.real(lane) ? low.real(lane) : std::min(x.real(lane), high.real(lane));
    });
}

// Both branches were computed before the call, since the machine runs its instructions in order.
// The choice is made for each lane, so the result can mix kinds. A condition of NaN counts as
// true.
void chooseBranch(MathCall& call) {
    const MathValueBlock &condition = call.values(0), &ifTrue = call.argument(1), &ifFalse = call.argument(2);
    call.give([&](size_t lane) { return condition[lane].isNonZero() ? ifTrue[lane] : ifFalse[lane]; });
}

uint32_t noiseHash(uint32_t seed) {
    const uint32_t mixed = seed ^ seed << 13;
    // The arithmetic wraps at 32 bits on purpose, and the mask keeps 31 of them. Seed 0 gives
    // 1376312589. The same seed must give the same number, so that a script can be computed again.
    return (mixed * (mixed * mixed * 15731 + 789221) - 771171059) & 0x7FFFFFFF;
}

double noiseOfHash(uint32_t hash) {
    // Maps 0 to 1 and 2^30 to 0. The largest hash stays just above -1. Seed 0 gives about -0.282.
    return 1 - hash * 0x1p-30;
}

double evenNoise(uint32_t seed) {
    return noiseOfHash(noiseHash(seed));
}

/// Uses the polar method. If no random point is inside the circle, the last one is moved into it.
double gaussianNoise(uint32_t seed) {
    double a = 0, b = 0, radius = 1;
    for (int attempt = 0; attempt < 11 && radius >= 1; ++attempt) {
        // Each hash is the seed of the next one, so the sequence of points depends on the first
        // seed alone. `radius` holds the squared distance from the centre.
        const uint32_t first = noiseHash(seed);
        seed = noiseHash(first);
        a = noiseOfHash(first);
        b = noiseOfHash(seed);
        radius = a * a + b * b;
    }
    if (radius >= 1) {
        // b is above -1, so the numerator is above 0 and at most 1. It becomes the new `radius`,
        // for which the logarithm below isn't positive and the root is real.
        const double shrink = (b * 0.5 + 0.5) / radius;
        a *= shrink;
        radius *= shrink;
    }
    // For a = 0.6 and b = 0 the radius is 0.36 and the result is about 1.43. The centre is
    // excluded because the logarithm and the division need a radius above 0.
    return radius > 0 ? a * std::sqrt(std::log(radius) * -2 / radius) : 0;
}

template <double (*noise)(uint32_t)>
void ofSeed(MathCall& call) {
    const MathValueBlock& seeds = call.integers(0);
    // Only the low 32 bits of the seed count, so seeds that differ by 2^32 give the same noise.
    call.give([&](size_t lane) { return noise(uint32_t(seeds.bits(lane))); });
}

void queryLookupTable(MathCall& call) {
    if (call.argumentCount() == 0)
        throw MathVMException(quor::translate("No parameters given to lookup table query"));
    if (!call.function().attachment) throw MathVMException("Unresolved function call");
    castAllToReals(call);
    // One buffer serves all lanes. It is filled completely before the lookup, and so before the
    // lane's result is stored.
    std::vector<double> inputs(call.argumentCount());
    call.give([&](size_t lane) {
        for (size_t index = 0; index < inputs.size(); ++index)
            inputs[index] = call.argument(index).real(lane);
        return call.function().attachment->lookup(inputs);
    });
}

double squareOf(double x) {
    return x * x;
}
double radiansOf(double degrees) {
    return degrees * (std::numbers::pi / 180);
}
double degreesOf(double radians) {
    return radians * 180 / std::numbers::pi;
}

// Connects operations with their handlers. The conversions, such as Int and Real, have nothing to
// compute: converting the first argument in place already leaves the result where the machine
// expects it. Log and Log10 are the same function.
constexpr MathOperationRow numericRows[] = {
    {MathOperation::Abs, absoluteValue},
    {MathOperation::Sin, ofReal<std::sin>},
    {MathOperation::Cos, ofReal<std::cos>},
    {MathOperation::Tan, ofReal<std::tan>},
    {MathOperation::Asin, ofReal<std::asin>},
    {MathOperation::Acos, ofReal<std::acos>},
    {MathOperation::Atan, ofReal<std::atan>},
    {MathOperation::Atan2, arcTangent2},
    {MathOperation::Sinh, ofReal<std::sinh>},
    {MathOperation::Cosh, ofReal<std::cosh>},
    {MathOperation::Tanh, ofReal<std::tanh>},
    {MathOperation::Asinh, ofReal<checkedAsinh>},
    {MathOperation::Acosh, ofReal<checkedAcosh>},
    {MathOperation::Atanh, ofReal<checkedAtanh>},
    {MathOperation::Pow, asOperator<MathOp::Power>},
    {MathOperation::Exp, ofReal<std::exp>},
    {MathOperation::Ln, ofReal<std::log>},
    {MathOperation::Log, ofReal<std::log10>},
    {MathOperation::Log10, ofReal<std::log10>},
    {MathOperation::Log2, highestBitOf},
    {MathOperation::Floor, ofReal<std::floor>},
    {MathOperation::Ceil, ofReal<std::ceil>},
    {MathOperation::Frac, ofReal<fractionOf>},
    {MathOperation::Sqr, ofReal<squareOf>},
    {MathOperation::Sqrt, ofReal<std::sqrt>},
    {MathOperation::Int, [](MathCall& call) { call.integers(0); }},
    {MathOperation::UInt, [](MathCall& call) { call.unsigneds(0); }},
    {MathOperation::Bool, [](MathCall& call) { call.truths(0); }},
    {MathOperation::Real, [](MathCall& call) { call.reals(0); }},
    {MathOperation::Raw, [](MathCall& call) { call.raws(0); }},
    {MathOperation::Round, ofReal<roundHalfAway>},
    {MathOperation::DegToRad, ofReal<radiansOf>},
    {MathOperation::RadToDeg, ofReal<degreesOf>},
    {MathOperation::Max, extremeOf<std::greater<>>},
    {MathOperation::Min, extremeOf<std::less<>>},
    {MathOperation::Sgn, signOfValue},
    {MathOperation::Mod, asOperator<MathOp::Modulo>},
    {MathOperation::Invalid,
     [](MathCall& call) { call.argument(0).fill(std::numeric_limits<double>::quiet_NaN(), call.lanes()); }},
    {MathOperation::IsValid, isValidNumber},
    {MathOperation::Rational1, firstOrderRational},
    {MathOperation::Near, compareWithTolerance<std::less_equal<>>},
    {MathOperation::NotNear, compareWithTolerance<std::greater<>>},
    {MathOperation::Clamp, clampToRange},
    {MathOperation::Avg, averageOf<true>},
    {MathOperation::AvgNonzero, averageOf<false>},
    {MathOperation::If, chooseBranch},
    {MathOperation::Noise, ofSeed<evenNoise>},
    {MathOperation::NoiseGaussian, ofSeed<gaussianNoise>},
    {MathOperation::LookupTable, queryLookupTable},
};

} // namespace

// The span refers to a constant table with static lifetime, so it can be kept.
std::span<const MathOperationRow> numericOperations() {
    return numericRows;
}

} // namespace qtr
