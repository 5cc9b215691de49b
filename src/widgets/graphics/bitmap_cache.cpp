/*
 * Keeps bitmaps in a list ordered by last use, with an index from key to list entry. The lock
 * guards both, and the total size decides when entries at the end go.
 */
#include "widgets/graphics/bitmap_cache.h"

#include "framework/base/exception.h"

namespace qwx {

namespace {

/// Returns a bitmap with its own data. Threads can't share the data, as its owners are counted without a
/// lock.
wxBitmap unshared(wxBitmap bitmap) {
    bitmap.UnShare();
    return bitmap;
}

size_t bytesOf(const wxBitmap& bitmap) {
    if (!bitmap.IsOk()) return 0;
    constexpr int usualBytes = 4;
    const int bytes = bitmap.GetDepth() / 8;
    // A depth below 8 counts as 4 bytes per pixel. 100 by 50 pixels at depth 32 make 20000 bytes.
    return size_t(bitmap.GetWidth()) * size_t(bitmap.GetHeight()) * size_t(bytes < 1 ? usualBytes : bytes);
}

} // namespace

wxBitmap BitmapCache::find(std::string_view key) {
    const std::lock_guard guard(lock);
    const auto found = index.find(key);
    if (found == index.end()) return {};
    // Moves the entry without copying it, so the index stays valid.
    entries.splice(entries.begin(), entries, found->second);
    return unshared(found->second->bitmap);
}

void BitmapCache::store(std::string_view key, const wxBitmap& bitmap) {
    if (key.empty()) throw quor::InternalException("Invalid cache key");
    const std::lock_guard guard(lock);
    if (const auto old = index.find(key); old != index.end()) remove(old->second);
    entries.push_front({std::string(key), unshared(bitmap), bytesOf(bitmap)});
    // The index refers to the entry's own string, as the caller's may be gone later.
    index.emplace(entries.front().key, entries.begin());
    // A picture above the limit removes even itself.
    total += entries.front().size;
    while (total > limit) remove(std::prev(entries.end()));
}

void BitmapCache::clear() {
    const std::lock_guard guard(lock);
    index.clear();
    entries.clear();
    total = 0;
}

void BitmapCache::remove(Entries::iterator entry) {
    total -= entry->size;
    // Must come before the entry is erased, since the index's key lies in it.
    index.erase(entry->key);
    entries.erase(entry);
}

} // namespace qwx
