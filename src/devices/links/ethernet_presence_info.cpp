/*
 * Reads text fields from a display's reply and derives the key by which the discovery service
 * recognizes it.
 */
#include "devices/links/ethernet_presence_info.h"

#include <string_view>

#include <boost/endian/conversion.hpp>

#include "devices/display_commands.h"

namespace quor {

std::string EthernetPresenceInfo::text(size_t offset, size_t width) const {
    const std::string_view bytes(reinterpret_cast<const char*>(reply.data()), reply.size());
    return Display::trimmedText(bytes.substr(offset, width));
}

std::string EthernetPresenceInfo::deviceKey() const {
    constexpr size_t numberAt = 64, textAt = 68, textWidth = 16;
    // The text wins unless its first byte is 0. Otherwise the bytes 39 30 00 00 (hexadecimal) at
    // 64 give "12345".
    if (reply[textAt] != 0) return text(textAt, textWidth);
    return std::to_string(boost::endian::load_little_u32(&reply[numberAt]));
}

} // namespace quor
