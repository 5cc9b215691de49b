#pragma once

#include "widgets/buttons/button.h"

namespace qwx {

/// A button that consists of an icon only. It may have other icons while it is hovered or pressed.
///
/// A click emits `clicked` if somebody is connected. Otherwise it sends `wxEVT_BUTTON`.
class BitmapButton : public ButtonBase {
  public:
    BitmapButton(wxWindow* parent, const Icon& icon);

    /// Sets the icon of the hovered button. If it is empty, the normal icon is shown.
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

/// A button whose effect lasts while it is held down.
class MomentaryBitmapButton final : public BitmapButton {
  public:
    using BitmapButton::BitmapButton;

    const quor::Signal<bool> pressedChanged;

    bool isPressed() const { return isHeld(); }

  private:
    void heldChanged(bool held) override { pressedChanged.emit(held); }
};

} // namespace qwx
