#pragma once

#include <wx/bitmap.h>

#include "setup/sensors/colour_gradient.h"
#include "widgets/windows/panel.h"

/// A strip that shows a gradient's colours from position 0 at the left to 1 at the right.
class ColourMapPreviewPanel final : public qwx::Panel {
  public:
    /// The minimum height in dialogs.
    static constexpr int dialogHeight = 48;

    explicit ColourMapPreviewPanel(wxWindow* parent);

    void setGradient(const ColourGradient& shown);

  private:
    void paint();

    ColourGradient gradient;
    wxBitmap strip; // null when it must be made again
};
