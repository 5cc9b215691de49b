#pragma once

#include "widgets/windows/panel.h"

namespace qwx {
class ImageWidget;
}

/// A strip with a button that locks and unlocks the layout. While the layout is locked, the strip also shows
/// a notice, and a link to unlock it. The owner has to call `setLocked` when the lock changes.
class LayoutLockedWarning final : public qwx::Panel {
  public:
    explicit LayoutLockedWarning(wxWindow* parent);

    void setLocked(bool isLocked);

  private:
    qwx::Panel* const lockButton;
    qwx::ImageWidget* const image;
    wxSizer* notice;
};
