#include "widgets/properties/choice_policies.h"

namespace quor {

String StringMapPolicy::toText(const String& key) const {
    const auto entry = std::ranges::find(entries, key, &Entry::key);
    return entry == entries.end() ? String() : entry->text;
}

std::optional<String> StringMapPolicy::fromText(const String& text) const {
    const auto entry = std::ranges::find(entries, text, &Entry::text);
    return entry == entries.end() ? String() : entry->key;
}

template <>
const EnumTraits<YesNoDefault>& EnumTraits<YesNoDefault>::instance() {
    static const EnumTraits traits(
        YesNoDefault::Default,
        {{YesNoDefault::Default, "Default"}, {YesNoDefault::Yes, "Yes"}, {YesNoDefault::No, "No"}});
    return traits;
}

template class Property2<unsigned char, ChoicePolicy<unsigned char>>;
template class Property2<unsigned short, ChoicePolicy<unsigned short>>;
template class Property2<YesNoDefault, EnumPolicy<YesNoDefault>>;
template class Property2<String, StringMapPolicy>;

} // namespace quor
