#include "framework/base/string.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <ostream>
#include <set>

#include "framework/base/numbers.h"
#include "framework/base/text_encoding.h"

namespace quor {

namespace {

struct Placeholder {
    size_t begin;
    size_t end;
    int number;
};

bool isDigit(wchar_t character) {
    return character >= L'0' && character <= L'9';
}

std::vector<Placeholder> findPlaceholders(const std::wstring& format) {
    std::vector<Placeholder> found;
    size_t at = format.find(L'%');
    while (at != std::wstring::npos && at + 1 < format.size()) {
        const wchar_t next = format[at + 1];
        size_t end = at + 2;
        if (isDigit(next)) {
            found.push_back({at, end, next - L'0'});
        } else if (next == L'{') {
            const size_t brace = format.find(L'}', end);
            const size_t digitsEnd = std::min(brace, format.size());
            unsigned number = 0;
            for (size_t digit = end; digit < digitsEnd; ++digit)
                number = number * 10 + (format[digit] - L'0');
            end = std::min(digitsEnd + 1, format.size());
            found.push_back({at, end, static_cast<int>(number)});
        } else if (next != L'%') {
            break;
        }
        at = format.find(L'%', end);
    }
    return found;
}

// The distinct numbers, in ascending order, take arguments 0, 1, 2 ...
void renumber(std::vector<Placeholder>& placeholders, size_t argumentCount) {
    std::set<int> numbers;
    for (const Placeholder& placeholder : placeholders) numbers.insert(placeholder.number);
    std::map<int, int> ranks;
    int rank = 0;
    for (auto at = numbers.lower_bound(0); at != numbers.end(); ++at) {
        const bool hasArgument = rank < static_cast<int>(argumentCount);
        ranks[*at] = hasArgument ? rank : std::max(*at, static_cast<int>(argumentCount));
        ++rank;
    }
    for (Placeholder& placeholder : placeholders)
        if (placeholder.number >= 0) placeholder.number = ranks[placeholder.number];
}

void appendLiteral(std::wstring& result, const std::wstring& format, size_t begin, size_t end) {
    for (size_t at = begin; at < end; ++at) {
        if (format[at] == L'%' && ++at == end) return;
        result += format[at];
    }
}

template <typename Integer>
String integerText(Integer value, int fieldWidth, int base, wxUniChar fill) {
    const bool known = base == 2 || base == 8 || base == 10 || base == 16;
    char digits[40];
    std::to_chars_result end{};
    if (base == 10 || !known)
        end = std::to_chars(std::begin(digits), std::end(digits), value);
    else
        end = std::to_chars(std::begin(digits), std::end(digits), static_cast<unsigned>(value), base);
    std::transform(digits, end.ptr, digits, [](char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; });
    String text(std::string_view(digits, end.ptr - digits));
    if (!known) text = "???" + text;
    if (fieldWidth != 0) text.pad(fieldWidth, fill);
    return text;
}

String realText(double value, int fieldWidth, char format, int precision, wxUniChar fill) {
    String text = formatDouble(value, format, precision);
    if (fieldWidth != 0) text.pad(fieldWidth, fill);
    return text;
}

} // namespace

String::String(const char* utf8) : String(std::string_view(utf8 ? utf8 : "")) {}
String::String(std::string_view utf8) : wxString(decodeUtf8(utf8)) {}
String::String(const wchar_t* text) : wxString(text ? text : L"") {}

String& String::operator+=(const String& text) {
    append(text);
    return *this;
}

String& String::operator+=(wxUniChar character) {
    append(1, character);
    return *this;
}

String String::lower() const {
    std::wstring text = ToStdWstring();
    for (wchar_t& character : text)
        if (character >= L'A' && character <= L'Z') character += L'a' - L'A';
    return String(text);
}

std::string String::toUtf8() const {
    return encodeUtf8(ToStdWstring());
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

StringArgs String::arg(const String& value) const {
    return StringArgs(*this).arg(value);
}
StringArgs String::arg(const char* utf8) const {
    return StringArgs(*this).arg(utf8);
}
StringArgs String::arg(int value, int fieldWidth, int base, wxUniChar fill) const {
    return StringArgs(*this).arg(value, fieldWidth, base, fill);
}
StringArgs String::arg(unsigned value, int fieldWidth, int base, wxUniChar fill) const {
    return StringArgs(*this).arg(value, fieldWidth, base, fill);
}
StringArgs String::arg(long value) const {
    return StringArgs(*this).arg(value);
}
StringArgs String::arg(unsigned long value) const {
    return StringArgs(*this).arg(value);
}
StringArgs String::arg(double value, int fieldWidth, char format, int precision, wxUniChar fill) const {
    return StringArgs(*this).arg(value, fieldWidth, format, precision, fill);
}

StringArgs StringArgs::arg(const String& value) && {
    arguments.push_back(value);
    return std::move(*this);
}
StringArgs StringArgs::arg(int value, int fieldWidth, int base, wxUniChar fill) && {
    return std::move(*this).arg(formatInteger(value, fieldWidth, base, fill));
}
StringArgs StringArgs::arg(unsigned value, int fieldWidth, int base, wxUniChar fill) && {
    return std::move(*this).arg(formatInteger(value, fieldWidth, base, fill));
}
StringArgs StringArgs::arg(long value) && {
    return std::move(*this).arg(String(std::to_string(value)));
}
StringArgs StringArgs::arg(unsigned long value) && {
    return std::move(*this).arg(String(std::to_string(value)));
}
StringArgs StringArgs::arg(double value, int fieldWidth, char format, int precision, wxUniChar fill) && {
    return std::move(*this).arg(realText(value, fieldWidth, format, precision, fill));
}

String StringArgs::text() const {
    const std::wstring pattern = format.ToStdWstring();
    std::vector<Placeholder> placeholders = findPlaceholders(pattern);
    renumber(placeholders, arguments.size());

    std::wstring result;
    size_t length = pattern.size();
    for (const String& argument : arguments) length += argument.length();
    result.reserve(length);

    size_t done = 0;
    for (const Placeholder& placeholder : placeholders) {
        if (placeholder.number < 0) break;
        if (placeholder.number >= static_cast<int>(arguments.size())) continue;
        appendLiteral(result, pattern, done, placeholder.begin);
        result += arguments[placeholder.number].ToStdWstring();
        done = placeholder.end;
    }
    appendLiteral(result, pattern, done, pattern.size());
    return String(result);
}

String operator+(const String& left, const String& right) {
    String text = left;
    text += right;
    return text;
}
String operator+(const String& left, const char* right) {
    return left + String(right);
}
String operator+(const char* left, const String& right) {
    return String(left) + right;
}
String operator+(const String& left, const wchar_t* right) {
    return left + String(right);
}
String operator+(const wchar_t* left, const String& right) {
    return String(left) + right;
}

bool operator==(const String& left, const char* right) {
    return left == String(right);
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
String toString(int value) {
    return formatInteger(value);
}

} // namespace quor
