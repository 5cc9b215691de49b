#pragma once

#include <cstdint>
#include <functional>
#include <set>
#include <span>
#include <unordered_map>
#include <vector>

#include "ecu/model/address_ranges.h"
#include "framework/base/guarded_object.h"

namespace quorcom {

class MetaObject;
class NotificationReceiver;

/// Knows who watches which bytes of a calibration. Empty ranges concern nobody. It belongs to the
/// calibration's thread.
class NotificationService : public quor::GuardedObject {
  public:
    /// Those who are to be told, each once. Lists may be merged, and kept while receivers come and go.
    using DispatchList = std::set<uint64_t>;

    NotificationService() = default;
    NotificationService(const NotificationService&) = delete;

    /// Who watches one of these bytes, found in logarithmic time.
    DispatchList collect(std::span<const DataRef> changes) const;
    /// Calls them in the order in which they began to watch. Callbacks may dispatch again, and destroy any
    /// receiver or the service: who has stopped watching before their turn isn't called.
    void dispatch(DispatchList receivers);

  private:
    friend class NotificationReceiver;

    struct Target {
        NotificationReceiver* receiver;
        std::vector<DataRef> ranges;
    };

    uint64_t lastTarget = 0;
    std::unordered_map<uint64_t, Target> targets;
    AddressRangeMap watched;
};

/// Adds the bytes of an object, and of all on which it depends now.
void addWatchedRanges(std::vector<DataRef>& ranges, const MetaObject& object);

/// Is called when bytes that it watches have changed. It and its service may end in any order.
class NotificationReceiver {
  public:
    NotificationReceiver() = default;
    explicit NotificationReceiver(std::function<void()> callback) : callback(std::move(callback)) {}
    NotificationReceiver(const NotificationReceiver&) = delete;
    NotificationReceiver& operator=(const NotificationReceiver&) = delete;
    ~NotificationReceiver() { unregister(); }

    std::function<void()> callback;

    /// With another service it starts afresh.
    void setService(NotificationService* service);
    /// Also watches the object's memory, and that of all on which it depends now. Without a service it takes
    /// that of the object's current calibration; if there is none either, nothing happens.
    void watch(const MetaObject& object);
    void watchRange(const DataRef& range);
    /// Watches these in place of all others; where it does so already, it keeps its turn.
    void watchOnly(std::vector<DataRef> ranges);
    /// Stops watching, but keeps its service.
    void unregister();

  private:
    quor::GuardedPtr<NotificationService> service;
    uint64_t target = 0; ///< a new one after each `unregister`
};

} // namespace quorcom
