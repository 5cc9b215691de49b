/*
 * Estimates a point size from the height and steps down until a digit fits or 4 points are
 * reached; the dc keeps the last font tried.
 */
#include "widgets/graphics/font_fitting.h"

#include <wx/dc.h>

namespace qwx {

wxFont fitFontToHeight(wxFont font, int height, wxDC& dc) {
    constexpr int pointsPerInch = 72;
    constexpr int smallest = 4;
    // For 20 pixels at 96 per inch this gives 15 + 3 = 18, so the loop tries 17 first.
    int points = height * pointsPerInch / dc.GetPPI().y + 3;
    int measured = 0;
    do {
        font.SetPointSize(--points);
        dc.SetFont(font);
        measured = dc.GetTextExtent(wxS("8")).y;
    } while (points > smallest && (measured == 0 || measured > height));
    return font;
}

} // namespace qwx
