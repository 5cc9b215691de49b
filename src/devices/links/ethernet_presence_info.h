#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <string>

namespace quor {

// Displays listen at this UDP port. They answer the request with a datagram that begins with the tag.
constexpr uint16_t discoveryPort = 37372;
constexpr std::array<uint8_t, 24> discoveryRequest = {'D',  'I',  'S',  'C',  'O',  'V',  'E',  'R',
                                                      0x6B, 0x1E, 0x93, 0xD4, 0x27, 0xA8, 0x4C, 0x51,
                                                      0x9F, 0x02, 0xE7, 0x3A, 0xC5, 0x60, 0x8D, 0xB9};
constexpr std::array<uint8_t, 24> presenceTag = {'P',  'R',  'E',  'S',  'E',  'N',  'C',  'E',
                                                 0xC2, 0x74, 0x0D, 0x5F, 0xB1, 0x39, 0x46, 0xE8,
                                                 0xA3, 0x5C, 0x18, 0xF6, 0x4B, 0x97, 0x2E, 0x70};

/// A display's answer to the request.
struct EthernetPresenceInfo {
    std::array<uint8_t, 100> reply = {}; ///< the beginning of the datagram
    std::string address;                 ///< the sender's address, for example "192.168.0.1"
    uint16_t port = 0;
    std::chrono::milliseconds time{}; ///< when the reply came, since the discovery service was created

    /// Returns the text of a field in the reply, without white space around it.
    std::string text(size_t offset, size_t width) const;
    /// Returns the serial number.
    std::string deviceKey() const;
    /// True if the replies are the same, apart from their times.
    bool isSameReply(const EthernetPresenceInfo& other) const {
        return reply == other.reply && address == other.address && port == other.port;
    }
};

} // namespace quor
