#pragma once

#include <memory>
#include <optional>

#include "screens/library/screen_library_cache_data.h"

namespace qwx {
class CacheContext;
}

/// Finds what is known of a setup's or a package's file in the disk cache, or opens the file and draws its
/// pages. Any thread may use one. Every failure answers null.
///
/// The cache finds the description under two keys: the SHA-1 of the file, and that of its path.
class LibraryFileReader {
  public:
    using Description = std::shared_ptr<const ScreenLibraryCacheData>;

    LibraryFileReader(qwx::CacheContext& cache, quor::String path) : cache(cache), path(std::move(path)) {}

    /// The quick answer, for which the file isn't read: what was found out when it had its present date.
    Description recall() const;
    /// The sure answer: a description that fits the file's contents and has all its pictures, else a new one.
    Description read() const;
    /// A new one in any case.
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
