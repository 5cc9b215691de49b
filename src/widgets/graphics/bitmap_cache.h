#pragma once

#include <list>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>

#include <wx/bitmap.h>

namespace qwx {

/// Keeps pictures in memory. If they exceed the limit, those that were used least recently are removed. May
/// be used from any thread.
class BitmapCache {
  public:
    static constexpr size_t usualLimit = 64 << 20;

    /// `limit` is in bytes.
    explicit BitmapCache(size_t limit = usualLimit) : limit(limit) {}

    /// Returns an invalid bitmap if the key isn't in the cache.
    wxBitmap find(std::string_view key);
    /// Stores a picture, and replaces the former one with the same key. Throws an InternalException for an
    /// empty key.
    void store(std::string_view key, const wxBitmap& bitmap);
    void clear();

  private:
    struct Entry {
        std::string key;
        wxBitmap bitmap;
        size_t size;
    };
    using Entries = std::list<Entry>;

    void remove(Entries::iterator entry);

    std::mutex lock;
    const size_t limit;
    size_t total = 0;
    Entries entries; // the most recently used one first
    std::unordered_map<std::string_view, Entries::iterator> index;
};

} // namespace qwx
