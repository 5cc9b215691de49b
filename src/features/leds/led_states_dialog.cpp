/*
 * Edits the LED states of one condition in a grid, with the names of the rows in a header grid and
 * a form for the selected rows. The grid's selection leads: a selection in the header is turned
 * into cells of the grid, and the grid's handler then fills the form. isSyncing keeps the two
 * selections from setting each other off in a loop. The windows outlive the model, so the
 * destructor detaches them.
 */
#include "features/leds/led_states_dialog.h"

#include "framework/base/value_scope.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/grid_axis_grid_adapter.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/properties/property_form.h"

using qwx::SizerChain;

namespace {

// Reduces cells to their rows: cells in columns 0 and 3 of row 2 select row 2 once.
quor::ModelSelection wholeRowsOf(const quor::ModelSelection& selection) {
    quor::ModelSelection rows;
    for (const int row : selection.rows()) rows.select({row, -1});
    return rows;
}

} // namespace

LEDStatesDialog::LEDStatesDialog(wxWindow* parent, const Item& condition)
    : LEDItemDialog(parent, quor::translate("LED Pattern Editor"), "LEDStatesDialog", condition),
      grid(new qwx::ModelGrid(this, wxVSCROLL | wxHSCROLL | wxBORDER_THEME)),
      form(new qwx::PropertyForm(this)),
      model(condition) {
    // Done before the grid gets the model, so the table starts with the normalised colours.
    model.normaliseSingleColours();
    createTable();
    const int digitWidth = grid->GetTextExtent(L"0").x;
    form->SetMinSize({31 * digitWidth, wxDefaultCoord});
    form->setObject(&shown.tree());
    qwx::Button* const ok = qwx::createOkButton(this);
    quor::AssignHelpId("LEDStatesDialog/ledsGrid", grid);
    quor::AssignHelpId("LEDStatesDialog/propertiesForm", form);
    quor::AssignHelpId("LEDStatesDialog/ok", ok);

    auto content = SizerChain::vertical();
    content.add(SizerChain::horizontal().add(grid, 1, wxEXPAND).add(form, 0, wxEXPAND), 1, wxEXPAND);
    content.add(ok, 0, wxALIGN_RIGHT);
    setContent(content, {100 * digitWidth, 500}, "LEDStatesDialog/geometry");

    // Connected before the first selection is set below, so that this selection also fills the
    // header and the form.
    grid->selectionChanged.connect(this, &LEDStatesDialog::onGridSelection);
    names->gridSelectionChanged.connect(this, &LEDStatesDialog::onHeaderSelection);
    const int first = model.firstDrivenRow();
    grid->setSelection(quor::ModelSelection({first, 0}));
    grid->ensureVisible(first, 0);
}

/// The windows are deleted after the model, so they have to release it here.
LEDStatesDialog::~LEDStatesDialog() {
    // The handlers go first, so nothing below can call them. An open editor is ended while its
    // factory is still set.
    grid->selectionChanged.disconnect(this);
    names->gridSelectionChanged.disconnect(this);
    grid->endEdit(false);
    grid->setEditorFactory(nullptr);
    form->setObject(nullptr);
}

void LEDStatesDialog::createTable() {
    constexpr int titleMargin = 20;
    constexpr int leastColumnWidth = 100;
    grid->setModel(&model);
    grid->setEditorFactory(&model);
    grid->setCellRenderer(model.renderer());
    grid->setResizeMargin(1);
    grid->look.setEllipsize(true);
    grid->setSelectionPolicy(qwx::SelectionPolicy::Extended);
    grid->setEditTriggers(qwx::EditTrigger::Usual | qwx::EditTrigger::Typing);
    qwx::addHeaderView(*grid);
    // A title 60 pixels wide gets the least width of 100, and one of 110 gets 130.
    for (int column = 0; column < model.columnCount(); ++column)
        grid->setColumnWidth(
            column,
            std::max(grid->GetTextExtent(model.getHeaderText(column)).x + titleMargin, leastColumnWidth));

    qwx::GridAxisGridAdapter& header = qwx::addGridHeader(*grid, wxVERTICAL);
    names = &dynamic_cast<qwx::AbstractModelGrid&>(header.headerGrid());
    names->setSelectionMode(qwx::SelectionMode::Rows);
    names->setSelectionPolicy(qwx::SelectionPolicy::Extended);
    names->viewport().Bind(wxEVT_LEFT_UP, [this](wxMouseEvent& event) {
        // Lets the header handle the click itself as well.
        event.Skip();
        grid->SetFocus(); // the next key works on the cells of the row
    });
    int width = 0;
    for (int row = 0; row < model.rowCount(); ++row)
        width = std::max(width, names->GetTextExtent(model.getRowText(row)).x);
    names->setColumnWidth(0, width + titleMargin);
    header.fitHeader();
}

void LEDStatesDialog::onGridSelection() {
    if (!isSyncing) {
        // Selecting in the header calls onHeaderSelection, which returns while this flag is set.
        const quor::ValueScope syncing(isSyncing, true);
        names->setSelection(wholeRowsOf(grid->selection()));
    }
    const std::vector<int> rows = grid->selection().rows();
    // Moving between columns of the same rows ends here, so the form keeps its state.
    if (!item()->isValid() || std::exchange(shownRows, rows) == rows) return;
    // The form is cleared first, as its editors still write to the former LEDs.
    form->setObject(nullptr);
    std::vector<Properties*> selected;
    for (const int row : rows) selected.push_back(&model.rowProperties(row));
    Properties nothing;
    shown.showSelection(nothing, selected);
    form->setObject(&shown.tree());
}

void LEDStatesDialog::onHeaderSelection() {
    if (isSyncing) return;
    // The grid's handler still runs and updates the form, but leaves the header's selection alone.
    const quor::ValueScope syncing(isSyncing, true);
    quor::ModelSelection cells;
    for (const int row : names->selection().rows())
        for (int column = 0; column < model.columnCount(); ++column) cells.select({row, column});
    grid->setSelection(cells);
}
