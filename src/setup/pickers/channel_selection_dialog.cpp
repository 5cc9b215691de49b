/*
 * Lets the user search a channel list and choose from it. The rows pass through a chain of models:
 * `channels` adds the row for no channel, `offered` hides the excluded channel, `sorted` orders
 * the rest, and `found` hides what the search doesn't match. The grid shows `found`, so its row
 * numbers differ from those of `channels`, and selections are translated between the two ends of
 * the chain. The caller reads the result with selectedChannels.
 */
#include "setup/pickers/channel_selection_dialog.h"

#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_windows.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/text_scale.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"

using quor::ModelSelection;
using quor::String;
using quor::translate;

namespace {

/// True if the list has only logic channels. The user can then add one.
bool isLogicList(ChannelFilterWord filter) {
    // The filter must match exactly. Alarm combined with a flag other than OnChange doesn't count
    // as a logic list.
    return filter == ChannelFlag::Alarm || filter == (ChannelFlag::Alarm | ChannelFlag::OnChange);
}

} // namespace

// The members are initialised in the order of their declaration: createAddButton needs `list` to
// be set already. The order in which the controls are created also gives the tab order, from the
// search field to the grid and the buttons.
ChannelSelectionDialog::ChannelSelectionDialog(wxWindow* parent,
                                               quor::RefCountedGuardedPtr<ChannelFilterModel> shownList,
                                               Options options)
    : Dialog(parent, translate("Channel Selection"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "ChannelSelectionDialog"),
      list(std::move(shownList)),
      channels(options.offersNone ? std::optional(translate("{None}")) : std::nullopt),
      searchRow(search.createUI(this)),
      grid(new qwx::ModelGridAuto(this)),
      addButton(createAddButton()),
      okButton(qwx::createOkButton(this)) {
    channels.setSource(list.get());
    offered.setHideFunction([this](quor::Model*, int row) {
        // Compares whole channels, so excluding one member hides the channel that it belongs to.
        return excluded && channels.channelAt(row) == excluded->unifiedChannel();
    });
    offered.setSourceModel(&channels);
    // `channels` is both the source of the rows and the policy that sorts them. It gets `offered`
    // as the model to sort, and has to look up there where the row for no channel is.
    sorted.setSortPolicy(&channels);
    sorted.setSourceModel(&offered);
    sorted.setSorted(true);
    found.setSourceModel(&sorted);

    grid->behaviour.keepsSelectionByModel = true;
    grid->setModel(&found);
    grid->setSelectionMode(qwx::SelectionMode::Rows);
    grid->setDeleteKeyEnabled(false);
    grid->look.setEllipsize(true);
    grid->setSelectionPolicy(options.isMultiple ? qwx::SelectionPolicy::Extended
                                                : qwx::SelectionPolicy::Single);
    // The header must control `sorted`, because the grid's own model `found` only hides rows.
    qwx::addHeaderView(*grid).attachSortProxy(sorted);
    layOut();
    search.connectHideModel(&found);
    search.focusSearchTextLater();

    okButton->Disable();
    // The row for no channel also counts as a selection and enables the button, although
    // selectedChannels is then empty.
    grid->gridSelectionChanged.connect(
        this, [this](const ModelSelection& selection) { okButton->Enable(!selection.isEmpty()); });
    grid->activated.connect(this, [this] { accept(); });
    grid->viewport().Bind(wxEVT_KEY_DOWN, [this, options](wxKeyEvent& event) {
        const bool selectsAll = options.isMultiple && event.GetKeyCode() == 'A' &&
                                event.GetModifiers() == wxMOD_CONTROL && found.rowCount() > 0;
        if (!selectsAll) return event.Skip();
        // Covers only the rows of `found`, so Ctrl+A during a search selects the hits and not the
        // whole list. The check of the row count above keeps the last row from becoming -1.
        grid->setSelection({found.index(0, -1), found.index(found.rowCount() - 1, -1), &found});
    });
    search.selectHits(*grid, [this](int row) {
        // `row` counts the visible rows, and must be traced back through the proxies before
        // `channels` can look it up.
        const UnifiedChannel* const channel = channels.channelAt(found.rootIndexAt(row, 0).row());
        return channel ? channel->name() : String();
    });
}

ChannelSelectionDialog::~ChannelSelectionDialog() {
    // The grid is a child window, which the base class destroys after the models, as they are
    // members of this class. It must let go of `found` before that.
    grid->setModel(nullptr);
}

qwx::Button* ChannelSelectionDialog::createAddButton() {
    // addChannel calls addLogicChannel without checking it, which is allowed because the button
    // only exists if that function is set.
    if (!channelWindows().addLogicChannel || !list || !isLogicList(list->getFilter())) return nullptr;
    auto* const button = new qwx::Button(this, FindThemedPng("plus"), translate("&Add..."));
    button->clicked.connect(this, &ChannelSelectionDialog::addChannel);
    return button;
}

void ChannelSelectionDialog::layOut() {
    grid->SetMinSize({qwx::lengthForTexts(240), 240});
    auto buttons = qwx::SizerChain::horizontal();
    buttons.add(addButton).addSpacer(0, 1).add(okButton).add(qwx::createCancelButton(this));
    auto all = qwx::SizerChain::vertical();
    all.add(searchRow, 0, wxEXPAND).add(grid, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    setConfirmedByFields();
    setContent(all, {qwx::lengthForTexts(300), 420}, "ChannelSelectionDialog/geometry",
               {sorted.stateSetting("ChannelSelectionDialog/sort")});
}

void ChannelSelectionDialog::setExcludedChannel(Channel* channel) {
    excluded = channel;
    // The hide function reads `excluded`, but the proxy can't notice that it has changed.
    offered.rebuildRows();
}

void ChannelSelectionDialog::selectChannel(Channel* channel) {
    const quor::ModelIndex index = channels.indexOf(channel);
    if (!index.isValid()) return grid->clearSelection();
    // The index is one of `channels`, so the grid is told which model it comes from.
    grid->setSelectionFrom(ModelSelection(index), channels);
    grid->ensureSourceIndexVisible(index);
}

std::vector<UnifiedChannel*> ChannelSelectionDialog::selectedChannels() const {
    std::vector<UnifiedChannel*> selected;
    // The row for no channel has no channel to return and is left out. If it is selected together
    // with two channels, the result has two entries.
    for (const quor::ModelIndex& index : grid->selectionIn(channels))
        if (UnifiedChannel* const channel = channels.channelAt(index.row())) selected.push_back(channel);
    return selected;
}

UnifiedChannel* ChannelSelectionDialog::selectedChannel() const {
    const auto selected = selectedChannels();
    return selected.empty() ? nullptr : selected.front();
}

/// Adds a channel and chooses it at once.
void ChannelSelectionDialog::addChannel() {
    Setup* const setup = list ? list->getSetup() : nullptr;
    UnifiedChannel* const added = setup ? channelWindows().addLogicChannel(this, *setup) : nullptr;
    // If no channel was added, this dialog ends as cancelled too, and doesn't return to the list.
    if (!added) return cancel();
    // The search must be cleared first, since it could hide the new channel and keep it from being
    // selected. The selection in turn must be made before accept, as it is the result of the
    // dialog.
    search.clear();
    selectChannel(added);
    accept();
}
