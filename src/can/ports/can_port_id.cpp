/*
 * Converts a channel's ID to XML and back, and makes the port that belongs to it. One function
 * describes the XML for both directions, and the archive's mode decides whether it reads or
 * writes, so `identifier` and `parseCanPortID` stay in step. The table of type names belongs to
 * this format.
 */
#include "can/ports/can_port_id.h"

#include "can/ports/can_interface_port.h"
#include "can/ports/can_port_udp.h"
#include "can/ports/shiftec_can_port.h"
#include "framework/base/narrow_cast.h"
#include "framework/serial/xml/archive_xml_doc.h"

namespace quor {

// The names are part of stored settings and scripts. Changing one would make IDs stored under it
// unreadable, whereas a further name for the same type keeps them readable.
template <>
const EnumTraits<PortType>& EnumTraits<PortType>::instance() {
    // Built at the first call. C++ guarantees that this happens once, even if several threads call
    // at the same time.
    static const EnumTraits traits(PortType::None, {{PortType::None, ""},
                                                    {PortType::Com, "COM"},
                                                    // Two older names, which are only read.
                                                    {PortType::Qsb, "ZSB"},
                                                    {PortType::Qsb, "RUD"},
                                                    {PortType::Qsb, "QSB"},
                                                    {PortType::Usb, "USB"},
                                                    {PortType::Simulator, "Simulator"},
                                                    {PortType::Ftdi, "FTDI"},
                                                    {PortType::Hid, "HID"},
                                                    {PortType::PCan, "PCAN"},
                                                    {PortType::Ethernet, "Ethernet"},
                                                    {PortType::ShiftecCan, "ShiftecCAN"},
                                                    {PortType::DebugCan, "DebugCAN"},
                                                    {PortType::XcpCan, "XcpCAN"},
                                                    {PortType::KvaserCan, "KvaserCAN"},
                                                    {PortType::VectorCan, "VectorCAN"},
                                                    {PortType::CanOverUdp, "zCAN_UDP"},
                                                    {PortType::XcpTcp, "XcpTCP"},
                                                    {PortType::XcpUdp, "XcpUDP"}});
    return traits;
}

namespace {

// Reads or writes `id`, depending on the archive's mode. Returns false and leaves `id` alone if
// there is no "port" element.
bool serializePortId(Archive& archive, CanPortID& id) {
    const ArchiveScope element("port", archive);
    if (!element) return false;
    archive.serializeAttribute("name", id.name);
    archive.serializeAttribute("type", id.type);
    // If "dev" is missing when reading, the number is taken from "ndev".
    if (!archive.serializeAttribute("dev", id.dev)) archive.serializeAttribute("ndev", id.dev);
    // When reading, this tests the type that was read just above, so the type has to come first.
    // Other types keep the defaults for these members.
    if (id.type == PortType::CanOverUdp) {
        archive.serializeAttribute("host", id.host);
        archive.serializeAttribute("remote_port", id.remotePort);
        archive.serializeAttribute("local_port", id.localPort);
    }
    return true;
}

} // namespace

// Unlike `==`, this skips the name. For adapters the type and `dev` decide; the last three members
// tell apart the UDP ports, which `listCanPorts` gives the same `dev`, 0.
bool CanPortID::isSameChannel(const CanPortID& other) const {
    return type == other.type && dev == other.dev && host == other.host && remotePort == other.remotePort &&
           localPort == other.localPort;
}

std::string CanPortID::identifier() const {
    ArchiveXmlDoc archive(ArchiveMode::Store);
    // A copy, because `serializePortId` needs an ID it can change, for the sake of reading.
    CanPortID stored = *this;
    serializePortId(archive, stored);
    return archive.toStdString();
}

CanPortPtr CanPortID::createPort() const {
    switch (type) {
        case PortType::PCan:
            return new CanInterfacePort(CanAdapterFamily::Peak, narrow_cast<uint8_t>(dev));
        case PortType::KvaserCan:
            return new CanInterfacePort(CanAdapterFamily::Kvaser, narrow_cast<uint8_t>(dev));
        case PortType::ShiftecCan:
            return new ShiftecCanPort(uint32_t(dev));
        case PortType::CanOverUdp:
            // Replaces an empty host and remote port 0 by the defaults; the local port is passed
            // on unchanged, even if it is 0.
            return new CanPortUDP(host.empty() ? "localhost" : host,
                                  remotePort != 0 ? remotePort : CanPortUDP::usualRemotePort, localPort);
        // Also reached for `VectorCan` and for types such as `Com`, so callers must be ready for
        // null.
        default:
            return nullptr;
    }
}

// Reading fills a local ID. If an exception interrupts it, the half-read values are dropped, and
// the caller gets the default ID, as it does for XML without a "port" element.
CanPortID parseCanPortID(std::string_view identifier) {
    try {
        ArchiveXmlDoc archive(ArchiveMode::Load);
        archive.parseBytes(identifier);
        CanPortID id;
        if (serializePortId(archive, id)) return id;
    } catch (const std::exception&) {
        // The text isn't XML. Callers may pass the name of a port, too.
    }
    return {};
}

} // namespace quor
