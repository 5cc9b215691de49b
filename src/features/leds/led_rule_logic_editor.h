#pragma once

#include "features/leds/led_item_dialog.h"
#include "features/leds/led_rule_logic_model.h"
#include "widgets/windows/panel.h"

namespace qwx {
class AbstractModelGrid;
class Button;
} // namespace qwx

/// A table in which the user edits and deletes the terms of a condition.
class LEDRuleLogicEditorDialog final : public LEDItemDialog {
  public:
    LEDRuleLogicEditorDialog(wxWindow* parent, const Item& condition);
    ~LEDRuleLogicEditorDialog() override;

    qwx::AbstractModelGrid* const grid;
    qwx::Button* const deleteButton;

  private:
    void deselectAfterUndo();
    void deleteSelected();
    void update() override { model.notifyChanged(); } // the names of channels may have changed

    LEDRuleLogicModel model;
    size_t termCount = 0;
};

/// Lists the terms of a condition above a button that opens their table.
class LEDRuleLogicSummaryEditor final : public qwx::Panel {
  public:
    LEDRuleLogicSummaryEditor(wxWindow* parent, const quor::RCPtr<SetupItem>& condition);

    qwx::AbstractModelGrid* const grid;
    qwx::Button* const editButton;

  private:
    bool fitHeight();
    void openEditor();

    const quor::RCPtr<SetupItem> condition;
    LEDRuleLogicSummaryModel model;
    SetupWatcher watcher;
    quor::GuardedPtr<LEDRuleLogicEditorDialog> dialog;
};

/// A property whose value is a condition. Its editor changes the condition's terms.
class LEDRuleLogicPropertyPolicy : public quor::PropertyPolicy {
  public:
    using Value = quor::RCPtr<SetupItem>;

    quor::String toText(const Value&) const { return {}; }
    std::optional<Value> fromText(const quor::String&) const { return std::nullopt; }
    quor::Variant toVariant(const Value& condition) const { return bool(condition); }
    std::optional<Value> fromVariant(const quor::Variant&) const { return std::nullopt; }
    wxWindow* createEditor(quor::TypedProperty<Value>& property, const quor::PropertyEditorContext& context,
                           long style) const;
};

extern template class quor::Property2<LEDRuleLogicPropertyPolicy::Value, LEDRuleLogicPropertyPolicy>;
