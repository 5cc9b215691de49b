#pragma once

#include <cstdint>

#include "widgets/inputs/buddyable.h"
#include "widgets/inputs/number_validators.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/panel.h"

namespace qwx {

class CheckBox;

/// Edits a whole number in base 2, 8, 10 or 16.
template <class Number>
class IntegerEdit : public TextEdit, public Buddyable {
  public:
    explicit IntegerEdit(wxWindow* parent, Number value = 0, int base = 10, long style = 0);

    /// Emitted when the user has entered a number: always after Enter, otherwise only if it has changed.
    const quor::Signal<Number> valueCommitted;

    /// Returns 0 while the text is no number.
    Number value() const;
    void setValue(Number value);

    int base() const { return number->base(); }
    /// Shows the same value in another base.
    void setBase(int base, int minimumDigits = 0);
    void setRange(Number minimum, Number maximum) { number->setRange(minimum, maximum); }
    void setAllowEmpty(bool allows) { number->setAllowEmpty(allows); }

    double buddyValue() const override { return static_cast<double>(value()); }
    void setBuddyValue(double value) override { takeBuddyValue(*this, value, valueCommitted); }

  protected:
    /// Limits the range to 32 bits, so that dragging stays precise.
    BuddyTraits ownBuddyTraits() const override;

  private:
    void onCommitted(const quor::String& text);

    const quor::RCPtr<IntegerValidator<Number>> number;
};

using IntEdit = IntegerEdit<int64_t>;
using UIntEdit = IntegerEdit<uint64_t>;
extern template class IntegerEdit<int64_t>;
extern template class IntegerEdit<uint64_t>;

/// Edits a whole number in decimal or hexadecimal digits. The user chooses between them by a check box.
class UIntEditWithHexOption : public Panel, public Buddyable {
  public:
    explicit UIntEditWithHexOption(wxWindow* parent, uint64_t value = 0, long style = 0);

    const quor::Signal<uint64_t> valueCommitted;

    uint64_t value() const { return edit->value(); }
    void setValue(uint64_t value) { edit->setValue(value); }
    void setMultiple() { edit->setMultiple(); }

    bool isHex() const;
    void setHex(bool hex);
    /// Sets the least number of hexadecimal digits. Shorter numbers get zeros on the left.
    void setHexDigits(int digits);

    double buddyValue() const override { return edit->buddyValue(); }
    void setBuddyValue(double value) override { edit->setBuddyValue(value); }

  protected:
    BuddyTraits ownBuddyTraits() const override { return edit->buddyTraits(); }

  private:
    UIntEdit* const edit;
    CheckBox* const hexBox;
    int hexDigits = 0;
};

} // namespace qwx
