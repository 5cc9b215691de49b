/*
 * Paints tool highlights in one flat colour and leaves the rest of each tool to the generic wxAUI
 * art. Both button methods first pass through `drawHighlight`, which fills the background and
 * hands back a copy of the tool without its highlight states, so that the base class doesn't paint
 * its own highlight on top. The tool bar installs this art and filters its size events.
 */
#include "widgets/actions/aui_tool_bar.h"

#include <utility>

#include <wx/aui/framemanager.h>
#include <wx/dc.h>

#include "widgets/graphics/smart_colour.h"

namespace qwx {

AuiToolbarArt::AuiToolbarArt() {
    // While the base constructor runs, virtual calls don't reach this class, so the highlight
    // colour has to be set here.
    AuiToolbarArt::UpdateColoursFromSystem();
}

void AuiToolbarArt::UpdateColoursFromSystem() {
    wxAuiGenericToolBarArt::UpdateColoursFromSystem();
    m_highlightColour = blendSystemColours(wxSYS_COLOUR_BTNFACE, wxSYS_COLOUR_HIGHLIGHT, 0.25);
}

void AuiToolbarArt::DrawButton(wxDC& dc, wxWindow* window, const wxAuiToolBarItem& item, const wxRect& area) {
    wxAuiGenericToolBarArt::DrawButton(dc, window, drawHighlight(dc, item, area), area);
}

void AuiToolbarArt::DrawDropDownButton(wxDC& dc, wxWindow* window, const wxAuiToolBarItem& item,
                                       const wxRect& area) {
    wxAuiGenericToolBarArt::DrawDropDownButton(dc, window, drawHighlight(dc, item, area), area);
}

/// Draws the tool's highlight. Returns the tool without highlight, so that the toolkit draws the rest.
wxAuiToolBarItem AuiToolbarArt::drawHighlight(wxDC& dc, const wxAuiToolBarItem& item,
                                              const wxRect& area) const {
    constexpr int highlights =
        wxAUI_BUTTON_STATE_HOVER | wxAUI_BUTTON_STATE_PRESSED | wxAUI_BUTTON_STATE_CHECKED;
    const bool enabled = !(item.GetState() & wxAUI_BUTTON_STATE_DISABLED);
    if (enabled && ((item.GetState() & highlights) || item.IsSticky())) {
        dc.SetPen(*wxTRANSPARENT_PEN);
        dc.SetBrush(m_highlightColour);
        dc.DrawRectangle(area);
    }
    // The states are removed from a copy, so the tool itself stays checked or pressed. The
    // disabled state is kept for the base class to draw.
    wxAuiToolBarItem plain(item);
    plain.SetState(item.GetState() & ~highlights);
    plain.SetSticky(false);
    return plain;
}

AuiToolBar::AuiToolBar(wxWindow* parent)
    : wxAuiToolBar(parent, wxID_ANY, wxDefaultPosition, wxDefaultSize,
                   wxAUI_TB_NO_AUTORESIZE | wxAUI_TB_PLAIN_BACKGROUND) {
    SetArtProvider(new AuiToolbarArt);
    // Passes on only new sizes. Every layout sends the size again, and the toolkit would paint the whole
    // window each time.
    Bind(wxEVT_SIZE, [known = wxSize()](wxSizeEvent& event) mutable {
        // An event that isn't skipped ends here. After a first size of 300 by 28, a second event
        // with 300 by 28 finds the same value in `known` and goes no further.
        event.Skip(std::exchange(known, event.GetSize()) != event.GetSize());
    });
}

} // namespace qwx
