/*
 * Gives dialogs one way to end, whether by button, key or window close. These all lead through
 * `accept` or `cancel` to `endDialog`, which emits one signal and then ends the modal loop or
 * hides the window. The flag `ended` blocks a second end until the dialog is shown again.
 */
#include "widgets/core/dialog.h"

#include <wx/textctrl.h>

#include "framework/base/translate.h"
#include "widgets/core/app.h"
#include "widgets/core/button.h"
#include "widgets/core/destroy_later.h"
#include "widgets/graphics/find_icon.h"

namespace qwx {

Dialog::Dialog(wxWindow* parent, const quor::String& title, long style, const quor::String& name)
    : wxDialog(parent, wxID_ANY, title, wxDefaultPosition, wxDefaultSize, style, name) {
    SetAffirmativeId(wxID_OK);
    SetEscapeId(wxID_CANCEL);
    Bind(wxEVT_BUTTON, &Dialog::onButton, this);
    Bind(wxEVT_CHAR_HOOK, &Dialog::onCharHook, this);
    Bind(wxEVT_CLOSE_WINDOW, [this](wxCloseEvent& event) {
        if (!ended) onClose(event);
    });
}

void Dialog::accept() {
    // If either step fails, the dialog stays open.
    if (Validate() && TransferDataFromWindow()) endDialog(GetAffirmativeId());
}

void Dialog::cancel() {
    endDialog(GetEscapeId());
}

void Dialog::cancelLater() {
    App::postToMainThread(this, [this] { cancel(); });
}

void Dialog::endDialog(int code) {
    if (ended) return;
    // Set before the signal, so that a handler which closes the dialog again changes nothing.
    ended = true;
    SetReturnCode(code);
    // A handler may delete the dialog, after which no member may be touched.
    const quor::GuardedPtr<Dialog> self(this);
    (code == GetAffirmativeId() ? accepted : cancelled).emit();
    if (!self) return;
    if (IsModal()) {
        EndModal(code);
    } else {
        Hide();
        if (destroysWhenEnded) destroyLater(this);
    }
}

bool Dialog::Show(bool show) {
    if (show) ended = false;
    return wxDialog::Show(show);
}

int Dialog::ShowModal() {
    App::instance()->closeSplashScreen();
    return wxDialog::ShowModal();
}

void Dialog::onClose(wxCloseEvent& event) {
    const quor::GuardedPtr<Dialog> self(this);
    // Must be read before `cancel`, which ends the modal state.
    const bool isModal = IsModal();
    cancel();
    if (!self) return;
    if (!event.CanVeto()) {
        // A modal dialog isn't destroyed here, because its `ShowModal` call still has to return.
        if (!isModal) destroyLater(this);
    } else if (!ended) {
        event.Veto();
    }
}

void Dialog::onButton(wxCommandEvent& event) {
    if (event.GetId() == GetAffirmativeId()) {
        accept();
    } else if (event.GetId() == wxID_APPLY) {
        if (Validate()) TransferDataFromWindow();
    } else if (event.GetId() == GetEscapeId()) {
        cancel();
    } else {
        event.Skip();
    }
}

namespace {

/// Whether the focused control does something with Enter.
bool usesEnter(const wxWindow* focus) {
    if (!focus) return false;
    // A focused button counts too, or Enter would press the default button in its place.
    if (focus->HasFlag(wxWANTS_CHARS) || dynamic_cast<const ButtonBase*>(focus)) return true;
    return dynamic_cast<const wxTextAreaBase*>(focus) && focus->HasFlag(wxTE_MULTILINE | wxTE_PROCESS_ENTER);
}

} // namespace

void Dialog::onCharHook(wxKeyEvent& event) {
    const int key = event.GetKeyCode();
    if (key == WXK_ESCAPE && !event.HasAnyModifiers()) {
        if (!ended) cancel();
        return;
    }
    const bool isEnter = (key == WXK_RETURN || key == WXK_NUMPAD_ENTER) && !event.HasAnyModifiers();
    if (isEnter && !usesEnter(FindFocus()) && pressDefaultButton()) return;
    // The letter is made upper case and compared exactly, so a mnemonic in lower case wouldn't
    // match.
    if (event.GetModifiers() == wxMOD_ALT && pressMnemonic(*this, wxToupper(event.GetUnicodeKey()))) return;
    event.Skip();
}

bool Dialog::pressDefaultButton() {
    auto* button = dynamic_cast<ButtonBase*>(GetDefaultItem());
    if (!button) return false;
    button->press();
    return true;
}

// Searches depth first and stops at the first match. Hidden windows and other top-level windows
// are skipped with all their children.
bool Dialog::pressMnemonic(wxWindow& parent, wxUniChar letter) {
    for (auto* child : parent.GetChildren()) {
        if (child->IsTopLevel() || !child->IsShown()) continue;
        auto* button = dynamic_cast<ButtonBase*>(child);
        // Keys without a character give 0, which must not match a button.
        if (button && button->IsEnabled() && letter != 0 && button->mnemonic() == letter) {
            button->press();
            return true;
        }
        if (pressMnemonic(*child, letter)) return true;
    }
    return false;
}

// The ids of this button and the next are those that `Dialog` sets for accepting and cancelling,
// so `onButton` handles them without further binding.
Button* createOkButton(wxWindow* parent, const quor::String& label) {
    return new Button(parent, FindThemedPng("tick"), label, 0, wxID_OK);
}

Button* createCancelButton(wxWindow* parent, const quor::String& label) {
    return new Button(parent, FindThemedPng("cross"), label, 0, wxID_CANCEL);
}

} // namespace qwx
