#pragma once

#include <memory>

#include "framework/models/random_access_model.h"
#include "widgets/grid/generic_model_editor.h"
#include "widgets/properties/typed_property.h"
#include "widgets/windows/panel.h"

/// An entry of a menu, and the page to which it leads.
struct MenuGaugeItem {
    quor::String text;
    uint16_t page = 1;

    bool operator==(const MenuGaugeItem&) const = default;
};

class MenuGaugeItemTraits : public quor::FieldTraitsColumns<std::shared_ptr<MenuGaugeItem>> {
  public:
    MenuGaugeItemTraits();
};

/// The entries of a menu gauge, as a table. The model doesn't know the setup: the gauge stores the entries
/// when `changed` is emitted.
class MenuGaugeItemModel : public quor::DequeModel<std::shared_ptr<MenuGaugeItem>, MenuGaugeItemTraits> {
  public:
    /// Adds an entry above the selected rows, or at the end if none is selected.
    void insertNew(const quor::ModelSelection& selection) override;
};

/// The table of a menu's entries with its buttons.
class MenuGaugeItemsEditor : public qwx::Panel {
  public:
    MenuGaugeItemsEditor(wxWindow* parent, MenuGaugeItemModel& model);

    /// After adding an entry, begins to edit its text.
    struct Table final : qwx::GenericModelEditor {
        void add() override;
    } table;
};

/// A property whose editor is the table of a menu's entries.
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
