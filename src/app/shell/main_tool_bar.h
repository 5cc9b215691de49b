#pragma once

#include "framework/base/string.h"
#include "widgets/actions/aui_tool_bar.h"

class MainFrameActions;

/// The main window's look of tool bars: a hovered tool hardly stands out, a checked one clearly does.
class CustomToolBarArt final : public qwx::AuiToolbarArt {
  public:
    CustomToolBarArt();

    CustomToolBarArt* Clone() override { return new CustomToolBarArt(*this); }
    void DrawButton(wxDC& dc, wxWindow* window, const wxAuiToolBarItem& item, const wxRect& area) override;
    void UpdateColoursFromSystem() override;

  private:
    wxColour checkedColour;
};

/// The maker's web site; empty when the program was built without one.
quor::String makerSite();

/// Commands that the program doesn't have are left out. At the right end stands a link to the site, unless
/// that is empty.
qwx::AuiToolBar* createMainToolBar(wxWindow* parent, const MainFrameActions& actions,
                                   const quor::String& site = makerSite());
