/*
 * Reads and writes the serial numbers that a setup is restricted to. Reading prefers the list and
 * falls back to the single value. Writing removes the old lists first, then sets or deletes the
 * value, and adds a list only for two or more numbers.
 */
#include "setup/model/serial_restriction.h"

#include <boost/endian/conversion.hpp>

#include "setup/model/setup.h"

// A single serial number is stored as a value. If there are several, the value holds the first one, and a
// list next to it holds all.

namespace {

SetupItemAdaptor findList(const SetupItemAdaptor& infoItem) {
    // Other arrays may use the same item type, so the list is recognized by the value ID that it
    // names.
    for (const SetupItemAdaptor list : infoItem.childRange(TID_ARRAY))
        if (list.getValueOr<uint16_t>(VID_VID, 0) == VID_SERIAL_NUMBER_RESTRICTION) return list;
    return {};
}

std::vector<uint32_t> readList(const SetupItemAdaptor& list) {
    const Velmora5::StoredBytes bytes = list.getBytes(VID_DATA);
    std::vector<uint32_t> serials;
    // Each number takes four bytes, the lowest first, on any platform. An incomplete number at the
    // end is ignored, so 10 bytes give two numbers.
    for (size_t at = 0; at + sizeof(uint32_t) <= bytes.size(); at += sizeof(uint32_t))
        serials.push_back(boost::endian::load_little_u32(reinterpret_cast<const unsigned char*>(&bytes[at])));
    return serials;
}

void appendList(SetupItemAdaptor infoItem, std::span<const uint32_t> serials) {
    std::vector<char> bytes(serials.size() * sizeof(uint32_t));
    for (size_t index = 0; index < serials.size(); ++index)
        boost::endian::store_little_u32(reinterpret_cast<unsigned char*>(&bytes[index * sizeof(uint32_t)]),
                                        serials[index]);
    SetupItemAdaptor list = infoItem.appendItem(TID_ARRAY);
    list.insertValueT<uint16_t>(VID_VID, VID_SERIAL_NUMBER_RESTRICTION);
    list.insertData(bytes);
}

} // namespace

std::vector<uint32_t> serialNumbers(const Setup& setup) {
    return serialNumbers(SetupItemAdaptor(setup.getInfoItem().get()));
}

std::vector<uint32_t> serialNumbers(const SetupItemAdaptor& infoItem) {
    if (const SetupItemAdaptor list = findList(infoItem)) return readList(list);
    const std::optional<uint32_t> serial = infoItem.getValueTP<uint32_t>(VID_SERIAL_NUMBER_RESTRICTION);
    return serial ? std::vector{*serial} : std::vector<uint32_t>();
}

// All old lists must go, even when one number or none is stored, as serialNumbers would otherwise
// still prefer a list to the value.
void storeSerialRestriction(SetupItemAdaptor infoItem, std::span<const uint32_t> serials) {
    while (SetupItemAdaptor list = findList(infoItem)) list.remove();
    if (serials.empty()) {
        infoItem.deleteValue(VID_SERIAL_NUMBER_RESTRICTION);
        return;
    }
    infoItem.insertValueT<uint32_t>(VID_SERIAL_NUMBER_RESTRICTION, serials.front());
    if (serials.size() > 1) appendList(infoItem, serials);
}
