/*
 * Lists the requests of one port in a table whose button bar also holds a delete button and the
 * transmit delay. `prepareTables` points the model and the table to the port, and `updateControls`
 * reads the model's items to decide whether the delay can be edited, so the model has to be up to
 * date by then. Clearing and changing the delay each run as one named undo step, and do nothing if
 * the page can't be edited. `showNode` works the other way round and finds the port and the row of
 * a node.
 */
#include "can/pages/can_request_tab.h"

#include <algorithm>
#include <limits>

#include "can/pages/can_port_panel.h"
#include "can/receive/can_request_item.h"
#include "can/receive/can_request_model.h"
#include "can/transmit/free_can_id.h"
#include "framework/base/translate.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/box_sizer.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter.h"
#include "widgets/windows/run_guarded.h"

using Editor = ItemTable::Editor;

CanRequestTab::CanRequestTab(wxWindow* parent) : CanPage(parent, "CanRequestTab") {
    auto* const splitter = new qwx::Splitter(this);
    auto* const pane = new qwx::Panel(splitter);
    auto column = qwx::SizerChain::vertical();
    column.add(createPortPanel(pane), 0, wxEXPAND);
    // Sets `requests`, which the next line adds to the sizer.
    createRequestTable(pane);
    column.add(requests, 1, wxEXPAND).add(createHexBox(pane, "CanRequestTab/hexadecimalIds"), 0, wxEXPAND);
    pane->SetSizer(column.build());
    // The right pane stays empty. It takes the width that the table doesn't use.
    splitter->split(pane, new qwx::Panel(splitter), qwx::SplitDirection::SideBySide);
    splitter->panes().setMinimumPaneSize(0); // so that the table can fill a narrow window
    splitter->panes().setPaneSizes(1200, -1);
    SetSizer(qwx::SizerChain::vertical().add(splitter, 1, wxEXPAND | wxALL, qwx::defaultBorder()).build());

    quor::SettingsProperties settings;
    settings.append(splitter->stateSetting("CanRequestTab/splitter/outer"));
    settings.append(requests->editor().stateSetting("CanRequestTab/items"));
    remember(std::move(settings));
}

void CanRequestTab::createRequestTable(wxWindow* parent) {
    auto list = std::make_unique<CanRequestModel>();
    model = list.get();
    requests = createTable(parent, std::move(list), Editor::AddButton | Editor::RemoveButton);
    requests->nameColumnId = CanRequestModel::Name;
    requests->addItems = [this](SetupGroup&) { return addRequest(); };
    sortTable(*requests, CanRequestModel::When);

    clear = new qwx::Button(requests, FindThemedPng("cross"));
    clear->clicked.connect(this, &CanRequestTab::clearPort);
    delayLabel = new qwx::Label(requests);
    delay = new qwx::UIntEdit(requests);
    // The port stores the delay as `uint16_t`. The limit of 65535 keeps the cast in `setDelay`
    // from cutting off digits.
    delay->setRange(0, std::numeric_limits<uint16_t>::max());
    delay->valueCommitted.connect(this, &CanRequestTab::setDelay);

    Editor& editor = requests->editor();
    // These controls stand before "Add", but "Add" comes first in the tab order.
    editor.buttonBar()->Insert(0, clear, 0, wxEXPAND);
    // The positions rise from 0 to 2, so the bar starts with the delete button, the label and the
    // field, and the table's own buttons follow.
    editor.buttonBar()->Insert(1, delayLabel, 0, wxALIGN_CENTRE_VERTICAL);
    editor.buttonBar()->Insert(2, delay, 0, wxALIGN_CENTRE_VERTICAL);

    quor::AssignHelpId("CanRequestTab/signalsGrid", &requests->grid());
    quor::AssignHelpId("CanRequestTab/clearButton", clear);
    quor::AssignHelpId("CanRequestTab/txDelayLabel", delayLabel);
    quor::AssignHelpId("CanRequestTab/txDelayEdit", delay);
    quor::AssignHelpId("CanRequestTab/insertSignalButton", editor.button(Editor::Action::Add));
    quor::AssignHelpId("CanRequestTab/deleteSignalButton", editor.button(Editor::Action::Remove));
}

/// Shows no requests if a model package protects the port, and lets none be added.
void CanRequestTab::prepareTables() {
    const CanPortSetup port = portPanel().port();
    model->setPort(uint32_t(port.port()));
    requests->setGroup(port && !port.isProtected() ? channelGroup() : nullptr);
}

void CanRequestTab::updateControls() {
    // The delay can be edited if at least one request has the rate 0. Rates of 100 and 0 enable
    // it; 100 and 500, or an empty list, disable it.
    const bool isDelayUsed = std::ranges::any_of(
        model->items(), [](const auto& item) { return CanRequestItem(item).rate() == 0; });
    delay->setValue(portPanel().port().transmitDelay());
    delay->Enable(canEdit() && isDelayUsed);
    delayLabel->Enable(canEdit() && isDelayUsed);
    clear->Enable(canEdit());
}

bool CanRequestTab::showNode(const quor::RCPtr<SetupNode>& node) {
    auto* const item = dynamic_cast<SetupItem*>(node.get());
    // A null node and a node of another type both give a null `item`. Items of another setup are
    // refused, because this page can't show them.
    if (!item || !item->isValid() || &item->getSetup() != getSetup().get()) return false;
    const std::optional<uint32_t> port = CanRequestItem::portOf(*item);
    if (!port) return false;
    // Comes after the checks, so a node that doesn't belong here changes nothing, and before the
    // selection, so that a new request is already listed.
    refreshIfDirty();
    if (int(*port) != portPanel().portIndex()) portPanel().selectPort(int(*port));
    return requests->select({item});
}

SetupItems CanRequestTab::addRequest() {
    const SetupItems& selected = requests->selectedItems();
    // The selected request is handed to `create` along with the new one's port and a CAN ID from
    // `freeCanId`. Without a selection, `like` is made from a null item.
    const CanRequestItem like(selected.empty() ? nullptr : selected.front());
    const auto port = uint32_t(portPanel().portIndex());
    const CanRequestItem added =
        CanRequestItem::create(*getSetup(), like, port, freeCanId(*getSetup(), port));
    refreshIfDirty();
    return {added.item()};
}

void CanRequestTab::clearPort() {
    requests->editor().endEdit();
    if (!canEdit()) return;
    const quor::String name =
        quor::translate("Delete all CAN Request items on %0").arg(portPanel().portLabel());
    runGuarded(this, [&] {
        // The function holds its own list of the items, so erasing requests can't disturb the loop
        // that goes through them.
        runAsStep(*getSetup(), name, [items = model->items()] {
            for (const auto& item : items) CanRequestItem(item).erase();
        });
    });
}

void CanRequestTab::setDelay(uint64_t seconds) {
    const CanPortSetup port = portPanel().port();
    // Committing the value that the port already has, such as 5 over 5, must not add an undo step
    // that changes nothing.
    if (!canEdit() || seconds == port.transmitDelay()) return;
    const quor::String name = quor::translate("Change CAN transmit delay on %0").arg(portPanel().portLabel());
    runGuarded(this,
               [&] { runAsStep(*getSetup(), name, [&] { port.setTransmitDelay(uint16_t(seconds)); }); });
}
