/*
 * Joins a grid, its buttons and an ItemListModel into one panel. Button commands pass through
 * `Buttons::run` and change the setup, and the rows then follow the setup. After a change of the
 * rows or of the grid's selection, `readSelection` translates the selection into items, updates
 * the buttons and emits `selectionChanged` if the items differ. Handlers may destroy the panel
 * meanwhile, so `add` and `selectAll` check a guard before they go on.
 */
#include "setup/panels/item_table.h"

#include <algorithm>
#include <utility>

#include <wx/sizer.h>

#include "setup/model/setup.h"
#include "widgets/grid/model_grid.h"
#include "widgets/windows/run_guarded.h"

using quor::ModelSelection;

class ItemTable::Buttons final : public Editor {
  public:
    explicit Buttons(ItemTable& table) : table(table) {}

    void add() override {
        run([this] { table.add(); });
    }
    void remove() override {
        run([this] { table.deleteSelection(); });
    }
    void moveUp() override {
        run([this] { table.move(-1); });
    }
    void moveDown() override {
        run([this] { table.move(1); });
    }

  private:
    // Ends an open edit before the command changes any rows. This can run code that destroys the
    // object, so the guard is checked before `table` is used.
    void run(const std::function<void()>& command) {
        const quor::Guard guard(this);
        endEdit();
        if (guard.isAlive() && table.model().isEditable()) runGuarded(&table, command);
    }

    ItemTable& table;
};

ItemTable::ItemTable(wxWindow* parent, std::unique_ptr<ItemListModel> model, Editor::Options options)
    : Panel(parent), list(std::move(model)), buttons(std::make_unique<Buttons>(*this)) {
    SetSizer(buttons->create(this, options));
    grid().setSelectionMode(qwx::SelectionMode::CellOrRows);
    grid().setSelectionPolicy(qwx::SelectionPolicy::Extended);
    grid().behaviour.keepsSelectionByModel = true;
    buttons->setModel(list.get());
    buttons->setEditorFactory(list.get());
    grid().selectionChanged.connect(this, [this] {
        // While views are being notified, the selection may not fit the new rows yet. `rowsRead`
        // follows and reads it once they agree.
        if (!list->isReading()) readSelection();
    });
    list->rowsRead.connect(this, &ItemTable::readSelection);
    readSelection();
}

/// Disconnects the grid, as it is destroyed after the model.
ItemTable::~ItemTable() {
    // The signals are disconnected first, so that ending the edit and taking away the model don't
    // call `readSelection` any more.
    grid().selectionChanged.disconnect(this);
    list->rowsRead.disconnect(this);
    grid().endEdit(false);
    buttons->setEditorFactory(nullptr);
    grid().setModel(nullptr);
}

ItemTable::Editor& ItemTable::editor() const {
    return *buttons;
}

void ItemTable::setGroup(const quor::RCPtr<SetupGroup>& group) {
    if (group == list->getGroup()) return;
    grid().clearSelection();
    list->setGroup(group);
}

// ---- The selection

void ItemTable::readSelection() {
    SetupItems items = list->itemsOf(grid().modelSelection());
    // The buttons are updated even if the items are the same, as the setup may have been locked or
    // unlocked.
    buttons->setEnabled(list->isEditable());
    for (const auto action : {Editor::Action::Remove, Editor::Action::Up, Editor::Action::Down})
        buttons->setButtonEnabled(action, !items.empty());
    if (items == selected) return;
    selected = items;
    // The local copy is emitted, because a listener may select other items and so replace
    // `selected`.
    selectionChanged.emit(items);
}

bool ItemTable::select(const SetupItems& items) {
    const ModelSelection rows = list->selectionOf(items);
    if (rows.isEmpty()) return false;
    grid().setModelSelection(rows);
    grid().ensureSourceSelectionVisible(rows);
    return true;
}

/// Selects from the first to the last row, so that arrow keys then start at the last row.
void ItemTable::selectAll() {
    const quor::Guard guard(this);
    grid().endEdit(true);
    if (!guard.isAlive() || grid().rowCount() == 0) return;
    const quor::Model* const shown = grid().model();
    grid().setSelection({shown->index(0, -1), shown->index(shown->rowCount() - 1, -1), shown});
}

void ItemTable::selectNone() {
    grid().clearSelection();
}

// ---- Edits

void ItemTable::add() {
    if (!addItems) return;
    const quor::Guard guard(this);
    // `Buttons::run` has checked that the model is editable, which implies a group, so the pointer
    // isn't null below.
    const quor::RCPtr<SetupGroup> group = list->getGroup();
    const SetupItems added = addItems(*group);
    // Selecting the items notifies listeners, hence the second check of the guard. Several added
    // items stay selected, and no name is opened.
    if (!guard.isAlive() || !select(added) || added.size() != 1 || !guard.isAlive()) return;
    const auto& columns = list->traits().columns;
    const auto name = std::ranges::find(columns, nameColumnId, &ItemListModel::Column::columnId);
    const bool hasName = name != columns.end();
    const int row = grid().selection().first().row();
    // The column is the position in the list of columns, not the id: a name column in third place
    // gives 2. Without a name column, the first cell is selected.
    grid().setSelection(ModelSelection({row, hasName ? int(name - columns.begin()) : 0}));
    if (hasName && guard.isAlive()) grid().editCurrentCell(true);
}

bool ItemTable::deleteSelection() {
    return grid().eraseSelection();
}

void ItemTable::move(int direction) {
    // The selection is passed as a copy, because the grid's own selection follows the items while
    // they move.
    if (list->moveSelection(ModelSelection(grid().modelSelection()), direction))
        grid().ensureSourceSelectionVisible(grid().modelSelection());
}
