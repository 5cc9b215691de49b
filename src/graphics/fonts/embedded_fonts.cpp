/*
 * Stores font files in a setup, completes and registers those of a loaded setup, and finds, copies
 * or erases them for their users. A file is recognised by the digest of its bytes, while gauges
 * refer to it by its VID_FONT name, so embedding checks the digest first and then settles on a
 * name. Loading and embedding share `appendFontFaces`, which writes the entries by which bitmap
 * fonts can later stand in for vector fonts. The functions that embed read and check the file
 * before they open an undo scope.
 */
#include "graphics/fonts/embedded_fonts.h"

#include <set>

#include <wx/tokenzr.h>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "graphics/fonts/font_file.h"
#include "graphics/fonts/gauge_font.h"
#include "graphics/fonts/private_fonts.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"

using quor::String;
using quor::translate;

namespace {

/// The name and style by which a bitmap font finds its face.
struct InstalledFace {
    String name;
    // Bits of GaugeFont. It stays 0 if the name already includes the style.
    uint32_t style = 0;
};

String displayNameOf(const FontFaceInfo& face) {
    return String("%0 %1").arg(String(face.familyName)).arg(String(face.styleName));
}

// Splits a face into a name and style bits. If the file lists "Arial Bold" as a name, that is used
// whole with style 0. Otherwise "Bold" and "Italic" become bits and the other words join the
// family: "Arial" with "Narrow Bold" gives "Arial Narrow" and the bold bit.
InstalledFace installedFaceOf(const FontFaceInfo& face, const std::set<String>& installedNames) {
    if (installedNames.contains(displayNameOf(face))) return {displayNameOf(face)};
    InstalledFace installed{face.familyName};
    for (const String word : wxStringTokenize(String(face.styleName), L" ")) {
        if (word == "Bold")
            installed.style |= GaugeFont::Bold;
        else if (word == "Italic")
            installed.style |= GaugeFont::Italic;
        else
            installed.name += " " + word;
    }
    // The joined name counts only if the file lists it. A style such as "Regular" would otherwise
    // give a name like "Arial Regular" that no font is installed by.
    if (!installedNames.contains(installed.name)) installed.name = face.familyName;
    return installed;
}

void appendFontFaces(SetupItemAdaptor font, const std::vector<FontFaceInfo>& faces) {
    // The names of all faces are gathered before the first entry is written, since a face's name
    // may be listed by another face of the file.
    std::set<String> installedNames;
    for (const FontFaceInfo& face : faces)
        installedNames.insert(face.installedNames.begin(), face.installedNames.end());
    std::set<String> listed;
    for (const FontFaceInfo& face : faces) {
        // Of several faces with the same family and style, only the first gets an entry.
        if (!listed.insert(displayNameOf(face)).second) continue;
        const InstalledFace installed = installedFaceOf(face, installedNames);
        SetupItemAdaptor item = font.appendItem(TID_GROUP);
        item.setString(VID_NAME, displayNameOf(face));
        item.setString(VID_FONT_FAMILY, face.familyName);
        item.setString(VID_FONT_STYLE_NAME, face.styleName);
        item.insertValueT<uint16_t>(VID_FONT_FACE_INDEX, face.faceIndex);
        item.insertValueT<uint16_t>(VID_FONT_VARIATION_INDEX, face.namedInstance);
        item.insertValueT<uint32_t>(VID_FONT_FREETYPE_FACE_INDEX, face.freeTypeIndex());
        item.insertValueT<uint32_t>(VID_FONT_STYLE, installed.style);
        item.setString(VID_FONT_WINDOWS_NAME, installed.name);
    }
}

String fontFileComment(const FontFile& file) {
    const std::optional<FontNames> names = file.names();
    if (!names) return {};
    return translate("Font: %0\nCopyright: %4\nTrademark: %5\n")
        .arg(names->uniqueIdentifier)
        .arg(names->copyright)
        .arg(names->trademark);
}

std::set<String> vectorFontsOf(const std::vector<SetupItemAdaptor>& holders) {
    std::set<String> names;
    for (const SetupItemAdaptor& holder : holders)
        if (holder.getBool(VID_ANTI_ALIASED_FONT, false)) names.insert(holder.getString(VID_FONT));
    // A holder can be marked for vector fonts and yet name none. `missingFontsOf` would report the
    // empty name as a missing font.
    names.erase(String());
    return names;
}

SetupItemAdaptor getFontPage(const Setup& setup) {
    return getPageItem(setup, PAGE_FONTS).get();
}

SetupItemAdaptor getOrCreateFontPage(Setup& setup) {
    // The page is made only on demand, so a setup without embedded fonts needn't have one.
    if (const SetupItemAdaptor page = getFontPage(setup)) return page;
    SetupItemAdaptor page = setup.getInfoItem()->appendItem(TID_SCREEN_PAGES).get();
    page.insertValueT<uint16_t>(VID_IDNUM, PAGE_FONTS);
    return page;
}

/// Adds the digest and the faces that an embedded font lacks. Returns true if any were added.
bool completeFontItem(SetupItemAdaptor item, const FontFile& file, SetupUndoScope& scope) {
    // Both gaps are found before anything is written, so that a complete item leaves the setup as
    // it is.
    const bool lacksDigest = item.getUtf8String(VID_FONT_HASH).empty();
    std::vector<FontFaceInfo> missingFaces;
    try {
        if (item.itemCount(TID_GROUP) == 0) missingFaces = file.faces();
    } catch (const quor::Exception&) {
        // The reason is in the log. The setup opens without this font.
    }
    if (!lacksDigest && missingFaces.empty()) return false;
    // The scope is dormant until here. It has to be woken before the first write.
    scope.amend();
    if (lacksDigest) item.setUtf8(VID_FONT_HASH, file.digest());
    appendFontFaces(item, missingFaces);
    return true;
}

void loadEmbeddedFonts(Setup& setup) {
    SetupUndoScope scope(setup, SetupUndoScope::Mode::Dormant);
    for (const SetupItemAdaptor& item : embeddedFontItems(setup)) {
        const Velmora5::StoredBytes bytes = item.getBytes(VID_DATA);
        // An item without data has nothing to register or complete.
        if (bytes.empty()) continue;
        // The file gets its own copy of the bytes, as the item they come from may be changed next.
        const FontFile file(std::string(bytes.data(), bytes.size()));
        if (completeFontItem(item, file, scope)) setup.reportAutomaticFix();
        // Runs even if the faces couldn't be read, as `completeFontItem` catches that exception.
        registerFontMemory(file);
    }
}

} // namespace

void plugInFonts() {
    addSetupStep(SetupStage::Fonts, loadEmbeddedFonts);
}

// The items are collected in a vector, so callers can append to or remove from the page while they
// loop over the result.
std::vector<SetupItemAdaptor> embeddedFontItems(const Setup& setup) {
    std::vector<SetupItemAdaptor> fonts;
    for (const SetupItemAdaptor font : getFontPage(setup).childRange(TID_GAUGE)) fonts.push_back(font);
    return fonts;
}

std::vector<SetupItemAdaptor> embeddedFontsOf(const Setup& setup,
                                              const std::vector<SetupItemAdaptor>& holders) {
    const std::set<String> names = vectorFontsOf(holders);
    std::vector<SetupItemAdaptor> fonts = embeddedFontItems(setup);
    std::erase_if(fonts,
                  [&](const SetupItemAdaptor& font) { return !names.contains(font.getString(VID_FONT)); });
    return fonts;
}

std::set<String> missingFontsOf(const Setup& setup, const std::vector<SetupItemAdaptor>& holders) {
    std::set<String> names = vectorFontsOf(holders);
    if (names.empty()) return names;
    for (const SetupItemAdaptor& font : embeddedFontItems(setup)) names.erase(font.getString(VID_FONT));
    return names;
}

SetupItemAdaptor embedFont(Setup& setup, const String& path) {
    const std::optional<FontFile> file = FontFile::open(path);
    if (!file) throw quor::Exception(translate("Could not load font file %0").arg(path));
    // Passes on the bare file name, from which the font's name is made; the folder isn't stored.
    return embedFontBytes(setup, *file->bytes(), quor::fileName(path));
}

SetupItemAdaptor embedFontBytes(Setup& setup, std::string bytes, const String& fileName) {
    constexpr size_t identifierLength = 6;
    const FontFile file(std::move(bytes));
    const std::string digest = file.digest();
    // The same bytes under another file name count as the same font, and the known item keeps its
    // name.
    for (const SetupItemAdaptor& known : embeddedFontItems(setup))
        if (known.getUtf8String(VID_FONT_HASH) == digest) return known;
    // Throws for bytes that are no font, while the setup is still unchanged.
    const std::vector<FontFaceInfo> faces = file.faces();
    // Part of the digest keeps different files of the same name apart: "Arial.ttf" with a digest
    // that starts with "3fa9c1" becomes "Arial-3fa9c1".
    const String name = quor::fileStemAll(fileName) + "-" + String(digest.substr(0, identifierLength));
    registerFontMemory(file);

    const SetupUndoScope scope(setup, translate("Embed Font \"%0\"").arg(name));
    SetupItemAdaptor item = getOrCreateFontPage(setup).appendItem(TID_GAUGE);
    item.insertValueT<uint16_t>(VID_GAUGE, GAUGE_HIDDEN);
    item.setString(VID_FONT, name);
    item.insertData(*file.bytes());
    item.setUtf8(VID_FONT_HASH, digest);
    item.setString(VID_FILE_NAME, fileName);
    item.setString(VID_COMMENT, fontFileComment(file));
    appendFontFaces(item, faces);
    return item;
}

SetupItemAdaptor embedCopyOf(Setup& setup, const SetupItemAdaptor& font) {
    const Velmora5::StoredBytes bytes = font.getBytes(VID_DATA);
    const FontFile file(std::string(bytes.data(), bytes.size()));
    // Calculated from the data, because the source item may lack a stored digest.
    const std::string digest = file.digest();
    std::set<String> names;
    for (const SetupItemAdaptor& known : embeddedFontItems(setup)) {
        if (known.getUtf8String(VID_FONT_HASH) == digest) return known;
        names.insert(known.getString(VID_FONT));
    }
    const String wanted = font.getString(VID_FONT);
    String name = wanted;
    // Gauges find a font by name, so two files mustn't share one. If "Arial-3fa9c1" is taken by
    // other bytes, the copy becomes "Arial-3fa9c1-2", then "-3" and so on.
    for (int number = 2; names.contains(name); ++number) name = wanted + "-" + quor::formatInteger(number);
    registerFontMemory(file);

    const SetupUndoScope scope(setup, translate("Embed Font \"%0\"").arg(name));
    // Makes sure that the page exists, since the next line appends to it without a check.
    getOrCreateFontPage(setup);
    const quor::RCPtr<SetupItem> copy = getPageItem(setup, PAGE_FONTS)->appendCopyOf(font);
    // The copy brings along the source's name and perhaps no digest, so both are written again.
    copy->changeString(VID_FONT, name);
    copy->setUtf8(VID_FONT_HASH, digest);
    return copy.get();
}

void eraseFont(Setup& setup, const String& name) {
    for (SetupItemAdaptor& font : embeddedFontItems(setup)) {
        if (font.getString(VID_FONT) != name) continue;
        // Opened only after a match, so an unknown name leaves no undo step.
        const SetupUndoScope scope(setup, translate("Erase Font \"%0\"").arg(name));
        font.remove();
        return;
    }
}

// Leaves items without a vector font alone. With a face, the font takes the face's Windows name
// and style, the same pair by which `EmbeddedFontFacesModel` finds the face of a bitmap font.
void replaceVectorFont(ValueInterface& item, const SetupItemAdaptor& face) {
    if (!item.getBool(VID_ANTI_ALIASED_FONT, false)) return;
    if (face) {
        GaugeFont font(item);
        font.setBitmapFace(face.getString(VID_FONT_WINDOWS_NAME));
        font.style = face.getValueOr<uint32_t>(VID_FONT_STYLE, 0);
        font.writeToItem(item);
    }
    // `writeToItem` may have removed the mark already, hence the check.
    if (item.hasValue(VID_ANTI_ALIASED_FONT)) item.deleteValue(VID_ANTI_ALIASED_FONT);
}
