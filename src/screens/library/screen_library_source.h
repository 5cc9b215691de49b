#pragma once

#include "framework/base/signal.h"
#include "screens/library/screen_library_item.h"

class TagFilterModel;

namespace qwx {
class CacheContext;
}

/// A list of pages for the library's tiles: those of a setup, a file or a folder. Belongs to the UI thread.
class ScreenLibrarySource : public quor::GuardedObject {
  public:
    ScreenLibrarySource(const ScreenLibrarySource&) = delete;

    /// There are other items, or they stand in another order.
    const quor::Signal<> changed;
    /// The item of this row has other attributes, or another picture.
    const quor::Signal<int> itemChanged;

    /// Reads the items again: at once from a setup, and from files in the background.
    virtual void load() = 0;

    virtual int count() const { return int(items.size()); }
    /// Null for a row that doesn't exist.
    virtual ScreenLibraryItem::Pointer getItem(int row) const;
    // Both answer -1 when there is none.
    int rowFromItem(const ScreenLibraryItem* item) const;
    virtual int rowFromPageId(uint16_t id) const;
    /// 0 for a row that doesn't exist.
    virtual uint16_t pageIdFromRow(int row) const;

    /// Counts all items there.
    void collectTags(TagFilterModel& tags) const;
    /// Where its pictures are kept; null without a cache.
    qwx::CacheContext* cacheContext() const;

  protected:
    explicit ScreenLibrarySource(qwx::CacheContext* cache);

    ScreenLibraryItems items;

  private:
    const quor::GuardedPtr<qwx::CacheContext> cache;
};

/// Stands in where no source is chosen.
class ScreenLibrarySourceNull final : public ScreenLibrarySource {
  public:
    ScreenLibrarySourceNull() : ScreenLibrarySource(nullptr) {}

    void load() override {}
};
