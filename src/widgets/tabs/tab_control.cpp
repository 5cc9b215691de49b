/*
 * Joins a tab bar with the area that shows the current page, and keeps the two in step. The bar
 * knows the tabs and which one is current, while the page sizer holds the windows. When the bar
 * reports a new current page, `showPage` switches the sizer and then tells the listeners. Closing
 * starts at the bar as a request and ends in `closePage`, unless a listener takes it over.
 */
#include "widgets/tabs/tab_control.h"

#include <wx/weakref.h>

#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/destroy_later.h"

namespace qwx {

TabControl::TabControl(wxWindow* parent, int style)
    : Panel(parent, wxTAB_TRAVERSAL | wxBORDER_NONE),
      bar(new TabBar(this)),
      pageArea(new Panel(this, wxTAB_TRAVERSAL | wxBORDER_NONE)),
      pages(new PageContainerSizer) {
    auto* frame = new wxBoxSizer(wxVERTICAL);
    frame->Add(pages, 1, wxEXPAND | wxALL, style & Framed ? 1 : 0);
    pageArea->SetSizer(frame);
    SetSizer(SizerChain::vertical(0).add(bar, 0, wxEXPAND).add(pageArea, 1, wxEXPAND).build());
    if (style & Plain) bar->setOptions(TabBarOptions::plain());
    bar->setFramed(style & Framed);

    bar->currentChanged.page.connect(this, &TabControl::showPage);
    bar->closeRequested.page.connect(this, &TabControl::requestClose);
    bar->newTabRequested.connect(this, [this] { newTabRequested.emit(); });
    bar->newGroupRequested.connect(this, [this] { newGroupRequested.emit(); });
    bar->manageGroupsRequested.connect(this, [this] { manageGroupsRequested.emit(); });
    // Destroy events travel up from child windows, so one handler here hears of all pages.
    pageArea->Bind(wxEVT_DESTROY, &TabControl::onWindowDestroyed, this);
}

void TabControl::insertPage(const TabPage& page, const ClientTabInfo& info, int index) {
    bar->insertTab(page, info, index);
    if (auto* window = page.window()) {
        window->Reparent(pageArea);
        pages->addPage(window);
    } else if (auto* sizer = page.sizer()) {
        adopt(*sizer);
        pages->addPage(sizer);
    }
    if (currentPage().isEmpty()) selectPage(page);
}

void TabControl::adopt(const wxSizer& page) {
    for (const auto* item : page.GetChildren()) {
        if (const auto* sizer = item->GetSizer()) adopt(*sizer);
        auto* window = item->GetWindow();
        // A window inside another window of the page moves along with its parent. Moving it
        // separately would tear it out.
        if (window && !pageArea->IsDescendant(window)) window->Reparent(pageArea);
    }
}

void TabControl::closePage(const TabPage& page) {
    if (!itemOf(page)) return;
    const quor::Guard self(this);
    // Listeners may destroy the page's window or this control, so both are watched from here on.
    const wxWeakRef<wxWindow> window = page.window();
    bar->removeTab(page);
    if (self.isAlive()) pageClosing.emit(page);
    if (!self.isAlive()) return;
    if (window) {
        pages->Detach(window);
        window->Hide();
        destroyLater(window); // later, as one of its own buttons may have closed the page
    } else if (page.sizer()) {
        pages->Remove(page.sizer());
    }
}

/// Removes the tab of a page that was destroyed by others.
void TabControl::onWindowDestroyed(wxWindowDestroyEvent& event) {
    event.Skip();
    // Windows deeper inside a page send this event, too, but only direct children can be pages.
    if (event.GetWindow()->GetParent() == pageArea) bar->removeTab(event.GetWindow());
}

wxSizerItem* TabControl::itemOf(const TabPage& page) const {
    if (page.window()) return pages->GetItem(page.window());
    return page.sizer() ? pages->GetItem(page.sizer()) : nullptr;
}

bool TabControl::selectPage(const TabPage& page) {
    if (!bar->selectPage(page)) return false;
    Layout();
    return true;
}

void TabControl::setCurrentIndex(int index) {
    bar->setCurrentTab(index);
    Layout();
}

void TabControl::setPageHidden(const TabPage& page, bool hidden) {
    bar->setTabHidden(page, hidden);
    pagesChanged.emit();
}

void TabControl::showPage(const TabPage& page) {
    // An empty page has no item, so the sizer gets null when no page is left.
    pages->setCurrent(itemOf(page));
    // Shows the window at once. The toolkit would wait until it is idle, and lose keys pressed before.
    if (page.window()) page.window()->GTKShowFromOnIdle();
    currentChanged.emit(page);
}

void TabControl::requestClose(const TabPage& page) {
    // A listener that hears the request decides alone, even for a tab that isn't closable.
    if (!closeRequested.emit(page) && tabDescription(page).closable) closePage(page);
}

} // namespace qwx
