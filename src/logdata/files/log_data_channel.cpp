/*
 * Forwards each read of a recorded channel to its data source, together with the channel's
 * position there. Once the channel is closing, it answers by itself with no samples, no index or
 * time 0, and leaves the source alone.
 */
#include "logdata/files/log_data_channel.h"

#include "framework/services/files.h"
#include "logdata/files/log_data_source.h"

namespace qtr {

namespace {

LogChannelInfoPtr withTimeOfFile(const LogChannelInfo& info, const quor::String& path) {
    // The given info is shared and can't be changed, so the file's time goes into a copy.
    const std::shared_ptr<LogChannelInfo> copy = info.copyForChange();
    copy->cacheTime = int64_t(quor::getFileModifiedTime(path));
    return copy;
}

} // namespace

LogDataChannel::LogDataChannel(LogDataSource& source, const LogChannelInfoPtr& info, size_t position)
    : LogChannel(withTimeOfFile(*info, source.path()), &source),
      log(source),
      original(info),
      position(position) {}

size_t LogDataChannel::readSamples(SampleBlock& block, uint64_t first) {
    return isClosing() ? 0 : log.readSamples(position, block, first);
}

std::optional<uint64_t> LogDataChannel::findSample(LogTime time) {
    return isClosing() ? std::nullopt : log.findSample(position, time);
}

LogTime LogDataChannel::sampleTime(uint64_t index) {
    return isClosing() ? 0 : log.sampleTime(position, index);
}

LogTime LogDataChannel::endTime() {
    return isClosing() ? 0 : log.endTime(*this);
}

LogDataChannelFixedRate::LogDataChannelFixedRate(LogDataSource& source, const LogChannelInfoPtr& info,
                                                 size_t position)
    : FixedRateChannel(source, info, position) {
    // The base is already built here, but throwing still ends the construction, so no such channel
    // can exist.
    if (info->isVariableRate()) throw quor::Exception("LogDataChannelFixedRate: Variable rate channel.");
}

} // namespace qtr
