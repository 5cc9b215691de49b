#pragma once

namespace quor {

// These functions classify whole characters. They follow Unicode, and give the same results in every locale.

/// True for white space, including no-break spaces and the zero-width space.
constexpr bool isSpace(char32_t character) {
    if (character < 0x80) return character == ' ' || (character >= '\t' && character <= '\r');
    return character == 0x85 || character == 0xA0 || character == 0x1680 || character == 0x180E ||
           (character >= 0x2000 && character <= 0x200B) || character == 0x2028 || character == 0x2029 ||
           character == 0x202F || character == 0x205F || character == 0x3000;
}

/// True only for the digits 0 to 9.
constexpr bool isDigit(char32_t character) {
    return character >= '0' && character <= '9';
}

constexpr int digitValue(char32_t digit) {
    return static_cast<int>(digit - '0');
}

/// True for letters of any script.
bool isAlpha(char32_t character);
/// True for punctuation and symbols.
bool isPunct(char32_t character);
/// True for characters that are visible when printed, and for blanks.
bool isPrint(char32_t character);

/// Converts the letters A to Z to lower case. All other characters stay.
template <typename Character>
constexpr Character lowerAscii(Character character) {
    return character >= 'A' && character <= 'Z' ? static_cast<Character>(character + ('a' - 'A')) : character;
}

/// Converts the letters a to z to upper case. All other characters stay.
template <typename Character>
constexpr Character upperAscii(Character character) {
    return character >= 'a' && character <= 'z' ? static_cast<Character>(character - ('a' - 'A')) : character;
}

/// True for the letters A to Z and a to z.
template <typename Character>
constexpr bool isAsciiLetter(Character character) {
    return lowerAscii(character) >= 'a' && lowerAscii(character) <= 'z';
}

} // namespace quor
