/*
 * Checks the code pages that map the characters of a text to single bytes. Pages with a known base
 * are compared byte by byte with iconv, in both directions; texts that fit no base show how
 * foreign characters are spread over the upper bytes and what happens when these run out. The last
 * test fixes the stored layout and the errors for input that cannot be read.
 */
#include "graphics/fonts/custom_code_page.h"

#include <iconv.h>

#include <gmock/gmock.h>

#include "framework/base/log.h"
#include "framework/base/text_encoding.h"

namespace {

// Converts one byte, or gives nothing if the code page leaves it undefined: iconv then returns
// (size_t)-1 instead of 0. UTF-32LE is named with its byte order so that no byte order mark takes
// the four bytes of room.
std::optional<char32_t> characterByIconv(const char* codePage, char byte) {
    const iconv_t converter = iconv_open("UTF-32LE", codePage);
    char32_t character = 0;
    char* from = &byte;
    char* to = reinterpret_cast<char*>(&character);
    size_t left = 1, room = sizeof character;
    const bool isDefined = iconv(converter, &from, &left, &to, &room) == 0;
    iconv_close(converter);
    return isDefined ? std::optional(character) : std::nullopt;
}

TEST(CustomCodePages, EachByteKeepsTheCharacterThatIconvGivesIt) {
    const struct {
        const char* text;
        uint32_t base;
        const char* name;
    } cases[] = {{"plain", 28591, "LATIN1"}, {"é", 28591, "LATIN1"}, {"é€", 1252, "CP1252"},
                 {"éř", 1250, "CP1250"},     {"Ж°", 1251, "CP1251"}, {"é\xFFЖ", 28591, "LATIN1"}};
    for (const auto& [text, base, name] : cases) {
        const CustomCodePage codePage = buildTextCodePage(text);
        EXPECT_EQ(base, codePage.baseCodePage) << text;
        for (int byte = 1; byte < 256; ++byte) {
            // A byte that iconv does not define is expected to stand for the character of its own
            // number, so the way back is unique as well.
            const char32_t character = characterByIconv(name, char(byte)).value_or(byte);
            EXPECT_EQ(character, codePageChar(codePage, uint8_t(byte))) << name << ' ' << byte;
            EXPECT_EQ(byte, codePageByte(codePage, character)) << name;
        }
    }
}

TEST(CustomCodePages, ForeignCharactersTakeFreeBytes) {
    // No base holds all four characters, so the base is 0. é keeps its Latin-1 byte E9, while €, Ж
    // and 😀 take 80, 81 and 82. Ω was not in the text and becomes a blank.
    const CustomCodePage codePage = buildTextCodePage("€éЖ😀");
    EXPECT_EQ(0u, codePage.baseCodePage);
    EXPECT_EQ("a\x80\xE9\x81\x82 \xFF", encodeText(codePage, "a€éЖ😀Ωÿ"));
}

TEST(CustomCodePages, TooManyCharactersAreWarnedOf) {
    struct Lines : quor::logging::LoggerPolicy {
        explicit Lines(std::string& text) : text(text) {}
        void writeLine(const std::string& line) override { text += line; }
        void flush() override {}
        std::string& text;
    };
    // Bytes 80 to FF hold 128 characters: the last that fits, number 127, gets byte 255, and
    // number 128 gets a blank whether it was left over or never asked for. The warning starts at
    // 129.
    for (const char32_t count : {128, 129, 200}) {
        CodePageCollector characters;
        for (char32_t index = 0; index < count; ++index) characters.insert(0x4E00 + index);
        std::string log;
        quor::logging::Log::install(std::make_unique<Lines>(log));
        const CustomCodePage codePage = buildCodePage(characters);
        // Lines keeps a reference to the local log text, so it has to be uninstalled before that
        // text goes out of scope.
        quor::logging::Log::install(nullptr);
        EXPECT_EQ(count > 128, log.ends_with("Can't fit all glyphs into custom font code page"));
        EXPECT_EQ(255, codePageByte(codePage, 0x4E00 + 127));
        EXPECT_EQ(' ', codePageByte(codePage, 0x4E00 + 128));
    }
}

TEST(CustomCodePages, StoredForm) {
    const CustomCodePage codePage = buildTextCodePage("Ж");
    const std::string bytes = serializeCodePage(codePage);
    ASSERT_EQ(648u, bytes.size());
    // The words are little-endian: E3 04 is 0x04E3, the base 1251. The explicit lengths keep the
    // zero bytes in the literals.
    EXPECT_EQ(std::string("\x80\0\0\0\xE3\x04\0\0\x98\0\0\0", 12), bytes.substr(0, 12));
    EXPECT_EQ('\x98', bytes[520]);
    EXPECT_EQ(codePage, readCodePage(bytes + "more"));

    // One byte too few is a read error, while surplus bytes were ignored above. A wrong first word
    // is reported before the missing rest, as four bytes are enough for that message.
    for (const auto& [input, message] :
         {std::pair(bytes.substr(0, 647), "read error"),
          {bytes.substr(0, 3), "read error"},
          {std::string("\x40\0\0\0", 4), "Unsupported codepage table format"}}) {
        const std::string& stored = input;
        EXPECT_THAT([&] { readCodePage(stored); },
                    testing::ThrowsMessage<std::runtime_error>(testing::StrEq(message)));
    }
}

} // namespace
