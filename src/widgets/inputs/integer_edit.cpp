/*
 * Converts between a number and the text that shows it in a chosen base. The text is the only
 * place where the number is kept: value() parses it, and setValue() formats it anew. A base change
 * therefore has to read the number before it switches the validator. The field with the check box
 * wraps such an edit, passes on its commits, and switches its base.
 */
#include "widgets/inputs/integer_edit.h"

#include <algorithm>
#include <limits>

#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/sizer_chain.h"

namespace qwx {

namespace {

template <class Number>
quor::String formatNumber(Number value, int base) {
    const bool isNegative = value < 0;
    // Negating in unsigned arithmetic also works for the lowest int64_t, whose magnitude doesn't
    // fit the signed type. In base 2, -5 gives the magnitude 5 and the text "-101".
    const auto magnitude = isNegative ? 0 - static_cast<uint64_t>(value) : static_cast<uint64_t>(value);
    const auto digits = quor::formatInteger(magnitude, 0, base);
    return isNegative ? "-" + digits : digits;
}

} // namespace

template <class Number>
IntegerEdit<Number>::IntegerEdit(wxWindow* parent, Number value, int base, long style)
    : TextEdit(parent, formatNumber(value, base), style), number(new IntegerValidator<Number>(base)) {
    setValidator(number);
    committed.connect(this, &IntegerEdit::onCommitted);
}

template <class Number>
Number IntegerEdit<Number>::value() const {
    return quor::parseNumber<Number>(startingText().toUtf8(), base()).value_or(0);
}

template <class Number>
void IntegerEdit<Number>::setValue(Number value) {
    setText(formatNumber(value, base()));
}

template <class Number>
void IntegerEdit<Number>::setBase(int base, int minimumDigits) {
    const bool wasMultiple = showsMultiple();
    const bool wasEmpty = startingText().empty();
    // Must be read before the base changes, as value() parses with the current base. Read too
    // late, the "10" that stands for 16 would count as ten.
    const auto shown = value();
    number->setBase(base);
    number->setMinimumDigits(minimumDigits);
    // An empty field stays empty, where setValue() would write the 0 that value() returns for it.
    if (!wasEmpty) setValue(shown);
    if (wasMultiple) setMultiple();
}

template <class Number>
BuddyTraits IntegerEdit<Number>::ownBuddyTraits() const {
    using Limits = std::numeric_limits<std::conditional_t<std::is_signed_v<Number>, int32_t, uint32_t>>;
    // The narrower of the two ranges wins. A range of 0 to 100 stays, while an unlimited unsigned
    // one ends at 4294967295.
    return {static_cast<double>(std::max<Number>(number->minimum(), Limits::min())),
            static_cast<double>(std::min<Number>(number->maximum(), Limits::max())), 1};
}

template <class Number>
void IntegerEdit<Number>::onCommitted(const quor::String& text) {
    // A text that is no number emits nothing, although value() returns 0 for it.
    if (const auto entered = quor::stringToNumber<Number>(text, base(), {})) valueCommitted.emit(*entered);
}

// The templates are defined here only, so another number type needs its own line here and in the
// header.
template class IntegerEdit<int64_t>;
template class IntegerEdit<uint64_t>;

UIntEditWithHexOption::UIntEditWithHexOption(wxWindow* parent, uint64_t value, long style)
    : Panel(parent, style),
      edit(new UIntEdit(this, value)),
      hexBox(new CheckBox(this, quor::translate("hex"))) {
    SetSizerAndFit(SizerChain::vertical()
                       .add(SizerChain::horizontal().add(edit, 1, wxEXPAND).add(hexBox, 0, wxEXPAND), 1,
                            wxEXPAND | wxALL, defaultBorder())
                       .build());
    hexBox->clicked.connect(this, &UIntEditWithHexOption::setHex);
    edit->valueCommitted.connect(this, [this](uint64_t entered) { valueCommitted.emit(entered); });
}

bool UIntEditWithHexOption::isHex() const {
    return hexBox->GetValue();
}

void UIntEditWithHexOption::setHex(bool hex) {
    hexBox->SetValue(hex);
    // Decimal numbers are never padded, whatever hexDigits is.
    edit->setBase(hex ? 16 : 10, hex ? hexDigits : 0);
}

void UIntEditWithHexOption::setHexDigits(int digits) {
    hexDigits = digits;
    // Applies the new count at once. In decimal it is only stored until the box is ticked.
    if (isHex()) setHex(true);
}

} // namespace qwx
