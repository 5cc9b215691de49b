#pragma once

#include "devices/driver_factory.h"
#include "devices/driver_v1.h"
#include "devices/links/ethernet_presence_info.h"
#include "devices/links/lib_usb_port.h"

// The displays on each kind of link.
namespace Display {

class DriverFactoryLibUsb final : public DriverFactory {
  public:
    using Lister = std::function<std::vector<quor::LibUsbDevice>()>;

    explicit DriverFactoryLibUsb(const quor::LibUsbDevice& device,
                                 Lister listDevices = quor::listLibUsbDevices,
                                 quor::LibUsbPort::Opener openLink = platform::UsbLink::open);

    quor::String linkText() const override { return "USB"; }
    /// Looks for the display anew: a restart gives it another address.
    std::unique_ptr<Driver> openDriver(quor::WorkProgress& progress) const override;

  private:
    const Lister listDevices;
    const quor::LibUsbPort::Opener openLink;
};

class DriverFactoryEthernet final : public DriverFactory {
  public:
    /// While two addresses answer with one serial number, it is no display's own.
    explicit DriverFactoryEthernet(const quor::EthernetPresenceInfo& reply, const Patience& patience = {},
                                   bool hasOwnSerial = true);

    /// What the display calls its model.
    quor::String name() const override;
    quor::String description() const override;
    quor::String linkText() const override;
    bool isOnNetwork() const override { return true; }
    bool isFake() const override;
    /// As "JW6 01V00, #1234 on 192.168.0.7".
    quor::String label() const;
    std::unique_ptr<Driver> openDriver(quor::WorkProgress& progress) const override;

  private:
    const quor::EthernetPresenceInfo reply;
    const Patience patience;
};

class DriverFactoryCard final : public DriverFactory {
  public:
    /// Null for a folder without a display's record, and for that of a model that takes no cards.
    static DriverFactoryPtr find(const quor::String& folder);

    DriverFactoryCard(const quor::String& folder, const DriverInfo& model, uint32_t serialNumber);

    quor::String linkText() const override;
    std::unique_ptr<Driver> openDriver(quor::WorkProgress& progress) const override;

  private:
    const quor::String folder;
};

} // namespace Display
