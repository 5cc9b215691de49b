/*
 * Reads a font in two independent ways from the same shared bytes. The names are parsed here by
 * hand: findNameTable locates their table, and its records lead to the texts that decodeFontName
 * converts. Each read goes through clippedRange, so wrong offsets in a damaged file give short or
 * empty ranges. The faces are opened with FreeType instead, which throws if it can't open one.
 */
#include "graphics/fonts/font_file.h"

#include <algorithm>
#include <bitset>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_SFNT_NAMES_H
#include FT_TRUETYPE_IDS_H

#include "framework/base/hex.h"
#include "framework/base/paths.h"
#include "framework/base/text_encoding.h"
#include "framework/services/digests.h"
#include "framework/services/files.h"

using quor::String;

namespace {

/// The members in the order of their numbers in the file's table of names.
constexpr String FontNames::* namesById[] = {
    &FontNames::copyright, &FontNames::family,  &FontNames::subfamily,      &FontNames::uniqueIdentifier,
    &FontNames::fullName,  &FontNames::version, &FontNames::postScriptName, &FontNames::trademark};

/// Returns a range of the bytes, cut off at their end.
std::string_view clippedRange(std::string_view bytes, size_t start, size_t length = std::string_view::npos) {
    // A start beyond the end would make substr throw; the minimum turns it into an empty range.
    return bytes.substr(std::min(start, bytes.size()), length);
}

// If the range is cut off, only the remaining bytes count, and an empty range gives 0. The bytes
// 01 02 give 258. More than 4 bytes don't fit the result.
uint32_t bigEndianAt(std::string_view bytes, size_t start, size_t length) {
    uint32_t number = 0;
    for (const char byte : clippedRange(bytes, start, length)) number = number << 8 | uint8_t(byte);
    return number;
}

/// Returns the bytes from the start of the table of names to the end of the file.
std::optional<std::string_view> findNameTable(std::string_view file) {
    // A font collection begins with "ttcf" and has the offset of its first font at byte 12. A
    // single font has its directory at the start of the file.
    const std::string_view directory =
        clippedRange(file, file.starts_with("ttcf") ? bigEndianAt(file, 12, 4) : 0);
    // The directory has its count of tables at byte 4, and records of 16 bytes from byte 12 on:
    // the third record starts at 44.
    for (size_t table = 0; table < bigEndianAt(directory, 4, 2); ++table) {
        const std::string_view record = clippedRange(directory, 12 + 16 * table, 16);
        // Stops at the end of the bytes, however many tables the count promises.
        if (record.size() < 16) break;
        // Offsets of tables count from the start of the file, even in a collection, so the range
        // is taken from the file and not from the directory.
        if (String(record.substr(0, 4)).lower() == "name")
            return clippedRange(file, bigEndianAt(record, 8, 4));
    }
    return std::nullopt;
}

String decodeFontName(unsigned platform, std::string_view bytes) {
    constexpr unsigned macRoman = 10000;
    unsigned codePage = platform == TT_PLATFORM_MACINTOSH ? macRoman : quor::codepage::ansi;
    // Names for these two platforms are stored in UTF-16 with the high byte first. Macintosh names
    // are read as Mac Roman, and all others in the ANSI code page.
    if (platform == TT_PLATFORM_APPLE_UNICODE || platform == TT_PLATFORM_MICROSOFT)
        codePage = quor::codepage::utf16BigEndian;
    const std::wstring text = quor::decodeCodePage(codePage, bytes);
    // Cuts the name at its first null character. Without one, find returns npos and the whole text
    // is kept.
    return text.substr(0, text.find(L'\0'));
}

std::vector<String> installedNamesOf(const quor::FreeTypeFace& face) {
    std::vector<String> names;
    for (FT_UInt index = 0; index < FT_Get_Sfnt_Name_Count(face.get()); ++index) {
        FT_SfntName name;
        if (FT_Get_Sfnt_Name(face.get(), index, &name) != 0) continue;
        // A font may have a family name for each of several languages. All those for the Microsoft
        // platform are kept, so the list may hold duplicates.
        if (name.name_id != TT_NAME_ID_FONT_FAMILY || name.platform_id != TT_PLATFORM_MICROSOFT) continue;
        names.push_back(
            decodeFontName(name.platform_id, {reinterpret_cast<char*>(name.string), name.string_len}));
    }
    return names;
}

FontFaceInfo describeFace(const quor::FreeTypeFace& face, uint16_t index, uint16_t instance) {
    // FreeType returns null for a missing name, from which a std::string must not be made.
    const auto text = [](const char* name) { return name ? name : ""; };
    return {index,
            instance,
            static_cast<uint16_t>(face->style_flags),
            text(FT_Get_Postscript_Name(face.get())),
            text(face->family_name),
            text(face->style_name),
            installedNamesOf(face)};
}

// The word must be in lower case. It may be part of a longer word: "SemiBold" counts as bold, and
// "Bold Italic" as both bold and italic.
bool subfamilyHas(const FontNames& names, std::wstring_view word) {
    return names.subfamily.lower().view().find(word) != std::wstring_view::npos;
}

} // namespace

bool FontNames::isBold() const {
    return subfamilyHas(*this, L"bold");
}

bool FontNames::isItalic() const {
    return subfamilyHas(*this, L"italic");
}

bool FontNames::isRegular() const {
    return subfamilyHas(*this, L"regular") || subfamilyHas(*this, L"normal") ||
           subfamilyHas(*this, L"standard");
}

FontFile::FontFile(std::string bytes) : file(std::make_shared<const std::string>(std::move(bytes))) {}

std::optional<FontFile> FontFile::open(const String& path) {
    if (!quor::isRegularFile(path)) return std::nullopt;
    try {
        std::string bytes = quor::readFileBytes(path);
        return bytes.empty() ? std::nullopt : std::optional(FontFile(std::move(bytes)));
    } catch (const std::runtime_error&) {
        return std::nullopt;
    }
}

bool FontFile::hasFontExtension(const String& path) {
    return quor::hasExtension(path, "ttf") || quor::hasExtension(path, "otf");
}

std::string FontFile::digest() const {
    return quor::toHex(quor::Sha1::of(*file));
}

std::optional<FontNames> FontFile::names() const {
    const std::optional<std::string_view> table = findNameTable(*file);
    if (!table) return std::nullopt;
    // The offset at byte 4 counts from the start of the table of names, and the offsets in its
    // records count from there on.
    const std::string_view texts = clippedRange(*table, bigEndianAt(*table, 4, 2));
    FontNames names;
    std::bitset<std::size(namesById)> found;
    // Ends early once each member of FontNames has its text.
    for (size_t index = 0; index < bigEndianAt(*table, 2, 2) && !found.all(); ++index) {
        const std::string_view record = clippedRange(*table, 6 + 12 * index, 12);
        if (record.size() < 12) break;
        const uint32_t id = bigEndianAt(record, 6, 2);
        // The first record with a number wins, whatever its platform or language. Numbers past the
        // end of namesById are skipped, which also keeps the index into it valid.
        if (id >= found.size() || found[id]) continue;
        found[id] = true;
        const std::string_view text =
            clippedRange(texts, bigEndianAt(record, 10, 2), bigEndianAt(record, 8, 2));
        names.*namesById[id] = decodeFontName(bigEndianAt(record, 0, 2), text);
    }
    return names;
}

std::vector<FontFaceInfo> FontFile::faces() const {
    std::vector<FontFaceInfo> faces;
    // Face 0 is opened just for the count. The limit makes it fit the 16 bits of a face index.
    const auto count = uint16_t(std::min<FT_Long>(quor::FreeTypeFace(file, 0)->num_faces, UINT16_MAX));
    for (uint16_t index = 0; index < count; ++index) {
        const quor::FreeTypeFace face(file, index);
        faces.push_back(describeFace(face, index, 0));
        // FreeType keeps the number of named instances in bits 16 to 30 of the style flags:
        // 0x30001 means italic with 3 instances.
        const auto instances = uint16_t(face->style_flags >> 16 & 0x7FFF);
        // Instances count from 1, as 0 is the face itself. Instance 2 of face 1 is opened with the
        // index 0x20001.
        for (uint16_t instance = 1; instance <= instances; ++instance)
            faces.push_back(describeFace({file, uint32_t(instance) << 16 | index}, index, instance));
    }
    return faces;
}
