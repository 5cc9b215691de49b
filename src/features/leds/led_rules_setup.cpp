/*
 * Builds the panel with the rule tree, its buttons and the cycle time, and connects them to the
 * model and the clipboard. setSetup creates a LEDRulesModel if the display supports LED rules; the
 * tree shows it through the sorting proxy. Without a model the tree is empty and the commands do
 * nothing. Edits go through run, which checks that writing is allowed and guards the command
 * against exceptions. Commands that wait for the user or another program check afterwards that the
 * panel still exists, as it may be closed meanwhile.
 */
#include "features/leds/led_rules_setup.h"

#include <iterator>

#include "features/leds/led_rule_dialog.h"
#include "features/leds/led_rule_group_dialog.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_rules_clipboard.h"
#include "features/leds/led_setup.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "widgets/actions/context_menu.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/bitmap_cell_renderer.h"
#include "widgets/grid/grid_columns_setting.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/list_button.h"
#include "widgets/grid/model_grid_drag_drop.h"
#include "widgets/grid/tree_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::translate;
using quor::withHelpId;
using qwx::SizerChain;

namespace {

// Serves as the first value of the spin box and as the value shown when the gauge has none stored.
constexpr uint16_t usualCycleTime = 5000; // ms

} // namespace

// The controls are child windows of the panel, so wxWidgets destroys them with it and the plain
// pointers need no delete.
LEDRulesSetup::LEDRulesSetup(wxWindow* parent)
    : SetupPanel(parent),
      addGroupButton(withHelpId("LEDRulesSetup/add_group", new qwx::Button(this, FindThemedPng("plus")))),
      addRuleButton(withHelpId("LEDRulesSetup/add_rule", new qwx::Button(this, FindThemedPng("plus")))),
      editButton(withHelpId("LEDRulesSetup/edit", new qwx::Button(this, FindThemedPng("pencil")))),
      removeButton(withHelpId("LEDRulesSetup/remove", new qwx::Button(this, FindThemedPng("delete")))),
      cycleTime(withHelpId("LEDRulesSetup/priority_group_cycle_time",
                           new qwx::SpinBox(this, 0, UINT16_MAX, usualCycleTime))),
      tree(
          withHelpId("LEDRulesSetup/tree", new qwx::TreeGrid(this, wxVSCROLL | wxHSCROLL | wxBORDER_THEME))) {
    createTree();
    layOut();
    addGroupButton->clicked.connect(this, [this] { run([this] { addGroup(); }); });
    addRuleButton->clicked.connect(this, [this] { run([this] { addRule(); }); });
    editButton->clicked.connect(this, [this] { run([this] { edit(firstSelected()); }); });
    removeButton->clicked.connect(this, [this] { deleteSelection(); });
    for (qwx::Button* const button : {addGroupButton, addRuleButton, editButton, removeButton})
        qwx::keepKeyboardInList(*button, *tree);
    // The spin box is limited to 0 to 65535, so the cast to uint16_t loses nothing.
    cycleTime->valueChanged.connect(this, [this](int64_t time) {
        run([&] {
            const SetupUndoScope scope(*getSetup(), translate("Set LED Priority Group Cycle Time"));
            if (followedItem()) followedItem()->changeValueT<uint16_t>(VID_MILLISECS, uint16_t(time));
        });
    });
    // Nothing is selected yet, so this starts with the edit and remove buttons disabled.
    updateButtons();
}

LEDRulesSetup::~LEDRulesSetup() {
    // Disconnected first, so that taking the model from the tree can't call updateButtons during
    // destruction. The model has to be detached here because the tree, a child window, is
    // destroyed later than the panel's own members.
    tree->selectionChanged.disconnect(this);
    dropModel();
}

void LEDRulesSetup::createTree() {
    tree->SetMinSize({wxDefaultCoord, 200});
    tree->setCellRenderer(new qwx::BitmapGridCellRenderer);
    tree->look.setEllipsize(true); // otherwise a long name seems to end with the priority
    tree->setSelectionMode(qwx::SelectionMode::Rows);
    tree->setSelectionPolicy(qwx::SelectionPolicy::Extended);
    tree->setStretchColumn(qwx::AbstractGrid::lastColumn);
    tree->doubleClickExpands = false;
    tree->behaviour.keepsSelectionByModel = true;
    // The proxy stays in place for the panel's whole life. setSetup and dropModel exchange just
    // the model below it and the sort policy.
    tree->setTopModel(&sorted);
    qwx::addHeaderView(*tree).attachSortProxy(sorted);
    settings.append(std::make_shared<qwx::GridColumnsSetting>(*tree, "LEDRulesSetup/columns"));

    tree->selectionChanged.connect(this, &LEDRulesSetup::updateButtons);
    tree->activated.connect(this, [this] { run([this] { edit(firstSelected()); }); });
    tree->contextMenu.connect(this, &LEDRulesSetup::onTreeContextMenu);
    dragging = std::make_unique<qwx::ModelGridDragDrop>(*tree);
    // The drop target is passed straight to LEDRulesModel, which looks items up by its own indexes
    // and not by those of the sorted rows.
    dragging->usesRootModel = true;
    dragging->accepts = [this](quor::ModelDrop where, const quor::ModelIndex& target) {
        return model && model->canDrop(where, target, selectedItems());
    };
}

void LEDRulesSetup::layOut() {
    auto buttons = SizerChain::horizontal();
    // The stretching spacer pushes the remove button to the far end of the row.
    buttons.add(addGroupButton).add(addRuleButton).add(editButton).addSpacer(0, 1).add(removeButton);
    auto cycle = SizerChain::horizontal();
    cycle.add(withHelpId("LEDRulesSetup/priority_group_cycle_time_label", new qwx::Label(this)), 0,
              wxALIGN_CENTRE_VERTICAL);
    cycle.add(cycleTime);
    // The cycle time is created after the buttons but placed above them. Without this line the Tab
    // key would reach it after them.
    cycleTime->MoveBeforeInTabOrder(addGroupButton);
    SetSizer(SizerChain::vertical().add(cycle).add(buttons, 0, wxEXPAND).add(tree, 1, wxEXPAND).build());
}

// ---- The setup

void LEDRulesSetup::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // The same setup can be set again. The open dialogs then stay, while the model is built anew.
    if (newSetup != getSetup()) dialogs.destroyAll();
    // Must happen while the old setup is still set, as the model holds that setup's items.
    dropModel();
    SetupPanel::setSetup(newSetup);
    // A null gauge ends the method before newSetup is dereferenced. The panel then has no model.
    if (!followedItem() || !newSetup->part<LEDSetup>().layout().supports_led_rules) return;
    // The model's constructor throws if the setup has no group. A true result means that it failed
    // and there is no model to show.
    if (runGuarded(this, [&] { model = std::make_unique<LEDRulesModel>(*newSetup); })) return;
    sorted.setSortPolicy(model.get());
    tree->setModel(model.get());
    // Sets a default width of 30 digits, which saved column settings may then replace.
    tree->setColumnWidth(LEDRulesModel::NameColumn, 30 * tree->GetTextExtent(L"0").x);
    settings.loadFromApp();
}

// The columns are saved while the tree still has its model. Tree and proxy let go of the model
// before it is destroyed. A second call does nothing.
void LEDRulesSetup::dropModel() {
    if (!model) return;
    settings.saveToApp();
    tree->setModel(nullptr);
    sorted.setSortPolicy(nullptr);
    model.reset();
}

quor::RCPtr<SetupNode> LEDRulesSetup::findNode(Setup& setup) {
    return setup.part<LEDSetup>().ruleLedGauge();
}

void LEDRulesSetup::update() {
    if (const Item gauge = followedItem())
        cycleTime->setValue(gauge->getValueOr<uint16_t>(VID_MILLISECS, usualCycleTime));
}

// ---- The selection

LEDRulesModel::Items LEDRulesSetup::selectedItems() const {
    return model ? model->itemsOf(tree->selectionIn(*model)) : LEDRulesModel::Items();
}

LEDRulesSetup::Item LEDRulesSetup::firstSelected() const {
    return model ? model->itemAt(tree->selectionIn(*model).first()) : nullptr;
}

// Without a selection, the setup's first group is the target. Callers need a setup; addRule and
// paste get here through run, which demands a model.
LEDRulesSetup::Item LEDRulesSetup::targetGroup() const {
    const Item selected = firstSelected();
    return selected ? selected->findAncestorOfTid(TID_LED_GROUP)
                    : getSetup()->getInfoItem()->itemAt(TID_LED_GROUP, 0);
}

void LEDRulesSetup::select(const LEDRulesModel::Items& items) {
    if (!model) return;
    const quor::ModelSelection rows = model->selectionOf(items);
    // The rows are indexes of the model, not of the sorted proxy. They are made visible before
    // they are selected.
    tree->ensureSourceSelectionVisible(rows);
    tree->setModelSelection(rows);
}

void LEDRulesSetup::selectAll() {
    // Selecting the groups is enough, as copying or removing a group includes its rules.
    if (isTreeFocused()) select(getSetup()->getInfoItem()->getGroup(TID_LED_GROUP)->items());
}

void LEDRulesSetup::selectNone() {
    if (isTreeFocused()) tree->clearSelection();
}

bool LEDRulesSetup::isTreeFocused() const {
    return model && tree->IsDescendant(FindFocus());
}

void LEDRulesSetup::updateButtons() {
    for (qwx::Button* const button : {editButton, removeButton}) button->Enable(!tree->selection().isEmpty());
}

// ---- Commands

void LEDRulesSetup::run(const std::function<void()>& command) {
    // Does nothing, without a message, if there is no model or the setup may not be changed.
    if (model && mayWrite()) runGuarded(this, command);
}

void LEDRulesSetup::addGroup() {
    const quor::Guard self(this);
    const Item owner = getSetup()->getInfoItem();
    const quor::String name = askForGroupName(this, owner);
    // While the name dialog was open, the panel may have been destroyed or given another setup.
    // isAlive has to be asked first, since getSetup needs a living panel. Owner keeps the old item
    // alive for the comparison.
    if (name.empty() || !self.isAlive() || getSetup().get() != &owner->getSetup()) return;
    const Item group = addLedGroup(*getSetup(), name);
    select({group});
    edit(group);
}

void LEDRulesSetup::addRule() {
    const quor::Guard self(this);
    const Item owner = getSetup()->getInfoItem();
    const quor::String name = askForRuleName(this, owner);
    // The target group is looked up after the dialog, so that it fits the selection and groups
    // that exist now.
    if (name.empty() || !self.isAlive() || getSetup().get() != &owner->getSetup() || !targetGroup()) return;
    const Item rule = addLedRule(*targetGroup(), name);
    select({rule});
    edit(rule);
}

void LEDRulesSetup::edit(const Item& item) {
    if (!item) return;
    // Called if the item has no open dialog yet; otherwise the existing one is brought to the
    // front. An item that isn't a group is treated as a rule.
    const auto make = [&]() -> LEDItemDialog* {
        if (item->getTid() == TID_LED_GROUP) return new LEDRuleGroupDialog(this, item);
        return new LEDRuleDialog(this, translate("Edit Rule"), item);
    };
    dialogs.findOrMake(item, make)->bringUp();
}

void LEDRulesSetup::onTreeContextMenu() {
    const Item rule = firstSelected();
    if (!rule || rule->getTid() != TID_LED_RULE) return;
    qwx::MenuPopup menu;
    menu.append(translate("Duplicate"), [this, rule] {
        // The menu holds its own reference to the rule, which may have been removed from the setup
        // by the time the entry is chosen.
        if (rule->isValid()) run([&] { select({duplicateLedRule(*rule)}); });
    });
    qwx::popUpContextMenu(*this, menu);
}

bool LEDRulesSetup::deleteSelection() {
    run([this] { tree->eraseSelection(); });
    // Returns true even if nothing was removed, for example because the setup is read-only.
    return true;
}

bool LEDRulesSetup::canCopy() {
    return isTreeFocused() && !tree->selection().isEmpty();
}

void LEDRulesSetup::copy() {
    // Copying changes nothing in the setup, so it bypasses run and also works where writing isn't
    // allowed.
    if (firstSelected()) runGuarded(this, [this] { copyLedRulesToClipboard(selectedItems()); });
}

void LEDRulesSetup::paste() {
    const quor::Guard self(this);
    const std::optional<std::vector<char>> bytes = ledRulesOnClipboard();
    // Reading the clipboard can take a while, and the panel may be gone afterwards. Model and
    // write permission are therefore checked by run after this point.
    if (!bytes || !self.isAlive()) return;
    run([&] {
        const auto pasted = pasteLedRules(*getSetup(), targetGroup(), *bytes);
        // An empty result keeps the current selection.
        if (!pasted.empty()) select(pasted);
    });
}
