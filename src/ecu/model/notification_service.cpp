/*
 * Tells receivers about changed bytes in two steps: `collect` turns changed ranges into a set of
 * receiver numbers, and `dispatch` looks up each number again and calls its callback. `unregister`
 * ends a number, so one that is left in an older list is skipped. `targets` holds the ranges of a
 * number and `watched` leads from ranges to numbers, so both must change together.
 */
#include "ecu/model/notification_service.h"

#include <algorithm>
#include <unordered_set>

#include "ecu/model/ecu_object.h"
#include "ecu/model/i_calibration.h"

namespace quorcom {

NotificationService::DispatchList NotificationService::collect(std::span<const DataRef> changes) const {
    DispatchList receivers;
    for (const DataRef& range : changes)
        for (const uint64_t target : watched.query(range)) receivers.insert(receivers.end(), target);
    return receivers;
}

void NotificationService::dispatch(DispatchList receivers) {
    const quor::Guard self(this);
    for (const uint64_t target : receivers) {
        // The previous callback may have destroyed the service, so this check must come before
        // `targets` is used.
        if (!self.isAlive()) return;
        const auto found = targets.find(target);
        if (found == targets.end()) continue;
        // The copy stays valid if the callback replaces itself or destroys its receiver.
        if (const auto callback = found->second.receiver->callback) callback();
    }
}

void addWatchedRanges(std::vector<DataRef>& ranges, const MetaObject& object) {
    // `seen` lets a dependency onto the stack only once, so the walk ends even if objects depend
    // on each other in a circle.
    std::unordered_set<const MetaObject*> seen;
    for (std::vector<const MetaObject*> waiting{&object}; !waiting.empty();) {
        const MetaObject& next = *waiting.back();
        waiting.pop_back();
        if (const auto* const stored = next.as<EcuObject>()) ranges.push_back(stored->dataRange(nullptr));
        for (int index = 0; index < next.dependencyCount(nullptr); ++index) {
            const MetaObject* const dependency = next.getDependency(index, nullptr);
            if (dependency && seen.insert(dependency).second) waiting.push_back(dependency);
        }
    }
}

void NotificationReceiver::setService(NotificationService* other) {
    if (service == other) return;
    // Must run while `service` is still the old one, because the entries are removed there.
    unregister();
    service = other;
}

void NotificationReceiver::watchRange(const DataRef& range) {
    if (!service || range.isEmpty()) return;
    // Numbers start at 1 and grow, so 0 is free to mean none, and the sorted `DispatchList`
    // follows the order of registration.
    if (target == 0) target = ++service->lastTarget;
    auto& ranges =
        service->targets.try_emplace(target, NotificationService::Target{this, {}}).first->second.ranges;
    if (service->watched.add(range, target)) ranges.push_back(range);
}

void NotificationReceiver::watch(const MetaObject& object) {
    if (!service && object.currentCalibration())
        setService(object.currentCalibration()->notificationService());
    if (!service) return;
    std::vector<DataRef> ranges;
    addWatchedRanges(ranges, object);
    for (const DataRef& range : ranges) watchRange(range);
}

void NotificationReceiver::watchOnly(std::vector<DataRef> ranges) {
    if (!service) return;
    std::erase_if(ranges, &DataRef::isEmpty);
    // Sorted and without repeats, the list can be compared with the stored one. If they are equal,
    // the receiver keeps its number.
    std::ranges::sort(ranges, {},
                      [](const DataRef& range) { return std::pair(range.startKey(), range.size); });
    ranges.erase(std::unique(ranges.begin(), ranges.end()), ranges.end());
    const auto known = service->targets.find(target);
    if (known != service->targets.end() && known->second.ranges == ranges) return;
    unregister();
    for (const DataRef& range : ranges) watchRange(range);
}

void NotificationReceiver::unregister() {
    const uint64_t ended = std::exchange(target, 0);
    if (!service) return;
    // 0 is not a key in `targets`, so nothing happens for a receiver that watches nothing.
    if (auto entry = service->targets.extract(ended))
        for (const DataRef& range : entry.mapped().ranges) service->watched.remove(range, ended);
}

} // namespace quorcom
