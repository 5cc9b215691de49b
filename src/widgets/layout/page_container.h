#pragma once

#include <vector>

#include "widgets/windows/panel.h"

namespace qwx {

/// Holds pages of which one is shown: the current page, which fills the container.
class PageContainer : public Panel {
  public:
    explicit PageContainer(wxWindow* parent);

    /// Takes the page as a child. The first one becomes current.
    void addPage(wxWindow* page);
    /// Null shows none; a window that is no page here changes nothing.
    void showPage(wxWindow* page);
    /// A negative index shows none, and one past the last page changes nothing.
    void showPageAt(int index);

    wxWindow* currentPage() const { return current; }
    /// -1 for a window that is no page here.
    int indexOf(const wxWindow* page) const;
    bool hasPage(const wxWindow* page) const { return indexOf(page) >= 0; }
    /// Null when there is no such page.
    wxWindow* pageAt(std::size_t index) const { return index < pages.size() ? pages[index] : nullptr; }
    std::size_t pageCount() const { return pages.size(); }

    /// Pages may come, or be enabled, after the toolkit has asked whether Tab leads into the container.
    bool AcceptsFocusFromKeyboard() const override { return true; }
    void SetCanFocus(bool) override { Panel::SetCanFocus(false); }

    /// A page that is destroyed, or moved elsewhere, is forgotten.
    void RemoveChild(wxWindowBase* child) override;

  protected:
    wxSize DoGetBestSize() const override;

  private:
    void layoutPage();

    std::vector<wxWindow*> pages;
    wxWindow* current = nullptr;
};

} // namespace qwx
