#include "can/database/protected_can_file.h"

#include <algorithm>

#include "framework/services/files.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

namespace {

/// Returns the key for a byte of the text. The file holds `byte ^ key` as 16 bits, in little-endian order.
uint16_t scramblingKey(size_t position) {
    const uint32_t mixed = uint32_t(position + 1) * 0x9E3779B1;
    return uint16_t((mixed ^ mixed >> 15) * 0x85EBCA6B >> 16);
}

std::string scrambled(std::string_view text) {
    std::string units;
    for (size_t position = 0; position < text.size(); ++position) {
        const unsigned unit = uint8_t(text[position]) ^ scramblingKey(position);
        units += {char(unit), char(unit >> 8)};
    }
    return units;
}

std::string unscrambled(std::string_view units) {
    std::string text;
    for (size_t position = 0; position < units.size() / 2; ++position)
        text += char(uint8_t(units[2 * position]) ^ scramblingKey(position));
    return text;
}

} // namespace

std::optional<std::string> readProtectedCanFile(std::string_view bytes) {
    Velmora5::Session session;
    if (session.openBytes(bytes) != 0) return std::nullopt;
    const SetupItemAdaptor item = SetupItemAdaptor(session.root()).getItem(TID_KLX_PROTECTED_CAN, 0);
    const Velmora5::StoredBytes data = item.getBytes(VID_DATA);
    const size_t size = item.hasValue(VID_DATA_SIZE) ? item.getInteger(VID_DATA_SIZE) : data.size();
    std::string text = unscrambled({data.data(), std::min(size, data.size())});
    return text.empty() ? std::nullopt : std::optional(std::move(text));
}

void writeProtectedCanFile(const quor::String& path, std::string_view dbcText) {
    const Velmora5::Session session;
    SetupItemAdaptor(session.root()).appendItem(TID_KLX_PROTECTED_CAN).insertData(scrambled(dbcText));
    const std::vector<char> bytes = session.toBytes();
    quor::writeFileBytes(path, {bytes.data(), bytes.size()});
}
