/*
 * Presents the samples of a maths channel under the info of a channel that is derived from it.
 * Only the id of the maths channel is stored, and each call looks the channel up again, so a
 * replacement is picked up at once. The samples are passed through, but rate, sample count and
 * range are copies, which a compilation has to refresh. `followList` triggers that when the id
 * leads to another channel than at the last compilation.
 */
#include "logdata/files/derived_math_channel.h"

#include "logdata/channels/channel_compilation.h"
#include "logdata/files/log_data_source.h"

namespace qtr {

namespace {

quor::Uuid idOfMathsBehind(const LogChannelInfo& info) {
    const LogChannelInfoPtr maths = info.rateOwner();
    return maths ? maths->guid : quor::Uuid();
}

} // namespace

DerivedMathChannel::DerivedMathChannel(LogDataSource& source, const LogChannelInfoPtr& info)
    : LogChannel(info, &source), mathsId(idOfMathsBehind(*info)) {
    // The copied details haven't been taken from the maths channel yet, so the first compilation
    // must not be skipped.
    links.beginOutOfDate();
}

quor::RCPtr<LogChannel> DerivedMathChannel::mathsChannel() const {
    const ILogDataSource* const log = dataSource();
    const quor::RCPtr<LogChannel> found = log ? log->findChannelByGuid(mathsId) : nullptr;
    // If the id led back to this channel, each forwarded call would call itself without end.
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

bool DerivedMathChannel::isComputedByReaders() const {
    const quor::RCPtr<LogChannel> maths = mathsChannel();
    return maths && maths->isComputedByReaders();
}

class DerivedMathChannel::Compilation final : public ChannelCompilation {
  public:
    // Looks up the maths channel once and holds it, so that the whole compilation works with the
    // same channel even if the data source replaces it meanwhile.
    explicit Compilation(DerivedMathChannel& channel) : channel(channel), maths(channel.mathsChannel()) {
        channel.withdrawLimits();
        if (maths) sources = {maths};
    }

    void finish(int changes, bool) override {
        // Recorded even if it is null, so that `followList` notices when a missing maths channel
        // appears. The pointer is only compared and never dereferenced, as it doesn't keep the
        // channel alive.
        channel.followed = maths.get();
        if (maths) takeInfo(*maths);
        // `settle` has to come first in this condition: the links must be settled even without a
        // maths channel, although there is then nothing to announce.
        if (!channel.links.settle(changes) || !maths) return;
        channel.notifyCompiled();
        channel.queueLimits();
    }

  private:
    void takeInfo(const LogChannel& from) {
        channel.changeInfo([source = from.info()](LogChannelInfo& copy) {
            copy.ownRate = source->rate();
            copy.sampleCount = source->sampleCount;
            copy.minimum = source->minimum;
            copy.maximum = source->maximum;
            copy.autoRange = source->autoRange;
            copy.dataRange = {}; // the old range and peak data belong to other samples
        });
        channel.clearPeakData();
    }

    DerivedMathChannel& channel;
    const quor::RCPtr<LogChannel> maths;
};

std::unique_ptr<ChannelCompilation> DerivedMathChannel::beginCompilation() {
    return std::make_unique<Compilation>(*this);
}

void DerivedMathChannel::followList() {
    // If a compilation is due anyway, it will look up the current channel itself.
    if (!needsCompile() && mathsChannel() != followed.load()) links.invalidate();
}

} // namespace qtr
