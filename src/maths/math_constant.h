#pragma once

#include <cstdint>
#include <variant>
#include <vector>

#include "framework/base/string.h"

namespace qtr {

/// A name that stands for a number in scripts.
struct MathConstant {
    quor::String name;
    std::variant<double, std::int64_t, std::uint64_t> value;
};

/// The constants that every script knows.
const std::vector<MathConstant>& builtInConstants();
/// Returns null if there is no such constant. Case matters.
const MathConstant* findConstant(const std::vector<MathConstant>& constants, const quor::String& name);

} // namespace qtr
