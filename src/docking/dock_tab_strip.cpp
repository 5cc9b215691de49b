/*
 * Lays out, paints and handles a row of tabs for the windows of one docked window, and acts as the
 * drag source when a tab is pulled out. Tab positions aren't stored: painting and hit testing both
 * compute them afresh from the owner's list, so they agree. A press activates the tab under the
 * pointer before it can start a drag, which lets beginDrag take the active tab as the dragged one.
 * That tab stays in the owner's list, merely left out of the row, until the drag ends.
 */
#include "docking/dock_tab_strip.h"

#include <algorithm>
#include <utility>

#include <wx/dcbuffer.h>

#include "docking/dock_caption.h"
#include "docking/docked_window.h"
#include "docking/main_dock_panel.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/graphics/theme.h"

namespace {

constexpr int margin = 5;
constexpr int top = 2; // below the band that joins the tabs to the window
constexpr int padding = 3;
constexpr int iconGap = 4;

const wxColour activeBand(255, 200, 60);
const wxColour activeOutline(230, 139, 44);

/// The colours of tabs. Inactive tabs have a gradient.
struct TabColours {
    wxColour active;
    wxColour inactiveTop;
    wxColour inactiveBottom;

    static TabColours ofTheme() {
        if (qwx::isDarkTheme()) {
            return {qwx::systemColour(wxSYS_COLOUR_BTNSHADOW), qwx::systemColour(wxSYS_COLOUR_BTNFACE),
                    qwx::systemColour(wxSYS_COLOUR_WINDOW)};
        }
        return {*wxWHITE, wxColour(211, 211, 211), *wxWHITE};
    }
};

} // namespace

DockTabStrip::DockTabStrip(wxWindow* parent, DockedWindow& owner)
    : Panel(parent, wxFULL_REPAINT_ON_RESIZE), owner(owner) {
    setFocusRule(qwx::FocusRule::Refuses);
    // wxAutoBufferedPaintDC needs this style, and onPaint fills the whole background itself.
    SetBackgroundStyle(wxBG_STYLE_PAINT);
    SetMinSize({-1, margin + qwx::barHeight()});
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) { onPaint(); });
    Bind(wxEVT_LEFT_DOWN, &DockTabStrip::onPress, this);
    // The second press of a quick pair arrives as a double click. Without this it would neither
    // activate a tab nor start a drag.
    Bind(wxEVT_LEFT_DCLICK, &DockTabStrip::onPress, this);
    owner.windows().activeChanged.connect(this, [this] { Refresh(); });
}

/// Places the tabs so that neighbours share a border. The last ones are cut if there isn't enough room.
std::vector<DockTabStrip::Tab> DockTabStrip::tabs() const {
    std::vector<Tab> all;
    const wxSize size = GetClientSize();
    int x = 0;
    for (const auto& info : owner.windows().infos()) {
        if (info == dragged || info->hidden) continue;
        const int iconWidth = info->icon.bitmapSize(this).x;
        // A title 60 pixels wide with an icon of 16 wants 60 + 6 + 20 = 86 pixels, and without an
        // icon 66.
        const int wanted = GetTextExtent(info->title).x + 2 * padding + (iconWidth ? iconWidth + iconGap : 0);
        // In a strip 200 wide, two tabs that want 120 get 120 at x = 0 and 81 at x = 119, so both
        // cover column 119. The width never becomes negative.
        const int width = std::max(std::min(wanted, size.x - x), 0);
        const int height = info == owner.windows().active() ? size.y - top : size.y - top - 1;
        all.push_back({info, {x, top, width, height}});
        x += std::max(width - 1, 0);
    }
    return all;
}

DockedWindowInfoPtr DockTabStrip::tabAt(const wxPoint& position) const {
    for (const auto& tab : tabs()) {
        if (tab.area.Contains(position)) return tab.info;
    }
    return nullptr;
}

void DockTabStrip::onPaint() {
    wxAutoBufferedPaintDC dc(this);
    dc.SetBackground(qwx::systemColour(wxSYS_COLOUR_BTNFACE));
    dc.Clear();
    const auto shown = tabs();
    if (shown.empty()) return;
    const int width = GetClientSize().x;
    dc.SetPen(*wxTRANSPARENT_PEN);
    dc.SetBrush(qwx::systemColour(wxSYS_COLOUR_WINDOW));
    dc.DrawRectangle(0, 0, width, top);
    dc.SetPen(qwx::systemColour(wxSYS_COLOUR_BTNSHADOW));
    dc.DrawLine(0, top, width, top);
    dc.SetFont(GetFont());
    dc.SetTextForeground(qwx::systemColour(wxSYS_COLOUR_BTNTEXT));
    for (const auto& tab : shown) drawTab(dc, tab);
}

void DockTabStrip::drawTab(wxDC& dc, const Tab& tab) const {
    const auto colours = TabColours::ofTheme();
    const wxRect area = tab.area;
    const wxRect inside(area.x + 1, area.y, area.width - 2, area.height - 1);
    const bool isActive = tab.info == owner.windows().active();
    if (isActive) {
        dc.SetPen(*wxTRANSPARENT_PEN);
        dc.SetBrush(colours.active);
        dc.DrawRectangle(inside);
        dc.SetBrush(activeBand);
        dc.DrawRectangle(inside.x, inside.GetBottom() - 1, inside.width, 2);
    } else {
        dc.GradientFillLinear(inside, colours.inactiveTop, colours.inactiveBottom, wxDOWN);
    }

    const int right = area.GetRight();
    const int bottom = area.GetBottom();
    const wxPoint outline[] = {{area.x, area.y},    {area.x, bottom - 2}, {area.x + 2, bottom},
                               {right - 2, bottom}, {right, bottom - 2},  {right, area.y}};
    dc.SetPen(qwx::systemColour(wxSYS_COLOUR_BTNSHADOW));
    dc.DrawLines(std::size(outline), outline);
    if (isActive) {
        dc.SetPen(activeOutline);
        // Draws four of the six points again, so the lower edge and its two cut corners get the
        // accent colour while the sides keep the shadow colour.
        dc.DrawLines(4, outline + 1);
    }

    // Keeps the icon and title of a tab that was cut short from running over its border.
    const wxDCClipper clip(dc, inside);
    const int textTop = top + 2;
    const int textHeight = GetClientSize().y - margin - textTop;
    int x = area.x + padding;
    const wxBitmap icon = tab.info->icon.getBitmap(this);
    if (icon.IsOk()) {
        const wxSize size = tab.info->icon.bitmapSize(this);
        dc.DrawBitmap(icon, x, textTop + (textHeight - size.y) / 2, true);
        x += size.x + iconGap;
    }
    dc.DrawText(tab.info->title, x, textTop + (textHeight - dc.GetCharHeight()) / 2);
}

void DockTabStrip::onPress(wxMouseEvent& event) {
    const auto pressed = tabAt(event.GetPosition());
    if (!pressed) return;
    owner.windows().activate(pressed);
    if (auto* main = owner.mainPanel()) {
        main->startDrag(*this, event.GetButton(), ClientToScreen(event.GetPosition()));
    }
}

/// Hides the dragged tab, and activates another one in the docked window.
qwx::DragFrame* DockTabStrip::beginDrag() {
    auto& list = owner.windows();
    // The press has already activated this tab. The field must be set before another tab is
    // activated, because the search below and tabs() both leave out the dragged one.
    dragged = list.active();
    const auto isOther = [this](const auto& info) { return info != dragged && !info->hidden; };
    const auto other = std::ranges::find_if(list.infos(), isOther);
    if (other != list.infos().end()) list.activate(DockedWindowInfoPtr(*other));
    Refresh();
    return createCaptionDragFrame(this, dragged->title, dragged->icon);
}

std::vector<DockComponentPtr> DockTabStrip::dropComponents(bool existingOnly) {
    // A tab gets a component of its own only when it is dropped, so there is no existing one to
    // offer. The new component shares the info with the owner, which still lists it until
    // dragFinished.
    if (existingOnly || !dragged) return {};
    return {new DockedWindow(dragged)};
}

DockLayoutInfo DockTabStrip::dragLayoutInfo() const {
    if (!dragged) return {};
    DockLayoutInfo sizes = dragged->sizeInfo();
    owner.addDecorations(sizes);
    return sizes;
}

void DockTabStrip::dragFinished(bool notDropped) {
    // Null if the tab was dropped on its own docked window, because takeWindowsOf calls
    // keepDraggedTab. Otherwise the tab would be removed below although it belongs here.
    const auto info = std::exchange(dragged, nullptr);
    if (!info) return;
    Refresh();
    if (notDropped) {
        owner.windows().activate(info);
    } else {
        // Removes only the entry in the list. The window has gone to its new place and must not be
        // sent back to its former parent.
        owner.windows().remove(info);
    }
}
