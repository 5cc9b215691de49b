#pragma once

#include <cstdint>
#include <memory>

#include "framework/base/string.h"

namespace qtr {

enum class MathOperation : uint8_t;
struct MathLookupTable;

/// A function that scripts can call.
struct MathFunction {
    /// The data of the log that the function needs.
    enum Needs : unsigned {
        Nothing = 0,
        Timebase = 1, ///< time, position or rate of the sample
        Order = 2,    ///< values at other samples
        Laps = 4,
        Distance = 8,
        Filter = 16, ///< samples at a fixed rate
    };
    static constexpr int anyCount = -1;

    quor::String name;
    int argumentCount = 0; ///< or `anyCount`
    quor::String signature;
    quor::String description;
    unsigned needs = Nothing;
    bool enabled = true;
    MathOperation operation{};
    std::shared_ptr<const MathLookupTable> attachment{};
};

using MathFunctionPtr = std::shared_ptr<const MathFunction>;

} // namespace qtr
