/*
 * Draws a button from an icon alone and picks the icon anew at each paint from the enabled, pushed
 * and hovered states. The setters therefore only store an icon and ask for a repaint. The normal
 * icon alone determines the best size.
 */
#include "widgets/buttons/bitmap_button.h"

#include <wx/dc.h>
#include <wx/renderer.h>

namespace qwx {

BitmapButton::BitmapButton(wxWindow* parent, const Icon& icon)
    : ButtonBase(parent, {}, 0, wxID_ANY),
      background(SmartColour(wxSYS_COLOUR_BTNFACE),
                 [this](const wxColour& colour) { SetBackgroundColour(colour); }),
      normal(icon) {
    // Has to come after `normal` is set, because the best size is read from it.
    SetInitialSize();
}

void BitmapButton::setIcon(const Icon& icon) {
    normal = icon;
    InvalidateBestSize();
    Refresh();
}

void BitmapButton::setHoverIcon(const Icon& icon) {
    hover = icon;
    Refresh();
}

void BitmapButton::setPressedIcon(const Icon& icon) {
    pressed = icon;
    Refresh();
}

void BitmapButton::activate() {
    // With a slot connected, no `wxEVT_BUTTON` is sent. The base class would send the event and
    // then emit `clicked` too.
    if (clicked.hasSlots()) {
        clicked.emit();
    } else {
        ButtonBase::activate();
    }
}

Icon BitmapButton::currentIcon() const {
    if (!IsEnabled()) return normal.disabled();
    // A pushed button without a pressed icon falls through to the hover icon, then to the normal
    // one.
    if (isPushed() && !pressed.isEmpty()) return pressed;
    return isHot() && !hover.isEmpty() ? hover : normal;
}

void BitmapButton::paint(wxDC& dc) {
    dc.SetBackground(GetBackgroundColour());
    dc.Clear();
    const wxRect area(GetClientSize());
    if (const Icon icon = currentIcon(); !icon.isEmpty()) {
        const auto place = wxRect(icon.bitmapSize(this)).CentreIn(area);
        dc.DrawBitmap(icon.getBitmap(this), place.GetPosition(), true);
    }
    if (showsFocus()) wxRendererNative::Get().DrawFocusRect(this, dc, area);
}

} // namespace qwx
