#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <string_view>

#include "framework/base/string.h"

namespace quor {

/// Keeps files and short texts between runs, in a folder that several programs may share. A file's key is the
/// SHA-1 digest of its content, so equal files are kept once. Nothing leaves the cache by itself; a damaged
/// one is emptied as soon as that shows. Any thread may call it. A failure of the index is a
/// `SQLite::DbException`, one of the folder a SystemException.
class DiskCache {
  public:
    explicit DiskCache(const String& folder);
    ~DiskCache();

    /// Where a file for the cache can be written. Nobody else gets the same path.
    String newTempFile();
    /// Moves a finished file into the cache and gives its key.
    std::string storeFile(const String& path);
    /// Empty when the cache has no such file.
    String objectPath(std::string_view key);

    void setValue(std::string_view key, std::string_view text);
    /// Empty when there is none.
    std::string getValue(std::string_view key);
    void removeKey(std::string_view key);
    void removeByValue(std::string_view text);

    void clear();

  private:
    struct Index;

    template <class Use>
    auto withIndex(Use use);
    template <class Use>
    void inTurn(Use use);
    void open();
    void openIfGone();
    void openIndex();
    void replaceIndex();
    void deleteFolder();
    String pathOfObject(std::string_view key) const;

    std::mutex lock;
    const String root;
    const String objects;
    const String temporary;
    std::unique_ptr<Index> index;
};

} // namespace quor
