/*
 * Edits one LED rule directly in the setup, without a separate copy of its values. Changes to the
 * priority and mask go through write(), which wraps each in an undo step, while update() carries
 * stored values back into the widgets. The isUpdating flag separates the two directions, so that a
 * refresh isn't stored as a new change. The selection in the condition table decides what the form
 * shows, and both open LED states through the same set of dialogs.
 */
#include "features/leds/led_rule_dialog.h"

#include "features/leds/led_condition_properties.h"
#include "features/leds/led_rule_conditions_model.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_states_dialog.h"
#include "framework/base/value_scope.h"
#include "setup/model/setup_group.h"
#include "setup/panels/item_form.h"
#include "setup/panels/item_table.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/inputs/item_selector_strip.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/scrolled_window.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter_layout.h"
#include "widgets/windows/run_guarded.h"

using quor::translate;
using quor::withHelpId;
using qwx::SizerChain;

namespace {

// The Custom1 button has no meaning of its own here; connectConditions() turns it into Duplicate.
constexpr auto conditionTableOptions =
    ItemTable::Editor::AddButton | ItemTable::Editor::RemoveButton | ItemTable::Editor::UpButton |
    ItemTable::Editor::DownButton | ItemTable::Editor::Custom1Button | ItemTable::Editor::Header |
    ItemTable::Editor::StretchLastColumn | ItemTable::Editor::ButtonsBelow | ItemTable::Editor::ButtonTexts;

// Widths given in digits grow and shrink with the text, unlike fixed pixel counts.
int digitWidth() {
    return qwx::MeasureDc().GetTextExtent(L"0").x;
}

} // namespace

// The callbacks bound to this object use statesDialogs, a member that is constructed after the
// table and the form. They must therefore not be called while these initialisers run.
LEDRuleDialog::LEDRuleDialog(wxWindow* parent, const quor::String& title, const Item& rule)
    : LEDItemDialog(parent, title, "LEDRuleDialog", rule),
      name(withHelpId("LEDRuleDialog/name", new qwx::TextEdit(this))),
      priority(withHelpId("LEDRuleDialog/priority", new qwx::SpinBox(this, 0, UINT16_MAX, 0))),
      mask(withHelpId("LEDRuleDialog/ledMask    ", new qwx::ItemSelectorStrip(new qwx::ScrolledWindow(
                                                       this, wxHSCROLL | wxTAB_TRAVERSAL)))),
      maskWarning(
          withHelpId("LEDRuleDialog/ledMaskWarning", new qwx::IconLabel(this, FindThemedPng("warning")))),
      conditions(new ItemTable(this,
                               std::make_unique<LEDRuleConditionsModel>(
                                   *rule, std::bind_front(&LEDRuleDialog::statesDialogOf, this)),
                               conditionTableOptions)),
      form(new ItemForm(this, [this](Properties& set, const Item& condition) {
          defineConditionProperties(set, condition, std::bind_front(&LEDRuleDialog::statesDialogOf, this));
      })) {
    // The rule's parent is its group and the next parent is the owner, so a name has to be unique
    // across all groups of that owner. The rule itself is excepted and may keep its name.
    const auto isFree = [rule](const quor::String& wanted) {
        return isRuleNameFree(*rule->getParent()->getParent(), wanted, rule.get());
    };
    editNameIn(name,
               {isFree, translate("Set Rule Name"), translate("A rule with the name '%1' already exists.")});
    priority->valueChanged.connect(this, [this](int64_t value) {
        // The spin box is created with the bounds 0 and UINT16_MAX, so the cast to 16 bits loses
        // nothing.
        write("Set LED Rule Priority",
              [&] { item()->changeValueT<uint16_t>(VID_PRIORITY, uint16_t(value)); });
    });
    // The order matters: layOut() measures the strip that createMask() fills, and update()
    // compares the strip with the layout, so an unfilled strip would make it cancel the dialog.
    createMask();
    connectConditions();
    layOut();
    update();
    // Selecting comes after connectConditions(), whose handler passes the selection to the form. A
    // rule without conditions starts with Duplicate disabled.
    if (const Item first = rule->itemAt(TID_CONDITION, 0)) conditions->select({first});
}

void LEDRuleDialog::createMask() {
    const LedLayout layout = ledLayoutFor(*item());
    // Each entry carries its LED number, because its place in the strip can differ. If LEDs 2 and
    // 5 are editable, they have places 0 and 1 but the mask bits 4 and 32.
    for (const uint8_t led : layout.ruleEditable)
        mask->addItem({layout.items.at(led).name, layout.items[led].description, int(led)});

    // The LEDs scroll if there are more than fit beside one another.
    auto& scroller = dynamic_cast<qwx::ScrolledWindow&>(*mask->GetParent());
    scroller.SetSizer(SizerChain::vertical().add(mask, 0, wxEXPAND).build());
    scroller.SetScrollRate(GetCharHeight(), 0);
    // A minimum width of 1 lets the strip be narrower than its LEDs, and the extra height leaves
    // room for the scroll bar below them.
    scroller.SetMinSize({1, mask->GetMinHeight() + wxSystemSettings::GetMetric(wxSYS_HSCROLL_Y, this)});

    mask->selectionChanged.connect(this, [this] {
        write("Set LED Rule Mask", [this] { item()->changeValueT<uint64_t>(VID_BITMASK_64, chosenMask()); });
    });
}

void LEDRuleDialog::connectConditions() {
    qwx::AbstractModelGrid& grid = conditions->grid();
    quor::AssignHelpId("LEDRuleDialog/conditionsGrid", &grid);
    quor::AssignHelpId("LEDRuleDialog/propertiesForm", form);
    grid.setCellRenderer(new qwx::ModelTraitsRenderer(conditions->model()));
    grid.setResizeMargin(1);
    grid.setColumnWidth(0, 33 * digitWidth());
    // A new row is a complete default condition rather than an empty item, and
    // addDefaultCondition() brings its own undo step.
    conditions->addItems = [this](SetupGroup&) { return SetupItems{addDefaultCondition(*item())}; };

    for (const auto action : {ItemTable::Editor::Action::Up, ItemTable::Editor::Action::Down})
        conditions->editor().button(action)->SetLabel({}); // the buttons have only room for their icons
    constexpr auto duplicateAction = ItemTable::Editor::Action::Custom1;
    qwx::Button* const duplicate = conditions->editor().button(duplicateAction);
    duplicate->SetLabel(translate("Duplicate"));
    duplicate->setIcon(FindThemedPng("copy"));
    duplicate->clicked.connect(this, [this] {
        // The selection is read at the time of the click. Of several selected conditions just the
        // first is duplicated, and the copy becomes the new selection.
        const SetupItems selected = conditions->selectedItems();
        if (!selected.empty())
            runGuarded(this, [&] { conditions->select({duplicateCondition(*selected[0])}); });
    });
    // No selection change has arrived yet, so the button's first state is set by hand; the handler
    // below takes over from there.
    conditions->editor().setButtonEnabled(duplicateAction, false);
    conditions->selectionChanged.connect(form, [this](const SetupItems& selected) {
        conditions->editor().setButtonEnabled(duplicateAction, !selected.empty());
        form->setItems(selected);
    });
}

void LEDRuleDialog::layOut() {
    auto fields = SizerChain::flex(0, 2);
    fields.add(withHelpId("LEDRuleDialog/nameLabel", new qwx::Label(this)), 0, wxALIGN_CENTRE_VERTICAL);
    fields.add(name, 0, wxEXPAND).growColumn(1);
    fields.add(withHelpId("LEDRuleDialog/priorityLabel", new qwx::Label(this)), 0, wxALIGN_CENTRE_VERTICAL);
    fields.add(priority);

    auto* const panes = new qwx::SplitterLayout(this);
    panes->setPanes(conditions, form, qwx::SplitDirection::SideBySide);
    panes->setPaneSizes(-1, 38 * digitWidth());

    auto content = SizerChain::vertical();
    content.add(fields, 0, wxEXPAND);
    content.add(withHelpId("LEDRuleDialog/ledMaskLabel", new qwx::LabelDivider(this)), 0, wxEXPAND);
    content.add(mask->GetParent(), 0, wxEXPAND).add(maskWarning);
    content.add(withHelpId("LEDRuleDialog/conditionsLabel", new qwx::LabelDivider(this)), 0, wxEXPAND);
    content.add(panes, 1, wxEXPAND);
    content.add(withHelpId("LEDRuleDialog/ok", qwx::createOkButton(this)), 0, wxALIGN_RIGHT);
    // The window fits the strip within limits. With digits 7 pixels wide these are 700 and 1050: a
    // strip that needs 420 gives 700, and one that needs 2000 gives 1050 and scrolls.
    const int width =
        std::clamp(mask->GetMinWidth() + 4 * qwx::defaultBorder(), 100 * digitWidth(), 150 * digitWidth());
    setContent(content, {width, 600}, "LEDRuleDialog/geometry",
               {panes->stateSetting("LEDRuleDialog/splitter"),
                conditions->editor().stateSetting("LEDRuleDialog/conditions")});
}

// The strip is filled just once, so a different number of LEDs can't be shown and closes the
// dialog instead.
void LEDRuleDialog::update() {
    // The number of a gauge's LEDs may have changed.
    if (mask->items().size() != ledLayoutFor(*item()).ruleEditable.size()) return cancel();
    // The flag is reset on leaving the scope. Until then write() returns at once, so setting the
    // widgets below creates no undo steps.
    const quor::ValueScope updating(isUpdating, true);
    const auto storedPriority = item()->getValueOr<uint16_t>(VID_PRIORITY, 0);
    if (priority->value() != storedPriority) priority->setValue(storedPriority);
    const auto bits = item()->getValueOr<uint64_t>(VID_BITMASK_64, 0);
    for (size_t place = 0; place < mask->items().size(); ++place)
        mask->setSelected(int(place), bits & ledBit(mask->items()[place].value.toInt()));
    // Show() returns true only if the visibility changed, so the window isn't laid out again on
    // each refresh. The warning means that the rule controls no LED.
    if (maskWarning->Show(bits == 0)) Layout();
}

// All edits of the priority and mask pass through here. They are dropped during a refresh or once
// the rule has left the setup. The undo scope has to be open before the change runs, so that the
// change belongs to the named step.
void LEDRuleDialog::write(const char* stepName, const std::function<void()>& change) {
    if (isUpdating || !item()->isValid()) return;
    runGuarded(this, [&] {
        const SetupUndoScope scope(*item(), translate(stepName));
        change();
    });
}

// Builds the mask from the LED numbers, not the places: LEDs 2 and 5 give 4 + 32 = 36. No
// selection gives 0, which brings up the warning.
uint64_t LEDRuleDialog::chosenMask() const {
    uint64_t bits = 0;
    for (const qwx::ItemSelectorStrip::Item& led : mask->selectedItems()) bits |= ledBit(led.value.toInt());
    return bits;
}

// Looks for a dialog of this condition before making one, so the table and the form lead to the
// same window.
LEDItemDialog* LEDRuleDialog::statesDialogOf(const Item& condition) {
    return statesDialogs.findOrMake(condition, [&] { return new LEDStatesDialog(this, condition); });
}
