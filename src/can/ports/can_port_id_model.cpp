/*
 * Collects the channels of the supported adapter families into one list of IDs, and offers that
 * list as a table. The order is fixed: PEAK, Kvaser, Shiftec, then CAN over UDP.
 */
#include "can/ports/can_port_id_model.h"

#include "can/ports/can_interface_port.h"
#include "can/ports/shiftec_can_port.h"
#include "framework/base/translate.h"

namespace quor {

std::vector<CanPortID> listCanPorts(const CanPortExclusions& exclusions) {
    std::vector<CanPortID> ports;
    for (const CanChannel& channel : listCanChannels(CanAdapterFamily::Peak))
        ports.push_back({channel.name, PortType::PCan, channel.number});
    for (const CanChannel& channel : listCanChannels(CanAdapterFamily::Kvaser))
        if (!channel.interface.isVirtual || !exclusions.virtualKvaser)
            ports.push_back({channel.name, PortType::KvaserCan, channel.number});
    for (const FtdiDevice& adapter : ShiftecCanPort::listAdapters())
        ports.push_back({adapter.description, PortType::ShiftecCan, int(adapter.index)});
    // Added without any search, so the list is never empty. Host and ports keep their defaults,
    // which `createPort` replaces where necessary.
    ports.push_back({translate("CAN over UDP"), PortType::CanOverUdp, 0});
    return ports;
}

String unsupportedCanAdaptersText() {
    return translate("Vector adapters are not listed: they have no driver for Linux.");
}

CanPortIDModel::CanPortIDModel() {
    auto& column = traits().columns.emplace_back();
    column.text = translate("CAN Port");
    column.textGetter = [](const CanPortID& port) { return port.name; };
}

// Unreadable text becomes an ID of type `None`. `listCanPorts` returns no such ID, so the search
// then finds nothing.
CanPortID CanPortIDModel::find(std::string_view identifier) const {
    const CanPortID wanted = parseCanPortID(identifier);
    for (const CanPortID& port : rows())
        if (port.isSameChannel(wanted)) return port;
    return {};
}

} // namespace quor
