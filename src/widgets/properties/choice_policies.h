#pragma once

#include <initializer_list>

#include "framework/base/enum_traits.h"
#include "widgets/properties/typed_property.h"

namespace qwx {
class ComboBox;
}

namespace quor {

/// Creates a box for choosing one of the labels. -1 chooses none.
qwx::ComboBox* createChoiceBox(wxWindow* parent, const std::vector<String>& labels, int chosen, long style);
/// Creates a box that edits a property. `chosen` returns the index of the value, and `choose` sets the value
/// by its index.
wxWindow* createChoiceEditor(Property& property, const PropertyEditorContext& context,
                             const std::vector<String>& labels, long style, std::function<int()> chosen,
                             std::function<void(int)> choose);

/// Values with their labels. Labels may be equal.
template <class T>
using ChoiceList = std::vector<std::pair<String, T>>;

template <class T>
std::vector<String> labelsOf(const ChoiceList<T>& choices) {
    std::vector<String> labels;
    for (const auto& choice : choices) labels.push_back(choice.first);
    return labels;
}

/// Returns the index of a value, or -1 if it isn't among the choices.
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

/// The policy of values from a list, each of which has a label for the user.
template <class T>
class ChoicePolicy : public PropertyPolicy {
  public:
    using Choices = ChoiceList<T>;

    explicit ChoicePolicy(Choices choices, T defaultValue = {})
        : choices(std::move(choices)), defaultValue(defaultValue) {}
    /// Offers these enumerators with their names, in this order.
    explicit ChoicePolicy(std::initializer_list<T> enumerators)
        requires std::is_enum_v<T>
    {
        for (const T value : enumerators)
            choices.emplace_back(EnumTraits<T>::instance().toString(value), value);
    }

    /// Of several choices with the same value or the same label, the first one counts.
    Choices choices;
    T defaultValue = {};

    /// Returns the value's label; empty if it isn't among the choices.
    String textOf(T value) const {
        const int place = placeOf(choices, value);
        return place < 0 ? String() : choices[place].first;
    }

    qwx::ComboBox* createComboBox(wxWindow* parent, T value, long style = 0) const {
        return createChoiceBox(parent, labelsOf(choices), placeOf(choices, value), style);
    }
    wxWindow* createEditor(TypedProperty<T>& property, const PropertyEditorContext& context,
                           long style) const {
        return createChoiceEditor(property, context, choices, style);
    }

    String toText(T value) const { return textOf(value); }
    /// Returns the value with exactly this label, or the default value if there is none.
    std::optional<T> fromText(const String& text) const {
        const auto choice = std::ranges::find(choices, text, &Choices::value_type::first);
        return choice == choices.end() ? defaultValue : choice->second;
    }
    bool isDefault(T value) const { return value == defaultValue; }
};

/// The policy of an enumeration, which shows the names from EnumTraits.
template <class Enum>
class EnumPolicy : public PropertyPolicy {
  public:
    explicit EnumPolicy(Enum defaultValue = traits().defaultValue()) : defaultValue(defaultValue) {}

    Enum defaultValue;

    String toText(Enum value) const { return traits().toString(value); }
    /// Returns the value with exactly this name, or the enumeration's default value if there is none.
    std::optional<Enum> fromText(const String& text) const {
        const Enum value = traits().fromString(text);
        return traits().toString(value) == text ? value : traits().defaultValue();
    }
    /// Takes a number unchanged, even if it has no name.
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

/// The policy of keys. In place of each key, the user sees a text.
class StringMapPolicy : public PropertyPolicy {
  public:
    struct Entry {
        String key;
        String text;
    };

    explicit StringMapPolicy(std::vector<Entry> entries) : entries(std::move(entries)) {}

    std::vector<Entry> entries;

    /// Returns an empty text for an unknown key.
    String toText(const String& key) const;
    /// Returns the key with exactly this text, or an empty key if there is none.
    std::optional<String> fromText(const String& text) const;
    wxWindow* createEditor(TypedProperty<String>& property, const PropertyEditorContext& context,
                           long style) const;
};

/// Yes, no, or the value of a common setting.
enum class YesNoDefault { No, Yes, Default };
template <>
const EnumTraits<YesNoDefault>& EnumTraits<YesNoDefault>::instance();

extern template class Property2<unsigned char, ChoicePolicy<unsigned char>>;
extern template class Property2<unsigned short, ChoicePolicy<unsigned short>>;
extern template class Property2<YesNoDefault, EnumPolicy<YesNoDefault>>;
extern template class Property2<String, StringMapPolicy>;

} // namespace quor
