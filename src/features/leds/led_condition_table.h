#pragma once

#include <memory>

#include "framework/models/model.h"
#include "framework/models/model_editor_factory.h"
#include "setup/model/setup_item.h"
#include "setup/model/setup_undo_scope.h"
#include "widgets/properties/typed_property.h"

/// The base of the tables for one condition of an LED rule. Emits `changed` after every change of the
/// condition.
class LEDConditionTable : public quor::Model, public quor::ModelEditorFactory, private SetupNodeListener {
  public:
    using Item = quor::RCPtr<SetupItem>;

    LEDConditionTable(const LEDConditionTable&) = delete;
    LEDConditionTable& operator=(const LEDConditionTable&) = delete;
    ~LEDConditionTable() override;

    const Item& condition() const { return item; }
    /// Returns the property that edits a cell; null if the cell can't be edited.
    virtual quor::RCPtr<quor::Property> createProperty(int row, int column) = 0;

    int getFlags(const quor::ModelIndex&) const override { return quor::ModelFlag::OrdinaryCell; }
    wxWindow* createEditor(wxWindow* parent, quor::Model* model, const quor::ModelIndex& index,
                           const quor::ModelEditorStyle& style, quor::ModelEditorHost* host) override;

  protected:
    /// Throws quor::InternalException if the condition was removed.
    explicit LEDConditionTable(Item condition);

    template <class Getter, class Setter, class Policy>
    quor::RCPtr<quor::Property> makeProperty(std::shared_ptr<const PropInfo> info, Getter get, Setter set,
                                             const Policy& policy) {
        auto accessor = quor::functionAccessor(std::move(get), std::move(set));
        accessor.isAlive = [self = quor::Guard(this), item = item] {
            return self.isAlive() && item->isValid();
        };
        return quor::makeAccessorProperty(std::move(accessor), std::move(info), policy, &undoTarget);
    }

  private:
    void onNodeEvent(const SetupNodeEvent&) override;

    const Item item;
    SetupUndoTarget undoTarget;
    quor::GuardedPtr<quor::Property> edited;
};
