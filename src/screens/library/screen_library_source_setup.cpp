/*
 * Lists pages of an open setup, with a derived class choosing their numbers in wantedPageIds.
 * load() gets an item for each number from itemFor, which reuses existing items, and reports a
 * change only if rows or contents differ. A change in the page list leads to load() again, while a
 * change in one page refreshes just its row in onPageChanged.
 */
#include "screens/library/screen_library_source_setup.h"

#include "screens/library/screen_library_item_all_screens.h"
#include "screens/library/screen_library_item_setup.h"
#include "screens/screen.h"
#include "screens/screen_graphics.h"
#include "screens/screen_image.h"
#include "screens/screen_page.h"
#include "setup/model/setup.h"

ScreenLibrarySourceSetupBase::ScreenLibrarySourceSetupBase(qwx::CacheContext* cache,
                                                           std::shared_ptr<Setup> openSetup)
    : ScreenLibrarySource(cache), setup(std::move(openSetup)), screen(setup->findPart<Screen>().get()) {
    // A setup without this part gives a source that stays empty.
    if (!screen) return;
    screen->pageChanged.connect(this, &ScreenLibrarySourceSetupBase::onPageChanged);
    screen->pageListChanged.connect(this, [this] { load(); });
}

ScreenLibrarySourceSetupBase::~ScreenLibrarySourceSetupBase() {
    // The setup may be destroyed with this source, and must not notify the source then.
    if (!screen) return;
    screen->pageChanged.disconnect(this);
    screen->pageListChanged.disconnect(this);
}

ScreenLibraryItem::Pointer ScreenLibrarySourceSetupBase::itemFor(uint16_t id) {
    if (id == PAGE_ALL_SCREENS) {
        // Looking at the front is enough, as number 0 comes first in both derived classes.
        const bool isListed = !items.empty() && items.front()->pageId() == PAGE_ALL_SCREENS;
        return isListed ? items.front() : std::make_shared<ScreenLibraryItemAllScreens>(setup);
    }
    ScreenPage* const page = screen->page(id);
    if (!page) return nullptr;
    for (const ScreenLibraryItem::Pointer& item : items) {
        // Compares the page objects and not the numbers, so that an item survives renumbering. The
        // cast skips the item for all screens, which has no page.
        const auto* const ofPage = dynamic_cast<const ScreenLibraryItemSetup*>(item.get());
        if (ofPage && ofPage->page() == page) return item;
    }
    return std::make_shared<ScreenLibraryItemSetup>(*this, *page);
}

void ScreenLibrarySourceSetupBase::load() {
    if (!screen) return;
    ScreenLibraryItems listed;
    for (const uint16_t id : wantedPageIds(*screen))
        if (ScreenLibraryItem::Pointer item = itemFor(id)) listed.push_back(std::move(item));

    // This finds added, removed and moved items. The loop below finds those with new contents.
    bool isChanged = listed != items;
    items = std::move(listed);
    for (const ScreenLibraryItem::Pointer& item : items) {
        const ScreenLibraryPageInfo before = item->info();
        item->refresh();
        if (item->info() != before) isChanged = true;
    }
    if (isChanged) changed.emit();
}

void ScreenLibrarySourceSetupBase::onPageChanged(uint16_t id) {
    const int row = rowFromPageId(id);
    // The changed page may not be listed, for example in a selection.
    if (row < 0) return;
    items[row]->refresh();
    itemChanged.emit(row);
}

wxImage ScreenLibrarySourceSetupBase::render(const ScreenPage& page) {
    if (!image) image = std::make_unique<ScreenImage>(setup->part<ScreenGraphics>());
    return image->renderPreview(page);
}

ScreenLibrarySourceSetup::ScreenLibrarySourceSetup(qwx::CacheContext* cache, std::shared_ptr<Setup> setup,
                                                   FirstRow firstRow)
    : ScreenLibrarySourceSetupBase(cache, std::move(setup)), firstRow(firstRow) {
    // The base constructor can't do this, as wantedPageIds is still purely virtual there.
    load();
}

std::vector<uint16_t> ScreenLibrarySourceSetup::wantedPageIds(const Screen& pages) const {
    std::vector<uint16_t> ids = pages.pageIds();
    if (firstRow == FirstRow::AllScreens) ids.insert(ids.begin(), PAGE_ALL_SCREENS);
    return ids;
}

void ScreenLibrarySourceSetupSelection::setPageIds(std::set<uint16_t> ids) {
    // The set is sorted, so pages 7, 0 and 3 are shown as 0, 3 and 7.
    chosen = std::move(ids);
    load();
}
