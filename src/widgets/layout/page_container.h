#pragma once

#include <vector>

#include "widgets/windows/panel.h"

namespace qwx {

/// Contains pages, of which one is shown: the current page. It fills the container.
class PageContainer : public Panel {
  public:
    explicit PageContainer(wxWindow* parent);

    /// Adds a page, which becomes a child. The first page becomes current.
    void addPage(wxWindow* page);
    /// Shows a page. Null hides all pages.
    void showPage(wxWindow* page);
    /// Shows the page with the index. A negative index hides all pages.
    void showPageAt(int index);

    wxWindow* currentPage() const { return current; }
    /// Returns -1 for a window that is no page of this container.
    int indexOf(const wxWindow* page) const;
    bool hasPage(const wxWindow* page) const { return indexOf(page) >= 0; }
    /// Returns null if there is no such page.
    wxWindow* pageAt(std::size_t index) const { return index < pages.size() ? pages[index] : nullptr; }
    std::size_t pageCount() const { return pages.size(); }

    /// Always true: the toolkit asks only once whether Tab leads into the container, and pages may be added
    /// or enabled later.
    bool AcceptsFocusFromKeyboard() const override { return true; }
    void SetCanFocus(bool) override { Panel::SetCanFocus(false); }

    /// Also forgets a page that is destroyed or moved elsewhere.
    void RemoveChild(wxWindowBase* child) override;

  protected:
    wxSize DoGetBestSize() const override;

  private:
    void layoutPage();

    std::vector<wxWindow*> pages;
    wxWindow* current = nullptr;
};

} // namespace qwx
