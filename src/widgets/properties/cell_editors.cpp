#include "widgets/properties/cell_editors.h"

#include <wx/weakref.h>

#include "framework/base/shortest_text.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/grid/next_row.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/integer_edit.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/properties/editor_binding.h"
#include "widgets/properties/property.h"
#include "widgets/windows/app.h"
#include "widgets/windows/typed_text.h"

namespace quor {

namespace {

int verticalAlignment(const FieldTraitsEditorParams& cell) {
    switch (cell.style.vertical) {
        case VerticalAlignment::Centre:
            return wxALIGN_CENTRE_VERTICAL;
        case VerticalAlignment::Bottom:
            return wxALIGN_BOTTOM;
        default:
            return wxALIGN_TOP;
    }
}

/// Connects a text box with its cell.
template <class Edit, class Value>
wxWindow* place(const FieldTraitsEditorParams& cell, Edit* edit, const Signal<Value>& confirmed,
                const CellWriter<std::decay_t<Value>>& writer) {
    edit->setVerticalAlignment(verticalAlignment(cell));
    edit->SelectAll();
    confirmed.connect([writer, editor = wxWeakRef<wxWindow>(edit)](const auto& value) {
        if (writer.write(value)) return writer.confirm(value);
        // The text was refused, so the editor gets back the focus that Enter has moved away.
        if (editor && qwx::gtk::holdsFocus(*editor->GetParent())) qwx::gtk::holdFocus(*editor);
    });
    return edit;
}

} // namespace

EditedCell::EditedCell(const FieldTraitsEditorParams& params) : params(params), modelGuard(params.model) {
    if (params.host) params.host->noteShownValue();
}

bool EditedCell::write(const std::function<void()>& write) const {
    if (!modelGuard.isAlive()) return false;
    const wxWeakRef<wxWindow> view(params.parent);
    const bool wasUpdating = std::exchange(params.traits->updating, true);
    const bool isWritten = writeEntered([&] {
        write();
        if (modelGuard.isAlive()) params.model->notifyChangedSelection(ModelSelection(params.index));
    });
    if (!modelGuard.isAlive()) return false;
    params.traits->updating = wasUpdating;
    if (isWritten && params.host && view && !view->IsBeingDeleted()) params.host->noteShownValue();
    return isWritten;
}

/// Does nothing while the view is being destroyed, as editors also emit their value then.
void EditedCell::finish() const {
    if (!modelGuard.isAlive() || params.parent->IsBeingDeleted() || qwx::doesTypingGoOn()) return;
    if (params.host && params.traits->closeAfterEdit) params.host->endEdit(true);
}

long cellTextStyle(const FieldTraitsEditorParams& cell) {
    switch (cell.alignment) {
        case Alignment::Centre:
            return wxBORDER_THEME | wxALIGN_CENTRE_HORIZONTAL;
        case Alignment::Right:
            return wxBORDER_THEME | wxALIGN_RIGHT;
        default:
            return wxBORDER_THEME;
    }
}

wxWindow* createTextEdit(const FieldTraitsEditorParams& cell, const String& value, CellSetter<String> set) {
    auto* const edit = new qwx::TextEdit(cell.parent, value, cellTextStyle(cell));
    return place(cell, edit, edit->committed, CellWriter<String>(cell, value, std::move(set)));
}

wxWindow* createDoubleEdit(const FieldTraitsEditorParams& cell, double value, CellSetter<double> set,
                           const units::NumberKindGetter& kind) {
    auto* const edit = new qwx::DoubleEdit(cell.parent, value, cellTextStyle(cell));
    qwx::setNumberKind(*edit, kind);
    edit->setFormat(typedNumberText);
    return place(cell, edit, edit->valueCommitted, CellWriter<double>(cell, value, std::move(set)));
}

wxWindow* createSpinBox(const FieldTraitsEditorParams& cell, int minimum, int maximum, int value,
                        CellSetter<int> set) {
    auto* const box = new qwx::SpinBox(cell.parent, minimum, maximum, value, wxBORDER_THEME);
    const CellWriter<int> writer(cell, value, std::move(set));
    box->valueChanged.connect([writer](int64_t changed) { writer.write(static_cast<int>(changed)); });
    box->entered.connect([writer](int64_t entered) { writer.confirm(static_cast<int>(entered)); });
    box->selectAll();
    return box;
}

wxWindow* createUIntEdit(const FieldTraitsEditorParams& cell, uint64_t value, CellSetter<uint64_t> set,
                         int base) {
    auto* const edit = new qwx::UIntEdit(cell.parent, value, base, cellTextStyle(cell));
    const auto shown = cell.addRow ? std::nullopt : std::optional(value);
    if (cell.addRow) edit->clearMultiple();
    return place(cell, edit, edit->valueCommitted, CellWriter<uint64_t>(cell, shown, std::move(set)));
}

wxWindow* createByteHexEdit(const FieldTraitsEditorParams& cell, uint8_t value, CellSetter<uint8_t> set) {
    constexpr int base = 16;
    constexpr int digits = 2;
    auto* const edit = new qwx::UIntEdit(cell.parent, value, base, cellTextStyle(cell));
    edit->setRange(0, std::numeric_limits<uint8_t>::max());
    edit->setBase(base, digits);
    return place(cell, edit, edit->valueCommitted,
                 CellWriter<uint64_t>(cell, value, [set = std::move(set)](uint64_t entered) {
                     set(static_cast<uint8_t>(entered));
                 }));
}

wxWindow* connectChoiceBox(const FieldTraitsEditorParams& cell, qwx::ComboBox* box, CellSetter<int> set) {
    const CellWriter<int> writer(cell, box->GetSelection(), std::move(set));
    box->indexSignal.connect([writer](int index) {
        if (index >= 0) writer.write(index);
    });
    const auto confirm = [writer, box, edited = EditedCell(cell)] {
        if (box->GetSelection() >= 0)
            writer.confirm(box->GetSelection());
        else
            edited.finish();
    };
    box->enterSignal.connect(confirm);
    box->Bind(wxEVT_COMBOBOX, [box, confirm](wxCommandEvent& event) { // chosen from the open list
        event.Skip();
        qwx::App::postToMainThread(box, confirm);
    });
    return box;
}

wxWindow* createCellEditor(const RCPtr<Property>& property, Model* model, wxWindow* parent) {
    wxWindow* const editor = property ? property->createEditor({model, parent, true}) : nullptr;
    if (!editor) return nullptr;
    // Keeps the property alive as long as its editor.
    editor->Bind(wxEVT_DESTROY, [property](wxWindowDestroyEvent& event) { event.Skip(); });
    qwx::endEditWhenConfirmed(*editor);
    return editor;
}

namespace {

void connectCanIdEdit(const FieldTraitsEditorParams& cell, qwx::CanIdEdit* edit, CellSetter<CanId> set) {
    const CellWriter<CanId> writer(cell, edit->value(), std::move(set));
    edit->valueChanged.connect(edit, [writer](CanId value) { writer.write(value); });
    edit->entered.connect(edit, [writer](CanId value) { writer.confirm(value); });
}

} // namespace

wxWindow* CanIdCellEditor::createEditor(const FieldTraitsEditorParams& cell, CanId value,
                                        CellSetter<CanId> set) {
    // Between two edits, the table moves the editor out of the viewport.
    const bool isReused = edit && (edit->GetParent() == cell.parent || !edit->IsShown());
    qwx::CanIdEdit* current = edit.get();
    if (isReused) {
        current->valueChanged.disconnect(current);
        current->entered.disconnect(current);
        if (current->GetParent() != cell.parent) current->Reparent(cell.parent);
        current->setValue(value);
        current->Show();
    } else {
        const long alignment = cell.alignment == Alignment::Centre ? wxALIGN_CENTRE_HORIZONTAL : 0;
        current =
            new qwx::CanIdEdit(cell.parent, value, qwx::canIdDisplayFormat(), wxBORDER_NONE | alignment);
        if (!edit) edit = current;
    }
    connectCanIdEdit(cell, current, std::move(set));
    current->selectAll();
    return current;
}

bool CanIdCellEditor::keeps(const wxWindow* editor) const {
    return editor && editor == edit.get();
}

} // namespace quor
