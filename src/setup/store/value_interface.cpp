/*
 * Implements typed reads and writes on top of the few virtual functions of ValueInterface. Reads
 * fetch the item with storeItem() and pass it to the helpers in Velmora5, while writes end in
 * setValue(), setUtf8() or deleteValue(), so that the derived class decides how a change is made.
 */
#include "setup/store/value_interface.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "setup/store/ids.h"
#include "setup/store/item_uuid.h"
#include "setup/store/store_items.h"

namespace {

constexpr uint32_t colourMask = 0xFFFFFF;

}

// Compares the size of the C++ type with the size that the VID prescribes, whether or not the item
// has the value.
void ValueInterface::requireSize(uint16_t vid, size_t size, const char* operation) {
    if (VM5_vidSize(vid, 0) == size) return;
    throw quor::InternalException(quor::String("ValueInterface::%0: incorrect sizeof").arg(operation));
}

bool ValueInterface::hasValue(uint16_t vid) const {
    return storeItem() && VM5_valueHandle(storeItem(), vid);
}

uint32_t ValueInterface::getValueSize(uint16_t vid) const {
    return storeItem() ? VM5_getValueSize(storeItem(), vid) : 0;
}

std::vector<uint16_t> ValueInterface::getValueList() const {
    return Velmora5::getValueList(storeItem());
}

// Fills the number from its first byte on and leaves the rest 0, so there is no sign extension:
// the two bytes FF FF give 65535, not -1. Bytes after the eighth are ignored.
uint64_t ValueInterface::getInteger(uint16_t vid) const {
    uint64_t number = 0;
    const Velmora5::StoredBytes bytes = getBytes(vid);
    std::copy_n(bytes.data(), std::min(bytes.size(), sizeof number), reinterpret_cast<char*>(&number));
    return number;
}

// Takes the number's first bytes in memory, which are its low ones on a little-endian machine:
// 0x1234 written to a one-byte VID stores 0x34.
bool ValueInterface::setInteger(uint16_t vid, uint64_t number) {
    const size_t size = std::min<size_t>(VM5_vidSize(vid, 0), sizeof number);
    return setValue(vid, {reinterpret_cast<const char*>(&number), size});
}

std::optional<quor::String> ValueInterface::findString(uint16_t vid) const {
    return Velmora5::findString(storeItem(), vid);
}

quor::String ValueInterface::getString(uint16_t vid) const {
    return Velmora5::getString(storeItem(), vid);
}

std::optional<std::string> ValueInterface::findUtf8String(uint16_t vid) const {
    return Velmora5::findUtf8String(storeItem(), vid);
}

std::string ValueInterface::getUtf8String(uint16_t vid) const {
    return Velmora5::getUtf8String(storeItem(), vid);
}

std::optional<std::string> ValueInterface::findRawString(uint16_t vid) const {
    return Velmora5::findRawString(storeItem(), vid);
}

// A missing value differs from an empty text, so an empty text is still written then. False can
// also mean that the text was already the same.
bool ValueInterface::changeString(uint16_t vid, const quor::String& text) {
    return findString(vid) != text && setString(vid, text);
}

Velmora5::StoredBytes ValueInterface::getBytes(uint16_t vid) const {
    return Velmora5::findBytes(storeItem(), vid).value_or(Velmora5::StoredBytes());
}

bool ValueInterface::setBytes(uint16_t vid, std::span<const char> bytes) {
    return bytes.empty() ? deleteValue(vid) : setValue(vid, bytes);
}

quor::Uuid ValueInterface::getUuid() const {
    return Velmora5::readUuid(storeItem()).value_or(quor::Uuid());
}

bool ValueInterface::setUuid(const quor::Uuid& uuid) {
    const std::string text = uuidText(uuid);
    // The size includes the terminating NUL, which c_str() provides.
    return setValue(VID_UUID_STR, {text.c_str(), text.size() + 1});
}

// The fallback becomes opaque too, whatever its alpha. A VID that doesn't have four bytes yields
// the fallback here, but makes setColour() throw.
quor::ColourRgba ValueInterface::getColour(uint16_t vid, quor::ColourRgba fallback) const {
    quor::ColourRgba colour = quor::ColourRgba::fromAbgr(getValueOr<uint32_t>(vid, fallback.abgr()));
    colour.alpha = 255;
    return colour;
}

bool ValueInterface::setColour(uint16_t vid, quor::ColourRgba colour) {
    return insertValueT<uint32_t>(vid, colour.abgr() & colourMask);
}
