/*
 * Keeps a channel's limits and peaks in a binary file, so that they needn't be computed again. The
 * file starts with a header made of the log's modification time, a format version and the digest
 * of the channel's settings. Loading builds the same header anew and accepts the file only if its
 * first bytes are equal. The content after it has no field names, so reading and writing must keep
 * the same order.
 */
#include "logdata/channels/channel_cache_file.h"

#include <bit>

#include "framework/base/paths.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/services/files.h"
#include "logdata/channels/channel_cache_names.h"

namespace qtr {

namespace {

// Raise the version when the layout changes; files with the old number then fail the header check
// instead of being misread.
constexpr uint32_t cacheFileVersion = 8, mostCachedPeaks = 8'388'607;
// The fixed part has 44 bytes: four doubles, then the decimals, the peak count and the samples per
// record. A peak is two floats.
constexpr int64_t bytesOfLimits = 4 * 8 + 3 * 4, bytesOfPeak = 8;

std::optional<ChannelCacheFile::Content> readCacheContent(quor::Stream& stream) {
    if (stream.size() - stream.tell() < bytesOfLimits) return std::nullopt;
    const auto readDouble = [&] { return std::bit_cast<double>(stream.readValue<uint64_t>()); };
    const auto readFloat = [&] { return std::bit_cast<float>(stream.readValue<uint32_t>()); };
    // Read into variables first, since function arguments are evaluated in no fixed order. The
    // braces below do evaluate from left to right.
    const double one = readDouble(), other = readDouble();
    ChannelCacheFile::Content content{.limits = {ChannelRange::between(one, other), readDouble(),
                                                 readDouble(), stream.readValue<int32_t>()}};
    const auto count = stream.readValue<uint32_t>(), samplesPerRecord = stream.readValue<uint32_t>();
    // Checks the count against the bytes that are left before anything is allocated, so a damaged
    // count can't ask for a huge vector.
    if (count > mostCachedPeaks || stream.size() - stream.tell() < count * bytesOfPeak) return std::nullopt;
    if (count == 0) return content;

    std::vector<PeakRecord> records(count);
    for (PeakRecord& record : records) record = {readFloat(), readFloat()};
    content.peaks.samplesPerRecord = samplesPerRecord;
    content.peaks.records.reserve(count);
    content.peaks.records.write(0, records);
    return content;
}

} // namespace

ChannelCacheFile::ChannelCacheFile(const quor::String& logPath, const LogChannelFields& channel)
    : path(cacheFileFor(logPath, channel.name)),
      stamp(quor::getFileModifiedTime(logPath)),
      digest(channel.settingsDigest().toUtf8()) {}

std::string ChannelCacheFile::header() const {
    quor::StdStringStream stream;
    stream.writeValue(stamp);
    stream.writeValue(cacheFileVersion);
    // The length in front keeps a short digest from matching the beginning of a longer one.
    stream.writeValue(uint32_t(digest.size()));
    stream.write(digest);
    return stream.take();
}

std::optional<ChannelCacheFile::Content> ChannelCacheFile::load() const {
    if (path.empty() || !quor::isRegularFile(path)) return std::nullopt;
    std::optional<std::string> bytes;
    try {
        // With an unknown stamp nothing is read, and the file is deleted below like one that can't
        // be read.
        if (stamp != 0) bytes = quor::readFileBytes(path);
    } catch (const quor::Exception&) { // it has been logged
    }
    if (!bytes) {
        quor::deleteFile(path);
        return std::nullopt;
    }
    quor::touchFile(path);
    const std::string expected = header();
    // An outdated file stays in place, and the next `save` overwrites it, since the path depends
    // only on the log's path and the channel's name.
    if (!bytes->starts_with(expected)) return std::nullopt;
    quor::ConstMemRefStream stream(bytes->data() + expected.size(), int64_t(bytes->size() - expected.size()));
    return readCacheContent(stream);
}

void ChannelCacheFile::save(const ChannelLimits& limits, const PeakData& peaks) const {
    // Uses the same limit as the reader, which would reject a larger file.
    if (path.empty() || stamp == 0 || peaks.recordCount() > mostCachedPeaks) return;
    try {
        std::vector<PeakRecord> records(peaks.recordCount());
        peaks.records.read(0, records);
        quor::StdStringStream stream(INT64_MAX);
        stream.write(header());
        for (const double number :
             {limits.range.minimum, limits.range.maximum, limits.mean, limits.deviation})
            stream.writeValue(std::bit_cast<uint64_t>(number));
        stream.writeValue(limits.decimals);
        stream.writeValue(uint32_t(records.size()));
        stream.writeValue(uint32_t(peaks.samplesPerRecord));
        for (const PeakRecord& record : records)
            for (const float number : {record.mid, record.halfRange})
                stream.writeValue(std::bit_cast<uint32_t>(number));
        quor::createDirectories(quor::parentPath(path));
        quor::writeFileBytes(path, stream.data());
    } catch (const quor::Exception&) { // it has been logged
    }
}

} // namespace qtr
