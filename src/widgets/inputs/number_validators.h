#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <type_traits> // wx/weakref.h needs it

#include <wx/regex.h>
#include <wx/weakref.h>

#include "framework/units/typed_number.h"
#include "widgets/inputs/validator.h"

namespace qwx {

using quor::units::NumberKindGetter;

/// Tells the user when his number lies beyond the ends of a field, and became the nearest one that it takes.
void remarkNumberBeyondEnds(const quor::String& text, double number, double least, double most);

/// What the validators of numbers have in common. A number may be left as people write it, also in another
/// unit than the field's; that counts which the field's label names, unless `setKind` tells it.
class NumberValidator : public Validator {
  public:
    /// An edit may be left empty.
    void setAllowEmpty(bool allows) { allowEmpty = allows; }
    void setKind(NumberKindGetter getter) { kindGetter = std::move(getter); }
    void attach(wxWindow& edit) override { field = &edit; }
    ValidationState validate(const quor::String& text) const final;
    quor::String remark(const quor::String& text) const override;
    /// The unit of the numbers, unless a label tells it already.
    quor::String untoldUnit() const;

  protected:
    virtual quor::units::NumberKind kind() const;

  private:
    virtual ValidationState validateNumber(const quor::String& text) const = 0;

    NumberKindGetter kindGetter;
    wxWeakRef<wxWindow> field;
    bool allowEmpty = false;
};

/// For a text box that also shows other texts: reads what the user has left there, and tells him what he has
/// to hear of it.
std::optional<double> readTypedNumber(const quor::String& text, const quor::units::NumberKind& kind);

/// For an edit of numbers, or a control around one, which shows the unit beside them. Without a getter, the
/// label counts again.
void setNumberKind(wxWindow& editor, NumberKindGetter getter);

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

    quor::String remark(const quor::String& text) const override;

  private:
    quor::units::NumberKind kind() const override;
    quor::String rounded(const quor::String& number) const;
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
    quor::String fixup(const quor::String& text) const override;

  private:
    ValidationState validateNumber(const quor::String& text) const override;

    const wxRegEx complete;
    bool hasRange = false;
    double minimum = 0;
    double maximum = 0;
};

} // namespace qwx
