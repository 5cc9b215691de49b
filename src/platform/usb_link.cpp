/*
 * Finds USB devices with libusb, matches them to the kernel's folders that tell their identity,
 * and moves data through the opened ones. Listing and opening both start from a fresh
 * `UsbDeviceList`. An opened device shares that list's library context, so the context outlives
 * the list. A device is found again by bus and address, so an entry from before a restart no
 * longer leads to it. After opening, `claim` has to come before transfers. Failures to list or
 * open are thrown, whereas those of transfers are returned.
 */
#include "platform/usb_link.h"

#include <algorithm>
#include <climits>

#include <libusb.h>

#include "platform/system_error.h"

namespace platform {

namespace {

// Takes the wide type because a device count passes through here too: zero and counts are fine,
// and only negative values are errors. Errors without a match of their own become EIO.
void requireUsbSuccess(ssize_t answer) {
    if (answer >= 0) return;
    throwSystemError(answer == LIBUSB_ERROR_ACCESS      ? EACCES
                     : answer == LIBUSB_ERROR_NO_DEVICE ? ENODEV
                     : answer == LIBUSB_ERROR_BUSY      ? EBUSY
                                                        : EIO);
}

/// The devices that are plugged in at this moment. Each list starts the library again, since a running
/// library may not know the newest devices yet.
class UsbDeviceList {
  public:
    UsbDeviceList() {
        libusb_context* made = nullptr;
        requireUsbSuccess(libusb_init(&made));
        // From here on the context has an owner, so it is released even if the next check throws.
        // The destructor wouldn't run then, but finished members are still destroyed.
        library.reset(made, libusb_exit);
        count = libusb_get_device_list(made, &first);
        requireUsbSuccess(count);
    }
    UsbDeviceList(const UsbDeviceList&) = delete;
    // The 1 also gives up the list's reference to each device. An opened device stays alive, as
    // its handle holds a reference of its own. The context is still there, since members are
    // destroyed after this body.
    ~UsbDeviceList() { libusb_free_device_list(first, 1); }

    std::span<libusb_device* const> devices() const { return {first, std::size_t(count)}; }

    std::shared_ptr<libusb_context> library;

  private:
    libusb_device** first = nullptr;
    ssize_t count = 0;
};

/// Returns the kernel's folder for a device, such as "1-4.2" for bus 1, port 4 and port 2 behind it.
std::filesystem::path usbDeviceFolder(libusb_device* device) {
    std::uint8_t ports[8];
    // A root hub has no ports above it and gives 0. That skips the loop and leads to the folder
    // "usb1" for bus 1, as does a negative error.
    const int depth = libusb_get_port_numbers(device, ports, sizeof ports);
    std::string name = std::to_string(libusb_get_bus_number(device));
    for (int level = 0; level < depth; ++level)
        name += (level == 0 ? "-" : ".") + std::to_string(ports[level]);
    return std::filesystem::path(deviceTreeRoot) / "bus/usb/devices" / (depth > 0 ? name : "usb" + name);
}

class OpenUsbDevice final : public UsbLink {
  public:
    OpenUsbDevice(std::shared_ptr<libusb_context> library, libusb_device* device)
        : library(std::move(library)) {
        requireUsbSuccess(libusb_open(device, &handle));
        // Claiming an interface then takes it from a kernel driver, and releasing it gives it
        // back.
        libusb_set_auto_detach_kernel_driver(handle, 1);
    }
    OpenUsbDevice(const OpenUsbDevice&) = delete;
    // The interface is released while the handle is still open. The shared context goes last,
    // after this body, as libusb needs it to close the handle.
    ~OpenUsbDevice() override {
        libusb_release_interface(handle, 0);
        libusb_close(handle);
    }

    bool claim() override {
        constexpr int unconfigured = -1;
        // Leaving the configuration first makes choosing number 1 a real change for the device.
        // The answer depends on the claim alone.
        libusb_set_configuration(handle, unconfigured);
        libusb_set_configuration(handle, 1);
        return libusb_claim_interface(handle, 0) == 0;
    }

    std::size_t packetSize(std::uint8_t endpoint) const override {
        // Used when the library can't tell the size. Multiples of 1024 are also multiples of the
        // shorter bulk packets of 512 or 64 bytes, so buffers made for it suit those too.
        constexpr int longest = 1024;
        const int size = libusb_get_max_packet_size(libusb_get_device(handle), endpoint);
        return std::size_t(size > 0 ? size : longest);
    }

    Transfer read(std::uint8_t endpoint, std::span<std::uint8_t> buffer,
                  std::chrono::milliseconds timeout) override {
        // Set by the library even on a time-out, when part of the data may have arrived. Buffers
        // beyond INT_MAX are used only up to there, and a negative timeout becomes 1 ms.
        int count = 0;
        // For the library, a timeout of 0 means to wait for ever.
        const int error = libusb_bulk_transfer(handle, endpoint, buffer.data(),
                                               int(std::min<std::size_t>(buffer.size(), INT_MAX)), &count,
                                               unsigned(std::max<int64_t>(timeout.count(), 1)));
        return {std::size_t(count), error, error ? libusb_strerror(libusb_error(error)) : "",
                error == LIBUSB_ERROR_TIMEOUT};
    }

    // One libusb function serves both directions, so this shares the code of `read`. For an
    // outgoing endpoint the library only reads the bytes, so they stay unchanged although `const`
    // is cast away.
    Transfer write(std::uint8_t endpoint, std::span<const std::uint8_t> bytes,
                   std::chrono::milliseconds timeout) override {
        // The endpoint's number includes the direction.
        return read(endpoint, {const_cast<std::uint8_t*>(bytes.data()), bytes.size()}, timeout);
    }

    void clearHalt(std::uint8_t endpoint) override { libusb_clear_halt(handle, endpoint); }

  private:
    const std::shared_ptr<libusb_context> library;
    libusb_device_handle* handle = nullptr;
};

} // namespace

std::vector<UsbDevice> listUsbDevices() {
    const UsbDeviceList list;
    std::vector<UsbDevice> found;
    for (libusb_device* const device : list.devices()) {
        const std::filesystem::path folder = usbDeviceFolder(device);
        // A device without an identity in its folder is left out. The folder's last part, such as
        // "1-4.2", becomes the socket.
        if (const auto identity = usbIdentityAt(folder))
            found.push_back({libusb_get_bus_number(device), libusb_get_device_address(device), *identity,
                             folder.filename().string()});
    }
    return found;
}

std::unique_ptr<UsbLink> UsbLink::open(const UsbDevice& wanted) {
    const UsbDeviceList list;
    for (libusb_device* const device : list.devices())
        if (libusb_get_bus_number(device) == wanted.bus &&
            libusb_get_device_address(device) == wanted.address)
            return std::make_unique<OpenUsbDevice>(list.library, device);
    throwSystemError(ENODEV);
}

} // namespace platform
