#pragma once

#include <wx/aui/auibar.h>

namespace qwx {

/// Draws tool bars: a tool that is hovered, pressed or checked has a background in one colour.
class AuiToolbarArt : public wxAuiGenericToolBarArt {
  public:
    AuiToolbarArt();

    AuiToolbarArt* Clone() override { return new AuiToolbarArt(*this); }
    void DrawButton(wxDC& dc, wxWindow* window, const wxAuiToolBarItem& item, const wxRect& area) override;
    void DrawDropDownButton(wxDC& dc, wxWindow* window, const wxAuiToolBarItem& item,
                            const wxRect& area) override;
    void UpdateColoursFromSystem() override;

  private:
    wxAuiToolBarItem drawHighlight(wxDC& dc, const wxAuiToolBarItem& item, const wxRect& area) const;
};

/// A tool bar that has the window's plain background, and keeps the size that its layout gives it.
/// `Action::addTo` adds the tools.
class AuiToolBar : public wxAuiToolBar {
  public:
    explicit AuiToolBar(wxWindow* parent);
    bool AcceptsFocus() const override { return false; } // so its commands need shortcuts or menu items
};

} // namespace qwx
