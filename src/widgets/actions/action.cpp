/*
 * Keeps one command of the user in step wherever it is shown. The setters store a changed value
 * and pass it on to the menu items and tools that carry the command's id. Choosing one of these
 * runs `trigger`, which ends in `announce` unless the action is disabled or the typing in a text
 * field takes over. Menus and tool bars are held by weak references, and their handlers hold a
 * guarded pointer to the action, so either side may be destroyed first.
 */
#include "widgets/actions/action.h"

#include <algorithm>

#include <wx/aui/auibar.h>

#include "widgets/actions/action_handler.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/windows/typed_text.h"

namespace qwx {

namespace {

/// Adds a menu or a tool bar to the known ones. Returns false if it is known already.
template <class Place>
bool remember(std::vector<wxWeakRef<Place>>& places, Place& place) {
    // Entries of destroyed places leave the list only here; until then the update methods skip
    // them.
    std::erase_if(places, [](const auto& known) { return !known; });
    const auto isSame = [&](const auto& known) { return known.get() == &place; };
    if (std::ranges::any_of(places, isSame)) return false;
    places.emplace_back(&place);
    return true;
}

} // namespace

Action::Action(int id) : command(id == wxID_ANY ? wxWindow::NewControlId() : id) {
    ActionHandler::instance().add(*this);
}

Action::~Action() {
    ActionHandler::instance().remove(*this);
}

void Action::configure(wxWindow* owner, const quor::String& title, const quor::String& toolTip,
                       const Icon& icon) {
    window = owner;
    tip = toolTip;
    picture = icon;
    setTitle(title);
}

// For "&Save\tCtrl-S", `text` becomes "&Save". The shorter length shows that there was a tab, and
// `FromString` gets the whole title because it parses what follows the tab. Without a tab, the
// current shortcut stays and becomes the default.
void Action::setTitle(const quor::String& title) {
    text = title.BeforeFirst('\t');
    if (text.length() != title.length()) {
        wxAcceleratorEntry parsed;
        if (parsed.FromString(title)) setAccelerator(parsed.GetFlags(), parsed.GetKeyCode());
    }
    defaultShortcut = shortcut;
    // Needed even after `setAccelerator`, which returns early if the shortcut is the same although
    // the label may be new.
    updateAppearance();
}

void Action::setLabel(const quor::String& label) {
    if (label == text) return;
    text = label;
    updateAppearance();
}

void Action::setToolTip(const quor::String& toolTip) {
    if (toolTip == tip) return;
    tip = toolTip;
    updateToolBars();
}

void Action::setStatusText(const quor::String& newText) {
    if (newText == status) return;
    status = newText;
    updateMenus();
}

void Action::setAccelerator(int flags, int keyCode) {
    if (flags == shortcut.GetFlags() && keyCode == shortcut.GetKeyCode()) return;
    shortcut.Set(flags, keyCode, command);
    updateAppearance();
}

void Action::setEnabled(bool enable) {
    // The focused text field's answer outranks the caller's; `enable` counts only if there is no
    // answer.
    if (textCommand) enable = canRunInText(*textCommand).value_or(enable);
    if (enable == enabled) return;
    enabled = enable;
    updateAppearance();
}

void Action::setChecked(bool check) {
    // Also ends recursion when a handler of `triggered` sets the same state again.
    if (check == checked) return;
    checked = check;
    updateAppearance();
    ActionEventArgs args;
    announce(args);
}

bool Action::trigger(ActionEventArgs args) {
    // Must precede the test of `enabled`, which it may change.
    if (refresh) refresh();
    if (!enabled) return false;
    if (takesBackTyping && takeBackTyping()) return true;
    if (textCommand && runInText(*textCommand)) return true;
    // Committing the typed text can run code that destroys this action, so no member may be
    // touched before the check.
    const quor::Guard self(this);
    if (!finishTyping() || !self.isAlive()) return false;
    if (checkable) {
        // Not done by `setChecked`, which would announce the change a first time before the call
        // below.
        checked = !checked;
        updateAppearance();
    }
    return announce(args);
}

bool Action::announce(ActionEventArgs& args) {
    const quor::Guard self(this);
    ActionHandler::instance().announced.emit(*this, args);
    if (self.isAlive()) triggered.emit(checked, args);
    // Safe to read even if a handler destroyed the action, since `args` belongs to the caller.
    return args.handled;
}

quor::String Action::menuText() const {
    if (!shortcut.IsOk()) return text;
    return text + "\t" + quor::String(shortcut.ToString());
}

quor::String Action::tipWithShortcut() const {
    // `GetLabelText` drops the mnemonic mark: "&Save" with Ctrl+S gives "Save (Ctrl+S)".
    const quor::String shown = tip.isEmpty() ? quor::String(wxControl::GetLabelText(text)) : tip;
    if (!shortcut.IsOk()) return shown;
    return shown + " (" + quor::String(shortcut.ToString()) + ")";
}

wxMenuItem* Action::appendToMenu(wxMenu& menu) {
    // An item has either an icon or a tick.
    const bool hasTick = checkable && picture.isEmpty();
    auto* item = new wxMenuItem(&menu, command, menuText(), status, hasTick ? wxITEM_CHECK : wxITEM_NORMAL);
    if (!picture.isEmpty()) item->SetBitmap(picture.toBitmapBundle());
    menu.Append(item);
    // One handler per menu serves all items with this id, so it is bound only the first time.
    if (remember(menus, menu)) {
        const auto chosen = [self = quor::GuardedPtr<Action>(this)](wxCommandEvent&) {
            if (self) self->trigger();
        };
        menu.Bind(wxEVT_MENU, chosen, command);
    }
    // Gives the new item its enabled state and its tick.
    updateMenus();
    return item;
}

void Action::addTo(wxAuiToolBar& toolBar) {
    toolBar.AddTool(command, wxControl::GetLabelText(text), picture.toBitmapBundle(),
                    picture.disabled().toBitmapBundle(), checkable ? wxITEM_CHECK : wxITEM_NORMAL,
                    tipWithShortcut(), wxString(), nullptr);
    if (remember(toolBars, toolBar)) {
        // The reference to the tool bar can't dangle, because the handler is bound to that same
        // tool bar.
        const auto chosen = [self = quor::GuardedPtr<Action>(this), &toolBar](wxCommandEvent&) {
            if (!self) return;
            ActionEventArgs args;
            args.toolBar = &toolBar;
            args.toolRect = toolBar.GetToolRect(self->command);
            self->trigger(args);
        };
        toolBar.Bind(wxEVT_TOOL, chosen, command);
    }
    updateToolBars();
}

void Action::updateAppearance() {
    updateMenus();
    updateToolBars();
}

void Action::updateMenus() {
    for (const auto& menu : menus) {
        auto* item = menu ? menu->FindChildItem(command) : nullptr;
        if (!item) continue;
        if (item->GetItemLabel() != menuText()) item->SetItemLabel(menuText());
        gtk::showTabShortcut(*item, shortcut);
        item->SetHelp(status);
        item->Enable(enabled);
        // A checkable action with an icon has a plain item, which can't be ticked.
        if (item->IsCheckable()) item->Check(checked);
    }
}

void Action::updateToolBars() {
    for (const auto& toolBar : toolBars) {
        if (!toolBar || !toolBar->FindTool(command)) continue;
        toolBar->SetToolShortHelp(command, tipWithShortcut());
        toolBar->EnableTool(command, enabled);
        toolBar->ToggleTool(command, checked);
        // The tool bar draws its tools itself, so a new state shows only after a repaint.
        toolBar->Refresh(false);
    }
}

} // namespace qwx
