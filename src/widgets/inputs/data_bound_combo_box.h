#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "framework/base/enum_traits.h"
#include "framework/base/translate.h"
#include "widgets/inputs/combo_box.h"

namespace qwx {

/// Lets the user choose a value. Each value has a text.
template <class Value>
class DataBoundComboBox : public ComboBox {
  public:
    explicit DataBoundComboBox(wxWindow* parent, long style = wxCB_READONLY) : ComboBox(parent, style) {}

    /// Emitted when an item is chosen, by the user or the program.
    const quor::Signal<const Value&> valueChanged;

    void appendItem(const quor::String& text, const Value& value) { Append(text, new ItemValue(value)); }
    void appendItems(const std::vector<std::pair<quor::String, Value>>& items) {
        for (const auto& [text, value] : items) appendItem(text, value);
    }
    /// Renames the item with that value, or appends a new item.
    void setItemText(const Value& value, const quor::String& text) {
        const int index = indexOf(value);
        if (index == wxNOT_FOUND) return appendItem(text, value);
        SetString(index, text);
        if (index == GetSelection()) Select(index); // shows the new text
    }

    /// Returns the chosen value, or nothing.
    std::optional<Value> value() const { return valueAt(GetSelection()); }
    std::optional<Value> valueAt(int index) const {
        if (index < 0 || index >= static_cast<int>(GetCount())) return {};
        const auto* item = static_cast<const ItemValue*>(GetClientObject(index));
        return item ? std::optional(item->value) : std::nullopt;
    }
    /// Chooses the first item with that value. Returns false if there is none.
    bool selectValue(const Value& wanted) {
        if (value() == wanted) return true;
        const int index = indexOf(wanted);
        if (index != wxNOT_FOUND) setSelection(index);
        return index != wxNOT_FOUND;
    }

  protected:
    void onSelectionChanged(int index) override {
        const quor::Guard self(this);
        ComboBox::onSelectionChanged(index);
        if (!self.isAlive()) return;
        if (const auto chosen = valueAt(index)) valueChanged.emit(*chosen);
    }

  private:
    struct ItemValue final : wxClientData {
        explicit ItemValue(const Value& value) : value(value) {}
        const Value value;
    };

    int indexOf(const Value& wanted) const {
        for (int index = 0; index < static_cast<int>(GetCount()); ++index)
            if (valueAt(index) == wanted) return index;
        return wxNOT_FOUND;
    }
};

/// Lets the user choose a value of an enumeration. The values are sorted by name. At first, the default is
/// chosen.
template <class Enum>
class EnumComboBox : public DataBoundComboBox<Enum> {
  public:
    explicit EnumComboBox(wxWindow* parent) : DataBoundComboBox<Enum>(parent) {
        const auto& traits = quor::EnumTraits<Enum>::instance();
        for (const auto& entry : traits.table().sortedByName())
            this->appendItem(quor::translate(entry.name), static_cast<Enum>(entry.value));
        this->selectValue(traits.defaultValue());
    }
};

} // namespace qwx
