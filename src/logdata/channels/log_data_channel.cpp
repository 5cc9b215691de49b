/*
 * Forwards the reads of a channel to its log data source, which knows the channel by `position`.
 * The source is looked up on each call, and when there is none the answer is 0 samples, time 0 or
 * no index. The base channel gets a copy of the info stamped with the file's modification time,
 * while `original` keeps the info that was passed in.
 */
#include "logdata/channels/log_data_channel.h"

#include "framework/services/files.h"
#include "logdata/files/log_data_source.h"

namespace qtr {

namespace {

LogChannelInfoPtr withTimeOfFile(const LogChannelInfo& info, const quor::String& path) {
    const std::shared_ptr<LogChannelInfo> copy = info.copyForChange();
    copy->cacheTime = int64_t(quor::getFileModifiedTime(path));
    return copy;
}

} // namespace

LogDataChannel::LogDataChannel(LogDataSource& source, const LogChannelInfoPtr& info, size_t position)
    : LogChannel(withTimeOfFile(*info, source.path()), &source), original(info), position(position) {}

size_t LogDataChannel::readSamples(SampleBlock& block, uint64_t first) {
    LogDataSource* const log = dataSource();
    return log ? log->readSamples(position, block, first) : 0;
}

std::optional<uint64_t> LogDataChannel::findSample(LogTime time) {
    LogDataSource* const log = dataSource();
    return log ? log->findSample(position, time) : std::nullopt;
}

LogTime LogDataChannel::sampleTime(uint64_t index) {
    LogDataSource* const log = dataSource();
    return log ? log->sampleTime(position, index) : 0;
}

LogTime LogDataChannel::endTime() {
    LogDataSource* const log = dataSource();
    return log ? log->endTime(*this) : 0;
}

LogDataChannelFixedRate::LogDataChannelFixedRate(LogDataSource& source, const LogChannelInfoPtr& info,
                                                 size_t position)
    : FixedRateChannel(source, info, position) {
    // The base is already built here; the throw destroys it, so no such channel comes to exist
    // with a variable rate.
    if (info->isVariableRate()) throw quor::Exception("LogDataChannelFixedRate: Variable rate channel.");
}

} // namespace qtr
