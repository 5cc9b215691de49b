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

/// Names a channel of a CAN adapter, whether it is there or not.
struct CanPortID {
    String name = {}; ///< for the user
    PortType type = PortType::None;
    int dev = -1; ///< the channel, as its family counts

    // For CAN over UDP. Without a host it is this machine, and remote port 0 is the usual one.
    std::string host = {};
    uint16_t remotePort = 0;
    uint16_t localPort = 0;

    bool isNone() const { return type == PortType::None; }
    /// Whatever both are called.
    bool isSameChannel(const CanPortID& other) const;
    /// All of it as the XML element "port", as settings and scripts hold it.
    std::string identifier() const;
    /// A closed port; null for a type that has none here. Throws a narrow_cast_error for a channel that the
    /// family can't have.
    CanPortPtr createPort() const;

    bool operator==(const CanPortID&) const = default;
};

/// Reads an identifier. Any other text names none.
CanPortID parseCanPortID(std::string_view identifier);

} // namespace quor
