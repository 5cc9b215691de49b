#pragma once

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace quor {

/// Icons and pictures inside the program, by their kind ("png", "svg"), file name and display scale.
class IconResourceIndex {
  public:
    struct Entry {
        int percent = 0;        ///< of the picture's natural size; 0 for what has no scale
        std::string_view bytes; ///< belong to whoever added them
    };

    /// Replaces an entry of the same kind, name and scale.
    void add(std::string_view kind, std::string_view name, Entry entry);
    /// Smallest scale first; empty when there is none of that kind and name.
    std::span<const Entry> entries(std::string_view kind, std::string_view name) const;
    /// The smallest that is large enough for a scale, or else the largest. Null when there is none.
    const Entry* find(std::string_view kind, std::string_view name, int percent) const;

  private:
    using Names = std::map<std::string, std::vector<Entry>, std::less<>>;

    std::map<std::string, Names, std::less<>> kinds;
};

/// What the program brings along. Add to it before windows look for their icons.
IconResourceIndex& appResources();

} // namespace quor
