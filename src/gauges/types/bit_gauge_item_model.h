#pragma once

#include "setup/panels/item_list_model.h"
#include "setup/panels/item_table.h"
#include "widgets/properties/typed_property.h"

/// The elements of a bit gauge, each with its position and the bit of the input that lights it. They are the
/// children of the gauge's item.
class BitGaugeItemModel final : public ItemListModel {
  public:
    explicit BitGaugeItemModel(SetupItem& gauge);

    /// The input's bits that light an element. One without a mask has the bit of its position.
    static uint32_t maskOf(const SetupItem& element);
    static uint32_t defaultMask(uint32_t position) { return 1u << position % 32; }
    /// The highest bit of the mask; 0 for an empty one.
    static int bitNumber(const SetupItem& element);
    /// Counts around after 31.
    static void setBitNumber(SetupItem& element, uint64_t number);

    /// A new element in front of another one, or else the last one.
    Row addRow(const Row& before = nullptr);
};

/// The table of a bit gauge's elements, with its buttons.
class BitGaugeItemsEditor final : public ItemTable {
  public:
    BitGaugeItemsEditor(wxWindow* parent, SetupItem& gauge);
};

/// Shows the elements of the gauge whose item is the value. They are edited in the table, never as a whole.
class BitGaugeItemsPolicy : public quor::PropertyPolicy {
  public:
    using Value = quor::RCPtr<SetupItem>;

    quor::String toText(const Value& gauge) const;
    std::optional<Value> fromText(const quor::String&) const { return std::nullopt; }
    quor::Variant toVariant(const Value& gauge) const;
    std::optional<Value> fromVariant(const quor::Variant& value) const;
    wxWindow* createEditor(quor::TypedProperty<Value>& property, const quor::PropertyEditorContext& context,
                           long style) const;
};
