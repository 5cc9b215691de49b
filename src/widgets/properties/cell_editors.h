#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "framework/base/can_id.h"
#include "framework/models/field_traits.h"
#include "framework/units/number_kind.h"
#include "widgets/properties/choice_policies.h"

namespace qwx {
class CanIdEdit;
class ComboBox;
} // namespace qwx

/// Functions that create editors for the cells of tables. A column's editor factory calls them with a setter
/// that writes into the row. The setter is called later, so it must hold the row by a pointer or another
/// handle. For a row that doesn't exist yet, the setter has to write into the model, which creates the row.
namespace quor {

class Property;

template <class Value>
using CellSetter = std::function<void(const Value& value)>;

wxWindow* createTextEdit(const FieldTraitsEditorParams& cell, const String& value, CellSetter<String> set);
wxWindow* createDoubleEdit(const FieldTraitsEditorParams& cell, double value, CellSetter<double> set,
                           const units::NumberKindGetter& kind = {});
wxWindow* createSpinBox(const FieldTraitsEditorParams& cell, int minimum, int maximum, int value,
                        CellSetter<int> set);
/// The base is 2, 8, 10 or 16.
wxWindow* createUIntEdit(const FieldTraitsEditorParams& cell, uint64_t value, CellSetter<uint64_t> set,
                         int base = 10);
wxWindow* createByteHexEdit(const FieldTraitsEditorParams& cell, uint8_t value, CellSetter<uint8_t> set);

/// Connects a combo box with the cell. The setter gets the index of the chosen item.
wxWindow* connectChoiceBox(const FieldTraitsEditorParams& cell, qwx::ComboBox* box, CellSetter<int> set);
template <class T>
wxWindow* createChoiceBox(const FieldTraitsEditorParams& cell, const ChoicePolicy<T>& policy, T value,
                          std::type_identity_t<CellSetter<T>> set) {
    return connectChoiceBox(
        cell, policy.createComboBox(cell.parent, value),
        [choices = policy.choices, set = std::move(set)](int index) { set(choices[index].second); });
}

/// Creates the editor of a property, and keeps the property alive as long as the editor. Returns null if
/// there is no property, or if it can't be edited.
wxWindow* createCellEditor(const RCPtr<Property>& property, Model* model, wxWindow* parent);

/// An edit for all CAN identifiers of a table, which is kept and used again. The table's `keepsEditor` has to
/// call `keeps`.
class CanIdCellEditor {
  public:
    wxWindow* createEditor(const FieldTraitsEditorParams& cell, CanId value, CellSetter<CanId> set);
    bool keeps(const wxWindow* editor) const;

  private:
    GuardedPtr<qwx::CanIdEdit> edit;
};

/// The cell to which an editor writes.
class EditedCell {
  public:
    explicit EditedCell(const FieldTraitsEditorParams& params);

    /// Runs a function that writes into the row, and notifies the table. Returns false if writing has failed.
    bool write(const std::function<void()>& write) const;
    /// Ends the edit if the table's traits set `closeAfterEdit`. Call when the user has confirmed the value.
    void finish() const;

  private:
    FieldTraitsEditorParams params;
    Guard modelGuard;
};

/// Writes the values that an editor emits into a cell.
template <class Value>
class CellWriter {
  public:
    /// `shown` is the value that the editor has at first.
    CellWriter(const FieldTraitsEditorParams& cell, std::optional<Value> shown, CellSetter<Value> set)
        : cell(cell), set(std::move(set)), written(std::make_shared<std::optional<Value>>(shown)) {}

    bool write(const Value& value) const {
        if (*written == value) return true;
        *written = value;
        const bool isWritten = cell.write([&] { set(value); });
        if (!isWritten) written->reset();
        return isWritten;
    }
    void confirm(const Value& value) const {
        if (write(value)) cell.finish();
    }

  private:
    EditedCell cell;
    CellSetter<Value> set;
    std::shared_ptr<std::optional<Value>> written;
};

/// Returns the window style for an editor that aligns its text like the cell.
long cellTextStyle(const FieldTraitsEditorParams& cell);

} // namespace quor
