#include "widgets/inputs/number_validators.h"

#include <algorithm>
#include <cfloat>
#include <string_view>

#include <wx/stattext.h>

#include "framework/base/characters.h"
#include "framework/base/hex.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/base/written_number.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/inputs/buddyable.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/unread_text.h"

namespace qwx {

using enum ValidationState;
using quor::units::NumberKind;
using quor::units::TypedNumber;

namespace {

bool isSign(wchar_t character) {
    return character == '-' || character == '+';
}

bool isNumber(std::wstring_view text, int base) {
    if (base == 16 && (text.starts_with(L"0x") || text.starts_with(L"0X"))) text.remove_prefix(2);
    return !text.empty() && std::all_of(text.begin(), text.end(), [base](wchar_t character) {
        const auto digit = quor::hexDigitValue(character);
        return digit && *digit < base;
    });
}

/// The label stands before the field or right above it, or a unit in brackets behind it.
quor::units::UnitID labelledUnit(const wxWindow& field) {
    const wxWindow* const parent = field.GetParent();
    if (!parent) return {};
    if (dynamic_cast<const Buddyable*>(parent)) return labelledUnit(*parent);
    const wxRect place = field.GetRect();
    const wxStaticText *before = nullptr, *behind = nullptr, *above = nullptr;
    for (const wxWindow* const each : parent->GetChildren()) {
        const auto* const text = dynamic_cast<const wxStaticText*>(each);
        const wxRect other = each->GetRect();
        const int middle = other.y + other.height / 2;
        if (!text || !text->IsShown()) continue;
        if (other.x == place.x && middle < place.y && place.y < other.GetBottom() + other.height)
            above = text;
        if (middle < place.y || middle > place.GetBottom()) continue;
        if (other.x < place.x) {
            if (!before || before->GetRect().x < other.x) before = text;
        } else if (text->GetLabel().StartsWith(L"[")) {
            if (!behind || behind->GetRect().x > other.x) behind = text;
        }
    }
    for (const wxStaticText* const label : {before, behind, above})
        if (const auto unit = label ? quor::units::unitOfLabel(label->GetLabel()) : quor::units::UnitID();
            !unit.isEmpty())
            return unit;
    return {};
}

/// Nothing for a number whose comma could mean two, either.
std::optional<TypedNumber> readClearNumber(const quor::String& text, const NumberKind& kind) {
    const auto typed = TypedNumber::read(text, kind);
    return typed && typed->isDoubtful && !quor::hasDecimalCommas() ? std::nullopt : typed;
}

/// What "5.000" is to people who write commas before fractions, and points between thousands.
quor::String readingWithThousands(const quor::String& text) {
    const auto written = quor::hasDecimalCommas() ? quor::WrittenNumber::read(text) : std::nullopt;
    if (!written || text.Contains(L",")) return {};
    const std::wstring_view digits = written->digits.view();
    const size_t first = digits.starts_with(L'-'), point = digits.find(L'.');
    constexpr size_t group = 3;
    if (point == digits.npos || point - first > group || digits[first] == L'0' ||
        digits.size() != point + 1 + group || digits.find(L'e') != digits.npos)
        return {};
    return quor::String(std::wstring(digits.substr(0, point)).append(digits.substr(point + 1)));
}

/// The last argument is for a field of whole numbers, which rounds others.
quor::String remarkOn(const quor::String& text, const NumberKind& kind,
                      const std::function<quor::String(const quor::String&)>& rounded = {}) {
    if (text.empty()) return {};
    const auto typed = TypedNumber::read(text, kind);
    if (typed && typed->isDoubtful) {
        const auto meant = [&](bool isDecimal) {
            return quor::trimTrailingZeros(quor::WrittenNumber::read(text, isDecimal)->digits);
        };
        return (quor::hasDecimalCommas() ? quor::translate("\"%0\" counts as %1.")
                                         : quor::translate("\"%0\" can mean %1 or %2. Type one of these."))
            .arg(text)
            .arg(meant(true))
            .arg(meant(false));
    }
    if (const quor::String other = readingWithThousands(text); typed && !other.empty()) {
        const auto written = quor::WrittenNumber::read(text);
        const bool isRounded = rounded && written->rest.empty();
        const quor::String digits = isRounded ? rounded(written->digits) : written->digits;
        return quor::translate("\"%0\" counts as %1, not as %2.")
            .arg(text)
            .arg(quor::trimTrailingZeros(digits))
            .arg(other);
    }
    if (typed) return {};
    const quor::String unit = kind.abbreviation();
    if (!unit.empty())
        return quor::translate("This field can't read \"%0\". It takes a number in %1.").arg(text).arg(unit);
    if (!quor::WrittenNumber::read(text)) return {};
    return (kind.isMixed ? quor::translate("This field can't read \"%0\". The values that it changes have "
                                           "different units, so it takes a number without one.")
                         : quor::translate("This field can't read \"%0\". It takes a number without a unit."))
        .arg(text);
}

NumberValidator* numberValidatorOf(const wxWindow& window) {
    const auto* const edit = dynamic_cast<const TextEdit*>(&window);
    return edit ? dynamic_cast<NumberValidator*>(edit->textValidator()) : nullptr;
}

wxWindow* findNumberEdit(wxWindow& editor) {
    if (numberValidatorOf(editor)) return &editor;
    for (wxWindow* const child : editor.GetChildren())
        if (wxWindow* const found = findNumberEdit(*child)) return found;
    return nullptr;
}

void showUnit(wxUpdateUIEvent& event) {
    event.Skip();
    auto* const edit = wxDynamicCast(event.GetEventObject(), wxWindow);
    const NumberValidator* const validator = edit ? numberValidatorOf(*edit) : nullptr;
    if (!validator) return;
    const bool isTime = static_cast<TextEdit*>(edit)->text().Contains(L':');
    gtk::setEndText(*edit, isTime ? std::string() : validator->untoldUnit().toUtf8());
}

} // namespace

ValidationState NumberValidator::validate(const quor::String& text) const {
    if (text.empty()) return allowEmpty ? Acceptable : Intermediate;
    return validateNumber(text);
}

NumberKind NumberValidator::kind() const {
    // A field that goes with its form still takes what was typed. What the getter asks may be gone already.
    const wxWindow* const form = field ? field->GetParent() : nullptr;
    if (form && form->IsBeingDeleted()) return {};
    if (kindGetter) return kindGetter();
    return {.unit = field ? labelledUnit(*field) : quor::units::UnitID()};
}

quor::String NumberValidator::untoldUnit() const {
    if (!kindGetter || !field) return {};
    const quor::String unit = kind().abbreviation();
    return unit.empty() || !labelledUnit(*field).isEmpty() ? quor::String() : unit;
}

quor::String NumberValidator::remark(const quor::String& text) const {
    return remarkOn(text, kind());
}

std::optional<double> readTypedNumber(const quor::String& text, const NumberKind& kind) {
    const auto typed = readClearNumber(text, kind);
    const quor::String remark = remarkOn(text, kind);
    if (!typed || !remark.empty()) fieldRemarked().emit(unreadTextMessage(text, remark));
    return typed ? quor::stringToDouble(typed->digits) : std::nullopt;
}

void remarkNumberBeyondEnds(const quor::String& text, double number, double least, double most) {
    if (least > most || !(number < least || number > most)) return;
    using quor::formatDouble;
    const quor::String taken =
        most == DBL_MAX     ? quor::translate("no less than %0").arg(formatDouble(least))
        : least == -DBL_MAX ? quor::translate("no more than %0").arg(formatDouble(most))
                            : quor::translate("%0 to %1").arg(formatDouble(least)).arg(formatDouble(most));
    fieldRemarked().emit(quor::translate("This field takes %1, so \"%0\" became %2.")
                             .arg(text)
                             .arg(taken)
                             .arg(formatDouble(std::clamp(number, least, most))));
}

void setNumberKind(wxWindow& editor, NumberKindGetter getter) {
    wxWindow* const edit = findNumberEdit(editor);
    if (!edit) return;
    numberValidatorOf(*edit)->setKind(std::move(getter));
    edit->Unbind(wxEVT_UPDATE_UI, &showUnit); // it may have had another kind
    edit->Bind(wxEVT_UPDATE_UI, &showUnit);
}

template <class Number>
void IntegerValidator<Number>::setRange(Number minimum, Number maximum) {
    least = minimum;
    most = maximum;
}

template <class Number>
NumberKind IntegerValidator<Number>::kind() const {
    NumberKind kind = NumberValidator::kind();
    kind.isWhole = true;
    return kind;
}

/// Decimals may be typed, so that 12.5 doesn't become 125. They round the number.
template <class Number>
quor::String IntegerValidator<Number>::rounded(const quor::String& number) const {
    const size_t point = number.find('.');
    if (point == quor::String::npos || number.find_first_of(L"eE") != quor::String::npos) return number;
    const auto whole = quor::parseNumber<Number>(quor::String(number.Left(point)).toUtf8());
    if (!whole) return number;
    const bool isNegative = number[0] == '-';
    const Number limit = isNegative ? least : most;
    const bool roundsUp = number[point + 1] >= '5' && *whole != limit;
    return quor::toString(!roundsUp ? *whole : isNegative ? *whole - 1 : *whole + 1);
}

template <class Number>
quor::String IntegerValidator<Number>::fixup(const quor::String& text) const {
    const auto typed = numberBase == 10 ? readClearNumber(text, kind()) : std::nullopt;
    const quor::String number = typed ? rounded(typed->digits) : text;
    return static_cast<int>(number.length()) < minimumDigits ? number.padded(minimumDigits, '0') : number;
}

template <class Number>
quor::String IntegerValidator<Number>::remark(const quor::String& text) const {
    if (numberBase != 10) return {};
    return remarkOn(text, kind(), [this](const quor::String& number) { return rounded(number); });
}

template <class Number>
ValidationState IntegerValidator<Number>::validateNumber(const quor::String& text) const {
    constexpr bool hasSign = std::numeric_limits<Number>::is_signed;
    if (numberBase != 10 && text.Contains(L' ')) return Invalid;
    std::wstring_view digits = text.view();
    if (isSign(digits.front()) && hasSign) digits.remove_prefix(1);
    if (!isNumber(digits, numberBase)) return Intermediate;

    const auto value = quor::parseNumber<Number>(text.toUtf8(), numberBase);
    const bool isInRange = value && *value >= least && *value <= most;
    return isInRange && static_cast<int>(text.length()) >= minimumDigits ? Acceptable : Intermediate;
}

template class IntegerValidator<int64_t>;
template class IntegerValidator<uint64_t>;

DoubleValidator::DoubleValidator() : complete(L"^[-+]?[0-9]*(\\.[0-9]*)?([eE][-+]?[0-9]+)?$") {}

void DoubleValidator::setRange(double newMinimum, double newMaximum) {
    hasRange = true;
    minimum = newMinimum;
    maximum = newMaximum;
}

quor::String DoubleValidator::fixup(const quor::String& text) const {
    const auto typed = readClearNumber(text, kind());
    return typed ? typed->digits : text;
}

/// Without a key that can't be read, another number would come about: 1/100 would be 1100. So the text stays,
/// and is no number.
ValidationState DoubleValidator::validateNumber(const quor::String& text) const {
    const auto value = quor::stringToDouble(text);
    if (!value) return Intermediate;
    if (hasRange && (*value < minimum || *value > maximum)) return Intermediate;
    return complete.Matches(text) ? Acceptable : Intermediate;
}

} // namespace qwx
