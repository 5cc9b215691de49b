/*
 * Locates an item's recorded bytes and copies ranges of them to the caller. A read takes them from
 * memory if it can, or else from the file, through the caller's stream or the session.
 */
#include "logdata/stf/sample_bytes.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/store/ids.h"
#include "setup/store/store_values.h"

namespace qtr::stf {

std::optional<SampleBytes> SampleBytes::ofItem(Velmora5::ItemHandle item) {
    const auto size = Velmora5::findValue<uint32_t>(item, VID_DATA_SIZE);
    const Velmora5::ValueHandle stored = size ? VM5_valueHandle(item, VID_DATA) : nullptr;
    if (!stored) return std::nullopt;
    SampleBytes bytes;
    // The smaller size counts, so reads stay within the stored value even if the item states more.
    bytes.byteCount = std::min(*size, VM5_getValueSize(item, VID_DATA));
    bytes.loaded = reinterpret_cast<const char*>(VM5_getValuePtr(item, VID_DATA));
    bytes.session = VM5_getItemSession(item);
    bytes.stored = stored;
    return bytes;
}

void SampleBytes::read(Velmora5::StreamHandle stream, uint64_t offset, std::span<char> destination) const {
    // The subtraction can't wrap after the first test, whereas offset + size could. With 100
    // bytes, offset 90 allows up to 10.
    if (offset > byteCount || destination.size() > byteCount - offset)
        throw std::out_of_range("SampleBytes::read: past the end");
    if (destination.empty()) return;
    if (const char* const bytes = inMemory()) {
        std::memcpy(destination.data(), bytes + offset, destination.size());
        return;
    }
    const auto start = uint32_t(offset), length = uint32_t(destination.size()); // the size has 32 bits
    const uint32_t error = stream ? VM5_readStream(stream, stored, start, destination.data(), length)
                                  : VM5_readValue(session, stored, start, destination.data(), length);
    if (error != VM5_ERROR_NONE)
        throw quor::Exception(quor::translate("The samples can't be read from the log's file."));
}

} // namespace qtr::stf
