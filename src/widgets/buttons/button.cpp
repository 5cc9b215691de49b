/*
 * Implements buttons that paint themselves but behave like native ones. Mouse and keyboard each
 * set their own flag through `hold`; letting go inside the button, or releasing Space, ends the
 * hold and calls `press`, which runs `activate` if the button is enabled. From there `Command`
 * sends `wxEVT_BUTTON` and then emits `clicked`. Any of these callbacks may destroy the button, so
 * code that continues after one checks a `quor::Guard` first. `pressMnemonic` reaches the same
 * `press` from an Alt key.
 */
#include "widgets/buttons/button.h"

#include <algorithm>

#include <wx/button.h>
#include <wx/dcbuffer.h>
#include <wx/dcclient.h>
#include <wx/renderer.h>
#include <wx/toplevel.h>

#include "platform/loop_watch.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/graphics/display_scale.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/windows/app.h"

namespace qwx {

ButtonBase::ButtonBase(wxWindow* parent, const quor::String& label, long style, wxWindowID id,
                       const quor::String& name) {
    // `wxAutoBufferedPaintDC` needs this style. Nothing erases the background first, so each
    // `paint` has to cover the whole area.
    SetBackgroundStyle(wxBG_STYLE_PAINT);
    // Each kind of button paints its own border.
    const long borderless = (style & ~wxBORDER_MASK) | wxBORDER_NONE;
    Create(parent, id, wxDefaultPosition, wxDefaultSize, borderless, wxDefaultValidator, name);
    wxControl::SetLabel(label);
    for (const auto& type : {wxEVT_LEFT_DOWN, wxEVT_LEFT_DCLICK, wxEVT_LEFT_UP, wxEVT_MOTION,
                             wxEVT_ENTER_WINDOW, wxEVT_LEAVE_WINDOW}) {
        Bind(type, &ButtonBase::onMouse, this);
    }
    // Once the capture is lost, the button-up event may go elsewhere, so the hold ends here
    // without a click.
    Bind(wxEVT_MOUSE_CAPTURE_LOST, [this](wxMouseCaptureLostEvent&) { release(); });
    Bind(wxEVT_DESTROY, [this](wxWindowDestroyEvent& event) {
        if (HasCapture()) ReleaseMouse(); // the window may be destroyed while the user holds the button down
        event.Skip();
    });
    Bind(wxEVT_KEY_DOWN, &ButtonBase::onKeyDown, this);
    Bind(wxEVT_KEY_UP, &ButtonBase::onKeyUp, this);
    const auto focusChanged = [this](wxFocusEvent& event) {
        event.Skip();
        const quor::Guard self(this);
        // The release of Space goes to the window with the focus. Without this, a button that
        // loses the focus would stay held.
        hold(heldByKey, false);
        if (!self.isAlive()) return;
        if (!IsThisEnabled()) DoEnable(false); // was delayed while the button had the focus
        Refresh();
    };
    Bind(wxEVT_SET_FOCUS, focusChanged);
    Bind(wxEVT_KILL_FOCUS, focusChanged);
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) {
        wxAutoBufferedPaintDC dc(this);
        paint(dc);
    });
}

void ButtonBase::press() {
    if (IsEnabled()) activate();
}

void ButtonBase::activate() {
    wxCommandEvent event(wxEVT_BUTTON, GetId());
    event.SetEventObject(this);
    Command(event);
}

void ButtonBase::Command(wxCommandEvent& event) {
    const quor::Guard self(this);
    // The result is ignored: `clicked` follows even if a handler has dealt with the event.
    ProcessWindowEvent(event);
    if (self.isAlive()) clicked.emit();
}

void ButtonBase::SetDefault() {
    auto* top = dynamic_cast<wxTopLevelWindow*>(wxGetTopLevelParent(this));
    if (!top) return;
    // Returns the previous default button, which must be repainted too because it loses its
    // default look.
    auto* last = top->SetDefaultItem(this);
    if (last) last->Refresh();
    Refresh();
}

bool ButtonBase::isDefault() const {
    const auto* top = dynamic_cast<wxTopLevelWindow*>(wxGetTopLevelParent(const_cast<ButtonBase*>(this)));
    return top && top->GetDefaultItem() == this;
}

// Returns the index in the shown text, where `&&` counts as one character. In "A && &B", the pair
// at 2 and 3 advances `position` only once, so B gives 4, its index in "A & B". A single `&` at
// the very end marks nothing.
int ButtonBase::mnemonicPosition() const {
    const wxString label = GetLabel();
    int position = 0;
    for (size_t at = 0; at + 1 < label.length(); ++at, ++position) {
        if (label[at] == L'&' && label[++at] != L'&') return position;
    }
    return wxNOT_FOUND;
}

wxUniChar ButtonBase::mnemonic() const {
    const int position = mnemonicPosition();
    // The position fits `GetLabelText`, which has the markers removed. Upper case lets
    // `pressMnemonic` compare letters directly.
    return position == wxNOT_FOUND ? wxUniChar() : wxUniChar(wxToupper(GetLabelText()[position]));
}

void ButtonBase::setAcceptsFocus(bool accepts) {
    acceptsFocus = accepts;
    SetCanFocus(accepts);
}

bool ButtonBase::showsFocus() const {
    return HasFocus() && !App::isTakingScreenshots();
}

void ButtonBase::SetLabel(const wxString& label) {
    if (label == GetLabel()) return;
    wxControl::SetLabel(label);
    InvalidateBestSize();
    Refresh();
}

bool ButtonBase::Enable(bool enable) {
    if (!wxControl::Enable(enable)) return false;
    // Ends a hold without a click, since a disabled button would ignore the release.
    if (!enable) release();
    Refresh();
    return true;
}

/// Disables the button only once it has lost the focus. If a disabled control had the focus, no window would
/// get any key, not even Escape.
void ButtonBase::DoEnable(bool enable) {
    // `wxControl::Enable` has already recorded the new state, so `IsEnabled` is false at once.
    // Only the native part waits, until the focus handler calls this again.
    if (enable || !gtk::holdsFocus(*this)) wxControl::DoEnable(enable);
}

// Changes one cause of holding, `heldByMouse` or `heldByKey`. Comparing `isHeld` before and after
// avoids a report when the other cause still holds the button. `heldChanged` comes last because it
// may destroy the button.
void ButtonBase::hold(bool& cause, bool held) {
    if (cause == held) return;
    const bool wasHeld = isHeld();
    cause = held;
    Refresh();
    if (isHeld() != wasHeld) heldChanged(isHeld());
}

void ButtonBase::release() {
    if (HasCapture()) ReleaseMouse();
    const quor::Guard self(this);
    hold(heldByMouse, false);
    if (self.isAlive()) hold(heldByKey, false);
}

void ButtonBase::onMouse(wxMouseEvent& event) {
    // While the mouse is captured, events arrive from outside the button too, so the position has
    // to be checked. A leave event counts as outside wherever its position is.
    const bool inside = !event.Leaving() && wxRect(GetClientSize()).Contains(event.GetPosition());
    if (inside != hot) {
        hot = inside;
        Refresh();
    }
    if (!IsEnabled()) return;
    // The second press of a fast double click arrives as `LeftDClick` instead of `LeftDown`.
    // Accepting both makes each press count.
    if (event.LeftDown() || event.LeftDClick()) {
        const quor::Guard self(this);
        // A different count after `SetFocus` means that the event loop has run in between.
        // Capturing the mouse then could leave the button held with no release to come.
        const uint64_t turn = platform::loopTurnCount();
        if (acceptsFocus) SetFocus();
        // If taking the focus has opened a message about a typed text, the click is over by now.
        if (!self.isAlive() || platform::loopTurnCount() != turn) return;
        if (!HasCapture()) CaptureMouse();
        hold(heldByMouse, true);
    } else if (event.LeftUp() && heldByMouse) {
        // The capture ends before the click runs, so that a window opened by the click can get the
        // mouse.
        if (HasCapture()) ReleaseMouse();
        const quor::Guard self(this);
        hold(heldByMouse, false);
        // Dragging out before letting go cancels the click.
        if (self.isAlive() && inside) press();
        return;
    }
    event.Skip();
}

void ButtonBase::onKeyDown(wxKeyEvent& event) {
    const int key = event.GetKeyCode();
    // Shift counts as a modifier here, so Shift+Space is passed on as well.
    if (event.HasAnyModifiers()) {
        event.Skip();
    } else if (key == WXK_SPACE) {
        // Space clicks on release, Enter already on key down. Repeated key-down events of a held
        // Space change nothing, because `hold` returns early.
        if (IsEnabled()) hold(heldByKey, true);
    } else if (key == WXK_RETURN || key == WXK_NUMPAD_ENTER) {
        press();
    } else {
        event.Skip();
    }
}

void ButtonBase::onKeyUp(wxKeyEvent& event) {
    // A Space that was pressed in another window, or whose hold ended with a focus change, doesn't
    // click.
    if (event.GetKeyCode() != WXK_SPACE || !heldByKey) {
        event.Skip();
        return;
    }
    const quor::Guard self(this);
    hold(heldByKey, false);
    if (self.isAlive()) press();
}

namespace {

constexpr int textPadding = 10; // beside a text, unless the button is flat
constexpr int edgePadding = 5;  // at all other edges
constexpr int iconGap = 5;      // between icon and text

// The gap counts only between two parts: an icon of 16 by 16 and a text of 40 by 14 give 16 + 5 +
// 40 = 61 by 16.
wxSize contentSize(wxSize icon, wxSize text) {
    const int gap = icon.x > 0 && text.x > 0 ? iconGap : 0;
    return {icon.x + gap + text.x, std::max(icon.y, text.y)};
}

} // namespace

// `flat` is taken from the argument, because `ButtonBase` gives every window `wxBORDER_NONE` and
// the window's own flags no longer tell the difference.
Button::Button(wxWindow* parent, const Icon& icon, const quor::String& label, long style, wxWindowID id)
    : ButtonBase(parent, label, style, id), icon(icon), flat(style & wxBORDER_NONE) {
    SetInitialSize();
}

Button::Button(wxWindow* parent, const quor::String& label, long style, wxWindowID id)
    : Button(parent, Icon(), label, style, id) {}

void Button::setIcon(const Icon& newIcon) {
    icon = newIcon;
    InvalidateBestSize();
    Refresh();
}

void Button::setFaceColour(const SmartColour& face, const SmartColour& text) {
    faceColour = face;
    faceTextColour = text;
    Refresh();
}

void Button::setHoverColour(const SmartColour& colour) {
    hoverColour = colour;
}

// Returns null if the native face is to be drawn. That includes a hovered button that has a face
// colour but no hover colour.
const SmartColour* Button::fillColour() const {
    const auto& colour = isHot() ? hoverColour : faceColour;
    return colour && IsEnabled() && !isPushed() ? &*colour : nullptr;
}

wxColour Button::textColour() const {
    if (!IsEnabled()) return systemColour(wxSYS_COLOUR_GRAYTEXT);
    // The special text colour is meant for the coloured face, so it is used only while one is
    // painted.
    return faceTextColour && fillColour() ? faceTextColour->toWx() : GetForegroundColour();
}

wxSize Button::DoGetBestClientSize() const {
    const auto text = GetLabelText();
    wxSize size = contentSize(icon.bitmapSize(this), text.empty() ? wxSize() : GetTextExtent(text));
    if (flat) return size + wxSize(2 * edgePadding, 2 * edgePadding);
    // With a default size of 80 by 30, a text of 40 by 14 gives a width of max(60, 80) = 80, or 60
    // with `wxBU_EXACTFIT`, and a height of max(24, 30) = 30. A lone icon of 16 by 16 becomes a
    // square of 30.
    const int height = std::max(size.y + 2 * edgePadding, wxButton::GetDefaultSize().y);
    if (text.empty()) return {std::max(size.x + 2 * edgePadding, height), height};
    const int leastWidth = HasFlag(wxBU_EXACTFIT) ? 0 : wxButton::GetDefaultSize().x;
    return {std::max(size.x + 2 * textPadding, leastWidth), height};
}

void Button::paint(wxDC& dc) {
    paintFace(dc);
    paintContent(dc);
}

void Button::paintFace(wxDC& dc) {
    const wxRect area(GetClientSize());
    // The parent's colour shows around the native face, and is all that a flat button at rest
    // shows.
    dc.SetBackground(GetParent()->GetBackgroundColour());
    dc.Clear();
    if (const auto* const fill = fillColour()) {
        dc.SetPen(*wxTRANSPARENT_PEN);
        dc.SetBrush(fill->toWx());
        dc.DrawRectangle(area);
        return;
    }
    const bool hovered = isHot() && IsEnabled();
    if (flat && !hovered && !isPushed()) return;
    int state = 0;
    if (!IsEnabled()) state |= wxCONTROL_DISABLED;
    if (isPushed()) state |= wxCONTROL_PRESSED;
    if (hovered) state |= wxCONTROL_CURRENT;
    if (isDefault()) state |= wxCONTROL_ISDEFAULT;
    if (showsFocus()) state |= wxCONTROL_FOCUSED;
    wxRendererNative::Get().DrawPushButton(this, dc, area, state);
}

void Button::paintContent(wxDC& dc) {
    const wxRect area(GetClientSize());
    const auto text = GetLabelText();
    const auto iconSize = icon.bitmapSize(this);
    dc.SetFont(GetFont());
    const wxSize textSize = text.empty() ? wxSize() : dc.GetTextExtent(text);
    const auto content = wxRect(contentSize(iconSize, textSize)).CentreIn(area);
    if (!icon.isEmpty()) {
        const Icon shown = IsEnabled() ? icon : icon.disabled();
        dc.DrawBitmap(shown.getBitmap(this), content.x, content.y + (content.height - iconSize.y) / 2, true);
    }
    if (!text.empty()) {
        dc.SetTextForeground(textColour());
        // `GetRight` is the last column inside, hence the + 1. With content at x = 10 and 61 wide,
        // a text of 40 starts at 70 + 1 - 40 = 31, right after the icon and the gap.
        const wxRect place(content.GetRight() + 1 - textSize.x, content.y, textSize.x, content.height);
        dc.DrawLabel(text, place, wxALIGN_LEFT | wxALIGN_CENTER_VERTICAL, mnemonicPosition());
    }
    if (showsFocus()) wxRendererNative::Get().DrawFocusRect(this, dc, area.Deflate(3, 3));
}

namespace {

/// Returns the visible and enabled button with this mnemonic in a window. Leaves out the child `searched`.
ButtonBase* findMnemonic(wxWindow& window, wxUniChar letter, const wxWindow* searched = nullptr) {
    // A hidden or disabled window rules out everything inside it.
    if (!window.IsShown() || !window.IsEnabled()) return nullptr;
    auto* const button = dynamic_cast<ButtonBase*>(&window);
    if (button && button->mnemonic() == letter) return button;
    for (wxWindow* const child : window.GetChildren()) {
        // Skips the branch that the caller has already searched, and windows such as dialogs that
        // are children but handle their own keys.
        if (child == searched || child->IsTopLevel()) continue;
        if (ButtonBase* const found = findMnemonic(*child, letter)) return found;
    }
    return nullptr;
}

} // namespace

// Searches outwards from the focus: first the focused window, then each parent with the rest of
// its children, up to `topWindow`. If two panels both have a button with the same letter, the one
// in the focused panel wins.
bool pressMnemonic(wxWindow& topWindow, const wxKeyEvent& key) {
    if (key.GetModifiers() != wxMOD_ALT || key.GetUnicodeKey() == WXK_NONE) return false;
    const wxUniChar letter = wxToupper(key.GetUnicodeKey());
    wxWindow* const focus = wxWindow::FindFocus();
    // A focus in another top window can't serve as the start, because its parents might never lead
    // to `topWindow`, where the loop ends.
    const bool hasFocus = focus && wxGetTopLevelParent(focus) == &topWindow && focus->IsShownOnScreen();
    const wxWindow* searched = nullptr;
    for (wxWindow* around = hasFocus ? focus : &topWindow; searched != &topWindow;
         around = around->GetParent()) {
        if (ButtonBase* const button = findMnemonic(*around, letter, searched)) {
            button->press();
            // Returns at once, since the click may have destroyed the windows being searched.
            return true;
        }
        searched = around;
    }
    return false;
}

} // namespace qwx
