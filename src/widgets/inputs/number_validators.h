#pragma once

#include <cstdint>
#include <limits>

#include "framework/units/number_kind.h"
#include "widgets/inputs/validator.h"

class wxWindow;

namespace qwx {

using quor::units::NumberKindGetter;

/// The base of validators for numbers. The user may type anything, but can't leave the field with a text that
/// is no number.
class NumberValidator : public Validator {
  public:
    void setAllowEmpty(bool allows) { allowEmpty = allows; }
    ValidationState validate(const quor::String& text) const final;

  private:
    virtual bool isNumber(const quor::String& text) const = 0;

    bool allowEmpty = false;
};

/// Accepts whole numbers in one base and within a range. A number outside becomes the nearest limit.
template <class Number>
class IntegerValidator final : public NumberValidator {
  public:
    /// The base is 2, 8, 10 or 16. Hexadecimal numbers may begin with "0x".
    explicit IntegerValidator(int base = 10) : numberBase(base) {}

    int base() const { return numberBase; }
    void setBase(int base) { numberBase = base; }
    Number minimum() const { return least; }
    Number maximum() const { return most; }
    void setRange(Number minimum, Number maximum);
    /// Sets the least number of digits. Shorter numbers get zeros on the left.
    void setMinimumDigits(int digits) { minimumDigits = digits; }

    quor::String fixup(const quor::String& text) const override;

  private:
    bool isNumber(const quor::String& text) const override;

    int numberBase;
    Number least = std::numeric_limits<Number>::min();
    Number most = std::numeric_limits<Number>::max();
    int minimumDigits = 0;
};

using IntValidator = IntegerValidator<int64_t>;
using UIntValidator = IntegerValidator<uint64_t>;
extern template class IntegerValidator<int64_t>;
extern template class IntegerValidator<uint64_t>;

/// Accepts decimal numbers with a fraction and an exponent. A comma is replaced by a point.
class DoubleValidator final : public NumberValidator {
  public:
    quor::String fixup(const quor::String& text) const override;

  private:
    bool isNumber(const quor::String& text) const override;
};

/// Shows the unit of the numbers at the end of a text box. `editor` is the box, or a control that contains
/// it.
void setNumberKind(wxWindow& editor, const NumberKindGetter& kind);

} // namespace qwx
