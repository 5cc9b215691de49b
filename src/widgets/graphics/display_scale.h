#pragma once

#include <wx/gdicmn.h>

class wxDC;
class wxWindow;

namespace qwx {

/// How many pixels the display has for 100 units of length in the window; without one, in the program's top
/// window. Lengths never need it, only the pixels of a bitmap, which then gets the scale factor.
int dpiScalePercent(const wxWindow* window = nullptr);
int dcScalePercent(const wxDC& dc);

/// The gap around and between the parts of a form.
constexpr int defaultBorder(const wxWindow* = nullptr) {
    return 5;
}

} // namespace qwx
