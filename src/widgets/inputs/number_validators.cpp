#include "widgets/inputs/number_validators.h"

#include <algorithm>
#include <string_view>

#include "framework/base/characters.h"
#include "framework/base/hex.h"
#include "framework/base/numbers.h"

namespace qwx {

using enum ValidationState;

ValidationState NumberValidator::validate(const quor::String& text) const {
    if (text.Contains(L' ')) return Invalid;
    if (text.empty()) return allowEmpty ? Acceptable : Intermediate;
    return validateNumber(text);
}

namespace {

/// Without the key that can't be read, another number would come about: 1/100 would be 1100. So the text
/// stays, and is no number. The edit makes a point of a comma that is refused.
ValidationState refusal(const quor::String& text) {
    return text.Freq(L',') == 1 && !text.Contains(L'.') ? Invalid : Intermediate;
}

bool isSign(wchar_t character) {
    return character == '-' || character == '+';
}

bool isWordCharacter(wchar_t character) {
    return quor::isDigit(character) || quor::isAlpha(character) || character == '_';
}

bool hasOnlyDigits(const quor::String& text) {
    return std::ranges::all_of(text.view(), quor::isDigit);
}

bool isNumber(std::wstring_view text, int base) {
    if (base == 16 && (text.starts_with(L"0x") || text.starts_with(L"0X"))) text.remove_prefix(2);
    return !text.empty() && std::all_of(text.begin(), text.end(), [base](wchar_t character) {
        const auto digit = quor::hexDigitValue(character);
        return digit && *digit < base;
    });
}

} // namespace

template <class Number>
void IntegerValidator<Number>::setRange(Number minimum, Number maximum) {
    least = minimum;
    most = maximum;
}

/// Decimals may be typed, so that 12.5 doesn't become 125. They round the number.
template <class Number>
quor::String IntegerValidator<Number>::fixup(const quor::String& text) const {
    if (const size_t point = text.find('.'); numberBase == 10 && point != quor::String::npos) {
        const quor::String before = text.Left(point), decimals = text.substr(point + 1);
        const bool isBelowOne = !decimals.empty() && (before.empty() || before == "-" || before == "+");
        const std::optional<Number> whole =
            isBelowOne ? Number(0) : quor::parseNumber<Number>(before.toUtf8());
        const bool isNumber = text.find_first_not_of(L"+-.0123456789") == quor::String::npos;
        if (!whole || !isNumber || !hasOnlyDigits(decimals)) return text;
        const bool roundsUp = !decimals.empty() && decimals[0] >= '5';
        const bool isNegative = text[0] == '-';
        const Number limit = isNegative ? least : most;
        const Number rounded = !roundsUp || *whole == limit ? *whole : isNegative ? *whole - 1 : *whole + 1;
        return quor::toString(rounded);
    }
    const int length = static_cast<int>(text.length());
    return length < minimumDigits ? text.padded(minimumDigits, '0') : text;
}

template <class Number>
ValidationState IntegerValidator<Number>::validateNumber(const quor::String& text) const {
    constexpr bool hasSign = std::numeric_limits<Number>::is_signed;
    std::wstring_view digits = text.view();
    const auto mayBeTyped = [](wchar_t character) {
        return isWordCharacter(character) || (hasSign && isSign(character));
    };
    if (!std::all_of(digits.begin(), digits.end(), mayBeTyped)) return refusal(text);
    if (isSign(digits.front())) digits.remove_prefix(1);
    if (!isNumber(digits, numberBase)) return Intermediate;

    const auto value = quor::parseNumber<Number>(text.toUtf8(), numberBase);
    const bool isInRange = value && *value >= least && *value <= most;
    return isInRange && static_cast<int>(text.length()) >= minimumDigits ? Acceptable : Intermediate;
}

template class IntegerValidator<int64_t>;
template class IntegerValidator<uint64_t>;

DoubleValidator::DoubleValidator()
    : complete(L"^[-+]?[0-9]*(\\.[0-9]*)?([eE][-+]?[0-9]+)?$"),
      begun(L"^[-+]?[0-9]*(\\.[0-9]*)?[eE]?[-+]?[0-9]*$") {}

void DoubleValidator::setRange(double newMinimum, double newMaximum) {
    hasRange = true;
    minimum = newMinimum;
    maximum = newMaximum;
}

ValidationState DoubleValidator::validateNumber(const quor::String& text) const {
    if (!begun.Matches(text)) return refusal(text);
    const auto value = quor::stringToDouble(text);
    if (!value) return Intermediate;
    if (hasRange && (*value < minimum || *value > maximum)) return Intermediate;
    return complete.Matches(text) ? Acceptable : Intermediate;
}

} // namespace qwx
