#pragma once

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace quor {

/// The icons and pictures in the program, by their kind ("png", "svg"), file name and display scale.
class IconResourceIndex {
  public:
    struct Entry {
        /// The scale, in percent of the picture's natural size; 0 if the picture has no scale.
        int percent = 0;
        std::string_view bytes; ///< not owned: they must outlive the index
    };

    /// Adds an entry. Replaces one with the same kind, name and scale.
    void add(std::string_view kind, std::string_view name, Entry entry);
    /// Returns all entries with this kind and name, the smallest scale first.
    std::span<const Entry> entries(std::string_view kind, std::string_view name) const;
    /// Returns the smallest entry that is large enough for a scale, or else the largest one. Null if there is
    /// none.
    const Entry* find(std::string_view kind, std::string_view name, int percent) const;

  private:
    using Names = std::map<std::string, std::vector<Entry>, std::less<>>;

    std::map<std::string, Names, std::less<>> kinds;
};

/// Returns the program's icons and pictures. Add others before windows look for their icons.
IconResourceIndex& appResources();

} // namespace quor
