#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <string_view>

#include "framework/base/string.h"

namespace quor {

/// Keeps files and short texts between runs, in a folder that several programs may share. A file's key is the
/// SHA-1 digest of its content, so equal files are stored once. A damaged cache is emptied. Thread-safe.
/// Throws an Exception if the folder can't be used.
class DiskCache {
  public:
    explicit DiskCache(const String& folder);
    ~DiskCache();

    /// Returns a new path where a file for the cache can be written.
    String newTempFile();
    /// Moves a finished file into the cache and returns its key.
    std::string storeFile(const String& path);
    /// Returns the path of a file in the cache. Empty if the cache has no such file.
    String objectPath(std::string_view key);

    void setValue(std::string_view key, std::string_view text);
    /// Returns an empty text if there is none.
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
