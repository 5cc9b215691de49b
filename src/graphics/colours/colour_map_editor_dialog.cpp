/*
 * Edits a colour gradient as a table of values and colours, with fields for its start and end and
 * a preview. The dialog's `edited` gradient is the reference: a change in the table is converted
 * into it by `takeBreakpoints`, and a change of the range goes through `takeRange` and `setValue`,
 * which refill the table. `showGradient` then updates the fields and the preview. The model
 * converts between the relative positions of the stops and the absolute values of the rows.
 */
#include "graphics/colours/colour_map_editor_dialog.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "graphics/colours/colour_map_preview_panel.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/grid/colour_cell_renderer.h"
#include "widgets/inputs/colour_picker.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/properties/cell_editors.h"

using quor::ColourRgba;
using quor::translate;
using qwx::SizerChain;

// ---- ColourMapModel

ColourMapModel::ColourMapModel() {
    using Cell = quor::FieldTraitsEditorParams;
    traits().columns.resize(2);

    auto& value = traits().columns[valueColumn];
    value.text = translate("Value");
    // A sample text that gives the column its width.
    value.sizeText = "-0000000.000";
    value.textGetter = [](const Row& row) { return quor::String(wxString::FromCDouble(row.value)); };
    // The callback keeps the index and not the reference to the row, as the row may be gone when
    // the value arrives; `isValid` catches that.
    value.editorFactory = [this](Row& row, const Cell& cell) {
        return quor::createDoubleEdit(cell, row.value, [this, at = cell.index](double entered) {
            if (isValid(at)) rowAt(at).value = entered;
        });
    };

    auto& colour = traits().columns[colourColumn];
    colour.text = translate("Colour");
    colour.textGetter = [](const Row& row) { return quor::colourToString(row.colour); };
    colour.editorFactory = [this](Row& row, const Cell& cell) -> wxWindow* {
        auto* const picker = new qwx::ColourPicker(cell.parent, wxBORDER_NONE);
        // Set before the signal is connected, so that the starting colour isn't taken for a choice
        // of the user.
        picker->setColourAndDefault(row.colour);
        const quor::CellWriter<ColourRgba> writer(cell, row.colour,
                                                  [this, at = cell.index](ColourRgba picked) {
                                                      if (isValid(at)) rowAt(at).colour = picked;
                                                  });
        picker->colourChanged.connect(
            [writer](const qwx::SmartColour& picked) { writer.write(picked.colour()); });
        return picker;
    };
}

// Positions are fractions of the range: with start 20 and end 80, a stop at 0.25 becomes the value
// 35. The range is remembered for `toGradient`, which needs it if the table is empty.
void ColourMapModel::setGradient(const ColourGradient& gradient) {
    range = {gradient.start, gradient.end};
    Container breakpoints;
    for (const ColourStop& stop : gradient.stops)
        breakpoints.push_back({stop.colour, range.start + (range.end - range.start) * stop.position});
    assign(std::move(breakpoints));
}

// The reverse of `setGradient`, but the range now comes from the least and greatest values,
// wherever they are in the table. Rows of 20, 35 and 80 give the positions 0, 0.25 and 1. If the
// values are all equal, each position is 0, which avoids a division by zero.
ColourGradient ColourMapModel::toGradient() const {
    ColourGradient gradient{.style = ColourGradient::Style::Custom, .start = range.start, .end = range.end};
    if (rows().empty()) return gradient;
    const auto [least, greatest] = std::ranges::minmax(rows(), {}, &Row::value);
    gradient.start = least.value;
    gradient.end = greatest.value;
    const double span = gradient.end - gradient.start;
    for (const Row& row : rows())
        gradient.addStop({row.colour, span > 0 ? (row.value - gradient.start) / span : 0});
    return gradient;
}

// Any index is allowed; one outside the table gives a default breakpoint. `insertNew` relies on
// this when the table is empty.
ColourBreakpoint ColourMapModel::breakpoint(int row) const {
    return row >= 0 && row < rowCount() ? rows()[row] : ColourBreakpoint();
}

// The new row copies the first selected row, or the last row if nothing is selected, so the user
// starts from a similar value and colour.
void ColourMapModel::insertNew(const quor::ModelSelection& selection) {
    const int row = selection.isEmpty() ? -1 : selection.first().row();
    insertRow(row, breakpoint(row >= 0 && row < rowCount() ? row : rowCount() - 1));
}

// ---- ColourMapEditorDialog

ColourMapEditorDialog::ColourMapEditorDialog(wxWindow* parent)
    : Dialog(parent, translate("Edit Colour Map"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "ColourMapEditorDialog") {
    using Table = qwx::GenericModelEditor;
    auto all = SizerChain::vertical();
    all.add(new qwx::LabelDivider(this, translate("Breakpoints")), 0, wxEXPAND);
    all.add(table.create(this, Table::AddButton | Table::RemoveButton | Table::Header | Table::AddInsertsRow |
                                   Table::RemoveErasesSelection | Table::StretchLastColumn |
                                   Table::EditOnTyping | Table::ButtonsBelow | Table::ButtonTexts),
            1, wxEXPAND);
    table.setModel(&model);
    table.setEditorFactory(&model);
    table.setCellRenderer(quor::RCPtr<qwx::IGridCellRenderer>(new qwx::ColourGridCellRenderer(
        [this](const qwx::GridCellRenderInfo& cell) -> std::optional<ColourRgba> {
            // Other columns have no colour to show.
            if (cell.column != ColourMapModel::colourColumn) return std::nullopt;
            return model.breakpoint(cell.row).colour;
        })));

    auto range = SizerChain::flex(0, 2);
    range.growColumn(1);
    const auto addEdit = [&](const quor::String& label) {
        range.add(new qwx::Label(this, label), 0, wxALIGN_CENTRE_VERTICAL);
        auto* const edit = new qwx::DoubleEdit(this);
        edit->valueCommitted.connect(this, &ColourMapEditorDialog::takeRange);
        range.add(edit, 0, wxEXPAND);
        return edit;
    };
    start = addEdit(translate("Start Value"));
    end = addEdit(translate("End Value"));
    all.add(range, 0, wxEXPAND).add(new qwx::LabelDivider(this, translate("Preview")), 0, wxEXPAND);
    preview = new ColourMapPreviewPanel(this);
    preview->SetMinSize({wxDefaultCoord, ColourMapPreviewPanel::dialogHeight});
    all.add(preview, 0, wxEXPAND).add(createButtons(), 0, wxEXPAND);
    setContent(all, {400, 500}, "ColourMapEditorDialog/geometry");
    showGradient();
    // Connected last, so that filling the controls above doesn't count as an edit.
    model.changed.connect(this, &ColourMapEditorDialog::takeBreakpoints);
}

SizerChain ColourMapEditorDialog::createButtons() {
    auto* const apply = new qwx::Button(this, translate("Apply"));
    apply->clicked.connect(this, [this] {
        // Brings a value that is still being typed into the model, and through `takeBreakpoints`
        // into `edited`, before that is sent.
        table.endEdit();
        // Sends a copy, so that a receiver that calls `setValue` doesn't change what the others
        // get.
        applied.emit(ColourGradient(edited));
    });
    auto buttons = SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(apply).add(qwx::createOkButton(this)).add(qwx::createCancelButton(this));
    return buttons;
}

void ColourMapEditorDialog::setValue(const ColourGradient& value) {
    // Filling the model reports changes too. Without the flag, `takeBreakpoints` would replace the
    // given gradient by one computed from the rows, with the custom style and a range cut to the
    // outermost stops.
    const quor::ValueScope updating(isUpdating, true);
    edited = value;
    model.setGradient(edited);
    showGradient();
}

void ColourMapEditorDialog::accept() {
    // As with Apply, an open cell editor must deliver its value before the dialog closes.
    table.endEdit();
    Dialog::accept();
}

// The range follows the rows: if the greatest value is changed from 80 to 100, the end field shows
// 100.
void ColourMapEditorDialog::takeBreakpoints() {
    if (isUpdating) return;
    edited = model.toGradient();
    showGradient();
}

// Moves the breakpoints along with the range, as the stops keep their relative positions: if 20 to
// 80 becomes 0 to 100, a row of 35 becomes 25.
void ColourMapEditorDialog::takeRange() {
    // Starts from `edited`, as the rows lose their distances while start and end are equal.
    ColourGradient moved = edited;
    moved.start = start->value();
    moved.end = end->value();
    // Committing an unchanged number leaves the table alone.
    if (moved != edited) setValue(moved);
}

void ColourMapEditorDialog::showGradient() {
    start->setValue(edited.start);
    end->setValue(edited.end);
    preview->setGradient(edited);
}
