#include "ecu/calibration/calibration_items.h"

#include "framework/base/translate.h"
#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"

namespace quorcom {

using Velmora5::ItemHandle;

ItemWriter ItemWriter::append(uint16_t tid) const {
    const ItemHandle child = Velmora5::appendItem(item, tid);
    if (!child)
        throw StoreRefusal(quor::translate("A calibration file cannot hold another %0 item")
                               .arg(quor::String(idName(IdFamily::TID, tid))));
    return ItemWriter(child);
}

const ItemWriter& ItemWriter::require(bool isWritten, uint16_t vid) const {
    if (!isWritten)
        throw StoreRefusal(quor::translate("A calibration file cannot hold the %0 value of \"%1\"")
                               .arg(quor::String(idName(IdFamily::VID, vid)))
                               .arg(Velmora5::getString(item, VID_NAME)));
    return *this;
}

const ItemWriter& ItemWriter::text(uint16_t vid, const std::string& utf8) const {
    return require(VM5_setUtf8(item, vid, utf8.c_str()) == VM5_ERROR_NONE, vid);
}

const ItemWriter& ItemWriter::number(uint16_t vid, uint32_t value) const {
    return require(Velmora5::setValueT<uint32_t>(item, vid, value), vid);
}

const ItemWriter& ItemWriter::bytes(uint16_t vid, std::string_view value) const {
    return require(Velmora5::writeBytes(item, vid, value.data(), uint32_t(value.size())), vid);
}

const ItemWriter& ItemWriter::data(std::span<const char> block) const {
    return require(Velmora5::insertData(item, block), VID_DATA);
}

ItemHandle childOf(ItemHandle item, uint16_t tid) {
    return Velmora5::ItemIterator(item, tid).next();
}

uint32_t dataSizeOf(ItemHandle item) {
    return item && VM5_valueHandle(item, VID_DATA) ? VM5_getValueSize(item, VID_DATA) : 0;
}

bool readDataPiece(ItemHandle item, uint64_t offset, std::span<uint8_t> target) {
    if (target.empty()) return true;
    return offset + target.size() <= dataSizeOf(item) &&
           VM5_readValue(nullptr, VM5_valueHandle(item, VID_DATA), uint32_t(offset), target.data(),
                         uint32_t(target.size())) == VM5_ERROR_NONE;
}

std::string dataOf(ItemHandle item) {
    std::string data(dataSizeOf(item), '\0');
    readDataPiece(item, 0, {reinterpret_cast<uint8_t*>(data.data()), data.size()});
    return data;
}

} // namespace quorcom
