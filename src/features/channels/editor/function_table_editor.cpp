/*
 * Shows a function table as a grid of points with an empty row at its end, next to two check
 * boxes, and turns what the user does there into changes of the points. A typed number goes from
 * the cell editor through setNumber into `points`, whose signal is passed on as `changed`.
 * getTable joins the points, the check boxes and the values that `table` keeps without showing
 * them. setTable goes the other way without a signal, and tries to keep the selection on the same
 * point. Insertion, selection and key handling share insertedRow, which decides where Enter and
 * Tab lead.
 */
#include "features/channels/editor/function_table_editor.h"

#include <algorithm>

#include "features/channels/editor/typed_rows.h"
#include "framework/base/tagged_number_text.h"
#include "framework/base/translate.h"
#include "framework/services/help_ids.h"
#include "widgets/actions/context_menu.h"
#include "widgets/actions/help_id.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/next_row.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/number_validators.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/properties/cell_editors.h"
#include "widgets/windows/run_guarded.h"

using quor::ModelIndex;
using quor::TaggedNumber;
using quor::translate;
using Editor = qwx::GenericModelEditor;

static constexpr FunctionTable::Point zeroPoint{int32_t(0), 0.0};

FunctionTableEditor::FunctionTableEditor(wxWindow* parent)
    : Panel(parent), interpolate(new qwx::CheckBox(this)), isSigned(new qwx::CheckBox(this)) {
    quor::AssignHelpId("FunctionTableEditorPanel/interpolate", interpolate);
    quor::AssignHelpId("FunctionTableEditorPanel/isSigned", isSigned);
    interpolate->SetValue(table.interpolate);
    addColumn("FunctionTableModel/Input", &Point::raw);
    addColumn("FunctionTableModel/Output", &Point::real);
    points.traits().closeAfterEdit = true;
    withEmptyRow.setSourceModel(&points);

    wxSizer* const list =
        editor.create(this, Editor::AddButton | Editor::RemoveButton | Editor::Header | Editor::EditOnTyping |
                                Editor::ButtonsBelow | Editor::ButtonTexts);
    editor.setModel(&withEmptyRow);
    // The grid shows the proxy, but its cell editors come from the columns of `points`, even for
    // the empty row, which has no point yet.
    editor.setEditorFactory(&points);
    grid().SetMinSize({100, 120});
    grid().setMinimumColumnWidth(48);
    grid().setResizeMargin(1);
    grid().behaviour.keepsSelectionByModel = true;
    grid().setSelectionPolicy(qwx::SelectionPolicy::Extended);
    auto options = qwx::SizerChain::horizontal();
    options.add(interpolate).add(isSigned);
    SetSizer(qwx::SizerChain::vertical().add(options).add(list, 1, wxEXPAND).build());
    connectControls();
}

/// The grid is deleted after the models, so it has to release them here.
FunctionTableEditor::~FunctionTableEditor() {
    // An open editor writes into `points`, so it is closed, and its text dropped, while the models
    // are still connected.
    grid().endEdit(false);
    editor.setEditorFactory(nullptr);
    grid().setModel(nullptr);
}

// The getter and the editor read through the member pointer, and setNumber writes through it, so
// one function serves both columns. Their order matters: showUnits takes column 0 for the input
// and column 1 for the output.
void FunctionTableEditor::addColumn(const char* helpKey, TaggedNumber Point::* number) {
    auto& column = points.traits().columns.emplace_back();
    column.text = quor::helpId(helpKey).title;
    column.helpId = helpKey;
    column.textGetter = [number](const Point& point) { return quor::toText(point.*number); };
    column.editorFactory = [this, number](const Point& point, const quor::FieldTraitsEditorParams& cell) {
        const quor::String first = cell.addRow ? quor::String() : quor::toText(point.*number);
        // The row is fixed when the editor opens. An edit therefore has to end before the points
        // are replaced, as in setTable and paste.
        auto* const edit = static_cast<qwx::TextEdit*>(quor::createTextEdit(
            cell, first, std::bind_front(&FunctionTableEditor::setNumber, this, cell.index.row(), number)));
        const quor::RCPtr<qwx::DoubleValidator> validator = new qwx::DoubleValidator;
        validator->setAllowEmpty(true);
        edit->setValidator(validator);
        return edit;
    };
}

// Builds each title anew from the help text, so that units don't pile up: "Input" with the unit
// "V" becomes "Input [V]", and without a number kind it stays "Input".
void FunctionTableEditor::showUnits() {
    const auto show = [this](size_t column, const quor::units::NumberKindGetter& kind) {
        auto& shown = points.traits().columns[column];
        const quor::String unit = kind ? kind().abbreviation() : quor::String();
        const quor::String title =
            quor::helpId(shown.helpId.toUtf8()).title + (unit.empty() ? "" : " [" + unit + "]");
        return std::exchange(shown.text, title) != title;
    };
    // Both calls have to run, as each also stores its title. Joined by || in one condition, a
    // change of the first would skip the second.
    const bool isOtherInput = show(0, rawKind), isOtherOutput = show(1, realKind);
    if (!isOtherInput && !isOtherOutput) return;
    // New titles don't change the table, but the notification of `points` would be passed on as
    // `changed`.
    const quor::SignalBlocker silence(changed);
    points.notifyChangedSelection(quor::ModelSelection({0, 0})); // this leaves an open editor as it is
}

// A row past the last point is the empty row, which becomes a point only here: with two points, a
// number typed in row 2 appends a third, whose other number is zero. Text that holds no number
// counts as 0.
void FunctionTableEditor::setNumber(int row, TaggedNumber Point::* number, const quor::String& text) {
    TaggedNumber value = quor::parseTaggedNumber(text);
    if (value.tag == TaggedNumber::None) value = 0.0;
    // The output is kept as a double whatever was typed, while the input keeps the tag that
    // parsing gave it.
    if (number == &Point::real) value = value.toDouble();
    if (row < points.rowCount()) {
        points.rows()[size_t(row)].*number = value; // the cell reports the change itself
    } else {
        Point added = zeroPoint;
        added.*number = value;
        points.append(added);
    }
}

void FunctionTableEditor::connectControls() {
    const auto announce = [this] { changed.emit(); };
    points.changed.connect(this, announce);
    interpolate->clicked.connect(this, announce);
    isSigned->clicked.connect(this, announce);
    // Without a selection the row is -1, and the new point goes to the end.
    editor.button(Editor::Action::Add)->clicked.connect(this, [this] { insertPoint(firstSelectedRow()); });
    editor.button(Editor::Action::Remove)->clicked.connect(this, [this] { removeSelection(); });
    grid().gridSelectionChanged.connect(this, [this](const quor::ModelSelection& selected) {
        // Selecting anything but the inserted row alone ends its special treatment by Enter and
        // Tab.
        if (selected.rows() != std::vector{insertedRow}) insertedRow = -1;
    });
    grid().contextMenu.connect(this,
                               [this](const quor::ModelIndex&, wxPoint position) { showMenu(position); });
    grid().viewport().Bind(wxEVT_CHAR_HOOK, &FunctionTableEditor::onKey, this);
}

void FunctionTableEditor::setTable(const FunctionTable& newTable) {
    const quor::SignalBlocker silence(changed);
    grid().endEdit(false);
    table = newTable;
    interpolate->SetValue(table.interpolate);
    isSigned->SetValue(table.isSigned);
    // Selection and points are read before the replacement, since followPoint compares the former
    // points with the new ones.
    const quor::ModelSelection selected = grid().modelSelection();
    const std::vector<Point> former = points.rows();
    // The points are moved out of `table`, so that `points` is the one place that holds them.
    replacePoints(std::exchange(table.points, {}));
    if (selected.count() == 1) followPoint(selected.first(), former);
}

/// Selects the same point again, as sorting may have moved it.
void FunctionTableEditor::followPoint(const ModelIndex& cell, const std::vector<Point>& former) {
    const std::vector<Point>& now = points.rows();
    const auto select = [&](size_t row) {
        grid().setSelectionFrom(quor::ModelSelection({int(row), cell.column()}), withEmptyRow);
    };
    if (cell.row() >= int(former.size())) return select(now.size()); // the empty row
    const auto isLike = [](const Point& point) {
        return [&point](const Point& each) { return each.raw == point.raw && each.real == point.real; };
    };
    const auto isSelected = isLike(former[size_t(cell.row())]);
    // Equal points can't be told apart, so they are counted. If the list got shorter and two
    // points (1, 5) became one, the selected one counts as removed, and the selection doesn't jump
    // to its twin.
    const bool areFewer = now.size() < former.size() &&
                          std::ranges::count_if(now, isSelected) < std::ranges::count_if(former, isSelected);
    if (areFewer) return grid().clearSelection();
    auto found = std::ranges::find_if(now, isSelected);
    // The selected point may have got other numbers. If (1, 5), (2, 6) with the second selected
    // becomes (0, 7), (1, 5), then (0, 7) is the only new point, and row 0 is selected. With
    // several new points the choice is open, and the selection stays as it is.
    if (found == now.end()) {
        const auto isNew = [&](const Point& point) { return std::ranges::none_of(former, isLike(point)); };
        found = std::ranges::find_if(now, isNew);
        if (found != now.end() && std::any_of(found + 1, now.end(), isNew)) return;
    }
    if (found == now.end()) return grid().clearSelection();
    select(size_t(found - now.begin()));
}

FunctionTable FunctionTableEditor::getTable() const {
    FunctionTable edited = table;
    edited.points = points.rows();
    edited.interpolate = interpolate->GetValue();
    edited.isSigned = isSigned->GetValue();
    // Only the copy is sorted, so rows don't move while the user is still entering points.
    edited.sortPoints();
    edited.updateRanges();
    return edited;
}

int FunctionTableEditor::firstSelectedRow() const {
    const std::vector<int> rows = grid().modelSelection().rows();
    return rows.empty() ? -1 : rows.front();
}

void FunctionTableEditor::insertPoint(int row) {
    points.insertRow(row, zeroPoint);
    grid().setModelSelection(quor::ModelSelection({row >= 0 ? row : points.rowCount() - 1, 0}));
    // This comes last, because the change of selection compares with the former value and may
    // reset it. An appended point leaves -1: the row after it is the empty one anyway.
    insertedRow = row;
}

void FunctionTableEditor::replacePoints(std::vector<Point> newPoints) {
    insertedRow = -1;
    points.assign(std::move(newPoints));
}

void FunctionTableEditor::removePoint(int row) {
    if (row >= 0 && row < points.rowCount()) points.eraseRow(row);
}

void FunctionTableEditor::removeSelection() {
    const std::vector<int> rows = grid().modelSelection().rows();
    if (rows.empty()) return;
    // The place is noted in rows of the grid before the removal changes the selection.
    const qwx::GridCell place{grid().selection().rows().front(), rows.size() == 1 ? grid().keyColumn() : 0};
    if (rows.size() == 1) {
        removePoint(rows.front());
    } else {
        std::vector<Point> left;
        // The binary search needs the selected rows in ascending order. Of five points with rows 1
        // and 3 selected, 0, 2 and 4 are left; a selected empty row matches no point.
        for (int row = 0; row < points.rowCount(); ++row)
            if (!std::ranges::binary_search(rows, row)) left.push_back(points.rows()[size_t(row)]);
        grid().clearSelection();
        replacePoints(std::move(left));
    }
    qwx::selectAfterRemoval(grid(), place);
}

void FunctionTableEditor::copy() const {
    FunctionTable copied;
    copied.points = points.rows();
    qwx::setClipboardText(copied.toText());
}

void FunctionTableEditor::paste() {
    // The panel may be deleted while the clipboard is read, so no member is used before the check.
    const quor::Guard self(this);
    std::optional<quor::String> text;
    runGuarded(this, [&text] { text = qwx::clipboardText(); });
    if (!text || !self.isAlive()) return;
    FunctionTable pasted = FunctionTable::fromText(quor::String::fromTrimmed(*text));
    if (pasted.points.empty()) {
        AppMessageBox(translate("The clipboard does not appear to have compatible data"),
                      wxOK | wxICON_INFORMATION, this);
        return;
    }
    // The edit ends only when there are points to paste, so a refused paste doesn't cost the user
    // the typed text.
    grid().endEdit(false);
    replacePoints(std::move(pasted.points));
}

void FunctionTableEditor::showMenu(wxPoint position) {
    editor.endEdit();
    const quor::ModelIndex pointed =
        position == wxDefaultPosition
            ? grid().selection().first()
            : grid().indexAt(grid().viewport().ScreenToClient(position) + grid().viewOriginPixels());
    // Rows of the grid are mapped back to rows of `points`. Beside the rows this gives -1: Insert
    // then appends, and Delete is disabled.
    const int row = pointed.isValid() ? grid().model()->mapToRoot(pointed).row() : -1;
    qwx::MenuPopup menu;
    menu.append(translate("Insert"), [=, this] { insertPoint(row); });
    menu.append(translate("Delete"), [=, this] { removePoint(row); })
        ->Enable(row >= 0 && row < points.rowCount());
    menu.AppendSeparator();
    menu.append(translate("Copy (excel friendly)\tCtrl+C"), [this] { copy(); });
    menu.append(translate("Paste\tCtrl+V"), [this] { paste(); });
    qwx::popUpContextMenu(*this, menu);
}

void FunctionTableEditor::onKey(wxKeyEvent& event) {
    // Escape gives up the way from the inserted row to the empty one, so this has to precede
    // takeRowKey.
    if (event.GetKeyCode() == WXK_ESCAPE) insertedRow = -1;
    if (takeRowKey(event, grid(), insertedRow >= 0)) return;
    if (event.GetKeyCode() == WXK_DELETE && !event.HasAnyModifiers() && !grid().openEditor())
        return removeSelection();
    // While a cell editor is open, Delete, Ctrl+C and Ctrl+V belong to its text and not to the
    // points.
    const bool isCommand = event.GetModifiers() == wxMOD_CONTROL && !grid().openEditor();
    if (isCommand && event.GetKeyCode() == 'C') return copy();
    if (isCommand && event.GetKeyCode() == 'V') return paste();
    // With an open editor, Escape is passed on below; only without one does it clear the
    // selection.
    if (event.GetKeyCode() == WXK_ESCAPE && !grid().openEditor() && !grid().selection().isEmpty())
        return grid().clearSelection();
    event.Skip();
}
