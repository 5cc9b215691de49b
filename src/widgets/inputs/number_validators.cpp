/*
 * Judges and repairs typed numbers. `validate` calls a text that `isNumber` refuses only
 * Intermediate, and `fixup` can turn such a text into an acceptable one, or gives it back
 * unchanged if it has no number's form. Apart from that, `setNumberKind` puts units into text
 * boxes.
 */
#include "widgets/inputs/number_validators.h"

#include <algorithm>
#include <string_view>

#include "framework/base/hex.h"
#include "framework/base/numbers.h"
#include "framework/base/written_number.h"
#include "widgets/inputs/text_edit.h"

namespace qwx {

using enum ValidationState;

namespace {

// Checks the form alone, so a number too large for the type still passes and can be limited later.
// In base 16 "-0xF" passes, but "0x" doesn't, as no digit is left after the prefix.
bool isWholeNumber(std::wstring_view text, int base) {
    if (text.starts_with(L'-') || text.starts_with(L'+')) text.remove_prefix(1);
    if (base == 16 && (text.starts_with(L"0x") || text.starts_with(L"0X"))) text.remove_prefix(2);
    return !text.empty() && std::all_of(text.begin(), text.end(), [base](wchar_t character) {
        const auto digit = quor::hexDigitValue(character);
        return digit && *digit < base;
    });
}

} // namespace

ValidationState NumberValidator::validate(const quor::String& text) const {
    return (text.empty() ? allowEmpty : isNumber(text)) ? Acceptable : Intermediate;
}

template <class Number>
void IntegerValidator<Number>::setRange(Number minimum, Number maximum) {
    least = minimum;
    most = maximum;
}

template <class Number>
quor::String IntegerValidator<Number>::fixup(const quor::String& text) const {
    quor::String number = quor::String::fromTrimmed(text);
    if (!isWholeNumber(number.view(), numberBase)) return text;
    const auto value = quor::parseNumber<Number>(number.toUtf8(), numberBase);
    // The form is right at this point, so a missing value is taken as beyond the type, and the
    // sign tells which limit is nearer. With a range from 0 to 100, "250" becomes 100.
    const Number nearest = value ? std::clamp(*value, least, most) : number.StartsWith(L"-") ? least : most;
    // Writes the number anew only if it was limited, so "007" keeps its zeros.
    if (value != nearest) number = quor::formatInteger(nearest, 0, numberBase);
    return static_cast<int>(number.length()) < minimumDigits ? number.padded(minimumDigits, '0') : number;
}

template <class Number>
bool IntegerValidator<Number>::isNumber(const quor::String& text) const {
    const auto value = quor::parseNumber<Number>(text.toUtf8(), numberBase);
    return isWholeNumber(text.view(), numberBase) && value && *value >= least && *value <= most &&
           static_cast<int>(text.length()) >= minimumDigits;
}

template class IntegerValidator<int64_t>;
template class IntegerValidator<uint64_t>;

quor::String DoubleValidator::fixup(const quor::String& text) const {
    if (!quor::writtenNumber(text)) return text;
    quor::String number = quor::String::fromTrimmed(text);
    number.Replace(L",", L".");
    return number;
}

bool DoubleValidator::isNumber(const quor::String& text) const {
    // A text that `fixup` would change, such as "1,5", isn't accepted until it has become "1.5".
    return quor::writtenNumber(text) && fixup(text) == text;
}

void setNumberKind(wxWindow& editor, const NumberKindGetter& kind) {
    if (auto* const edit = dynamic_cast<TextEdit*>(&editor)) {
        edit->endText = nullptr;
        // Asks `kind` at each call, so the unit follows later changes.
        if (kind) edit->endText = [kind] { return kind().abbreviation(); };
    }
    for (wxWindow* const child : editor.GetChildren()) setNumberKind(*child, kind);
}

} // namespace qwx
