#pragma once

#include <cstdint>
#include <optional>
#include <variant>

#include "framework/base/exception.h"
#include "framework/base/uuid.h"

namespace quor {

/// Thrown when the registry can't be read or written, or when a value is missing or has another type.
class RegistryException : public SystemException {
    using SystemException::SystemException;
};

class RegistryValue {
  public:
    RegistryValue(const String& text) : content(text) {}
    RegistryValue(uint32_t number) : content(number) {}

    /// Returns the content. Throws a RegistryException if it has the other type.
    String toString() const;
    uint32_t toNumber() const;
    bool isText() const { return std::holds_alternative<String>(content); }

    bool operator==(const RegistryValue&) const = default;

  private:
    std::variant<String, uint32_t> content;
};

/// A key of the registry, a small store of named values that the maker's programs share. The parts of a key's
/// path are separated by "\". All failures throw RegistryException.
class RegistryKey {
  public:
    /// Opens a key, which must exist.
    static RegistryKey open(const String& path);
    /// Opens the key. Creates it if it is missing.
    static RegistryKey create(const String& path);

    const String& path() const { return keyPath; }

    /// Returns nothing if there is no such value. An empty name stands for the key's own value.
    std::optional<RegistryValue> findValue(const String& name) const;
    /// Like `findValue`, but throws if the value is missing.
    RegistryValue queryValue(const String& name) const;
    void setValue(const String& name, const RegistryValue& value) const;
    /// Returns the identifier in a value. Stores a new identifier if there is none.
    Uuid getOrCreateGuid(const String& name) const;

    /// Returns the path with one "\" between its parts, and none around them.
    static String normalizePath(const String& path);
    static String joinPath(const String& base, const String& subPath);
    static String installIdentifierPath(const String& base);

  private:
    explicit RegistryKey(const String& path) : keyPath(path) {}

    String keyPath;
};

/// Returns the version that `setLastRunVersion` has stored. Empty if there is none.
String lastRunVersion();
void setLastRunVersion(const String& version);

} // namespace quor
