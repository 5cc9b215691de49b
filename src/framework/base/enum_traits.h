#pragma once

#include <initializer_list>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "framework/base/string.h"

namespace quor {

/// Names of numbers, found by either. The letters A to Z match in both cases.
class EnumNames {
  public:
    struct Entry {
        int value;
        String name;
    };

    /// Of entries with the same name the first counts, of those with the same value the last.
    explicit EnumNames(std::vector<Entry> entries);

    /// Every entry, in the order of the table.
    const std::vector<Entry>& entries() const { return all; }
    /// One entry for each name, in the order of the names.
    std::vector<Entry> sortedByName() const;
    /// Empty when the value has no name.
    String nameOf(int value) const;
    std::optional<int> valueOf(const String& name) const;

  private:
    std::vector<Entry> all;
    std::map<String, Entry> byName;
    std::map<int, String> byValue;
};

/// The names under which the values of an enumeration are stored and shown. An enumeration joins by declaring
/// its own `instance` beside itself, and by defining the table in its source:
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

    /// Empty when the value has no name.
    String toString(Enum value) const { return names.nameOf(static_cast<int>(value)); }
    std::optional<Enum> find(const String& name) const {
        const std::optional<int> value = names.valueOf(name);
        return value ? std::optional(static_cast<Enum>(*value)) : std::nullopt;
    }
    /// The default value when no value has that name.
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
