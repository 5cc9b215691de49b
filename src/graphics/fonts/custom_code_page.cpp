/*
 * Fits the characters of texts into the 128 upper bytes of a one-byte code page and converts texts
 * with the result. Building goes from the collected characters to a base code page, then to the
 * character of each byte, and last to the sorted table that `codePageByte` searches.
 * `serializeCodePage` stores the sorted table, and `readCodePage` derives the table by bytes from
 * it again.
 */
#include "graphics/fonts/custom_code_page.h"

#include <algorithm>
#include <stdexcept>
#include <vector>

#include "framework/base/log.h"
#include "framework/base/text_encoding.h"
#include "framework/serial/streams/memory_streams.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/store_items.h"
#include "setup/store/store_tree_cursor.h"
#include "setup/store/store_values.h"
#include "setup/store/velmora_error.h"

namespace {

constexpr unsigned firstUpperByte = 128;
constexpr uint32_t codePageFormat = 128;

std::u32string charactersOf(std::string_view text) {
    std::u32string characters;
    while (!text.empty()) {
        const auto [code, length] = quor::firstCharacter(text);
        // In valid UTF-8, a character from 128 on takes at least two bytes, so a length of 1 marks
        // an invalid byte.
        if (code == 0 || (length == 1 && code >= firstUpperByte)) break;
        characters += code;
        text.remove_prefix(length);
    }
    return characters;
}

char32_t nativeCodePoint(unsigned codePage, uint8_t byte) {
    return quor::decodeCodePage(codePage, std::string(1, char(byte))).front();
}

/// Returns the byte of a character; 0 if the code page doesn't have it.
uint8_t nativeByte(unsigned codePage, char32_t character) {
    const uint8_t byte = quor::encodeCodePage(codePage, std::wstring(1, wchar_t(character))).front();
    // The byte counts only if it decodes to the same character. This rejects a substitute such as
    // '?', and also a character that was cut to fit into wchar_t.
    return nativeCodePoint(codePage, byte) == character ? byte : 0;
}

std::array<char32_t, CustomCodePage::upperBytes> assignUpperBytes(unsigned base,
                                                                  const CodePageCollector& characters) {
    std::array<char32_t, CustomCodePage::upperBytes> slots{};
    // Extras wait until the characters of the base code page have their slots. Otherwise an extra
    // could take a byte that belongs to a later character.
    std::vector<char32_t> extras;
    for (const char32_t character : characters) {
        const uint8_t byte = nativeByte(base, character);
        if (byte >= firstUpperByte)
            slots[byte - firstUpperByte] = character;
        else
            extras.push_back(character);
    }
    auto extra = extras.begin();
    // Extras fill the free slots in ascending order, because the set is sorted. With Windows-1252
    // as the base, a euro sign keeps byte 128, so the first extra gets byte 129 at the earliest.
    // Free slots that no extra needs keep the character of the base code page.
    for (size_t slot = 0; slot < slots.size(); ++slot) {
        if (slots[slot] != 0) continue;
        slots[slot] =
            extra != extras.end() ? *extra++ : nativeCodePoint(base, uint8_t(firstUpperByte + slot));
    }
    // The extras left over have the highest codes. They get no byte, and `codePageByte` returns a
    // blank for them.
    if (extra != extras.end())
        quor::logging::Log::write(quor::logging::Level::Warning,
                                  "Can't fit all glyphs into custom font code page");
    return slots;
}

// The three excluded ids don't count even if their kind is text, so their contents take no slots
// away from real texts.
bool mayHoldText(uint16_t vid) {
    return Velmora5::valueKind(vid) == Velmora5::ValueKind::Text && vid != VID_DATA && vid != VID_RAW_MD5 &&
           vid != VID_SHA_DIGEST;
}

} // namespace

void collectCodePoints(CodePageCollector& characters, std::string_view text) {
    for (const char32_t character : charactersOf(text))
        if (character >= firstUpperByte) characters.insert(character);
}

uint32_t chooseBaseCodePage(const CodePageCollector& characters) {
    namespace codepage = quor::codepage;
    // The order decides if several candidates have all characters. An empty set fits the first
    // one, Latin-1.
    for (const unsigned candidate : {codepage::latin1, codepage::windowsWestern,
                                     codepage::windowsCentralEurope, codepage::windowsCyrillic}) {
        const auto hasByte = [&](char32_t character) { return nativeByte(candidate, character) != 0; };
        if (std::ranges::all_of(characters, hasByte)) return candidate;
    }
    return codepage::ansi;
}

CustomCodePage buildCodePage(const CodePageCollector& characters) {
    CustomCodePage codePage;
    codePage.baseCodePage = chooseBaseCodePage(characters);
    codePage.byteToCode = assignUpperBytes(codePage.baseCodePage, characters);
    codePage.sortedCodes = codePage.byteToCode;
    std::ranges::sort(codePage.sortedCodes);
    for (size_t slot = 0; slot < CustomCodePage::upperBytes; ++slot) {
        // Finds where sorting has moved the slot's character, which needs `sortedCodes` in
        // ascending order. If slot 5 has the lowest code, `order[0]` becomes 133.
        const auto place = std::ranges::lower_bound(codePage.sortedCodes, codePage.byteToCode[slot]);
        codePage.order[place - codePage.sortedCodes.begin()] = uint8_t(firstUpperByte + slot);
    }
    return codePage;
}

CustomCodePage buildTextCodePage(std::string_view text) {
    CodePageCollector characters;
    collectCodePoints(characters, text);
    return buildCodePage(characters);
}

CodePageCollector collectSetupCodePoints(Velmora5::ItemHandle root) {
    CodePageCollector characters;
    for (Velmora5::StoreTreeCursor cursor(root); cursor.item(); cursor.next())
        for (const uint16_t vid : Velmora5::getValueList(cursor.item()))
            if (mayHoldText(vid)) collectCodePoints(characters, Velmora5::getUtf8String(cursor.item(), vid));
    return characters;
}

CustomCodePage buildSetupCodePage(Velmora5::ItemHandle root) {
    return buildCodePage(collectSetupCodePoints(root));
}

uint8_t codePageByte(const CustomCodePage& codePage, char32_t character) {
    if (character < firstUpperByte) return uint8_t(character);
    // No binary search: a table from a file may be unsorted.
    const auto place = std::ranges::find(codePage.sortedCodes, character);
    return place == codePage.sortedCodes.end() ? ' ' : codePage.order[place - codePage.sortedCodes.begin()];
}

char32_t codePageChar(const CustomCodePage& codePage, uint8_t byte) {
    return byte < firstUpperByte ? byte : codePage.byteToCode[byte - firstUpperByte];
}

std::string encodeText(const CustomCodePage& codePage, std::string_view text) {
    std::string bytes;
    // Each character becomes exactly one byte, however many bytes it has in UTF-8.
    for (const char32_t character : charactersOf(text)) bytes += char(codePageByte(codePage, character));
    return bytes;
}

std::string serializeCodePage(const CustomCodePage& codePage) {
    // Two numbers of 4 bytes, 128 codes of 4 bytes and 128 single bytes make 8 + 512 + 128 = 648
    // bytes. `byteToCode` is left out because it follows from the other two tables.
    quor::StdStringStream bytes;
    bytes.writeValue(codePageFormat);
    bytes.writeValue(codePage.baseCodePage);
    for (const char32_t character : codePage.sortedCodes) bytes.writeValue<uint32_t>(character);
    for (const uint8_t byte : codePage.order) bytes.writeValue(byte);
    return bytes.take();
}

CustomCodePage readCodePage(std::span<const char> bytes) {
    // Removes a number from the front of `bytes`, so the calls below must follow the order in
    // which `serializeCodePage` writes. The lowest byte comes first: 80 00 00 00 gives 128. The
    // length must not exceed 4, the size of the result.
    const auto take = [&](size_t length) {
        if (bytes.size() < length) throw std::runtime_error("read error");
        uint32_t number = 0;
        for (size_t at = 0; at < length; ++at) number |= uint32_t(uint8_t(bytes[at])) << 8 * at;
        bytes = bytes.subspan(length);
        return number;
    };
    if (take(4) != codePageFormat) throw std::runtime_error("Unsupported codepage table format");
    CustomCodePage codePage;
    codePage.baseCodePage = take(4);
    for (char32_t& character : codePage.sortedCodes) character = take(4);
    for (size_t place = 0; place < CustomCodePage::upperBytes; ++place) {
        const auto byte = uint8_t(take(1));
        codePage.order[place] = byte;
        // A lower byte has no slot in `byteToCode`, and the subtraction would give an index far
        // outside the array.
        if (byte >= firstUpperByte) codePage.byteToCode[byte - firstUpperByte] = codePage.sortedCodes[place];
    }
    return codePage;
}

void writeCodePage(const CustomCodePage& codePage, Velmora5::ItemHandle displayRoot) {
    if (!displayRoot || VM5_isItemDetached(displayRoot)) return;
    const Velmora5::ItemHandle item = Velmora5::firstOrAppend(displayRoot, TID_CODEPAGE_DEF);
    // The table is inserted only if the number of the base code page was stored. A failure of
    // either step throws the error of the item's session.
    if (!Velmora5::setValueT<uint32_t>(item, VID_CODEPAGE, codePage.baseCodePage) ||
        !Velmora5::insertData(item, serializeCodePage(codePage)))
        throw VelmoraError(Velmora5::Session(VM5_getItemSession(displayRoot)));
}
