#include "devices/links/default_driver_enumerator.h"

#include <map>
#include <set>
#include <unordered_map>
#include <utility>

#include "devices/links/link_factories.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/paths.h"
#include "platform/volumes.h"

namespace Display {

DefaultDriverEnumerator::DefaultDriverEnumerator(EthernetDiscoveryService& discovery) : discovery(discovery) {
    notifier.interfaceArrived.connect(this, [this](const auto&...) { changed.emit(); });
    notifier.interfaceRemoved.connect(this, [this](const auto&...) { changed.emit(); });
    notifier.volumeArrived.connect(this, [this](const quor::String&) { changed.emit(); });
    notifier.volumeRemoved.connect(this, [this](const quor::String&) { changed.emit(); });
    discovery.deviceAppeared.connect(this, [this](const auto&) { takeRepliesSoon(); });
    discovery.deviceLost.connect(this, [this](const auto&) { takeRepliesSoon(); });
}

DefaultDriverEnumerator::~DefaultDriverEnumerator() {
    discovery.stop();
}

void DefaultDriverEnumerator::startDetection() {
    discovery.start();
    try {
        notifier.start();
        notifier.registerNotifyInterfaceClass("usb");
    } catch (const quor::Exception&) {
        // The failure has been logged. The user can still refresh the list.
    }
}

/// Copies the replies later, as the service is still changing its list while it emits its signals.
void DefaultDriverEnumerator::takeRepliesSoon() {
    if (std::exchange(willTakeReplies, true)) return;
    quor::MessageDelegateServer::instance().post([self = quor::GuardedPtr(this)] {
        if (!self) return;
        self->willTakeReplies = false;
        {
            const std::scoped_lock locked(self->lock);
            self->replies = self->discovery.devices();
        }
        self->changed.emit();
    });
}

DriverEnumerator::Result DefaultDriverEnumerator::enumerate() {
    Result result;
    std::unordered_map<std::string, size_t> places;
    // A restarted display may be listed twice. The last answer counts.
    const auto add = [&](DriverFactoryPtr found) {
        const auto [place, isNew] = places.try_emplace(found->identity(), result.devices.size());
        if (isNew) result.devices.emplace_back();
        result.devices[place->second] = std::move(found);
    };
    try {
        for (const quor::LibUsbDevice& device : quor::listLibUsbDevices()) {
            // Skips the maker's adapters, which have the same vendor id.
            if (auto found = std::make_shared<DriverFactoryLibUsb>(device); found->isAvailable()) add(found);
        }
    } catch (const quor::LibUsbEnumException& error) {
        result.messages.push_back(error.message());
    }
    for (const platform::Volume& volume : platform::mountedVolumes()) {
        if (volume.kind != platform::VolumeKind::Removable) continue;
        if (const DriverFactoryPtr card = DriverFactoryCard::find(quor::fromSystemPath(volume.folder)))
            add(card);
    }
    const std::scoped_lock locked(lock);
    std::map<std::string, std::set<std::string>> addresses; // of each display
    for (const quor::EthernetPresenceInfo& reply : replies)
        addresses[DriverFactoryEthernet(reply).displayIdentity()].insert(reply.address);
    for (const quor::EthernetPresenceInfo& reply : replies) {
        const bool isOnlyOne = addresses[DriverFactoryEthernet(reply).displayIdentity()].size() == 1;
        add(std::make_shared<DriverFactoryEthernet>(reply, Patience(), isOnlyOne));
    }
    return result;
}

} // namespace Display
