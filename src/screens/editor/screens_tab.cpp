/*
 * Turns drops and commands on the tiles into changes to the setup's pages. The handlers look up
 * the selected pages anew by their ids, so no page pointer is kept between two calls. Clearing and
 * enabling treat the whole selection as one step, while moving, duplicating, importing and
 * exporting take the first selected page. Updates of the setup only set a flag, and the library is
 * reloaded when the tab is next idle and visible.
 */
#include "screens/editor/screens_tab.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "screens/library/screen_commands.h"
#include "screens/library/screen_library_panel.h"
#include "screens/library/screen_library_source_setup.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/panels/main_window.h"
#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;

namespace {

/// Returns a page's name for undo steps, whose names already contain the word "Screen".
String nameInStep(const ScreenPage& page) {
    return page.name().empty() ? page.idText() : page.displayName();
}

} // namespace

ScreensTab::ScreensTab(wxWindow* parent)
    : AppPanel(parent, "ScreensTab"),
      library(new ScreenLibraryPanel(
          this, ScreenLibraryPanel::Option::HideDefaultPages | ScreenLibraryPanel::Option::Reorder)) {
    SetSizer(qwx::SizerChain::vertical(0).add(library, 1, wxEXPAND).build());
    library->itemActivated.connect(this, [this](const ScreenLibraryItem::Pointer& item) {
        runGuarded(this, [&] { onActivate(item->pageId()); });
    });
    library->pagesDropped.connect(this, [this](quor::ModelDrop where, uint16_t target,
                                               const std::vector<uint16_t>& ids, bool& isTaken) {
        // The drop counts as refused unless `onDrop` gets to its end and returns true.
        isTaken = false;
        runGuarded(this, [&] { isTaken = onDrop(where, target, ids); });
    });
}

ScreensTab::~ScreensTab() {
    // The setup is shared and can outlive the tab, so it must not keep a pointer to this listener.
    if (getSetup()) getSetup()->removeUpdateListener(this);
}

void ScreensTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // Has to come before the base class takes the new setup, as `getSetup` returns the former one
    // only until then.
    if (getSetup()) getSetup()->removeUpdateListener(this);
    AppPanel::setSetup(newSetup);
    if (newSetup) newSetup->addUpdateListener(this);
    library->setSource(
        newSetup ? std::make_shared<ScreenLibrarySourceSetup>(qwx::CacheContext::current(), newSetup)
                 : nullptr);
}

void ScreensTab::SetFocus() {
    library->focusGrid();
}

// The tiles update themselves, but the list of tags and the name of the file have to be reloaded.
void ScreensTab::onEndUpdate(bool hadEvents) {
    if (!hadEvents) return;
    // Several updates before the next idle time lead to a single reload. Idle events come only
    // after other events, so one is requested here.
    isStale = true;
    wxWakeUpIdle();
}

void ScreensTab::OnInternalIdle() {
    AppPanel::OnInternalIdle();
    // While the tab is hidden, the flag stays set and the reload waits until the tab is visible.
    // The flag is cleared before the reload, so an update that arrives during it isn't lost.
    if (isStale && IsShownOnScreen()) {
        isStale = false;
        library->reload();
    }
}

// ---- The selection

Screen* ScreensTab::screen() const {
    return getSetup() ? getSetup()->findPart<Screen>().get() : nullptr;
}

bool ScreensTab::isEditable() const {
    return screen() && getSetup()->getSetupKind() != Setup::Kind::Locked;
}

// Ids without a page are left out, so the result can be shorter than the selection of the library.
// Without a setup it is empty, which is why callers that have found a page can use `getSetup()`
// without a check.
std::vector<ScreenPage*> ScreensTab::selectedPages() const {
    std::vector<ScreenPage*> pages;
    for (const uint16_t id : library->selectedPageIds())
        if (ScreenPage* const page = screen() ? screen()->page(id) : nullptr) pages.push_back(page);
    return pages;
}

ScreenPage* ScreensTab::currentPage() const {
    const std::vector<ScreenPage*> pages = selectedPages();
    return pages.empty() ? nullptr : pages.front();
}

// In a locked setup, a double click does nothing.
void ScreensTab::onActivate(uint16_t id) {
    const ScreenPage* const page = isEditable() ? screen()->page(id) : nullptr;
    if (page && MainWindow::instance()) MainWindow::instance()->showNode(page->item());
}

bool ScreensTab::onDrop(quor::ModelDrop where, uint16_t target, const std::vector<uint16_t>& ids) {
    if (!isEditable() || where == quor::ModelDrop::Into) return false;
    // Moves the pages in front of the next page that can be moved, or else to the end.
    const std::vector<uint16_t>& all = screen()->pageIds();
    // With pages 1 to 5, a drop before 2 finds 2 itself, and a drop after 2 finds 3. If 3 is a
    // special page, the drop after 2 finds 4.
    const auto next = std::ranges::find_if(all, [&](uint16_t id) {
        return (where == quor::ModelDrop::After ? id > target : id >= target) &&
               !screen()->isSpecialPageId(id);
    });
    const std::vector<uint16_t> moved = screen()->movePages(next == all.end() ? PAGE_FONTS : *next, ids);
    // Selects the ids that `movePages` returns, not those that were dropped, as moving can give
    // the pages other numbers.
    library->selectPageIds(moved);
    return !moved.empty();
}

// ---- Commands

void ScreensTab::screenClear() {
    const std::vector<ScreenPage*> pages = selectedPages();
    if (pages.empty()) return;
    const String stepName = pages.size() == 1 ? translate("Clear Screen %0").arg(nameInStep(*pages.front()))
                                              : translate("Clear Multiple Screens");
    runAsStep(*getSetup(), stepName, [&] { std::ranges::for_each(pages, &ScreenPage::clear); });
}

void ScreensTab::screenMove() {
    if (currentPage()) MoveScreen(this, *currentPage(), qwx::CacheContext::current());
}

void ScreensTab::screenDuplicate() {
    if (currentPage()) DuplicateScreen(this, *currentPage(), qwx::CacheContext::current());
}

void ScreensTab::screenImport() {
    if (currentPage()) ImportScreen(this, *currentPage(), qwx::CacheContext::current());
}

void ScreensTab::screenExport() {
    if (currentPage()) saveScreenAsPackage(this, *currentPage());
}

void ScreensTab::screenEnable() {
    const std::vector<ScreenPage*> pages = selectedPages();
    if (pages.empty()) return;
    // The first selected page decides for all of them. If it is off and the second is on, both are
    // on afterwards. The state is read before the step, because the step changes it.
    const bool enables = !pages.front()->isEnabled();
    const String ofOne =
        translate(enables ? "Enable Screen %0" : "Disable Screen %0").arg(nameInStep(*pages.front()));
    const String ofSeveral = translate(enables ? "Enable Multiple Screens" : "Disable Multiple Screens");
    runAsStep(*getSetup(), pages.size() == 1 ? ofOne : ofSeveral, [&] {
        for (ScreenPage* const page : pages)
            if (page->supportsEnable()) page->setEnabled(enables);
    });
}

bool ScreensTab::canScreenClear() {
    return currentPage();
}

bool ScreensTab::canScreenImport() {
    return hasOnePage();
}

bool ScreensTab::canScreenMove() {
    // `currentPage()` can't be null here, as `hasOnePage` has already found a page.
    return hasOnePage() && !currentPage()->isSpecialPage();
}

bool ScreensTab::canScreenEnable() {
    // The first test is needed because `all_of` is true for an empty selection.
    return currentPage() && std::ranges::all_of(selectedPages(), &ScreenPage::supportsEnable);
}

void ScreensTab::addContextMenuItems(qwx::MenuPopup& menu) {
    if (!isEditable()) return;
    menu.appendActions({{"actions/screenClear", "actions/screenMove", "actions/screenDuplicate",
                         "actions/screenImport", "actions/screenExport"}});
    qwx::Action* const action = qwx::ActionHandler::instance().findByName("actions/screenEnable");
    if (!action || !canScreenEnable()) return;

    // This entry is built by hand, as its text depends on the state and the number of the selected
    // pages. It still triggers the shared action, so it takes the same path as the command.
    const bool enables = !currentPage()->isEnabled();
    // Without this, the menu would take an ampersand in a name as the mark of a shortcut letter.
    // "Oil & Fuel" becomes "Oil && Fuel", which is shown with one ampersand.
    const String name = wxControl::EscapeMnemonics(currentPage()->displayName());
    const String ofOne = translate(enables ? "Enable %0" : "Disable %0").arg(name);
    const String ofSeveral = translate(enables ? "Enable Screens" : "Disable Screens");
    menu.append(hasOnePage() ? ofOne : ofSeveral, [action] { action->trigger(); });
}
