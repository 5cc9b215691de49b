/*
 * Paints a caption button and runs its handlers when the caption passes on a click. The setters
 * emit `changed`, so that a listener can repaint, while hover and press are plain fields whose
 * writer has to ask for the repaint. A toggle button swaps its icon with its state.
 */
#include "docking/dock_button.h"

#include <utility>

#include <wx/dc.h>

#include "widgets/graphics/colour_maths.h"

namespace {

const wxColour pressedColour(102, 153, 204);

} // namespace

DockButton::DockButton(const qwx::Icon& icon, Click click)
    : icon(icon, wxTransparentColour), onClick(std::move(click)) {}

DockButton::DockButton(const qwx::Icon& icon, const qwx::Icon& toggledIcon, Toggle toggle)
    : icon(icon, wxTransparentColour),
      toggledIcon(toggledIcon, wxTransparentColour),
      onToggle(std::move(toggle)) {}

void DockButton::setVisible(bool on) {
    visible = on;
    changed.emit();
}

void DockButton::setToggled(bool on) {
    toggled = on;
    changed.emit();
}

void DockButton::click() {
    const quor::RCPtr<DockButton> alive = this; // the handlers below may destroy the caption
    if (onToggle) {
        // Toggles first, so the handler is called with the new state.
        setToggled(!toggled);
        onToggle(toggled);
    }
    if (onClick) onClick();
}

void DockButton::draw(wxDC& dc, const wxWindow* window, const wxColour& tint, const wxColour& background) {
    if (isHovered || isPressed) {
        dc.SetPen(*wxTRANSPARENT_PEN);
        dc.SetBrush(isHovered && isPressed ? pressedColour : qwx::mixColours(tint, background, 0.2));
        dc.DrawRectangle(area);
    }
    // A button without a second icon shows its first one in both states.
    auto& shown = toggled && !toggledIcon.isEmpty() ? toggledIcon : icon;
    shown.setColour(tint);
    const wxBitmap bitmap = shown.bitmap(window);
    if (bitmap.IsOk()) dc.DrawBitmap(bitmap, area.GetPosition(), true);
}
