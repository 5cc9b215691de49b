/*
 * Holds the list of items that the library shows and finds rows by item or page number. The
 * searches go through the virtual `count` and `getItem`, so that they also work for sources that
 * keep their items elsewhere.
 */
#include "screens/library/screen_library_source.h"

#include "setup/tags/tag_filter_model.h"
#include "widgets/graphics/cache_context.h"

ScreenLibrarySource::ScreenLibrarySource(qwx::CacheContext* cache) : cache(cache) {}

qwx::CacheContext* ScreenLibrarySource::cacheContext() const {
    return cache.get();
}

ScreenLibraryItem::Pointer ScreenLibrarySource::getItem(int row) const {
    return row >= 0 && row < int(items.size()) ? items[row] : nullptr;
}

int ScreenLibrarySource::rowFromItem(const ScreenLibraryItem* item) const {
    for (int row = 0; row < count(); ++row)
        if (getItem(row).get() == item) return row;
    return -1;
}

int ScreenLibrarySource::rowFromPageId(uint16_t id) const {
    // Returns the first match if several files have a page with this number. `getItem` must give
    // an item for each row below `count()`, as the result isn't checked.
    for (int row = 0; row < count(); ++row)
        if (getItem(row)->pageId() == id) return row;
    return -1;
}

uint16_t ScreenLibrarySource::pageIdFromRow(int row) const {
    const ScreenLibraryItem::Pointer item = getItem(row);
    return item ? item->pageId() : 0;
}

void ScreenLibrarySource::collectTags(TagFilterModel& tags) const {
    for (int row = 0; row < count(); ++row) {
        const ScreenLibraryItem::Pointer item = getItem(row);
        // Favourites are passed along with the tags, so that the filter can count them too.
        tags.countItem(item->info().tags, item->info().isFavourite);
    }
}
