/*
 * Shows the monitored channels in an editable table and adds new ones through a modal dialog.
 * findNode names the group of gauges to follow, showValues hands that group to the table, and
 * leaveSetup takes it away again. The table's add button reaches askAndAdd through the addItems
 * callback. Since the dialog runs its own event loop, the setup or the panel may go away before
 * askAndAdd continues.
 */
#include "features/panels/monitor_setup_panel.h"

#include "features/panels/monitor_channel_model.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/panels/item_table.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/model_grid.h"

MonitorSetupPanel::MonitorSetupPanel(wxWindow* parent)
    : DeviceSetupPanel(parent, "MonitorSetupPanel"),
      table(new ItemTable(body(), std::make_unique<MonitorChannelModel>(),
                          ItemTable::Editor::AddButton | ItemTable::Editor::RemoveButton |
                              ItemTable::Editor::Header | ItemTable::Editor::EditOnTyping |
                              ItemTable::Editor::ButtonsBelow)) {
    constexpr int narrowestColumn = 48;
    constexpr int narrowestTable = 320;
    constexpr int rowsInView = 19;
    qwx::AbstractModelGrid& grid = *controls.named("grid", &table->grid());
    grid.setResizeMargin(1);
    grid.setMinimumColumnWidth(narrowestColumn);
    // Makes room for 19 rows: at a default height of 20 pixels, that is 380.
    table->SetMinSize({narrowestTable, rowsInView * int(grid.rowAxis().defaultItemSize())});
    controls.named("addButton", table->editor().button(ItemTable::Editor::Action::Add));
    controls.named("deleteButton", table->editor().button(ItemTable::Editor::Action::Remove));
    table->addItems = [this](SetupGroup& gauges) { return askAndAdd(gauges); };

    auto page = qwx::SizerChain::vertical();
    controls.setContent(page.add(controls.divider("box"), 0, wxEXPAND).add(table, 1, wxEXPAND));
}

quor::RCPtr<SetupNode> MonitorSetupPanel::findNode(Setup& setup) {
    return MonitorChannelModel::groupOf(setup);
}

void MonitorSetupPanel::showValues(Setup&) {
    table->setGroup(followedGroup());
}

void MonitorSetupPanel::leaveSetup() {
    // Ending the dialog makes ShowModal in askAndAdd return wxID_CANCEL, so nothing is added to
    // the setup being left.
    if (openDialog && openDialog->IsModal()) openDialog->EndModal(wxID_CANCEL);
    table->setGroup(nullptr);
}

SetupItems MonitorSetupPanel::askAndAdd(SetupGroup& gauges) {
    auto& channels = gauges.getSetup().part<UnifiedChannelModel>();
    const quor::Guard self(this);
    ChannelSelectionDialog dialog(this, channels.getChannelFilterModel(MonitorChannelModel::channelFilter),
                                  {.isMultiple = true});
    openDialog = &dialog;
    // The order matters: if the panel was destroyed while the dialog was open, self reports it
    // before a member is used. The gauges may have become invalid in that time, too.
    if (dialog.ShowModal() != wxID_OK || !self.isAlive() || !gauges.isValid()) return {};

    // The cast is valid because the constructor gives the table a MonitorChannelModel.
    SetupItems added =
        static_cast<MonitorChannelModel&>(table->model()).addChannels(dialog.selectedChannels());
    if (!added.empty())
        CallAfter([this] { table->grid().editLastRow(); }); // after the table has selected the rows
    return added;
}

void MonitorSetupPanel::selectAll() {
    table->selectAll();
}

void MonitorSetupPanel::selectNone() {
    table->selectNone();
}

bool MonitorSetupPanel::deleteSelection() {
    return table->deleteSelection();
}

bool MonitorSetupPanel::canDelete() {
    return table->canDelete();
}
