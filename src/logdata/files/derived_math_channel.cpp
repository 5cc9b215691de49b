#include "logdata/files/derived_math_channel.h"

#include "logdata/files/log_data_source.h"

namespace qtr {

namespace {

quor::Uuid idOfMathsBehind(const LogChannelInfo& info) {
    const LogChannelInfoPtr maths = info.rateOwner();
    return maths ? maths->guid : quor::Uuid();
}

} // namespace

DerivedMathChannel::DerivedMathChannel(LogDataSource& source, const LogChannelInfoPtr& info)
    : LogChannel(info, &source), mathsId(idOfMathsBehind(*info)) {}

quor::RCPtr<LogChannel> DerivedMathChannel::mathsChannel() const {
    const ILogDataSource* const log = dataSource();
    const quor::RCPtr<LogChannel> found = log ? log->findChannelByGuid(mathsId) : nullptr;
    return found == this ? nullptr : found;
}

size_t DerivedMathChannel::readSamples(SampleBlock& block, uint64_t first) {
    const quor::RCPtr<LogChannel> maths = mathsChannel();
    return maths ? maths->readSamples(block, first) : 0;
}

std::optional<uint64_t> DerivedMathChannel::findSample(LogTime time) {
    const quor::RCPtr<LogChannel> maths = mathsChannel();
    return maths ? maths->findSample(time) : std::nullopt;
}

LogTime DerivedMathChannel::sampleTime(uint64_t index) {
    const quor::RCPtr<LogChannel> maths = mathsChannel();
    return maths ? maths->sampleTime(index) : 0;
}

LogTime DerivedMathChannel::endTime() {
    const quor::RCPtr<LogChannel> maths = mathsChannel();
    return maths ? maths->endTime() : 0;
}

bool DerivedMathChannel::hasData() const {
    const quor::RCPtr<LogChannel> maths = mathsChannel();
    return maths && maths->hasData();
}

std::vector<quor::RCPtr<LogChannel>> DerivedMathChannel::directDependencies() const {
    const quor::RCPtr<LogChannel> maths = mathsChannel();
    return maths ? std::vector{maths} : std::vector<quor::RCPtr<LogChannel>>();
}

bool DerivedMathChannel::onChannelChanged(LogChannel& other) {
    if (&other == this || info()->sourceGuid() != other.id()) return false;
    const LogChannelInfoPtr changed = other.info();
    withdrawLimits();
    changeInfo([&](LogChannelInfo& copy) {
        copy.ownRate = changed->rate();
        copy.sampleCount = changed->sampleCount;
        copy.minimum = changed->minimum;
        copy.maximum = changed->maximum;
        copy.autoRange = changed->autoRange;
        copy.dataRange = {}; // it was that of other samples, as the peak data is
    });
    clearPeakData();
    notifyChanged();
    queueLimits();
    return true;
}

} // namespace qtr
