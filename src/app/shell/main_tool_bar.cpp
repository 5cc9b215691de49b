/*
 * Builds the main window's tool bar and draws its buttons. createMainToolBar() looks up the
 * commands group by group, skips the missing ones, and adds the link before Realize() lays out the
 * bar. CustomToolBarArt leaves the drawing to its base class and steers it through
 * `m_highlightColour`, which it changes for a checked button and then puts back.
 */
#include "app/shell/main_tool_bar.h"

#include <vector>

#include <wx/aui/framemanager.h>
#include <wx/uri.h>

#include "app/shortcuts/main_frame_actions.h"
#include "widgets/graphics/colour_maths.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/theme.h"
#include "widgets/inputs/hyperlink.h"

namespace {

/// Adds a link to the site. Only the domain is shown.
void addLink(qwx::AuiToolBar& bar, const quor::String& site) {
    constexpr int fontSize = 10;
    constexpr int margin = 8;
    auto* const link = new qwx::Hyperlink(&bar, wxURI(site).GetServer());
    link->SetURL(site);
    link->SetFont(wxFontInfo(fontSize).Bold());
    // Measured after the bold font is set, since bold text is wider. The -1 leaves the height to
    // the control.
    link->SetMinSize({link->GetTextExtent(link->GetLabel()).x + margin, -1});
    const auto takeColours = [link] {
        const wxColour colour = qwx::isDarkTheme() ? *wxWHITE : wxColour(44, 59, 62);
        link->SetNormalColour(colour);
        link->SetVisitedColour(colour);
    };
    takeColours();
    // The colours were set for the present theme, so they are chosen again when the system's
    // colours change.
    qwx::systemColoursChanged().connect(link, takeColours);
    bar.AddStretchSpacer();
    bar.AddControl(link);
}

} // namespace

quor::String makerSite() {
    return VARNETH_MAKER_SITE;
}

CustomToolBarArt::CustomToolBarArt() {
    // While the base class is constructed, its virtual calls can't reach this override, so
    // `checkedColour` has to be filled in here.
    CustomToolBarArt::UpdateColoursFromSystem();
}

void CustomToolBarArt::UpdateColoursFromSystem() {
    AuiToolbarArt::UpdateColoursFromSystem();
    m_highlightColour = qwx::blendSystemColours(wxSYS_COLOUR_BTNFACE, wxSYS_COLOUR_BTNTEXT, 0.05);
    checkedColour = qwx::systemColour(wxSYS_COLOUR_HIGHLIGHT);
}

void CustomToolBarArt::DrawButton(wxDC& dc, wxWindow* window, const wxAuiToolBarItem& item,
                                  const wxRect& area) {
    const wxColour usual = m_highlightColour;
    const int state = item.GetState();
    const bool isHovered = (state & wxAUI_BUTTON_STATE_HOVER) || item.IsSticky();
    const bool isPlain = !(state & (wxAUI_BUTTON_STATE_PRESSED | wxAUI_BUTTON_STATE_DISABLED));
    // Pressed and disabled buttons keep the usual colour, even when they are checked.
    if (isPlain && (state & wxAUI_BUTTON_STATE_CHECKED)) {
        m_highlightColour = checkedColour;
        if (isHovered) {
            const wxColour mixed = qwx::mixColours(usual, checkedColour, 0.7);
            m_highlightColour = qwx::mixColours(mixed, qwx::systemColour(wxSYS_COLOUR_BTNHIGHLIGHT), 0.2);
        }
    }
    AuiToolbarArt::DrawButton(dc, window, item, area);
    // The colour is shared by all buttons of the bar: without this, the next one would be drawn as
    // if it were checked.
    m_highlightColour = usual;
}

qwx::AuiToolBar* createMainToolBar(wxWindow* parent, const MainFrameActions& actions,
                                   const quor::String& site) {
    const std::vector<std::vector<const char*>> groups = {
        {"fileNew", "fileOpen", "fileSave"},
        {"uploadToDisplay"},
        {"editCut", "editCopy", "editPaste"},
        {"undo", "redo"},
        {"unitPreferences"},
    };
    auto* const bar = new qwx::AuiToolBar(parent);
    // The bar owns its art provider and deletes it.
    bar->SetArtProvider(new CustomToolBarArt);
    for (const auto& group : groups) {
        bool isFirst = true;
        for (const char* key : group) {
            qwx::Action* const action = actions.find(key);
            if (!action) continue;
            // `isFirst` stays true until a command is found, so a group without commands gets no
            // separator, and neither does the first group shown.
            if (isFirst && bar->GetToolCount() > 0) bar->AddSeparator();
            isFirst = false;
            action->addTo(*bar);
        }
    }
    if (!site.empty()) addLink(*bar, site);
    bar->Realize();
    return bar;
}
