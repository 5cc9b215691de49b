#include "widgets/properties/choice_policies.h"

#include "widgets/inputs/combo_box.h"
#include "widgets/properties/editor_binding.h"

namespace quor {

namespace {

/// -1 when there is none. The box itself finds its items in any case.
int indexOf(const std::vector<String>& labels, const String& label) {
    const auto found = std::ranges::find(labels, label);
    return found == labels.end() ? -1 : static_cast<int>(found - labels.begin());
}

} // namespace

qwx::ComboBox* createChoiceBox(wxWindow* parent, const std::vector<String>& labels, const String& chosen,
                               long style) {
    auto* const box = new qwx::ComboBox(parent, style | wxCB_READONLY);
    box->appendItems(labels);
    box->setSelection(indexOf(labels, chosen));
    return box;
}

wxWindow* createChoiceEditor(Property& property, wxWindow* parent, const std::vector<String>& labels,
                             long style) {
    auto* const box = createChoiceBox(parent, labels, {}, style);
    bindEditor(
        property, box, box->indexSignal,
        [&property, box, labels] { box->setSelection(indexOf(labels, property.getStringValue())); },
        [&property, labels](int index) {
            if (index >= 0) property.setStringValue(labels[index]);
        });
    return box;
}

String StringMapPolicy::toText(const String& key) const {
    const auto entry = std::ranges::find(entries, key, &Entry::key);
    return entry == entries.end() ? String() : entry->text;
}

std::optional<String> StringMapPolicy::fromText(const String& text) const {
    const auto entry = std::ranges::find(entries, text, &Entry::text);
    return entry == entries.end() ? String() : entry->key;
}

wxWindow* StringMapPolicy::createEditor(Property& property, const PropertyEditorContext& context,
                                        long style) const {
    std::vector<String> texts;
    for (const Entry& entry : entries) texts.push_back(entry.text);
    return createChoiceEditor(property, context.parent, texts, style);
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
