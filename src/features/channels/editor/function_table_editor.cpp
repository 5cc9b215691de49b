#include "features/channels/editor/function_table_editor.h"

#include <algorithm>

#include "features/channels/editor/copied_cells.h"
#include "framework/base/shortest_text.h"
#include "framework/base/string_list.h"
#include "framework/base/tagged_number_text.h"
#include "framework/base/translate.h"
#include "framework/base/written_number.h"
#include "framework/services/help_ids.h"
#include "widgets/actions/context_menu.h"
#include "widgets/actions/help_id.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/next_row.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/number_validators.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/properties/cell_editors.h"
#include "widgets/windows/typed_text.h"

using quor::ModelIndex;
using quor::TaggedNumber;
using quor::translate;
using Editor = qwx::GenericModelEditor;

namespace {

constexpr FunctionTable::Point zeroPoint{int32_t(0), 0.0};

quor::ModelSortPolicyGeneric::Comparison pointOrder(int direction) {
    return [direction](const quor::Model& rows, int column, int left, int right) {
        const int emptyRow = rows.rowCount() - 1;
        if (left == emptyRow || right == emptyRow) return left < right;
        return direction * rows.compare({left, column}, {right, column}) < 0;
    };
}

} // namespace

FunctionTableEditor::FunctionTableEditor(wxWindow* parent)
    : Panel(parent),
      emptyRowLast(pointOrder(1), pointOrder(-1)),
      interpolate(new qwx::CheckBox(this)),
      isSigned(new qwx::CheckBox(this)) {
    quor::AssignHelpId("FunctionTableEditorPanel/interpolate", interpolate);
    quor::AssignHelpId("FunctionTableEditorPanel/isSigned", isSigned);
    interpolate->SetValue(table.interpolate);
    addColumn("FunctionTableModel/Input", &Point::raw);
    addColumn("FunctionTableModel/Output", &Point::real);
    points.traits().closeAfterEdit = true;
    withEmptyRow.setSourceModel(&points);

    wxSizer* const list =
        editor.create(this, Editor::AddButton | Editor::RemoveButton | Editor::Header | Editor::Sortable |
                                Editor::EditOnTyping | Editor::ButtonsBelow | Editor::ButtonTexts);
    editor.sortProxy()->setSortPolicy(&emptyRowLast);
    editor.setModel(&withEmptyRow);
    editor.setEditorFactory(&points);
    grid().SetMinSize({100, 120});
    grid().setMinimumColumnWidth(48);
    grid().setResizeMargin(1);
    grid().setSelectionPolicy(qwx::SelectionPolicy::Extended);
    auto options = qwx::SizerChain::horizontal();
    options.add(interpolate).add(isSigned);
    SetSizer(qwx::SizerChain::vertical().add(options).add(list, 1, wxEXPAND).build());
    connectControls();
}

/// The grid outlives the models.
FunctionTableEditor::~FunctionTableEditor() {
    grid().endEdit(false);
    editor.setEditorFactory(nullptr);
    grid().setModel(nullptr);
}

void FunctionTableEditor::addColumn(const char* helpKey, TaggedNumber Point::* number) {
    auto& column = points.traits().columns.emplace_back();
    column.text = quor::helpId(helpKey).title;
    column.helpId = helpKey;
    column.textGetter = [number](const Point& point) { return quor::toText(point.*number); };
    column.roleGetters[quor::ValueRole::SortKey] = [number](const Point& point) {
        return quor::Variant((point.*number).toDouble());
    };
    column.editorFactory = [this, number](const Point& point, const quor::FieldTraitsEditorParams& cell) {
        const quor::String first = cell.addRow ? quor::String() : quor::toText(point.*number);
        auto* const edit = static_cast<qwx::TextEdit*>(quor::createTextEdit(
            cell, first, std::bind_front(&FunctionTableEditor::setNumber, this, cell.index.row(), number)));
        const quor::RCPtr<qwx::DoubleValidator> validator = new qwx::DoubleValidator;
        validator->setAllowEmpty(true);
        validator->setKind(number == &Point::raw ? rawKind : realKind);
        edit->setValidator(validator);
        return edit;
    };
}

void FunctionTableEditor::showUnits() {
    const auto show = [this](size_t column, const quor::units::NumberKindGetter& kind) {
        auto& shown = points.traits().columns[column];
        const quor::String unit = kind ? kind().abbreviation() : quor::String();
        const quor::String title =
            quor::helpId(shown.helpId.toUtf8()).title + (unit.empty() ? "" : " [" + unit + "]");
        return std::exchange(shown.text, title) != title;
    };
    const bool isOtherInput = show(0, rawKind), isOtherOutput = show(1, realKind);
    if (!isOtherInput && !isOtherOutput) return;
    const quor::SignalBlocker silence(changed);
    points.notifyChangedSelection(quor::ModelSelection({0, 0})); // which leaves an open editor alone
}

void FunctionTableEditor::setNumber(int row, TaggedNumber Point::* number, const quor::String& text) {
    TaggedNumber value = quor::parseTaggedNumber(text);
    if (value.tag == TaggedNumber::None) value = 0.0;
    if (number == &Point::real) value = value.toDouble();
    if (row < points.rowCount()) {
        points.rows()[size_t(row)].*number = value; // the cell announces it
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
    editor.button(Editor::Action::Add)->clicked.connect(this, [this] { insertPoint(firstSelectedRow()); });
    editor.button(Editor::Action::Remove)->clicked.connect(this, [this] { removeSelection(); });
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
    const quor::ModelSelection selected = grid().modelSelection();
    const std::vector<Point> former = points.rows();
    points.assign(std::exchange(table.points, {}));
    if (selected.count() == 1) followPoint(selected.first(), former);
}

/// Undo also sorts the points. The selected one is that with the same numbers, or else the only one with
/// others. It may have gone when fewer points are like it.
void FunctionTableEditor::followPoint(const ModelIndex& cell, const std::vector<Point>& former) {
    const std::vector<Point>& now = points.rows();
    const auto select = [&](size_t row) {
        grid().setModelSelection(quor::ModelSelection({int(row), cell.column()}));
    };
    if (cell.row() >= int(former.size())) return select(now.size()); // the empty row
    const auto isLike = [](const Point& point) {
        return [&point](const Point& each) { return each.raw == point.raw && each.real == point.real; };
    };
    const auto isSelected = isLike(former[size_t(cell.row())]);
    const bool areFewer = now.size() < former.size() &&
                          std::ranges::count_if(now, isSelected) < std::ranges::count_if(former, isSelected);
    if (areFewer) return grid().clearSelection();
    auto found = std::ranges::find_if(now, isSelected);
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
    if (row >= 0) beginRow(grid(), grid().model()->mapFromRoot({row, 0}).row());
}

void FunctionTableEditor::removePoint(int row) {
    if (row >= 0 && row < points.rowCount()) points.eraseRow(row);
}

void FunctionTableEditor::removeSelection() {
    const std::vector<int> rows = grid().modelSelection().rows();
    if (rows.empty()) return;
    const qwx::GridCell place{grid().selection().rows().front(), grid().keyColumn()};
    if (rows.size() == 1) {
        removePoint(rows.front());
    } else {
        std::vector<Point> left;
        for (int row = 0; row < points.rowCount(); ++row)
            if (!std::ranges::binary_search(rows, row)) left.push_back(points.rows()[size_t(row)]);
        grid().clearSelection();
        points.assign(std::move(left));
    }
    qwx::selectAfterRemoval(grid(), place);
}

void FunctionTableEditor::copy() const {
    const quor::ModelSelection& selection = grid().selection();
    const auto rowOf = [this](int shownRow) {
        return size_t(grid().model()->mapToRoot({shownRow, 0}).row());
    };
    const auto text = [&](int row, int column) {
        const Point& point = points.rows()[rowOf(row)];
        return quor::String(quor::shortestText((column == 0 ? point.raw : point.real).toDouble()));
    };
    FunctionTable whole;
    whole.points = points.rows();
    const ModelIndex last(points.rowCount() - 1, 1);
    const bool isWhole =
        selection.isEmpty() || selection == quor::ModelSelection({0, 0}, last, grid().model());
    qwx::setClipboardText(isWhole ? whole.toText() : copiedCells(selection, points.rowCount(), 2, text));
}

FunctionTable::Point& FunctionTableEditor::pointToPaste(std::vector<Point>& edited, int shownRow) const {
    if (shownRow >= points.rowCount()) return edited.emplace_back(zeroPoint);
    return edited[size_t(grid().model()->mapToRoot({shownRow, 0}).row())];
}

bool FunctionTableEditor::pasteColumn(const quor::String& text) {
    const ModelIndex first = firstCellOf(grid().selection());
    const quor::StringList lines = quor::split(text, "\r\n");
    const auto isAlone = [](const quor::String& line) { return quor::split(line, "\t; ").size() == 1; };
    if (!first.isValid() || lines.empty() || !std::ranges::all_of(lines, isAlone)) return false;
    std::vector<double> numbers;
    if (lines.size() == 1) { // as if it was typed
        const auto& kind = first.column() == 0 ? rawKind : realKind;
        const auto number = qwx::readTypedNumber(text, kind ? kind() : quor::units::NumberKind());
        if (!number) return quor::WrittenNumber::read(text).has_value(); // which the user has been told
        numbers.push_back(*number);
    } else {
        quor::String twice; // the numbers tell each other's separators, as those of a table do
        for (const quor::String& line : lines) twice += line + "\t" + line + "\n";
        for (const Point& point : FunctionTable::fromText(twice).points)
            numbers.push_back(point.raw.toDouble());
        if (numbers.empty()) return false;
    }
    std::vector<Point> edited = points.rows();
    int row = first.row();
    for (const double number : numbers)
        pointToPaste(edited, row++).*(first.column() == 0 ? &Point::raw : &Point::real) = number;
    replacePoints(std::move(edited));
    return true;
}

void FunctionTableEditor::replacePoints(std::vector<Point> pasted) {
    qwx::takeBackTyping();
    grid().endEdit(false);
    points.assign(std::move(pasted));
}

void FunctionTableEditor::paste() {
    const quor::Guard self(this);
    const std::optional<quor::String> text = textToPaste(*this);
    if (!text || !self.isAlive()) return;
    // A comma divides the numbers of several lines, and stands in the number of a single one.
    const bool isOneLine = text->find_first_of(L"\r\n") == quor::String::npos;
    if (isOneLine && pasteColumn(*text)) return;
    std::vector<Point> pasted = FunctionTable::fromText(*text).points;
    if (pasted.empty()) {
        if (isOneLine || !pasteColumn(*text)) tellIncompatible(*this, *text);
        return;
    }
    const auto isUnchanged = [](const Point& point) { return point.raw == point.real; };
    const bool isNew = points.rowCount() <= 2 && std::ranges::all_of(points.rows(), isUnchanged);
    if (!isNew && pasted.size() < points.rows().size()) {
        const ModelIndex first = firstCellOf(grid().selection());
        int row = first.isValid() ? first.row() : points.rowCount();
        std::vector<Point> edited = points.rows();
        for (const Point& point : pasted) pointToPaste(edited, row++) = point;
        pasted = std::move(edited);
    }
    replacePoints(std::move(pasted));
}

void FunctionTableEditor::showMenu(wxPoint position) {
    editor.endEdit();
    const quor::ModelIndex pointed =
        position == wxDefaultPosition
            ? grid().selection().first()
            : grid().indexAt(grid().viewport().ScreenToClient(position) + grid().viewOriginPixels());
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
    if (takeCellsKey(event, grid(), points.rowCount(), [this] { copy(); }, [this] { paste(); })) return;
    if (event.GetKeyCode() == WXK_ESCAPE && !grid().openEditor() && !grid().selection().isEmpty())
        return grid().clearSelection();
    event.Skip();
}
