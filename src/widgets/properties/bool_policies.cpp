#include "widgets/properties/bool_policies.h"

#include "framework/base/numbers.h"
#include "framework/base/translate.h"

namespace quor {

std::optional<bool> BoolPropertyPolicy::fromText(const String& text) const {
    return requireNumber<bool>(text);
}

std::optional<bool> BoolPropertyPolicy::fromVariant(const Variant& value) const {
    return value.isText() ? fromText(value.toString()) : value.toBool();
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

template class Property2<bool, BoolPropertyPolicy>;
template class Property2<bool, YesNoPolicy>;

} // namespace quor
