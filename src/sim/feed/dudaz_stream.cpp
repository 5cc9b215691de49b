/*
 * Encodes values as a byte stream of type 1 or 3; another type gives an empty stream. Both place
 * 16-bit values by their position, high byte first. Type 1 ends with the byte count, three fixed
 * bytes and a sum, while type 3 has a header in front and a CRC at the end.
 */
#include "sim/feed/dudaz_stream.h"

#include <boost/crc.hpp>
#include <boost/endian/conversion.hpp>
#include <numeric>

#include "framework/base/narrow_cast.h"

namespace {

void appendDudazValues(std::vector<uint8_t>& stream, std::span<const DudazValue> values) {
    const size_t first = stream.size();
    // Positions without a value stay 0. If a position is repeated, its last value counts.
    stream.resize(first + 2 * values.size());
    for (const auto [position, value] : values)
        if (position < values.size()) boost::endian::store_big_u16(&stream[first + 2 * position], value);
}

} // namespace

std::vector<uint8_t> encodeDudazStream(uint8_t type, std::span<const DudazValue> values) {
    const auto byteCount = quor::narrow_cast<uint8_t>(2 * values.size());
    std::vector<uint8_t> stream;
    if (type == 1) {
        appendDudazValues(stream, values);
        stream.insert(stream.end(), {byteCount, 0xFC, 0xFB, 0xFA});
        // Sums up all bytes so far, modulo 256.
        stream.push_back(uint8_t(std::accumulate(stream.begin(), stream.end(), 0)));
    } else if (type == 3) {
        stream = {0x82, 0x81, 0x80, uint8_t(values.size())};
        appendDudazValues(stream, values);
        boost::crc_32_type crc;
        crc.process_bytes(stream.data(), stream.size());
        for (const int shift : {24, 16, 8, 0}) stream.push_back(uint8_t(crc.checksum() >> shift));
    }
    return stream;
}
