/*
 * Shows the channels of a setup in a grid that can be searched and sorted, and keeps the selection
 * while the rows behind it change. Rows pass from the list through the optional proxy, the search
 * and the sorting to the grid. A new setup, a new proxy or a click on "Show Predefined" builds
 * this chain again. While isModelChanging is set, the grid's selection signals are ignored;
 * followModel then restores the selection from the remembered channels and names, and reports it.
 * Removing and copying affect only selected rows that the search shows.
 */
#include "setup/pickers/channel_list_panel.h"

#include <algorithm>
#include <memory>
#include <optional>

#include "framework/base/translate.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/panels/main_window.h"
#include "setup/pickers/channel_list_proxy.h"
#include "widgets/actions/context_menu.h"
#include "widgets/actions/help_id.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/cut_cells.h"
#include "widgets/grid/empty_notice.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/list_button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/app.h"
#include "widgets/windows/run_guarded.h"

using quor::ModelIndex;
using quor::ModelSelection;
using quor::translate;

namespace {

/// Creates editors for the names. Converts the list's rows to rows of the model of all channels.
class ChannelNameEditors final : public quor::ModelEditorFactory {
  public:
    wxWindow* createEditor(wxWindow* parent, quor::Model* model, const ModelIndex& index,
                           const quor::ModelEditorStyle& style, quor::ModelEditorHost* host) override {
        const auto* const list = dynamic_cast<ChannelFilterModel*>(model);
        // Only the names in column 0 get an editor here, not the further columns of a proxy.
        if (!list || !list->getSetup() || index.column() != 0) return nullptr;
        auto& all = list->getSetup()->part<UnifiedChannelModel>();
        // The factory gets the model of all channels, so the index must be mapped to that model.
        // The same row number in the filtered list can mean another channel.
        return list->editorFactory()->createEditor(parent, &all, list->mapToDelegate(index), style, host);
    }
};

/// Returns the place of the first selected row if it is visible.
std::optional<int> visiblePlace(qwx::AbstractModelGrid& grid) {
    // The row counts in the sorted and searched grid. Comparing it before and after a change thus
    // tells whether the channel has moved on the screen.
    if (grid.selection().isEmpty() || !grid.isSelectionVisible()) return std::nullopt;
    return grid.selection().first().row();
}

/// A grid in which the Delete key does the same as the button "Remove". If channels can't be removed, a
/// message explains why.
class ChannelGrid final : public qwx::ModelGridAuto {
  public:
    using ModelGridAuto::ModelGridAuto;
    const quor::Signal<> deletePressed;
    ChannelNameEditors nameEditors;

    /// Returns the whole text if the cell is too narrow for it.
    quor::String cellToolTip(int row, int column) const override {
        return qwx::missingCellWidth(*this, row, column) > 0 ? cellText(row, column) : quor::String();
    }

  protected:
    // Emits even if nothing is selected, as the key isn't disabled like the button. removeSelected
    // checks for this case itself.
    bool onDeleteKey() override {
        deletePressed.emit();
        return true;
    }
};

} // namespace

// The order of the fields in the class matters here: searchRow is made by search, and emptyNotice
// needs the finished grid.
ChannelListPanel::ChannelListPanel(wxWindow* parent, ChannelFilterWord filter, ChannelKind newChannelKind)
    : Panel(parent, wxTAB_TRAVERSAL, "ChannelListPanel"),
      filter(filter),
      newChannelKind(newChannelKind),
      searchRow(search.createUI(this)),
      grid(new ChannelGrid(this)),
      emptyNotice(new qwx::EmptyNotice(*grid, translate("No Channels"))),
      showPredefined(new qwx::CheckBox(this, translate("Show Predefined"))),
      addButton(new qwx::Button(this, FindThemedPng("plus"))),
      removeButton(new qwx::Button(this, FindThemedPng("delete"))) {
    // The row counts in the list, as a proxy in between keeps the same rows. Only the name is
    // searched, and a row without a channel has no text to find.
    search.searchedText = [this](int row) {
        const UnifiedChannel* const channel = list->getChannel(row);
        return channel ? channel->name() : quor::String();
    };
    search.connectHideModel(&found);
    sorted.setSourceModel(&found);
    sorted.setSorted(true);

    // The selection is kept in rows of the source model, so a channel that the search hides stays
    // selected. shownSelection leaves such channels out.
    grid->behaviour.keepsSelectionByModel = true;
    grid->setModel(&sorted);
    grid->setSelectionMode(qwx::SelectionMode::Rows);
    grid->setSelectionPolicy(qwx::SelectionPolicy::Extended);
    grid->setMinimumColumnWidth(48);
    grid->look.setEllipsize(true);
    grid->setToolTipsEnabled(true);

    layOut();
    bindEvents();
    updateControls();
}

// Child windows are destroyed by the base class, after the fields of this class. Without these
// calls the grid would still refer to the sorted model when that is gone.
ChannelListPanel::~ChannelListPanel() {
    grid->setEditorFactory(nullptr);
    grid->setModel(nullptr);
}

void ChannelListPanel::layOut() {
    auto buttons = qwx::SizerChain::horizontal();
    buttons.add(showPredefined, 0, wxALIGN_CENTER_VERTICAL).addSpacer(0, 1).add(addButton).add(removeButton);
    SetSizer(qwx::SizerChain::vertical()
                 .add(searchRow, 0, wxEXPAND)
                 .add(grid, 1, wxEXPAND)
                 .add(buttons, 0, wxEXPAND)
                 .build());

    quor::AssignHelpId("ChannelList/grid", grid);
    quor::AssignHelpId("ChannelList/showPredefined", showPredefined);
    quor::AssignHelpId("ChannelList/addButton", addButton);
    quor::AssignHelpId("ChannelList/removeButton", removeButton);
}

void ChannelListPanel::bindEvents() {
    qwx::HeaderView& header = qwx::addHeaderView(*grid).attachSortProxy(sorted);
    quor::AssignHelpId("ChannelList/gridHeader", &header);
    header.sortChanged.connect(this, [this] { revealSelectionLater(); });
    grid->editorClosing.connect(this, [this] { revealSelectionLater(); });
    // The search changes only the visible selection, so both signals are needed.
    grid->gridSelectionChanged.connect(this, &ChannelListPanel::followSelection);
    grid->selectionChanged.connect(this, &ChannelListPanel::followSelection);
    grid->contextMenu.connect(this, &ChannelListPanel::showMenu);
    showPredefined->clicked.connect(this, &ChannelListPanel::rebuildModel);
    addButton->clicked.connect(this, [this] { runGuarded(this, [this] { addChannel(); }); });
    const auto remove = [this] { runGuarded(this, [this] { removeSelected(); }); };
    removeButton->clicked.connect(this, remove);
    // The cast is valid because the constructor creates the grid as a ChannelGrid. The header
    // knows only the abstract type.
    static_cast<ChannelGrid*>(grid)->deletePressed.connect(this, remove);
    for (qwx::Button* const button : {addButton, removeButton}) qwx::keepKeyboardInList(*button, *grid);
}

void ChannelListPanel::setEmptyText(const quor::String& text) {
    emptyNotice->setText(text);
}

// rebuildModel still reads the hidden box, so its present state remains in force.
void ChannelListPanel::hideShowPredefined() {
    showPredefined->Hide();
    Layout();
}

// ---- The model

void ChannelListPanel::setSetup(const std::shared_ptr<Setup>& newSetup) {
    const std::shared_ptr<Setup> former = std::exchange(setup, newSetup); // still shown until the end
    rebuildModel();
}

void ChannelListPanel::setProxy(ChannelListProxy* newProxy) {
    // Must be set before the old proxy loses its source. That empties the grid, and
    // followSelection would otherwise replace the remembered channels with an empty selection.
    isModelChanging = true;
    if (proxy) proxy->setSourceModel(nullptr);
    proxy = newProxy;
    rebuildModel();
}

void ChannelListPanel::rebuildModel() {
    isModelChanging = true;
    // Removes both slots that connectModel has added, so a list that lives on elsewhere no longer
    // calls this panel.
    if (list) list->changed.disconnect(this);
    // The check box only adds a restriction. The filter from the constructor applies in both
    // cases.
    const ChannelFilterWord hidden = showPredefined->GetValue() ? 0 : FilterWord::WithoutPredefined;
    list = setup ? setup->part<UnifiedChannelModel>().getChannelFilterModel(filter | hidden) : nullptr;
    grid->setEditorFactory(list ? &static_cast<ChannelGrid*>(grid)->nameEditors : nullptr);
    connectModel();
    // Listeners learn of the new model first, because the rows that followModel reports next refer
    // to it.
    modelChanged.emit(list.get());
    followModel();
}

/// Connects one slot before those of the grid and one after them, as slots are called in this order.
void ChannelListPanel::connectModel() {
    // Both slots hold this pointer, so the place that the first one stores is still there for the
    // second one after this method has ended.
    const auto place = std::make_shared<std::optional<int>>();
    if (list)
        list->changed.connect(this, [this, place] {
            // The grid may change its selection before the second slot runs. The flag protects the
            // remembered channels until followModel has used them.
            isModelChanging = true;
            *place = visiblePlace(*grid);
        });
    // Setting the sources connects the proxies and the grid to the list, and so puts them between
    // the two slots. Moving these lines would break that order.
    if (proxy) proxy->setSourceModel(list.get());
    found.setSourceModel(proxy ? static_cast<quor::Model*>(proxy) : list.get());
    if (list)
        list->changed.connect(this, [this, place] {
            followModel();
            // Scrolls to a renamed channel, which may have moved.
            if (*place && visiblePlace(*grid) != *place) revealSelectionLater();
        });
}

// Channels whose objects are gone are looked up by name. If A and B are selected and undo replaces
// the object of B, its pointer is null, but the name "B" finds the new object, and both rows are
// selected again.
void ChannelListPanel::followModel() {
    // Both vectors have the same length, as readSelection fills them together.
    for (size_t index = 0; list && index < selected.size(); ++index)
        if (!selected[index]) selected[index] = list->findByName(selectedNames[index]);
    const ModelSelection rows = rowsOf(selected);
    if (!(rows == grid->modelSelection())) grid->setModelSelection(rows);
    // Cleared only after the rows are set, so the grid's signals for that are still ignored. The
    // selection is then reported once, even if the channels are the same, as their rows may
    // differ.
    isModelChanging = false;
    readSelection();
    tellSelection();
}

void ChannelListPanel::updateControls() {
    addButton->Enable(bool(list));
    // Only visible rows count. If the search hides all selected channels, there is nothing to
    // remove.
    removeButton->Enable(list && !grid->selection().isEmpty());
}

// ---- The selection

void ChannelListPanel::followSelection() {
    if (isModelChanging) return;
    readSelection();
    // Two signals of the grid lead here, so one change may arrive twice. The comparison keeps it
    // from being reported twice.
    if (selectedChannels() != told) tellSelection();
}

// Also remembers the channels that the search hides, so they aren't lost when the model changes.
void ChannelListPanel::readSelection() {
    const std::vector<UnifiedChannel*> channels = channelsIn(grid->modelSelection());
    selected.assign(channels.begin(), channels.end());
    selectedNames.clear();
    for (const UnifiedChannel* const channel : channels) selectedNames.push_back(channel->name());
    updateControls();
}

void ChannelListPanel::tellSelection() {
    // Stored before the signal, so that a slot which changes the selection again is compared with
    // the latest state.
    told = selectedChannels();
    selectionChanged.emit(grid->modelSelection());
}

ModelSelection ChannelListPanel::rowsOf(const Channels& channels) const {
    ModelSelection rows;
    for (const auto& channel : channels)
        if (list) rows.add(list->indexOf(channel.get()));
    rows.setWholeRows();
    return rows;
}

// The rows must be those of the list, not of the sorted grid. Rows without a channel are skipped.
std::vector<UnifiedChannel*> ChannelListPanel::channelsIn(const ModelSelection& rows) const {
    std::vector<UnifiedChannel*> channels;
    for (const int row : rows.rowsInOrder())
        if (UnifiedChannel* const channel = list ? list->getChannel(row) : nullptr)
            channels.push_back(channel);
    return channels;
}

std::vector<UnifiedChannel*> ChannelListPanel::selectedChannels() const {
    const ModelSelection& all = grid->modelSelection();
    // A single selected channel counts even if the search hides it; of several, only the visible
    // ones count. If A, B and C are selected and C is hidden, the result is A and B. If only C is
    // selected, it is C.
    return channelsIn(all.count() == 1 ? all : shownSelection());
}

/// Returns the selected rows without those that the search hides.
ModelSelection ChannelListPanel::shownSelection() const {
    // Gives rows of the list, as channelsIn and eraseSelection expect them.
    return list ? grid->selectionIn(*list) : ModelSelection();
}

UnifiedChannel* ChannelListPanel::selectedChannel() const {
    const std::vector<UnifiedChannel*> channels = selectedChannels();
    return channels.size() == 1 ? channels.front() : nullptr;
}

void ChannelListPanel::selectChannels(const std::vector<UnifiedChannel*>& channels) {
    const ModelSelection rows = rowsOf(Channels(channels.begin(), channels.end()));
    grid->setModelSelection(rows);
    grid->ensureSourceSelectionVisible(rows);
}

bool ChannelListPanel::showItem(const SetupItem& item) {
    UnifiedChannel* const channel = list ? list->findByItem(item) : nullptr;
    if (channel) reveal(*channel);
    return channel;
}

/// Selects a channel. Clears the search if it hides the channel.
void ChannelListPanel::reveal(UnifiedChannel& channel) {
    // The mapped index is invalid if the search hides the row. A search that shows the channel is
    // left as it is. Callers must make sure that there is a list.
    if (!sorted.mapFromRoot(list->indexOf(&channel)).isValid()) search.clear();
    selectChannels({&channel});
}

/// Scrolls to the selection later, as its rows may still move after editing or sorting.
void ChannelListPanel::revealSelectionLater() {
    // The selection is read when the function runs, so changes made in the meantime are taken into
    // account.
    qwx::App::postToMainThread(this, [this] { grid->ensureSourceSelectionVisible(grid->modelSelection()); });
}

// ---- Commands

void ChannelListPanel::addChannel() {
    // Needs a list. updateControls enables the button only if there is one.
    UnifiedChannel* const added = list->getChannel(list->createChannel(newChannelKind).row());
    if (!added) return;
    // Editing starts in the current cell, so the new channel must be selected first.
    reveal(*added);
    grid->editCurrentCell(true); // the user will enter the name next
}

void ChannelListPanel::removeSelected() {
    if (grid->selection().isEmpty()) return;
    // Must be read before the rows are erased. It counts in the sorted grid, like the row that is
    // selected afterwards.
    const int place = grid->selection().rows().front();
    list->eraseSelection(shownSelection());
    // If row 3 of 10 is removed, the former row 4 takes its place and is selected. If the last row
    // 9 is removed, min(9, 8) selects row 8. If no row is left, the result is -1.
    const int next = std::min(place, sorted.rowCount() - 1);
    if (next < 0) return;
    grid->setSelection(ModelSelection(sorted.index(next, 0)));
    grid->ensureIndexVisible(sorted.index(next, 0));
}

void ChannelListPanel::showMenu(const ModelIndex& index) {
    const UnifiedChannel* const channel = list ? list->getChannel(index.row()) : nullptr;
    if (!channel) return;
    qwx::MenuPopup menu;
    // Copies the names of all visible selected channels, not just the one under the mouse.
    menu.append(translate("Copy Names"), [this] { copyNames(); });
    const SetupChannel* const source = channel->rootSource();
    if (source && channel->flags() & ChannelFlag::Can) {
        menu.AppendSeparator();
        // The item may be removed while the menu is open, so it is checked only when the entry is
        // chosen.
        menu.append(translate("Show in CAN tab"), [item = source->item()] {
            MainWindow* const window = MainWindow::instance();
            if (window && item->isValid()) window->showNode(item);
        });
    }
    qwx::popUpContextMenu(*this, menu);
}

void ChannelListPanel::copyNames() const {
    quor::String names;
    // Each name ends with a line break, the last one too: A and B become "A\nB\n".
    for (const UnifiedChannel* const channel : channelsIn(shownSelection())) names += channel->name() + "\n";
    qwx::setClipboardText(names);
}
