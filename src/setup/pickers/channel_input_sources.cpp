/*
 * Lists the inputs of a channel and lets the user add and remove them. Row n stands for input
 * number n + 1, and the model caches only the count, looking up each input when its text is
 * needed. Edits write to the item inside an undo scope and then bring its companion up to date.
 * They don't touch the rows themselves: the model listens to the item, and onNodeEvent() counts
 * again and notifies the view.
 */
#include "setup/pickers/channel_input_sources.h"

#include <algorithm>
#include <utility>

#include <wx/sizer.h>

#include "framework/base/translate.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/logic_terms.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "widgets/grid/model_grid.h"
#include "widgets/windows/run_guarded.h"

using quor::ModelIndex;
using quor::translate;

namespace {

// Returns the highest number in use and not how many there are, so gaps keep their rows.
// References 1 and 3 give three rows, of which row 1 has no channel.
int countInputs(const SetupItem& channel) {
    const std::vector<uint16_t> numbers = getReferenceNumbers(channel);
    return numbers.empty() ? 0 : *std::ranges::max_element(numbers);
}

} // namespace

// ---- The model

ChannelInputSourcesModel::~ChannelInputSourcesModel() {
    if (item) item->removeListener(this);
}

void ChannelInputSourcesModel::setChannel(UnifiedChannel* newChannel) {
    // Must come before the item is replaced, or the old one would keep a listener that nothing
    // removes.
    if (item) item->removeListener(this);
    shown = newChannel;
    item = newChannel ? newChannel->item() : nullptr;
    if (item) item->addListener(this);
    count = item ? countInputs(*item) : 0;
    notifyChanged();
}

/// Updates the rows. Deselects them after undo, as they may show other inputs.
void ChannelInputSourcesModel::onNodeEvent(const SetupNodeEvent&) {
    const int before = std::exchange(count, countInputs(*item));
    // An item that is no longer valid isn't asked for its setup.
    const bool isReplaying = item->isValid() && item->getSetup().isReplaying();
    if (isReplaying && count != before) tellMovedRows({}, [](int) { return -1; });
    notifyChanged();
}

UnifiedChannel* ChannelInputSourcesModel::inputChannelAt(int row) const {
    if (row < 0 || row >= count) return nullptr;
    const quor::RCPtr<SetupItem> input = InputModifierChain(item, static_cast<uint16_t>(row + 1)).source();
    return input ? unifiedChannelOfItem(input) : nullptr;
}

quor::String ChannelInputSourcesModel::getText(const ModelIndex& index, quor::ValueRole role) const {
    const int row = index.row();
    if (row < 0 || row >= count || role != quor::ValueRole::Text) return {};
    const UnifiedChannel* const input = inputChannelAt(row);
    // An input whose channel can't be found still has a row, with a text made from what is known
    // about the lost channel.
    return input ? input->name() : lostChannelText(findLostChannel(*item, uint16_t(row + 1)));
}

int ChannelInputSourcesModel::rowCount(const ModelIndex& parent) const {
    return parent.isNull() ? count : 0;
}

void ChannelInputSourcesModel::appendInputs(const std::vector<UnifiedChannel*>& inputs) {
    if (!shown) return;
    const SetupUndoScope scope(*item, translate("Add input(s) to %0").arg(shown->displayName()));
    // Counts in a local variable, because writing a source can trigger onNodeEvent(), which
    // changes count during the loop. With two inputs present, the first new one gets number 3.
    // Inputs beyond the maximum are skipped.
    int number = count;
    for (UnifiedChannel* const input : inputs)
        if (++number <= mostListedInputs) setSourceItem(item, static_cast<uint16_t>(number), input->item());
    updateCompanion();
}

bool ChannelInputSourcesModel::eraseSelection(const quor::ModelSelection& selection) {
    std::vector<int> rows = selection.rows();
    // Drops rows that don't exist, so that no undo step is opened if nothing remains.
    std::erase_if(rows, [this](int row) { return row < 0 || row >= count; });
    if (!shown || rows.empty()) return false;
    const SetupUndoScope scope(*item, translate("Remove input(s) from %0").arg(shown->displayName()));
    // Goes backwards, so that removing an input can't change the numbers of those still to be
    // removed. For rows 1 and 3, input 4 goes first and then input 2. This relies on the rows
    // being in ascending order.
    std::for_each(rows.rbegin(), rows.rend(), [this](int row) { removeInput(*item, uint16_t(row + 1)); });
    updateCompanion();
    return true;
}

// Copies the item's references to its companion, if it has one. Callers do this while their undo
// scope is open, so that one undo reverts both items.
void ChannelInputSourcesModel::updateCompanion() const {
    const quor::RCPtr<SetupItem> companion = getXref(*item, RID_REVERT_COMPANION);
    if (companion) copyReferencesFrom(*companion, *item);
}

// ---- The editor

wxBoxSizer* ChannelInputSourcesEditor::create(wxWindow* parent) {
    wxBoxSizer* const layout =
        GenericModelEditor::create(parent, AddButton | RemoveButton | RemoveErasesSelection | ButtonsBelow);
    setModel(&inputs);
    grid().behaviour.keepsSelectionByModel = true;
    return layout;
}

void ChannelInputSourcesEditor::add() {
    UnifiedChannel* const channel = inputs.channel();
    if (!channel) return;
    auto& channels = channel->getSetup().part<UnifiedChannelModel>();
    ChannelSelectionDialog dialog(&grid(),
                                  channels.getChannelFilterModel(ChannelFlag::Numeric | ChannelFlag::Alarm),
                                  {.isMultiple = true});
    // Keeps the channel from being offered as its own input.
    dialog.setExcludedChannel(channel);
    // The editor can be deleted while the modal dialog is open, and the lambda below uses its
    // model.
    const quor::Guard self(this);
    if (dialog.ShowModal() == wxID_OK && self.isAlive())
        runGuarded(&grid(), [&] { inputs.appendInputs(dialog.selectedChannels()); });
}
