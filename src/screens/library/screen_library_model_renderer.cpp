/*
 * Paints a library row as a tile, from back to front: background, frames, picture, text, and a
 * grey veil if the page is disabled. The row on display is first translated to a row of the
 * underlying `ScreenLibraryModel`, as the grid may show a sorted or filtered model on top of it.
 * `ScreenLibraryTileLayout` derives the places from the cell alone, and the drawing methods share
 * it. Colours and fonts set on the device context are restored by scoped changers.
 */
#include "screens/library/screen_library_model_renderer.h"

#include <algorithm>

#include <wx/dc.h>

#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "screens/library/screen_library_model.h"
#include "setup/tags/tag_list.h"
#include "widgets/graphics/colour_maths.h"
#include "widgets/graphics/display_scale.h"
#include "widgets/graphics/elide.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/windows/heading_style.h"

namespace {

// Only the first line of a text is drawn, shortened with an ellipsis to the width.
void drawTileLine(wxDC& dc, const quor::String& text, const wxRect& line) {
    dc.DrawText(qwx::ellipsizeEnd(text.BeforeFirst('\n'), line.width, dc), line.GetPosition());
}

void fillTileRect(wxDC& dc, const wxRect& area, const wxBrush& brush, const wxPen& pen = *wxTRANSPARENT_PEN) {
    const wxDCBrushChanger filling(dc, brush);
    const wxDCPenChanger outline(dc, pen);
    dc.DrawRectangle(area);
}

} // namespace

ScreenLibraryTileLayout::ScreenLibraryTileLayout(const wxRect& cell) : isCompact(cell.height < 50) {
    constexpr int margin = 10;
    const int inset = isCompact ? 2 : margin;
    tile = wxRect(cell).Deflate(inset);
    // In a cell of 400 x 100 at the origin, the tile is 380 x 80 at (10, 10) and the picture
    // starts at (20, 20) with a height of 60.
    textArea = thumbnail = wxRect(tile).Deflate(inset);
    // Has the proportions of an 800 x 480 screen: a height of 60 gives a width of 100.
    thumbnail.width = thumbnail.height * 800 / 480;
    thumbnailFrame = wxRect(thumbnail).Inflate(inset);
    // Continues the example: the text starts at 20 + 100 + 9 + 10 = 139, and its width is 360 -
    // 130 = 230.
    textArea.x += thumbnail.width + margin - 1 + inset;
    textArea.width -= thumbnail.width + margin + 2 * inset;
}

ScreenLibraryModelRenderer::ScreenLibraryModelRenderer()
    : starFilled(FindThemedPng("star-filled")),
      starBorder(FindThemedPng("star-border")),
      events(FindThemedPng("events")) {}

void ScreenLibraryModelRenderer::draw(qwx::GridCellRenderInfo& info) {
    wxDC& dc = *info.dc;
    // Set before the frames are drawn, because `drawFrames` mixes its edge colours from it.
    info.backgroundColour = info.grid->look.backgroundColour();
    fillTileRect(dc, info.bounds, info.backgroundColour);

    quor::Model* const shown = info.grid->model();
    // If the grid shows another kind of model, the cast gives null and only the background is
    // painted.
    const auto* const model = shown ? dynamic_cast<ScreenLibraryModel*>(shown->rootModel()) : nullptr;
    if (!model || info.row < 0) return;
    const ScreenLibraryItem::Pointer item = model->itemAt(shown->rootIndexAt(info.row, info.column).row());
    if (!item) return;

    constexpr int leastTextWidth = 16;
    const ScreenLibraryTileLayout layout(info.cell);
    const wxDCClipper clipper(dc, info.cell);
    drawFrames(info, layout);
    drawThumbnail(dc, layout.thumbnail, *item);
    if (layout.textArea.width > leastTextWidth) drawTileText(info, layout, *item);
    // Half transparent, so it has to come last to dim picture and text as well.
    if (!item->info().isEnabled) fillTileRect(dc, layout.tile, wxColour(127, 127, 127, 127));
}

void ScreenLibraryModelRenderer::drawFrames(const qwx::GridCellRenderInfo& info,
                                            const ScreenLibraryTileLayout& layout) const {
    wxDC& dc = *info.dc;
    const wxRect& tile = layout.tile;
    const wxPen edge(qwx::mixColours(info.backgroundColour, *wxBLACK, 0.15));
    const wxPen faintEdge(qwx::mixColours(info.backgroundColour, *wxBLACK, 0.05));
    const bool isSelected = info.state.has(qwx::CellState::Selected);
    // The system's highlight colour marks the edge only while the grid has the focus; otherwise a
    // selected tile gets a plain edge.
    const bool hasKeyboard = isSelected && info.grid->isFocusInside();
    fillTileRect(dc, tile, (isSelected ? highlightColour : tileColour).toWx(),
                 hasKeyboard  ? wxPen(qwx::systemColour(wxSYS_COLOUR_HIGHLIGHT))
                 : isSelected ? edge
                              : faintEdge);
    // A line just below the tile, one unit shorter at both ends, which looks like a shadow.
    fillTileRect(dc, {tile.x + 1, tile.y + tile.height, tile.width - 2, 1}, edge.GetColour());
    fillTileRect(dc, layout.thumbnailFrame, thumbnailColour.toWx(), edge);
}

void ScreenLibraryModelRenderer::drawThumbnail(wxDC& dc, const wxRect& area, ScreenLibraryItem& item) const {
    if (area.IsEmpty()) return;
    // Requests device pixels: at 150 percent, an area of 100 x 60 asks for 150 x 90.
    wxBitmap picture = item.getThumbnail(area.GetSize() * qwx::dcScalePercent(dc) / 100);
    if (!picture.IsOk()) {
        const wxDCTextColourChanger colour(dc, thumbnailTextColour);
        dc.DrawLabel(quor::translate(item.isPictureDamaged() ? "[damaged]" : "[loading]"), area,
                     wxALIGN_CENTRE);
        return;
    }
    // On a scaled monitor, the picture has more pixels than the area has units.
    const double scale =
        std::max(double(picture.GetHeight()) / area.height, double(picture.GetWidth() - 1) / area.width);
    // A picture of 150 x 90 in an area of 100 x 60 gets the factor 1.5. One pixel of excess width,
    // which rounding can cause, doesn't count, and a smaller picture is centred without being
    // enlarged.
    if (scale > 1) picture.SetScaleFactor(scale);
    const wxRect place = wxRect(picture.GetLogicalSize()).CentreIn(area);
    fillTileRect(dc, place, *wxBLACK);
    dc.DrawBitmap(picture, place.GetPosition());
}

void ScreenLibraryModelRenderer::drawHeading(const qwx::GridCellRenderInfo& info, wxRect line,
                                             const ScreenLibraryItem& item) const {
    if (showsEventsMarker) {
        const wxSize size = events.bitmapSize(info.grid);
        // The space is reserved even if the page has no events, so that all names have the same
        // width. A sign of 16 units takes 18.
        line.width -= size.x + size.x / 8;
        if (item.info().hasEvents) info.dc->DrawBitmap(events.getBitmap(info.grid), line.GetRight(), line.y);
    }
    drawTileLine(*info.dc, item.name(), line);
}

void ScreenLibraryModelRenderer::drawTileText(const qwx::GridCellRenderInfo& info,
                                              const ScreenLibraryTileLayout& layout,
                                              const ScreenLibraryItem& item) const {
    wxDC& dc = *info.dc;
    const wxDCTextColourChanger colour(dc, textColour);
    wxRect line = layout.textArea;
    if (layout.isCompact) {
        // Centres the single line: in a height of 32, text of height 16 moves down by 8.
        line.y += (line.height - dc.GetCharHeight()) / 2;
        return drawHeading(info, line, item);
    }

    constexpr int gap = 5;
    // Hands out the current line and moves on to the next. The height comes from the font set at
    // the time of the call, so a font must be selected before its line is taken.
    const auto nextLine = [&] {
        line.height = dc.GetCharHeight();
        const wxRect taken = line;
        line.y += line.height + gap;
        return taken;
    };
    const wxWindow& host = *info.grid->GetParent(); // the grid's own font may be small
    const wxDCFontChanger font(dc, qwx::mainInstructionFont(host));
    dc.SetTextForeground(headingColour);
    drawHeading(info, nextLine(), item);

    // From here on, lines are measured and drawn in the normal font; `font` restores the former
    // one at the end.
    dc.SetFont(host.GetFont());
    dc.SetTextForeground(textColour);
    if (showsFileDetails) {
        dc.DrawText(qwx::shortenPath(item.sourcePath(), line.width, dc), nextLine().GetPosition());
        // An unknown time still takes up a line, which keeps the tags at the same height in all
        // tiles.
        drawTileLine(dc, item.modifiedTime() ? quor::fileTimeText(item.modifiedTime()) : "", nextLine());
    }
    // A copy, so that the indent for the star doesn't shift the comment below.
    wxRect tags = nextLine();
    const qwx::Icon& star = item.info().isFavourite ? starFilled : starBorder;
    const wxSize size = star.bitmapSize(info.grid);
    dc.DrawBitmap(star.getBitmap(info.grid), tags.x, tags.y + (tags.height - size.y) / 2);
    // Leaves a quarter of the star's width as a gap: a star of 16 units moves the tags by 20.
    tags.x += size.x * 5 / 4;
    tags.width -= size.x * 5 / 4;
    drawTileLine(dc, tagsSummaryText(item.info().tags), tags);
    drawTileLine(dc, item.info().comment, nextLine());
}
