#include "features/channels/editor/function_table_editor.h"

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
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/number_validators.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/properties/cell_editors.h"
#include "widgets/windows/run_guarded.h"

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
        const quor::String shown = cell.addRow ? quor::String() : quor::toText(point.*number);
        const auto set = [this, number, row = cell.index.row()](const quor::String& text) {
            setNumber(row, number, text);
        };
        auto* const edit = static_cast<qwx::TextEdit*>(quor::createTextEdit(cell, shown, set));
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
    editor.button(Editor::Action::Remove)->clicked.connect(this, [this] { removePoint(firstSelectedRow()); });
    grid().contextMenu.connect(this,
                               [this](const quor::ModelIndex&, wxPoint position) { showMenu(position); });
    grid().Bind(wxEVT_CHAR_HOOK, &FunctionTableEditor::onKey, this);
}

void FunctionTableEditor::setTable(const FunctionTable& newTable) {
    const quor::SignalBlocker silence(changed);
    grid().endEdit(false);
    table = newTable;
    interpolate->SetValue(table.interpolate);
    isSigned->SetValue(table.isSigned);
    points.assign(std::exchange(table.points, {}));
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
}

void FunctionTableEditor::removePoint(int row) {
    if (row >= 0 && row < points.rowCount()) points.eraseRow(row);
}

void FunctionTableEditor::copy() const {
    FunctionTable copied;
    copied.points = points.rows();
    qwx::setClipboardText(copied.toText());
}

void FunctionTableEditor::paste() {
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
    grid().endEdit(false);
    points.assign(std::move(pasted.points));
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
    if (grid().openEditor()) return event.Skip();
    const bool isCommand = event.GetModifiers() == wxMOD_CONTROL;
    if (isCommand && event.GetKeyCode() == 'C') return copy();
    if (isCommand && event.GetKeyCode() == 'V') return paste();
    if (event.GetKeyCode() == WXK_ESCAPE && !grid().selection().isEmpty()) return grid().clearSelection();
    event.Skip();
}
