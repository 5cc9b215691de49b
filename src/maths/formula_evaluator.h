#pragma once

#include <span>
#include <vector>

#include "maths/math_operator_list.h"

namespace qtr {

/// Computes a display's formula in the same way as the display: from left to right, without precedence of
/// operators.
class FormulaEvaluator {
  public:
    /// The result of a division by 0, and of entries that can't be computed.
    static constexpr double invalid = 2147483647;

    explicit FormulaEvaluator(std::vector<MathOperatorEntry> entries) : entries(std::move(entries)) {}

    /// Returns NaN if the formula needs more inputs than there are.
    double value(std::span<const double> inputs) const;

  private:
    const std::vector<MathOperatorEntry> entries;
};

} // namespace qtr
