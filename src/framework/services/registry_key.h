#pragma once

#include <cstdint>
#include <optional>
#include <variant>

#include "framework/base/exception.h"
#include "framework/base/uuid.h"

namespace quor {

/// The registry couldn't be read or written, or has something else than was asked for.
class RegistryException : public SystemException {
    using SystemException::SystemException;
};

class RegistryValue {
  public:
    RegistryValue(const String& text) : content(text) {}
    RegistryValue(uint32_t number) : content(number) {}

    /// Both throw RegistryException for a value of the other type.
    String toString() const;
    uint32_t toNumber() const;
    bool isText() const { return std::holds_alternative<String>(content); }

    bool operator==(const RegistryValue&) const = default;

  private:
    std::variant<String, uint32_t> content;
};

/// A few values that the maker's programs keep for this user, and share: each key has named values. Paths of
/// keys are written with "\" between their parts. All failures throw RegistryException.
class RegistryKey {
  public:
    /// The key must exist.
    static RegistryKey open(const String& path);
    /// Opens the key and makes it when it is missing.
    static RegistryKey create(const String& path);

    const String& path() const { return keyPath; }

    /// An empty name stands for the key's own value.
    std::optional<RegistryValue> findValue(const String& name) const;
    /// The same; a missing value throws.
    RegistryValue queryValue(const String& name) const;
    void setValue(const String& name, const RegistryValue& value) const;
    /// The identifier in a value. A new one is stored when there is none, or no readable one.
    Uuid getOrCreateGuid(const String& name) const;

    /// One "\" between the parts, and none around them.
    static String normalizePath(const String& path);
    static String joinPath(const String& base, const String& subPath);
    static String installIdentifierPath(const String& base);

  private:
    explicit RegistryKey(const String& path) : keyPath(path) {}

    String keyPath;
};

/// The version of the program that ran last for this user; empty when none is known. A registry that fails
/// doesn't matter here.
String lastRunVersion();
void setLastRunVersion(const String& version);

} // namespace quor
