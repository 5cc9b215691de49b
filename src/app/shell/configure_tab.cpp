/*
 * Manages the pages of the main window: decides which rows the side bar offers, makes a page when
 * it is first needed, and shows one at a time. `pages` runs parallel to the table and holds null
 * until `make` fills the entry; `current` is the index of the page shown, or empty. Clicks,
 * commands, searches and a new setup all end in `show`, which changes the container, `current` and
 * the selected row together.
 */
#include "app/shell/configure_tab.h"

#include <wx/utils.h>
#include <wx/wupdlock.h>

#include "app/shell/config_page_sidebar.h"
#include "app/shell/page_list.h"
#include "docking/docked_window_info.h"
#include "setup/model/setup.h"
#include "widgets/layout/page_container.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"
#include "widgets/windows/window_nesting.h"

namespace {

/// All pages have the same minimum size, so that a change of page doesn't resize tool windows.
const wxSize leastPageSize(900, 320);

} // namespace

ConfigureTab::ConfigureTab(wxWindow* parent, std::span<const ConfigurePage> table)
    : AppPanel(parent, "Main"),
      table(table),
      pages(table.size()),
      container(new qwx::PageContainer(this)),
      bar(new ConfigPageSidebar(this, [table](PageList& list) {
          // Adds a row even for pages that aren't offered, so that a row's number is also the
          // index in `table` and `pages`.
          for (const ConfigurePage& page : table) list.addPage(page.title, page.icon);
      })) {
    setBackgroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_BTNFACE));
    // This empty panel is the container's page 0, which `setSetup` shows while no page of the
    // table is current.
    container->addPage(new qwx::Panel(container));
    container->SetMinSize(leastPageSize);
    SetSizer(qwx::SizerChain::horizontal(0).add(bar, 0, wxEXPAND).add(container, 1, wxEXPAND).build());

    PageList& list = bar->list();
    list.offer([this](size_t page) { return offers(page); });
    list.chosen.connect(this, &ConfigureTab::showGuarded);
    // Menu commands work on the panel with the focus, so a click on a row focuses the page.
    list.cellClicked.connect(this, [this] {
        if (AppPanel* const page = currentPage()) page->SetFocus();
    });
}

void ConfigureTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // Comes first, because `offers` and `make` read the setup through `getSetup`.
    AppPanel::setSetup(newSetup);
    // Without a setup the last display type stays, so the side bar goes on offering that display's
    // pages.
    if (newSetup) displayType = &newSetup->getDisplayType();
    bar->list().offer([this](size_t page) { return offers(page); });
    if (current && offers(*current)) return;
    // If no page is offered, or the next one can't be made, the empty panel stays and `current`
    // agrees with it.
    current.reset();
    container->showPageAt(0);
    for (size_t page = 0; page < table.size(); ++page)
        if (offers(page)) return showGuarded(page);
}

bool ConfigureTab::showNode(const quor::RCPtr<SetupNode>& node) {
    if (!node) return false;
    const wxBusyCursor busy;
    // The first round asks the pages that claim the item's TID, the second the others that accept
    // foreign items, so no page is asked twice. For a gauge, "design" and "logger" come first,
    // then "channels" and the rest.
    for (const bool isFirstRound : {true, false}) {
        for (size_t page = 0; page < table.size(); ++page) {
            const ConfigurePage& row = table[page];
            const bool isFirst = row.isAskedFirst && row.isAskedFirst(node->getTid());
            const bool isAsked = isFirstRound ? isFirst : !isFirst && row.isAskedForOthers;
            // `make` must come last, as it builds the page if there is none; rows ruled out by the
            // other tests cost nothing.
            if (!isAsked || !offers(page) || !make(page).showNode(node)) continue;
            showAndFocus(page);
            pages[page]->showNode(node); // a new page can only scroll once it is shown
            return true;
        }
    }
    return false;
}

quor::String ConfigureTab::currentPageName() const {
    return current ? table[*current].key : "";
}

bool ConfigureTab::selectPageByName(const quor::String& key) {
    if (!isOffered(key)) return false;
    showAndFocus(*find(key));
    return true;
}

void ConfigureTab::turnPage(bool isForward) {
    // With no current page, the search starts so that its first step leads to the first page, or
    // to the last when going back.
    const size_t start = current.value_or(isForward ? table.size() - 1 : 0);
    // Going back adds the size less one, which avoids a negative index: in a table of 5, page 0
    // leads to (0 + 4) % 5 = 4, and page 4 to 8 % 5 = 3.
    const size_t step = isForward ? 1 : table.size() - 1;
    for (size_t page = (start + step) % table.size(); page != start; page = (page + step) % table.size())
        if (offers(page)) return showAndFocus(page);
}

AppPanel* ConfigureTab::currentPage() const {
    return current ? pages[*current] : nullptr;
}

AppPanel* ConfigureTab::ensurePage(const quor::String& key) {
    const std::optional<size_t> page = find(key);
    // Makes the page without showing it, and doesn't ask whether it is offered.
    return page ? &make(*page) : nullptr;
}

bool ConfigureTab::isOffered(const quor::String& key) const {
    const std::optional<size_t> page = find(key);
    return page && offers(*page);
}

bool ConfigureTab::showPageContaining(const wxWindow* window) {
    for (size_t page = 0; page < pages.size(); ++page) {
        if (!pages[page] || !qwx::isInside(window, pages[page]) || !offers(page)) continue;
        // If the page is already shown, the focus stays where it is. An empty `current` differs
        // from every index.
        if (page != current) showAndFocus(page);
        return true;
    }
    return false;
}

void ConfigureTab::setWarning(const quor::String& key, bool isShown) {
    if (const std::optional<size_t> page = find(key)) bar->list().setWarning(*page, isShown);
}

std::optional<size_t> ConfigureTab::find(const quor::String& key) const {
    for (size_t page = 0; page < table.size(); ++page)
        if (key == quor::String(table[page].key)) return page;
    return std::nullopt;
}

bool ConfigureTab::offers(size_t page) const {
    using enum ConfigurePage::Setups;
    const ConfigurePage& row = table[page];
    const bool isLocked = getSetup() && getSetup()->getSetupKind() == Setup::Kind::Locked;
    // Rejects rows meant for the opposite kind of setup; `All` equals neither value and passes. No
    // setup counts as editable.
    if (row.setups == (isLocked ? Editable : Locked)) return false;
    return !displayType || !row.isOffered || row.isOffered(*displayType);
}

AppPanel& ConfigureTab::make(size_t page) {
    if (pages[page]) return *pages[page];
    const wxBusyCursor busy;
    // If a later step throws, the page is deleted and its entry stays null, so the next call tries
    // again.
    std::unique_ptr<AppPanel> made(table[page].make(container));
    container->addPage(made.get());
    made->setSetup(getSetup());
    // From here on the parent window owns the page, and `pages` only points to it.
    pages[page] = made.release();
    return *pages[page];
}

void ConfigureTab::show(size_t page) {
    const wxWindowUpdateLocker frozen(container);
    // `make` may throw. As `current` and the selected row change only afterwards, the old page
    // then stays current.
    container->showPage(&make(page));
    current = page;
    bar->list().selectPage(page);
}

void ConfigureTab::showAndFocus(size_t page) {
    show(page);
    pages[page]->SetFocus();
}

/// Shows a page. If that fails, selects the old row again.
void ConfigureTab::showGuarded(size_t page) {
    // This window may be destroyed while `show` runs, so `bar` is touched only if it is still
    // alive.
    const quor::Guard self(this);
    if (runGuarded(this, [&] { show(page); }) && self.isAlive()) bar->list().selectPage(current);
}
