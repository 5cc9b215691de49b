#pragma once

#include "widgets/layout/page_container_sizer.h"
#include "widgets/tabs/tab_bar.h"

namespace qwx {

/// Pages under a row of tabs. A page is a window, or a sizer with windows.
class TabControl : public Panel {
  public:
    enum Style {
        Plain = 2, ///< the bar has tabs and no buttons, and their order is fixed
        Framed = 4 ///< flat tabs, and a thin border around the pages
    };

    explicit TabControl(wxWindow* parent, int style = 0);

    /// Empty when no page is left.
    const PageSignal currentChanged;
    /// The page is about to be destroyed.
    const PageSignal pageClosing;
    /// The user wants a page to be closed. When nobody listens, a page that is closable closes.
    const PageRequest closeRequested;
    const quor::Signal<> newTabRequested;
    const quor::Signal<> newGroupRequested;
    const quor::Signal<> manageGroupsRequested;
    /// A page was hidden or shown.
    const quor::Signal<> pagesChanged;

    /// Takes the page over, with the windows of a sizer. The first one becomes current. A negative index adds
    /// it at the end.
    void insertPage(const TabPage& page, const ClientTabInfo& info, int index);
    void addPage(const TabPage& page, const ClientTabInfo& info) { insertPage(page, info, -1); }
    /// Destroys the page's window. The windows of a sizer stay.
    void closePage(const TabPage& page);

    /// False when no tab shows the page.
    bool selectPage(const TabPage& page);
    TabPage currentPage() const { return bar->currentPage(); }
    void setCurrentIndex(int index);
    int currentIndex() const { return bar->currentIndex(); }

    /// A hidden page keeps its place.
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
