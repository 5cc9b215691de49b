#pragma once

#include "widgets/windows/panel.h"

namespace qwx {
class ImageWidget;
}

/// A button that locks and unlocks the layout. While it is locked, the strip says so and offers a link to
/// unlock it. Its owner tells it of the lock.
class LayoutLockedWarning final : public qwx::Panel {
  public:
    explicit LayoutLockedWarning(wxWindow* parent);

    void setLocked(bool isLocked);

  private:
    qwx::Panel* const lockButton;
    qwx::ImageWidget* const image;
    wxSizer* notice;
};
