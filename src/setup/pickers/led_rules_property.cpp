/*
 * Leaves the creation of the editor for LED rules to a function that is set from outside.
 */
#include "setup/pickers/led_rules_property.h"

LEDRuleGroupsPropertyPolicy::EditorMaker& LEDRuleGroupsPropertyPolicy::editorMaker() {
    static EditorMaker maker;
    return maker;
}

wxWindow* LEDRuleGroupsPropertyPolicy::createEditor(quor::TypedProperty<Value>& property,
                                                    const quor::PropertyEditorContext& context, long) const {
    const Value rules = property.getValue();
    // The maker is tested too, since calling an empty std::function would throw.
    if (!editorMaker() || !rules || !property.hasCommonValue()) return nullptr;
    return editorMaker()(context.parent, rules);
}

template class quor::Property2<LEDRuleGroupsPropertyPolicy::Value, LEDRuleGroupsPropertyPolicy>;
