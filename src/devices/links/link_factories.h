#pragma once

#include "devices/driver_factory.h"
#include "devices/driver_v1.h"
#include "devices/links/ethernet_presence_info.h"
#include "devices/links/lib_usb_port.h"

// The factories for the displays on each kind of link.
namespace Display {

class DriverFactoryLibUsb final : public DriverFactory {
  public:
    using Lister = std::function<std::vector<quor::LibUsbDevice>()>;

    explicit DriverFactoryLibUsb(const quor::LibUsbDevice& device,
                                 Lister listDevices = quor::listLibUsbDevices,
                                 quor::LibUsbPort::Opener openLink = platform::UsbLink::open);

    quor::String linkText() const override { return "USB"; }
    /// Searches for the display again, as it has another address after a restart.
    std::unique_ptr<Driver> openDriver(quor::WorkProgress& progress) const override;

  private:
    const Lister listDevices;
    const quor::LibUsbPort::Opener openLink;
};

class DriverFactoryEthernet final : public DriverFactory {
  public:
    /// `hasOwnSerial` is false if several addresses answer with this serial number.
    explicit DriverFactoryEthernet(const quor::EthernetPresenceInfo& reply, const Patience& patience = {},
                                   bool hasOwnSerial = true);

    /// The name of the model as the display reports it.
    quor::String name() const override;
    quor::String description() const override;
    quor::String linkText() const override;
    bool isOnNetwork() const override { return true; }
    bool isFake() const override;
    /// For example "JW6 01V00, #1234 on 192.168.0.7".
    quor::String label() const;
    std::unique_ptr<Driver> openDriver(quor::WorkProgress& progress) const override;

  private:
    const quor::EthernetPresenceInfo reply;
    const Patience patience;
};

class DriverFactoryCard final : public DriverFactory {
  public:
    /// Returns null if the folder has no display's record, or if the model can't use cards.
    static DriverFactoryPtr find(const quor::String& folder);

    DriverFactoryCard(const quor::String& folder, const DriverInfo& model, uint32_t serialNumber);

    quor::String linkText() const override;
    std::unique_ptr<Driver> openDriver(quor::WorkProgress& progress) const override;

  private:
    const quor::String folder;
};

} // namespace Display
