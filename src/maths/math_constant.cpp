/*
 * Keeps the built-in named numbers in one list, made on first use, and looks names up in a list
 * given by the caller.
 */
#include "maths/math_constant.h"

#include <algorithm>
#include <numbers>

namespace qtr {

const std::vector<MathConstant>& builtInConstants() {
    static const std::vector<MathConstant> constants = {
        {"PI", std::numbers::pi},  {"PHI", std::numbers::phi}, {"E", std::numbers::e},
        {"true", std::int64_t(1)}, {"false", std::int64_t(0)},
    };
    return constants;
}

const MathConstant* findConstant(const std::vector<MathConstant>& constants, const quor::String& name) {
    const auto found = std::ranges::find(constants, name, &MathConstant::name);
    // The result points into the caller's list and must not outlive it.
    return found == constants.end() ? nullptr : &*found;
}

} // namespace qtr
