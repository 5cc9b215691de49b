/*
 * Shows a group of the channel's item as an editable table of cases, and lets the user add numeric
 * channels to it. refresh() gives the table its group and the model its channel item, while
 * followSetup() only has the model announce a change. The table's add action runs askAndAdd(),
 * which asks for channels in a modal dialog and passes their items to the model.
 */
#include "features/channels/editor/channel_editor_page_case.h"

#include "features/channels/editor/case_channel_model.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/panels/item_table.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "widgets/grid/model_grid.h"

ChannelEditorPageCase::ChannelEditorPageCase(wxWindow* parent)
    : ChannelEditorPage(parent),
      table(new ItemTable(this, std::make_unique<CaseChannelModel>(),
                          ItemTable::Editor::AddButton | ItemTable::Editor::RemoveButton |
                              ItemTable::Editor::UpButton | ItemTable::Editor::DownButton |
                              ItemTable::Editor::Header | ItemTable::Editor::EditOnTyping |
                              ItemTable::Editor::ButtonsBelow | ItemTable::Editor::ButtonTexts)) {
    table->addItems = [this](SetupGroup&) { return askAndAdd(); };
    table->grid().SetMinSize({-1, 96});
    auto inputs = qwx::SizerChain::vertical();
    inputs.add(controls.divider("inputsLabel"), 0, wxEXPAND).add(table, 1, wxEXPAND);
    wxSizer* const column =
        controls.sized("splitter/inputs", inputs.build(), qwx::SplitDirection::Stacked, 120);
    wxSizer* const panes =
        controls.sized("splitter/main", column, qwx::SplitDirection::SideBySide, controls.widthOfColumns(3));
    controls.setContent(
        qwx::SizerChain::vertical().add(controls.divider("divider"), 0, wxEXPAND).add(panes, 1, wxEXPAND));
}

CaseChannelModel& ChannelEditorPageCase::model() const {
    // The cast relies on the constructor, which creates the table with a CaseChannelModel.
    return static_cast<CaseChannelModel&>(table->model());
}

void ChannelEditorPageCase::refresh() {
    const auto item = channelItem();
    const quor::RCPtr<SetupGroup> cases = item ? item->getGroup(TID_GROUP) : nullptr;
    // An open edit belongs to the old group, so it has to end before setGroup() switches to
    // another one. A refresh with the same group doesn't end it here, so typing can go on.
    if (cases != model().getGroup()) table->grid().endEdit(false);
    table->setGroup(cases);
    model().setChannel(item);
}

/// Updates the table, as a condition may have been removed or restored.
void ChannelEditorPageCase::followSetup() {
    model().notifyChanged();
}

SetupItems ChannelEditorPageCase::askAndAdd() {
    if (!mayWrite()) return {};
    auto& channels = channel()->getSetup().part<UnifiedChannelModel>();
    ChannelSelectionDialog dialog(this, channels.getChannelFilterModel(ChannelFlag::Numeric),
                                  {.isMultiple = true});
    // Keeps the channel from being chosen as its own input.
    dialog.setExcludedChannel(channel());
    // The page can be destroyed while the dialog runs its event loop. The guard must exist before
    // ShowModal() and be checked before any member is used again.
    const quor::Guard self(this);
    if (dialog.ShowModal() != wxID_OK || !self.isAlive()) return {};
    SetupItems conditions;
    // Adds one item for each chosen channel, that of its first numeric member. The flag must match
    // the one given to the dialog, since the result is dereferenced directly.
    for (UnifiedChannel* const chosen : dialog.selectedChannels())
        conditions.push_back(chosen->firstMatching(ChannelFlag::Numeric)->item());
    return model().addInputs(conditions);
}
