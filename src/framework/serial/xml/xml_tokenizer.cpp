/*
 * Decides which characters may form XML names, measures names in UTF-8 text and turns byte offsets
 * into line and column. The name functions share two range tables, and a lookup table built from
 * them answers for ASCII. `lengthIf` decodes one character and applies a test to it;
 * `xmlNameLength` repeats this until a character fails, so it returns 0 if none fits.
 */
#include "framework/serial/xml/xml_tokenizer.h"

#include <algorithm>
#include <array>

#include "framework/base/text_encoding.h"

namespace quor {

namespace {

struct Range {
    char32_t first;
    char32_t last;
};

constexpr Range nameStarts[] = {
    {':', ':'},       {'A', 'Z'},       {'_', '_'},       {'a', 'z'},
    {0xC0, 0xD6},     {0xD8, 0xF6},     {0xF8, 0x2FF},    {0x370, 0x37D},
    {0x37F, 0x1FFF},  {0x200C, 0x200D}, {0x2070, 0x218F}, {0x2C00, 0x2FEF},
    {0x3001, 0xD7FF}, {0xF900, 0xFDCF}, {0xFDF0, 0xFFFD}, {0x10000, 0xEFFFF},
};
constexpr Range furtherNameCharacters[] = {
    {'-', '.'}, {'0', '9'}, {0xB7, 0xB7}, {0x300, 0x36F}, {0x203F, 0x2040},
};

template <size_t count>
constexpr bool contains(const Range (&ranges)[count], char32_t character) {
    return std::any_of(std::begin(ranges), std::end(ranges),
                       [=](Range range) { return range.first <= character && character <= range.last; });
}

// Computed at compile time from the ranges, so that the most frequent characters need no search.
// It covers codes 0 to 127; `isXmlNameCharacter` must check the size before indexing.
constexpr std::array<bool, 128> asciiNameCharacters = [] {
    std::array<bool, 128> answers{};
    for (char32_t character = 0; character < answers.size(); ++character)
        answers[character] = contains(nameStarts, character) || contains(furtherNameCharacters, character);
    return answers;
}();

// Returns the length of the first character in bytes, or 0 if it doesn't pass the test.
template <class Test>
size_t lengthIf(std::string_view utf8, Test test) {
    if (utf8.empty()) return 0;
    const auto [code, length] = firstCharacter(utf8);
    // U+FFFD itself takes three bytes in UTF-8, so this code with a length of 1 marks a malformed
    // byte. Without the check such a byte would pass as part of a name, because `nameStarts`
    // includes 0xFFFD.
    const bool isCharacter = code != 0xFFFD || length > 1;
    return isCharacter && test(code) ? length : 0;
}

} // namespace

bool isXmlNameStart(char32_t character) {
    return contains(nameStarts, character);
}

bool isXmlNameCharacter(char32_t character) {
    return character < asciiNameCharacters.size()
               ? asciiNameCharacters[character]
               : contains(nameStarts, character) || contains(furtherNameCharacters, character);
}

bool startsXmlName(std::string_view utf8) {
    return lengthIf(utf8, isXmlNameStart) != 0;
}

size_t xmlNameLength(std::string_view utf8) {
    size_t length = 0;
    while (const size_t next = lengthIf(utf8.substr(length), isXmlNameCharacter)) length += next;
    return length;
}

XmlPosition xmlPositionOf(std::string_view utf8, size_t offset) {
    XmlPosition position;
    for (const char byte : utf8.substr(0, offset)) {
        const bool continues = (byte & 0xC0) == 0x80;
        if (byte == '\n')
            position = {position.line + 1, 0};
        else if (byte != '\r' && !continues)
            ++position.column;
    }
    return position;
}

} // namespace quor
