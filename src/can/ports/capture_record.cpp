#include "can/ports/capture_record.h"

#include <boost/endian/conversion.hpp>

#include "can/ports/can_frame.h"
#include "framework/base/narrow_cast.h"

namespace quor::qcap {

namespace {

// The offsets of the fields.
constexpr size_t kindAt = 4, headerFormAt = 5, tagAt = 6, timeAt = 8, dataLengthAt = 16, dataAt = 20;
constexpr size_t lengthFieldSize = 4;

/// Returns the size of a header. The form is the index of the type in `RecordHead::Header`.
constexpr size_t headerSizeOfForm(size_t form) {
    return form == 0 ? 0 : form == 1 ? 4 : 16;
}

constexpr size_t recordLengthFor(size_t dataLength, size_t headerForm) {
    return (dataAt + dataLength + headerSizeOfForm(headerForm) + 3) / 4 * 4 + lengthFieldSize;
}

} // namespace

size_t appendCaptureRecord(std::vector<uint8_t>& buffer, const RecordHead& head,
                           std::span<const Bytes> pieces) {
    using namespace boost::endian;
    size_t dataLength = 0;
    for (const Bytes piece : pieces) dataLength += piece.size();
    const auto length = narrow_cast<uint32_t>(recordLengthFor(dataLength, head.header.index()));
    buffer.resize(buffer.size() + length);
    uint8_t* const record = buffer.data() + buffer.size() - length;

    store_little_u32(record, length);
    record[kindAt] = uint8_t(head.kind);
    record[headerFormAt] = uint8_t(head.header.index());
    store_little_u16(record + tagAt, head.tag);
    store_little_s64(record + timeAt, head.time);
    store_little_u32(record + dataLengthAt, uint32_t(dataLength));
    uint8_t* next = record + dataAt;
    for (const Bytes piece : pieces) next = std::copy(piece.begin(), piece.end(), next);
    if (const auto* word = std::get_if<1>(&head.header)) store_little_u32(next, *word);
    if (const auto* block = std::get_if<2>(&head.header)) std::ranges::copy(*block, next);
    store_little_u32(record + length - lengthFieldSize, length);
    return length;
}

std::optional<size_t> Record::lengthOf(Bytes bytes) {
    using boost::endian::load_little_u32;
    if (bytes.size() < lengthFieldSize) return std::nullopt;
    const size_t length = load_little_u32(bytes.data());
    if (length < shortestRecord || length % 4 != 0) return std::nullopt;
    if (bytes.size() >= dataAt &&
        recordLengthFor(load_little_u32(&bytes[dataLengthAt]), bytes[headerFormAt]) != length)
        return std::nullopt;
    const bool isWhole = length <= bytes.size();
    if (isWhole && load_little_u32(&bytes[length - lengthFieldSize]) != length) return std::nullopt;
    return length;
}

std::optional<Record> Record::read(Bytes bytes) {
    using namespace boost::endian;
    const auto length = lengthOf(bytes);
    if (!length || *length > bytes.size()) return std::nullopt;
    const uint8_t* const record = bytes.data();
    const size_t dataLength = load_little_u32(record + dataLengthAt);
    const uint8_t headerForm = record[headerFormAt];
    RecordHead head{load_little_s64(record + timeAt), RecordKind(record[kindAt]),
                    load_little_u16(record + tagAt)};
    const uint8_t* const header = record + dataAt + dataLength;
    if (headerForm == 1) head.header = load_little_u32(header);
    if (headerForm > 1) std::copy_n(header, headerSizeOfForm(headerForm), head.header.emplace<2>().begin());
    return Record{head, bytes.subspan(dataAt, dataLength), bytes.first(*length)};
}

std::optional<CanId> Record::canId() const {
    const auto* const word = std::get_if<uint32_t>(&head.header);
    if (!word || head.tag != frameTag) return std::nullopt;
    const CanId id = canIdOfIdentifierWord(*word);
    if (id.isNone() || (!id.isExtended() && id.number() > CanId::standardMask)) return std::nullopt;
    return id;
}

} // namespace quor::qcap
