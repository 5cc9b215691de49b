#include "framework/base/written_number.h"

#include <algorithm>
#include <locale>
#include <stdexcept>
#include <string>

#include "framework/base/characters.h"

namespace quor {

namespace {

constexpr std::wstring_view numberBlanks = L" \t\u00A0\u2007\u2009\u202F", numberQuotes = L"'\u2019";

bool isOneOf(std::wstring_view characters, wchar_t character) {
    return characters.find(character) != characters.npos;
}

size_t countDigits(std::wstring_view text) {
    return std::ranges::find_if_not(text, isDigit) - text.begin();
}

std::wstring_view trimmedBlanks(std::wstring_view text) {
    while (!text.empty() && isOneOf(numberBlanks, text.front())) text.remove_prefix(1);
    while (!text.empty() && isOneOf(numberBlanks, text.back())) text.remove_suffix(1);
    return text;
}

/// Takes what may belong to the number from the beginning of the text. A blank only does between thousands.
std::wstring takeMantissa(std::wstring_view& text) {
    std::wstring mantissa;
    while (!text.empty()) {
        const wchar_t next = text.front();
        const bool isBlank = isOneOf(numberBlanks, next), isQuote = isOneOf(numberQuotes, next);
        if ((isBlank || isQuote) && (mantissa.empty() || countDigits(text.substr(1)) != 3)) break;
        if (!isBlank && !isQuote && !isDigit(next) && next != '.' && next != ',') break;
        mantissa += isBlank ? L' ' : isQuote ? L'\'' : next;
        text.remove_prefix(1);
    }
    return mantissa;
}

std::string takeExponent(std::wstring_view& text) {
    if (text.empty() || lowerAscii(text.front()) != 'e') return {};
    const bool hasSign = text.size() > 1 && isOneOf(L"+-", text[1]);
    const size_t digits = countDigits(text.substr(hasSign ? 2 : 1));
    if (digits == 0) return {};
    const std::wstring_view exponent = text.substr(0, (hasSign ? 2 : 1) + digits);
    text.remove_prefix(exponent.size());
    return {exponent.begin(), exponent.end()};
}

/// Without the separators between thousands; nothing where they stand elsewhere, or aren't all the same.
std::optional<std::string> joinThousands(std::wstring_view whole) {
    const size_t first = countDigits(whole);
    std::string digits(whole.begin(), whole.begin() + first);
    if (first == whole.size()) return digits;
    const wchar_t separator = whole[first];
    if (first == 0 || first > 3) return {};
    for (whole.remove_prefix(first); !whole.empty(); whole.remove_prefix(4)) {
        if (whole.front() != separator || countDigits(whole.substr(1)) != 3) return {};
        digits.append(whole.begin() + 1, whole.begin() + 4);
    }
    return digits;
}

/// The place of the sign before the fraction.
size_t findDecimalMark(std::wstring_view mantissa, bool isDoubtfulCommaDecimal, bool& isDoubtful) {
    const size_t comma = mantissa.rfind(','), point = mantissa.rfind('.');
    if (comma == mantissa.npos || point == mantissa.npos) {
        const size_t mark = std::min(comma, point);
        if (mark == mantissa.npos || mantissa.find(mantissa[mark]) != mark) return mantissa.npos;
        isDoubtful = mark == comma && mark == countDigits(mantissa) && mark >= 1 && mark <= 3 &&
                     mantissa[0] != '0' && mantissa.size() == mark + 4;
        return isDoubtful && !isDoubtfulCommaDecimal ? mantissa.npos : mark;
    }
    return std::max(comma, point);
}

} // namespace

std::optional<WrittenNumber> WrittenNumber::read(const String& text, bool isDoubtfulCommaDecimal) {
    std::wstring_view rest = trimmedBlanks(text.view());
    WrittenNumber number;
    std::string digits;
    if (!rest.empty() && isOneOf(L"+-\u2212", rest.front())) {
        if (rest.front() != '+') digits = '-';
        rest.remove_prefix(1);
    }
    const std::wstring mantissa = takeMantissa(rest);
    const size_t mark = findDecimalMark(mantissa, isDoubtfulCommaDecimal, number.isDoubtful);
    const auto whole = joinThousands(std::wstring_view(mantissa).substr(0, mark));
    const std::wstring_view fraction =
        mark == mantissa.npos ? std::wstring_view() : std::wstring_view(mantissa).substr(mark + 1);
    if (!whole || countDigits(fraction) != fraction.size() || (whole->empty() && fraction.empty())) return {};
    digits += whole->empty() ? "0" : *whole;
    if (!fraction.empty()) digits.append(1, '.').append(fraction.begin(), fraction.end());
    number.digits = String(digits + takeExponent(rest));
    number.rest = String(trimmedBlanks(rest));
    return number;
}

bool hasDecimalCommas() {
    static const bool has = [] {
        try {
            return std::use_facet<std::numpunct<char>>(std::locale("")).decimal_point() == ',';
        } catch (const std::runtime_error&) { // this system doesn't have the user's locale
            return false;
        }
    }();
    return has;
}

} // namespace quor
