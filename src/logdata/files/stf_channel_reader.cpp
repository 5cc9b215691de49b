/*
 * Fills sample blocks from a log's bytes, and translates between times and sample indexes. If the
 * session is streamed, a read leases a stream from the pool, so that threads can read side by
 * side; threads whose stream has no handle take turns instead. Sources with a time source get
 * their times from it, the others by counting periods from the start time. Streamed reading begins
 * only after restart has looked at the open session.
 */
#include "logdata/files/stf_channel_reader.h"

#include <algorithm>
#include <boost/endian/conversion.hpp>
#include <cstring>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "logdata/channels/sample_block.h"

namespace qtr {

using quor::TaggedNumber;
using quor::translate;
using stf::Source;

namespace {

template <class Word>
void reverseWords(std::span<char> bytes) {
    // The size must be a multiple of the word size. The words are copied out and back because a
    // span of chars needn't be aligned for them.
    for (size_t at = 0; at < bytes.size(); at += sizeof(Word)) {
        Word word;
        std::memcpy(&word, &bytes[at], sizeof word);
        word = boost::endian::endian_reverse(word);
        std::memcpy(&bytes[at], &word, sizeof word);
    }
}

/// Reverses the bytes of each sample. Blocks are little-endian, but most logs aren't.
void reverseSamples(std::span<char> bytes, size_t width) {
    if (width == 2) return reverseWords<uint16_t>(bytes);
    if (width == 4) return reverseWords<uint32_t>(bytes);
    if (width == 8) return reverseWords<uint64_t>(bytes);
    // Handles the remaining widths, so with width 3 the bytes 1 2 3 become 3 2 1. A width of 0
    // would never end the loop; readBytes calls this only for widths above 1.
    for (size_t at = 0; at < bytes.size(); at += width)
        std::reverse(bytes.begin() + ptrdiff_t(at), bytes.begin() + ptrdiff_t(at + width));
}

void readBytes(const Source& source, uint64_t first, std::span<char> bytes, Velmora5::StreamHandle stream) {
    const uint32_t width = source.info->layout.rawSize;
    // Sample 1000 of a source with 4-byte samples starts at byte 4000. The product has 64 bits, as
    // `first` does.
    source.bytes.read(stream, first * width, bytes);
    if (source.info->isBigEndian && width > 1) reverseSamples(bytes, width);
}

/// Reads samples that are stored as numbers of the type double.
void readNumbers(const Source& source, uint64_t first, std::span<TaggedNumber> cells,
                 Velmora5::StreamHandle stream) {
    if (source.info->layout.rawSize != sizeof(double))
        throw quor::Exception(translate("Invalid sample size"));
    // The doubles need a buffer of their own, since their byte order must be right before they are
    // converted to cells.
    std::vector<double> numbers(cells.size());
    readBytes(source, first, {reinterpret_cast<char*>(numbers.data()), numbers.size() * sizeof(double)},
              stream);
    std::ranges::copy(numbers, cells.begin());
}

} // namespace

// The lambda locks the parameter, not the member of the same name, which is initialized only after
// the handle. The handle may be null; withStream then falls back to the session.
StfChannelReader::Stream::Stream(Velmora5::SessionHandle session, std::mutex& sessionMutex)
    : handle([&] {
          const std::lock_guard lock(sessionMutex);
          return VM5_createStream(session);
      }()),
      sessionMutex(sessionMutex) {}

StfChannelReader::Stream::~Stream() {
    const std::lock_guard lock(sessionMutex);
    VM5_destroyStream(handle);
}

void StfChannelReader::restart() {
    // Destroying a stream locks sessionMutex, so it must not be held here.
    streams.clear();
    const Velmora5::SessionHandle session = file.session().handle();
    isStreamed = session && VM5_isStreamed(session);
}

template <class Read>
auto StfChannelReader::withStream(const Read& read) {
    if (!isStreamed) return read(nullptr);
    const auto stream = streams.lease(file.session().handle(), sessionMutex);
    // Declared after the lease, so that the mutex is released before the lease ends. The
    // destructor of a stream takes the same mutex and would deadlock under this lock.
    std::unique_lock lock(sessionMutex, std::defer_lock);
    if (!stream->handle) lock.lock(); // threads without a stream all read through the session
    return read(stream->handle);
}

size_t StfChannelReader::readSamples(const Source& source, SampleBlock& block, uint64_t first) {
    const uint64_t count = source.sampleCount();
    // With 100 samples and a block of 64, a read from sample 90 finds 10. Comparing first keeps
    // the unsigned subtraction from wrapping when `first` is past the end.
    const size_t found = first < count ? std::min<uint64_t>(block.size(), count - first) : 0;
    if (found == 0) return 0;
    const uint32_t width = source.info->layout.rawSize;
    // Raw bytes are copied without conversion, so a block with a different sample size would be
    // filled wrongly or overrun.
    if (block.hasRaw() && block.layout.rawBytes() != width)
        throw quor::Exception(translate("BufferCpy: raw size mismatch"));
    return withStream([&](Velmora5::StreamHandle stream) {
        if (block.hasRaw())
            readBytes(source, first, {reinterpret_cast<char*>(block.raw.data()), found * width}, stream);
        else
            readNumbers(source, first, std::span(block.cells).first(found), stream);
        if (block.times.empty()) return found;
        const std::span times = std::span(block.times).first(found);
        if (source.timeSource) {
            source.timeSource->readTimes(first, times, stream);
        } else {
            const LogTime period = periodNs(source.info->rate());
            // With a start time of 500 and a period of 10, reading from sample 3 gives the times
            // 530, 540 and so on.
            for (LogTime next = source.startTime + LogTime(first) * period; LogTime & time : times) {
                time = next;
                next += period;
            }
        }
        return found;
    });
}

std::optional<uint64_t> StfChannelReader::findSample(const Source& source, LogTime time) {
    if (source.sampleCount() == 0) return std::nullopt;
    if (source.timeSource)
        return withStream(
            [&](Velmora5::StreamHandle stream) { return source.timeSource->indexAt(time, stream); });
    const LogTime period = periodNs(source.info->rate());
    // This also keeps the division below from dividing by zero. The one value applies to all
    // times, even those before the start time.
    if (period == 0) return 0; // a constant
    // With a start time of 1000 and a period of 10, time 1025 gives sample 2. Earlier times need
    // their own check, because 995 would otherwise be rounded to sample 0.
    return time < source.startTime ? std::nullopt
                                   : std::optional(uint64_t((time - source.startTime) / period));
}

LogTime StfChannelReader::sampleTime(const Source& source, uint64_t index) {
    if (source.timeSource)
        return withStream(
            [&](Velmora5::StreamHandle stream) { return source.timeSource->timeAt(index, stream); });
    return source.startTime + LogTime(index) * periodNs(source.info->rate());
}

} // namespace qtr
