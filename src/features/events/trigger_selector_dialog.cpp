/*
 * Edits the triggers of an effect page by page and holds every change back until the user accepts.
 * The controls show one page at a time: `store` copies them into `choice` under `shownPage`, and
 * `load` fills them from `choice` for the page that is selected now. `reload` runs both in this
 * order, so a new selection in the list first saves the page that is being left. `accept` stores
 * the last page and is the only place that applies the choices to the setup. On displays without
 * triggers per screen, `screens` stays null and all edits go to the page for all screens.
 */
#include "features/events/trigger_selector_dialog.h"

#include "features/events/keypad_events.h"
#include "features/events/trigger_summary.h"
#include "framework/base/translate.h"
#include "screens/library/screens_list_grid_ui.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/event_keys.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/item_selector_strip.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter_layout.h"
#include "widgets/windows/run_guarded.h"

using quor::translate;
using qwx::SizerChain;

TriggerSelectorDialog::TriggerSelectorDialog(wxWindow* parent, Channel& channel, EventEffectCode effect,
                                             uint16_t screen)
    : Dialog(parent, translate("Select Trigger"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "TriggerSelectorDialog"),
      target(&channel),
      choice(channel, effect) {
    setDestroyWhenEnded(true);
    const DisplayTypeInfo& display = channel.getSetup().getDisplayType();
    SizerChain triggers = createTriggersPane(display);
    auto buttons = SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(qwx::createOkButton(this)).add(qwx::createCancelButton(this));
    if (display.hasPerScreenTimerTriggers) {
        layOutWithScreens(triggers, buttons);
    } else {
        setContent(triggers.add(buttons, 0, wxEXPAND), wxDefaultSize,
                   "TriggerSelectorDialog/singleScreen/geometry");
    }
    // Sets `shownPage` before the list's selection changes. That change ends in `reload`, whose
    // `store` needs a page under which it can file the controls.
    load();
    if (!screens) return;
    screens->listAlways(TriggerSummary(channel.item(), effect).screens());
    screens->selectPageIds({screen});
}

TriggerSelectorDialog::~TriggerSelectorDialog() {
    // Members are destroyed in reverse order, so `screens` outlives `channelList`, `channels` and
    // `buttonRows`. A selection change during that time would run `reload` on destroyed members.
    if (screens) screens->selectionChanged.disconnect(this);
}

SizerChain TriggerSelectorDialog::createTriggersPane(const DisplayTypeInfo& display) {
    using Editor = qwx::GenericModelEditor;
    auto* const buttonsDivider = new qwx::LabelDivider(this);
    quor::AssignHelpId("TriggerSelectorDialog/buttonsDivider", buttonsDivider);
    SizerChain rows = createButtonRows(display);

    auto* const channelsDivider = new qwx::LabelDivider(this);
    quor::AssignHelpId("TriggerSelectorDialog/channelsDivider", channelsDivider);
    wxSizer* const list =
        channelList.create(this, Editor::AddButton | Editor::RemoveButton | Editor::UpButton |
                                     Editor::DownButton | Editor::RemoveErasesSelection);
    // The grid works on the same model that `store` reads and `load` fills. Removing and moving
    // rows therefore needs no handler here; only adding does, because it opens another dialog.
    channelList.setModel(&channels);
    channelList.grid().setSelectionPolicy(qwx::SelectionPolicy::Extended);
    channelList.button(Editor::Action::Add)->clicked.connect(this, [this] {
        runGuarded(this, [this] { addChannels(); });
    });

    auto pane = SizerChain::vertical();
    pane.add(buttonsDivider, 0, wxEXPAND).add(rows, 0, wxEXPAND);
    pane.add(channelsDivider, 0, wxEXPAND).add(list, 1, wxEXPAND);
    return pane;
}

SizerChain TriggerSelectorDialog::createButtonRows(const DisplayTypeInfo& display) {
    auto rows = SizerChain::flex(0, 2);
    for (const uint8_t key : display.triggerButtons) {
        auto* const label = new qwx::Label(this, buttonName(display, key));
        auto* const kinds = new qwx::ItemSelectorStrip(this);
        // Each item's value is the number of its `EventKind`. `store` casts it back, and `load`
        // selects items by it, so the two must agree with this line.
        for (const uint8_t kind : triggerKindsOf(display))
            kinds->addItem({.text = triggerKindName(EventKind(kind)), .toolTip = {}, .value = int(kind)});
        quor::AssignHelpId("TriggerButtonSelectorUI/label", label);
        quor::AssignHelpId("TriggerButtonSelectorUI/triggerTypeStrip", kinds);
        rows.add(label, 0, wxALIGN_CENTRE_VERTICAL).add(kinds);
        // The strip belongs to the dialog as its parent window. The row only keeps a pointer with
        // which the strip is found again by its key.
        buttonRows.push_back({key, kinds});
    }
    rows.growColumn(1);
    return rows;
}

void TriggerSelectorDialog::layOutWithScreens(SizerChain& triggers, SizerChain& buttons) {
    constexpr int screensWidth = 320;
    screens = std::make_unique<ScreensListGridUI>();
    auto pane = SizerChain::vertical();
    pane.add(new qwx::Label(this, translate("Screen(s)")));
    pane.add(screens->create(this), 1, wxEXPAND);
    screens->grid().setSelectionPolicy(qwx::SelectionPolicy::Single);
    screens->setSetup(target->getSetup().shared_from_this());

    // Built before the splitter is filled, because the pane's minimum width goes into
    // `leastWidth`. At standard scale, with a pane 400 wide and a border of 5, that is 320 + 400 +
    // 6 * 5 = 750, so the default width becomes 750 instead of 640.
    wxSizer* const triggersPane = triggers.build();
    const int leastWidth = FromDIP(screensWidth) + triggersPane->GetMinSize().x + 6 * qwx::defaultBorder();
    auto* const splitter = new qwx::SplitterLayout(this);
    splitter->setPanes(pane.build(), triggersPane, qwx::SplitDirection::SideBySide);
    splitter->setPaneSizes(FromDIP(screensWidth), -1);
    auto content = SizerChain::vertical();
    content.add(splitter, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    SetMinSize({leastWidth, wxDefaultCoord});
    setContent(content, {std::max(640, leastWidth), 480}, "TriggerSelectorDialog/multiScreen/geometry",
               {splitter->stateSetting("TriggerSelectorDialog/multiScreen/splitter"),
                screens->showUnusedSetting("TriggerSelectorDialog/multiScreen/showUnused")});
    // Connected only after `setSetup`, so that filling the list can't call `reload` before the
    // constructor's first `load`.
    screens->selectionChanged.connect(this, &TriggerSelectorDialog::reload);
}

qwx::ItemSelectorStrip* TriggerSelectorDialog::kindsOfButton(uint8_t key) const {
    const auto row = std::ranges::find(buttonRows, key, &ButtonRow::key);
    return row == buttonRows.end() ? nullptr : row->kinds;
}

// The list allows a single selection, so the first id is the selected page. Without a list or a
// selection, the page for all screens is used. The result is null once the channel is gone.
quor::RCPtr<SetupItem> TriggerSelectorDialog::selectedPage() const {
    if (!target) return nullptr;
    const std::vector<uint16_t> selected = screens ? screens->selectedPageIds() : std::vector<uint16_t>();
    return getPageItem(target->getSetup(), selected.empty() ? uint16_t(PAGE_ALL_SCREENS) : selected.front());
}

void TriggerSelectorDialog::reload() {
    store();
    load();
    // The selected screen may have been hidden.
    if (screens && screens->selectedPageIds().empty()) screens->selectPageIds({PAGE_ALL_SCREENS});
}

void TriggerSelectorDialog::store() {
    ScreenTriggers shown{{}, {channels.rows().begin(), channels.rows().end()}};
    // A button can have several kinds. If two are chosen for key 3, the set receives two entries,
    // both with key 3.
    for (const auto& [key, kinds] : buttonRows)
        for (const qwx::ItemSelectorStrip::Item& kind : kinds->selectedItems())
            shown.buttons.insert({key, EventKind(kind.value.toInt())});
    // The selected page would be wrong here: when the list reports a new selection, the controls
    // still hold the triggers of the previous page.
    choice.setTriggersOn(shownPage, shown);
}

void TriggerSelectorDialog::load() {
    const quor::RCPtr<SetupItem> page = selectedPage();
    // A refresh of the same page keeps the selected rows. On another page, they would stand for
    // other channels.
    if (page != shownPage) channelList.grid().clearSelection();
    shownPage = page;
    const ScreenTriggers triggers = choice.triggersOn(page);
    // Rows without triggers are set too. Their empty list clears what the previous page has left
    // in the strip.
    for (const ButtonRow& row : buttonRows) {
        std::vector<quor::Variant> kinds;
        for (const auto& [key, kind] : triggers.buttons)
            if (key == row.key) kinds.emplace_back(int(kind));
        row.kinds->selectValues(kinds);
    }
    channels.assign({triggers.channels.begin(), triggers.channels.end()});
}

void TriggerSelectorDialog::addChannels() {
    if (!target) return;
    auto& all = target->getSetup().part<UnifiedChannelModel>();
    // The modal dialog handles events while it is open, and this dialog may be deleted meanwhile.
    // The guard is checked before any member is used again.
    const quor::Guard self(this);
    ChannelSelectionDialog dialog(this, all.getChannelFilterModel(eventChannelFilter), {.isMultiple = true});
    if (dialog.ShowModal() != wxID_OK || !self.isAlive()) return;
    for (UnifiedChannel* const channel : dialog.selectedChannels()) channels.append(channel);
    reload(); // removes duplicates from the list
}

void TriggerSelectorDialog::accept() {
    // An ended dialog must not write its choices a second time.
    if (hasEnded()) return;
    store();
    // Windows that show the triggers are notified of the change, and may close this dialog.
    const quor::Guard self(this);
    // The lambda holds its own copy of `choice`, because this dialog and its members may be gone
    // before `apply` returns. After a failure, such as too few keys, the dialog stays open with
    // the user's edits.
    const bool hasFailed = runGuarded(this, [chosen = choice] { chosen.apply(); });
    if (!hasFailed && self.isAlive()) Dialog::accept();
}
