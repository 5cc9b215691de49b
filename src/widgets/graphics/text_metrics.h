#pragma once

#include <wx/dcscreen.h>
#include <wx/settings.h>

#include "framework/base/string.h"

namespace qwx {

/// Measures texts without a window. The default font is that of the desktop.
class MeasureDc final : public wxScreenDC {
  public:
    explicit MeasureDc(const wxFont& font = wxSystemSettings::GetFont(wxSYS_DEFAULT_GUI_FONT)) {
        SetFont(font);
    }
};

/// Returns the height of a line of any text in the context's font.
int textLineHeight(const wxDC& dc);

/// The height of a line in the desktop's font.
int guiFontLineHeight();
/// The height of a field with one line of text.
int fieldHeight();
/// The height of a bar with one line of text, such as the tabs of docked windows.
int barHeight();
/// The gap between things that belong together.
constexpr int smallGap() {
    return 4;
}

} // namespace qwx
