/*
 * Runs actions from keys that no window has consumed. The application-wide key-down handler stores
 * such a key in `unusedKey`; the character event that follows, or a callback from a focused native
 * control, then calls `runShortcut`. That takes the stored key and looks for an owned action whose
 * shortcut matches and works in the focused top window. Actions are held as plain pointers, so
 * `remove` must be called before an action dies.
 */
#include "widgets/actions/action_handler.h"

#include <algorithm>
#include <utility>

#include <wx/accel.h>
#include <wx/dialog.h>

#include "widgets/actions/action.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/windows/app.h"

namespace qwx {

namespace {

// Modifiers must match in both directions: Ctrl+S does not fire for Ctrl+Shift+S, because the
// Shift flag is false while `ShiftDown` is true.
bool isSameKey(const wxAcceleratorEntry& shortcut, const wxKeyEvent& key) {
    const int flags = shortcut.GetFlags();
    return shortcut.IsOk() && shortcut.GetKeyCode() == key.GetKeyCode() &&
           bool(flags & wxACCEL_CTRL) == key.ControlDown() &&
           bool(flags & wxACCEL_SHIFT) == key.ShiftDown() && bool(flags & wxACCEL_ALT) == key.AltDown();
}

/// True if `topWindow` is `owner`, or a frame that belongs to `owner`.
bool sharesShortcuts(const wxWindow* owner, const wxWindow* topWindow) {
    // A dialog ends the climb, so its parent's shortcuts don't work in it. The comparison with
    // `owner` comes first, so a dialog still has the shortcuts of its own actions.
    while (topWindow && topWindow != owner && !dynamic_cast<const wxDialog*>(topWindow))
        topWindow = topWindow->GetParent();
    return topWindow == owner;
}

} // namespace

ActionHandler& ActionHandler::instance() {
    static auto& handler = *new ActionHandler; // never destroyed, so that it outlives all actions
    return handler;
}

/// Listens to the keys that no window has used. The application gets the pressed key, then its character.
/// Native controls handle keys only after both: see `followNativeControl`.
ActionHandler::ActionHandler() {
    wxTheApp->Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
        event.Skip();
        unusedKey = event;
    });
    wxTheApp->Bind(wxEVT_CHAR, [this](wxKeyEvent& event) {
        const auto* const focused = static_cast<const wxWindow*>(event.GetEventObject());
        // Equal timestamps tie the character to the stored key press. Without this test, an older
        // key could run a shortcut.
        const bool isOurs = event.GetTimestamp() == unusedKey.GetTimestamp() && !gtk::isNative(*focused);
        event.Skip(!isOurs || !runShortcut(*focused));
    });
    App::focusChanged().connect(this, [this](wxWindow*, wxWindow* focused) { followNativeControl(focused); });
    followNativeControl(wxWindow::FindFocus());
}

void ActionHandler::followNativeControl(wxWindow* focused) {
    if (focused && gtk::isNative(*focused))
        gtk::whenKeyIsUnused(*focused, [this, focused] { return runShortcut(*focused); });
}

bool ActionHandler::runShortcut(const wxWindow& focused) {
    // Taking the key out keeps one press from running a second shortcut.
    const wxKeyEvent key = std::exchange(unusedKey, {});
    Action* const action = refreshAndFindByKey(*wxGetTopLevelParent(const_cast<wxWindow*>(&focused)), key);
    if (!action) return false;
    if (!action->isEnabled()) {
        refused.emit(*action);
        return false;
    }
    action->trigger();
    return true;
}

void ActionHandler::add(Action& action) {
    actions.push_back(&action);
}

void ActionHandler::remove(Action& action) {
    std::erase(actions, &action);
}

Action* ActionHandler::find(int id) const {
    const auto found = std::ranges::find(actions, id, &Action::id);
    return found == actions.end() ? nullptr : *found;
}

Action* ActionHandler::findByName(const quor::String& name) const {
    const auto found = std::ranges::find(actions, name, &Action::name);
    return found == actions.end() ? nullptr : *found;
}

Action* ActionHandler::refreshAndFindByKey(const wxWindow& topWindow, const wxKeyEvent& key) const {
    Action* found = nullptr;
    for (Action* const action : actions) {
        if (!action->owner() || !isSameKey(action->accelerator(), key)) continue;
        if (!sharesShortcuts(wxGetTopLevelParent(action->owner()), &topWindow)) continue;
        // Refreshes before testing, since the enabled state may be out of date. A disabled match
        // is only remembered while the search goes on for an enabled one.
        if (action->refresh) action->refresh();
        if (action->isEnabled()) return action;
        if (!found) found = action;
    }
    return found;
}

} // namespace qwx
