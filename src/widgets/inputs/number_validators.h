#pragma once

#include <cstdint>
#include <limits>

#include <wx/regex.h>

#include "widgets/inputs/validator.h"

namespace qwx {

/// What the validators of numbers have in common: no text holds a space.
class NumberValidator : public Validator {
  public:
    /// An edit may be left empty.
    void setAllowEmpty(bool allows) { allowEmpty = allows; }
    ValidationState validate(const quor::String& text) const final;

  private:
    virtual ValidationState validateNumber(const quor::String& text) const = 0;

    bool allowEmpty = false;
};

/// Accepts the whole numbers of a range, written in one base. Anything else may be typed, but not left.
template <class Number>
class IntegerValidator final : public NumberValidator {
  public:
    /// The base is 2, 8, 10 or 16, and hexadecimal numbers may begin with "0x".
    explicit IntegerValidator(int base = 10) : numberBase(base) {}

    int base() const { return numberBase; }
    void setBase(int base) { numberBase = base; }
    Number minimum() const { return least; }
    Number maximum() const { return most; }
    void setRange(Number minimum, Number maximum);
    /// Shorter numbers get zeros on the left.
    void setMinimumDigits(int digits) { minimumDigits = digits; }

    quor::String fixup(const quor::String& text) const override;

  private:
    ValidationState validateNumber(const quor::String& text) const override;

    int numberBase;
    Number least = std::numeric_limits<Number>::min();
    Number most = std::numeric_limits<Number>::max();
    int minimumDigits = 0;
};

using IntValidator = IntegerValidator<int64_t>;
using UIntValidator = IntegerValidator<uint64_t>;
extern template class IntegerValidator<int64_t>;
extern template class IntegerValidator<uint64_t>;

/// Accepts decimal numbers with a fraction and an exponent, in any range unless one is set.
class DoubleValidator final : public NumberValidator {
  public:
    DoubleValidator();

    void setRange(double minimum, double maximum);

  private:
    ValidationState validateNumber(const quor::String& text) const override;

    const wxRegEx complete;
    const wxRegEx begun;
    bool hasRange = false;
    double minimum = 0;
    double maximum = 0;
};

} // namespace qwx
