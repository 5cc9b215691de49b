#pragma once

#include <span>
#include <vector>

#include "maths/math_operator_list.h"

namespace qtr {

/// Computes a display's formula as the display does: from the left, whatever the operators are.
class FormulaEvaluator {
  public:
    /// What a formula gives that can't be computed.
    static constexpr double invalid = 2147483647;

    explicit FormulaEvaluator(std::vector<MathOperatorEntry> entries) : entries(std::move(entries)) {}

    /// Not a number while the formula needs more inputs than there are.
    double value(std::span<const double> inputs) const;

  private:
    const std::vector<MathOperatorEntry> entries;
};

} // namespace qtr
