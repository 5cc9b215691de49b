/*
 * Delivers blocks in which only the sample times carry information, calculated from the fixed
 * period.
 */
#include "logdata/channels/null_channel.h"

#include "framework/base/exception.h"

namespace qtr {

NullChannel::NullChannel(const LogChannelInfoPtr& info) : FixedRateChannel(info, nullptr) {
    if (info->isVariableRate()) throw quor::Exception("NullChannel: Cannot be a variable rate channel.");
}

size_t NullChannel::readSamples(SampleBlock& block, uint64_t first) {
    // The caller's block may still hold an earlier read, so its old contents are cleared first.
    std::ranges::fill(block.raw, 0);
    std::ranges::fill(block.cells, quor::TaggedNumber());
    std::ranges::fill(block.times, 0);
    const size_t count = samples.countFrom(first, block.size());
    block.fillTimes(first, count, samples.period);
    return count;
}

} // namespace qtr
