#pragma once

#include <wx/bitmap.h>

#include "setup/sensors/colour_gradient.h"
#include "widgets/windows/panel.h"

/// A strip with a gradient's colours from position 0 at the left to 1 at the right, whatever its range.
class ColourMapPreviewPanel final : public qwx::Panel {
  public:
    /// The least height in dialogs.
    static constexpr int dialogHeight = 48;

    explicit ColourMapPreviewPanel(wxWindow* parent, long style = 0);

    void setGradient(const ColourGradient& shown);

  private:
    void paint();

    ColourGradient gradient;
    wxBitmap strip; // null when it must be made again
};
