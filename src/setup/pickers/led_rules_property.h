#pragma once

#include <functional>

#include "setup/model/setup_item.h"
#include "widgets/properties/typed_property.h"

/// The item whose children are the rules of some LEDs. Its editor changes the rules, but never which item it
/// is. It has no text.
class LEDRuleGroupsPropertyPolicy : public quor::PropertyPolicy {
  public:
    using Value = quor::RCPtr<SetupItem>;
    using EditorMaker = std::function<wxWindow*(wxWindow* parent, const Value& rules)>;

    /// Plugged in at the program's start by the part that has the windows for rules.
    static EditorMaker& editorMaker();

    quor::String toText(const Value&) const { return {}; }
    std::optional<Value> fromText(const quor::String&) const { return std::nullopt; }
    /// Null without a maker, and for the rules of several owners.
    wxWindow* createEditor(quor::TypedProperty<Value>& property, const quor::PropertyEditorContext& context,
                           long style) const;
};

extern template class quor::Property2<LEDRuleGroupsPropertyPolicy::Value, LEDRuleGroupsPropertyPolicy>;
