/*
 * Supplies channels whose samples are computed on demand from the time and the laps. A constructor
 * fixes the rate and the sample count through `internalInfo`. Later, `readSamples` fetches the
 * laps once for a block, and passes each sample's time to the `valueAt` of the derived class.
 */
#include "logdata/files/internal_channels.h"

#include "logdata/channels/log_data_lap_info.h"
#include "logdata/files/log_data_source.h"

namespace qtr {

namespace {

LogChannelInfoPtr internalInfo(const LogDataSource& source, LogTime period, const char* name,
                               const quor::RCPtr<const Formatter>& formatter, int32_t decimals = -1) {
    const auto info = std::make_shared<LogChannelInfo>();
    info->name = name;
    info->isInternal = true;
    info->setDoubleLayout();
    info->ensureSensor();
    info->ownRate = LogRate::fromNanoseconds(period);
    // A negative duration would become a huge unsigned count, so it is clamped first. Part of a
    // period at the end is dropped: a length of 1050 with a period of 100 gives 10 samples.
    const LogTime length = std::clamp<LogTime>(source.info().duration, 0, longestLog);
    info->sampleCount = period > 0 ? uint64_t(length / period) : 0;
    info->formatter = formatter;
    info->shownDecimals = decimals;
    return info;
}

// A lap counts only from its start on. If `lapAt` returns one that starts later, the result is -1.
int32_t lapBegunBy(LogTime time, const LogDataLapInfo* laps) {
    const int lap = laps ? laps->lapAt(time) : -1;
    return lap >= 0 && laps->findLap(lap)->start <= time ? lap : -1;
}

} // namespace

size_t InternalChannel::readSamples(SampleBlock& block, uint64_t first) {
    const ILogDataSource* const log = dataSource();
    // The shared pointer keeps these laps alive, and the same for the whole block, even if the log
    // gets new ones.
    const std::shared_ptr<const LogDataLapInfo> laps = log ? log->currentLapInfo() : nullptr;
    const size_t count = samples.countFrom(first, block.size());
    for (size_t index = 0; index < count; ++index)
        block.cells[index] = valueAt(samples.timeOf(first + index), laps.get());
    block.fillTimes(first, count, samples.period);
    return count;
}

InternalChannelTime::InternalChannelTime(LogDataSource& source, LogTime period)
    : InternalChannel(source, internalInfo(source, period, ":Time", new TimeFormatter)) {}

InternalChannelLapTime::InternalChannelLapTime(LogDataSource& source, LogTime period)
    : InternalChannel(source, internalInfo(source, period, ":LapTime", new TimeFormatter)) {}

quor::TaggedNumber InternalChannelLapTime::valueAt(LogTime time, const LogDataLapInfo* laps) const {
    if (!laps) return secondsOf(time);
    const LogDataLapInfo::Lap* const lap = laps->findLap(lapBegunBy(time, laps));
    return lap ? secondsOf(time - lap->start) : 0.0;
}

InternalChannelLap::InternalChannelLap(LogDataSource& source, LogTime period)
    : InternalChannel(source, internalInfo(source, period, ":Lap", new LapFormatter, 0)) {}

quor::TaggedNumber InternalChannelLap::valueAt(LogTime time, const LogDataLapInfo* laps) const {
    return lapBegunBy(time, laps);
}

} // namespace qtr
