#pragma once

#include <optional>

#include <wx/control.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "widgets/graphics/icon.h"
#include "widgets/windows/themed_colour.h"

namespace qwx {

/// The base of all buttons, whatever they look like. Handles the mouse, keys, focus and clicks.
///
/// A click sends `wxEVT_BUTTON`, which propagates to the dialog, and then emits `clicked`.
class ButtonBase : public wxControl, public quor::GuardedObject {
  public:
    const quor::Signal<> clicked;

    /// Clicks the button, unless it is disabled.
    void press();
    void Command(wxCommandEvent& event) override;

    /// Makes this the dialog's default button: Enter presses it, unless the focused control uses Enter.
    void SetDefault();
    /// Returns the letter that presses the button together with Alt, in upper case; null if there is none.
    wxUniChar mnemonic() const;

    void setAcceptsFocus(bool accepts);
    bool AcceptsFocus() const override { return acceptsFocus && wxControl::AcceptsFocus(); }
    bool AcceptsFocusFromKeyboard() const override { return AcceptsFocus(); }

    void SetLabel(const wxString& label) override;
    bool Enable(bool enable = true) override;
    /// Always false, as colours taken from the parent wouldn't follow the theme.
    bool ShouldInheritColours() const override { return false; }

  protected:
    ButtonBase(wxWindow* parent, const quor::String& label, long style, wxWindowID id,
               const quor::String& name = "button");

    virtual void paint(wxDC& dc) = 0;
    /// Handles a click: sends `wxEVT_BUTTON` and emits `clicked`.
    virtual void activate();
    /// Called when the mouse or a key starts or stops holding the button down, even if no click follows.
    virtual void heldChanged(bool /*held*/) {}

    /// True if the button has to look pressed.
    virtual bool isPushed() const { return isHeld() && (isHot() || heldByKey); }
    bool isHeld() const { return heldByKey || heldByMouse; }
    /// True if the pointer is over the button.
    bool isHot() const { return hot; }
    bool showsFocus() const;
    bool isDefault() const;
    /// Returns the index of the underlined letter in the shown text, or `wxNOT_FOUND`.
    int mnemonicPosition() const;
    void DoEnable(bool enable) override;

  private:
    void hold(bool& cause, bool held);
    void onMouse(wxMouseEvent& event);
    void onKeyDown(wxKeyEvent& event);
    void onKeyUp(wxKeyEvent& event);
    void release();

    bool hot = false;
    bool heldByMouse = false;
    bool heldByKey = false;
    bool acceptsFocus = true;
};

/// A push button with an icon, a text or both, which looks like those of the desktop. With `wxBORDER_NONE`,
/// its face is only drawn while it is pressed or the pointer is over it.
class Button : public ButtonBase {
  public:
    explicit Button(wxWindow* parent, const Icon& icon = {}, const quor::String& label = {}, long style = 0,
                    wxWindowID id = wxID_ANY);
    Button(wxWindow* parent, const quor::String& label, long style = 0, wxWindowID id = wxID_ANY);

    void setIcon(const Icon& icon);
    /// Sets colours that replace the desktop's look while the button is enabled, not pressed, and not under
    /// the pointer.
    void setFaceColour(const SmartColour& face, const SmartColour& text);
    /// Sets the colour that replaces the desktop's look while the pointer is over the enabled button.
    void setHoverColour(const SmartColour& colour);

  protected:
    wxSize DoGetBestClientSize() const override;
    void paint(wxDC& dc) override;

  private:
    void paintFace(wxDC& dc);
    void paintContent(wxDC& dc);
    /// Returns the colour that fills the button; null if it has the desktop's look.
    const SmartColour* fillColour() const;
    wxColour textColour() const;

    Icon icon;
    const bool flat;
    std::optional<SmartColour> faceColour;
    std::optional<SmartColour> faceTextColour;
    std::optional<SmartColour> hoverColour;
};

/// Presses the button whose mnemonic is pressed together with Alt. Of several buttons, presses the nearest to
/// the focus. Returns false if there is none.
bool pressMnemonic(wxWindow& topWindow, const wxKeyEvent& key);

} // namespace qwx
