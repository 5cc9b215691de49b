/*
 * Builds the page from nested splitters and keeps two tables, a form and a picture in step with
 * the chosen port. `prepareTables` reads the port's messages and hands them, with a group, to the
 * table for the port's mode, while the other table is emptied. A new selection runs
 * `followSelection`, which fills the form, then the multiplexor chooser, then the picture; the
 * picture comes last because it reads the chooser. Deleting and clearing change the setup inside a
 * named undo step, and `showNode` leads from a node of the setup back to its port and row.
 */
#include "can/pages/can_receive_tab.h"

#include <algorithm>
#include <set>

#include "can/layout/can_message_view.h"
#include "can/pages/can_port_options.h"
#include "can/pages/can_port_panel.h"
#include "can/pages/column_choice_menu.h"
#include "can/receive/can_signal_properties.h"
#include "can/receive/can_signals_model.h"
#include "can/receive/received_channels.h"
#include "framework/base/delimited_text.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/item_form.h"
#include "setup/panels/main_window.h"
#include "widgets/actions/context_menu.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/box_sizer.h"
#include "widgets/layout/scrolled_form.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;

namespace {

// Puts the page's prefix before the key, so "clearButton" becomes "CanReceiveTab/clearButton". The
// result has the window's own type, which lets a call wrap a `new` expression and be assigned to a
// member.
template <class Window>
Window* withReceiveHelp(const std::string& key, Window* window) {
    return quor::withHelpId("CanReceiveTab/" + key, window);
}

/// Returns the texts of a row's cells. The text of a check box is the number of its state.
quor::StringList signalCellTexts(const ItemListModel& model, const ItemListModel::Row& item) {
    quor::StringList texts;
    // A column needs either a `textGetter` or a getter for `CheckState`, which `at` expects to
    // find. The cells follow the order of the model's columns, as the titles in `copy` do.
    for (const ItemListModel::Column& column : model.traits().columns)
        texts.push_back(column.textGetter
                            ? column.textGetter(item)
                            : column.roleGetters.at(quor::ValueRole::CheckState)(item).toString());
    return texts;
}

} // namespace

// The database menu gets a function instead of a port, because the port panel is created later, in
// `createPortBlock`, and the user can change the port at any time. An empty `CanPortSetup` tells
// the menu that there is no port to edit.
CanReceiveTab::CanReceiveTab(wxWindow* parent)
    : CanPage(parent, "CanReceiveTab"),
      databases(*this, [this] { return canEdit() ? portPanel().port() : CanPortSetup(); }) {
    using qwx::SplitDirection;
    hiddenNotice = withReceiveHelp("hiddenIpcSignals", new qwx::Label(this));
    hiddenNotice->Hide();
    auto* const outer = new qwx::Splitter(this);
    auto* const main = new qwx::Splitter(outer);
    auto* const top = new qwx::Splitter(main);
    // Sets `portBlock`, which the next statement passes to the splitter.
    createPortBlock(top);
    top->split(portBlock, createLayoutBlock(top), SplitDirection::SideBySide);
    top->panes().setPaneSizes(420, -1);
    wxWindow* const tables = createTables(main);
    main->split(top, tables, SplitDirection::Stacked);
    // The least height of the upper pane depends on what the tables leave free, so it is computed
    // again whenever `main` gets a size event. `Skip` lets the splitter's own handling of the
    // event run too.
    main->Bind(wxEVT_SIZE, [=, this](wxSizeEvent& event) {
        event.Skip();
        top->SetMinSize({-1, heightAboveTables(main->GetClientSize().y - tables->GetEffectiveMinSize().y)});
    });
    // The last argument tells whether the form shows exactly one signal. `signalForm` is read
    // through `this` when the function runs, so it must not run before the form has been assigned
    // below.
    const auto define = [this](Properties& set, const quor::RCPtr<SetupItem>& channel) {
        defineCanSignalProperties(set, channel, signalForm->items().size() == 1);
    };
    signalForm = withReceiveHelp("propertiesForm", new ItemForm(outer, define));
    outer->split(main, signalForm, SplitDirection::SideBySide);
    outer->panes().setPaneSizes(-1, 300);
    auto column = qwx::SizerChain::vertical();
    SetSizer(column.add(hiddenNotice).add(outer, 1, wxEXPAND | wxALL, qwx::defaultBorder()).build());

    // Of the two tables, only the OBD-II one is added here. The columns of `signalTable` depend on
    // the port's mode and are handled by `columns->use` in `prepareTables`.
    quor::SettingsProperties settings;
    settings.append(outer->stateSetting("CanReceiveTab/splitter/outer"));
    settings.append(main->stateSetting("CanReceiveTab/splitter/main"));
    settings.append(top->stateSetting("CanReceiveTab/splitter/top"));
    settings.append(obdiiTable->editor().stateSetting("CanReceiveTab/obdii_signals"));
    remember(std::move(settings));
}

// The table is a child window, which wxWidgets destroys in the base class's destructor, when
// `drawnItems`, `chosenValue` and the other members of this class are already gone.
CanReceiveTab::~CanReceiveTab() {
    // `signalTable` outlives the members that `followSelection` uses.
    selectionLink.disconnect();
}

// ---- The windows

/// Returns the height of the port's settings and of the message's picture. If there isn't enough room, the
/// tables come first.
int CanReceiveTab::heightAboveTables(int available) const {
    constexpr int leastFields = 60;
    // The picture has a least height of 0, so the minimum of its sizer covers just the title and
    // the chooser, and the picture's best height has to be added.
    const int picture = view->GetParent()->GetSizer()->GetMinSize().y + view->GetBestSize().y;
    // The fields have a least height of 0 as well, which leaves the height of the button row as
    // the sizer's minimum.
    const int buttons = portBlock->GetSizer()->GetMinSize().y;
    const int whole = std::max(portFields->GetSizer()->GetMinSize().y + buttons, picture);
    // For example, fields of 200 and buttons of 30 beside a picture of 180 make `whole` 230. If
    // 400 remain after the border, the result is 230; if 150 remain, it is 150 and the fields
    // scroll; if 50 remain, it is 60 + 30 = 90.
    return std::max(std::min(available - qwx::defaultBorder(), whole), leastFields + buttons);
}

/// Creates the port's settings, which can scroll, and below them a row of buttons that is always visible.
void CanReceiveTab::createPortBlock(wxWindow* parent) {
    constexpr int scrollStep = 12;
    portBlock = new qwx::Panel(parent);
    portFields = new qwx::ScrolledForm(portBlock, wxVSCROLL | wxBORDER_NONE);
    portFields->SetScrollRate(0, scrollStep);
    auto fields = qwx::SizerChain::vertical();
    fields.add(createPortPanel(portFields), 0, wxEXPAND);
    // Has to follow `createPortPanel`, because it takes the port panel as an argument.
    portOptions = new CanPortOptions(portFields, portPanel());
    fields.add(portOptions, 0, wxEXPAND);
    fields.add(withReceiveHelp("displayOptions", new qwx::LabelDivider(portFields)), 0, wxEXPAND);
    fields.add(createHexBox(portFields, "CanReceiveTab/ShowAsHexEnabled"));
    portFields->SetSizer(fields.build());
    // Lets the fields become lower than their content, so that they scroll instead of pushing the
    // buttons out. `heightAboveTables` relies on this 0 too.
    portFields->SetMinSize({-1, 0});

    files =
        withReceiveHelp("importDropButton", new qwx::Button(portBlock, FindThemedPng("folder-open-drop")));
    files->clicked.connect(this, [this] {
        table().editor().endEdit();
        databases.popUp(*files);
    });
    clear = withReceiveHelp("clearButton", new qwx::Button(portBlock, FindThemedPng("cross")));
    clear->clicked.connect(this, &CanReceiveTab::clearPort);
    showPredefined = withReceiveHelp("showPredefined", new qwx::CheckBox(portBlock));
    // Set before the handler is connected: `relist` needs the tables, and those don't exist until
    // `createTables` has run.
    showPredefined->SetValue(true);
    showPredefined->clicked.connect(this, [this] { relist(); });
    auto row = qwx::SizerChain::horizontal();
    row.add(files).add(clear).add(showPredefined, 0, wxALIGN_CENTRE_VERTICAL);
    auto column = qwx::SizerChain::vertical();
    portBlock->SetSizer(column.add(portFields, 1, wxEXPAND).add(row, 0, wxEXPAND).build());
}

wxWindow* CanReceiveTab::createLayoutBlock(wxWindow* parent) {
    auto* const block = new qwx::Panel(parent);
    view = withReceiveHelp("messageLayout/view", new CanMessageView(block));
    view->SetMinSize({view->GetBestSize().x, 0});
    // The view reports the index of a drawn field. `updateMessageView` fills `drawnItems` in the
    // same order as the drawn signals, so the index leads to the item to select.
    view->signalClicked.connect(this, [this](int field) { signalTable->select({drawnItems.at(field)}); });
    chooserLabel = withReceiveHelp("messageLayout/multiplexorLabel", new qwx::Label(block));
    chooser =
        withReceiveHelp("messageLayout/multiplexorSelector", new qwx::DataBoundComboBox<uint32_t>(block));
    chooser->valueChanged.connect(this, [this](uint32_t value) {
        // While `updateMultiplexChooser` refills the list, a change of value isn't the user's
        // choice and must not be stored in `chosenValue`.
        if (isFillingChooser) return;
        chosenValue = value;
        updateMessageView();
    });
    auto row = qwx::SizerChain::horizontal();
    row.add(chooserLabel, 0, wxALIGN_CENTRE_VERTICAL).add(chooser, 1);
    auto column = qwx::SizerChain::vertical();
    column.add(withReceiveHelp("messageLayout/box", new qwx::LabelDivider(block)), 0, wxEXPAND);
    block->SetSizer(column.add(view, 1, wxEXPAND).add(row, 0, wxEXPAND).build());
    return block;
}

wxWindow* CanReceiveTab::createTables(wxWindow* parent) {
    using Buttons = ItemTable::Editor;
    auto* const block = new qwx::Panel(parent);
    auto list = std::make_unique<CanSignalsModel>(CanSignalMode::Can);
    // The pointer has to be taken before `std::move` hands the model over. `list` is used again
    // for the second model below.
    signalModel = list.get();
    signalTable = createTable(block, std::move(list), Buttons::AddButton | Buttons::RemoveButton);
    signalTable->nameColumnId = CanSignalsModel::Name;
    // The new signal goes to the port that the panel shows, so the group passed by the table isn't
    // needed.
    signalTable->addItems = [this](SetupGroup&) { return addSignal(); };
    // `followSelection` uses the form, the chooser and the view without checking them for null.
    // The selection must therefore not change until the constructor has created them.
    selectionLink = signalTable->selectionChanged.connect(this, [this] { followSelection(); });
    signalTable->grid().contextMenu.connect(this, [this] { popUpSignalMenu(); });
    sortTable(*signalTable, CanSignalsModel::Id);
    columns = std::make_unique<ColumnChoiceMenu>(*signalTable,
                                                 [this](int id) { return signalModel->makeColumn(id); });

    Buttons& editor = signalTable->editor();
    auto* const columnsButton = withReceiveHelp("columns", new qwx::Button(signalTable, String()));
    columnsButton->clicked.connect(this, [this, columnsButton] { columns->popUp(columnsButton); });
    editor.buttonBar()->Add(columnsButton, 0, wxEXPAND);
    withReceiveHelp("signalsGrid", &signalTable->grid());
    withReceiveHelp("insertSignalButton", editor.button(Buttons::Action::Add));
    withReceiveHelp("deleteSignalButton", editor.button(Buttons::Action::Remove));

    list = std::make_unique<CanSignalsModel>(CanSignalMode::Obdii);
    obdiiModel = list.get();
    // This table has no buttons, and its Delete key is switched off, so it offers neither adding
    // nor deleting.
    obdiiTable = createTable(block, std::move(list), {});
    obdiiTable->grid().setDeleteKeyEnabled(false);
    obdiiTable->Hide();
    withReceiveHelp("obdiiSignalsGrid", &obdiiTable->grid());
    constexpr int leastRows = 7; // including the titles and a scroll bar
    // The width of 1 lets the tables become narrower than their columns. The height follows from
    // the rows: with rows of 20 pixels, it is 7 * 20 = 140.
    for (ItemTable* const each : {signalTable, obdiiTable})
        each->grid().SetMinSize({1, leastRows * int(each->grid().rowAxis().defaultItemSize())});
    auto column = qwx::SizerChain::vertical();
    // Both tables share one place: a sizer gives no space to a hidden window, and `prepareTables`
    // shows one table at a time.
    block->SetSizer(column.add(signalTable, 1, wxEXPAND).add(obdiiTable, 1, wxEXPAND).build());
    return block;
}

// ---- Following the setup

void CanReceiveTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // Runs before the base class takes the new setup, so the dialogs close while the old one is
    // still current. Setting the same setup again leaves them open.
    if (newSetup != getSetup()) databases.closeDialogs();
    CanPage::setSetup(newSetup);
}

void CanReceiveTab::prepareTables() {
    const CanPortSetup port = portPanel().port();
    std::vector<CanMessage> messages = port.messages();
    size_t hidden = 0;
    // Protected signals are removed from this copy of the messages, not from the setup. Their
    // number decides whether the notice appears.
    for (CanMessage& message : messages)
        hidden += std::erase_if(message.signals, std::mem_fn(&CanSetupSignal::isProtected));
    // `Show` returns true if the visibility has changed, so the page is laid out again just then.
    if (hiddenNotice->Show(hidden > 0)) Layout();

    const CanSignalMode mode = port.signalMode();
    // The model of the other mode gets an empty list, and its table gets a null group below, so
    // that nothing of the previous port stays there.
    const bool isObdii = port.isObdiiMode();
    (isObdii ? signalModel : obdiiModel)->setMessages({}, false);
    (isObdii ? obdiiModel : signalModel)->setMessages(std::move(messages), showPredefined->GetValue());
    const quor::RCPtr<SetupGroup> group = port && !port.isProtected() ? channelGroup() : nullptr;
    signalTable->setGroup(isObdii ? nullptr : group);
    obdiiTable->setGroup(isObdii ? group : nullptr);
    signalTable->Show(!isObdii);
    if (obdiiTable->Show(isObdii)) obdiiTable->GetParent()->Layout();
    // CAN and CAN FD share `signalTable`, but each has its own key and default columns, so a
    // choice made for one doesn't change the other. An OBD-II port leaves the columns as they are.
    if (mode != CanSignalMode::Obdii)
        columns->use(
            mode == CanSignalMode::CanFd ? "CanReceiveTab/signals/CANFD" : "CanReceiveTab/signals/CAN",
            CanSignalsModel::defaultColumns(mode), "CanReceiveTab/signals");
}

void CanReceiveTab::updateControls() {
    portOptions->update(canEdit());
    // Updating the options may have changed the height of the content, so the scrollable area is
    // measured again.
    portFields->FitInside();
    // The grandparent is `main`, whose size handler calls `heightAboveTables`. Without this event,
    // the upper pane would keep its old least height until the window is resized.
    portBlock->GetGrandParent()->SendSizeEvent(); // the settings' height may have changed
    files->Enable(canEdit());
    clear->Enable(canEdit());
    followSelection();
}

// The check box changes what is listed, not the setup, so the page rebuilds the rows itself. An
// open cell edit ends first, while its row is still there.
void CanReceiveTab::relist() {
    table().editor().endEdit();
    prepareTables();
    table().model().refresh();
    followSelection();
}

CanSetupSignal CanReceiveTab::currentSignal() const {
    const SetupItems& selected = signalTable->selectedItems();
    // Of several selected signals, the first one counts. An item that has become invalid is
    // treated like an empty selection.
    return selected.empty() || !selected.front()->isValid() ? CanSetupSignal()
                                                            : CanSetupSignal(selected.front());
}

void CanReceiveTab::followSelection() {
    const SetupItems& selected = signalTable->selectedItems();
    // One signal with a hidden layout empties the form for the whole selection. An empty selection
    // passes the test and empties the form as well.
    const bool isShown = std::ranges::all_of(
        selected, [](const auto& item) { return item->isValid() && !CanSetupSignal(item).hidesLayout(); });
    signalForm->setItems(isShown ? selected : SetupItems());

    const CanSetupSignal current = currentSignal();
    // Must come before the two assignments below, which overwrite what it compares. Example: for a
    // signal with value 1 the user picks 3. A refresh keeps 3, but selecting another signal, or
    // giving this one the value 2, drops it.
    if (current != drawnSignal || current.multiplexing().value() != drawnMultiplex) chosenValue.reset();
    drawnSignal = current;
    drawnMultiplex = current.multiplexing().value();
    updateMultiplexChooser(current);
    updateMessageView();
}

void CanReceiveTab::updateMultiplexChooser(const CanSetupSignal& current) {
    const quor::ValueScope filling(isFillingChooser, true);
    const CanMessage* const message = signalModel->messageOf(current.channelItem());
    // The set sorts the values and drops duplicates: signals with 2, 0 and 2 give the entries 0
    // and 2. It stays empty if the current signal isn't multiplexed, and the chooser is then
    // disabled.
    std::set<uint32_t> values;
    if (message && current.multiplexing().isMultiplexed() && !current.hidesLayout())
        for (const CanSetupSignal& signal : message->signals)
            if (signal.multiplexing().isMultiplexed() && !signal.hidesLayout())
                values.insert(signal.multiplexing().value().index);
    chooser->clear();
    for (const uint32_t value : values) chooser->appendItem(CanMultiplexor::multiplexed(value).text(), value);
    // The user's choice wins if it is still in the list. With entries 0 and 2, a choice of 5
    // fails, and the signal's own value is selected.
    if (!chosenValue || !chooser->selectValue(*chosenValue))
        chooser->selectValue(current.multiplexing().value().index);
    chooser->Enable(!values.empty());
    chooserLabel->Enable(!values.empty());
}

void CanReceiveTab::updateMessageView() {
    const CanSetupSignal current = currentSignal();
    const CanMessage* const message = signalModel->messageOf(current.channelItem());
    // Emptied before the early return, so that the list never holds items of a message that is no
    // longer drawn.
    drawnItems.clear();
    if (!message) return view->clear();

    CanMessage drawn;
    std::optional<int> selected;
    for (const CanSetupSignal& signal : message->signals) {
        if (!signal.hasLayout()) continue;
        // Signals that aren't multiplexed are always drawn, the others if their value matches the
        // chooser. With values 0 and 1 in the message and 1 chosen, those with 0 are skipped.
        // Without a chosen value, 0 is taken.
        if (signal.multiplexing().isMultiplexed() &&
            signal.multiplexing().value().index != chooser->value().value_or(0))
            continue;
        // The size before the item is added is the index that it will get, so the third drawn
        // signal has index 2. `selected` stays empty if the current signal isn't drawn, as when
        // the user looks at another multiplexor value.
        if (signal == current) selected = int(drawnItems.size());
        drawn.signals.push_back(signal);
        drawnItems.push_back(signal.channelItem());
    }
    view->setMessage(drawn.layout());
    view->setSelectedSignal(selected);
}

// ---- Commands

SetupItems CanReceiveTab::addSignal() {
    const CanSetupSignal added =
        CanSetupSignal::createOnPort(*getSetup(), currentSignal(), uint32_t(portPanel().portIndex()));
    // The table gets the new item as the result, so the page is brought up to date before that.
    refreshIfDirty();
    return {added.channelItem()};
}

void CanReceiveTab::clearPort() {
    table().editor().endEdit();
    if (!canEdit()) return;
    const CanPortSetup port = portPanel().port();
    runGuarded(this, [&] {
        // Ports are counted from 0, but the step's name counts from 1: port 0 appears as 1. The
        // deletion below takes the number that starts at 0.
        runAsStep(*getSetup(), translate("Delete Can Port %0").arg(port.port() + 1),
                  [&] { clearReceivedSignals(*getSetup(), uint32_t(port.port())); });
    });
}

void CanReceiveTab::selectNone() {
    // If no window has the focus, `FindFocus` returns null, `IsDescendant` returns false and the
    // selection is cleared.
    if (signalForm->IsDescendant(FindFocus()))
        table().grid().SetFocus();
    else
        table().selectNone();
}

void CanReceiveTab::copy() {
    if (!canCopy()) return;
    quor::StringList titles;
    for (const ItemListModel::Column& column : signalModel->traits().columns) titles.push_back(column.text);
    String text = quor::joinDelimitedFields(titles, '\t') + "\n";
    // Signals with a hidden layout are skipped without a notice. If the selection has no others,
    // the text consists of the line of titles.
    for (const auto& item : signalTable->selectedItems())
        if (!CanSetupSignal(item).hidesLayout())
            text += quor::joinDelimitedFields(signalCellTexts(*signalModel, item), '\t') + "\n";
    qwx::setClipboardText(text);
}

void CanReceiveTab::cut() {
    // Copying comes first, because it reads the selected rows that are deleted next.
    copy();
    deleteSignals("Cut Signals");
}

bool CanReceiveTab::deleteSignals(const char* stepName) {
    if (!canDelete()) return false;
    // The step lasts until the function returns, so it includes the refresh. `stepName` is the
    // untranslated text, which `translate` looks up here.
    const SetupDragStep step(*getSetup(), translate(stepName));
    signalTable->deleteSelection();
    refreshIfDirty();
    return true;
}

bool CanReceiveTab::showNode(const quor::RCPtr<SetupNode>& node) {
    if (!node || !getSetup()) return false;
    // Pending changes are applied first, so that a node added a moment ago can be found in the
    // table.
    refreshIfDirty();
    for (const CanPortSetup& port : listCanConnections(*getSetup())) {
        if (port.item().get() == node.get()) {
            portPanel().selectPort(port.port());
            return true;
        }
        for (const CanSetupSignal& signal : port.signals()) {
            const bool isWanted =
                signal.channelItem().get() == node.get() || signal.sourceItem().get() == node.get();
            // `prepareTables` doesn't list protected signals, so there would be no row to select.
            // The search goes on and may end with false.
            if (!isWanted || signal.isProtected()) continue;
            // The port is chosen before `table()` is called, because the port's mode decides which
            // table is visible.
            if (port.port() != portPanel().portIndex()) portPanel().selectPort(port.port());
            return table().select({signal.channelItem()});
        }
    }
    return false;
}

void CanReceiveTab::popUpSignalMenu() {
    const CanSetupSignal signal = currentSignal();
    qwx::MenuPopup menu;
    const auto showChannel = [signal] {
        if (signal && MainWindow::instance()) MainWindow::instance()->showNode(signal.channelItem());
    };
    // The entry is greyed out without a signal. Its function holds a copy of the signal and also
    // copes with a missing main window.
    menu.append(translate("Show in Channels Tab"), showChannel)->Enable(bool(signal));
    qwx::popUpContextMenu(*this, menu);
}
