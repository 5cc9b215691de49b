#pragma once

#include <string>
#include <string_view>

#include "can/ports/can_port.h"
#include "framework/base/enum_traits.h"

namespace quor {

enum class PortType : int32_t {
    None = -1,
    Com,
    Qsb,
    Usb,
    Simulator,
    Ftdi,
    Hid,
    PCan,
    Ethernet,
    ShiftecCan,
    DebugCan,
    XcpCan,
    KvaserCan,
    CanOverUdp,
    XcpTcp,
    XcpUdp,
    VectorCan,
};

template <>
const EnumTraits<PortType>& EnumTraits<PortType>::instance();

/// Identifies a channel of a CAN adapter, which may be unplugged.
struct CanPortID {
    String name = {}; ///< the name that the user sees
    PortType type = PortType::None;
    int dev = -1; ///< the number of the channel among those of its type

    // Only for CAN over UDP. An empty host stands for this computer, and remote port 0 for the usual port.
    std::string host = {};
    uint16_t remotePort = 0;
    uint16_t localPort = 0;

    bool isNone() const { return type == PortType::None; }
    /// True if both are the same channel. Their names don't matter.
    bool isSameChannel(const CanPortID& other) const;
    /// Returns all members as the XML element "port", which settings and scripts store.
    std::string identifier() const;
    /// Makes a closed port for the channel. Null for a type without CAN ports.
    CanPortPtr createPort() const;

    bool operator==(const CanPortID&) const = default;
};

/// Reads the XML that `identifier` returns. For any other text, the result's `isNone` is true.
CanPortID parseCanPortID(std::string_view identifier);

} // namespace quor
