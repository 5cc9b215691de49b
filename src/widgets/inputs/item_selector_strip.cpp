/*
 * Lays out equally wide cells in a row, paints them, and changes their selection by mouse,
 * keyboard or program. Every change of the selection goes through selectWhere(), which repaints
 * and emits at most once per call. The mouse works with `hovered`, from which a drag walks to the
 * pointer, and the keyboard with `current`, which a press also moves. Slots run in the middle of a
 * drag and may destroy the strip, so code after an emission must not rely on it without a guard.
 */
#include "widgets/inputs/item_selector_strip.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include <wx/dcbuffer.h>

#include "widgets/graphics/colour_maths.h"

namespace qwx {

namespace {

constexpr int border = 1;

} // namespace

ItemSelectorStrip::ItemSelectorStrip(wxWindow* parent) : Panel(parent, wxBORDER_NONE, "itemSelectorStrip") {
    SetBackgroundStyle(wxBG_STYLE_PAINT);
    setFocusRule(FocusRule::Accepts);
    setFocusBorder(true);
    Bind(wxEVT_LEFT_DOWN, &ItemSelectorStrip::onPress, this);
    // The second press of a double click arrives as this event instead of a button-down, so
    // without it fast clicks would switch a cell only every other time.
    Bind(wxEVT_LEFT_DCLICK, &ItemSelectorStrip::onPress, this);
    Bind(wxEVT_LEFT_UP, [this](wxMouseEvent& event) {
        event.Skip();
        endDrag();
    });
    Bind(wxEVT_MOUSE_CAPTURE_LOST, [this](wxMouseCaptureLostEvent&) { endDrag(); });
    for (const auto& type : {wxEVT_MOTION, wxEVT_ENTER_WINDOW, wxEVT_LEAVE_WINDOW})
        Bind(type, &ItemSelectorStrip::onMove, this);
    Bind(wxEVT_KEY_DOWN, &ItemSelectorStrip::onKeyDown, this);
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) {
        wxAutoBufferedPaintDC dc(this);
        paint(dc);
    });
}

void ItemSelectorStrip::addItem(Item item) {
    cells.push_back(std::move(item));
    measure();
}

// Gives all cells the width of the longest text, so that cellAt() can find a cell by a division.
// With a text width of 30 and a character height of 16, a cell is 30 + 16 + 1 + 2 = 49 wide, and
// three cells need 3 * 49 + 1 = 148.
void ItemSelectorStrip::measure() {
    const int marginX = GetCharHeight();
    const int marginY = 2 * GetCharWidth() / 3;
    int textWidth = 0;
    for (const Item& item : cells) textWidth = std::max(textWidth, GetTextExtent(item.text).x);
    cellWidth = textWidth + marginX + border + 2;
    const int height = GetCharHeight() + 2 * (marginY + border);
    SetMinSize({static_cast<int>(cells.size()) * cellWidth + border, height});
    SetMaxSize({wxDefaultCoord, height});
    SetInitialSize(GetMinSize());
}

std::vector<ItemSelectorStrip::Item> ItemSelectorStrip::selectedItems() const {
    std::vector<Item> selected;
    std::ranges::copy_if(cells, std::back_inserter(selected), &Item::selected);
    return selected;
}

int ItemSelectorStrip::firstSelectedIndex() const {
    const auto first = std::ranges::find_if(cells, &Item::selected);
    return first == cells.end() ? -1 : static_cast<int>(first - cells.begin());
}

void ItemSelectorStrip::selectWhere(const std::function<bool(int index)>& isSelected) {
    bool isChanged = false;
    for (int index = 0; index < static_cast<int>(cells.size()); ++index) {
        // Asks before the cell is changed, so a predicate may read the cell's old state.
        const bool selected = isSelected(index);
        isChanged |= std::exchange(cells[index].selected, selected) != selected;
    }
    if (!isChanged) return;
    Refresh();
    // Comes last, when all cells have their new state.
    selectionChanged.emit();
}

void ItemSelectorStrip::setSingleSelection() {
    singleSelection = true;
    // If nothing is selected, the index is -1 and nothing gets selected.
    selectOnly(firstSelectedIndex());
}

void ItemSelectorStrip::setSelected(int index, bool selected) {
    if (!isValid(index) || (singleSelection && !selected)) return;
    selectWhere([&](int each) {
        if (each == index) return selected;
        // The other cells keep their state, or lose the selection if only one may have it.
        return !singleSelection && cells[each].selected;
    });
}

bool ItemSelectorStrip::toggle(int index) {
    if (!isValid(index)) return false;
    // With single selection, toggling a selected cell leaves it selected, like a radio button.
    const bool selected = singleSelection || !cells[index].selected;
    setSelected(index, selected);
    return selected;
}

void ItemSelectorStrip::selectOnly(int index) {
    selectWhere([index](int each) { return each == index; });
}

void ItemSelectorStrip::selectValues(const std::vector<quor::Variant>& values) {
    selectWhere([&](int each) { return std::ranges::find(values, cells[each].value) != values.end(); });
}

void ItemSelectorStrip::selectValue(const quor::Variant& value) {
    if (!singleSelection)
        return selectWhere([&](int each) { return cells[each].selected || cells[each].value == value; });
    const auto found = std::ranges::find_if(cells, [&](const auto& cell) { return cell.value == value; });
    // With single selection, an unknown value leaves the old choice in place.
    if (found != cells.end()) selectOnly(static_cast<int>(found - cells.begin()));
}

int ItemSelectorStrip::cellAt(int x) const {
    // The check for negative places is needed because division rounds towards zero: -5 / 49 would
    // hit cell 0. With three cells of 49, x = 100 gives cell 2, and the last border pixel at 147
    // gives 3, which is no cell.
    const int index = x < 0 ? -1 : x / cellWidth;
    return isValid(index) ? index : -1;
}

void ItemSelectorStrip::setHovered(int index) {
    if (std::exchange(hovered, index) == index) return;
    SetToolTip(isValid(index) ? cells[index].toolTip : quor::String());
    Refresh();
}

void ItemSelectorStrip::onPress(wxMouseEvent& event) {
    SetFocus();
    const int index = cellAt(event.GetX());
    if (index < 0) return;
    // A drag starts from the hovered cell, so this must be the pressed one before any motion
    // arrives.
    setHovered(index);
    current = index;
    dragging = true;
    // Read before toggle() changes the cell. A drag that starts on a selected cell thus deselects
    // all cells it reaches, unless the selection is single.
    dragState = singleSelection || !cells[index].selected;
    if (!HasCapture()) CaptureMouse();
    toggle(index);
}

void ItemSelectorStrip::onMove(wxMouseEvent& event) {
    event.Skip();
    if (dragging) {
        const int last = static_cast<int>(cells.size()) - 1;
        // While the mouse is captured, the pointer may be outside the strip, and then counts as
        // being on the first or last cell. A drag starts only on a cell, so `last` is at least 0.
        dragTo(std::clamp(event.GetX() / cellWidth, 0, last));
    } else {
        setHovered(event.Leaving() ? -1 : cellAt(event.GetX()));
    }
}

/// Drags to a cell, and also changes the cells that a fast pointer has skipped.
void ItemSelectorStrip::dragTo(int index) {
    const quor::Guard self(this);
    while (self.isAlive() && hovered != index) {
        // Going from cell 1 to 4 visits 2, 3 and 4. With single selection it jumps straight to 4,
        // so the cells between aren't chosen and emitted on the way.
        setHovered(singleSelection ? index : hovered + (index > hovered ? 1 : -1));
        setSelected(hovered, dragState);
    }
}

void ItemSelectorStrip::endDrag() {
    dragging = false;
    if (HasCapture()) ReleaseMouse();
}

void ItemSelectorStrip::onKeyDown(wxKeyEvent& event) {
    if (event.HasAnyModifiers()) return event.Skip();
    switch (event.GetKeyCode()) {
        case WXK_RETURN:
        case WXK_NUMPAD_ENTER:
        case WXK_SPACE:
            // Without a current cell, this makes the first one current. In an empty strip it stays
            // -1, which toggle() ignores.
            if (current < 0) moveCurrent(1);
            toggle(current);
            break;
        case WXK_LEFT:
        case WXK_NUMPAD_LEFT:
            // At the end of the row, the arrow key moves the focus to the neighbouring control
            // instead.
            if (!moveCurrent(-1)) Navigate(wxNavigationKeyEvent::IsBackward);
            break;
        case WXK_RIGHT:
        case WXK_NUMPAD_RIGHT:
            if (!moveCurrent(1)) Navigate(wxNavigationKeyEvent::IsForward);
            break;
        default:
            event.Skip();
    }
}

bool ItemSelectorStrip::moveCurrent(int step) {
    // The first arrow key goes to cell 0, whatever its direction.
    const int next = current < 0 ? 0 : current + step;
    if (!isValid(next)) return false;
    current = next;
    Refresh();
    return true;
}

void ItemSelectorStrip::paint(wxDC& dc) const {
    dc.SetFont(GetFont());
    dc.SetBackground(GetBackgroundColour());
    dc.Clear();
    for (int index = 0; index < static_cast<int>(cells.size()); ++index) paintCell(dc, index);

    const wxColour background = GetBackgroundColour();
    const wxColour frame = systemColour(isFocused() ? wxSYS_COLOUR_HIGHLIGHT : wxSYS_COLOUR_BTNSHADOW);
    // The frames are drawn over the finished cells, so they must not be filled.
    dc.SetBrush(*wxTRANSPARENT_BRUSH);
    dc.SetPen(IsEnabled() ? frame : mixColours(frame, background, 0.5));
    dc.DrawRectangle(GetClientSize());
    if (!isFocused() || !isValid(current)) return;
    dc.SetPen(GetForegroundColour());
    dc.DrawRectangle(current * cellWidth, 0, cellWidth + border, GetClientSize().y);
}

void ItemSelectorStrip::paintCell(wxDC& dc, int index) const {
    const Item& item = cells[index];
    const wxColour background = GetBackgroundColour();
    const wxColour highlight = systemColour(wxSYS_COLOUR_HIGHLIGHT);
    const wxColour hot = systemColour(wxSYS_COLOUR_BTNHIGHLIGHT);
    wxColour fill = item.selected ? highlight : background;
    if (!IsEnabled()) {
        fill = mixColours(fill, background, 0.5);
    } else if (index == hovered) {
        fill = item.selected ? mixColours(highlight, hot, 0.5) : hot;
    }
    // Each cell is one border wider than its step, so neighbours share a line instead of showing a
    // double one.
    const wxRect area(index * cellWidth, 0, cellWidth + border, GetClientSize().y);
    dc.SetPen(systemColour(wxSYS_COLOUR_BTNSHADOW));
    dc.SetBrush(fill);
    dc.DrawRectangle(area);
    // Chosen for the final fill, as hovering changes the background of a selected cell.
    const wxColour text = item.selected ? readableColourOn(fill) : GetForegroundColour();
    dc.SetTextForeground(IsEnabled() ? text : systemColour(wxSYS_COLOUR_GRAYTEXT));
    dc.DrawLabel(item.text, area, wxALIGN_CENTRE);
}

} // namespace qwx
