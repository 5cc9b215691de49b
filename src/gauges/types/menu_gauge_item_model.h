#pragma once

#include <memory>

#include "framework/models/random_access_model.h"
#include "widgets/grid/generic_model_editor.h"
#include "widgets/properties/typed_property.h"
#include "widgets/windows/panel.h"

/// An entry of a menu, and the page that it leads to.
struct MenuGaugeItem {
    quor::String text;
    uint16_t page = 1;

    bool operator==(const MenuGaugeItem&) const = default;
};

class MenuGaugeItemTraits : public quor::FieldTraitsColumns<std::shared_ptr<MenuGaugeItem>> {
  public:
    MenuGaugeItemTraits();
};

/// The entries of a menu gauge as a table. It knows no setup: the gauge stores what `changed` tells of.
class MenuGaugeItemModel : public quor::DequeModel<std::shared_ptr<MenuGaugeItem>, MenuGaugeItemTraits> {
  public:
    /// Below the selected rows, or else at the end.
    void insertNew(const quor::ModelSelection& selection) override;
};

/// That table with its buttons, at least eight rows high.
class MenuGaugeItemsEditor : public qwx::Panel {
  public:
    MenuGaugeItemsEditor(wxWindow* parent, MenuGaugeItemModel& model);

    /// The user names a new entry next.
    struct Table final : qwx::GenericModelEditor {
        void add() override;
    } table;
};

/// The entries of a menu. They are edited in their table, never as a whole.
class MenuGaugeItemsPolicy : public quor::PropertyPolicy {
  public:
    using Value = MenuGaugeItemModel*;

    quor::String toText(Value items) const;
    std::optional<Value> fromText(const quor::String&) const { return std::nullopt; }
    quor::Variant toVariant(Value items) const;
    std::optional<Value> fromVariant(const quor::Variant& value) const;
    wxWindow* createEditor(quor::TypedProperty<Value>& property, const quor::PropertyEditorContext& context,
                           long style) const;
};
