#pragma once

#include <string_view>

namespace qtr {

/// The operators and functions of displays. Their numbers are stored in setups. 0 and negative numbers stand
/// for inputs.
enum class DisplayOperator {
    FirstInput = 0,
    Add = 1,
    Subtract = 2,
    Multiply = 3,
    Divide = 4,
    OpenParen = 5,
    CloseParen = 6,
    Comma = 7,
    ArcCosine = 10,
    ArcSine = 11,
    ArcTangent = 12,
    Cosine = 13,
    Exponential = 14,
    NaturalLogarithm = 15,
    Logarithm10 = 16,
    Pi = 17,
    Power = 18,
    Sine = 19,
    Square = 20,
    SquareRoot = 21,
    Tangent = 22,
    Absolute = 23,
    Nothing = 24, ///< ignored by `parseOperatorList`
    Minimum = 25,
    Maximum = 26,
    Derivative = 40,
    Integral = 41,
    LapIntegral = 42,
    MovingAverage = 43,
    Number = 255,
};

struct DisplayFunction {
    DisplayOperator code;
    std::string_view name; ///< the name in scripts
    int fewestArguments;
    int mostArguments;
    /// Whether one of two arguments has to be a fixed number. Displays expect the number first, scripts
    /// expect it last.
    bool hasNumberFirst = false;
};

/// Returns the sign of an operator, a parenthesis or the comma. It is empty for any other code.
std::string_view signOf(DisplayOperator code);

/// Returns null if displays have no such function.
const DisplayFunction* findDisplayFunction(std::string_view name);
const DisplayFunction* findDisplayFunction(DisplayOperator code);

} // namespace qtr
