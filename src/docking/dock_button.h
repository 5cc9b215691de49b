#pragma once

#include <functional>

#include <wx/gdicmn.h>

#include "framework/base/rc_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "widgets/graphics/icon.h"

class wxDC;

/// A small button on the caption of a docked window. It isn't a window itself: the caption places it, paints
/// it, and handles its clicks.
class DockButton final : public quor::RCObject {
  public:
    using Click = std::function<void()>;
    using Toggle = std::function<void(bool toggled)>;

    DockButton(const qwx::Icon& icon, Click click);
    /// Makes a button that stays pressed until the next click.
    DockButton(const qwx::Icon& icon, const qwx::Icon& toggledIcon, Toggle toggle);

    /// Emitted when the button has been shown, hidden or toggled.
    const quor::Signal<> changed;

    quor::String toolTip;
    wxRect area = {0, 0, 16, 16}; ///< in the caption
    bool isHovered = false;
    bool isPressed = false;

    bool isVisible() const { return visible; }
    void setVisible(bool on);
    void setToggled(bool on);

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
