#include "ecu/model/notification_service.h"

#include <unordered_set>

#include "ecu/model/ecu_object.h"
#include "ecu/model/i_calibration.h"

namespace quorcom {

NotificationService::DispatchList NotificationService::collect(std::span<const DataRef> changes) const {
    DispatchList receivers;
    for (const DataRef& range : changes)
        for (const uint64_t target : watched.query(range)) receivers.insert(target);
    return receivers;
}

void NotificationService::dispatch(DispatchList receivers) {
    const quor::Guard self(this);
    for (const uint64_t target : receivers) {
        if (!self.isAlive()) return;
        const auto found = targets.find(target);
        if (found == targets.end()) continue;
        // The callback may replace itself, or destroy its receiver.
        if (const auto callback = found->second.receiver->callback) callback();
    }
}

void NotificationReceiver::setService(NotificationService* other) {
    if (service == other) return;
    unregister();
    service = other;
}

void NotificationReceiver::watchRange(const DataRef& range) {
    if (!service || range.isEmpty()) return;
    if (target == 0) target = ++service->lastTarget;
    auto& ranges =
        service->targets.try_emplace(target, NotificationService::Target{this, {}}).first->second.ranges;
    if (service->watched.add(range, target)) ranges.push_back(range);
}

void NotificationReceiver::watch(const MetaObject& object) {
    if (!service && object.currentCalibration())
        setService(object.currentCalibration()->notificationService());
    if (!service) return;
    std::unordered_set<const MetaObject*> seen{&object};
    for (std::vector<const MetaObject*> waiting{&object}; !waiting.empty();) {
        const MetaObject& next = *waiting.back();
        waiting.pop_back();
        if (const auto* const stored = next.as<EcuObject>()) watchRange(stored->dataRange(nullptr));
        for (int index = 0; index < next.dependencyCount(nullptr); ++index) {
            const MetaObject* const dependency = next.getDependency(index, nullptr);
            if (dependency && seen.insert(dependency).second) waiting.push_back(dependency);
        }
    }
}

void NotificationReceiver::unregister() {
    const uint64_t ended = std::exchange(target, 0);
    if (!service) return;
    if (auto entry = service->targets.extract(ended))
        for (const DataRef& range : entry.mapped().ranges) service->watched.remove(range, ended);
}

} // namespace quorcom
