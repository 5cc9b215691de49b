#include "widgets/grid/cell_renderer.h"

#include <wx/dc.h>
#include <wx/renderer.h>
#include <wx/window.h>

#include "widgets/grid/abstract_grid.h"

namespace qwx {

namespace {

constexpr int padding = 2;
/// Beside a check box, and beside the text when a column is made as wide as its texts.
constexpr int sideGap = 5;

int alignmentFlags(const AbstractGrid& grid, int column) {
    constexpr int horizontal[]{wxALIGN_LEFT, wxALIGN_CENTRE_HORIZONTAL, wxALIGN_RIGHT};
    constexpr int vertical[]{wxALIGN_TOP, wxALIGN_CENTRE_VERTICAL, wxALIGN_BOTTOM};
    return horizontal[grid.columnAlignment(column)] | vertical[grid.verticalAlignment()];
}

void drawCheckBox(GridCellRenderInfo& info, const wxRect& box) {
    int flags = info.state & CellState::Checked        ? int(wxCONTROL_CHECKED)
                : info.state & CellState::Undetermined ? int(wxCONTROL_UNDETERMINED)
                                                       : 0;
    if (info.state & CellState::Current) flags |= wxCONTROL_CURRENT;
    if (info.state & CellState::Disabled) flags |= wxCONTROL_DISABLED;
    wxRendererNative::Get().DrawCheckBox(info.grid, *info.dc, box, flags);
}

} // namespace

quor::ModelIndex GridCellRenderInfo::index() const {
    return grid->indexOf(row, column);
}

void DefaultGridCellRenderer::prepare(GridCellRenderInfo& info) const {
    info.text = info.grid->cellText(info.row, info.column);
    const auto colours = info.grid->cellColours(info);
    info.backgroundColour = colours.background;
    info.textColour = colours.text;
    info.dc->SetTextForeground(info.textColour);
}

void DefaultGridCellRenderer::draw(GridCellRenderInfo& info) {
    prepare(info);
    drawParts(info, Paddings | Background | Text);
}

void DefaultGridCellRenderer::drawParts(GridCellRenderInfo& info, int parts) {
    auto& dc = *info.dc;
    if (parts & Paddings) info.content.Deflate(padding);
    if (parts & Background) {
        dc.SetPen(*wxTRANSPARENT_PEN);
        dc.SetBrush(wxBrush(info.backgroundColour));
        dc.DrawRectangle(info.bounds);
        if (info.state & CellState::CheckBox) {
            const wxRect box = expanderRect(info.bounds, info.grid->columnAlignment(info.column), *info.grid);
            drawCheckBox(info, box);
            info.content.x += box.width + 2 * sideGap;
            info.content.width -= box.width + 2 * sideGap;
        }
    }
    if (parts & Text) {
        const wxDCClipper clipper(dc, info.content);
        const bool isWrapped = info.grid->isWrappedColumn(info.column);
        dc.DrawLabel(isWrapped ? info.grid->wrappedText(info) : info.text, info.content,
                     alignmentFlags(*info.grid, info.column));
    }
}

int DefaultGridCellRenderer::preferredHeight(const wxWindow& window) const {
    return window.GetCharHeight() + 2 * padding;
}

int DefaultGridCellRenderer::preferredWidth(GridCellRenderInfo& info) const {
    return preferredSize(info).x + 2 * sideGap;
}

wxSize DefaultGridCellRenderer::preferredSize(GridCellRenderInfo& info) const {
    return info.dc->GetTextExtent(info.text) + wxSize(2 * padding, 2 * padding);
}

wxRect DefaultGridCellRenderer::cellRect(const wxRect&, GridCellRenderInfo& info) const {
    return info.content;
}

wxRect DefaultGridCellRenderer::expanderRect(const wxRect& cell, int alignment,
                                             const wxWindow& window) const {
    const wxSize size = wxRendererNative::Get().GetCheckBoxSize(const_cast<wxWindow*>(&window));
    wxRect room = cell;
    if (alignment != 1) {
        room.x += sideGap;
        room.width = size.x;
    }
    return wxRect(size).CentreIn(room);
}

} // namespace qwx
