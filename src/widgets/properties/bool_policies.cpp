#include "widgets/properties/bool_policies.h"

#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "widgets/inputs/check_box.h"
#include "widgets/properties/choice_policies.h"
#include "widgets/properties/editor_binding.h"

namespace quor {

std::optional<bool> BoolPropertyPolicy::fromText(const String& text) const {
    return requireNumber<bool>(text);
}

std::optional<bool> BoolPropertyPolicy::fromVariant(const Variant& value) const {
    return value.isText() ? fromText(value.toString()) : value.toBool();
}

wxWindow* BoolPropertyPolicy::createEditor(TypedProperty<bool>& property,
                                           const PropertyEditorContext& context, long) const {
    auto* const box = takeEditor<qwx::CheckBox>(context, property.getLabel(), wxCHK_3STATE);
    if (box->GetLabel() != property.getLabel()) box->SetLabel(property.getLabel());
    bindEditor(
        property, box, box->clicked, [&property, box] { box->SetValue(property.getValue()); },
        [&property](bool checked) { property.assignValue(checked); });
    return box;
}

String yesNoText(bool value) {
    return translate(value ? "Yes" : "No");
}

std::optional<bool> YesNoPolicy::fromText(const String& text) const {
    for (const bool answer : {true, false})
        if (text == yesNoText(answer)) return answer;
    return BoolPropertyPolicy::fromText(text);
}

std::optional<bool> YesNoPolicy::fromVariant(const Variant& value) const {
    return value.isText() ? fromText(value.toString()) : value.toBool();
}

wxWindow* YesNoPolicy::createEditor(TypedProperty<bool>& property, const PropertyEditorContext& context,
                                    long style) const {
    return createChoiceEditor(property, context, {{yesNoText(true), true}, {yesNoText(false), false}}, style);
}

template class Property2<bool, BoolPropertyPolicy>;
template class Property2<bool, YesNoPolicy>;

} // namespace quor
