#pragma once

namespace quor {

// The classes of whole characters. They follow Unicode and are the same in every locale.

/// White space, no-break spaces and the zero-width space among it.
constexpr bool isSpace(char32_t character) {
    if (character < 0x80) return character == ' ' || (character >= '\t' && character <= '\r');
    return character == 0x85 || character == 0xA0 || character == 0x1680 || character == 0x180E ||
           (character >= 0x2000 && character <= 0x200B) || character == 0x2028 || character == 0x2029 ||
           character == 0x202F || character == 0x205F || character == 0x3000;
}

/// The digits 0 to 9 alone, so that `digitValue` is right for each of them.
constexpr bool isDigit(char32_t character) {
    return character >= '0' && character <= '9';
}

constexpr int digitValue(char32_t digit) {
    return static_cast<int>(digit - '0');
}

/// Letters of any script.
bool isAlpha(char32_t character);
/// Punctuation and symbols.
bool isPunct(char32_t character);
/// Whatever leaves a mark, and blanks.
bool isPrint(char32_t character);

/// The letters A to Z in lower case; all other characters stay.
template <typename Character>
constexpr Character lowerAscii(Character character) {
    return character >= 'A' && character <= 'Z' ? static_cast<Character>(character + ('a' - 'A')) : character;
}

/// The letters a to z in upper case; all other characters stay.
template <typename Character>
constexpr Character upperAscii(Character character) {
    return character >= 'a' && character <= 'z' ? static_cast<Character>(character - ('a' - 'A')) : character;
}

/// The letters A to Z and a to z.
template <typename Character>
constexpr bool isAsciiLetter(Character character) {
    return lowerAscii(character) >= 'a' && lowerAscii(character) <= 'z';
}

} // namespace quor
