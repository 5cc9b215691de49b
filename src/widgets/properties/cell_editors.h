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

/// The editors of tables' cells, one function for each control. A column's editor factory calls them with a
/// setter that writes into the row, of which it holds a copy. The setter gets every value that the user
/// enters, but none twice in a row; what it throws is reported. The table is told, and the edit ends once the
/// user has confirmed a value, where the table wants it so. For a row that doesn't exist yet, the setter
/// writes into the model instead, which makes the row.
namespace quor {

class Property;

template <class Value>
using CellSetter = std::function<void(const Value& value)>;

wxWindow* createTextEdit(const FieldTraitsEditorParams& cell, const String& value, CellSetter<String> set);
wxWindow* createDoubleEdit(const FieldTraitsEditorParams& cell, double value, CellSetter<double> set,
                           const units::NumberKindGetter& kind = {});
wxWindow* createSpinBox(const FieldTraitsEditorParams& cell, int minimum, int maximum, int value,
                        CellSetter<int> set);
/// In base 2, 8, 10 or 16. For a row that doesn't exist yet, the edit begins empty.
wxWindow* createUIntEdit(const FieldTraitsEditorParams& cell, uint64_t value, CellSetter<uint64_t> set,
                         int base = 10);
/// Two hexadecimal digits.
wxWindow* createByteHexEdit(const FieldTraitsEditorParams& cell, uint8_t value, CellSetter<uint8_t> set);

/// The setter gets the index of the chosen item.
wxWindow* connectChoiceBox(const FieldTraitsEditorParams& cell, qwx::ComboBox* box, CellSetter<int> set);
template <class T>
wxWindow* createChoiceBox(const FieldTraitsEditorParams& cell, const ChoicePolicy<T>& policy, T value,
                          std::type_identity_t<CellSetter<T>> set) {
    return connectChoiceBox(
        cell, policy.createComboBox(cell.parent, value),
        [choices = policy.choices, set = std::move(set)](int index) { set(choices[index].second); });
}

/// The editor of a property, which it holds. Enter and choices end the edit. Null without a property.
wxWindow* createCellEditor(const RCPtr<Property>& property, Model* model, wxWindow* parent);

/// One edit for all CAN identifiers of a table, which stays between two edits. The table's `keepsEditor` asks
/// `keeps`.
class CanIdCellEditor {
  public:
    wxWindow* createEditor(const FieldTraitsEditorParams& cell, CanId value, CellSetter<CanId> set);
    bool keeps(const wxWindow* editor) const;

  private:
    GuardedPtr<qwx::CanIdEdit> edit;
};

/// The cell to which an editor writes. Editors of other kinds connect their signals to it too.
class EditedCell {
  public:
    explicit EditedCell(const FieldTraitsEditorParams& params);

    /// Writes into the row and tells the table. False when the table is gone, or when the write has failed.
    bool write(const std::function<void()>& write) const;
    /// The user has confirmed the value.
    void finish() const;

  private:
    FieldTraitsEditorParams params;
    Guard modelGuard;
};

/// The same for an editor whose signals tell values. Copies know of one another's.
template <class Value>
class CellWriter {
  public:
    /// `shown` is what the editor begins with.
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

/// Style and place of a text that stands in its editor as it does in the cell.
long cellTextStyle(const FieldTraitsEditorParams& cell);

} // namespace quor
