/*
 * Turns a gauge font into a FaceSelection, and that into metrics which share one engine. Embedded
 * fonts take their bytes from the setup, while the others are looked up among the installed fonts.
 * getMetrics caches its results by font and checks on each call whether they still hold;
 * getBitmapMetrics makes new metrics for each call with an embedded font. The lists of special
 * faces are read once, on construction, so later changes to their files have no effect on an
 * existing manager.
 */
#include "graphics/fonts/font_manager.h"

#include <wx/fileconf.h>
#include <wx/log.h>
#include <wx/mstream.h>

#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "platform/installed_fonts.h"
#include "setup/model/setup.h"

using quor::ProgramFolder;
using quor::String;

namespace {

/// Calls `read` with the path of a file that lists faces. Ignores a file that is missing or can't be read.
template <class Read>
void readFaceList(ProgramFolder folder, const char* name, Read read) {
    // Finding the folder may fail as well, so it is inside the block. Faces that were added before
    // a failure stay in the set.
    try {
        const String path = quor::appendPath(quor::getAppDataFolder(folder, false), name);
        if (quor::isRegularFile(path)) read(path);
    } catch (const std::runtime_error&) {
    }
}

std::set<String> readClearTypeFaces() {
    std::set<String> faces = {"Brisel"};
    // The faces of both files are added up: the user's file can't remove a face of the shared one.
    for (const ProgramFolder folder : {ProgramFolder::SharedData, ProgramFolder::UserData}) {
        readFaceList(folder, "cleartype.ini", [&](const String& path) {
            const std::string bytes = quor::readFileBytes(path);
            wxMemoryInputStream stream(bytes.data(), bytes.size());
            const wxLogNull withoutComplaints;
            const wxFileConfig file(stream);
            // Only the names of the sections count as faces; their entries are not read.
            wxString section;
            long place = 0;
            for (bool found = file.GetFirstGroup(section, place); found;
                 found = file.GetNextGroup(section, place))
                faces.insert(section);
        });
    }
    return faces;
}

std::set<String> readFacesWithoutLegacyMapping() {
    std::set<String> faces = {"MARNET Next UI", "MARNET Next UI Medium"};
    readFaceList(ProgramFolder::SharedData, "logfontbypass.txt", [&](const String& path) {
        for (const String& line : quor::readLinesUtf8(path)) faces.insert(line);
    });
    return faces;
}

} // namespace

FontManager::FontManager(const ISetupResourceAccess* setup, Mode mode)
    : setup(setup),
      mode(mode),
      clearTypeFaces(readClearTypeFaces()),
      facesWithoutLegacyMapping(readFacesWithoutLegacyMapping()) {}

FontManager& FontManager::of(Setup& setup) {
    // The first call for a setup creates its manager, and later calls find that one.
    const std::shared_ptr<FontManager> known = setup.findPart<FontManager>();
    return known ? *known : setup.attach(std::make_shared<FontManager>(&setup));
}

std::shared_ptr<FontMetrics> FontManager::getMetrics(const GaugeFont& font) {
    const std::span<const char> file = embeddedFontData(font);
    // This adds an empty entry for a new font. If making the metrics throws, the entry keeps its
    // old state, and the next call tries again.
    Entry& entry = cache[font];
    const unsigned fontUpdate = platform::fontUpdateCount();
    // The metrics are made again if the file's address in the setup or the count of font updates
    // has changed. Callers that still hold the old metrics keep them alive.
    if (!entry.metrics || entry.source != file.data() || entry.fontUpdate != fontUpdate) {
        // An embedded font without a file gets an empty selection here, and no installed face in
        // its place.
        const FaceSelection face = font.embedded ? embeddedFace(font, file) : installedFace(font);
        entry = {std::make_shared<FontMetrics>(font, engine, face), file.data(), fontUpdate};
    }
    return entry.metrics;
}

std::shared_ptr<FontMetrics> FontManager::getBitmapMetrics(const GaugeFont& font) {
    // installedFace already chooses the bitmap rendering, so the cached metrics will do.
    if (!font.embedded) return getMetrics(font);
    const std::span<const char> file = embeddedFontData(font);
    // Unlike getMetrics, this falls back to an installed face if the embedded file is missing.
    FaceSelection face = file.empty() ? installedFace(font) : embeddedFace(font, file);
    // embeddedFace doesn't set the rendering, so it has to be set after the selection is made.
    face.rendering = bitmapRendering(font);
    return std::make_shared<FontMetrics>(font, engine, face);
}

std::span<const char> FontManager::embeddedFontData(const GaugeFont& font) const {
    if (!setup || !font.embedded || !font.isValid()) return {};
    return setup->getFontFace(font.name, font.refIndex).file;
}

FaceSelection FontManager::embeddedFace(const GaugeFont& font, std::span<const char> file) {
    if (file.empty()) return {};
    // The engine gets a copy, as the setup's bytes are freed when the font is erased. The copy's name has a
    // hash, as another file may be embedded under the same name later.
    const std::string_view bytes(file.data(), file.size());
    const std::string name = font.name.toUtf8() + '#' + std::to_string(std::hash<std::string_view>()(bytes));
    // The same bytes under the same name lead to the same face, so they are copied into the engine
    // only once.
    const std::optional<int> known = engine->findFace(name);
    return {known ? *known : engine->addFace(name, std::make_shared<const std::string>(bytes)),
            font.faceIndex, font.size};
}

FaceSelection FontManager::installedFace(const GaugeFont& font) {
    constexpr int normal = 400, heavy = 600, bold = 700;
    if (!font.isValid()) return {};
    const String& family = font.shownName();
    const bool isBold = font.has(GaugeFont::Bold);
    const bool isItalic = font.has(GaugeFont::Italic);
    const auto found = platform::findSimilarFont(family.toUtf8(), isBold ? bold : normal, isItalic);
    if (!found) return {};
    // The file is -1 if the engine can't add the face. Styles that the found face lacks are
    // imitated: a bold font is thickened if the best match has a weight of 400, but not from 600
    // on. Likewise, an italic font is slanted only if the match isn't.
    return {.file = engine->addInstalledFace(found->path).value_or(-1),
            .faceIndex = found->face,
            .height = font.size,
            .isCellHeight =
                !font.embedded && font.useLegacyFontMapping && !facesWithoutLegacyMapping.contains(family),
            .rendering = bitmapRendering(font),
            .isThickened = isBold && found->weight < heavy,
            .isSlanted = isItalic && !found->isSlanted};
}

GlyphRendering FontManager::bitmapRendering(const GaugeFont& font) const {
    // Device mode asks for the display's look for each font, Screen mode only for fonts with
    // useClearType. Faces in clearTypeFaces stay grey in both modes.
    const bool isAsOnDisplay = mode == Mode::Device || font.useClearType;
    return isAsOnDisplay && !isClearTypeFont(font.name) ? GlyphRendering::Monochrome : GlyphRendering::Grey;
}
