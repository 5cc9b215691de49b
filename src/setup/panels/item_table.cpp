#include "setup/panels/item_table.h"

#include <algorithm>
#include <utility>

#include <wx/sizer.h>

#include "setup/model/setup.h"
#include "setup/panels/form_cell_editors.h"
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
    grid().gridSelectionChanged.connect(this, [this] {
        if (!list->isReading()) notePlace();
    });
    grid().selectionChanged.connect(this, [this] {
        if (!list->isReading()) readSelection();
    });
    list->rowsRead.connect(this, &ItemTable::followRows);
    readSelection();
}

/// The grid outlives the model.
ItemTable::~ItemTable() {
    grid().gridSelectionChanged.disconnect(this);
    grid().selectionChanged.disconnect(this);
    list->rowsRead.disconnect(this);
    grid().endEdit(false);
    buttons->setEditorFactory(nullptr);
    grid().setModel(nullptr);
}

void ItemTable::editLikeForm(ItemForm& form, std::function<quor::String(int columnId)> propertyOf) {
    sharedEditors = std::make_unique<FormCellEditors>(*this, form, std::move(propertyOf));
    buttons->setEditorFactory(sharedEditors.get());
}

ItemTable::Editor& ItemTable::editor() const {
    return *buttons;
}

void ItemTable::setGroup(const quor::RCPtr<SetupGroup>& group) {
    if (group == list->getGroup()) return;
    grid().clearSelection();
    list->setGroup(group);
}

void ItemTable::refresh(bool wasReplay) {
    isReplay = wasReplay;
    list->refresh();
}

// ---- The selection

void ItemTable::notePlace() {
    const ModelSelection& shown = grid().selection();
    if (!shown.isEmpty()) place = {std::ranges::min(shown.rows()), grid().userColumn()};
}

/// When all that was selected has gone, the row that has come to its place is, or else the last one. Keys go
/// on to the same column, also in rows that come back.
void ItemTable::followRows() {
    const quor::Guard guard(this);
    const quor::RCPtr<SetupGroup>& group = list->getGroup();
    const bool isReplayed = group && group->isValid() && group->getSetup().isReplaying();
    const SetupItems back = returned.follow(list->items(), list->itemNames(),
                                            std::exchange(isReplay, false) || isReplayed, selected);
    const int row = std::min(place.row(), grid().rowCount() - 1), column = place.column();
    if (!back.empty()) {
        const bool isShown = select(back) && guard.isAlive() && !grid().selection().isEmpty();
        if (isShown) grid().setUserCell({std::ranges::min(grid().selection().rows()), column});
    } else if (!selected.empty() && grid().modelSelection().isEmpty() && row >= 0) {
        grid().setSelection(ModelSelection({row, column}));
    }
    if (!guard.isAlive()) return;
    notePlace();
    readSelection();
}

void ItemTable::readSelection() {
    SetupItems items = list->itemsOf(grid().modelSelection());
    buttons->setEnabled(list->isEditable());
    for (const auto action : {Editor::Action::Remove, Editor::Action::Up, Editor::Action::Down})
        buttons->setButtonEnabled(action, !items.empty());
    if (items == selected) return;
    selected = items;
    selectionChanged.emit(items);
}

bool ItemTable::select(const SetupItems& items) {
    const ModelSelection rows = list->selectionOf(items);
    if (rows.isEmpty()) return false;
    grid().setModelSelection(rows);
    grid().ensureSourceSelectionVisible(rows);
    return true;
}

/// In the order of the table: an edit begins with the first one.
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
    const quor::RCPtr<SetupGroup> group = list->getGroup();
    const SetupItems added = addItems(*group);
    if (guard.isAlive()) select(added);
}

bool ItemTable::deleteSelection() {
    return list->eraseSelection(ModelSelection(grid().modelSelection()));
}

void ItemTable::move(int direction) {
    if (list->moveSelection(ModelSelection(grid().modelSelection()), direction))
        grid().ensureSourceSelectionVisible(grid().modelSelection());
}
