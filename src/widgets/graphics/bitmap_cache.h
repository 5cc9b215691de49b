#pragma once

#include <list>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>

#include <wx/bitmap.h>

namespace qwx {

/// Keeps pictures in memory, and forgets those that were used least recently when they grow too many. Any
/// thread may call it.
class BitmapCache {
  public:
    static constexpr size_t usualLimit = 64 << 20;

    /// The limit is in bytes.
    explicit BitmapCache(size_t limit = usualLimit) : limit(limit) {}

    /// An invalid bitmap when there is none.
    wxBitmap find(std::string_view key);
    /// Replaces the picture that the key had. An empty key throws an InternalException.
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
    Entries entries; // the most recently used first
    std::unordered_map<std::string_view, Entries::iterator> index;
};

} // namespace qwx
