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

/// Told around each delivery of results, so that a list shows them all at once.
class CacheContextListener {
  public:
    virtual ~CacheContextListener() = default;
    virtual void cacheUpdateBegin() = 0;
    virtual void cacheUpdateEnd() = 0;
};

/// Pictures that are slow to make, such as previews: the latest in memory, all of them on disk. Workers load
/// them, and run whatever else makes pictures.
class CacheContext final : public quor::GuardedObject, private quor::AsyncServiceListener {
  public:
    using Loaded = std::function<void(const wxBitmap&)>;

    /// The first context that lives is the program's own.
    explicit CacheContext(const quor::String& folder);
    ~CacheContext() override;
    /// Null when there is none.
    static CacheContext* current();

    BitmapCache& memory() { return pictures; }
    quor::DiskCache& disk() { return files; }

    /// Keeps the picture on disk and gives its key there; an empty one when it can't be written.
    std::string storeImage(const wxImage& image);
    /// An invalid bitmap when there is none.
    wxBitmap loadBitmap(std::string_view key);

    /// Loads a picture on a worker and hands it to its owner, as an invalid bitmap when there is none. What
    /// is asked for last comes first.
    void postLoad(std::string key, std::string tag, const quor::GuardedObject* owner, Loaded loaded);
    /// Brings forward what waits under a tag, and tells how many that are.
    int prioritize(std::string_view tag);

    /// Workers for those who make pictures; the second one for what others shouldn't wait for.
    quor::AsyncService& primaryService() { return primary; }
    quor::AsyncService& secondaryService() { return secondary; }
    bool isBusy() const;

    /// Forgets everything. What workers load meanwhile comes back as missing.
    void clear();
    /// How often the cache was cleared: whoever remembers another number has lost its pictures.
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
    std::list<Request> requests; // the next one last

    // The last members, whose workers stop before anything else goes.
    quor::AsyncService primary;
    quor::AsyncService secondary;
    quor::AsyncService loader;
};

} // namespace qwx
