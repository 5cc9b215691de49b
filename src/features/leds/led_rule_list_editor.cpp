/*
 * Lists the rules of an LED group in a sortable table with their names and priorities, and lets
 * the user add, remove and edit them. Adding asks for a name, appends the rule as one undo step
 * and then opens its dialog. The pencil button and activating a row open the same dialog through
 * editSelected.
 */
#include "features/leds/led_rule_list_editor.h"

#include "features/leds/led_rule_dialog.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/pickers/led_rules_property.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/model_grid.h"

using quor::translate;

LEDRuleListModel::LEDRuleListModel() {
    eraseOneName = eraseSeveralName = translate("Remove Onscreen LED Rule(s)");
    addColumn(translate("Rule"), [](const Row& rule) { return rule->getString(VID_NAME); }).columnId = 0;

    // The sort key is the number itself, so that 9 comes before 10; sorted as texts, "10" would
    // come first. A rule without a stored priority counts as 0.
    const auto priorityOf = [](const Row& rule) { return int(rule->getValueOr<uint16_t>(VID_PRIORITY, 0)); };
    Column& priority =
        addColumn(translate("Priority"), [=](const Row& rule) { return quor::toString(priorityOf(rule)); });
    priority.columnId = 1;
    priority.roleGetters[quor::ValueRole::SortKey] = priorityOf;
}

LEDRuleListPropertyEditor::LEDRuleListPropertyEditor(wxWindow* parent, const quor::RCPtr<SetupItem>& group)
    : ItemTable(parent, std::make_unique<LEDRuleListModel>(),
                Editor::AddButton | Editor::RemoveButton | Editor::Custom1Button | Editor::Header |
                    Editor::Sortable),
      group(group) {
    qwx::Button* const editButton = editor().button(Editor::Action::Custom1);
    editButton->SetLabel(quor::String());
    editButton->setIcon(FindThemedPng("pencil"));
    editButton->SetToolTip(translate("Edit"));
    editButton->clicked.connect(this, &LEDRuleListPropertyEditor::editSelected);
    grid().activated.connect(this, &LEDRuleListPropertyEditor::editSelected);
    addItems = [this](SetupGroup&) { return askAndAdd(); };
    setGroup(group->getGroup(TID_LED_RULE));
    SetMinSize({wxDefaultCoord, 8 * parent->GetCharHeight()});
}

SetupItems LEDRuleListPropertyEditor::askAndAdd() {
    // The editor or its group may be gone by the time the name has been entered, so both are
    // checked before anything is added.
    const quor::Guard self(this);
    const quor::String name = askForRuleName(this, group->getParent());
    if (name.empty() || !self.isAlive() || !group->isValid()) return {};
    SetupUndoScope scope(*group, translate("Add Onscreen LED Rule"));
    const quor::RCPtr<SetupItem> rule = group->appendItem(TID_LED_RULE);
    rule->setString(VID_NAME, name);
    // Ends the undo step before the dialog opens, so that edits made there do not join it.
    scope.end();
    if (self.isAlive()) edit(rule);
    return {rule};
}

void LEDRuleListPropertyEditor::editSelected() {
    if (!selectedItems().empty()) edit(selectedItems().front());
}

void LEDRuleListPropertyEditor::edit(const quor::RCPtr<SetupItem>& rule) {
    if (!rule->isValid()) return;
    const auto make = [&] {
        // Destroying the other dialogs before making a new one leaves one rule open at a time.
        dialogs.destroyAll();
        return new LEDRuleDialog(this, translate("Edit Onscreen LED Rule"), rule);
    };
    dialogs.findOrMake(rule, make)->bringUp();
}

void plugInLedRuleList() {
    LEDRuleGroupsPropertyPolicy::editorMaker() = [](wxWindow* parent, const quor::RCPtr<SetupItem>& group) {
        return new LEDRuleListPropertyEditor(parent, group);
    };
}
