/*
 * Appends JSON to the caller's string as the calls come in. A stack of open objects and arrays
 * decides, for each new element, whether a comma, a blank or a line break precedes it. A key
 * counts as the element of its object; the flag it sets lets the value after it follow without a
 * separator.
 */
#include "framework/serial/json/json_writer.h"

#include <cmath>
#include <stdexcept>

#include "framework/base/hex.h"
#include "framework/base/shortest_text.h"
#include "framework/serial/json/json_reader.h"

namespace quor {

namespace {

constexpr size_t indentation = 4;

void appendEscaped(std::string& output, char character) {
    static constexpr std::string_view escapes = "\"\\\b\f\n\r\t", letters = "\"\\bfnrt";
    // As a signed char, a byte of a multibyte UTF-8 character would be negative and count as a
    // control character below.
    const auto code = static_cast<unsigned char>(character);
    // Both strings pair up by index: a line feed is at place 4 in `escapes` and is written with
    // the n at place 4 in `letters`.
    if (const size_t place = escapes.find(character); place != std::string_view::npos) {
        output += '\\';
        output += letters[place];
    } else if (code < 0x20 || code == 0x7F) {
        output += "\\u00" + toHexUpper({&code, 1});
    } else {
        output += character;
    }
}

/// Returns the text of a number, such as "1500" or "1.0e+20".
template <class Real>
std::string textOf(Real number) {
    // Whole numbers below 1e15 get no exponent: 100000 stays "100000".
    const bool isShortWhole = std::abs(number) < Real(1e15) && std::trunc(number) == number;
    const auto format = isShortWhole ? std::chars_format::fixed : std::chars_format::general;
    std::string digits = shortestText(number, format);
    // "1e+20" becomes "1.0e+20", while "1.5e+20" already has its point.
    if (const size_t exponent = digits.find('e');
        exponent != std::string::npos && digits.find('.') == std::string::npos)
        digits.insert(exponent, ".0");
    return digits;
}

} // namespace

JsonWriter& JsonWriter::begin(bool isObject) {
    // This comes before the push, because comma and indentation depend on the enclosing scope.
    beginElement(isObject);
    output += isObject ? '{' : '[';
    scopes.push_back({isObject});
    return *this;
}

JsonWriter& JsonWriter::end(bool isObject) {
    if (scopes.empty() || scopes.back().isObject != isObject || hasKey)
        throw std::logic_error("JsonWriter: an object or array ends that isn't open");
    const bool isBroken = scopes.back().isBroken;
    scopes.pop_back();
    // The scope is gone by now, so the bracket stands one level further out: with members at 8
    // blanks, it gets 4.
    if (isBroken) breakLine();
    output += isObject ? '}' : ']';
    if (scopes.empty() && layout == Layout::Indented) output += '\n';
    return *this;
}

void JsonWriter::breakLine() {
    output += '\n';
    output.append(scopes.size() * indentation, ' ');
}

void JsonWriter::beginElement(bool ownLine) {
    if (std::exchange(hasKey, false) || scopes.empty()) return;
    Scope& scope = scopes.back();
    if (scope.isObject && !ownLine) throw std::logic_error("JsonWriter: a value in an object needs a key");
    if (!scope.isEmpty) output += ',';
    if (layout == Layout::Indented && ownLine) {
        scope.isBroken = true;
        breakLine();
    } else if (layout == Layout::Indented && !scope.isEmpty) {
        output += ' ';
    }
    scope.isEmpty = false;
}

JsonWriter& JsonWriter::key(std::string_view utf8) {
    if (scopes.empty() || !scopes.back().isObject || hasKey)
        throw std::logic_error("JsonWriter: a key outside an object");
    beginElement(true);
    writeText(utf8);
    output += layout == Layout::Indented ? ": " : ":";
    // Set only now, because `beginElement` clears the flag.
    hasKey = true;
    return *this;
}

JsonWriter& JsonWriter::word(std::string_view text) {
    beginElement(false);
    output += text;
    return *this;
}

JsonWriter& JsonWriter::value(std::string_view utf8) {
    beginElement(false);
    writeText(utf8);
    return *this;
}

JsonWriter& JsonWriter::value(double number) {
    return std::isfinite(number) ? word(textOf(number)) : value(std::string_view(textOf(number)));
}

// Widened to double, 0.1f would come out as 0.10000000149011612 instead of 0.1.
JsonWriter& JsonWriter::value(float number) {
    return std::isfinite(number) ? word(textOf(number)) : value(std::string_view(textOf(number)));
}

void JsonWriter::writeText(std::string_view utf8) {
    if (words == Words::Bare && parsers::isJsonWord(utf8)) {
        output += utf8;
        return;
    }
    output += '"';
    for (const char character : utf8) appendEscaped(output, character);
    output += '"';
}

} // namespace quor
