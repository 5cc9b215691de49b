/*
 * Converts between an item's stored values and Variants, with valueKind() choosing the conversion
 * by VID in both directions. Reading gives an empty Variant for a missing value or an unknown
 * kind, and writing an empty Variant deletes the value.
 */
#include "setup/store/variant_value.h"

#include <vector>

#include "setup/store/value_interface.h"

using Velmora5::ValueKind;

namespace {

// Values of one or two bytes fit an int32_t without loss and stay non-negative, as getInteger()
// doesn't extend signs: FF FF becomes 65535.
quor::Variant integerVariant(uint64_t number, uint32_t size) {
    if (size <= sizeof(uint16_t)) return static_cast<int32_t>(number);
    if (size <= sizeof(uint32_t)) return static_cast<uint32_t>(number);
    return number;
}

std::vector<char> dataOf(const ValueInterface& item, uint16_t vid) {
    const Velmora5::StoredBytes bytes = item.getBytes(vid);
    return std::vector<char>(bytes.begin(), bytes.end());
}

} // namespace

quor::Variant getVariant(const ValueInterface& item, uint16_t vid) {
    // Has to come first: getInteger() would report a missing value as 0, and the Version case
    // dereferences its result without another check.
    if (!item.hasValue(vid)) return {};
    switch (Velmora5::valueKind(vid)) {
        case ValueKind::Flag:
            return item.getInteger(vid) != 0;
        case ValueKind::Integer:
            return integerVariant(item.getInteger(vid), VM5_vidSize(vid, 0));
        case ValueKind::Real:
            return item.getValueOr<double>(vid, 0);
        case ValueKind::Text:
            return item.getString(vid);
        case ValueKind::Version:
            return quor::String(*item.findRawString(vid));
        case ValueKind::Data:
            return dataOf(item, vid);
        case ValueKind::Unknown:
            break;
    }
    return {};
}

bool setVariant(ValueInterface& item, uint16_t vid, const quor::Variant& value) {
    if (value.isEmpty() || value.isNull()) return item.deleteValue(vid);
    switch (Velmora5::valueKind(vid)) {
        case ValueKind::Flag:
            return item.setInteger(vid, value.toBool());
        case ValueKind::Integer:
            // setInteger() keeps only as many bytes as the VID has, so 65537 written to a two-byte
            // VID becomes 1.
            return item.setInteger(vid, value.toUInt64());
        case ValueKind::Real:
            return item.insertValueT<double>(vid, value.toDouble());
        case ValueKind::Text:
        case ValueKind::Version:
            return item.setString(vid, value.toString());
        case ValueKind::Data:
            // A Variant that holds no bytes writes nothing and gives false.
            return value.bytes() && item.insertData(*value.bytes());
        case ValueKind::Unknown:
            break;
    }
    return false;
}
