/*
 * Lets a function from the caller choose a cell's gradient, and draws a copy of it as a
 * black-framed swatch, 20 pixels wide.
 */
#include "widgets/grid/gradient_cell_renderer.h"

#include <wx/dc.h>

namespace qwx {

GridCellPicture GradientGridCellRenderer::pictureOf(const GridCellRenderInfo& info) const {
    const std::optional<Gradient> gradient = source(info);
    if (!gradient) return {};
    return {{20, 0}, [gradient = *gradient](wxDC& dc, const wxRect& area) {
                drawGradientSwatch(dc, area, gradient, *wxBLACK);
            }};
}

} // namespace qwx
