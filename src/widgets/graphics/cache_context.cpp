/*
 * Keeps pictures as PNG files and loads them with background workers. `postLoad` adds a request
 * and a job, and the job takes whichever request is last when it starts. Finished results wait
 * briefly, then `deliver` hands them out between two calls to the listeners.
 */
#include "widgets/graphics/cache_context.h"

#include <algorithm>
#include <thread>

#include <wx/image.h>
#include <wx/log.h>

#include "framework/base/message_delegate_server.h"
#include "framework/services/timer_service.h"

namespace qwx {

namespace {

// The first context sets this, and later ones leave it alone while it is set.
CacheContext* currentContext = nullptr;

/// Returns the number of workers that load pictures. It is only half of the processors, as the disk limits
/// how fast files are read.
unsigned loaderCount() {
    // The processor count may be 0 if unknown, and 1 / 2 is 0 too, so there is at least one
    // worker. 8 processors give 4.
    return std::max(1U, std::thread::hardware_concurrency() / 2);
}

} // namespace

CacheContext::CacheContext(const quor::String& folder)
    : files(folder), primary(this), secondary(this), loader(this, loaderCount()) {
    if (!currentContext) currentContext = this;
}

CacheContext::~CacheContext() {
    if (currentContext == this) currentContext = nullptr;
}

CacheContext* CacheContext::current() {
    return currentContext;
}

std::string CacheContext::storeImage(const wxImage& image) {
    // Keeps the toolkit from reporting a failure; the empty key tells the caller.
    const wxLogNull quiet;
    const quor::String path = files.newTempFile();
    return image.SaveFile(path, wxBITMAP_TYPE_PNG) ? files.storeFile(path) : std::string();
}

wxImage CacheContext::loadImage(std::string_view key) {
    const wxLogNull quiet;
    const quor::String path = files.objectPath(key);
    wxImage image;
    // Without a path, or if the file can't be read, the image stays invalid.
    if (!path.empty()) image.LoadFile(path, wxBITMAP_TYPE_PNG);
    return image;
}

wxBitmap CacheContext::loadBitmap(std::string_view key) {
    const wxImage image = loadImage(key);
    return image.IsOk() ? wxBitmap(image) : wxBitmap();
}

void CacheContext::postLoad(std::string key, std::string tag, const quor::GuardedObject* owner,
                            Loaded loaded) {
    {
        const std::scoped_lock guard(requestLock);
        // Must come before the job is posted, as a worker may start it at once and needs a request
        // to take.
        requests.push_back({std::move(key), std::move(tag), quor::Guard(owner), std::move(loaded)});
    }
    // When the job runs, it takes the request that is next by then.
    const auto taken = std::make_shared<Request>();
    // The owner may have gone while the picture loaded, so it is checked again before the call.
    const auto answer = [taken](const wxImage& image) {
        if (taken->owner.isAlive()) taken->loaded(image.IsOk() ? wxBitmap(image) : wxBitmap());
    };
    // If the job throws, the owner still gets an answer: an invalid bitmap.
    loader.post(
        this,
        [this, taken] {
            *taken = takeRequest();
            return taken->owner.isAlive() ? loadImage(taken->key) : wxImage();
        },
        answer, [answer](const quor::Exception&) { answer(wxImage()); });
}

CacheContext::Request CacheContext::takeRequest() {
    const std::scoped_lock guard(requestLock);
    // The newest request goes first. The list can't be empty here, as each job has added one
    // request.
    Request request = std::move(requests.back());
    requests.pop_back();
    return request;
}

int CacheContext::prioritize(std::string_view tag) {
    const std::scoped_lock guard(requestLock);
    // Moves the matching requests to the end, where `takeRequest` takes them. Tags a, b, a, c
    // become b, c, a, a for tag a, and the result is 2.
    const auto first = std::stable_partition(requests.begin(), requests.end(),
                                             [&](const Request& request) { return request.tag != tag; });
    return int(std::distance(first, requests.end()));
}

bool CacheContext::isBusy() const {
    return !primary.isIdle() || !secondary.isIdle() || !loader.isIdle();
}

void CacheContext::clear() {
    // The loader's jobs stay, so that each waiting request keeps a job that takes it.
    primary.discardJobs();
    secondary.discardJobs();
    pictures.clear();
    files.clear();
    ++clears;
}

/// Delivers results after a short delay, so that a list isn't drawn once for each picture.
void CacheContext::resultsReady(quor::AsyncService&) {
    static constexpr std::chrono::milliseconds gathering(40);
    // Only the first result since the last delivery gets past this line; the others join its
    // delivery.
    if (isDeliveryDue.exchange(true)) return;
    // The context may be gone when the message arrives, hence the guarded pointer.
    quor::MessageDelegateServer::instance().post([self = quor::GuardedPtr<CacheContext>(this)] {
        if (self)
            quor::TimerService::instance().singleShot(gathering)->fired.connect(self.get(),
                                                                                &CacheContext::deliver);
    });
}

void CacheContext::deliver() {
    // Must come before the results are processed, so that one arriving meanwhile starts another
    // delivery.
    isDeliveryDue = false;
    // Listeners and receivers of results may destroy the context, so it is checked before each
    // further use.
    const quor::Guard self(this);
    listeners.call(&CacheContextListener::cacheUpdateBegin);
    for (quor::AsyncService* service : {&primary, &secondary, &loader})
        if (self.isAlive()) service->processResults();
    if (self.isAlive()) listeners.call(&CacheContextListener::cacheUpdateEnd);
}

} // namespace qwx
