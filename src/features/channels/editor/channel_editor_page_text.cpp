/*
 * Shows the texts of a bit string sensor in one grid, through either a simple or an advanced
 * model. `refresh` gives both models the same sensor, lets `matchOnValue` decide which form
 * applies and passes that model to `showModel`, which swaps it in. A click on the check box runs
 * `changeForm`, which writes the change and then reloads, so the form on show follows from the
 * stored data and not from the box.
 */
#include "features/channels/editor/channel_editor_page_text.h"

#include "features/channels/editor/typed_rows.h"
#include "framework/base/translate.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/box_sizer.h"
#include "widgets/windows/run_guarded.h"

using quor::translate;

ChannelEditorPageText::ChannelEditorPageText(wxWindow* parent)
    : ChannelEditorPage(parent), isAdvanced(controls.make<qwx::CheckBox>("advancedCheckBox")) {
    using Editor = qwx::GenericModelEditor;
    wxSizer* const list =
        editor.create(this, Editor::AddButton | Editor::RemoveButton | Editor::UpButton | Editor::DownButton |
                                Editor::Header | Editor::AddInsertsRow | Editor::RemoveErasesSelection |
                                Editor::StretchLastColumn | Editor::EditOnTyping | Editor::ButtonsBelow);
    editor.buttonBar()->Insert(0, isAdvanced, 0, wxALIGN_CENTRE_VERTICAL);
    qwx::AbstractModelGrid& grid = *controls.named("grid", &editor.grid());
    controls.named("addButton", editor.button(Editor::Action::Add));
    controls.named("removeButton", editor.button(Editor::Action::Remove));
    grid.setResizeMargin(1);
    grid.behaviour.keepsSelectionByModel = true;
    grid.setMinimumColumnWidth(48);
    grid.setSelectionPolicy(qwx::SelectionPolicy::Extended);
    grid.viewport().Bind(wxEVT_CHAR_HOOK, &ChannelEditorPageText::onKey, this);
    showModel(simple);
    isAdvanced->clicked.connect(this, &ChannelEditorPageText::changeForm);

    controls.remember(editor.stateSetting(controls.keyOf("table")));
    wxSizer* const pane =
        controls.sized("splitter/main", list, qwx::SplitDirection::SideBySide, controls.widthOfColumns(3));
    controls.setContent(
        qwx::SizerChain::vertical().add(controls.divider("box"), 0, wxEXPAND).add(pane, 1, wxEXPAND));
}

/// Shows the simple form, so that its column widths are saved.
ChannelEditorPageText::~ChannelEditorPageText() {
    // Needed although `showModel` ends edits as well: it returns before doing so if the simple
    // model is already shown.
    editor.grid().endEdit(false);
    showModel(simple);
    // The factory is one of this page's own models, so the pointer is dropped before the models
    // are destroyed.
    editor.setEditorFactory(nullptr);
}

void ChannelEditorPageText::refresh() {
    quor::RCPtr<SetupItem> sensor = sensorItem();
    // A sensor of another type counts as none, and both models are then given null.
    if (sensor && sensor->getTid() != TID_BIT_STRING) sensor = nullptr;
    // Compares with the sensor that the simple model still holds, so this has to come before
    // `setSensor`. The open edit and the selection belong to the rows of the old sensor; if the
    // sensor is the same, this step leaves them alone.
    if (sensor != simple.sensor().item()) {
        editor.grid().endEdit(false);
        editor.grid().clearSelection();
    }
    simple.setSensor(sensor);
    advanced.setSensor(sensor);
    const bool isSimple = simple.sensor().matchOnValue();
    isAdvanced->SetValue(!isSimple);
    showModel(isSimple ? simple : advanced);
}

// Does nothing if the model is already shown. Otherwise the order matters: the widths of the
// outgoing model are stored before `setModel` replaces it, and the new columns get default widths
// before `applyColumnWidths` runs, so that the defaults don't override what it applies.
void ChannelEditorPageText::showModel(BitStringModel& model) {
    qwx::AbstractModelGrid& grid = editor.grid();
    if (grid.model() == &model) return;
    grid.endEdit(false);
    if (grid.model()) editor.storeColumnWidths();
    // Stretching stays off while the columns are replaced and sized, and is turned on again once
    // the widths are final.
    grid.setStretchColumn(qwx::AbstractGrid::noColumn);
    editor.setModel(&model);
    editor.setEditorFactory(&model);
    constexpr int padding = 8;
    // The default width is that of the column's sample text plus the padding: a text of 60 pixels
    // gives 68.
    for (int column = 0; column < model.columnCount(); ++column)
        grid.setColumnWidth(column, GetTextExtent(model.traits().columnAt(column)->sizeText).x + padding);
    editor.applyColumnWidths();
    grid.setStretchColumn(qwx::AbstractGrid::lastColumn);
    grid.updateLayout();
}

void ChannelEditorPageText::changeForm(bool wantsAdvanced) {
    if (!mayWrite()) return;
    // Finishes an open edit before `canSimplify` examines the sensor.
    editor.endEdit();
    // The page may be destroyed while the modal dialog runs its event loop, so `isAlive` is asked
    // before members are used again, and once more after the write.
    const quor::Guard self(this);
    const BitStringItem sensor = simple.sensor();
    // Switching to the advanced form never asks. Switching back asks if the sensor cannot be
    // simplified as it stands.
    const bool needsOrder = !wantsAdvanced && !sensor.canSimplify();
    if (!needsOrder || askToSimplify()) {
        if (!self.isAlive()) return;
        runGuarded(this, [&] {
            // Assigns the priorities that the dialog announced before the form changes, as the
            // simple form cannot represent the old ones.
            if (needsOrder) sensor.prioritize();
            simple.setAdvanced(wantsAdvanced);
        });
    }
    // Also reached after Cancel: the click has already changed the box, and reloading sets it back
    // to the form that is stored.
    if (self.isAlive()) reload();
}

bool ChannelEditorPageText::askToSimplify() {
    qwx::TaskDialog dialog(
        this, {.title = translate("Text Channel"),
               .icon = FindThemedPng("warning.48x48"),
               .mainInstruction = translate("Simplify list?"),
               .content = translate("The advanced setup cannot be represented in simple form."),
               .commandLinks = {{.id = wxID_APPLY,
                                 .label = translate("Simplify"),
                                 .icon = FindThemedPng("arrow-forward"),
                                 .note = translate("Assign priorities in reverse order of item values.")},
                                {.id = wxID_CANCEL,
                                 .label = translate("Cancel"),
                                 .icon = FindThemedPng("cross"),
                                 .note = translate("Remain in advanced mode.")}},
               .showSeparator = false,
               .showFooter = false});
    // Closing the dialog in another way counts as Cancel.
    return dialog.ShowModal() == wxID_APPLY;
}

void ChannelEditorPageText::onKey(wxKeyEvent& event) {
    // Without `Skip`, keys that `takeRowKey` leaves alone would not reach the grid as normal key
    // events.
    if (!takeRowKey(event, editor.grid())) event.Skip();
}
