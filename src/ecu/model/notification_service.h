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

/// Notifies receivers when the bytes that they watch in a calibration change. Use a service only in its
/// calibration's thread.
class NotificationService : public quor::GuardedObject {
  public:
    /// The receivers to call. A list stays valid when receivers are added or removed.
    using DispatchList = std::set<uint64_t>;

    NotificationService() = default;
    NotificationService(const NotificationService&) = delete;

    /// Returns the receivers that watch one of these bytes.
    DispatchList collect(std::span<const DataRef> changes) const;
    /// Calls the receivers in the order in which they began to watch. A callback may call `dispatch` again,
    /// and may destroy any receiver or the service.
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

/// Adds the bytes of an object, and of all objects on which it presently depends.
void addWatchedRanges(std::vector<DataRef>& ranges, const MetaObject& object);

/// Watches bytes, and calls a function after changes. The receiver and its service can be destroyed in any
/// order.
class NotificationReceiver {
  public:
    NotificationReceiver() = default;
    explicit NotificationReceiver(std::function<void()> callback) : callback(std::move(callback)) {}
    NotificationReceiver(const NotificationReceiver&) = delete;
    NotificationReceiver& operator=(const NotificationReceiver&) = delete;
    ~NotificationReceiver() { unregister(); }

    std::function<void()> callback;

    /// Sets the service. A receiver with a new service watches nothing at first.
    void setService(NotificationService* service);
    /// Also watches the object, and all objects on which it presently depends. If no service is set, uses
    /// that of the object's current calibration.
    void watch(const MetaObject& object);
    void watchRange(const DataRef& range);
    void watchOnly(std::vector<DataRef> ranges);
    /// Stops watching, but keeps its service.
    void unregister();

  private:
    quor::GuardedPtr<NotificationService> service;
    uint64_t target = 0; ///< the receiver's number in the service; 0 while it watches nothing
};

} // namespace quorcom
