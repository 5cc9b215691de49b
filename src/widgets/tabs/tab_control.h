#pragma once

#include "widgets/layout/page_container_sizer.h"
#include "widgets/tabs/tab_bar.h"

namespace qwx {

/// Shows pages under a row of tabs. A page is a window, or a sizer with windows.
class TabControl : public Panel {
  public:
    enum Style {
        Plain = 2, ///< the bar has only tabs, in a fixed order
        Framed = 4 ///< flat tabs, and a thin border around the pages
    };

    explicit TabControl(wxWindow* parent, int style = 0);

    /// Emitted when another page is shown. The page is empty if there is none left.
    const PageSignal currentChanged;
    /// Emitted before `closePage` destroys a page.
    const PageSignal pageClosing;
    /// Emitted when the user wants to close a page. If nobody is connected, a closable page is closed.
    const PageRequest closeRequested;
    const quor::Signal<> newTabRequested;
    const quor::Signal<> newGroupRequested;
    const quor::Signal<> manageGroupsRequested;
    /// Emitted when a tab was hidden or shown.
    const quor::Signal<> pagesChanged;

    /// Adds a page, and takes it over with all its windows. The first page becomes current. A negative index
    /// adds the page at the end.
    void insertPage(const TabPage& page, const ClientTabInfo& info, int index);
    void addPage(const TabPage& page, const ClientTabInfo& info) { insertPage(page, info, -1); }
    /// Removes a page. Its window is destroyed, but the windows of a sizer stay.
    void closePage(const TabPage& page);

    /// Shows a page. Returns false if the page has no tab.
    bool selectPage(const TabPage& page);
    TabPage currentPage() const { return bar->currentPage(); }
    void setCurrentIndex(int index);
    int currentIndex() const { return bar->currentIndex(); }

    /// Hides or shows a page's tab, which keeps its place.
    void setPageHidden(const TabPage& page, bool hidden);
    bool isPageHidden(const TabPage& page) const { return bar->isTabHidden(page); }
    int tabCount() const { return bar->tabCount(); }
    TabPage pageAt(int index) const { return bar->pageAt(index); }
    const ClientTabInfo& tabDescription(const TabPage& page) const { return bar->tabDescription(page); }

  private:
    wxSizerItem* itemOf(const TabPage& page) const;
    void showPage(const TabPage& page);
    void requestClose(const TabPage& page);
    void adopt(const wxSizer& page);
    void onWindowDestroyed(wxWindowDestroyEvent& event);

    TabBar* const bar;
    Panel* const pageArea;
    PageContainerSizer* const pages;
};

} // namespace qwx
