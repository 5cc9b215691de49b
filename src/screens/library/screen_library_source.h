#pragma once

#include "framework/base/signal.h"
#include "screens/library/screen_library_item.h"

class TagFilterModel;

namespace qwx {
class CacheContext;
}

/// A list of pages for the library's tiles: those of a setup, a file or a folder. Only the UI thread may use
/// it.
class ScreenLibrarySource : public quor::GuardedObject {
  public:
    ScreenLibrarySource(const ScreenLibrarySource&) = delete;

    /// Emitted when there are other items, or when their order has changed.
    const quor::Signal<> changed;
    /// Emitted when the attributes or the picture of this row's item have changed.
    const quor::Signal<int> itemChanged;

    /// Reads the items again: at once from a setup, and from files in the background.
    virtual void load() = 0;

    virtual int count() const { return int(items.size()); }
    /// Returns null if there is no such row.
    virtual ScreenLibraryItem::Pointer getItem(int row) const;
    // Both functions return -1 if there is no such item.
    int rowFromItem(const ScreenLibraryItem* item) const;
    virtual int rowFromPageId(uint16_t id) const;
    /// Returns 0 if there is no such row.
    virtual uint16_t pageIdFromRow(int row) const;

    /// Adds the tags of all items to a model that counts them.
    void collectTags(TagFilterModel& tags) const;
    /// The cache for the pictures; null if there is none.
    qwx::CacheContext* cacheContext() const;

  protected:
    explicit ScreenLibrarySource(qwx::CacheContext* cache);

    ScreenLibraryItems items;

  private:
    const quor::GuardedPtr<qwx::CacheContext> cache;
};

/// A source without items.
class ScreenLibrarySourceNull final : public ScreenLibrarySource {
  public:
    ScreenLibrarySourceNull() : ScreenLibrarySource(nullptr) {}

    void load() override {}
};
