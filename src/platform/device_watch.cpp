#include "platform/device_watch.h"

#include <fcntl.h>
#include <libudev.h>
#include <poll.h>

#include <algorithm>
#include <cstdio>

#include "platform/poll_set.h"
#include "platform/system_error.h"

namespace platform {

namespace {

struct UdevRelease {
    void operator()(udev* library) const { udev_unref(library); }
    void operator()(udev_monitor* monitor) const { udev_monitor_unref(monitor); }
    void operator()(udev_device* device) const { udev_device_unref(device); }
};
template <class Type>
using UdevPointer = std::unique_ptr<Type, UdevRelease>;

std::string udevProperty(udev_device* device, const char* name) {
    const char* const value = udev_device_get_property_value(device, name);
    return value ? value : "";
}

/// Returns the ids from the event, since those of a removed device are nowhere else.
std::optional<UsbIds> usbIdsOf(udev_device* device) {
    std::string ids;
    if (udevProperty(device, "SUBSYSTEM") == "usb")
        ids = udevProperty(device, "PRODUCT");
    else if (udevProperty(device, "ID_BUS") == "usb")
        ids = udevProperty(device, "ID_VENDOR_ID") + '/' + udevProperty(device, "ID_MODEL_ID");
    UsbIds found = {};
    if (std::sscanf(ids.c_str(), "%4hx/%4hx", &found.vendorId, &found.productId) != 2) return std::nullopt;
    return found;
}

class SystemDeviceWatch final : public DeviceWatch {
  public:
    SystemDeviceWatch() {
        if (!listenToDevices()) {
            failure = std::generic_category().message(errno);
            monitor.reset();
        }
    }

    std::string deviceFailure() const override { return failure; }
    void stop() override { stopped.signal(); }

    std::vector<DeviceChange> wait() override {
        std::vector<DeviceChange> changes;
        while (changes.empty()) {
            // Only urgent input means that the table of mounts has changed.
            pollfd sources[] = {{stopped.get(), POLLIN, 0},
                                {mounts.get(), POLLPRI, 0},
                                {monitor ? udev_monitor_get_fd(monitor.get()) : -1, POLLIN, 0}};
            if (poll(sources, 3, -1) < 0 && errno != EINTR) throwSystemError();
            if (sources[0].revents) return {};
            if (sources[1].revents) {
                const std::vector<Volume> before = std::exchange(volumes, mountedVolumes());
                changes = volumeChanges(before, volumes);
            }
            if (sources[2].revents)
                if (auto change = receiveDeviceChange()) changes.push_back(std::move(*change));
        }
        return changes;
    }

  private:
    bool listenToDevices() {
        if (!library) return false;
        // Uses the events of udev. The kernel's own events come before users have the rights to use the
        // device.
        monitor.reset(udev_monitor_new_from_netlink(library.get(), "udev"));
        if (!monitor) return false;
        udev_monitor_filter_add_match_subsystem_devtype(monitor.get(), "usb", "usb_device");
        for (const char* deviceClass : {"tty", "block"})
            udev_monitor_filter_add_match_subsystem_devtype(monitor.get(), deviceClass, nullptr);
        return udev_monitor_enable_receiving(monitor.get()) >= 0;
    }

    std::optional<DeviceChange> receiveDeviceChange() {
        const UdevPointer<udev_device> device(udev_monitor_receive_device(monitor.get()));
        if (!device) return std::nullopt;
        const std::string action = udevProperty(device.get(), "ACTION");
        if (action != "add" && action != "remove") return std::nullopt;
        return DeviceChange{action == "add",
                            WatchedDevice{udevProperty(device.get(), "SUBSYSTEM"),
                                          udevProperty(device.get(), "DEVPATH"), usbIdsOf(device.get())}};
    }

    const WakeEvent stopped;
    const Descriptor mounts{open("/proc/self/mountinfo", O_RDONLY | O_CLOEXEC)};
    std::vector<Volume> volumes = mountedVolumes();
    const UdevPointer<udev> library{udev_new()};
    UdevPointer<udev_monitor> monitor;
    std::string failure;
};

} // namespace

std::unique_ptr<DeviceWatch> DeviceWatch::create() {
    return std::make_unique<SystemDeviceWatch>();
}

std::vector<DeviceChange> volumeChanges(const std::vector<Volume>& before, const std::vector<Volume>& after) {
    const auto lacks = [](const std::vector<Volume>& volumes, const Volume& volume) {
        return std::ranges::find(volumes, volume.folder, &Volume::folder) == volumes.end();
    };
    std::vector<DeviceChange> changes;
    for (const Volume& volume : before)
        if (lacks(after, volume)) changes.push_back({false, volume});
    for (const Volume& volume : after)
        if (lacks(before, volume)) changes.push_back({true, volume});
    return changes;
}

} // namespace platform
