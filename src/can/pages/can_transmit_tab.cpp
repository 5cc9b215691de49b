/*
 * Edits the messages that a display sends on the chosen port. A selected message determines the
 * columns and rows of the signal table and the picture of the frame, and the selected signals fill
 * the form: showMessage() does the first part and ends with showSignals(), which does the second.
 * Button commands pass through the wrapper in createButton(), which ends open edits and checks
 * that editing is allowed. Commands that add items call refreshIfDirty() before the new items are
 * selected or returned, so that the tables can list them.
 */
#include "can/pages/can_transmit_tab.h"

#include <algorithm>

#include <wx/wrapsizer.h>

#include "can/database/export_can_dialog.h"
#include "can/database/import_can_tx_dialog.h"
#include "can/layout/can_message_view.h"
#include "can/pages/can_port_panel.h"
#include "can/pages/column_choice_menu.h"
#include "can/transmit/add_can_transmit_channels_dialog.h"
#include "can/transmit/add_can_transmit_signal_dialog.h"
#include "can/transmit/can_transmit_counter_config_dialog.h"
#include "can/transmit/can_transmit_crc_config_dialog.h"
#include "can/transmit/can_transmit_model.h"
#include "can/transmit/can_transmit_signal_properties.h"
#include "can/transmit/can_transmit_signals_model.h"
#include "can/transmit/gps_messages.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/item_form.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/text_scale.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/box_sizer.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;

namespace {

using TableEditor = ItemTable::Editor;

// Returns the window it was given, so that a window can be created, given its help ID and stored
// in one expression.
template <class Window>
Window* withTransmitHelp(const std::string& key, Window* window) {
    return quor::withHelpId("CanTransmitTab/" + key, window);
}

/// Adds buttons in a new row below those of a table. In a single row, they would make the page too wide for a
/// laptop.
wxSizer& addButtons(ItemTable& table, std::initializer_list<qwx::Button*> buttons) {
    auto* const rows = new wxWrapSizer(wxHORIZONTAL, 0);
    for (qwx::Button* const button : buttons) rows->Add(button, 0, wxRIGHT, qwx::defaultBorder());
    table.GetSizer()->Add(rows, 0, wxEXPAND);
    return *rows;
}

// Returns null if nothing is selected. The wrappers made from it in currentMessage() and
// currentSignal() are then empty, which callers must test before they use item().
quor::RCPtr<SetupItem> firstSelected(const ItemTable& table) {
    return table.selectedItems().empty() ? nullptr : table.selectedItems().front();
}

} // namespace

CanTransmitTab::CanTransmitTab(wxWindow* parent) : CanPage(parent, "CanTransmitTab") {
    using qwx::SplitDirection;
    hiddenNotice = withTransmitHelp("hiddenIpcSignals", new qwx::Label(this));
    hiddenNotice->Hide();
    auto* const outer = new qwx::Splitter(this);
    auto* const middle = new qwx::Splitter(outer);
    wxWindow* const messagePane = createMessagePane(middle);
    auto* const inner = new qwx::Splitter(middle);
    wxWindow* const framePane = createFramePane(inner);
    inner->split(framePane, createSignalPane(inner), SplitDirection::Stacked);
    middle->split(messagePane, inner, SplitDirection::SideBySide);
    // Leaves room for all columns that matter in the table of messages, even on a port with CAN FD.
    middle->panes().setPaneSizes(620, -1);
    // The function reads signalForm when the form calls it, not here, where the member is still
    // null. The last argument tells whether the form shows exactly one signal.
    const auto define = [this](Properties& set, const quor::RCPtr<SetupItem>& signal) {
        defineCanTransmitSignalProperties(set, signal, signalForm->items().size() == 1);
    };
    signalForm = withTransmitHelp("propertiesForm", new ItemForm(outer, define));
    // The initial width of 320 set below must stay between these limits.
    signalForm->SetMinSize({280, -1});
    signalForm->SetMaxSize({440, -1});
    outer->split(middle, signalForm, SplitDirection::SideBySide);
    outer->panes().setPaneSizes(-1, 320);
    auto column = qwx::SizerChain::vertical();
    SetSizer(column.add(hiddenNotice).add(outer, 1, wxEXPAND | wxALL, qwx::defaultBorder()).build());
    // Connected last, because the handlers use both tables, the form and the frame view, which
    // must all exist by then.
    selectionLinks = {
        messages->selectionChanged.connect(this, [this] { showMessage(); }),
        signals->selectionChanged.connect(this, [this] { showSignals(); }),
        // The table enables its buttons even for a predefined message. This handler disables them afterwards.
        signals->grid().selectionChanged.connect(this, [this] { enableSignalCommands(); }),
        signalModel->rowsRead.connect(this, [this] { enableSignalCommands(); })};

    quor::SettingsProperties settings;
    settings.append(outer->stateSetting("CanTransmitTab/splitter/outer"));
    settings.append(middle->stateSetting("CanTransmitTab/splitter/message"));
    settings.append(inner->stateSetting("CanTransmitTab/splitter/signals"));
    settings.append(messages->editor().stateSetting("CanTransmitTab/items"));
    remember(std::move(settings));
}

CanTransmitTab::~CanTransmitTab() {
    // The tables outlive the members that the connected functions use.
    for (const quor::SignalConnection& link : selectionLinks) link.disconnect();
    // Empties the form while the splitters' panes exist, as an emptied form changes the splitters' layout.
    signalForm->setItems({});
}

// ---- The windows

wxWindow* CanTransmitTab::createMessagePane(wxWindow* parent) {
    auto* const pane = new qwx::Panel(parent);
    auto column = qwx::SizerChain::vertical();
    column.add(createPortPanel(pane), 0, wxEXPAND);
    column.add(createHexBox(pane, "CanTransmitTab/hexadecimalIds"));
    commands.importDbc = createButton(pane, "folder-open", [this] { importDbc(); });
    commands.importDbc->SetLabel(translate("Import DBC..."));
    commands.exportDbc =
        withTransmitHelp("exportDBCButton", createButton(pane, "saveas", [this] { exportDbc(); }));
    auto files = qwx::SizerChain::horizontal();
    column.add(files.add(commands.importDbc).add(commands.exportDbc));
    createMessageTable(pane);
    pane->SetSizer(column.add(messages, 1, wxEXPAND).build());
    return pane;
}

void CanTransmitTab::createMessageTable(wxWindow* parent) {
    auto list = std::make_unique<CanTransmitModel>();
    // The table takes over the model in the next statement, so its address is kept here for later
    // calls.
    messageModel = list.get();
    messages = createTable(parent, std::move(list), TableEditor::AddButton | TableEditor::RemoveButton);
    messages->nameColumnId = CanTransmitModel::Message;
    // The group isn't needed, as addMessage() takes the port from the port panel.
    messages->addItems = [this](SetupGroup&) { return addMessage(); };
    withTransmitHelp("messagesGrid", &messages->grid());
    withTransmitHelp("insertSignalButton", messages->editor().button(TableEditor::Action::Add));
    withTransmitHelp("deleteSignalButton", messages->editor().button(TableEditor::Action::Remove));

    // The empty argument means that no listed message is the target. The similar button below the
    // signals passes the selected message instead.
    commands.importMessages = withTransmitHelp(
        "importChannels", createButton(messages, "folder-open", [this] { importChannels({}); }));
    commands.clearPort =
        withTransmitHelp("clearButton", createButton(messages, "cross", [this] { clearPort(); }));
    commands.addGps =
        withTransmitHelp("addGPSiButton", createButton(messages, "navigate", [this] { addGpsiPreset(); }));
    addButtons(*messages, {commands.importMessages, commands.clearPort, commands.addGps});
}

wxWindow* CanTransmitTab::createFramePane(wxWindow* parent) {
    auto* const pane = new qwx::Panel(parent);
    view = withTransmitHelp("frameView", new CanMessageView(pane));
    auto column = qwx::SizerChain::vertical();
    column.add(withTransmitHelp("frameDiv", new qwx::LabelDivider(pane)), 0, wxEXPAND);
    pane->SetSizer(column.add(view, 1, wxEXPAND).build());
    return pane;
}

wxWindow* CanTransmitTab::createSignalPane(wxWindow* parent) {
    auto* const pane = new qwx::Panel(parent);
    auto list = std::make_unique<CanTransmitSignalsModel>();
    signalModel = list.get();
    signals = createTable(pane, std::move(list), TableEditor::AddButton | TableEditor::RemoveButton);
    signals->addItems = [this](SetupGroup&) { return addSignals(); };
    withTransmitHelp("signalsGrid", &signals->grid());
    signals->grid().setToolTipsEnabled(true);
    // The function reads columnFormat whenever a column is made, so showMessage() must update that
    // member before it asks for other columns.
    columns = std::make_unique<ColumnChoiceMenu>(
        *signals, [this](int id) { return signalModel->makeColumn(id, columnFormat); });

    auto* const columnsButton = withTransmitHelp("columns", new qwx::Button(signals, String()));
    columnsButton->clicked.connect(this, [this, columnsButton] { columns->popUp(columnsButton); });
    signals->editor().buttonBar()->Add(columnsButton, 0, wxEXPAND);

    // The wrapper in createButton() checks the port only. A read-only message on an editable port
    // has to be refused here.
    commands.importSignals =
        withTransmitHelp("importSignalChannels", createButton(signals, "folder-open", [this] {
                             if (canEditMessage()) importChannels(currentMessage());
                         }));
    commands.configure = createButton(signals, "cog", [this] { configureCounterOrCrc(); });
    commands.configure->SetLabel(translate("Configure Signal..."));
    wxSizer& buttons = addButtons(*signals, {commands.importSignals, commands.configure});
    // The minimum width holds both buttons and the border to the right of each. With widths of 150
    // and 170 and a border of 5, it is 150 + 170 + 2 * 5 = 330.
    const int width = commands.importSignals->GetBestSize().x + commands.configure->GetBestSize().x;
    const bool areTextsLarge = qwx::lengthForTexts(100) >= 150; // a laptop has no room for a single row then
    if (!areTextsLarge) buttons.SetMinSize(width + 2 * qwx::defaultBorder(), 0);

    auto column = qwx::SizerChain::vertical();
    column.add(withTransmitHelp("signalsDiv", new qwx::LabelDivider(pane)), 0, wxEXPAND);
    pane->SetSizer(column.add(signals, 1, wxEXPAND).build());
    return pane;
}

qwx::Button* CanTransmitTab::createButton(wxWindow* parent, const char* icon, std::function<void()> command) {
    auto* const button = new qwx::Button(parent, FindThemedPng(icon));
    button->clicked.connect(this, [this, command = std::move(command)] {
        // An edit still open in a cell must end before the command reads or changes the items. The
        // two members are read at the click, because some buttons are created before the tables
        // exist.
        for (ItemTable* const table : {messages, signals}) table->editor().endEdit();
        // Asked after the edits have ended and at every click, so a command doesn't depend on the
        // button's state being up to date.
        if (canEdit()) runGuarded(this, command);
    });
    return button;
}

// ---- Following the setup

void CanTransmitTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // This must come before the call of the base class, while getSetup() still returns the old
    // setup. Setting the same setup again leaves the dialog open.
    if (importDialog && newSetup != getSetup()) importDialog->cancel();
    CanPage::setSetup(newSetup);
}

CanTransmitMsg CanTransmitTab::currentMessage() const {
    return CanTransmitMsg(firstSelected(*messages));
}

CanTransmitSignal CanTransmitTab::currentSignal() const {
    return CanTransmitSignal(firstSelected(*signals));
}

bool CanTransmitTab::canEditMessage() const {
    // The order matters: the message is tested for being empty before it is asked whether it is
    // read-only.
    return canEdit() && currentMessage() && !currentMessage().isReadOnly();
}

/// Shows no messages if a model package protects the port, and lets none be added.
void CanTransmitTab::prepareTables() {
    const CanPortSetup port = portPanel().port();
    messageModel->setPort(uint32_t(port.port()));
    // A null group leaves the table without messages. That is the case without a port as well as
    // for a protected one.
    messages->setGroup(port && !port.isProtected() ? channelGroup() : nullptr);
    // The notice appears only if the protected port has at least one message with signals. The
    // test for protection comes first, so the setup isn't dereferenced without need.
    const bool hidesSignals =
        port.isProtected() &&
        std::ranges::any_of(CanTransmitMsg::listOnPort(*getSetup(), uint32_t(port.port())),
                            &CanTransmitMsg::signalCount);
    // Show() returns true only if the visibility changed, so the page isn't laid out again on each
    // update.
    if (hiddenNotice->Show(hidesSignals)) Layout();
}

void CanTransmitTab::updateControls() {
    const DisplayTypeInfo* const display = getSetup() ? &getSetup()->getDisplayType() : nullptr;
    // `display` is null without a setup. The expression relies on canEdit() being false then, so
    // that the pointer isn't dereferenced.
    commands.importMessages->Enable(canEdit() && supportsCanTransmit(*display));
    for (qwx::Button* const button : {commands.importDbc, commands.exportDbc, commands.clearPort})
        button->Enable(canEdit());
    commands.addGps->Enable(canEdit());
    if (commands.addGps->Show(display && display->hasUbloxGPS)) messages->Layout();
    if (display) updateMessageColumns();
    // The selected message can have changed its content or its right to be edited without a change
    // of selection, so the dependent views are updated here too.
    showMessage();
}

void CanTransmitTab::updateMessageColumns() {
    const CanSignalMode mode = portPanel().signalMode();
    const bool isCanFd = mode == CanSignalMode::CanFd;
    // Columns are rebuilt only on a change between CAN FD and other modes. In OBD-II mode they
    // stay as they are: after a switch from CAN FD to OBD-II the table keeps its CAN FD columns,
    // and a later switch back needs no rebuilding.
    if (mode == CanSignalMode::Obdii || isCanFd == messageModel->showsCanFd()) return;
    replaceColumns(*messages, [&] { messageModel->buildColumns(isCanFd); });
}

void CanTransmitTab::showMessage() {
    const CanTransmitMsg message = currentMessage();
    // Set before use() below, since the function that makes the columns reads it.
    columnFormat = message.format();
    // Each of the two kinds of format has its own key, so a choice of columns for DBC messages
    // doesn't affect byte-aligned ones.
    columns->use(message.isDbcFormat() ? "CanTransmitTab/signals/DBC" : "CanTransmitTab/signals/ByteAligned",
                 CanTransmitSignalsModel::defaultColumns(columnFormat));
    signalModel->setMessage(message);
    view->setMessage(message.layout());
    // Without a selected message the group is null, and the table has no signals to list.
    signals->setGroup(message ? message.item()->getGroup(message.signalTid()) : nullptr);
    signalModel->notifyChanged();
    // Called directly, so that the form and the frame are updated even if the new group causes no
    // change of selection.
    showSignals();
}

void CanTransmitTab::enableSignalCommands() {
    const bool isEditable = canEditMessage();
    signals->editor().setEnabled(isEditable);
    commands.importSignals->Enable(isEditable);
    // Only the first selected signal counts. If a counter and an ordinary signal are selected, the
    // button depends on which of them comes first.
    commands.configure->Enable(isEditable && currentSignal().isCounterOrCrc());
}

void CanTransmitTab::showSignals() {
    enableSignalCommands();
    const CanTransmitSignal current = currentSignal();
    // The signals of a read-only message stay out of the form, but the frame view below still
    // marks the selected one.
    const SetupItems shown = canEditMessage() ? signals->selectedItems() : SetupItems();
    // Stores the new limit and compares the old one with it. If 63 was stored and the signal now
    // reports 511, exchange() returns 63, the member becomes 511 and the result is true.
    const bool hasOtherLimit =
        std::exchange(formLastPosition, current.lastPosition()) != current.lastPosition();
    // The form's fields were defined with the old limit, so they are defined again if the same
    // signals stay in it. For other signals, setItems() supplies the new content anyway.
    if (hasOtherLimit && shown == signalForm->items()) signalForm->redefine();
    signalForm->setItems(shown);

    view->setSelectedSignal(current ? std::optional(current.item()->indexInGroup()) : std::nullopt);
    // The CRC definition is read only for a CRC signal. For others the empty list removes the
    // highlight left by an earlier selection.
    const bool isCrc = current.type() == CanTransmitType::Crc;
    view->setHighlightBytes(isCrc ? crcRangesBytes(CanTransmitCrcDefinition::of(current).ranges,
                                                   current.message().payloadLength())
                                  : std::vector<int>());
}

bool CanTransmitTab::selectMessage(const CanTransmitMsg& message) {
    // A message of another setup can't be in this table, even if its port and content are the
    // same.
    if (!message || &message.item()->getSetup() != getSetup().get()) return false;
    // A message that was just created may not be listed yet. The table also lists one port at a
    // time, so the port has to be changed before the message can be selected.
    refreshIfDirty();
    if (int(message.port()) != portPanel().portIndex()) portPanel().selectPort(int(message.port()));
    return messages->select({message.item()});
}

bool CanTransmitTab::showNode(const quor::RCPtr<SetupNode>& node) {
    SetupItem* const item = dynamic_cast<SetupItem*>(node.get());
    if (!item || !item->isValid()) return false;
    // An item with another ID than these two is taken for a message itself.
    if (item->getTid() != TID_GROUP && item->getTid() != TID_SIGNAL)
        return selectMessage(CanTransmitMsg(item));
    // The message goes first, because selecting it fills the signal table in which the item is
    // then selected. If that fails, the signal isn't tried.
    return selectMessage(CanTransmitSignal(item).message()) && signals->select({item});
}

// ---- Commands

String CanTransmitTab::stepOnPort(const char* text) const {
    // The label replaces %0 after the translation, so translators can move it. For a port labelled
    // "CAN 2", the text "Clear CAN transmit items on %0" ends in "on CAN 2".
    return translate(text).arg(portPanel().portLabel());
}

SetupItems CanTransmitTab::addMessage() {
    const SetupItems& listed = messageModel->items();
    // The condition covers both tests before the question mark. The model for the new message is
    // the selected one, or else the last in the list: with three messages and no selection, the
    // third. On an empty port it is an empty message.
    const CanTransmitMsg like =
        currentMessage() || listed.empty() ? currentMessage() : CanTransmitMsg(listed.back());
    Setup& open = *getSetup();
    const CanTransmitMsg added = runAsStep(open, translate("Create CAN transmit output"), [&] {
        const CanTransmitMsg made =
            CanTransmitMsg::createOnPort(open, like, uint32_t(portPanel().portIndex()));
        // The first message on a port has none to follow, so it takes the format preferred for the
        // display type.
        made.setFormat(like ? like.format() : preferredCanTransmitFormat(open.getDisplayType()));
        return made;
    });
    refreshIfDirty();
    return {added.item()};
}

void CanTransmitTab::importDbc() {
    // The page keeps one import dialog at a time. It isn't modal, so the user can press the button
    // again or open another setup while it is shown.
    if (importDialog) importDialog->cancel();
    importDialog = new ImportCanTxDialog(this, getSetup(), uint32_t(portPanel().portIndex()));
    importDialog->Show();
    importDialog->loadRememberedFile();
}

void CanTransmitTab::exportDbc() {
    exportCanSignalDatabase(this, getSetup(),
                            {uint32_t(portPanel().portIndex()), ExportCANSelection::Direction::Transmit});
}

void CanTransmitTab::clearPort() {
    // The function holds its own copy of the list, so removing messages can't disturb the loop,
    // even if the model updates its items meanwhile. All removals form a single step.
    runAsStep(*getSetup(), stepOnPort("Clear CAN transmit items on %0"), [items = messageModel->items()] {
        for (const auto& item : items)
            if (const CanTransmitMsg message(item); !message.isReadOnly()) message.remove();
    });
}

void CanTransmitTab::addGpsiPreset() {
    if (!getSetup()->getDisplayType().hasUbloxGPS) return;
    // An expected refusal is shown as a plain message. Exceptions of other types pass on to
    // runGuarded() in the button's handler.
    try {
        addGpsMessages(*getSetup(), uint32_t(portPanel().portIndex()),
                       stepOnPort("Add GPSi to CAN transmit on %0"));
        refreshIfDirty();
    } catch (const quor::Exception& refusal) {
        showAppMessageBox(refusal.message(), wxOK, this);
    }
}

void CanTransmitTab::importChannels(const CanTransmitMsg& target) {
    // The modal dialog handles events, so this page can be destroyed before ShowModal() returns.
    // No member may be used afterwards until the guard has been asked.
    const quor::Guard self(this);
    // Keeps the setup alive for the dialog even if the page gets another one meanwhile.
    const std::shared_ptr<Setup> asked = getSetup();
    const int port = portPanel().portIndex();
    AddCanTransmitChannelsDialog dialog(this, asked, uint32_t(port), target);
    if (dialog.ShowModal() != wxID_OK || !self.isAlive()) return;
    // The result belongs to the setup and port for which the dialog was opened, so it is dropped
    // if either has changed.
    if (getSetup() != asked || portPanel().portIndex() != port || !canEdit()) return;
    const std::vector<CanTransmitMsg> filled = importCanTransmitChannels(*asked, dialog.result());
    if (!filled.empty()) selectMessage(filled.front());
}

SetupItems CanTransmitTab::addSignals() {
    if (!canEditMessage()) return {};
    const quor::Guard self(this);
    const CanTransmitMsg message = currentMessage();
    AddCanTransmitSignalDialog dialog(this, message);
    dialog.placeAround(signals->editor().button(TableEditor::Action::Add)->GetScreenRect().GetBottomRight());
    // isAlive() must precede the tests that use members. A change of the selected message while
    // the dialog was open also drops the result, as the signals were chosen for the former one.
    if (dialog.ShowModal() != wxID_OK || !self.isAlive() || currentMessage() != message || !canEditMessage())
        return {};

    // Read before the step below adds signals, which can shift the indexes. It is -1 if no signal
    // is selected.
    const int reference = currentSignal() ? currentSignal().item()->indexInGroup() : -1;
    const std::optional<CanTransmitType> type = dialog.specialType();
    const String step = stepOnPort(type ? "Add CAN transmit signal on %0" : "Add CAN transmit signals on %0");
    const SetupDragStep whole(*getSetup(), step); // includes what the user sets in the next dialog
    const std::vector<CanTransmitSignal> added = runAsStep(*getSetup(), step, [&] {
        // A special type yields exactly one signal. Otherwise the selected channels determine the
        // signals.
        if (type) return std::vector{message.addSpecialSignal(reference, *type)};
        return message.addChannelSignals(reference, canTransmitSourcesOf(dialog.selectedChannels()));
    });
    refreshIfDirty();
    SetupItems items;
    for (const CanTransmitSignal& signal : added) items.push_back(signal.item());
    // Selecting comes first, because configureCounterOrCrc() works on the current signal. It
    // returns at once for special types that are neither counter nor CRC.
    if (signals->select(items) && type) configureCounterOrCrc();
    return items;
}

void CanTransmitTab::configureCounterOrCrc() {
    const CanTransmitSignal signal = currentSignal();
    // Checked here as well as for the button, because addSignals() calls this directly. After it,
    // a signal that isn't a counter must be a CRC, which the last branch relies on.
    if (!canEditMessage() || !signal.isCounterOrCrc()) return;
    const std::shared_ptr<Setup> kept = getSetup(); // the dialogs use its items
    if (signal.type() == CanTransmitType::Counter)
        CanTransmitCounterConfigDialog(this, signal).ShowModal();
    else
        CanTransmitCrcConfigDialog(this, signal).ShowModal();
}
