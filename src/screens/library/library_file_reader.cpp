/*
 * Gets the description of a file from the disk cache, or makes it by drawing the file's pages.
 * recall() compares just the modification time, whereas read() and rebuild() share describe(),
 * which hashes the file and updates the cache. A key leads to the name of a stored object, and
 * this name to an XML file, so the path and the contents of a file can share one description.
 */
#include "screens/library/library_file_reader.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "framework/base/hex.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/services/file_hash.h"
#include "framework/services/files.h"
#include "screens/screen.h"
#include "screens/screen_graphics.h"
#include "screens/screen_image.h"
#include "screens/screen_page.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "widgets/graphics/cache_context.h"

using quor::logging::Log;

LibraryFileReader::Description LibraryFileReader::recall() const {
    std::optional<ScreenLibraryCacheData> data = find(pathKey());
    // A new time gives null even if the contents are the same. read() can then still find the
    // description by its hash.
    if (!data || data->modified != quor::getFileModifiedTime(path)) return nullptr;
    data->path = path; // the stored path may be wrong, as XML can't hold every name
    return std::make_shared<ScreenLibraryCacheData>(std::move(*data));
}

LibraryFileReader::Description LibraryFileReader::read() const {
    return describe(Known::Trusted);
}

LibraryFileReader::Description LibraryFileReader::rebuild() const {
    return describe(Known::Ignored);
}

LibraryFileReader::Description LibraryFileReader::describe(Known known) const try {
    // The time is taken before the file is hashed and drawn, so that a write during this work
    // shows in the comparison before store().
    const uint64_t modified = quor::readFileModifiedTime(path);
    const std::string hash = quor::toHex(quor::FileHash::sha1(path));
    const auto findFitting = [&](const std::string& key) {
        const auto found = known == Known::Trusted ? find(key) : std::nullopt;
        return found && fits(*found, hash) ? found : std::nullopt;
    };
    const std::optional<ScreenLibraryCacheData> own = findFitting(pathKey());
    // The hash finds the description of a file that was copied or moved to another folder under
    // the same name, so its pages needn't be drawn again.
    const std::optional<ScreenLibraryCacheData> found = own ? own : findFitting(hash);

    const auto data = std::make_shared<ScreenLibraryCacheData>(found ? *found : renderPreviews());
    // A description found by its hash may have another path and time. With these values it differs
    // from `own`, or `own` is empty, so it is stored under this path too. If nothing differs,
    // nothing is written.
    data->path = path;
    data->modified = modified;
    data->hash = hash;
    // Nothing is stored if the file has been written in the meantime, as hash and pictures may not match.
    if (own != *data && modified == quor::getFileModifiedTime(path)) store(*data);
    return data;
} catch (const std::exception&) {
    // Exceptions from store() end here too, so the caller gets null even if the pages were drawn.
    Log::writeError("Screen Library: fail preview: ", path);
    return nullptr;
}

std::string LibraryFileReader::pathKey() const {
    // The key depends on the exact spelling of the path, so two spellings of the same file have
    // separate keys.
    return quor::toHex(quor::Sha1::of(path.toUtf8()));
}

// A missing file and XML that can't be loaded give the same answer, so a damaged cache entry costs
// a new drawing and isn't an error.
std::optional<ScreenLibraryCacheData> LibraryFileReader::find(const std::string& key) const try {
    const quor::String file = cache.disk().objectPath(cache.disk().getValue(key));
    if (!quor::isRegularFile(file)) return std::nullopt;
    return ScreenLibraryCacheData::load(file);
} catch (const std::exception&) {
    return std::nullopt; // a new description is made
}

// Checks the pictures as well, since they are separate objects in the cache and may be gone while
// the description is still there. A description without pages fits too.
bool LibraryFileReader::fits(const ScreenLibraryCacheData& data, const std::string& hash) const {
    const auto hasPicture = [this](const ScreenLibraryPageInfo& page) {
        return quor::isRegularFile(cache.disk().objectPath(page.imageHash));
    };
    // The file's name has to match too, as it may determine the type of display.
    return data.hash == hash && quor::fileName(data.path) == quor::fileName(path) &&
           std::ranges::all_of(data.pages, hasPicture);
}

ScreenLibraryCacheData LibraryFileReader::renderPreviews() const {
    Log::writeInfo("Screen Library: preview setup: ", path);
    const std::shared_ptr<Setup> setup = Setup::openPreview(path);
    const DisplayTypeInfo& display = setup->getDisplayType();
    ScreenLibraryCacheData data{.notes = getNotes(*setup),
                                .screenSize = {int(display.width), int(display.height)}};

    const Screen& screen = setup->part<Screen>();
    ScreenImage image(setup->part<ScreenGraphics>());
    for (const uint16_t id : screen.pageIds()) {
        wxImage picture = image.renderPreview(*screen.page(id));
        // A page that can't be drawn is left out, so the description may have fewer pages than the
        // setup.
        if (!picture.IsOk()) continue;
        if (picture.HasAlpha()) picture.ClearAlpha();
        ScreenLibraryPageInfo page = ScreenLibraryPageInfo::of(*screen.page(id));
        page.imageHash = cache.storeImage(picture);
        // Throwing here keeps a description that refers to a missing picture out of the cache.
        if (page.imageHash.empty()) throw quor::Exception("A picture can't be written to the cache");
        data.pages.push_back(std::move(page));
    }
    Log::writeInfo("Screen Library: done preview: ", path);
    return data;
}

void LibraryFileReader::store(const ScreenLibraryCacheData& data) const {
    quor::DiskCache& disk = cache.disk();
    const quor::String file = disk.newTempFile();
    data.save(file);
    // The object is stored before the two keys are set, so that neither key refers to an object
    // that isn't there yet.
    const std::string key = disk.storeFile(file);
    disk.setValue(data.hash, key);
    disk.setValue(pathKey(), key);
}
