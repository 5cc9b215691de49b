#pragma once

#include <wx/aui/auibar.h>

namespace qwx {

/// The look of tool bars: a tool that is hovered, pressed or checked stands on a field of one colour.
class AuiToolbarArt : public wxAuiGenericToolBarArt {
  public:
    AuiToolbarArt();

    AuiToolbarArt* Clone() override { return new AuiToolbarArt(*this); }
    void DrawButton(wxDC& dc, wxWindow* window, const wxAuiToolBarItem& item, const wxRect& area) override;
    void DrawDropDownButton(wxDC& dc, wxWindow* window, const wxAuiToolBarItem& item,
                            const wxRect& area) override;
    /// Chooses `m_highlightColour`, the field's colour, when the theme changes.
    void UpdateColoursFromSystem() override;

  private:
    wxAuiToolBarItem drawHighlight(wxDC& dc, const wxAuiToolBarItem& item, const wxRect& area) const;
};

/// A tool bar on the window's plain background that keeps the size its layout gives it. `Action::addTo` adds
/// the tools.
class AuiToolBar : public wxAuiToolBar {
  public:
    explicit AuiToolBar(wxWindow* parent);
    bool AcceptsFocus() const override { return false; } // its commands have keys, or stand in menus
};

} // namespace qwx
