#pragma once

#include <wx/gdicmn.h>

class wxDC;
class wxWindow;

namespace qwx {

/// Returns how many pixels the window's display has for 100 units of length. Without a window, the program's
/// top window is used. Only needed for bitmaps, as all other lengths are in units.
int dpiScalePercent(const wxWindow* window = nullptr);
int dcScalePercent(const wxDC& dc);

/// The gap around and between the parts of a form.
constexpr int defaultBorder() {
    return 5;
}

} // namespace qwx
