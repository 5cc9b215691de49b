#pragma once

#include <initializer_list>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "framework/base/string.h"

namespace quor {

/// Finds names by numbers and numbers by names. For the letters A to Z, case is ignored.
class EnumNames {
  public:
    struct Entry {
        int value;
        String name;
    };

    /// If a name occurs twice, the first entry counts. If a value occurs twice, the last entry counts.
    explicit EnumNames(std::vector<Entry> entries);

    const std::vector<Entry>& entries() const { return all; }
    /// Returns one entry for each name, in the order of the names.
    std::vector<Entry> sortedByName() const;
    /// Returns an empty text if the value has no name.
    String nameOf(int value) const;
    std::optional<int> valueOf(const String& name) const;

  private:
    std::vector<Entry> all;
    std::map<String, Entry> byName;
    std::map<int, String> byValue;
};

/// The names under which the values of an enumeration are stored and shown. To give an enumeration names,
/// declare `instance` in its header, and define it in the .cpp file:
///
///     template <> const EnumTraits<Mode>& EnumTraits<Mode>::instance();
///
///     template <> const EnumTraits<Mode>& EnumTraits<Mode>::instance() {
///         static const EnumTraits traits(Mode::Off, {{Mode::Off, "Off"}, {Mode::On, "On"}});
///         return traits;
///     }
template <typename Enum>
class EnumTraits {
  public:
    static const EnumTraits& instance();

    EnumTraits(Enum defaultValue, std::initializer_list<std::pair<Enum, String>> names)
        : names(entriesOf(names)), whenUnknown(defaultValue) {}

    /// Returns an empty text if the value has no name.
    String toString(Enum value) const { return names.nameOf(static_cast<int>(value)); }
    std::optional<Enum> find(const String& name) const {
        const std::optional<int> value = names.valueOf(name);
        return value ? std::optional(static_cast<Enum>(*value)) : std::nullopt;
    }
    /// Returns the default value if no value has this name.
    Enum fromString(const String& name) const { return find(name).value_or(whenUnknown); }

    Enum defaultValue() const { return whenUnknown; }
    const EnumNames& table() const { return names; }

  private:
    static std::vector<EnumNames::Entry> entriesOf(std::initializer_list<std::pair<Enum, String>> names) {
        std::vector<EnumNames::Entry> entries;
        for (const auto& [value, name] : names) entries.push_back({static_cast<int>(value), name});
        return entries;
    }

    EnumNames names;
    Enum whenUnknown;
};

} // namespace quor
