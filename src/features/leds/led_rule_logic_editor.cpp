/*
 * Shows the terms of an LED rule's condition in two ways: as a compact summary for a property
 * panel, and as a table in a dialog, where they are edited. LEDRuleLogicPropertyPolicy creates the
 * summary, and the summary's button opens the dialog. The two windows share the condition but not
 * a model: each has its own, and refreshes when that model reports a change.
 */
#include "features/leds/led_rule_logic_editor.h"

#include <numeric>
#include <utility>

#include "framework/models/settings_properties.h"
#include "framework/models/tagged_grid_column_widths.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::translate;
using qwx::SizerChain;

// ---- The table

LEDRuleLogicEditorDialog::LEDRuleLogicEditorDialog(wxWindow* parent, const Item& condition)
    : LEDItemDialog(parent, translate("Edit LED Rule Condition Logic"), "LEDRuleLogicEditorDialog",
                    condition),
      grid(new qwx::ModelGrid(this, wxVSCROLL | wxHSCROLL | wxBORDER_THEME)),
      deleteButton(new qwx::Button(this, FindThemedPng("delete"))),
      model(condition) {
    grid->setModel(&model);
    model.changed.connect(this, &LEDRuleLogicEditorDialog::deselectAfterUndo);
    // Records the present number of terms, so that the first change is compared with it and not
    // with 0.
    deselectAfterUndo();
    grid->setEditorFactory(&model);
    grid->setResizeMargin(1);
    grid->setSelectionPolicy(qwx::SelectionPolicy::Extended);
    grid->setEditTriggers(qwx::EditTrigger::Usual | qwx::EditTrigger::Typing);
    grid->look.setEllipsize(true);
    qwx::addHeaderView(*grid);
    // The widths in digits.
    std::array widths{18, 12, 10, 11, 9};
    // Turns the widths from digits into pixels. If "0" is 7 pixels wide, the first column gets 18
    // * 7 = 126. All five take 60 * 7 = 420, and the spare 20 makes the grid at least 440 wide.
    for (int& width : widths) width *= qwx::MeasureDc().GetTextExtent(L"0").x;
    grid->setColumnWidths(widths);
    constexpr int spare = 20; // room for the scroll bar
    grid->SetMinSize({std::accumulate(widths.begin(), widths.end(), spare), -1});
    deleteButton->SetToolTip(translate("Delete the selected terms"));
    deleteButton->clicked.connect(this, &LEDRuleLogicEditorDialog::deleteSelected);

    auto buttons = SizerChain::horizontal();
    buttons.add(deleteButton, 0, wxEXPAND)
        .addSpacer(0, 1)
        .add(qwx::createOkButton(this, translate("&Close")));
    auto content = SizerChain::vertical();
    content.add(grid, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    setContent(content, {500, 300}, "LEDRuleLogicEditorDialog/geometry",
               {quor::TaggedGridColumnWidths::settingsStatic("LEDRuleLogicEditorDialog/grid/cols", grid)});
    grid->setSelection(quor::ModelSelection({0, 0}));
}

/// The grid is deleted after the model, so it must release the model here.
LEDRuleLogicEditorDialog::~LEDRuleLogicEditorDialog() {
    // An open cell editor may work on a property whose functions hold the model's address, so it
    // must close while the model still exists.
    grid->endEdit(false);
    grid->setEditorFactory(nullptr);
}

/// Deselects all rows if undo or redo has changed the number of terms.
void LEDRuleLogicEditorDialog::deselectAfterUndo() {
    if (!item()->isValid()) return;
    // The count is stored on ordinary edits too, so that a later undo is compared with the latest
    // state. If an undo takes it from 3 to 2, the selected row numbers may stand for other terms.
    const size_t before = std::exchange(termCount, readLogicTerms(*item()).size());
    if (termCount == before || !item()->getSetup().isReplaying()) return;
    grid->endEdit(false);
    grid->clearSelection();
}

void LEDRuleLogicEditorDialog::deleteSelected() {
    grid->endEdit(true);
    runGuarded(this, [this] { grid->eraseSelection(); });
}

// ---- The summary

LEDRuleLogicSummaryEditor::LEDRuleLogicSummaryEditor(wxWindow* parent,
                                                     const quor::RCPtr<SetupItem>& condition)
    : Panel(parent),
      grid(new qwx::ModelGridAuto(this, wxVSCROLL | wxBORDER_THEME)),
      editButton(new qwx::Button(this, translate("Edit..."))),
      condition(condition),
      model(condition) {
    grid->setModel(&model);
    grid->look.setEllipsize(true);
    grid->setDeleteKeyEnabled(false);
    SetSizer(SizerChain::vertical().add(grid, 1, wxEXPAND).add(editButton, 0, wxALIGN_RIGHT).build());
    fitHeight();

    editButton->clicked.connect(this, &LEDRuleLogicSummaryEditor::openEditor);
    model.changed.connect(this, [this] {
        if (!fitHeight()) return;
        GetParent()->FitInside();
        qwx::layoutFromTop(this);
    });
    watcher.watch(&condition->getSetup()); // the names of channels may have changed
    watcher.changed.connect(this, [this] { model.notifyChanged(); });
}

/// Adapts the height to the number of terms. Returns true if it has changed.
bool LEDRuleLogicSummaryEditor::fitHeight() {
    constexpr int mostRows = 8;
    // Allows for one row more than the model has, up to 8. With rows of 20 pixels and a button of
    // 25, two rows give 3 * 20 + 25 = 85, and ten give 8 * 20 + 25 = 185.
    const int height = std::min(model.rowCount() + 1, mostRows) * int(grid->rowAxis().defaultItemSize()) +
                       editButton->GetBestSize().y;
    if (height == grid->GetMinHeight()) return false;
    grid->SetMinSize({wxDefaultCoord, height});
    InvalidateBestSize();
    return true;
}

void LEDRuleLogicSummaryEditor::openEditor() {
    if (!condition->isValid()) return;
    // A dialog that is still open is brought up again instead of a second one being made.
    if (!dialog || dialog->hasEnded()) dialog = new LEDRuleLogicEditorDialog(this, condition);
    dialog->bringUp();
}

wxWindow* LEDRuleLogicPropertyPolicy::createEditor(quor::TypedProperty<Value>& property,
                                                   const quor::PropertyEditorContext& context, long) const {
    const Value condition = property.getValue();
    return condition ? new LEDRuleLogicSummaryEditor(context.parent, condition) : nullptr;
}

// The header declares this instance extern, so its code has to be generated here.
template class quor::Property2<LEDRuleLogicPropertyPolicy::Value, LEDRuleLogicPropertyPolicy>;
