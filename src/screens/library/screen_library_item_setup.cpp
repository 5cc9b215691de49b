/*
 * Wraps a page of an open setup, and watches both page and source through guarded pointers that
 * become null when their object goes. Texts are copied by `refresh`, so they remain after that,
 * while pictures and assignment need the living page. Pictures are rendered by the source and kept
 * in its memory cache, if it has one.
 */
#include "screens/library/screen_library_item_setup.h"

#include <wx/image.h>

#include "framework/base/exception.h"
#include "framework/base/string_list.h"
#include "framework/base/uuid.h"
#include "screens/library/library_page_assignment.h"
#include "screens/library/screen_library_source_setup.h"
#include "screens/screen_page.h"
#include "setup/model/setup.h"
#include "widgets/graphics/cache_context.h"

ScreenLibraryItemSetup::ScreenLibraryItemSetup(ScreenLibrarySourceSetupBase& source, ScreenPage& page)
    : source(&source), shownPage(&page), keyPrefix(quor::Uuid::create().toStdString() + ":") {
    refresh();
}

ScreenPage* ScreenLibraryItemSetup::page() const {
    return shownPage.get();
}

void ScreenLibraryItemSetup::refresh() {
    // Keeps the last known texts and path if the page is gone.
    if (!shownPage) return;
    attributes = ScreenLibraryPageInfo::of(*shownPage);
    path = shownPage->getSetup().getFilePath();
}

quor::String ScreenLibraryItemSetup::toolTip() const {
    quor::StringList lines{attributes.name, attributes.tags, attributes.comment};
    std::erase(lines, quor::String());
    return quor::join(lines, "\n");
}

bool ScreenLibraryItemSetup::isDefaultPage() const {
    return shownPage && shownPage->isUnused();
}

bool ScreenLibraryItemSetup::isPredefinedPage() const {
    // A removed page counts as predefined, so it can't be moved.
    return !shownPage || shownPage->isSpecialPage();
}

wxBitmap ScreenLibraryItemSetup::getThumbnail(wxSize size) {
    if (!source || !shownPage) return {};
    const int height = thumbnailHeight(size, shownPage->screenSize());
    // A picture in full size is neither looked up in the cache nor stored there.
    qwx::CacheContext* const cache = size == wxSize(0, 0) ? nullptr : source->cacheContext();
    // After 7 changes, a picture of height 240 has a key that ends with "7:240". Any change of the
    // page leads to a new key, so an outdated picture is no longer found.
    const std::string key =
        keyPrefix + std::to_string(shownPage->changeCount()) + ":" + std::to_string(height);
    wxBitmap thumbnail = cache ? cache->memory().find(key) : wxBitmap();
    if (thumbnail.IsOk()) return thumbnail;

    thumbnail = makeThumbnail(source->render(*shownPage), height);
    hasDamagedPicture = !thumbnail.IsOk();
    // A failed picture isn't stored, so the next request renders it again.
    if (cache && thumbnail.IsOk()) cache->memory().store(key, thumbnail);
    return thumbnail;
}

void ScreenLibraryItemSetup::assignTo(ScreenPage& target) const {
    if (!shownPage) throw quor::ObjectExpiredException();
    LibraryPageAssignment(*shownPage, target).assign();
}
