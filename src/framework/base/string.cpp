#include "framework/base/string.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <ostream>

#include <xxhash.h>

#include "framework/base/characters.h"
#include "framework/base/numbers.h"
#include "framework/base/text_encoding.h"

namespace quor {

namespace {

struct Placeholder {
    size_t begin;
    size_t end;
    int number;
};

std::vector<Placeholder> findPlaceholders(std::wstring_view format) {
    std::vector<Placeholder> found;
    size_t at = format.find(L'%');
    while (at != format.npos && at + 1 < format.size()) {
        const wchar_t next = format[at + 1];
        size_t end = at + 2;
        if (isDigit(next)) {
            found.push_back({at, end, digitValue(next)});
        } else if (next == L'{') {
            const size_t digitsEnd = std::min(format.find(L'}', end), format.size());
            unsigned number = 0;
            for (const wchar_t digit : format.substr(end, digitsEnd - end))
                number = number * 10 + static_cast<unsigned>(digitValue(digit));
            end = std::min(digitsEnd + 1, format.size());
            found.push_back({at, end, static_cast<int>(number)});
        } else if (next != L'%') {
            break;
        }
        at = format.find(L'%', end);
    }
    return found;
}

// Gives the placeholders the numbers of their arguments: the lowest number becomes 0, the next one 1, and so
// on.
void renumber(std::vector<Placeholder>& placeholders, int argumentCount) {
    for (int argument = 0; argument < argumentCount; ++argument) {
        int lowest = std::numeric_limits<int>::max();
        for (const Placeholder& placeholder : placeholders)
            if (placeholder.number >= argument) lowest = std::min(lowest, placeholder.number);
        for (Placeholder& placeholder : placeholders)
            if (placeholder.number == lowest) placeholder.number = argument;
    }
}

// Appends a text, in which "%%" stands for a percent sign.
void appendLiteral(String& result, std::wstring_view literal) {
    while (!literal.empty()) {
        const size_t sign = std::min(literal.find(L'%'), literal.size());
        result.append(literal.data(), sign);
        literal.remove_prefix(std::min(sign + 1, literal.size()));
        if (literal.empty()) return;
        result.append(literal.data(), 1);
        literal.remove_prefix(1);
    }
}

template <typename Integer>
String integerText(Integer value, int fieldWidth, int base, wxUniChar fill) {
    const bool known = base == 2 || base == 8 || base == 10 || base == 16;
    char digits[65];
    const std::to_chars_result end =
        base == 10 || !known
            ? std::to_chars(std::begin(digits), std::end(digits), value)
            : std::to_chars(std::begin(digits), std::end(digits), std::make_unsigned_t<Integer>(value), base);
    std::transform(digits, end.ptr, digits, upperAscii<char>);
    String text(std::string_view(digits, end.ptr - digits));
    if (!known) text = "???" + text;
    if (fieldWidth != 0) text.pad(fieldWidth, fill);
    return text;
}

template <typename Change>
String changedCharacters(const String& text, Change change) {
    std::wstring characters(text.view());
    std::transform(characters.begin(), characters.end(), characters.begin(), change);
    return String(characters);
}

} // namespace

String::String(std::string_view utf8) {
    // Nearly all texts are short. They are decoded on the stack, so that memory is allocated only once.
    wchar_t characters[256];
    if (utf8.size() <= std::size(characters))
        assign(characters, decodeUtf8(utf8, characters) - characters);
    else
        assign(decodeUtf8(utf8));
}

String& String::operator=(String&& text) noexcept {
    String taken(std::move(text));
    swap(taken);
    return *this;
}

String& String::operator+=(const String& text) {
    append(text);
    return *this;
}

String& String::operator+=(wxUniChar character) {
    append(1, character);
    return *this;
}

std::string String::toUtf8() const {
    return encodeUtf8(view());
}

String String::lower() const {
    return changedCharacters(*this, lowerAscii<wchar_t>);
}

String String::upper() const {
    return changedCharacters(*this, upperAscii<wchar_t>);
}

void String::trimLeft() {
    const std::wstring_view text = view();
    erase(0, std::find_if_not(text.begin(), text.end(), isSpace) - text.begin());
}

void String::trimRight() {
    const std::wstring_view text = view();
    const auto isKept = [](wchar_t character) { return character != 0 && !isSpace(character); };
    erase(std::find_if(text.rbegin(), text.rend(), isKept).base() - text.begin());
}

String String::fromTrimmed(const String& text) {
    String trimmed = text;
    trimmed.trimRight();
    trimmed.trimLeft();
    return trimmed;
}

void String::collapseSpaces() {
    std::wstring text(view());
    const auto areSpaces = [](wchar_t left, wchar_t right) { return left == L' ' && right == L' '; };
    text.erase(std::unique(text.begin(), text.end(), areSpaces), text.end());
    assign(text);
}

void String::eraseAllNoCase(const String& search) {
    if (search.empty()) return;
    const String text = upper();
    const String searched = search.upper();
    String kept;
    size_t begin = 0;
    for (size_t at = text.find(searched); at != npos; at = text.find(searched, begin)) {
        kept.append(*this, begin, at - begin);
        begin = at + search.length();
    }
    kept.append(*this, begin, npos);
    swap(kept);
}

void String::pad(int width, wxUniChar fill) {
    const size_t wanted = static_cast<size_t>(width < 0 ? -static_cast<long>(width) : width);
    if (length() >= wanted) {
        Truncate(wanted);
        return;
    }
    const wxString filling(fill, wanted - length());
    if (width > 0)
        insert(0, filling);
    else
        append(filling);
}

String String::padded(int width, wxUniChar fill) const {
    String text = *this;
    text.pad(width, fill);
    return text;
}

StringArgs StringArgs::arg(String value, int fieldWidth, wxUniChar fill) && {
    if (fieldWidth != 0) value.pad(fieldWidth, fill);
    arguments.push_back(std::move(value));
    return std::move(*this);
}
StringArgs StringArgs::arg(const wchar_t* value, int fieldWidth, wxUniChar fill) && {
    return std::move(*this).arg(String(value), fieldWidth, fill);
}
StringArgs StringArgs::arg(int value, int fieldWidth, int base, wxUniChar fill) && {
    return std::move(*this).arg(formatInteger(value, fieldWidth, base, fill));
}
StringArgs StringArgs::arg(unsigned value, int fieldWidth, int base, wxUniChar fill) && {
    return std::move(*this).arg(formatInteger(value, fieldWidth, base, fill));
}
StringArgs StringArgs::arg(long value, int fieldWidth, int base, wxUniChar fill) && {
    return std::move(*this).arg(formatInteger(value, fieldWidth, base, fill));
}
StringArgs StringArgs::arg(unsigned long value, int fieldWidth, int base, wxUniChar fill) && {
    return std::move(*this).arg(formatInteger(value, fieldWidth, base, fill));
}
StringArgs StringArgs::arg(long long value, int fieldWidth, int base, wxUniChar fill) && {
    return std::move(*this).arg(formatInteger(value, fieldWidth, base, fill));
}
StringArgs StringArgs::arg(unsigned long long value, int fieldWidth, int base, wxUniChar fill) && {
    return std::move(*this).arg(formatInteger(value, fieldWidth, base, fill));
}
StringArgs StringArgs::argReal(double value, int fieldWidth, char format, int precision, wxUniChar fill) && {
    return std::move(*this).arg(formatDouble(value, format, precision), fieldWidth, fill);
}

String StringArgs::text() const {
    const std::wstring_view pattern = format.view();
    const int argumentCount = static_cast<int>(arguments.size());
    std::vector<Placeholder> placeholders = findPlaceholders(pattern);
    renumber(placeholders, argumentCount);

    String result;
    size_t length = pattern.size();
    for (const String& argument : arguments) length += argument.length();
    result.reserve(length);

    size_t done = 0;
    for (const Placeholder& placeholder : placeholders) {
        if (placeholder.number < 0) break;
        if (placeholder.number >= argumentCount) continue;
        appendLiteral(result, pattern.substr(done, placeholder.begin - done));
        result += arguments[placeholder.number];
        done = placeholder.end;
    }
    appendLiteral(result, pattern.substr(done));
    return result;
}

String operator+(const String& left, const String& right) {
    String text;
    text.reserve(left.length() + right.length());
    text += left;
    text += right;
    return text;
}

std::ostream& operator<<(std::ostream& stream, const String& text) {
    return stream << text.toUtf8();
}

String formatInteger(int value, int fieldWidth, int base, wxUniChar fill) {
    return integerText(value, fieldWidth, base, fill);
}
String formatInteger(unsigned value, int fieldWidth, int base, wxUniChar fill) {
    return integerText(value, fieldWidth, base, fill);
}
String formatInteger(long value, int fieldWidth, int base, wxUniChar fill) {
    return integerText(value, fieldWidth, base, fill);
}
String formatInteger(unsigned long value, int fieldWidth, int base, wxUniChar fill) {
    return integerText(value, fieldWidth, base, fill);
}
String formatInteger(long long value, int fieldWidth, int base, wxUniChar fill) {
    return integerText(value, fieldWidth, base, fill);
}
String formatInteger(unsigned long long value, int fieldWidth, int base, wxUniChar fill) {
    return integerText(value, fieldWidth, base, fill);
}

String toString(double value) {
    return formatDouble(value, 'g', 6);
}

uint64_t hashString(std::wstring_view text) {
    return XXH64(text.data(), text.size() * sizeof(wchar_t), 0);
}

} // namespace quor
