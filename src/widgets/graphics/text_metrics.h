#pragma once

#include <wx/dcscreen.h>
#include <wx/settings.h>

#include "framework/base/string.h"

namespace qwx {

/// Measures texts without a window, in the desktop's font unless another one is given.
class MeasureDc final : public wxScreenDC {
  public:
    explicit MeasureDc(const wxFont& font = wxSystemSettings::GetFont(wxSYS_DEFAULT_GUI_FONT)) {
        SetFont(font);
    }
};

/// The height of a line in the context's font, whatever stands in it.
int textLineHeight(const wxDC& dc);

/// The height of a line in the desktop's font, measured once.
int guiFontLineHeight();
/// The height of a field in which one line can be typed or chosen.
int fieldHeight();
/// The height of a bar with one line, such as the caption of a docked window.
int barHeight();
/// The gap between things that belong together.
constexpr int smallGap() {
    return 4;
}

} // namespace qwx
