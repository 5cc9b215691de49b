/*
 * Converts the toolkit's scale factors to whole percentages, rounded to the nearest, so that 1.25
 * becomes 125; with neither a window nor a top window, the result is 100.
 */
#include "widgets/graphics/display_scale.h"

#include <cmath>

#include <wx/app.h>
#include <wx/dc.h>
#include <wx/window.h>

namespace qwx {

namespace {

int toPercent(double factor) {
    return static_cast<int>(std::lround(factor * 100));
}

} // namespace

int dpiScalePercent(const wxWindow* window) {
    if (!window && wxTheApp) window = wxTheApp->GetTopWindow();
    return window ? toPercent(window->GetContentScaleFactor()) : 100;
}

int dcScalePercent(const wxDC& dc) {
    return toPercent(dc.GetContentScaleFactor());
}

} // namespace qwx
