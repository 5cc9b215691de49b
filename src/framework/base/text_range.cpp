/*
 * Takes blanks, tokens and numbers off the beginning or end of a text, mostly as views into the
 * caller's characters. The narrow functions step over whole UTF-8 characters, so that white space
 * is judged by code points and not by single bytes. The token functions shorten the caller's own
 * view, so repeated calls walk through a list until the view is empty.
 */
#include "framework/base/text_range.h"

#include <algorithm>

#include "framework/base/characters.h"
#include "framework/base/numbers.h"
#include "framework/base/text_encoding.h"

namespace quor {

namespace {

constexpr size_t longestNumber = 63;

// Counts back over continuation bytes, to at most four bytes. In "a€" (61 E2 82 AC), AC and 82 are
// continuation bytes and E2 is not, so the length is 3.
size_t lastCharacterLength(std::string_view utf8) {
    size_t length = 1;
    while (length < utf8.size() && length < 4 && (utf8[utf8.size() - length] & 0xC0) == 0x80) ++length;
    return length;
}

template <typename View>
View takeToken(View& text, typename View::value_type separator) {
    // Without a separator, `find` returns npos, and the minimum makes the whole rest the token.
    // Both "a" and "a;" give "a" and leave an empty text, so an empty last token can't be told
    // from the end.
    const size_t end = std::min(text.find(separator), text.size());
    const View token = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return token;
}

template <typename Number>
std::optional<Number> toWhole(std::string_view text, int base) {
    // Only a lower-case "0x" at the very beginning selects 16; "-0x10" gets base 10.
    if (base == 0) base = text.starts_with("0x") ? 16 : 10;
    return parseNumber<Number>(text.substr(0, longestNumber), base);
}

} // namespace

std::string_view trimmedLeft(std::string_view text) {
    while (!text.empty()) {
        const Utf8Character first = firstCharacter(text);
        if (!isSpace(first.code)) break;
        text.remove_prefix(first.length);
    }
    return text;
}

std::string_view trimmed(std::string_view text) {
    text = trimmedLeft(text);
    // Must come before the right end is trimmed: "ab \0x" first becomes "ab " and then "ab".
    text = text.substr(0, text.find('\0'));
    while (!text.empty()) {
        const size_t length = lastCharacterLength(text);
        if (!isSpace(firstCharacter(text.substr(text.size() - length)).code)) break;
        text.remove_suffix(length);
    }
    return text;
}

std::wstring_view trimmed(std::wstring_view text) {
    text.remove_prefix(std::find_if_not(text.begin(), text.end(), isSpace) - text.begin());
    text = text.substr(0, text.find(L'\0'));
    text.remove_suffix(std::find_if_not(text.rbegin(), text.rend(), isSpace) - text.rbegin());
    return text;
}

std::string_view nextToken(std::string_view& text, char separator) {
    return takeToken(text, separator);
}

std::wstring_view nextToken(std::wstring_view& text, wchar_t separator) {
    return takeToken(text, separator);
}

std::optional<int64_t> toInt64(std::string_view text, int base) {
    return toWhole<int64_t>(text, base);
}

std::optional<uint64_t> toUInt64(std::string_view text, int base) {
    return toWhole<uint64_t>(text, base);
}

std::optional<double> toDouble(std::string_view text) {
    return parseNumber<double>(text.substr(0, longestNumber));
}

std::string lower(std::string_view text) {
    std::string copy(text);
    std::transform(copy.begin(), copy.end(), copy.begin(), lowerAscii<char>);
    return copy;
}

String toPrintable(std::string_view text) {
    // Decoding first gives one '?' for a character of several bytes. Invalid bytes decode to
    // U+FFFD, which is replaced too.
    std::wstring characters = decodeUtf8(text);
    for (wchar_t& character : characters)
        if (!isPrint(character) || character == L'\uFFFD') character = L'?';
    return String(characters);
}

} // namespace quor
