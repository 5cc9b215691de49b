/*
 * Looks up the signs and functions of displays in two constant tables. Power is in both: its sign
 * is **, its function name pow.
 */
#include "maths/display_operators.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace qtr {

namespace {

using enum DisplayOperator;

constexpr std::pair<DisplayOperator, std::string_view> writtenSigns[] = {
    {Add, "+"},    {Subtract, "-"},  {Multiply, "*"},   {Divide, "/"},
    {Power, "**"}, {OpenParen, "("}, {CloseParen, ")"}, {Comma, ","},
};

// The upper limit of arguments for min and max, the only functions here that take more than two.
constexpr int anyNumber = 99;

constexpr DisplayFunction functions[] = {
    {ArcCosine, "acos", 1, 1},
    {ArcSine, "asin", 1, 1},
    {ArcTangent, "atan", 1, 1},
    {Cosine, "cos", 1, 1},
    {Exponential, "exp", 1, 1},
    {NaturalLogarithm, "ln", 1, 1},
    {Logarithm10, "log10", 1, 1},
    {Pi, "PI", 0, 0},
    {Power, "pow", 2, 2},
    {Sine, "sin", 1, 1},
    {Square, "sqr", 1, 1},
    {SquareRoot, "sqrt", 1, 1},
    {Tangent, "tan", 1, 1},
    {Absolute, "abs", 1, 1},
    {Minimum, "min", 2, anyNumber},
    {Maximum, "max", 2, anyNumber},
    {Derivative, "derivative", 1, 2, true},
    {Integral, "integrate", 1, 2, true},
    {LapIntegral, "integrate_lap", 1, 2, true},
    {MovingAverage, "filter_avg", 1, 2, true},
};

// Searches by whichever field the member pointer names, so both overloads share it. The result
// points into the static table and stays valid for the whole run.
template <class Value>
const DisplayFunction* find(Value DisplayFunction::* field, Value value) {
    const auto found = std::ranges::find(functions, value, field);
    return found == std::end(functions) ? nullptr : found;
}

} // namespace

std::string_view signOf(DisplayOperator code) {
    for (const auto& [each, sign] : writtenSigns)
        if (each == code) return sign;
    // Function codes end here too: Sine has no entry in the table of signs, so it gives an empty
    // view.
    return {};
}

const DisplayFunction* findDisplayFunction(std::string_view name) {
    return find(&DisplayFunction::name, name);
}

const DisplayFunction* findDisplayFunction(DisplayOperator code) {
    return find(&DisplayFunction::code, code);
}

} // namespace qtr
