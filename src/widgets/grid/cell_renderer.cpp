#include "widgets/grid/cell_renderer.h"

#include <algorithm>

#include <wx/dc.h>
#include <wx/renderer.h>
#include <wx/window.h>

#include "widgets/graphics/elide.h"
#include "widgets/grid/abstract_grid.h"

namespace qwx {

namespace {

constexpr int padding = 2;
/// The gap beside a check box, and beside the text in `preferredWidth`.
constexpr int sideGap = 5;

wxSize checkBoxSize(const AbstractGrid& grid) {
    return wxRendererNative::Get().GetCheckBoxSize(const_cast<AbstractGrid*>(&grid));
}

void drawCheckBox(GridCellRenderInfo& info, const wxRect& box) {
    int flags = info.state.has(CellState::Checked)        ? int(wxCONTROL_CHECKED)
                : info.state.has(CellState::Undetermined) ? int(wxCONTROL_UNDETERMINED)
                                                          : 0;
    if (info.state.has(CellState::Current)) flags |= wxCONTROL_CURRENT;
    if (info.state.has(CellState::Disabled) || !info.grid->IsEnabled()) flags |= wxCONTROL_DISABLED;
    wxRendererNative::Get().DrawCheckBox(info.grid, *info.dc, box, flags);
}

void takeFromLeft(wxRect& room, int width) {
    room.x += width;
    room.width = std::max(0, room.width - width);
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

void DefaultGridCellRenderer::drawDefault(GridCellRenderInfo& info) {
    prepare(info);
    drawParts(info, Paddings | Background | Text);
}

void DefaultGridCellRenderer::drawParts(GridCellRenderInfo& info, Parts parts) {
    if (parts.has(Paddings)) info.content.Deflate(padding);
    if (parts.has(Background)) drawBackground(info);
    if (parts.has(Text)) {
        drawAlignedText(info, info.grid->look.columnAlignment(info.column),
                        info.grid->look.verticalAlignment());
    }
}

void DefaultGridCellRenderer::drawBackground(GridCellRenderInfo& info) const {
    info.dc->SetPen(*wxTRANSPARENT_PEN);
    info.dc->SetBrush(wxBrush(info.backgroundColour));
    info.dc->DrawRectangle(info.bounds);
    if (info.state.has(CellState::CheckBox)) {
        const wxRect box = checkBoxRect(info);
        drawCheckBox(info, box);
        takeFromLeft(info.content, box.width + 2 * sideGap);
    }
    const GridCellPicture picture = pictureOf(info);
    if (!picture.draw) return;
    wxRect area = info.content;
    area.width = picture.size.x;
    takeFromLeft(info.content, picture.size.x + padding);
    picture.draw(*info.dc, area);
}

void DefaultGridCellRenderer::drawAlignedText(GridCellRenderInfo& info, quor::Alignment horizontal,
                                              quor::VerticalAlignment vertical) const {
    constexpr int horizontalFlags[]{wxALIGN_LEFT, wxALIGN_CENTRE_HORIZONTAL, wxALIGN_RIGHT};
    constexpr int verticalFlags[]{wxALIGN_TOP, wxALIGN_CENTRE_VERTICAL, wxALIGN_BOTTOM};
    auto& dc = *info.dc;
    // Uses the full height, as underscores may lie below the content in some font sizes.
    const wxRect room(info.content.x, info.bounds.y, info.content.width, info.bounds.height);
    const wxDCClipper clipper(dc, room);
    dc.SetTextForeground(info.textColour);
    wxDCFontChanger font(dc);
    if (info.bold) font.Set(dc.GetFont().Bold());
    const quor::String text = info.grid->isWrappedColumn(info.column) ? info.grid->wrappedText(info)
                              : info.grid->look.ellipsizes() ? ellipsizeEnd(info.text, info.content.width, dc)
                                                             : info.text;
    dc.DrawLabel(text, info.content, horizontalFlags[int(horizontal)] | verticalFlags[int(vertical)]);
}

int DefaultGridCellRenderer::preferredHeight(const wxWindow& window) const {
    return window.GetCharHeight() + 2 * padding;
}

int DefaultGridCellRenderer::preferredWidth(GridCellRenderInfo& info) const {
    return info.dc->GetTextExtent(info.text).x + 2 * padding + 2 * sideGap;
}

wxSize DefaultGridCellRenderer::preferredSize(GridCellRenderInfo& info) const {
    wxSize size = info.dc->GetTextExtent(info.text) + wxSize(2 * padding, 2 * padding);
    if (const GridCellPicture picture = pictureOf(info); picture.draw) {
        size.x += picture.size.x + padding;
        size.y = std::max(size.y, picture.size.y);
    }
    return size;
}

wxRect DefaultGridCellRenderer::editorRect(const GridCellRenderInfo& info) const {
    return info.content;
}

wxRect DefaultGridCellRenderer::checkBoxRect(const GridCellRenderInfo& info) const {
    const wxSize size = checkBoxSize(*info.grid);
    wxRect room = info.bounds;
    // In the middle, the check box would cover any other content.
    const bool isCentred = info.grid->look.columnAlignment(info.column) == quor::Alignment::Centre;
    if (!isCentred || !info.text.empty() || pictureOf(info).draw) {
        room.x += sideGap;
        room.width = size.x;
    }
    return wxRect(size).CentreIn(room);
}

} // namespace qwx
