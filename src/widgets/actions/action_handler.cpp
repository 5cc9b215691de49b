#include "widgets/actions/action_handler.h"

#include <algorithm>

#include <wx/accel.h>
#include <wx/dialog.h>
#include <wx/textctrl.h>

#include "widgets/actions/action.h"
#include "widgets/windows/app.h"

namespace qwx {

namespace {

/// Whether a text edit does something with the key itself, such as Ctrl+C or Delete.
bool editsText(const wxWindow* focus, const wxAcceleratorEntry& key) {
    if (!dynamic_cast<const wxTextEntryBase*>(focus)) return false;
    const bool isFunctionKey = key.GetKeyCode() >= WXK_F1 && key.GetKeyCode() <= WXK_F24;
    if (key.GetFlags() & wxACCEL_ALT) return false;
    if (!(key.GetFlags() & wxACCEL_CTRL)) return !isFunctionKey && key.GetKeyCode() != WXK_ESCAPE;
    static constexpr int withControl[] = {'A',        'C',        'V',       'X',      'Y',
                                          'Z',        WXK_LEFT,   WXK_RIGHT, WXK_HOME, WXK_END,
                                          WXK_INSERT, WXK_DELETE, WXK_BACK,  WXK_UP,   WXK_DOWN};
    return std::ranges::find(withControl, key.GetKeyCode()) != std::end(withControl);
}

} // namespace

ActionHandler& ActionHandler::instance() {
    static auto& handler = *new ActionHandler; // outlives all actions
    return handler;
}

void ActionHandler::add(Action& action) {
    actions.push_back(&action);
}

void ActionHandler::remove(Action& action) {
    std::erase(actions, &action);
    if (action.accelerator().IsOk()) shortcutsChanged();
}

Action* ActionHandler::find(int id) const {
    const auto found = std::ranges::find(actions, id, &Action::id);
    return found == actions.end() ? nullptr : *found;
}

Action* ActionHandler::findByName(const quor::String& name) const {
    const auto found = std::ranges::find(actions, name, &Action::name);
    return found == actions.end() ? nullptr : *found;
}

void ActionHandler::shortcutsChanged() {
    if (rebuildPosted) return;
    rebuildPosted = true;
    App::postToMainThread(this, [this] { rebuildAccelerators(); });
}

void ActionHandler::rebuildAccelerators() {
    rebuildPosted = false;
    std::erase_if(windows, [](const auto& window) { return !window; });
    for (auto* window : wxTopLevelWindows) {
        if (auto* top = dynamic_cast<wxTopLevelWindow*>(window)) setShortcuts(*top);
    }
}

void ActionHandler::setShortcuts(wxTopLevelWindow& top) {
    const auto shortcuts = shortcutsIn(top);
    const auto isTop = [&](const auto& window) { return window.get() == &top; };
    const bool isKnown = std::ranges::any_of(windows, isTop);
    if (shortcuts.empty() && !isKnown) return;
    top.SetAcceleratorTable(wxAcceleratorTable(static_cast<int>(shortcuts.size()), shortcuts.data()));
    if (isKnown) return;
    windows.emplace_back(&top);
    top.Bind(wxEVT_MENU, [this](wxCommandEvent& event) { onShortcut(event); });
}

std::vector<wxAcceleratorEntry> ActionHandler::shortcutsIn(const wxTopLevelWindow& top) const {
    std::vector<wxAcceleratorEntry> shortcuts; // the first one counts
    for (const wxWindow* window = &top; window; window = window->GetParent()) {
        for (const auto* action : actions) {
            const bool isHome = action->owner() && wxGetTopLevelParent(action->owner()) == window;
            if (isHome && action->accelerator().IsOk()) shortcuts.push_back(action->accelerator());
        }
        if (dynamic_cast<const wxDialog*>(window)) break;
    }
    return shortcuts;
}

void ActionHandler::onShortcut(wxCommandEvent& event) {
    auto* action = find(event.GetId());
    const bool isDone =
        action && !editsText(wxWindow::FindFocus(), action->accelerator()) && action->trigger();
    event.Skip(!isDone);
}

} // namespace qwx
