/*
 * Compares the code page and Unicode conversions with iconv, byte by byte and character by
 * character, and then fixes what iconv can't tell: how malformed input is replaced and which
 * characters become a question mark. The last test covers EncodeString and DecodeString, which
 * have their own rules for terminators and accept fewer code pages.
 */
#include "framework/base/text_encoding.h"

#include <gtest/gtest.h>
#include <iconv.h>

#include "framework/base/encoded_string.h"
#include "framework/base/exception.h"

using namespace std::string_literals;

namespace {

// Returns what the system's own converter makes of the bytes; empty if it refuses them.
std::string converted(const char* to, const char* from, std::string bytes) {
    const iconv_t converter = iconv_open(to, from);
    // Four bytes of room for each input byte are enough: a byte of these code pages takes at most
    // three in UTF-8, and UTF-8 at most doubles in UTF-16.
    std::string result(bytes.size() * 4 + 4, '\0');
    char* input = bytes.data();
    char* output = result.data();
    size_t inputLeft = bytes.size();
    size_t outputLeft = result.size();
    const bool isWhole =
        iconv(converter, &input, &inputLeft, &output, &outputLeft) != static_cast<size_t>(-1);
    iconv_close(converter);
    // iconv lowers outputLeft as it writes, so the difference is the length of the result.
    return isWhole ? result.substr(0, result.size() - outputLeft) : "";
}

} // namespace

TEST(TextEncoding, AgreesWithTheSystemOnEveryByte) {
    const struct {
        unsigned codePage;
        const char* name;
    } cases[] = {
        {quor::codepage::ansi, "CP1252"},
        {quor::codepage::oem, "CP437"},
        {1250, "CP1250"},
        {1251, "CP1251"},
        {1252, "CP1252"},
        {28591, "ISO-8859-1"},
    };
    for (const auto& each : cases)
        for (int byte = 1; byte < 256; ++byte) {
            const std::string text(1, static_cast<char>(byte));
            std::string expected = converted("UTF-8", each.name, text);
            // An unassigned byte becomes the character with the same number.
            if (expected.empty()) quor::appendUtf8(expected, byte);
            const std::wstring decoded = quor::decodeCodePage(each.codePage, text);
            EXPECT_EQ(quor::encodeUtf8(decoded), expected) << each.name << ' ' << byte;
            // Unassigned bytes must survive the way back too, so encoding has to undo the
            // replacement by number.
            EXPECT_EQ(quor::encodeCodePage(each.codePage, decoded), text) << each.name << ' ' << byte;
        }
}

TEST(TextEncoding, AgreesWithTheSystemOnEveryCharacter) {
    std::string all;
    // Surrogates are left out because UTF-8 can't hold them; zero is left out as well, which is
    // the 1 subtracted below.
    for (char32_t code = 1; code < 0x110000; ++code)
        if (code < 0xD800 || code > 0xDFFF) quor::appendUtf8(all, code);
    const std::wstring characters = quor::decodeUtf8(all);
    // One element for each character holds only where wchar_t has 32 bits; with 16 bits, those
    // above U+FFFF would take two.
    EXPECT_EQ(characters.size(), 0x110000u - 0x800 - 1);
    EXPECT_TRUE(quor::encodeUtf8(characters) == all);
    // Naming the byte order keeps iconv from writing a byte order mark, which the comparison would
    // trip over.
    const std::string utf16 = converted("UTF-16LE", "UTF-8", all);
    EXPECT_TRUE(quor::encodeCodePage(quor::codepage::utf16, characters) == utf16);
    EXPECT_TRUE(quor::decodeCodePage(quor::codepage::utf16, utf16) == characters);
}

TEST(TextEncoding, ReplacesWhatIsNoCharacter) {
    // Each refused byte gets a replacement of its own. The cases are a lead byte at the end, a
    // sequence broken off by x, an overlong slash, the surrogate U+D800 and the number 0x110000,
    // one past the last character.
    const struct {
        const char* bytes;
        const wchar_t* text;
    } cases[] = {
        {"\xC3", L"\uFFFD"},
        {"\xE2\x82x", L"\uFFFD\uFFFDx"},
        {"\xC0\xAF", L"\uFFFD\uFFFD"},
        {"\xED\xA0\x80", L"\uFFFD\uFFFD\uFFFD"},
        {"\xF4\x90\x80\x80", L"\uFFFD\uFFFD\uFFFD\uFFFD"},
    };
    for (const auto& each : cases) EXPECT_EQ(quor::decodeUtf8(each.bytes), each.text);
    const std::wstring loneSurrogate(1, static_cast<wchar_t>(0xD83D));
    EXPECT_EQ(quor::encodeUtf8(loneSurrogate), "\xEF\xBF\xBD");
    EXPECT_EQ(quor::decodeUtf16(u"a\xD83D"), L"a\uFFFD");
    // The halves of a pair in the wrong order don't join, so each is replaced.
    EXPECT_EQ(quor::decodeUtf16(u"\xDE00\xD83D"), L"\uFFFD\uFFFD");
    EXPECT_EQ(quor::toLatin1(L"€é"), "?\xE9");
    EXPECT_EQ(quor::toAnsi(L"€中"), "\x80?");
    EXPECT_EQ(quor::decodeCodePage(12345, "a"), L"");
}

TEST(TextEncoding, ArchivesHoldTheTerminator) {
    // The terminator is as wide as a code unit, so two bytes for 1200, but an empty text gets
    // none.
    const struct {
        const char* text;
        unsigned codePage;
        std::string bytes;
    } cases[] = {
        {"", 437, ""},           {"A", 1200, "A\0\0\0"s},     {"A", 65001, "A\0"s},
        {"é", 28591, "\xE9\0"s}, {"é", 65001, "\xC3\xA9\0"s}, {"中", 28591, "?\0"s},
    };
    for (const auto& each : cases)
        EXPECT_EQ(quor::EncodeString(each.text, each.codePage), each.bytes) << each.text;
    // A text that already ends in a zero gets no second one.
    EXPECT_EQ(quor::EncodeString(std::wstring(L"a\0", 2), 65001), "a\0"s);
    EXPECT_THROW(quor::EncodeString("A", 1252), quor::Exception);

    EXPECT_EQ(quor::DecodeString("\xC3\xA9\0"s, 65001), "é");
    EXPECT_EQ(quor::DecodeString("A\0B"s, 28591), "A");
    // In UTF-16 the zero bytes belong to the letters, and the odd byte at the end is dropped.
    EXPECT_EQ(quor::DecodeString("A\0B\0C"s, 1200), "AB");
    // Unlike the byte encodings above, 1200 keeps the terminator as a character of the result.
    EXPECT_EQ(quor::DecodeString("A\0\0\0"s, 1200).length(), 2u);
    EXPECT_THROW(quor::DecodeString("", 0), quor::Exception);
}
