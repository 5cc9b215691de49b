#include "widgets/frames/dialog.h"

#include <algorithm>
#include <type_traits> // wx/weakref.h needs it

#include <wx/combo.h>
#include <wx/display.h>
#include <wx/menu.h>
#include <wx/textctrl.h>
#include <wx/weakref.h>

#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "framework/models/settings.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/frames/geometry_setting.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/layout/scrolled_window.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/app.h"
#include "widgets/windows/destroy_later.h"
#include "widgets/windows/modal_dialogs.h"
#include "widgets/windows/typed_text.h"
#include "widgets/windows/unread_text.h"

namespace qwx {

namespace {

/// Validates the dialog and takes over its content. Typing must end first, as this may destroy controls.
bool takeInput(Dialog& dialog) {
    const quor::Guard self(&dialog);
    endTyping();
    return self.isAlive() && dialog.Validate() && dialog.TransferDataFromWindow();
}

/// Closes all open drop-down lists. They would cover the dialog and take the clicks on its buttons.
void closeOpenLists(const wxWindowList& windows) {
    for (wxWindow* const window : windows) {
        auto* const box = dynamic_cast<wxComboCtrl*>(window);
        if (box && box->IsPopupShown()) box->Dismiss();
        closeOpenLists(window->GetChildren());
    }
}

/// Makes the toolkit forget a pop-up menu whose command is still running. Otherwise the menu's window would
/// count as focused. The toolkit forgets a menu when another menu closes.
void forgetPopUpMenu() {
    struct Hidden final : wxWindow {
        bool DoPopupMenu(wxMenu*, int, int) override { return true; }
    } window;
    wxMenu menu;
    window.PopupMenu(&menu);
}

/// Ends typing. Returns false if a text can't be read; the user has then been told.
bool canReadTyping(Dialog& dialog) {
    const quor::Guard self(&dialog);
    return endTyping() && self.isAlive() && dialog.Validate() && self.isAlive() && !tellUnreadText(dialog);
}

/// Gives lists a least height of some rows, so that they don't look empty in a small dialog.
void keepRowsInView(const wxWindow& window) {
    constexpr int leastLines = 6;
    for (wxWindow* const child : window.GetChildren()) {
        if (child->IsTopLevel()) continue;
        if (!dynamic_cast<const ScrolledWindow*>(child) || !child->HasFlag(wxVSCROLL)) {
            keepRowsInView(*child);
        } else if (const int least = leastLines * guiFontLineHeight(); child->GetMinHeight() < least) {
            child->SetMinSize({child->GetMinWidth(), least});
            child->InvalidateBestSize();
        }
    }
}

/// Enlarges the window if its content needs more room, but never beyond the screen.
void fitToContentAndScreen(wxTopLevelWindow& window) {
    if (!window.GetSizer()) return;
    const int screen = wxDisplay::GetFromWindow(&window);
    const wxRect room = wxDisplay(screen == wxNOT_FOUND ? 0 : screen).GetClientArea();
    const bool isResizable = window.HasFlag(wxRESIZE_BORDER);
    if (isResizable) keepRowsInView(window);
    wxSize size = window.GetSizer()->ComputeFittingWindowSize(&window);
    size.DecTo(room.GetSize());
    if (isResizable) {
        wxSize least = window.GetMinSize();
        least.IncTo(size);
        window.SetMinSize(least);
    }
    if (window.IsMaximized()) return;
    size.IncTo(window.GetSize());
    size.DecTo(room.GetSize());
    if (size == window.GetSize()) return;
    const wxPoint corner = window.GetPosition() - (size - window.GetSize()) / 2;
    const wxPoint last = room.GetBottomRight() + wxPoint(1, 1) - size;
    window.SetSize(
        wxRect({std::clamp(corner.x, room.x, last.x), std::clamp(corner.y, room.y, last.y)}, size));
}

} // namespace

Dialog::Dialog(wxWindow* parent, const quor::String& title, long style, const quor::String& name)
    : wxDialog(parent, wxID_ANY, title, wxDefaultPosition, wxDefaultSize, style, name) {
    SetAffirmativeId(wxID_OK);
    SetEscapeId(wxID_CANCEL);
    gtk::ignoreKeysUntilShown(*this);
    Bind(wxEVT_BUTTON, &Dialog::onButton, this);
    Bind(wxEVT_CHAR_HOOK, &Dialog::onCharHook, this);
    Bind(wxEVT_TEXT_ENTER, &Dialog::onTextEnter, this);
    Bind(wxEVT_DESTROY, &Dialog::onDestroyed, this);
    Bind(wxEVT_CHILD_FOCUS, [](wxChildFocusEvent& event) {
        event.Skip();
        if (!dynamic_cast<const ButtonBase*>(event.GetWindow())) forgetUnreadText();
    });
    Bind(wxEVT_CLOSE_WINDOW, [this](wxCloseEvent& event) {
        if (!ended) onClose(event);
    });
}

/// Saves only the geometry, as the other settings need the derived dialog, which is destroyed already.
Dialog::~Dialog() {
    Unbind(wxEVT_DESTROY, &Dialog::onDestroyed, this);
    if (remembered.empty() || ended) return;
    remembered.resize(1);
    saveRemembered();
}

void Dialog::setContent(SizerChain& content, wxSize size, const quor::String& geometryKey, Settings more) {
    SetSizer(SizerChain::vertical().add(content, 1, wxEXPAND | wxALL, defaultBorder()).build());
    if (size == wxDefaultSize) {
        GetSizer()->SetSizeHints(this);
    } else {
        SetSize(size);
    }
    CentreOnParent();
    if (!geometryKey.empty()) remember(geometryKey, std::move(more));
}

void Dialog::DoCentre(int direction) {
    const quor::ValueScope whole(m_parent, wxGetTopLevelParent(m_parent));
    wxDialog::DoCentre(direction);
}

void Dialog::remember(const quor::String& geometryKey, Settings more) {
    remembered = std::move(more);
    remembered.insert(remembered.begin(), std::make_shared<GeometrySetting>(geometryKey, this));
    for (const auto& setting : remembered) setting->load(quor::appSettings());
}

void Dialog::saveRemembered() const {
    for (const auto& setting : remembered) setting->save(quor::appSettings());
}

/// Saves the settings while the dialog is still whole.
void Dialog::onDestroyed(wxWindowDestroyEvent& event) {
    event.Skip();
    if (event.GetEventObject() != this) return;
    if (!ended) saveRemembered();
    remembered.clear();
}

bool Dialog::Destroy() {
    endModalDialogs(*this, [this] {
        if (!ended) saveRemembered();
        remembered.clear();
        wxDialog::Destroy();
    });
    return true;
}

void Dialog::accept() {
    if (takeInput(*this)) endDialog(GetAffirmativeId());
}

void Dialog::cancel() {
    endDialog(GetEscapeId());
}

void Dialog::endDialog(int code) {
    if (ended) return;
    ended = true;
    SetReturnCode(code);
    saveRemembered();
    const quor::Guard self(this);
    (code == GetAffirmativeId() ? accepted : cancelled).emit();
    if (!self.isAlive()) return;
    if (IsModal()) {
        endModalDialog(*this, code);
    } else {
        Hide();
        if (destroysWhenEnded) destroyLater(this);
    }
}

bool Dialog::Show(bool show) {
    // The toolkit may take the dialog as shown even after its end.
    if (show && ended && IsShown()) wxDialog::Show(false);
    if (show) ended = false;
    if (show && !IsShown()) fitToContentAndScreen(*this);
    const bool hasChanged = wxDialog::Show(show);
    if (show && hasChanged) gtk::keepPositionUntilShown(*this);
    return hasChanged;
}

int Dialog::ShowModal() {
    App::instance()->closeSplashScreen();
    gtk::closeOpenMenu(); // an open menu would keep the keyboard and the mouse
    forgetPopUpMenu();
    closeOpenLists(wxTopLevelWindows);
    if (GetParent()) {
        hangUnder(wxGetTopLevelParent(GetParent()));
        GetParent()->Bind(wxEVT_DESTROY, &Dialog::onParentDestroyed, this);
    }
    const quor::Guard self(this);
    const int code = wxDialog::ShowModal();
    if (self.isAlive() && GetParent()) GetParent()->Unbind(wxEVT_DESTROY, &Dialog::onParentDestroyed, this);
    return code;
}

/// Changes the dialog's parent. `Reparent` would embed the dialog in its new parent.
void Dialog::hangUnder(wxWindow* parent) {
    GetParent()->RemoveChild(this);
    if (parent) parent->AddChild(this);
}

/// Ends the dialog when its parent is destroyed. The dialog first leaves the parent, which would otherwise
/// delete it.
void Dialog::onParentDestroyed(wxWindowDestroyEvent& event) {
    event.Skip();
    if (event.GetEventObject() != GetParent()) return;
    hangUnder(nullptr);
    endModalDialogs(*this, [] {});
}

void Dialog::onClose(wxCloseEvent& event) {
    const quor::Guard self(this);
    const bool isModal = IsModal();
    cancel();
    if (!self.isAlive()) return;
    if (!event.CanVeto()) {
        if (!isModal) destroyLater(this);
    } else if (!ended) {
        event.Veto();
    }
}

void Dialog::onButton(wxCommandEvent& event) {
    if (event.GetId() == GetAffirmativeId()) {
        if (canReadTyping(*this)) accept();
    } else if (event.GetId() == wxID_APPLY) {
        if (canReadTyping(*this)) takeInput(*this);
    } else if (event.GetId() == GetEscapeId()) {
        cancel();
    } else {
        event.Skip();
    }
}

namespace {

/// True if the window is in a box whose list is open.
bool isInOpenList(const wxWindow* window) {
    const wxComboCtrl* box = nullptr;
    for (; window && !box; window = window->GetParent()) box = dynamic_cast<const wxComboCtrl*>(window);
    return box && box->IsPopupShown();
}

bool usesEnter(const wxWindow& focus) {
    if (dynamic_cast<const ButtonBase*>(&focus) || isInOpenList(&focus)) return true;
    return dynamic_cast<const wxTextAreaBase*>(&focus) && focus.HasFlag(wxTE_MULTILINE | wxTE_PROCESS_ENTER);
}

/// Offers the key to the focused control, such as a table, and returns true if the control uses it.
bool isTaken(const wxWeakRef<wxWindow>& focus, const wxKeyEvent& key) {
    for (const auto& type : {wxEVT_KEY_DOWN, wxEVT_CHAR}) {
        wxKeyEvent offered(type, key);
        if (!focus || focus->HandleWindowEvent(offered)) return true;
    }
    return false;
}

} // namespace

void Dialog::onCharHook(wxKeyEvent& event) {
    const int key = event.GetKeyCode();
    if (key == WXK_ESCAPE && !event.HasAnyModifiers()) {
        const quor::Guard self(this);
        if (!takeBackTyping() && self.isAlive() && !ended) cancel();
        return;
    }
    const bool isEnter = (key == WXK_RETURN || key == WXK_NUMPAD_ENTER) && !event.HasAnyModifiers();
    if (isEnter && onEnter(event)) return;
    if (pressMnemonic(*this, event)) return;
    event.Skip();
}

/// Handles Enter. Returns false when the key has to be handled in the usual way.
bool Dialog::onEnter(const wxKeyEvent& key) {
    wxWindow* const focus = FindFocus();
    if (!GetDefaultItem() || (focus && usesEnter(*focus))) return false;
    return (focus && focus->HasFlag(wxWANTS_CHARS) && isTaken(focus, key)) || pressDefaultButton();
}

/// Handles Enter in a text field. The event's `GetInt` is 1 if the field has just taken a typed text.
void Dialog::onTextEnter(wxCommandEvent& event) {
    const bool isForField = event.GetInt() && !confirmedByFields;
    if (isForField && tellUnreadText(*this)) return;
    event.Skip(ended || isForField || !pressDefaultButton());
}

bool Dialog::pressDefaultButton() {
    auto* button = dynamic_cast<ButtonBase*>(GetDefaultItem());
    if (!button) return false;
    button->press();
    return true;
}

Button* createOkButton(wxWindow* parent, const quor::String& label) {
    auto* const button = new Button(parent, FindThemedPng("tick"), label, 0, wxID_OK);
    button->SetDefault();
    return button;
}

Button* createCancelButton(wxWindow* parent, const quor::String& label) {
    return new Button(parent, FindThemedPng("cross"), label, 0, wxID_CANCEL);
}

} // namespace qwx
