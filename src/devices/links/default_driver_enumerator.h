#pragma once

#include <mutex>

#include "devices/driver_enumerator.h"
#include "devices/links/device_notifier.h"
#include "devices/links/ethernet_discovery_service.h"

namespace Display {

/// Finds the displays on USB, on removable volumes and on the networks, in that order.
class DefaultDriverEnumerator final : public DriverEnumerator {
  public:
    /// The service runs from `startDetection` until the enumerator is destroyed.
    explicit DefaultDriverEnumerator(
        EthernetDiscoveryService& discovery = EthernetDiscoveryService::instance());
    ~DefaultDriverEnumerator() override;

    Result enumerate() override;
    void startDetection() override;
    void search() override { discovery.refresh(); }

  private:
    void takeRepliesSoon();

    EthernetDiscoveryService& discovery;
    DeviceNotifier notifier;
    bool willTakeReplies = false;
    std::mutex lock;
    std::vector<quor::EthernetPresenceInfo> replies; // a copy of the service's replies, for other threads
};

} // namespace Display
