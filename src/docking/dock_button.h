#pragma once

#include <functional>

#include <wx/gdicmn.h>

#include "framework/base/rc_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "widgets/graphics/icon.h"

class wxDC;

/// A small button on the caption of a docked window. It is no window: the caption places, paints and presses
/// it.
class DockButton final : public quor::RCObject {
  public:
    using Click = std::function<void()>;
    using Toggle = std::function<void(bool toggled)>;

    DockButton(const qwx::Icon& icon, Click click);
    /// Keeps being pressed until the next click.
    DockButton(const qwx::Icon& icon, const qwx::Icon& toggledIcon, Toggle toggle);

    /// The button is shown or hidden, or has been toggled.
    const quor::Signal<> changed;

    quor::String toolTip;
    wxRect area = {0, 0, 16, 16}; ///< in the caption
    bool isHovered = false;
    bool isPressed = false;

    bool isVisible() const { return visible; }
    void setVisible(bool on);
    void setToggled(bool on);

    /// Does what a click does.
    void click();
    void draw(wxDC& dc, const wxWindow* window, const wxColour& tint, const wxColour& background);

  private:
    qwx::ColouredIcon icon;
    qwx::ColouredIcon toggledIcon;
    const Click onClick;
    const Toggle onToggle;
    bool visible = true;
    bool toggled = false;
};
