#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "framework/base/exception.h"
#include "store/velmora5.h"

// The items of calibration files.

namespace quorcom {

/// A calibration contains data that can't be stored in a file.
class StoreRefusal : public quor::Exception {
    using Exception::Exception;
};

/// Writes the data of a new item. All functions throw a StoreRefusal if the store refuses the data, or would
/// cut a text.
class ItemWriter {
  public:
    explicit ItemWriter(Velmora5::ItemHandle item) : item(item) {}

    ItemWriter append(uint16_t tid) const;
    const ItemWriter& text(uint16_t vid, const std::string& utf8) const;
    const ItemWriter& text(uint16_t vid, const quor::String& value) const {
        return text(vid, value.toUtf8());
    }
    /// Writes a number, cut to the size of the value's type.
    const ItemWriter& number(uint16_t vid, uint32_t value) const;
    const ItemWriter& bytes(uint16_t vid, std::string_view value) const;
    const ItemWriter& data(std::span<const char> block) const;
    const ItemWriter& data(const std::vector<uint8_t>& block) const {
        return data({reinterpret_cast<const char*>(block.data()), block.size()});
    }

  private:
    const ItemWriter& require(bool isWritten, uint16_t vid) const;

    Velmora5::ItemHandle item;
};

// An item that is null has no children and no data.

/// Returns the first child of a type, or null.
Velmora5::ItemHandle childOf(Velmora5::ItemHandle item, uint16_t tid);
uint32_t dataSizeOf(Velmora5::ItemHandle item);
/// Reads a part of the item's data, without loading all of it. Returns false if the data is too short.
bool readDataPiece(Velmora5::ItemHandle item, uint64_t offset, std::span<uint8_t> target);
std::string dataOf(Velmora5::ItemHandle item);

} // namespace quorcom
