#pragma once

#include "framework/base/string.h"
#include "widgets/actions/aui_tool_bar.h"

class MainFrameActions;

/// Draws the main window's tool bar: a hovered tool hardly stands out, a checked one clearly does.
class CustomToolBarArt final : public qwx::AuiToolbarArt {
  public:
    CustomToolBarArt();

    CustomToolBarArt* Clone() override { return new CustomToolBarArt(*this); }
    void DrawButton(wxDC& dc, wxWindow* window, const wxAuiToolBarItem& item, const wxRect& area) override;
    void UpdateColoursFromSystem() override;

  private:
    wxColour checkedColour;
};

/// Returns the address of the maker's web site; empty if the program was built without one.
quor::String makerSite();

/// Makes the tool bar. Leaves out the commands that `actions` doesn't contain. At its right end is a link to
/// the site, unless `site` is empty.
qwx::AuiToolBar* createMainToolBar(wxWindow* parent, const MainFrameActions& actions,
                                   const quor::String& site = makerSite());
