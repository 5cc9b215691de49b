#pragma once

#include <initializer_list>

#include "framework/base/enum_traits.h"
#include "widgets/properties/typed_property.h"

namespace qwx {
class ComboBox;
}

namespace quor {

/// A box to choose one of the labels from; -1 chooses none.
qwx::ComboBox* createChoiceBox(wxWindow* parent, const std::vector<String>& labels, int chosen, long style);
/// The same for a property: `chosen` answers the place of its value, and `choose` writes that of a place.
wxWindow* createChoiceEditor(Property& property, const PropertyEditorContext& context,
                             const std::vector<String>& labels, long style, std::function<int()> chosen,
                             std::function<void(int)> choose);

/// Values, each behind its label. Labels may be equal.
template <class T>
using ChoiceList = std::vector<std::pair<String, T>>;

template <class T>
std::vector<String> labelsOf(const ChoiceList<T>& choices) {
    std::vector<String> labels;
    for (const auto& choice : choices) labels.push_back(choice.first);
    return labels;
}

/// -1 for a value that is no choice.
template <class T>
int placeOf(const ChoiceList<T>& choices, const T& value) {
    const auto found = std::ranges::find(choices, value, &std::pair<String, T>::second);
    return found == choices.end() ? -1 : static_cast<int>(found - choices.begin());
}

template <class T>
wxWindow* createChoiceEditor(TypedProperty<T>& property, const PropertyEditorContext& context,
                             const ChoiceList<T>& choices, long style) {
    return createChoiceEditor(
        property, context, labelsOf(choices), style,
        [&property, choices] { return placeOf(choices, property.getValue()); },
        [&property, choices](int place) { property.assignValue(choices[place].second); });
}

/// Values from a list, each with the label that users read.
template <class T>
class ChoicePolicy : public PropertyPolicy {
  public:
    using Choices = ChoiceList<T>;

    explicit ChoicePolicy(Choices choices, T defaultValue = {})
        : choices(std::move(choices)), defaultValue(defaultValue) {}
    /// Enumerators with their names, in this order.
    explicit ChoicePolicy(std::initializer_list<T> enumerators)
        requires std::is_enum_v<T>
    {
        for (const T value : enumerators)
            choices.emplace_back(EnumTraits<T>::instance().toString(value), value);
    }

    /// Of choices with the same value, the first is shown. A text stands for the first one with that label.
    Choices choices;
    T defaultValue = {};

    /// Empty for a value that is no choice.
    String textOf(T value) const {
        const int place = placeOf(choices, value);
        return place < 0 ? String() : choices[place].first;
    }

    /// The items stand in the order of the choices.
    qwx::ComboBox* createComboBox(wxWindow* parent, T value, long style = 0) const {
        return createChoiceBox(parent, labelsOf(choices), placeOf(choices, value), style);
    }
    wxWindow* createEditor(TypedProperty<T>& property, const PropertyEditorContext& context,
                           long style) const {
        return createChoiceEditor(property, context, choices, style);
    }

    String toText(T value) const { return textOf(value); }
    /// The default value when no choice has exactly this label.
    std::optional<T> fromText(const String& text) const {
        const auto choice = std::ranges::find(choices, text, &Choices::value_type::first);
        return choice == choices.end() ? defaultValue : choice->second;
    }
    bool isDefault(T value) const { return value == defaultValue; }
};

/// The values of an enumeration, by the names that EnumTraits has.
template <class Enum>
class EnumPolicy : public PropertyPolicy {
  public:
    explicit EnumPolicy(Enum defaultValue = traits().defaultValue()) : defaultValue(defaultValue) {}

    Enum defaultValue;

    String toText(Enum value) const { return traits().toString(value); }
    /// The enumeration's own default value when none has exactly this name.
    std::optional<Enum> fromText(const String& text) const {
        const Enum value = traits().fromString(text);
        return traits().toString(value) == text ? value : traits().defaultValue();
    }
    /// A number is taken as it is, named or not.
    std::optional<Enum> fromVariant(const Variant& value) const {
        return value.isText() ? fromText(value.toString()) : static_cast<Enum>(value.toInt());
    }
    Variant toVariant(Enum value) const { return toText(value); }
    bool isDefault(Enum value) const { return value == defaultValue; }
    wxWindow* createEditor(TypedProperty<Enum>& property, const PropertyEditorContext& context,
                           long style) const {
        ChoiceList<Enum> choices;
        for (const auto& entry : traits().table().sortedByName())
            choices.emplace_back(entry.name, static_cast<Enum>(entry.value));
        return createChoiceEditor(property, context, choices, style);
    }

  private:
    static const EnumTraits<Enum>& traits() { return EnumTraits<Enum>::instance(); }
};

/// Keys, each with the text that users read instead.
class StringMapPolicy : public PropertyPolicy {
  public:
    struct Entry {
        String key;
        String text;
    };

    explicit StringMapPolicy(std::vector<Entry> entries) : entries(std::move(entries)) {}

    std::vector<Entry> entries;

    /// Empty for a key without entry.
    String toText(const String& key) const;
    /// The empty key when no entry has exactly this text.
    std::optional<String> fromText(const String& text) const;
    wxWindow* createEditor(TypedProperty<String>& property, const PropertyEditorContext& context,
                           long style) const;
};

/// An answer that may be left to a common setting.
enum class YesNoDefault { No, Yes, Default };
template <>
const EnumTraits<YesNoDefault>& EnumTraits<YesNoDefault>::instance();

extern template class Property2<unsigned char, ChoicePolicy<unsigned char>>;
extern template class Property2<unsigned short, ChoicePolicy<unsigned short>>;
extern template class Property2<YesNoDefault, EnumPolicy<YesNoDefault>>;
extern template class Property2<String, StringMapPolicy>;

} // namespace quor
