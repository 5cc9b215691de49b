#pragma once

#include <functional>

#include "setup/model/setup_item.h"
#include "widgets/properties/typed_property.h"

/// A property for the item that contains the rules of some LEDs. Its editor changes these rules.
class LEDRuleGroupsPropertyPolicy : public quor::PropertyPolicy {
  public:
    using Value = quor::RCPtr<SetupItem>;
    using EditorMaker = std::function<wxWindow*(wxWindow* parent, const Value& rules)>;

    /// Returns the function that creates the editor. The feature for LED rules sets it when the program
    /// starts.
    static EditorMaker& editorMaker();

    quor::String toText(const Value&) const { return {}; }
    std::optional<Value> fromText(const quor::String&) const { return std::nullopt; }
    /// Returns null if rules of several owners are selected.
    wxWindow* createEditor(quor::TypedProperty<Value>& property, const quor::PropertyEditorContext& context,
                           long style) const;
};

extern template class quor::Property2<LEDRuleGroupsPropertyPolicy::Value, LEDRuleGroupsPropertyPolicy>;
