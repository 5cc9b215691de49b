/*
 * Turns the description of one file, read by workers, into library items, and supplies their
 * thumbnails. load() asks for the cached description and then for the file itself; post() drops
 * outdated answers, and installCacheData rebuilds the items if something is different. The items
 * ask findThumbnail for their pictures, which arrive in onPictureLoaded. A picture that can't be
 * loaded makes asyncReload rebuild the file's cache data.
 */
#include "screens/library/screen_library_source_file.h"

#include <wx/image.h>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "screens/library/library_page_assignment.h"
#include "screens/screen.h"
#include "setup/model/setup.h"
#include "widgets/graphics/cache_context.h"

using quor::translate;

namespace {

// The height is part of the key, as each size is kept separately: "ab12" at height 90 becomes
// "ab12:90".
std::string thumbnailKey(const std::string& imageHash, int height) {
    return imageHash + ":" + std::to_string(height);
}

class ScreenLibraryItemFile final : public ScreenLibraryItem {
  public:
    ScreenLibraryItemFile(ScreenLibrarySourceFile& source, const ScreenLibraryPageInfo& page,
                          uint64_t modified)
        : source(&source), modified(modified) {
        attributes = page;
        path = source.path();
    }

    uint64_t modifiedTime() const override { return modified; }

    quor::String toolTip() const override {
        const quor::String tags = attributes.tags.empty() ? translate("none") : attributes.tags;
        return attributes.name + "\n" + path + "\n" + translate("Tags: ") + tags + "\n" + attributes.comment;
    }

    wxBitmap getThumbnail(wxSize size) override {
        // An item can outlive its source, and has no picture then.
        if (!source || attributes.imageHash.empty()) return {};
        return source->findThumbnail(attributes.imageHash, thumbnailHeight(size, source->screenSize()));
    }

    void assignTo(ScreenPage& target) const override {
        // The file is opened only now, and may have changed since it was described, so the page
        // can be gone. `setup` has to stay alive until the assignment is done, as `page` belongs
        // to it.
        const std::shared_ptr<Setup> setup = Setup::openShared(path);
        const ScreenPage* const page = setup->part<Screen>().page(pageId());
        if (!page)
            throw quor::Exception(translate("The screen \"%0\" is no longer in\n%1").arg(name()).arg(path));
        LibraryPageAssignment(*page, target).assign();
    }

  private:
    const quor::GuardedPtr<ScreenLibrarySourceFile> source;
    const uint64_t modified;
};

} // namespace

ScreenLibrarySourceFile::ScreenLibrarySourceFile(qwx::CacheContext& cache, quor::String path)
    : ScreenLibrarySource(&cache), filePath(std::move(path)) {}

wxSize ScreenLibrarySourceFile::screenSize() const {
    return data && data->screenSize.x > 0 && data->screenSize.y > 0 ? data->screenSize : wxSize(640, 480);
}

// ---- The description

void ScreenLibrarySourceFile::load() {
    // Each load allows one more rebuild, even in the same generation.
    rebuiltGeneration.reset();
    post(&LibraryFileReader::recall, [this](const Description& recalled) {
        // If the file can't be read, the cached description is used.
        post(&LibraryFileReader::read,
             [this, recalled](const Description& sure) { installCacheData(sure ? sure : recalled); });
        if (recalled) installCacheData(recalled);
    });
}

void ScreenLibrarySourceFile::asyncReload() {
    const int generation = cacheContext()->generation();
    // Jobs of an older generation don't count, as clearing the cache has discarded them.
    if (busyGeneration == generation || rebuiltGeneration == generation) return;
    // Limits the rebuilding to once per load and generation. Otherwise, a picture that is still
    // missing afterwards would start an endless round: new items, another request, another
    // rebuild.
    rebuiltGeneration = generation;
    post(&LibraryFileReader::rebuild, [this](const Description& rebuilt) {
        if (rebuilt) installCacheData(rebuilt);
    });
}

/// Reads the file on a worker, and calls `use` unless a newer reading has begun. The worker must not own this
/// source, as the source has to be destroyed on the UI thread.
void ScreenLibrarySourceFile::post(Reading reading, std::function<void(const Description&)> use) {
    qwx::CacheContext* const context = cacheContext();
    if (!context) return;
    // If load() is called twice, the first recall has number 1 and the second number 2; the answer
    // to number 1 is then ignored.
    const auto answer = [this, number = ++newestReading, use = std::move(use)](const Description& found) {
        if (number != newestReading) return;
        // Must come before `use`, which may post the next reading and so set the value again.
        busyGeneration.reset();
        use(found);
    };
    const bool isQuick = reading == &LibraryFileReader::recall;
    quor::AsyncService& service = isQuick ? context->primaryService() : context->secondaryService();
    // The job holds its own reader instead of this source. An exception counts as an empty
    // description, so that the file doesn't stay busy after a failure.
    service.post(
        this, [reader = LibraryFileReader(*context, filePath), reading] { return (reader.*reading)(); },
        answer, [answer](const quor::Exception&) { answer(nullptr); });
    busyGeneration = context->generation();
}

void ScreenLibrarySourceFile::installCacheData(const Description& description) {
    const bool isSame = data && description ? *data == *description : data == description;
    // The same description is installed again if pictures were missing. The new items then ask for
    // them once more.
    if (isSame && missingPictures.empty()) return;
    data = description;
    missingPictures.clear();
    items.clear();
    for (size_t index = 0; data && index < data->pages.size(); ++index)
        items.push_back(std::make_shared<ScreenLibraryItemFile>(*this, data->pages[index], data->modified));
    changed.emit();
}

// ---- Pictures

wxBitmap ScreenLibrarySourceFile::findThumbnail(const std::string& imageHash, int height) {
    qwx::CacheContext* const context = cacheContext();
    if (!context) return {};
    const std::string key = thumbnailKey(imageHash, height);
    const wxBitmap known = context->memory().find(key);
    // A missing picture isn't requested again until installCacheData clears the set.
    if (known.IsOk() || missingPictures.contains(imageHash)) return known;

    // Only the first request for a key starts a job. Further ones, such as from a repainted tile,
    // move the waiting job forward.
    if (pendingThumbnails.insert(key).second) {
        context->postLoad(imageHash, key, this, [this, imageHash, height](const wxBitmap& picture) {
            onPictureLoaded(imageHash, height, picture);
        });
    } else {
        context->prioritize(key);
    }
    return {};
}

void ScreenLibrarySourceFile::onPictureLoaded(const std::string& imageHash, int height,
                                              const wxBitmap& picture) {
    const std::string key = thumbnailKey(imageHash, height);
    pendingThumbnails.erase(key);
    if (picture.IsOk()) {
        cacheContext()->memory().store(key, makeThumbnail(picture.ConvertToImage(), height));
    } else {
        // Noted by hash alone, so that other heights of the same picture don't try in vain.
        missingPictures.insert(imageHash);
        asyncReload();
    }
    // A receiver of the signal may destroy this source, so the guard is checked before each access
    // to the items. The loop goes on after a match, as several pages can share a picture.
    const quor::Guard self(this);
    for (int row = 0; self.isAlive() && row < count(); ++row)
        if (items[row]->info().imageHash == imageHash) itemChanged.emit(row);
}
