#pragma once

#include <optional>

#include <wx/control.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "widgets/graphics/icon.h"
#include "widgets/windows/themed_colour.h"

namespace qwx {

/// What buttons of every look have in common: mouse, keys, focus and the click itself.
///
/// A click sends `wxEVT_BUTTON`, which goes up to the dialog, and then emits `clicked`.
class ButtonBase : public wxControl, public quor::GuardedObject {
  public:
    const quor::Signal<> clicked;

    /// Clicks, whatever the mouse does.
    void press();
    void Command(wxCommandEvent& event) override;

    /// Enter presses this button wherever the focus is in its dialog, unless the focused control uses Enter.
    void SetDefault();
    /// The letter that presses the button together with Alt, in upper case; null without one.
    wxUniChar mnemonic() const;

    void setAcceptsFocus(bool accepts);
    bool AcceptsFocus() const override { return acceptsFocus && wxControl::AcceptsFocus(); }
    bool AcceptsFocusFromKeyboard() const override { return AcceptsFocus(); }

    void SetLabel(const wxString& label) override;
    bool Enable(bool enable = true) override;
    /// Those of the parent would stay when the theme changes.
    bool ShouldInheritColours() const override { return false; }

  protected:
    ButtonBase(wxWindow* parent, const quor::String& label, long style, wxWindowID id,
               const quor::String& name = "button");

    virtual void paint(wxDC& dc) = 0;
    /// What a click does.
    virtual void activate();
    /// The mouse or a key holds the button down, or let it go: whether or not that was a click.
    virtual void heldChanged(bool /*held*/) {}

    /// Whether the button looks pressed.
    virtual bool isPushed() const { return isHeld() && (isHot() || heldByKey); }
    bool isHeld() const { return heldByKey || heldByMouse; }
    /// The pointer is over the button.
    bool isHot() const { return hot; }
    bool showsFocus() const;
    bool isDefault() const;
    /// Of the underlined letter in the text that is shown, or `wxNOT_FOUND`.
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

/// A push button with an icon, a text or both, in the desktop's look. With `wxBORDER_NONE` it has a face only
/// while the pointer is over it.
class Button : public ButtonBase {
  public:
    explicit Button(wxWindow* parent, const Icon& icon = {}, const quor::String& label = {}, long style = 0,
                    wxWindowID id = wxID_ANY);
    Button(wxWindow* parent, const quor::String& label, long style = 0, wxWindowID id = wxID_ANY);

    void setIcon(const Icon& icon);
    /// Fills the button while it can be pressed and isn't, in place of the desktop's look.
    void setFaceColour(const SmartColour& face, const SmartColour& text);
    /// The same while the pointer is over it.
    void setHoverColour(const SmartColour& colour);

  protected:
    wxSize DoGetBestClientSize() const override;
    void paint(wxDC& dc) override;

  private:
    void paintFace(wxDC& dc);
    void paintContent(wxDC& dc);
    /// Null for the desktop's look.
    const SmartColour* fillColour() const;
    wxColour textColour() const;

    Icon icon;
    const bool flat;
    std::optional<SmartColour> faceColour;
    std::optional<SmartColour> faceTextColour;
    std::optional<SmartColour> hoverColour;
};

/// If the key is Alt with the letter of a button that the top window shows and that is enabled, presses that:
/// of several, the one nearest to the focus. `Dialog` and `Frame` call it for every key.
bool pressMnemonic(wxWindow& topWindow, const wxKeyEvent& key);

} // namespace qwx
