#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <variant>

namespace platform {

/// Named values under keys, in one file that all programs of this user share. Every call reads or replaces
/// the whole file, so keep little here. A damaged file counts as empty; the next write keeps it beside the
/// new one. All failures are `std::system_error`s.
class Registry {
  public:
    /// Texts are UTF-8.
    using Value = std::variant<std::string, std::uint32_t>;

    /// The file and its folder are made with the first key.
    explicit Registry(std::filesystem::path file) : file(std::move(file)) {}

    bool hasKey(const std::string& key) const;
    void createKey(const std::string& key);
    /// A key has one value without a name.
    std::optional<Value> value(const std::string& key, const std::string& name) const;
    /// The key must exist.
    void setValue(const std::string& key, const std::string& name, const Value& value);

  private:
    std::filesystem::path file;
};

} // namespace platform
