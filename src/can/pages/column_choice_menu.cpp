/*
 * Keeps three things in step: the chosen columns, the columns of the table's model, and what the
 * settings store under a key prefix. A toggled menu item, a reset, an accepted dialog and a
 * dragged title all end in setChoice, which replaces the current choice, rebuilds the model's
 * columns and stores the result at once. Nothing is stored until use has set a prefix, because
 * save returns early while it is empty.
 */
#include "can/pages/column_choice_menu.h"

#include "can/pages/can_page.h"
#include "can/pages/signal_columns_dialog.h"
#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"

using quor::appSettings;
using quor::String;

ColumnChoiceMenu::ColumnChoiceMenu(ItemTable& table, MakeColumn makeColumn)
    : table(table), makeColumn(std::move(makeColumn)) {
    qwx::HeaderView& header = *table.editor().header();
    header.enableColumnMoving();
    header.columnMoved.connect(this, &ColumnChoiceMenu::onColumnMoved);
    header.columnRightClicked.connect(this, [this] { popUp(); });
}

void ColumnChoiceMenu::use(const String& keyPrefix, ColumnChoice newDefaults, const String& olderStateKey) {
    // A call with the present prefix ends here, so its newDefaults are ignored.
    if (keyPrefix == prefix) return;
    // This must come before the prefix changes, or the old columns would be stored under the new
    // key.
    save();
    prefix = keyPrefix;
    defaults = std::move(newDefaults);
    const auto stored = [](const String& key) { return appSettings().getValue(key, String()).toString(); };
    current = ColumnChoice::fromText(stored(prefix + "/columns"), defaults);
    rebuildColumns();
    // The grid's state is loaded after the rebuild, so that it meets the new columns. The older
    // key is only read; the next save writes to the key of the prefix.
    const String stateKey = stored(prefix + "/grid").empty() ? olderStateKey : prefix + "/grid";
    if (!stateKey.empty()) table.editor().stateSetting(stateKey)->load(appSettings());
}

void ColumnChoiceMenu::save() const {
    if (prefix.empty()) return;
    appSettings().setValue(prefix + "/columns", current.toText());
    table.editor().stateSetting(prefix + "/grid")->save(appSettings());
}

void ColumnChoiceMenu::setChoice(ColumnChoice newChoice) {
    current = std::move(newChoice);
    rebuildColumns();
    save();
}

void ColumnChoiceMenu::rebuildColumns() {
    replaceColumns(table, [this] {
        auto& columns = table.model().traits().columns;
        columns.clear();
        // The id lets onColumnMoved turn a position in the grid back into an entry of the choice.
        for (const int id : current.shownIds()) columns.emplace_back(makeColumn(id)).columnId = id;
    });
}

void ColumnChoiceMenu::popUp(const wxWindow* button) {
    table.editor().endEdit();
    // The page may be destroyed while the menu is open.
    const auto ifAlive = [self = quor::GuardedPtr(this)](std::function<void()> command) {
        return [self, command = std::move(command)] {
            if (self) command();
        };
    };
    qwx::MenuPopup menu;
    menu.append(quor::translate("Choose and Order Columns..."), ifAlive([this] { askInDialog(); }));
    menu.append(quor::translate("Reset Columns"), ifAlive([this] { setChoice(defaults); }));
    menu.AppendSeparator();
    for (const ColumnChoice::Entry& entry : current.entries) {
        // The id is captured by value because entry refers into current, which setChoice replaces.
        const auto toggle = [this, id = entry.id] {
            ColumnChoice toggled = current;
            toggled.toggle(id);
            setChoice(std::move(toggled));
        };
        menu.appendCheck(makeColumn(entry.id).text, entry.isShown, ifAlive(toggle))
            ->Enable(current.canToggle(entry.id));
    }
    table.PopupMenu(
        &menu, button ? table.ScreenToClient(button->GetScreenRect().GetBottomLeft()) : wxDefaultPosition);
}

void ColumnChoiceMenu::askInDialog() {
    // ShowModal handles events, so this object may be destroyed or use may switch the prefix
    // before it returns. The result is applied only if neither has happened; otherwise it would
    // end up in the columns of another prefix.
    const quor::Guard self(this);
    const String asked = prefix;
    std::map<int, String> titles;
    for (const ColumnChoice::Entry& entry : current.entries) titles[entry.id] = makeColumn(entry.id).text;
    SignalColumnsDialog dialog(&table, current, [&titles](int id) { return titles.at(id); });
    if (dialog.ShowModal() == wxID_OK && self.isAlive() && prefix == asked) setChoice(dialog.result());
}

void ColumnChoiceMenu::onColumnMoved(int from, int to) {
    const auto* const moved = table.model().traits().columnAt(from);
    const auto* const target = table.model().traits().columnAt(to);
    if (!moved || !target) return;
    ColumnChoice reordered = current;
    reordered.move(moved->columnId, target->columnId);
    setChoice(std::move(reordered));
}
