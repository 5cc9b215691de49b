/*
 * A waiter thread blocks in the device watch and posts each change to the message delegate server;
 * the posted call checks that its watch still exists, then emits the signals through `announce`.
 * `start` replaces a running watch. `stop` ends the thread, the watch and the registrations, so
 * classes must be registered again after each start.
 */
#include "devices/links/device_notifier.h"

#include "framework/base/exception.h"
#include "framework/base/log.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "platform/thread_name.h"

using platform::DeviceChange;
using quor::logging::Log;

void DeviceNotifier::start() {
    // The old watch ends first, so if creating a new one throws, the notifier is left stopped.
    stop();
    try {
        start(platform::DeviceWatch::create());
    } catch (const std::system_error& error) {
        throw quor::SystemException(quor::translate("Failed to watch for USB devices"), error.code().value());
    }
}

void DeviceNotifier::start(std::unique_ptr<platform::DeviceWatch> source) {
    stop();
    watch = std::move(source);
    // Changes are ignored once `stop` has destroyed the watch.
    const auto handOver = [this, run = std::weak_ptr(watch)](const DeviceChange& change) {
        quor::MessageDelegateServer::instance().post([this, run, change] {
            if (!run.expired()) announce(change);
        });
    };
    // The thread holds a plain reference to the watch. It stays valid because `stop` joins the
    // thread before it resets `watch`.
    waiter = std::thread([&source = *watch, handOver] {
        platform::setCurrentThreadName("devices");
        try {
            for (auto changes = source.wait(); !changes.empty(); changes = source.wait())
                for (const DeviceChange& change : changes) handOver(change);
        } catch (const std::exception& error) {
            Log::writeError("Devices are no longer watched: ", error.what());
        }
    });
}

void DeviceNotifier::stop() {
    // The order matters: the watch is stopped so that the waiting thread can end, and is destroyed
    // only after the join. Its end also makes changes that are still queued expire.
    if (watch) watch->stop();
    if (waiter.joinable()) waiter.join();
    watch.reset();
    registered.clear();
}

bool DeviceNotifier::registerNotifyAllInterfaces() {
    return registerClass({}, "registerNotifyAllInterfaces");
}

bool DeviceNotifier::registerNotifyInterfaceClass(const std::string& deviceClass) {
    return registerClass(deviceClass, "registerNotifyInterfaceClass");
}

bool DeviceNotifier::registerClass(const std::string& deviceClass, const char* operation) {
    if (!watch) return false;
    const std::string failure = watch->deviceFailure();
    // Registering "tty" twice returns true, then false, as the set already holds it.
    if (failure.empty()) return registered.insert(deviceClass).second;
    Log::writeError(operation, ": listening to devices failed: ", failure);
    return false;
}

void DeviceNotifier::announce(const DeviceChange& change) {
    const std::weak_ptr run = watch; // a slot may stop or destroy the notifier
    if (const auto* device = std::get_if<platform::WatchedDevice>(&change.subject)) {
        devNodesChanged.emit();
        // Expiry is tested first, since `registered` may be gone with the notifier. With only
        // "tty" registered, a "block" device ends here, after `devNodesChanged`.
        if (run.expired() || (!registered.contains({}) && !registered.contains(device->deviceClass))) return;
        if (device->usb)
            (change.hasArrived ? interfaceArrived : interfaceRemoved)
                .emit(device->usb->vendorId, device->usb->productId, device->path, device->deviceClass);
    } else if (const auto& volume = std::get<platform::Volume>(change.subject);
               volume.kind != platform::VolumeKind::Network) {
        (change.hasArrived ? volumeArrived : volumeRemoved).emit(quor::fromSystemPath(volume.folder));
    }
    if (!run.expired()) (change.hasArrived ? arrived : removed).emit();
}
