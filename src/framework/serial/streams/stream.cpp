/*
 * Builds numbers, strings, padding and copies on the virtual functions read, write, size and tell,
 * which a concrete stream supplies. Numbers pass through a buffer of eight bytes, filled or read
 * with shifts, so their byte order doesn't depend on the machine. Zeros and copies go in parts of
 * limited size, however large the count is.
 */
#include "framework/serial/streams/stream.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <limits>

#include "framework/base/translate.h"

namespace quor {

std::unique_ptr<Stream> Stream::clone() const {
    throw Exception(translate("Stream clone not implemented"));
}

std::int64_t Stream::target(std::int64_t offset, Origin origin) const {
    const std::int64_t base = origin == Origin::Start ? 0 : origin == Origin::Current ? tell() : size();
    // Compares before adding, because the sum could overflow. With base 10, offset -11 fails and
    // gives -1.
    const bool exists = offset >= -base && offset <= std::numeric_limits<std::int64_t>::max() - base;
    return exists ? base + offset : -1;
}

void Stream::readNumber(std::uint64_t& value, int bytes) {
    std::array<unsigned char, 8> buffer;
    read(buffer.data(), bytes);
    // The value must be zero at first, since bits are only added. The bytes 34 12 (hex) give
    // 0x1234.
    for (int i = 0; i < bytes; ++i) value |= std::uint64_t(buffer[i]) << (8 * i);
}

void Stream::writeNumber(std::uint64_t value, int bytes) {
    std::array<unsigned char, 8> buffer;
    for (int i = 0; i < bytes; ++i) buffer[i] = static_cast<unsigned char>(value >> (8 * i));
    write(buffer.data(), bytes);
}

void Stream::writeU16BigEndian(std::uint16_t value) {
    // 0x1234 becomes 0x3412, whose little-endian bytes are 12 34.
    writeValue(std::uint16_t(value << 8 | value >> 8));
}

std::string Stream::readSizedString(std::uint32_t length) {
    if (length > size() - tell())
        throw EReadError(translate("Failed to read from stream: End of stream"), ENODATA);
    std::string text(length, '\0');
    read(text.data(), length);
    return text;
}

std::string Stream::readRest() {
    // A position beyond the end would give a negative length, which would turn into a huge size.
    std::string bytes(std::size_t(std::max<std::int64_t>(size() - tell(), 0)), '\0');
    read(bytes.data(), std::int64_t(bytes.size()));
    return bytes;
}

void Stream::writeZeros(std::uint64_t count) {
    static constexpr std::array<char, 256> zeros = {};
    while (count > 0) {
        const auto part = std::min<std::uint64_t>(count, zeros.size());
        write(zeros.data(), std::int64_t(part));
        count -= part;
    }
}

void Stream::copyFrom(Stream& source, std::uint64_t count) {
    std::array<char, 8192> buffer;
    // If a read or write throws midway, the parts before it stay copied.
    while (count > 0) {
        const auto part = std::min<std::uint64_t>(count, buffer.size());
        source.read(buffer.data(), std::int64_t(part));
        write(buffer.data(), std::int64_t(part));
        count -= part;
    }
}

} // namespace quor
