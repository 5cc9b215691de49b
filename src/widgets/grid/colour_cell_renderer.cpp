/*
 * Lets a function from the caller choose a cell's colour, and draws it as a black-framed box, 20
 * pixels wide.
 */
#include "widgets/grid/colour_cell_renderer.h"

#include <wx/dc.h>

#include "widgets/graphics/smart_colour.h"

namespace qwx {

GridCellPicture ColourGridCellRenderer::pictureOf(const GridCellRenderInfo& info) const {
    const std::optional<quor::ColourRgba> colour = source(info);
    if (!colour) return {};
    // The drawing function keeps a copy of the colour, as it outlives this call.
    return {{20, 0}, [colour = toWxColour(*colour)](wxDC& dc, const wxRect& area) {
                dc.SetPen(*wxBLACK_PEN);
                dc.SetBrush(wxBrush(colour));
                dc.DrawRectangle(area);
            }};
}

} // namespace qwx
