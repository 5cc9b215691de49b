#pragma once

#include <wx/sizer.h>

namespace qwx {

/// Something that can be enabled and disabled as a whole, but is no window.
class IEnable {
  public:
    virtual ~IEnable() = default;
    virtual bool isEnabled() const = 0;
    virtual void enable(bool enable) = 0;
};

/// Lays out pages, of which one is shown: the current page. A page is a window or a sizer. All pages have the
/// same place, which is large enough for each of them. A new page is hidden until it becomes current.
class PageContainerSizer final : public wxSizer, public IEnable {
  public:
    wxSizerItem* addPage(wxWindow* page);
    wxSizerItem* addPage(wxSizer* page);

    /// Shows a page. Null hides all pages.
    void setCurrent(wxSizerItem* page);
    void setCurrent(wxWindow* page) { setCurrent(page ? GetItem(page) : nullptr); }
    void setCurrent(wxSizer* page) { setCurrent(page ? GetItem(page) : nullptr); }

    bool isEnabled() const override { return enabled; }
    /// Enables or disables all pages that are windows or implement `IEnable`, including those that are added
    /// later.
    void enable(bool enable) override;

    wxSize CalcMin() override;
    void RepositionChildren(const wxSize& minimum) override;
    void ShowItems(bool show) override;
    bool AreAnyItemsShown() const override { return current != nullptr; }
    void Clear(bool deleteWindows = false) override;
    bool Remove(wxSizer* page) override;
    bool Remove(int index) override;
    bool Detach(wxWindow* page) override;
    bool Detach(wxSizer* page) override;
    bool Detach(int index) override;

  protected:
    wxSizerItem* DoInsert(std::size_t index, wxSizerItem* item) override;

  private:
    void enablePage(const wxSizerItem& page) const;
    void forget(const wxSizerItem* page);
    void forget(int index);

    wxSizerItem* current = nullptr;
    bool shown = true;
    bool enabled = true;
};

} // namespace qwx
