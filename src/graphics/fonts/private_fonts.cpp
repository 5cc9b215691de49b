/*
 * Makes font files from the program's folders and fonts embedded in setups available to this
 * process. Each file is first registered with the platform and put into a queue, which
 * `sharePrivateFontsWithToolkit` later hands to wxWidgets. One mutex guards the queue and the
 * digests of embedded fonts; the public functions lock it, and the helpers rely on that.
 */
#include "graphics/fonts/private_fonts.h"

#include <filesystem>
#include <mutex>
#include <set>
#include <utility>
#include <vector>

#include <wx/font.h>
#include <wx/log.h>

#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "graphics/fonts/font_file.h"
#include "platform/installed_fonts.h"

using quor::ProgramFolder;
using quor::String;

namespace {

struct PrivateFonts {
    std::mutex mutex;
    std::set<std::string> digests;
    // Files that the platform has accepted, but that wxWidgets hasn't been given yet.
    std::vector<std::filesystem::path> unknownToToolkit;
};

PrivateFonts& privateFonts() {
    static PrivateFonts fonts;
    return fonts;
}

void logFailedFont(const String& path) {
    quor::logging::Log::write(quor::logging::Level::Warning, "Failed to add font resource: ", path);
}

/// Call this with `PrivateFonts::mutex` locked.
bool addPrivateFont(const String& path) {
    const bool isAdded = platform::addFontFile(quor::toSystemPath(path));
    if (isAdded)
        privateFonts().unknownToToolkit.push_back(quor::toSystemPath(path));
    else
        logFailedFont(path);
    return isAdded;
}

void addFontsOfFolder(const String& folder) {
    // With an error code, a folder that can't be opened yields no entries instead of an exception.
    std::error_code missing;
    for (const auto& entry : std::filesystem::directory_iterator(quor::toSystemPath(folder), missing)) {
        const String path = quor::fromSystemPath(entry.path());
        const bool isFont = FontFile::hasFontExtension(path) || quor::hasExtension(path, "ttc");
        if (isFont && quor::isRegularFile(path)) addPrivateFont(path);
    }
}

} // namespace

void loadPrivateFonts() {
    const String installed = quor::getCommonDataPath("Fonts", false);
    const String besideProgram = quor::appendPath(quor::applicationFolder(), "Fonts");
    const std::scoped_lock lock(privateFonts().mutex);
    addFontsOfFolder(installed);
    // Both paths can name the same folder, whose fonts would otherwise be added twice.
    if (besideProgram != installed) addFontsOfFolder(besideProgram);
}

bool registerFontMemory(const FontFile& file) {
    // Doesn't trust the digest that is stored in the setup, as it could contain any path.
    const std::string digest = file.digest();
    const std::scoped_lock lock(privateFonts().mutex);
    // False can therefore also mean that the same content was passed before, not only that it
    // failed.
    if (!privateFonts().digests.insert(digest).second) return false;
    const String folder = quor::appendPath(quor::getAppDataFolder(ProgramFolder::Cache, false), "Fonts");
    const String path = quor::appendPath(folder, digest + ".ttf");
    try {
        quor::createDirectories(folder);
        // A cached file of the right size is used again; one that was cut short, for example, is
        // written anew.
        if (quor::getFileSize(path) != file.bytes()->size()) quor::writeFileBytes(path, *file.bytes());
    } catch (const std::runtime_error&) {
        logFailedFont(path);
        return false;
    }
    return addPrivateFont(path);
}

void sharePrivateFontsWithToolkit() {
    const std::scoped_lock lock(privateFonts().mutex);
    const wxLogNull withoutMessageBoxes;
    // Emptying the queue here means that a later call handles only files added since.
    for (const std::filesystem::path& file : std::exchange(privateFonts().unknownToToolkit, {})) {
        const String path = quor::fromSystemPath(file);
        if (!wxFont::AddPrivateFont(path)) logFailedFont(path);
    }
}
