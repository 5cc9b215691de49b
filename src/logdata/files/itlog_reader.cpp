/*
 * Parses the header of an ITLog file, works out which records are valid and when they were
 * recorded, and then serves bytes and samples by record number. The constructor's steps depend on
 * each other: the header gives the record size and the time channels, which are needed to drop the
 * unwritten end, and only the records that are left go to the clock. Afterwards the reading
 * methods change no members. What they change is in the caller's `Block` and in a copy of the
 * stream, which is what lets threads share a reader.
 */
#include "logdata/files/itlog_reader.h"

#include <algorithm>
#include <limits>
#include <optional>

#include <boost/endian/conversion.hpp>

#include "framework/base/string_list.h"

namespace qtr {

using quor::String;

namespace {

constexpr std::string_view bigEndianMagic = "EL-L", littleEndianMagic = "L-LE";
constexpr uint32_t itlogVersion = 0x204;
constexpr size_t blockSize = 1024 * 1024;

// Values are taken from the stream as little-endian, so only a big-endian file needs its bytes
// reversed. `writeNumber` does the same in the other direction.
template <class Number>
Number readNumber(quor::Stream& stream, bool isBigEndian) {
    const auto number = stream.readValue<Number>();
    return isBigEndian ? boost::endian::endian_reverse(number) : number;
}

template <class Number>
void writeNumber(quor::Stream& stream, bool isBigEndian, Number number) {
    stream.writeValue(isBigEndian ? boost::endian::endian_reverse(number) : number);
}

std::string readShortString(quor::Stream& stream) {
    return stream.readSizedString(stream.readValue<uint8_t>());
}

// The length has to fit in one byte, so the text may have at most 255 characters. Texts from
// `readShortString` always do.
void writeShortString(quor::Stream& stream, const std::string& text) {
    stream.writeValue(uint8_t(text.size()));
    stream.write(text);
}

void throwIfStopped(const std::stop_token& stop) {
    if (stop.stop_requested()) throw quor::OperationAbortedException();
}

} // namespace

// "Engine Speed [rpm]" is split into "Engine Speed " and "rpm]", which become the name "Engine
// Speed" and the unit "rpm". A channel called "TimeHigh" without a bracket is an ordinary one.
ITLogHeader::Channel::Channel(std::string nameInFile) : fullName(std::move(nameInFile)) {
    const quor::StringList parts = quor::split(String(fullName), "[");
    if (!parts.empty()) name = String::fromTrimmed(parts[0]);
    if (parts.size() > 1) unit = String::fromTrimmed(parts[1].BeforeFirst(']'));
    const bool hasUnit = fullName.find('[') != fullName.npos;
    isTimeHigh = hasUnit && name == "TimeHigh";
    isTimeLow = hasUnit && name == "TimeLow";
}

ITLogHeader ITLogHeader::read(quor::Stream& stream) {
    ITLogHeader header;
    const std::string magic = stream.readSizedString(4);
    if (magic != bigEndianMagic && magic != littleEndianMagic)
        throw quor::Exception("unrecognised file type");
    header.isBigEndian = magic == bigEndianMagic;
    const auto version = readNumber<uint32_t>(stream, header.isBigEndian);
    const auto channelCount = readNumber<uint16_t>(stream, header.isBigEndian);
    header.word = readNumber<uint16_t>(stream, header.isBigEndian);
    if (version != itlogVersion) throw quor::Exception("Unrecognised ITLOG version");
    for (int channel = 0; channel < channelCount; ++channel)
        header.channels.emplace_back(readShortString(stream));
    header.trailer = readShortString(stream);
    return header;
}

void ITLogHeader::write(quor::Stream& stream) const {
    stream.write(std::string(isBigEndian ? bigEndianMagic : littleEndianMagic));
    writeNumber(stream, isBigEndian, itlogVersion);
    writeNumber(stream, isBigEndian, uint16_t(channels.size()));
    writeNumber(stream, isBigEndian, word);
    for (const Channel& channel : channels) writeShortString(stream, channel.fullName);
    writeShortString(stream, trailer);
}

ITLogReader::ITLogReader(const String& path, const std::stop_token& stop)
    : stream(path, quor::FileMode::Read | quor::FileMode::ShareAll), fileHeader(ITLogHeader::read(stream)) {
    dataStart = stream.tell();
    std::optional<size_t> high, low;
    for (size_t channel = 0; channel < fileHeader.channels.size(); ++channel) {
        if (fileHeader.channels[channel].isTimeHigh) high = channel;
        if (fileHeader.channels[channel].isTimeLow) low = channel;
    }
    // With both channels present, a record has at least 8 bytes, so the divisions by `recordSize`
    // below can't be by zero.
    if (!high || !low) throw quor::Exception("Failed to find time channels");
    timeHigh = 4 * *high;
    timeLow = 4 * *low;
    // An incomplete record at the end is ignored: with records of 8 bytes, 20 bytes of data give 2
    // records.
    records = uint64_t(std::max<int64_t>(stream.size() - dataStart, 0)) / recordSize();
    if (records == 0) throw quor::Exception("file has no data");
    dropUnwrittenEnd(stop);
    readClock(stop);
    lastTime = clock.timeOf(records - 1, stampOf(records - 1));
}

/// Ignores unwritten records at the end. If a logger loses its power, it leaves records that are filled with
/// zeros or ones.
void ITLogReader::dropUnwrittenEnd(const std::stop_token& stop) {
    const uint64_t countAtOnce = std::max<size_t>(blockSize / recordSize(), 1);
    for (bool isWritten = false; !isWritten && records > 1;) {
        throwIfStopped(stop);
        Block block;
        const uint64_t first = records - std::min(records, countAtOnce);
        const uint8_t* const bytes = recordsFrom(first, block).data();
        // Goes backwards and subtracts 1 for an unwritten record, but 0 for the first written one,
        // which ends both loops. With 5 records of which the last 2 are zeros, `records` goes from
        // 5 to 3. The first record is kept in any case.
        for (; !isWritten && records > std::max<uint64_t>(first, 1); records -= !isWritten) {
            const uint64_t stamp = stampIn(bytes + (records - 1 - first) * recordSize());
            isWritten = stamp != 0 && stamp != std::numeric_limits<uint64_t>::max();
        }
    }
}

void ITLogReader::readClock(const std::stop_token& stop) {
    Block block;
    // Each step continues after the block just read, so the clock gets every stamp exactly once
    // and in order. It numbers the records itself, so a gap or a repetition would shift all later
    // settings.
    for (uint64_t record = 0; record < records; record = block.first + block.count) {
        throwIfStopped(stop);
        const std::span<const uint8_t> bytes = recordsFrom(record, block);
        for (size_t place = 0; place < bytes.size(); place += recordSize()) clock.add(stampIn(&bytes[place]));
    }
    records = clock.recordCount();
}

void ITLogReader::readAt(uint64_t record, size_t offset, void* bytes, size_t count) const {
    quor::FileStream own = stream; // each thread needs its own position
    own.seek(dataStart + int64_t(record * recordSize() + offset));
    own.read(bytes, int64_t(count));
}

uint32_t ITLogReader::wordAt(const uint8_t* bytes) const {
    return fileHeader.isBigEndian ? boost::endian::load_big_u32(bytes)
                                  : boost::endian::load_little_u32(bytes);
}

// Reads just the two halves of the stamp instead of a block, which suits the scattered records
// that `findRecord` visits.
uint64_t ITLogReader::stampOf(uint64_t record) const {
    uint8_t high[4], low[4];
    readAt(record, timeHigh, high, sizeof high);
    readAt(record, timeLow, low, sizeof low);
    return uint64_t(wordAt(high)) << 32 | wordAt(low);
}

LogTime ITLogReader::timeOf(uint64_t record) const {
    return record < records ? clock.timeOf(record, stampOf(record)) : lastTime;
}

uint64_t ITLogReader::findRecord(LogTime time) const {
    if (time > lastTime) return records;
    uint64_t found = 0;
    // The result lies from `found` up to, but not including, `later`. This relies on times that
    // never decrease. For the times 0, 10, 20 and 30 and the time 25, record 2 is tried and
    // becomes `found`, then record 3 becomes `later`, and 2 is returned. Of several records with
    // the same time, the last is found.
    for (uint64_t later = records; later - found > 1;) {
        const uint64_t middle = found + (later - found) / 2;
        (timeOf(middle) <= time ? found : later) = middle;
    }
    return found;
}

std::span<const uint8_t> ITLogReader::recordsFrom(uint64_t record, Block& block) const {
    // A new block has the count 0, so it is always filled. With 100 channels, a record has 400
    // bytes and a block up to 2621 records.
    if (record < block.first || record - block.first >= block.count) {
        const uint64_t count =
            std::min<uint64_t>(std::max<size_t>(blockSize / recordSize(), 1), records - record);
        block.count = 0; // in case that reading fails
        block.bytes.resize(count * recordSize());
        readAt(record, 0, block.bytes.data(), block.bytes.size());
        block.first = record;
        block.count = count;
    }
    // The span points into the block, so it is valid only until the block is filled again.
    return std::span(block.bytes).subspan((record - block.first) * recordSize());
}

size_t ITLogReader::readSamples(size_t channel, SampleBlock& samples, uint64_t first, Block& block) const {
    // If `first` is at or after the end, the count is 0 and nothing is read.
    const size_t count = std::min<uint64_t>(samples.size(), records - std::min(first, records));
    const quor::TaggedNumber::Tag type = fileHeader.channels[channel].sampleType();
    for (size_t done = 0; done < count;) {
        const std::span<const uint8_t> rest = recordsFrom(first + done, block);
        // The block may end before the request does, or hold more records than are wanted. The
        // outer loop then fetches the next block, or stops at `count`.
        const size_t end = std::min(count, done + rest.size() / recordSize());
        for (const uint8_t* record = rest.data(); done < end; ++done, record += recordSize()) {
            const uint32_t word = wordAt(record + 4 * channel);
            // Raw samples are stored as little-endian whatever the file's byte order is. Cells get
            // the same 32 bits, tagged as an integer for the time channels and as a float for the
            // others.
            if (samples.hasRaw())
                boost::endian::store_little_u32(&samples.raw[4 * done], word);
            else
                samples.cells[done] = {word, type};
            if (!samples.times.empty()) samples.times[done] = timeIn(record, first + done);
        }
    }
    return count;
}

} // namespace qtr
