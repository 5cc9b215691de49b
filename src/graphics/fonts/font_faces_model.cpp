/*
 * Draws each face name twice in one grid cell: first as a label in the toolkit's default face,
 * then as a sample in the named face. The constructor hooks drawRow into the first column and
 * feeds the sorted view from this model. drawRow derives both font sizes and the sample's position
 * from the cell's height and the label's width, and asks the virtual sampleFont for the face.
 */
#include "graphics/fonts/font_faces_model.h"

#include <algorithm>

#include <wx/dc.h>

#include "graphics/fonts/private_fonts.h"
#include "widgets/graphics/font_fitting.h"
#include "widgets/grid/model_traits_renderer.h"

namespace {

constexpr int faceRowPoints = 12;

/// Draws a text, and returns its width.
int drawInFaceRow(wxDC& dc, const quor::String& text, const wxFont& font, int height, const wxRect& row,
                  int x) {
    const wxDCFontChanger fitted(dc, qwx::fitFontToHeight(font, height, dc));
    const wxSize extent = dc.GetTextExtent(text);
    dc.DrawText(text, row.x + x, row.y + (row.height - extent.y) / 2);
    return extent.x;
}

} // namespace

FontFacesModel::FontFacesModel() {
    // The function keeps a pointer to this model, so it must not be called after the model is
    // gone.
    traits().columns.front().drawCell = [this](const quor::String& name,
                                               const quor::FieldTraitsDrawParams& params) {
        drawRow(name, params);
        return true;
    };
    byName.setSourceModel(this);
    byName.setSort(0, quor::ModelSortMode::Ascending);
}

std::optional<int> FontFacesModel::findRow(const quor::String& face) const {
    const auto found = std::ranges::find(rows(), face);
    return found == rows().end() ? std::nullopt : std::optional<int>(found - rows().begin());
}

wxFont FontFacesModel::sampleFont(int row) const {
    // The row isn't checked here, so it must exist. Any size will do, because drawInFaceRow fits
    // the font to the row.
    return wxFontInfo(faceRowPoints).FaceName(rows()[row]);
}

void FontFacesModel::replaceRows(std::deque<quor::String> names) {
    // Removes all rows first: otherwise a selected row would stay selected, though it may show another face.
    clear();
    assign(std::move(names));
}

void FontFacesModel::drawRow(const quor::String& name, const quor::FieldTraitsDrawParams& params) const {
    constexpr int margin = 2;
    params.renderer.prepare(params.info);
    params.renderer.drawParts(params.info, qwx::IGridCellRenderer::Background);
    const wxRect row = params.info.cell;
    const int room = row.height - 2 * margin;
    // A height of 4 or less leaves only the background. The check also keeps the divisor
    // row.height positive further down.
    if (room <= 0) return;
    sharePrivateFontsWithToolkit();
    wxDC& dc = *params.info.dc;
    // Long names would otherwise run into the neighbouring cells.
    const wxDCClipper clipper(dc, row);
    const wxDCTextColourChanger colour(dc, params.info.textColour);
    const int labelWidth = drawInFaceRow(dc, name, wxFontInfo(faceRowPoints), 4 * room / 5, row, margin);
    // Rounds up the samples' start, so that most samples are aligned below one another.
    const int earliest = std::max(labelWidth + 3 * margin - 1, row.width / 2);
    // With a height of 20, a width of 180 and a label of 100, the earliest start is 105, which is
    // rounded up to 120.
    const int start = (earliest + row.height - 1) / row.height * row.height;
    drawInFaceRow(dc, name, sampleFont(params.index.row()), room, row, start);
}
