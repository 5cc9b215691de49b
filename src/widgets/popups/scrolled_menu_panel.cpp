/*
 * Draws the rows of a menu and turns mouse and key input into a highlighted row and, in the end, a
 * call of that row's action. The mouse sets `current` and `highlighted` through setMouseRow, the
 * keys through selectClamped, which also scrolls the row into view. Clicks and Enter meet in
 * activate, which runs the action and then closes the menu. Rows share one height, so rows and
 * pixels convert by plain division, shifted by the scroll position.
 */
#include "widgets/popups/scrolled_menu_panel.h"

#include <algorithm>
#include <cstdlib>

#include <wx/dcbuffer.h>
#include <wx/settings.h>

#include "widgets/graphics/display_scale.h"
#include "widgets/graphics/theme.h"
#include "widgets/windows/soft_frame.h"

namespace qwx {

namespace {

constexpr int iconColumn = 30;
constexpr int textGap = 8;

SoftFrame highlightFrame() {
    if (isDarkTheme()) {
        const auto face = blendSystemColours(wxSYS_COLOUR_MENU, wxSYS_COLOUR_HIGHLIGHT, 0.35);
        return {face, face, face, face, systemColour(wxSYS_COLOUR_HIGHLIGHT)};
    }
    const wxColour top(229, 239, 249, 210);
    return {top, {199, 222, 249, 210}, {234, 241, 249, 210}, top, {118, 163, 219, 230}};
}

/// Draws the vertical double line between icons and texts.
void paintSeparator(wxDC& dc, int height) {
    dc.SetPen(blendSystemColours(wxSYS_COLOUR_MENU, wxSYS_COLOUR_BTNSHADOW, 0.25));
    dc.DrawLine(iconColumn, 0, iconColumn, height);
    dc.SetPen(systemColour(wxSYS_COLOUR_BTNHIGHLIGHT));
    dc.DrawLine(iconColumn + 1, 0, iconColumn + 1, height);
}

} // namespace

ScrolledMenuPanel::ScrolledMenuPanel(ScrolledMenu* menu)
    : ScrolledWindow(menu, wxVSCROLL | wxBORDER_NONE | wxWANTS_CHARS, "panel"),
      menu(menu),
      background(SmartColour(wxSYS_COLOUR_BTNFACE),
                 [this](const wxColour& colour) { SetBackgroundColour(colour); }),
      rowHeight(24) {
    // wxAutoBufferedPaintDC needs this style; the paint handler then has to fill the whole
    // background itself.
    SetBackgroundStyle(wxBG_STYLE_PAINT);
    // One vertical scroll unit is one row, so Scroll takes row numbers.
    SetScrollRate(1, rowHeight);
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) { onPaint(); });
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        updateVirtualSize();
        event.Skip();
    });
    for (const auto& type :
         {wxEVT_MOTION, wxEVT_LEAVE_WINDOW, wxEVT_LEFT_DOWN, wxEVT_LEFT_DCLICK, wxEVT_LEFT_UP})
        Bind(type, &ScrolledMenuPanel::onMouse, this);
}

void ScrolledMenuPanel::addItem(ScrolledMenuItem item) {
    items.push_back(std::move(item));
    updateVirtualSize();
}

void ScrolledMenuPanel::updateVirtualSize() {
    const int barWidth = wxSystemSettings::GetMetric(wxSYS_VSCROLL_X, this);
    SetVirtualSize(std::max(0, GetClientSize().x - barWidth), itemCount() * rowHeight);
}

int ScrolledMenuPanel::measureWidth() const {
    constexpr int leastWidth = 268;
    constexpr int besideText = 42;
    // The bar counts even if all rows fit. With a bar of 15 pixels, a text of 300 needs 357, while
    // one of 200 stays at the least width, 268.
    const int barWidth = wxSystemSettings::GetMetric(wxSYS_VSCROLL_X, this);
    int width = leastWidth;
    for (const auto& item : items)
        width = std::max(width, GetTextExtent(item.text).x + barWidth + besideText);
    return width;
}

void ScrolledMenuPanel::onMouse(wxMouseEvent& event) {
    const int row = event.Leaving() ? -1 : rowAt(event.GetPosition());
    setMouseRow(row);
    if (event.ButtonDown() || event.ButtonDClick()) {
        pressed = row;
        return;
    }
    if (row != pressed) pressed = -1; // leaving the row cancels the click
    // `pressed` is reset before the action runs, as the panel may be gone afterwards.
    if (event.ButtonUp()) activate(std::exchange(pressed, -1));
}

void ScrolledMenuPanel::onKey(int key) {
    const int page = GetClientSize().y / rowHeight;
    switch (key) {
        case WXK_RETURN:
        case WXK_NUMPAD_ENTER:
            // Takes the highlighted row, not `current`: once the pointer has left, Enter does
            // nothing until a row is highlighted again.
            activate(highlighted);
            break;
        case WXK_UP:
        case WXK_NUMPAD_UP:
            // From -1, with no row chosen yet, Up asks for row -2 and Down for row 0; both end at
            // row 0.
            selectClamped(current - 1);
            break;
        case WXK_DOWN:
        case WXK_NUMPAD_DOWN:
            selectClamped(current + 1);
            break;
        case WXK_PAGEUP:
        case WXK_NUMPAD_PAGEUP:
            selectClamped(current - page);
            break;
        case WXK_PAGEDOWN:
        case WXK_NUMPAD_PAGEDOWN:
            selectClamped(current + page);
            break;
        case WXK_HOME:
        case WXK_NUMPAD_HOME:
            selectClamped(0);
            break;
        case WXK_END:
        case WXK_NUMPAD_END:
            selectClamped(itemCount() - 1);
            break;
        default:
            break;
    }
}

int ScrolledMenuPanel::rowAt(wxPoint position) const {
    const int row = (position.y + viewOriginPixels().y) / rowHeight;
    return row >= 0 && row < itemCount() ? row : -1;
}

void ScrolledMenuPanel::setMouseRow(int row) {
    // A pointer that leaves the rows clears the highlight but not `current`, so the arrow keys go
    // on from the last row.
    if (row >= 0) current = row;
    highlight(row);
}

void ScrolledMenuPanel::selectClamped(int row) {
    if (items.empty()) return;
    current = std::clamp(row, 0, itemCount() - 1);
    highlight(current);
    scrollTo(current);
}

void ScrolledMenuPanel::highlight(int row) {
    if (row == highlighted) return;
    highlighted = row;
    Refresh();
}

void ScrolledMenuPanel::scrollTo(int row) {
    const int height = GetClientSize().y;
    const int viewTop = viewOriginPixels().y;
    const int needed = std::min(rowHeight, height);
    const int rowTop = row * rowHeight;
    if (rowTop >= viewTop && rowTop + needed - 1 <= viewTop + height) return;
    const int up = rowTop - viewTop;
    // The second `needed`, less 1, rounds the way down up to a whole row. With rows of 24 pixels
    // and a view of 240 at the top, row 10 starts at 240: `up` is 240, `down` is 47, and 47 / 24
    // scrolls to row 1, which makes row 10 the last one in view.
    const int down = rowTop + 2 * needed - viewTop - height - 1;
    Scroll(-1, (viewTop + (std::abs(up) <= std::abs(down) ? up : down)) / rowHeight);
}

void ScrolledMenuPanel::activate(int row) {
    if (row < 0 || !items[row].action) return;
    const quor::GuardedPtr<ScrolledMenu> owner(menu);
    const auto action = items[row].action; // a copy, as the action may destroy the menu
    // From here on, only local variables are used, as the action may have destroyed this panel
    // along with the menu.
    action();
    if (owner) owner->dismiss();
}

void ScrolledMenuPanel::onPaint() {
    wxAutoBufferedPaintDC dc(this);
    const int height = GetClientSize().y;
    dc.SetBackground(systemColour(wxSYS_COLOUR_MENU));
    dc.Clear();
    // Drawn before DoPrepareDC shifts the origin, so the lines span the view and don't scroll with
    // the rows.
    paintSeparator(dc, height);
    DoPrepareDC(dc);
    dc.SetFont(GetFont());
    dc.SetTextForeground(systemColour(wxSYS_COLOUR_MENUTEXT));
    const int first = viewOriginPixels().y / rowHeight;
    // The division drops a part of a row, and the view may begin inside a row; two more rows cover
    // both ends.
    const int end = std::min(itemCount(), first + height / rowHeight + 2);
    for (int row = first; row < end; ++row) paintRow(dc, row);
}

void ScrolledMenuPanel::paintRow(wxDC& dc, int row) const {
    const auto& item = items[row];
    const int top = row * rowHeight;
    if (row == highlighted) {
        highlightFrame().draw(dc, {2, top + 1, GetClientSize().x - 4, rowHeight - 3});
    }
    if (item.bitmap.IsOk()) {
        const auto size = item.bitmap.GetLogicalSize();
        dc.DrawBitmap(item.bitmap, (iconColumn - size.x) / 2 + 1, top + (rowHeight - size.y) / 2, true);
    }
    dc.DrawText(item.text, iconColumn + textGap, top + (rowHeight - dc.GetCharHeight()) / 2);
}

} // namespace qwx
