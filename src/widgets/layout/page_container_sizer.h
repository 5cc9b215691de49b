#pragma once

#include <wx/sizer.h>

namespace qwx {

/// Something that can be enabled as a whole without being a window.
class IEnable {
  public:
    virtual ~IEnable() = default;
    virtual bool isEnabled() const = 0;
    virtual void enable(bool enable) = 0;
};

/// Lays out pages, windows or sizers, of which one is shown: the current page. All get the same place, which
/// is large enough for each of them. A new page is hidden until it becomes current.
class PageContainerSizer final : public wxSizer, public IEnable {
  public:
    wxSizerItem* addPage(wxWindow* page);
    wxSizerItem* addPage(wxSizer* page);

    /// Null, or what is no page here, shows none.
    void setCurrent(wxSizerItem* page);
    void setCurrent(wxWindow* page) { setCurrent(page ? GetItem(page) : nullptr); }
    void setCurrent(wxSizer* page) { setCurrent(page ? GetItem(page) : nullptr); }

    /// Reaches all pages, also later ones.
    bool isEnabled() const override { return enabled; }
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
