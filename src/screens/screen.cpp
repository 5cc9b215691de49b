/*
 * Keeps the ScreenPage objects in step with the page items of a setup, and creates and renumbers
 * pages. The store leads: an edit changes items within one undo step, and `followStore` then
 * derives `pages` and `ids` from them. Changes from elsewhere only set `isStale`, and the end of
 * the update picks them up. Edits also call `followStore` before their checks, so that they don't
 * judge by an outdated list. Listeners are told once the lists are complete.
 */
#include "screens/screen.h"

#include <algorithm>
#include <set>
#include <unordered_map>

#include "framework/base/exception.h"
#include "framework/base/log.h"
#include "framework/base/translate.h"
#include "gauges/gauge_model.h"
#include "gauges/page_scaling.h"
#include "graphics/fonts/font_holders.h"
#include "screens/screen_graphics.h"
#include "screens/screen_page.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/page_references.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"
#include "setup/predefined/default_screens.h"
#include "setup/predefined/predefined_channel_builder.h"

using quor::translate;

// The Screen must be attached before the last step runs, as that step looks it up as a part of the
// setup.
void plugInScreens() {
    addSetupStep(SetupStage::ScreenGraphics, [](Setup& setup) {
        const Velmora5::ItemHandle root = setup.getSession().root();
        dropSizesOfOtherDisplays(Velmora5::getItemAt(root, findInfoItemTid(root), 0));
    });
    addSetupStep(SetupStage::ScreenGraphics,
                 [](Setup& setup) { setup.attach(std::make_shared<ScreenGraphics>(setup)); });
    addSetupStep(SetupStage::ScreenModel,
                 [](Setup& setup) { setup.attach(std::make_shared<Screen>(setup)); });
    addSetupStep(SetupStage::Screens, [](Setup& setup) { setup.part<Screen>().reloadPages(); });
}

// Only registers the listeners. The pages are loaded later, by `reloadPages`.
Screen::Screen(Setup& setup) : setup(setup), items(setup.getInfoItem()->getGroup(TID_SCREEN_PAGES)) {
    items->addListener(this);
    // `Screen` has to be notified before its pages, as it destroys the pages of removed items.
    setup.addUpdateListener(this);
    pageChanged.connect(this, [this](uint16_t id) {
        if (id == PAGE_FONTS) reloadVectorTexts();
    });
}

// The group and the setup would otherwise go on notifying a destroyed object.
Screen::~Screen() {
    items->removeListener(this);
    setup.removeUpdateListener(this);
}

// The pointer is good only until the page leaves the list, so don't keep it across an edit.
ScreenPage* Screen::page(uint16_t id) const {
    const auto found = pages.find(id);
    return found == pages.end() ? nullptr : found->second.get();
}

// A number without a page counts as special too, so callers that need a movable page can rely on
// this one test.
bool Screen::isSpecialPageId(uint16_t id) const {
    return !page(id) || page(id)->isSpecialPage();
}

// A missing number reads as 0 and so fails the range check, which accepts 1 to 16382 inclusive.
bool Screen::isValidPageItem(const SetupItem& item) {
    constexpr uint16_t lastNumber = 16382;
    const auto id = item.getValueOr<uint16_t>(VID_IDNUM, 0);
    return id >= 1 && id <= lastNumber;
}

// ---- Following the setup

void Screen::reloadPages() {
    const auto all = items->items();
    for (size_t index = 0; index < all.size(); ++index) {
        if (!all[index]->hasValue(VID_IDNUM))
            quor::logging::Log::writeError(
                quor::String("Screen at index %0 does not have a VID_IDNUM").arg(index));
    }
    // With no known pages, `followStore` makes every page object anew, and an item without a
    // number gets none.
    pages.clear();
    followStore();
}

void Screen::onNodeEvent(const SetupNodeEvent& event) {
    if (event.getTid() != TID_SCREEN_PAGES) return;
    const GaugeUpdateScope update(setup); // so that `onEndUpdate` is called
    isStale = true;
}

void Screen::onEndUpdate(bool) {
    // During an insertion the flag stays set, so the end of a later update catches up.
    if (isStale && !setup.isInserting()) followStore();
}

// Matches items with existing pages by the item's address, not by number, so a renumbered page
// keeps its object.
Screen::Pages Screen::pagesOfStore() {
    constexpr uint16_t noNumber = 0xFFFF;
    std::unordered_map<const SetupItem*, std::shared_ptr<ScreenPage>> known;
    for (const auto& [id, each] : pages) known[each->item().get()] = each;

    // Of items with the same number, the last one counts.
    std::map<uint16_t, quor::RCPtr<SetupItem>> numbered;
    // An item that has lost its number keeps the one its page had, unless another item claims that
    // number.
    for (const auto& item : items->items()) {
        const auto id = item->getValueOr<uint16_t>(VID_IDNUM, noNumber);
        if (id != noNumber)
            numbered[id] = item;
        else if (known.contains(item.get()))
            numbered.emplace(known[item.get()]->number(), item);
    }

    Pages found;
    for (const auto& [id, item] : numbered) {
        const auto& old = known[item.get()];
        found[id] = old ? old : std::make_shared<ScreenPage>(*this, id, item);
    }
    return found;
}

void Screen::followStore() {
    // Cleared first, because the end of the update scope below can call `onEndUpdate`, which would
    // otherwise start over.
    isStale = false;
    std::set<uint16_t> changedIds;
    {
        const GaugeUpdateScope update(setup); // holds signals back until the list is complete
        Pages former = pagesOfStore();
        // Compares numbers and page objects only. A change inside a page isn't noticed here.
        if (former == pages) return;
        pages.swap(former);
        // After the swap, `former` holds the old list. If page 4 becomes 6, this loop reports 4,
        // which has lost its page, and the next one reports 6, which is new.
        for (const auto& [id, each] : former)
            if (each.get() != page(id)) changedIds.insert(id);
        ids.clear();
        for (const auto& [id, each] : pages) {
            if (!former.contains(id)) changedIds.insert(id);
            if (id != PAGE_ALL_SCREENS && id != PAGE_FONTS) ids.push_back(id);
        }
        // Iterates over a copy, which stays valid even if `setNumber` leads to a change of
        // `pages`.
        for (const auto& [id, each] : Pages(pages)) each->setNumber(id);
    }
    pageListChanged.emit();
    // A reported number may have no page any more, so handlers must expect null from `page`.
    for (const uint16_t id : changedIds) pageChanged.emit(id);
}

// Reloads the gauges that have at least one font holder with VID_ANTI_ALIASED_FONT set. It runs
// when the font page has changed.
void Screen::reloadVectorTexts() {
    const auto isConcerned = [](const SetupItemAdaptor& holder) {
        return holder.getBool(VID_ANTI_ALIASED_FONT, false);
    };
    const GaugeUpdateScope update(setup);
    for (const auto& [id, each] : Pages(pages))
        for (const auto& gauge : each->gaugeModel().allGauges())
            if (std::ranges::any_of(fontHoldersOfGauge(gauge->item().get()), isConcerned))
                gauge->reloadFromItem();
}

// ---- Edits

ScreenPage& Screen::createPage(uint16_t id) {
    followStore();
    if (page(id))
        throw quor::InternalException(quor::String("Screen::createPage(%0): screen already exists").arg(id));
    runAsStep(setup, translate("Create Screen %0").arg(id), [&] {
        const PredefinedChannelBuilder builder(setup.getInfoItem().get(), setup.getDisplayType());
        // A setup that was opened from the New dialog gets a bare screen, others the full default
        // one.
        const bool isBare = setup.getOpenMode() == Setup::OpenMode::NewFromDialog;
        if (isBare)
            createBareScreen(builder, id);
        else
            createScreen(builder, id);
    });
    // The step has only built the item. This call makes the page object for it, and the check
    // below catches an item that wasn't built.
    followStore();
    if (!page(id)) throw quor::InternalException("Screen::createPage: Could not build screen item.");
    return *page(id);
}

void Screen::movePage(uint16_t from, uint16_t to) {
    // Returns before the checks, so this case leaves no undo step.
    if (from == to) return;
    followStore();
    if (!page(from))
        throw quor::InternalException(translate("Move Page: from page %0 does not exist").arg(from));
    if (!page(to)) throw quor::InternalException(translate("Move Page: to page %0 does not exist").arg(to));
    if (isSpecialPageId(from) || isSpecialPageId(to))
        throw quor::InternalException(translate("Move Page: Cannot move screen type."));

    // Numbers without a page take part as places, and special pages are left out. With pages 2, 3
    // and 5, moving 2 to 5 turns 3 into 2, 5 into 4 and 2 into 5. The unused 4 is mapped to 3, but
    // `renumber` skips it.
    std::vector<uint16_t> numbers;
    for (uint16_t id = std::min(from, to); id <= std::max(from, to); ++id)
        if (!page(id) || !page(id)->isSpecialPage()) numbers.push_back(id);
    renumber(renumberForMove(numbers, from, to), translate("Move screen page %0 to %1").arg(from).arg(to));
}

// Unlike `movePage`, this deals out only numbers in use. With pages 2, 3 and 5, moving 5 in front
// of 2 gives 5 the number 2, 2 the number 3 and 3 the number 5, and returns {2}. Moved numbers
// that are special or have no page are ignored.
std::vector<uint16_t> Screen::movePages(uint16_t target, std::span<const uint16_t> moved) {
    followStore();
    std::vector<uint16_t> numbers = ids;
    std::erase_if(numbers, [this](uint16_t id) { return isSpecialPageId(id); });
    const PageRenumbering renumbering = renumberForInsertion(numbers, target, moved);
    std::vector<uint16_t> newIds;
    for (const auto& [before, after] : renumbering)
        if (std::ranges::count(moved, before) > 0) newIds.push_back(after);
    renumber(renumbering, translate("Move screen pages"));
    return newIds;
}

void Screen::renumber(const PageRenumbering& renumbering, const quor::String& stepName) {
    runAsStep(setup, stepName, [&] {
        // Pages are looked up by their old numbers, so `pages` must not be rebuilt before this
        // loop ends. `followStore` therefore comes after the step.
        for (const auto& [before, after] : renumbering) {
            if (!page(before)) continue;
            const quor::RCPtr<SetupItem>& item = page(before)->item();
            // The text is relabelled while the item still has its old number.
            if (page(before)->isDefaultPage()) relabelDefaultPage(item.get(), after);
            item->changeValueT<uint16_t>(VID_IDNUM, after);
        }
        // Belongs to the same step, so that one undo takes it back together with the new numbers.
        followPages(setup, renumbering);
    });
    followStore();
}
