/*
 * Turns what is known about a display on USB, on the network or on a card folder into a factory,
 * which later opens the driver. A factory keeps just the data that finds the display, so
 * openDriver() looks at the link anew each time. USB and network displays get a port that a
 * DriverV1 works on, while a card gets a CardDriver on its folder. A link that can't be opened
 * ends in an Error with the code NotOpen.
 */
#include "devices/links/link_factories.h"

#include <boost/endian/conversion.hpp>

#include "devices/display_error.h"
#include "devices/links/card_driver.h"
#include "devices/links/display_port_tcp.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/work_progress.h"

namespace Display {

using quor::String;
using quor::translate;

namespace {

// The product id fills the upper 16 bits and the vendor id the lower 16, so product 0x0102 of
// vendor 0x0403 gives 0x01020403. The cast comes before the shift, which would otherwise work on a
// signed int.
uint32_t deviceCodeOf(const platform::UsbIdentity& identity) {
    return uint32_t(identity.productId) << 16 | identity.vendorId;
}

std::string typeNameOf(const quor::EthernetPresenceInfo& reply) {
    return reply.text(presence::typeNameAt, presence::typeNameWidth);
}

std::string codeOf(const quor::EthernetPresenceInfo& reply) {
    return reply.text(presence::codeAt, presence::codeWidth);
}

// The port is sent with its low byte first: the bytes 0x39 0x30 mean 0x3039, which is 12345.
uint16_t tcpPortOf(const quor::EthernetPresenceInfo& reply) {
    return boost::endian::load_little_u16(&reply.reply[presence::tcpPortAt]);
}

} // namespace

DriverFactoryLibUsb::DriverFactoryLibUsb(const quor::LibUsbDevice& device, Lister listDevices,
                                         quor::LibUsbPort::Opener openLink)
    : DriverFactory(findDriverInfoByDeviceCode(deviceCodeOf(device.device.identity)), device.serialNumber,
                    device.device.socket),
      listDevices(std::move(listDevices)),
      openLink(std::move(openLink)) {}

// Lists the devices anew and compares each with this factory through a temporary factory. The
// first match decides: if it can't be opened, the search doesn't go on to further devices.
std::unique_ptr<Driver> DriverFactoryLibUsb::openDriver(quor::WorkProgress& progress) const {
    for (const quor::LibUsbDevice& device : listDevices()) {
        if (!isSameDevice(DriverFactoryLibUsb(device))) continue;
        auto* const port = new quor::LibUsbPort(openLink);
        // Takes hold of the port before open() is called, so that the port is released when an
        // error is thrown below.
        const quor::RefCountedGuardedPtr<quor::PortBase> owner(port);
        if (!quor::failed(port->open(device))) return std::make_unique<DriverV1>(owner, progress);
        // Without a text from the port there is nothing to explain, so the advice about the udev
        // rule is left out as well.
        if (port->openFailure().empty()) throw Error(Error::Code::NotOpen);
        throw Error(Error::Code::NotOpen,
                    translate("%0 The rule comes with the program as '%1', and belongs in '%2'.")
                        .arg(port->openFailure())
                        .arg("60-varneth-displays.rules")
                        .arg("/etc/udev/rules.d"));
    }
    // Reached when no listed device was the same as this one, including when the list is empty.
    throw Error(Error::Code::NotOpen, translate("The %0 is no longer connected.").arg(name()));
}

DriverFactoryEthernet::DriverFactoryEthernet(const quor::EthernetPresenceInfo& reply,
                                             const Patience& patience, bool hasOwnSerial)
    : DriverFactory(findDriverInfoByName(typeNameOf(reply)), reply.deviceKey(),
                    reply.address + ':' + std::to_string(tcpPortOf(reply)), hasOwnSerial),
      reply(reply),
      patience(patience) {}

// Comes from the reply and not from the model that was looked up, so a display of an unknown model
// still shows the name it sent.
String DriverFactoryEthernet::name() const {
    return typeNameOf(reply);
}

String DriverFactoryEthernet::description() const {
    return isAvailable() ? DriverFactory::description() : translate("This model of display is unknown.");
}

String DriverFactoryEthernet::linkText() const {
    // Simulated displays that share a serial number show their addresses instead, as they would
    // otherwise look alike.
    return isFake() && hasOwnSerial ? translate("Simulated") : String(reply.address);
}

bool DriverFactoryEthernet::isFake() const {
    return codeOf(reply) == presence::simulatedCode;
}

String DriverFactoryEthernet::label() const {
    return String("%0 %1, #%2 on %3")
        .arg(name())
        .arg(String(codeOf(reply)))
        .arg(serialNumber())
        .arg(String(reply.address));
}

std::unique_ptr<Driver> DriverFactoryEthernet::openDriver(quor::WorkProgress& progress) const {
    const platform::Endpoint endpoint{
        platform::resolveHost(reply.address).address.value_or(platform::broadcastAddress), tcpPortOf(reply)};
    auto* const port = new DisplayPortTCP;
    const quor::RefCountedGuardedPtr<quor::PortBase> owner(port);
    const quor::CommsResult result =
        port->open(label(), endpoint, [&progress] { return !progress.isCancelled(); });
    // Must come before the result is checked, or else a cancelled attempt would be reported as a
    // display that can't be opened.
    progress.throwIfCancelled();
    if (quor::failed(result)) throw Error(Error::Code::NotOpen, port->openFailure());
    return std::make_unique<DriverV1>(owner, progress, patience);
}

// Looks the model up by the name in the record, then by the display type if the name is unknown.
// Both lookups may fail, which gives null.
DriverFactoryPtr DriverFactoryCard::find(const String& folder) {
    const std::optional<DeviceInfo> record = CardDriver::findRecord(folder);
    if (!record) return nullptr;
    const DriverInfo* model = findDriverInfoByName(record->model);
    if (!model) model = findDriverInfoByDisplayType(record->displayType);
    if (!model || model->takesCards == Support::No) return nullptr;
    return std::make_shared<DriverFactoryCard>(folder, *model, record->serialNumber);
}

// The base class gets the address of `model` and not a copy, so pass an entry that outlives the
// factory, as find() does with the result of its lookup. The folder also serves as the address of
// the device.
DriverFactoryCard::DriverFactoryCard(const String& folder, const DriverInfo& model, uint32_t serialNumber)
    : DriverFactory(&model, std::to_string(serialNumber), folder), folder(folder) {}

String DriverFactoryCard::linkText() const {
    return translate("Card %0").arg(quor::fileName(folder));
}

// Refuses a folder whose card is found to belong to another display. If find() returns null, there
// is nothing to compare, and the CardDriver is still made.
std::unique_ptr<Driver> DriverFactoryCard::openDriver(quor::WorkProgress& progress) const {
    // Another card with the same name may be mounted at this folder now.
    if (const DriverFactoryPtr present = find(folder); present && !isSameDevice(*present))
        throw Error(Error::Code::NotOpen,
                    translate("The card at '%0' now belongs to another display.").arg(folder));
    return std::make_unique<CardDriver>(folder, progress);
}

} // namespace Display
