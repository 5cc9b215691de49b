#include "devices/links/ethernet_presence_info.h"

#include <string_view>

#include <boost/endian/conversion.hpp>

namespace quor {

std::string EthernetPresenceInfo::text(size_t offset, size_t width) const {
    constexpr const char* whiteSpace = " \t\n\v\f\r";
    std::string_view field =
        std::string_view(reinterpret_cast<const char*>(reply.data()), reply.size()).substr(offset, width);
    field = field.substr(0, field.find('\0'));
    const size_t first = field.find_first_not_of(whiteSpace);
    if (first == field.npos) return {};
    return std::string(field.substr(first, field.find_last_not_of(whiteSpace) + 1 - first));
}

std::string EthernetPresenceInfo::deviceKey() const {
    constexpr size_t numberAt = 64, textAt = 68, textWidth = 16;
    if (reply[textAt] != 0) return text(textAt, textWidth);
    return std::to_string(boost::endian::load_little_u32(&reply[numberAt]));
}

} // namespace quor
