/*
 * Copies four-byte cells from one file to another without decoding the samples. `selectChannels`
 * turns the names into positions, which set the order of both the channels in the new header and
 * the cells in a record. The copied header keeps the byte order of the source, so the cells can
 * stay as they are.
 */
#include "logdata/files/itlog_exporter.h"

#include <algorithm>
#include <map>

#include "framework/serial/streams/replacing_file_stream.h"
#include "framework/services/work_progress.h"

namespace qtr {

namespace {

using Selection = std::vector<size_t>;

Selection selectChannels(const ITLogHeader& header, const std::vector<quor::String>& names) {
    std::map<quor::String, size_t> positions;
    size_t timeHigh = 0, timeLow = 0;
    for (size_t position = 0; position < header.channels.size(); ++position) {
        const ITLogHeader::Channel& channel = header.channels[position];
        // Of several channels with one name, the last is taken, as `ITLogReader` does for the time
        // channels.
        positions[channel.name] = position;
        if (channel.isTimeHigh) timeHigh = position;
        if (channel.isTimeLow) timeLow = position;
    }
    Selection selection;
    for (const quor::String& name : names)
        if (const auto found = positions.find(name); found != positions.end())
            selection.push_back(found->second);
    // A time channel that wasn't named goes to the front. With the times at positions 0 and 1 and
    // only 5 chosen, the selection becomes 0, 5 and then 1, 0, 5. `ITLogReader` finds both by
    // name, so their order doesn't matter.
    for (const size_t time : {timeHigh, timeLow})
        if (std::ranges::find(selection, time) == selection.end()) selection.insert(selection.begin(), time);
    return selection;
}

} // namespace

void exportITLog(const ITLogReader& source, const std::vector<quor::String>& channels, LogTimeRange range,
                 const quor::String& target, quor::WorkProgress& progress) {
    const Selection selection = selectChannels(source.header(), channels);
    ITLogHeader header = source.header();
    header.channels.clear();
    for (const size_t channel : selection) header.channels.push_back(source.header().channels[channel]);

    quor::ReplacingFileStream stream(target);
    header.write(stream);
    ITLogReader::Block block;
    std::string chosen;
    for (uint64_t record = 0; record < source.recordCount();) {
        progress.throwIfCancelled();
        progress.setFraction(double(record) / double(source.recordCount()));
        chosen.clear();
        for (std::span<const uint8_t> rest = source.recordsFrom(record, block); !rest.empty();
             rest = rest.subspan(source.recordSize()), ++record) {
            const LogTime time = source.timeIn(rest.data(), record);
            // Skipping still advances `record`. It must stay the number in the source, because
            // `timeIn` looks up the clock setting by it.
            if (time < range.start || time > range.end) continue;
            for (const size_t channel : selection)
                chosen.append(reinterpret_cast<const char*>(&rest[4 * channel]), 4);
        }
        stream.write(chosen);
    }
    stream.commit();
    progress.setFraction(1);
}

} // namespace qtr
