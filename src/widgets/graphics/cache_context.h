#pragma once

#include <atomic>
#include <functional>
#include <list>
#include <mutex>
#include <string>

#include <wx/bitmap.h>

#include "framework/base/guarded_object.h"
#include "framework/base/listener_list.h"
#include "framework/services/async_service.h"
#include "framework/services/disk_cache.h"
#include "widgets/graphics/bitmap_cache.h"

namespace qwx {

/// Called before and after several results are delivered, so that a list can show them all at once.
class CacheContextListener {
  public:
    virtual ~CacheContextListener() = default;
    virtual void cacheUpdateBegin() = 0;
    virtual void cacheUpdateEnd() = 0;
};

/// Caches pictures that take long to make, such as previews. The caller decides whether a picture is kept in
/// memory, on disk, or in both. The context's workers load the pictures, and run the jobs that make them.
class CacheContext final : public quor::GuardedObject, private quor::AsyncServiceListener {
  public:
    using Loaded = std::function<void(const wxBitmap&)>;

    /// Makes this the context that `current` returns, unless there is one already.
    explicit CacheContext(const quor::String& folder);
    ~CacheContext() override;
    /// Returns the program's own context, or null.
    static CacheContext* current();

    BitmapCache& memory() { return pictures; }
    quor::DiskCache& disk() { return files; }

    /// Stores the picture on disk, and returns its key there. The key is empty if the picture can't be
    /// written.
    std::string storeImage(const wxImage& image);
    /// Returns the stored picture, or an invalid bitmap if there is none.
    wxBitmap loadBitmap(std::string_view key);

    /// Loads a picture on a worker, and passes it to `loaded` if the owner still lives. The bitmap is invalid
    /// if there is no picture for the key. The latest request is handled first.
    void postLoad(std::string key, std::string tag, const quor::GuardedObject* owner, Loaded loaded);
    /// Moves all waiting requests with a tag to the front, and returns their number.
    int prioritize(std::string_view tag);

    /// The workers for making pictures. Use the second service for slow jobs, so that quick ones don't have
    /// to wait for them.
    quor::AsyncService& primaryService() { return primary; }
    quor::AsyncService& secondaryService() { return secondary; }
    bool isBusy() const;

    /// Removes all pictures, and drops the jobs that haven't begun. Waiting requests give invalid bitmaps.
    void clear();
    /// The number of times that the cache was cleared.
    int generation() const { return clears; }

    void addListener(CacheContextListener* listener) { listeners.add(listener); }
    void removeListener(CacheContextListener* listener) { listeners.remove(listener); }

  private:
    struct Request {
        std::string key;
        std::string tag;
        quor::Guard owner;
        Loaded loaded;
    };

    void resultsReady(quor::AsyncService& service) override;
    void deliver();
    Request takeRequest();
    wxImage loadImage(std::string_view key);

    BitmapCache pictures;
    quor::DiskCache files;
    std::atomic<int> clears = 0;
    std::atomic<bool> isDeliveryDue = false;
    quor::ListenerList<CacheContextListener, quor::ListenerOrder::NewestFirst> listeners;

    std::mutex requestLock;
    std::list<Request> requests; // the next one is at the end

    // These are the last members, so that their workers stop before anything else is destroyed.
    quor::AsyncService primary;
    quor::AsyncService secondary;
    quor::AsyncService loader;
};

} // namespace qwx
