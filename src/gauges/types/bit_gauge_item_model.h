#pragma once

#include "setup/panels/item_list_model.h"
#include "setup/panels/item_table.h"
#include "widgets/properties/typed_property.h"

/// The elements of a bit gauge, each with its position and the bit of the input that lights it. They are the
/// children of the gauge's item.
class BitGaugeItemModel final : public ItemListModel {
  public:
    explicit BitGaugeItemModel(SetupItem& gauge);

    /// Returns the bits of the input that light an element. If the element has no mask, its position is the
    /// number of the bit.
    static uint32_t maskOf(const SetupItem& element);
    static uint32_t defaultMask(uint32_t position) { return 1u << position % 32; }
    /// Returns the highest bit of the mask; 0 if the mask is empty.
    static int bitNumber(const SetupItem& element);
    static void setBitNumber(SetupItem& element, uint64_t number);

    /// Adds an element before another one, or at the end.
    Row addRow(const Row& before = nullptr);
};

/// The table of a bit gauge's elements, with its buttons.
class BitGaugeItemsEditor final : public ItemTable {
  public:
    BitGaugeItemsEditor(wxWindow* parent, SetupItem& gauge);
};

/// A property whose editor is the table of a gauge's elements. The value is the gauge's item.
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
