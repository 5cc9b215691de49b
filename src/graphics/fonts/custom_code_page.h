#pragma once

#include <array>
#include <cstdint>
#include <set>
#include <span>
#include <string>
#include <string_view>

#include "store/velmora5.h"

/// Assigns one byte to each character of a setup, as displays store texts. Bytes below 128 are ASCII. Other
/// characters keep the byte that they have in the base code page. Characters that the base code page lacks
/// get the bytes of characters that the setup doesn't use.
struct CustomCodePage {
    static constexpr size_t upperBytes = 128;

    uint32_t baseCodePage = 0;
    /// The characters of the bytes from 128 on, in ascending order, and the byte of each.
    std::array<char32_t, upperBytes> sortedCodes{};
    std::array<uint8_t, upperBytes> order{};
    /// The character of each byte from 128 on; 0 if it has none.
    std::array<char32_t, upperBytes> byteToCode{};

    bool operator==(const CustomCodePage&) const = default;
};

/// A set of characters above 127.
using CodePageCollector = std::set<char32_t>;

// Texts are UTF-8. They end at the first zero or invalid byte.

void collectCodePoints(CodePageCollector& characters, std::string_view text);
/// Collects the characters in all texts of an item and the items below it.
CodePageCollector collectSetupCodePoints(Velmora5::ItemHandle root);
/// Returns a code page that has all characters, or 0 if there is none.
uint32_t chooseBaseCodePage(const CodePageCollector& characters);

/// These three functions log a warning if there are more characters than bytes.
CustomCodePage buildCodePage(const CodePageCollector& characters);
CustomCodePage buildTextCodePage(std::string_view text);
/// Builds the code page for all texts of an item and the items below it.
CustomCodePage buildSetupCodePage(Velmora5::ItemHandle root);

/// Returns the byte of a character, or a blank if it has none.
uint8_t codePageByte(const CustomCodePage& codePage, char32_t character);
char32_t codePageChar(const CustomCodePage& codePage, uint8_t byte);
/// Converts a text to the display's bytes.
std::string encodeText(const CustomCodePage& codePage, std::string_view text);

/// Returns the 648 bytes in which setups and displays store the code page.
std::string serializeCodePage(const CustomCodePage& codePage);
/// Reads the bytes from `serializeCodePage`. Throws std::runtime_error if they are invalid.
CustomCodePage readCodePage(std::span<const char> bytes);
/// Stores the code page below `displayRoot`, the item that holds a setup's contents.
void writeCodePage(const CustomCodePage& codePage, Velmora5::ItemHandle displayRoot);
