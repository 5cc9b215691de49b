/*
 * Adds the handling of keys and the wheel, a hint for multiple values and the painting of the
 * field to two combo boxes of wxWidgets. Events reach `ProcessEvent` first, which sorts out the
 * wheel and shortcuts while the list is closed; the rest goes to the toolkit, which calls the
 * handlers bound in the constructor. The arrow keys and the wheel both end in `moveSelection`. For
 * painting, `paintFieldAndHint` comes first and returns whether it has drawn the hint; if not,
 * `paintValue` can draw the value.
 */
#include "widgets/inputs/combo_base.h"

#include <algorithm>
#include <utility>

#include <wx/dc.h>
#include <wx/renderer.h>
#include <wx/textctrl.h>

#include "framework/base/translate.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/graphics/colour_maths.h"
#include "widgets/graphics/elide.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/graphics/theme.h"
#include "widgets/inputs/pointed_window.h"
#include "widgets/popups/tool_tip.h"
#include "widgets/windows/app.h"
#include "widgets/windows/themed_border.h"

namespace qwx {

namespace {

constexpr int textMargin = 8; ///< the same as in text fields

} // namespace

template <class Toolkit>
ComboBase<Toolkit>::ComboBase(wxWindow* parent, long style) : isFramed(!(style & wxBORDER_NONE)) {
    // Without `wxTE_PROCESS_ENTER` the text field would send no `wxEVT_TEXT_ENTER`, and
    // `onTextEnter` would not run.
    this->Create(parent, wxID_ANY, {}, wxDefaultPosition, wxDefaultSize,
                 themedBorderStyle(style) | wxTE_PROCESS_ENTER, wxDefaultValidator, L"comboBox");
    if (isFramed && this->HasFlag(wxCB_READONLY)) this->SetMargins(textMargin);
    watchPointer();
    this->Bind(wxEVT_KEY_DOWN, &ComboBase::onKeyDown, this);
    this->Bind(wxEVT_CHAR_HOOK, &ComboBase::onCharHook, this);
    this->Bind(wxEVT_TEXT_ENTER, [this](wxCommandEvent&) { onTextEnter(); });
    this->Bind(EVT_TOOL_TIP_QUERY, [this](QwxToolTipQueryEvent& event) {
        event.Skip();
        const bool isPainted = this->HasFlag(wxCB_READONLY);
        const quor::String value = this->GetValue();
        // `paintValue` uses the same `shownValue`, so a difference means that the value is cut on
        // the screen.
        if (isPainted && shownValue(this->GetTextRect().width, MeasureDc(this->GetFont())) != value)
            event.cutText = value;
    });
    App::focusChanged().connect(this, [this](wxWindow* last, wxWindow*) {
        if (last == this) this->Refresh(); // the toolkit has painted the box before it lost the focus
    });
    // Resets the colours, as the toolkit would keep those of the old theme.
    systemColoursChanged().connect(this, [this] {
        App::postToMainThread(this, [this] {
            // Cleared before the call below, since these flags mark colours that were set
            // explicitly.
            this->m_hasFgCol = this->m_hasBgCol = false;
            this->OnThemeChange();
            this->Refresh();
        });
    });
    gtk::whenHidden(*this, [self = quor::GuardedPtr(this)] { // also called when the box is destroyed
        if (!self) return;
        App::postToMainThread(self.get(), [box = self.get()] {
            // Checked only when the posted call runs, so that a box that is visible again by then
            // keeps its list open.
            if (box->IsPopupShown() && !box->IsShownOnScreen()) box->Dismiss();
        });
    });
}

/// Handles the wheel, as the toolkit would change the choice even without the focus.
template <class Toolkit>
bool ComboBase<Toolkit>::ProcessEvent(wxEvent& event) {
    if (this->IsPopupShown()) return Toolkit::ProcessEvent(event);
    // With a closed list the toolkit does not get the wheel at all, even if `onWheel` declines the
    // event by returning false.
    if (event.GetEventType() == wxEVT_MOUSEWHEEL) return onWheel(static_cast<const wxMouseEvent&>(event));
    // The toolkit would handle shortcuts like the same keys without Ctrl.
    const bool isShortcut =
        event.GetEventType() == wxEVT_KEY_DOWN && static_cast<const wxKeyEvent&>(event).ControlDown();
    // `TryAfter` passes the key on without the handlers of this box, so Ctrl+Down does not reach
    // `onKeyDown`.
    return isShortcut ? this->TryAfter(event) : Toolkit::ProcessEvent(event);
}

template <class Toolkit>
bool ComboBase<Toolkit>::onWheel(const wxMouseEvent& event) {
    if (event.GetWheelAxis() != wxMOUSE_WHEEL_VERTICAL || !this->IsDescendant(wxWindow::FindFocus()) ||
        !isPointedAt(*this))
        return false;
    // A result of 1 moves by -1, as the Up key does. With 0 nothing moves, but the event still
    // counts as handled.
    if (const int steps = wheel.add(event)) moveSelection(-steps);
    return true;
}

template <class Toolkit>
void ComboBase<Toolkit>::onKeyDown(wxKeyEvent& event) {
    const int key = event.GetKeyCode();
    const bool isEnter = (key == WXK_RETURN || key == WXK_NUMPAD_ENTER) && !event.HasAnyModifiers();
    const bool isOurs = isEnter && this->HasFlag(wxCB_READONLY) && !this->IsPopupShown();
    // An editable box gets Enter through `onTextEnter` instead. If nobody listens, the key is
    // skipped, so that others can still use it.
    if (isOurs && enterSignal.hasSlots()) {
        enterSignal.emit();
    } else if ((key == WXK_UP || key == WXK_DOWN) && !event.HasAnyModifiers() && !this->IsPopupShown()) {
        moveSelection(key == WXK_UP ? -1 : 1);
    } else {
        event.Skip();
    }
}

/// Makes Escape close the open list, and not the dialog around it.
template <class Toolkit>
void ComboBase<Toolkit>::onCharHook(wxKeyEvent& event) {
    if (this->IsPopupShown() && event.GetKeyCode() == WXK_ESCAPE) {
        this->Dismiss();
    } else {
        event.Skip();
    }
}

template <class Toolkit>
void ComboBase<Toolkit>::onTextEnter() {
    if (enterSignal.hasSlots()) {
        enterSignal.emit();
    } else {
        // If nobody listens, Enter moves the focus to the next control, as Tab does.
        this->Navigate();
    }
}

template <class Toolkit>
void ComboBase<Toolkit>::beginMultiple(int chosenRow) {
    hiddenRow = startingRow(chosenRow);
    // Only the first call saves the hint. A second one would save "{Multiple}" as the box's own
    // hint, and `endMultiple` would bring that back.
    if (!std::exchange(multiple, true)) hint = this->GetHint();
    this->SetHint(quor::translate("{Multiple}"));
}

template <class Toolkit>
void ComboBase<Toolkit>::endMultiple() {
    // Without an earlier `beginMultiple` the hint is left alone, as there is no saved one to
    // restore.
    if (std::exchange(multiple, false)) this->SetHint(hint);
}

template <class Toolkit>
bool ComboBase<Toolkit>::paintFieldAndHint(wxDC& dc, const wxRect& area) {
    const int state = this->IsEnabled() ? 0 : wxCONTROL_DISABLED;
    if (isFramed) wxRendererNative::Get().DrawTextCtrl(this, dc, area, state);
    if (!this->GetValue().empty() || this->GetHint().empty()) return false;
    // Sets the brush and the text colour that are read below, so it must come before the mixing.
    this->PrepareBackground(dc, area, 0);
    constexpr double paleness = 0.3;
    dc.SetTextForeground(this->ShouldDrawFocus() // the background is the colour of selections
                             ? mixColours(dc.GetTextForeground(), dc.GetBrush().GetColour(), paleness)
                             : systemColour(wxSYS_COLOUR_GRAYTEXT));
    // Centres the line: an area 30 high and characters 16 high leave 7 above the text.
    const int above = (area.height - dc.GetCharHeight()) / 2;
    dc.DrawText(this->GetHint(), area.x + this->GetMargins().x, area.y + above);
    return true;
}

template <class Toolkit>
quor::String ComboBase<Toolkit>::shownValue(int width, const wxDC& dc) const {
    // A negative margin counts as 0, as it would otherwise widen the room. A width of 100 leaves
    // 92 with a margin of 8, and 100 with a margin of -1.
    return ellipsizeEnd(this->GetValue(), width - std::max(this->GetMargins().x, 0), dc);
}

template <class Toolkit>
void ComboBase<Toolkit>::paintValue(wxDC& dc, const wxRect& area) const {
    const int above = (area.height - dc.GetCharHeight()) / 2;
    dc.DrawText(shownValue(area.width, dc), area.x + this->GetMargins().x, area.y + above);
}

template <class Toolkit>
wxSize ComboBase<Toolkit>::DoGetSizeFromTextSize(int width, int height) const {
    // The toolkit only adds the margin before the text.
    const int behindText = this->HasFlag(wxCB_READONLY) ? textMargin : 0;
    // If the toolkit returns a width of 100, a read-only box becomes 108 wide. The height comes
    // from `fieldHeight`, and not from the toolkit's result.
    return {Toolkit::DoGetSizeFromTextSize(width, height).x + behindText, fieldHeight()};
}

// The template's methods are defined in a source file, so other files can link only to the
// instances named here. A further base class needs its own line.
template class ComboBase<wxComboCtrl>;
template class ComboBase<wxOwnerDrawnComboBox>;

} // namespace qwx
