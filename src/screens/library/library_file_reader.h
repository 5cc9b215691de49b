#pragma once

#include <memory>
#include <optional>

#include "screens/library/screen_library_cache_data.h"

namespace qwx {
class CacheContext;
}

/// Describes a setup file or a package for the library's tiles. If the disk cache has no description, the
/// file is opened and its pages are drawn. Any thread may use a reader. All functions return null if they
/// fail.
///
/// The cache stores each description under two keys: the SHA-1 of the file, and of its path.
class LibraryFileReader {
  public:
    using Description = std::shared_ptr<const ScreenLibraryCacheData>;

    LibraryFileReader(qwx::CacheContext& cache, quor::String path) : cache(cache), path(std::move(path)) {}

    /// Returns the cached description without reading the file. Null if the file has changed since.
    Description recall() const;
    /// Returns the cached description if it matches the contents of the file, or makes a new description.
    Description read() const;
    /// Reads the file and makes a new description, even if the cache has one.
    Description rebuild() const;

  private:
    enum class Known { Trusted, Ignored };

    Description describe(Known known) const;
    std::string pathKey() const;
    std::optional<ScreenLibraryCacheData> find(const std::string& key) const;
    bool fits(const ScreenLibraryCacheData& data, const std::string& hash) const;
    ScreenLibraryCacheData renderPreviews() const;
    void store(const ScreenLibraryCacheData& data) const;

    qwx::CacheContext& cache;
    const quor::String path;
};
