/*
 * Builds a list with buttons beside, above or below it, and connects the standard buttons to
 * methods that change the list's model. `create` makes the grid first, as the buttons and the
 * layout refer to it, and methods that use the grid need `create` to have run. With sorting, a
 * proxy stands between the caller's model and the grid. The actions end a running edit before they
 * touch the rows, and check through a guard that the editor still exists afterwards. Column widths
 * and sorting are saved and loaded through one setting.
 */
#include "widgets/grid/generic_model_editor.h"

#include <algorithm>
#include <utility>

#include <wx/sizer.h>

#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "framework/models/model.h"
#include "framework/models/settings_properties.h"
#include "framework/serial/xml/archive_xml.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/graphics/display_scale.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/grid_columns_setting.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/list_button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/box_sizer.h"
#include "widgets/windows/run_guarded.h"
#include "widgets/windows/window_nesting.h"

namespace qwx {

using quor::ModelSortMode;

namespace {

/// The properties of a button. The buttons are in the order of the actions.
struct ButtonKind {
    GenericModelEditor::Option option;
    const char* icon;
    const char* text;
    const char* tip;
    // The methods are virtual, so a call through this pointer reaches the override of a derived
    // class.
    void (GenericModelEditor::*action)();
};

// An entry's index is also its index in `icons`, `buttons` and `isButtonEnabled`, so the order
// must match `Action`, and the length `actionCount`. The custom buttons have no action, so no
// handler is connected to them here.
constexpr ButtonKind buttonKinds[] = {
    {GenericModelEditor::AddButton, "plus", "&Add", "Add", &GenericModelEditor::add},
    {GenericModelEditor::RemoveButton, "delete", "&Remove", "Remove", &GenericModelEditor::remove},
    {GenericModelEditor::UpButton, "arrow-up", "&Up", "Up", &GenericModelEditor::moveUp},
    {GenericModelEditor::DownButton, "arrow-down", "&Down", "Down", &GenericModelEditor::moveDown},
    {GenericModelEditor::Custom1Button, nullptr, "?", nullptr, nullptr},
    {GenericModelEditor::Custom2Button, nullptr, "?", nullptr, nullptr},
};

} // namespace

GenericModelEditor::GenericModelEditor() {
    isButtonEnabled.fill(true);
    // The icons are loaded before `create`, so that `setIcon` can replace them in between.
    for (int action = 0; action < actionCount; ++action) {
        if (buttonKinds[action].icon) icons[action] = FindThemedPng(buttonKinds[action].icon);
    }
}

GenericModelEditor::~GenericModelEditor() = default;

// The windows.

wxBoxSizer* GenericModelEditor::create(wxWindow* parent, Options newOptions) {
    options = newOptions;
    createGrid(parent);
    createButtons(parent);
    updateButtons();
    return layOut();
}

void GenericModelEditor::createGrid(wxWindow* parent) {
    constexpr long style = wxVSCROLL | wxHSCROLL | wxBORDER_THEME;
    if (options.has(PlainGrid | StretchLastColumn)) {
        list = new ModelGrid(parent, style);
    } else {
        list = new ModelGridAuto(parent, style);
    }
    if (options.has(StretchLastColumn)) list->setStretchColumn(AbstractGrid::lastColumn);
    list->look.setEllipsize(true);
    list->setHotTracking(true);
    list->setDeleteKeyEnabled(options.has(RemoveButton | RemoveErasesSelection));
    list->selectionChanged.connect(this, &GenericModelEditor::updateButtons);

    if (options.has(Sortable)) {
        sorted = std::make_unique<quor::ModelProxySort>();
        // With a header, the list starts unsorted and waits for a click on a title. Without one,
        // it is sorted from the start.
        sorted->setSorted(!options.has(Header));
        // Sorting can move rows, so the selection has to follow the model's rows and not their
        // positions. `moveRows` depends on this flag, too.
        list->behaviour.keepsSelectionByModel = true;
        list->setModel(sorted.get());
    }
    if (options.has(Header)) {
        auto& adapter = addHeaderView(*list);
        titles = &adapter.view();
        if (sorted) adapter.attachSortProxy(*sorted);
        // A change of the sorting decides whether the Up and Down buttons are enabled.
        titles->sortChanged.connect(this, &GenericModelEditor::updateButtons);
    }
    if (options.has(EditOnTyping)) {
        list->setEditTriggers(EditTrigger::Usual | EditTrigger::Typing);
    }
}

void GenericModelEditor::createButtons(wxWindow* parent) {
    const bool isRow = options.has(ButtonsBelow | ButtonsAbove);
    for (int action = 0; action < actionCount; ++action) {
        const ButtonKind& kind = buttonKinds[action];
        if (!options.has(kind.option)) continue;
        // A button without an icon needs its text. `ButtonTexts` adds texts just to buttons with
        // an action, so a custom button with an icon doesn't show its "?".
        const bool showsText = icons[action].isEmpty() || (kind.action && options.has(ButtonTexts));
        auto* const button =
            new Button(parent, icons[action], showsText ? quor::translate(kind.text) : quor::String());
        if (kind.tip && !showsText) button->SetToolTip(quor::translate(kind.tip));
        if (kind.option != AddButton) keepKeyboardInList(*button, *list);
        if (kind.action) {
            button->clicked.connect(this, [this, button, action = kind.action] {
                // This is read before the action runs, as the action may move the focus or destroy
                // the button. After a key press, the focus stays on the button, so that the user
                // can press it again.
                const bool isByMouse = button->HasFocus() && !gtk::isHandlingKey();
                const quor::Guard guard(this);
                runGuarded(list, [&] { (this->*action)(); });
                // A cell that is being edited keeps the focus. Otherwise a form would scroll to the whole
                // list.
                if (isByMouse && guard.isAlive() && !isInside(wxWindow::FindFocus(), list)) list->SetFocus();
            });
        }
        buttons[action] = button;
        if (!bar) bar = new BoxSizer(isRow ? wxHORIZONTAL : wxVERTICAL, defaultBorder());
        bar->Add(button, 0, wxEXPAND);
    }
}

wxBoxSizer* GenericModelEditor::layOut() {
    const bool isRow = options.has(ButtonsBelow | ButtonsAbove);
    auto* const layout = new BoxSizer(isRow ? wxVERTICAL : wxHORIZONTAL, defaultBorder());
    const bool isAbove = options.has(ButtonsAbove) && !options.has(ButtonsBelow);
    if (bar && isAbove) layout->Add(bar, 0, wxEXPAND);
    layout->Add(list, 1, wxEXPAND);
    if (bar && !isAbove) layout->Add(bar, 0, isRow ? wxEXPAND : 0);
    return layout;
}

// With sorting, the grid keeps the proxy as its model, and just the proxy's source changes. The
// header's connection to the proxy thus stays valid.
void GenericModelEditor::setModel(quor::Model* model) {
    if (sorted) {
        sorted->setSourceModel(model);
    } else {
        list->setModel(model);
    }
}

void GenericModelEditor::setEditorFactory(quor::ModelEditorFactory* factory) {
    list->setEditorFactory(factory);
}

void GenericModelEditor::setCellRenderer(quor::RCPtr<IGridCellRenderer> renderer) {
    list->setCellRenderer(std::move(renderer));
}

const quor::ModelSelection& GenericModelEditor::selection() const {
    return list->selection();
}

void GenericModelEditor::endEdit() {
    list->endEdit(true);
}

// The buttons.

void GenericModelEditor::setEnabled(bool on) {
    isEnabled = on;
    updateButtons();
}

void GenericModelEditor::setButtonEnabled(Action action, bool on) {
    isButtonEnabled[int(action)] = on;
    updateButtons();
}

// Combines the general switch, the switch of each button and the sorting. While the header shows a
// sort order, rows can't be moved by hand, because the sorting determines their places. Buttons
// that the options leave out are null and are skipped.
void GenericModelEditor::updateButtons() {
    const bool isSorted = titles && titles->hasSortIndicator();
    for (int action = 0; action < actionCount; ++action) {
        const bool moves = action == int(Action::Up) || action == int(Action::Down);
        const bool on = isEnabled && isButtonEnabled[action] && !(moves && isSorted);
        if (buttons[action]) buttons[action]->Enable(on);
    }
}

// Inserts a row and selects it. The new row's number comes from the model's signal during
// `insertNew`, and `added` stays at -1 if the model inserts nothing, so that the selection doesn't
// change.
void GenericModelEditor::add() {
    const quor::Guard guard(this);
    endEdit();
    if (!guard.isAlive() || !options.has(AddInsertsRow) || !list->model()) return;
    // The row is inserted into the model below the proxy, so the signal's row number belongs to
    // that model. This is why the selection is set with `setModelSelection`.
    quor::Model& rows = *list->model()->rootModel();
    // The connection belongs to this local object, as the handler refers to local variables and
    // must not outlive the call.
    const quor::GuardedObject insertion;
    int added = -1;
    rows.rowsInserted.connect(&insertion, [&](const quor::ModelIndex&, int first, int) { added = first; });
    rows.insertNew(list->modelSelection());
    if (guard.isAlive() && added >= 0) list->setModelSelection(quor::ModelSelection({added, 0}));
}

void GenericModelEditor::remove() {
    const quor::Guard guard(this);
    endEdit();
    if (guard.isAlive() && options.has(RemoveErasesSelection)) list->eraseSelection();
}

// Moves the selected rows by one place, up with -1 and down with 1. If the grid doesn't keep its
// selection by model, the selection must be moved as well: after row 3 has moved up to row 2, the
// selection goes from 3 to 2. Otherwise a second click would move a different row.
void GenericModelEditor::moveRows(int direction) {
    const quor::Guard guard(this);
    endEdit();
    if (!guard.isAlive() || !list->model()) return;
    // The model gets a copy of the selection, since the grid's own one may change while rows move.
    const bool hasMoved = list->model()->moveSelection(quor::ModelSelection(selection()), direction);
    const bool isFollowed = list->behaviour.keepsSelectionByModel;
    if (hasMoved && guard.isAlive() && !isFollowed) list->moveSelection(0, direction);
}

// Stored settings.

std::shared_ptr<quor::SettingsProperty> GenericModelEditor::stateSetting(quor::String key) {
    // The setting may outlive the editor. It then does nothing.
    return quor::lenientXmlSetting(std::move(key), [self = quor::GuardedPtr(this)](quor::Archive& archive) {
        if (self) self->serializeState(archive);
    });
}

void GenericModelEditor::serializeState(quor::Archive& archive) {
    const quor::ArchiveScope scope("ge", archive);
    if (!scope) return;
    serializeGridColumns("gridcols", *list, archive);
    columnWidths.serialize("tagged_gridcols", *list, archive);
    if (sorted && titles) serializeSorting(archive);
    // Loaded widths take effect in the grid's layout here.
    if (archive.isLoading()) list->updateLayout();
}

// Saves or loads the sorting through the same two variables. They start with the current state,
// which is written when saving and may be overwritten when loading.
void GenericModelEditor::serializeSorting(quor::Archive& archive) {
    int column = sorted->sortMode() == ModelSortMode::None ? -1 : sorted->sortColumn();
    int mode = int(sorted->sortMode());
    archive.serializeAttribute("sortcol", column);
    archive.serializeAttribute("sortmode", mode);
    // Without columns, a loaded column number can't be checked, so the sorting stays as it is.
    if (!archive.isLoading() || titles->columnCount() == 0) return;
    const bool exists = column >= 0 && column < titles->columnCount();
    const bool sorts =
        exists && (mode == int(ModelSortMode::Ascending) || mode == int(ModelSortMode::Descending));
    // Stored values may not fit the present columns. Column 7 of a list with 5 columns gives
    // column 0 without sorting, and an unknown mode also turns the sorting off.
    sorted->setSort(exists ? column : 0, sorts ? ModelSortMode(mode) : ModelSortMode::None);
    // The header takes the values from the proxy, so that it shows the sorting that is really in
    // use.
    titles->setSortIndicator(sorted->sortColumn(), sorted->sortMode());
}

void GenericModelEditor::storeColumnWidths() {
    columnWidths.storeAll(*list);
}

void GenericModelEditor::applyColumnWidths() {
    columnWidths.applyAll(*list);
}

} // namespace qwx
