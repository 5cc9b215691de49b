#include "widgets/properties/choice_policies.h"

#include "widgets/inputs/cell_combo_box.h"
#include "widgets/properties/editor_binding.h"

namespace quor {

namespace {

bool offers(const qwx::ComboBox& box, const std::vector<String>& labels) {
    const auto isThere = [&, index = 0u](const String& label) mutable {
        return box.GetString(index++) == label;
    };
    return box.GetCount() == labels.size() && std::ranges::all_of(labels, isThere);
}

} // namespace

qwx::ComboBox* createChoiceBox(wxWindow* parent, const std::vector<String>& labels, int chosen, long style) {
    auto* const box = new qwx::CellComboBox(parent, style | wxCB_READONLY);
    box->appendItems(labels);
    box->setSelection(chosen);
    return box;
}

wxWindow* createChoiceEditor(Property& property, const PropertyEditorContext& context,
                             const std::vector<String>& labels, long style, std::function<int()> chosen,
                             std::function<void(int)> choose) {
    const auto fill = [&](auto* box) {
        if (!offers(*box, labels)) {
            box->clear();
            box->appendItems(labels);
        }
        bindEditor(
            property, box, box->indexSignal,
            [box, chosen = std::move(chosen)] { box->setSelection(chosen()); },
            [choose = std::move(choose)](int place) {
                if (place >= 0) choose(place);
            });
        return box;
    };
    style |= wxCB_READONLY;
    if (context.isInCell) return fill(takeEditor<qwx::CellComboBox>(context, style));
    return fill(takeEditor<qwx::ComboBox>(context, style));
}

String StringMapPolicy::toText(const String& key) const {
    const auto entry = std::ranges::find(entries, key, &Entry::key);
    return entry == entries.end() ? String() : entry->text;
}

std::optional<String> StringMapPolicy::fromText(const String& text) const {
    const auto entry = std::ranges::find(entries, text, &Entry::text);
    return entry == entries.end() ? String() : entry->key;
}

wxWindow* StringMapPolicy::createEditor(TypedProperty<String>& property, const PropertyEditorContext& context,
                                        long style) const {
    ChoiceList<String> choices;
    for (const Entry& entry : entries) choices.emplace_back(entry.text, entry.key);
    return createChoiceEditor(property, context, choices, style);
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
