#pragma once

#include <array>
#include <cstdint>
#include <set>
#include <span>
#include <string>
#include <string_view>

#include "store/velmora5.h"

/// The one byte that a display has for each character of a setup. Below 128 it is ASCII. Other characters
/// keep the byte that they have in the base code page, or get one that the setup doesn't need.
struct CustomCodePage {
    static constexpr size_t upperBytes = 128;

    uint32_t baseCodePage = 0;
    /// The characters of the upper bytes, ascending, and the byte of each.
    std::array<char32_t, upperBytes> sortedCodes{};
    std::array<uint8_t, upperBytes> order{};
    /// The same the other way round, from byte 128 on; 0 for none.
    std::array<char32_t, upperBytes> byteToCode{};

    bool operator==(const CustomCodePage&) const = default;
};

/// Characters above 127.
using CodePageCollector = std::set<char32_t>;

// Texts are UTF-8. They end at a zero, and at the first byte that belongs to no character.

void collectCodePoints(CodePageCollector& characters, std::string_view text);
/// Of all texts of an item and below it.
CodePageCollector collectSetupCodePoints(Velmora5::ItemHandle root);
/// The first of Latin-1, 1252, 1250 and 1251 that holds all characters; else 0, which stands for 1252.
uint32_t chooseBaseCodePage(const CodePageCollector& characters);

/// These three log a warning when there are more characters than bytes.
CustomCodePage buildCodePage(const CodePageCollector& characters);
CustomCodePage buildTextCodePage(std::string_view text);
/// For all texts of an item and below it.
CustomCodePage buildSetupCodePage(Velmora5::ItemHandle root);

/// A blank for a character that has no byte.
uint8_t codePageByte(const CustomCodePage& codePage, char32_t character);
char32_t codePageChar(const CustomCodePage& codePage, uint8_t byte);
/// The display's bytes for a text.
std::string encodeText(const CustomCodePage& codePage, std::string_view text);

/// The 648 bytes that setups and displays hold.
std::string serializeCodePage(const CustomCodePage& codePage);
/// Throws std::runtime_error for too few bytes and for another format.
CustomCodePage readCodePage(std::span<const char> bytes);
/// Keeps it below the item of a bare store that holds a setup's contents. Nothing happens without that item.
void writeCodePage(const CustomCodePage& codePage, Velmora5::ItemHandle displayRoot);
