/*
 * Keeps a page of tables in step with the setup and with the port chosen in its port panel. A
 * change in the setup only marks the page and posts one call to the main thread, while a new port
 * or setup refreshes at once. All of them end in `refresh`, where the port panel comes first,
 * because the tables and controls then depend on its port. Open edits are closed before the rows
 * below them are replaced.
 */
#include "can/pages/can_page.h"

#include <algorithm>
#include <utility>

#include "can/pages/can_port_panel.h"
#include "setup/model/setup.h"
#include "widgets/actions/help_id.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/app.h"
#include "widgets/windows/settings_changed_event.h"

namespace {

constexpr int narrowestColumn = 48;

/// Drops text that the user has typed. Otherwise a text box would write it when it loses the focus.
void dropTypedText(wxWindow& editor) {
    if (auto* const edit = dynamic_cast<qwx::TextEdit*>(&editor)) edit->revert();
    for (wxWindow* const child : editor.GetChildren()) dropTypedText(*child);
}

// Reverts the text before the edit ends, because closing the editor can take the focus away and so
// write the text after all.
void abandonEdit(qwx::AbstractGrid& grid) {
    if (wxWindow* const editor = grid.openEditor()) dropTypedText(*editor);
    grid.endEdit(false);
}

} // namespace

void fitColumnsToSamples(ItemTable& table) {
    std::vector<int> widths;
    const auto widthOf = [&](const quor::String& text) {
        return table.grid().GetTextExtent(text + "    ").x;
    };
    // The widest of the three counts: a sample of 70 pixels under a title of 55 gives 70, while 30
    // under 40 gives the minimum of 48.
    for (const ItemListModel::Column& column : table.model().traits().columns)
        widths.push_back(std::max({narrowestColumn, widthOf(column.sizeText), widthOf(column.text)}));
    table.grid().setColumnWidths(widths);
}

void sortTable(ItemTable& table, int column, quor::ModelSortMode mode) {
    table.editor().sortProxy()->setSort(column, mode);
    table.editor().header()->setSortIndicator(column, mode);
}

void replaceColumns(ItemTable& table, const std::function<void()>& replace) {
    ItemTable::Editor& editor = table.editor();
    editor.endEdit();
    auto& columns = table.model().traits().columns;
    const SetupItems selected = table.selectedItems();
    const quor::ModelSortMode sortMode = editor.sortProxy()->sortMode();
    // The sorted column is remembered by its id, since `replace` may move it and leave this
    // pointer dangling. If id 7 goes from index 2 to 0, the table is sorted by 0 again; if it is
    // gone, the table stays unsorted.
    const auto* const sorted = table.model().traits().columnAt(editor.sortProxy()->sortColumn());
    const int sortedId = sorted ? sorted->columnId : -1;
    editor.storeColumnWidths();
    // The proxy takes its column by index, which may mean another column or none after `replace`.
    sortTable(table, 0, quor::ModelSortMode::None);

    replace();
    table.model().notifyChanged();

    // Gives new columns a width before the stored widths of the others are put back.
    fitColumnsToSamples(table);
    editor.applyColumnWidths();
    const auto again = std::ranges::find(columns, sortedId, &ItemListModel::Column::columnId);
    if (again != columns.end()) sortTable(table, int(again - columns.begin()), sortMode);
    table.select(selected);
    table.grid().updateLayout();
}

CanPage::CanPage(wxWindow* parent, const quor::String& name) : AppPanel(parent, name) {}

CanPage::~CanPage() {
    // Stops listening first, so that no event reaches a page that is being destroyed.
    if (root) root->removeListener(this);
    for (ItemTable* const table : tables) abandonEdit(table->grid());
    layout.saveToApp();
}

// ---- The windows

CanPortPanel* CanPage::createPortPanel(wxWindow* parent) {
    ports = new CanPortPanel(parent);
    ports->portChanged.connect(this, [this] {
        for (ItemTable* const table : tables) {
            table->editor().endEdit();
            table->selectNone();
        }
        refresh();
    });
    return ports;
}

ItemTable* CanPage::createTable(wxWindow* parent, std::unique_ptr<ItemListModel> model,
                                ItemTable::Editor::Options buttons) {
    using Editor = ItemTable::Editor;
    auto* const table = new ItemTable(parent, std::move(model),
                                      buttons | Editor::Header | Editor::Sortable | Editor::PlainGrid |
                                          Editor::ButtonsBelow | Editor::ButtonTexts);
    qwx::AbstractModelGrid& grid = table->grid();
    grid.setResizeMargin(1);
    grid.setMinimumColumnWidth(narrowestColumn);
    grid.look.setAlternateRowColour(qwx::SmartColour("Preferences/AltRowColour"));
    grid.look.setAlternateRows(true);
    grid.setCellRenderer(new qwx::ModelTraitsRenderer(table->model()));
    grid.viewport().Bind(wxEVT_CHAR, [&grid](wxKeyEvent& event) {
        // Handlers bound last run first, so the triggers set here already hold when the grid gets
        // this same key.
        event.Skip();
        // In the first column, typed text searches for a row by its name, and doesn't open the editor.
        using enum qwx::EditTrigger;
        const bool isName = grid.keyColumn() == 0;
        grid.setEditTriggers(isName ? qwx::EditTriggers(Usual) : Usual | Typing);
    });
    fitColumnsToSamples(*table);
    return tables.emplace_back(table);
}

wxWindow* CanPage::createHexBox(wxWindow* parent, std::string_view helpKey) {
    auto* const box = new qwx::CheckBox(parent);
    quor::AssignHelpId(helpKey, box);
    const auto showSetting = [box] {
        box->SetValue(qwx::canIdDisplayFormat() != quor::CanIdFormat::Decimal);
    };
    showSetting();
    box->Bind(qwx::EVT_SETTINGS_CHANGED, [showSetting](wxEvent&) { showSetting(); });
    box->clicked.connect(box, &qwx::setHexCanIds);
    return box;
}

void CanPage::remember(quor::SettingsProperties settings) {
    layout = std::move(settings);
    layout.loadFromApp();
    // Calls the override of the derived class, whose windows must exist by now.
    updateControls();
}

// ---- Following the setup

bool CanPage::canEdit() const {
    const CanPortSetup port = ports->port();
    return port && !port.isProtected() && getSetup()->getSetupKind() != Setup::Kind::Locked;
}

quor::RCPtr<SetupGroup> CanPage::channelGroup() const {
    return root ? getSetup()->getInfoItem()->getGroup(TID_OUTPUT) : nullptr;
}

void CanPage::setSetup(const std::shared_ptr<Setup>& newSetup) {
    const quor::RCPtr<SetupNode> newRoot = newSetup ? newSetup->getRoot() : nullptr;
    const std::shared_ptr<Setup> former = getSetup(); // kept alive, as the tables still show it
    // Compares the roots, as the listener is attached to them. With the same root, open edits are
    // kept.
    if (newRoot != root) {
        for (ItemTable* const table : tables) abandonEdit(table->grid());
        if (root) {
            root->removeListener(this);
            layout.saveToApp();
        }
        root = newRoot;
        if (root) root->addListener(this);
    }
    AppPanel::setSetup(newSetup);
    // The panel emits no `portChanged` while it lists the new ports, so the page refreshes itself.
    ports->setSetup(newSetup);
    refresh();
}

void CanPage::onNodeEvent(const SetupNodeEvent&) {
    // The first of several events finds the flag false and posts a call. Of ten events in a row,
    // nine do nothing.
    if (!std::exchange(isDirty, true)) qwx::App::postToMainThread(this, [this] { refreshIfDirty(); });
}

void CanPage::refreshIfDirty() {
    if (isDirty) refresh();
}

void CanPage::refresh() {
    // Cleared first, so that a change during the refresh posts another one.
    isDirty = false;
    ports->refreshIfPending();
    prepareTables();
    for (ItemTable* const table : tables) table->model().refresh();
    updateControls();
}

void CanPage::onSettingsChanged() {
    AppPanel::onSettingsChanged();
    for (ItemTable* const table : tables) table->model().notifyChanged();
}
