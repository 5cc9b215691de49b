#pragma once

#include "widgets/buttons/button.h"

namespace qwx {

/// A button that is nothing but an icon, which may look different under the pointer and while it is pressed.
///
/// A click emits `clicked` when somebody listens there; otherwise it sends `wxEVT_BUTTON`.
class BitmapButton : public ButtonBase {
  public:
    BitmapButton(wxWindow* parent, const Icon& icon);

    /// An empty icon leaves the normal one in its place.
    void setHoverIcon(const Icon& icon);
    void setPressedIcon(const Icon& icon);

  protected:
    void setIcon(const Icon& icon);
    void activate() override;
    wxSize DoGetBestClientSize() const override { return normal.bitmapSize(this); }
    void paint(wxDC& dc) override;

  private:
    Icon currentIcon() const;

    ThemedColour background;
    Icon normal;
    Icon hover;
    Icon pressed;
};

/// A button for what lasts as long as it is held down.
class MomentaryBitmapButton final : public BitmapButton {
  public:
    using BitmapButton::BitmapButton;

    const quor::Signal<bool> pressedChanged;

    bool isPressed() const { return isHeld(); }

  private:
    void heldChanged(bool held) override { pressedChanged.emit(held); }
};

} // namespace qwx
