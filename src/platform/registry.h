#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <variant>

namespace platform {

/// Stores named values under keys, in one file that all programs of this user share. Every call reads or
/// replaces the whole file, so keep little here. A damaged file counts as empty. All failures throw a
/// `std::system_error`.
class Registry {
  public:
    /// Texts are UTF-8.
    using Value = std::variant<std::string, std::uint32_t>;

    /// The file and its folder are made with the first key.
    explicit Registry(std::filesystem::path file) : file(std::move(file)) {}

    bool hasKey(const std::string& key) const;
    void createKey(const std::string& key);
    /// Returns a value. Its name may be empty.
    std::optional<Value> value(const std::string& key, const std::string& name) const;
    /// The key must exist.
    void setValue(const std::string& key, const std::string& name, const Value& value);

  private:
    std::filesystem::path file;
};

} // namespace platform
