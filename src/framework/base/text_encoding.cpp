/*
 * Converts between encoded bytes and wide strings in which each element holds a whole character,
 * so it counts on a wchar_t wide enough for every character code. decodeCodePage and
 * encodeCodePage choose the routine for a code page. Bad input doesn't stop a conversion: the
 * Unicode routines put in U+FFFD, and the encoders for one-byte pages write a question mark. A
 * byte order mark is neither removed nor added.
 */
#include "framework/base/text_encoding.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <utility>

namespace quor {

namespace {

constexpr char32_t replacement = 0xFFFD;

bool isCharacter(char32_t code) {
    return code < 0x110000 && (code < 0xD800 || code > 0xDFFF);
}

// The characters for the bytes from 0x80 on. Lower bytes are ASCII. Bytes that a code page doesn't define
// keep their number.
using UpperHalf = const char16_t[129];

// Each table needs exactly 128 characters, here in rows of 32; the last element is the literal's
// terminating zero. If a character were missing, the bytes after it would decode wrongly, and the
// code would still compile.
constexpr UpperHalf dos437 =
    u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒ"
    u"áíóúñÑªº¿⌐¬½¼¡«»░▒▓│┤╡╢╖╕╣║╗╝╜╛┐"
    u"└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀"
    u"αßΓπΣσµτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\u00A0";

constexpr UpperHalf windows1250 =
    u"€\u0081‚\u0083„…†‡\u0088‰Š‹ŚŤŽŹ\u0090‘’“”•–—\u0098™š›śťžź"
    u"\u00A0ˇ˘Ł¤Ą¦§¨©Ş«¬\u00AD®Ż°±˛ł´µ¶·¸ąş»Ľ˝ľż"
    u"ŔÁÂĂÄĹĆÇČÉĘËĚÍÎĎĐŃŇÓÔŐÖ×ŘŮÚŰÜÝŢß"
    u"ŕáâăäĺćçčéęëěíîďđńňóôőö÷řůúűüýţ˙";

constexpr UpperHalf windows1251 =
    u"ЂЃ‚ѓ„…†‡€‰Љ‹ЊЌЋЏђ‘’“”•–—\u0098™љ›њќћџ"
    u"\u00A0ЎўЈ¤Ґ¦§Ё©Є«¬\u00AD®Ї°±Ііґµ¶·ё№є»јЅѕї"
    u"АБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ"
    u"абвгдежзийклмнопрстуфхцчшщъыьэюя";

constexpr UpperHalf windows1252 =
    u"€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008DŽ\u008F\u0090‘’“”•–—˜™š›œ\u009DžŸ"
    u"\u00A0¡¢£¤¥¦§¨©ª«¬\u00AD®¯°±²³´µ¶·¸¹º»¼½¾¿"
    u"ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏÐÑÒÓÔÕÖ×ØÙÚÛÜÝÞß"
    u"àáâãäåæçèéêëìíîïðñòóôõö÷øùúûüýþÿ";

constexpr UpperHalf macRoman =
    u"ÄÅÇÉÑÖÜáàâäãåçéèêëíìîïñóòôöõúùûü"
    u"†°¢£§•¶ß®©™´¨≠ÆØ∞±≤≥¥µ∂∑∏π∫ªºΩæø"
    u"¿¡¬√ƒ≈∆«»…\u00A0ÀÃÕŒœ–—“”‘’÷◊ÿŸ⁄€‹›ﬁﬂ"
    u"‡·‚„‰ÂÊÁËÈÍÎÏÌÓÔ\uF8FFÒÚÛÙıˆ˜¯˘˙˚¸˝˛ˇ";

// Decoding and encoding both search this table, so a new row makes a page work in both directions.
// The ANSI and OEM pages are fixed here and don't depend on the system's settings.
constexpr struct {
    unsigned codePage;
    UpperHalf& characters;
} byteCodePages[] = {
    {codepage::ansi, windows1252},
    {codepage::oem, dos437},
    {codepage::windowsCentralEurope, windows1250},
    {codepage::windowsCyrillic, windows1251},
    {codepage::windowsWestern, windows1252},
    {10000, macRoman},
};

std::wstring decodeBytes(std::string_view bytes, UpperHalf& upperHalf) {
    std::wstring text;
    text.reserve(bytes.size());
    for (const char each : bytes) {
        const auto byte = static_cast<uint8_t>(each);
        text += static_cast<wchar_t>(byte < 0x80 ? byte : upperHalf[byte - 0x80]);
    }
    return text;
}

std::string encodeBytes(std::wstring_view text, UpperHalf& upperHalf) {
    const std::u16string_view characters(upperHalf, 128);
    std::string bytes;
    bytes.reserve(text.size());
    for (const wchar_t character : text) {
        const auto code = static_cast<char32_t>(character);
        // Codes from 0x10000 on must not be searched for, since the cast to 16 bits would cut
        // them: 0x120AC would be found as 0x20AC, the euro sign.
        const size_t at = code < 0x10000 ? characters.find(static_cast<char16_t>(code)) : characters.npos;
        if (code < 0x80)
            bytes += static_cast<char>(code);
        else
            bytes += at == characters.npos ? '?' : static_cast<char>(0x80 + at);
    }
    return bytes;
}

std::wstring decodeLatin1(std::string_view bytes) {
    std::wstring text;
    text.reserve(bytes.size());
    for (const char byte : bytes) text += static_cast<uint8_t>(byte);
    return text;
}

std::string encodeLatin1(std::wstring_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    for (const wchar_t character : text)
        bytes += static_cast<char32_t>(character) < 0x100 ? static_cast<char>(character) : '?';
    return bytes;
}

// Reads numbers of several bytes.
template <class Number>
std::basic_string<Number> readNumbers(std::string_view bytes, std::endian order) {
    constexpr size_t size = sizeof(Number);
    // Bytes left over at the end are dropped: five bytes give two UTF-16 units.
    std::basic_string<Number> numbers(bytes.size() / size, Number());
    for (size_t at = 0; at < numbers.size() * size; ++at) {
        // The place counts from the lowest byte. In big-endian order, 0xD8 0x3D gives 0xD800 |
        // 0x3D = 0xD83D, whatever the byte order of the machine.
        const size_t place = order == std::endian::little ? at % size : size - 1 - at % size;
        numbers[at / size] |= static_cast<Number>(static_cast<uint8_t>(bytes[at])) << (8 * place);
    }
    return numbers;
}

std::wstring decodeUtf16Bytes(std::string_view bytes, std::endian order) {
    return decodeUtf16(readNumbers<char16_t>(bytes, order));
}

std::wstring decodeUtf32Bytes(std::string_view bytes, std::endian order) {
    std::wstring text;
    for (const char32_t code : readNumbers<char32_t>(bytes, order))
        text += static_cast<wchar_t>(isCharacter(code) ? code : replacement);
    return text;
}

std::string encodeUtf16Bytes(std::wstring_view text) {
    std::string bytes;
    for (const char16_t unit : encodeUtf16(text)) {
        bytes += static_cast<char>(unit);
        bytes += static_cast<char>(unit >> 8);
    }
    return bytes;
}

} // namespace

// The text must not be empty. A broken sequence counts as one byte long, so callers go on with the
// next byte, and a cut-off 0xE2 0x82 gives two replacement characters.
Utf8Character firstCharacter(std::string_view utf8) {
    constexpr Utf8Character none{replacement, 1};
    const auto lead = static_cast<uint8_t>(utf8[0]);
    if (lead < 0x80) return {lead, 1};
    const size_t length = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
    // Leads below 0xC2 are continuation bytes or could only start overlong forms; leads above 0xF4
    // would go beyond 0x10FFFF.
    if (lead < 0xC2 || lead > 0xF4 || utf8.size() < length) return none;
    // Keeps the five, four or three code bits of the lead. For 0xE2 0x82 0xAC, the code grows from
    // 0x2 to 0x82 and then to 0x20AC.
    char32_t code = lead & (0x7F >> length);
    for (size_t at = 1; at < length; ++at) {
        const auto next = static_cast<uint8_t>(utf8[at]);
        if ((next & 0xC0) != 0x80) return none;
        code = code << 6 | (next & 0x3F);
    }
    constexpr char32_t shortest[] = {0, 0, 0x80, 0x800, 0x10000};
    // Refuses forms longer than needed: 0xE0 0x80 0x80 would give 0, but three bytes start at
    // 0x800.
    if (code < shortest[length] || !isCharacter(code)) return none;
    return {code, length};
}

void appendUtf8(std::string& utf8, char32_t character) {
    const char32_t code = isCharacter(character) ? character : replacement;
    if (code < 0x80) {
        utf8 += static_cast<char>(code);
        return;
    }
    // The number of bytes after the lead. U+20AC has two: the lead is 0xE0 | 0x2 = 0xE2, and the
    // others carry six bits each, giving 0x82 and 0xAC.
    const int following = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    constexpr uint8_t leads[] = {0, 0xC0, 0xE0, 0xF0};
    utf8 += static_cast<char>(leads[following] | code >> (6 * following));
    for (int shift = 6 * (following - 1); shift >= 0; shift -= 6)
        utf8 += static_cast<char>(0x80 | (code >> shift & 0x3F));
}

// The buffer needs room for as many elements as there are bytes, because a character takes at
// least one byte. Returns the end of the written text and adds no terminating zero.
wchar_t* decodeUtf8(std::string_view utf8, wchar_t* to) {
    while (!utf8.empty()) {
        const auto [code, length] = firstCharacter(utf8);
        *to++ = static_cast<wchar_t>(code);
        utf8.remove_prefix(length);
    }
    return to;
}

std::wstring decodeUtf8(std::string_view utf8) {
    std::wstring text(utf8.size(), L'\0');
    text.resize(decodeUtf8(utf8, text.data()) - text.data());
    return text;
}

std::string encodeUtf8(std::wstring_view text) {
    std::string utf8;
    utf8.reserve(text.size());
    for (const wchar_t character : text) appendUtf8(utf8, static_cast<char32_t>(character));
    return utf8;
}

bool isUtf8(std::string_view bytes) {
    const auto isAscii = [](char byte) { return static_cast<uint8_t>(byte) < 0x80; };
    while (true) {
        bytes.remove_prefix(std::ranges::find_if_not(bytes, isAscii) - bytes.begin());
        if (bytes.empty()) return true;
        const size_t length = firstCharacter(bytes).length;
        // ASCII was skipped above, so a length of 1 can only mean a broken sequence. Testing the
        // code instead would refuse a correctly encoded U+FFFD.
        if (length == 1) return false;
        bytes.remove_prefix(length);
    }
}

// Bytes declared as UTF-8 stay unchanged if they are valid. A single broken sequence makes the
// whole text go through fromAnsi, instead of getting replacement characters.
std::string toUtf8(unsigned codePage, std::string bytes) {
    if (codePage != codepage::utf8) return encodeUtf8(decodeCodePage(codePage, bytes));
    return isUtf8(bytes) ? std::move(bytes) : encodeUtf8(fromAnsi(bytes));
}

std::wstring decodeUtf16(std::u16string_view units) {
    std::wstring text;
    text.reserve(units.size());
    for (size_t at = 0; at < units.size(); ++at) {
        char32_t code = units[at];
        const char32_t next = at + 1 < units.size() ? units[at + 1] : 0;
        if (code >= 0xD800 && code < 0xDC00 && next >= 0xDC00 && next < 0xE000) {
            // 0xD83D 0xDE00 gives 0x10000 + (0x3D << 10) + 0x200 = 0x1F600. A half without its
            // partner skips this step and is replaced below.
            code = 0x10000 + ((code - 0xD800) << 10) + (next - 0xDC00);
            ++at;
        }
        text += static_cast<wchar_t>(isCharacter(code) ? code : replacement);
    }
    return text;
}

std::u16string encodeUtf16(std::wstring_view text) {
    std::u16string units;
    units.reserve(text.size());
    for (const wchar_t character : text) {
        const auto code = isCharacter(character) ? static_cast<char32_t>(character) : replacement;
        // 0x1F600 gives 0xD83D, then 0xDE00. The low half needs no subtraction, as the low ten
        // bits of 0x10000 are zero.
        if (code >= 0x10000) units += static_cast<char16_t>(0xD800 + ((code - 0x10000) >> 10));
        units += static_cast<char16_t>(code < 0x10000 ? code : 0xDC00 + (code & 0x3FF));
    }
    return units;
}

std::wstring decodeCodePage(unsigned codePage, std::string_view bytes) {
    if (codePage == codepage::utf8) return decodeUtf8(bytes);
    if (codePage == codepage::utf16) return decodeUtf16Bytes(bytes, std::endian::little);
    if (codePage == codepage::utf16BigEndian) return decodeUtf16Bytes(bytes, std::endian::big);
    if (codePage == codepage::utf32) return decodeUtf32Bytes(bytes, std::endian::little);
    if (codePage == codepage::utf32BigEndian) return decodeUtf32Bytes(bytes, std::endian::big);
    if (codePage == codepage::latin1) return decodeLatin1(bytes);
    for (const auto& known : byteCodePages)
        if (known.codePage == codePage) return decodeBytes(bytes, known.characters);
    return {};
}

// Writes UTF-16 with the low byte first. A page without a case or a table row gives an empty
// result, the same as an empty text does.
std::string encodeCodePage(unsigned codePage, std::wstring_view text) {
    if (codePage == codepage::utf8) return encodeUtf8(text);
    if (codePage == codepage::utf16) return encodeUtf16Bytes(text);
    if (codePage == codepage::latin1) return encodeLatin1(text);
    for (const auto& known : byteCodePages)
        if (known.codePage == codePage) return encodeBytes(text, known.characters);
    return {};
}

} // namespace quor
