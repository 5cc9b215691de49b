/*
 * Holds the samples of one recorded channel and works out how many of them can be used. `bind`
 * takes the bytes, the start time and a bookmark from the data item, and `rebind` follows that
 * bookmark when the session has moved them. `bind`, `limitTo` and `release` pass the new count on
 * to `info`.
 */
#include "logdata/stf/source.h"

#include "framework/base/translate.h"
#include "setup/store/ids.h"
#include "setup/store/store_values.h"

namespace qtr::stf {

Source::Source(std::shared_ptr<LogChannelInfo> info) : Channel(std::move(info)) {
    this->info->isRaw = true;
}

uint64_t Source::sampleCount() const {
    const uint64_t sampleBytes = info->layout.rawSize;
    const uint64_t count = sampleBytes == 0 ? 0 : bytes.size() / sampleBytes;
    if (info->isFixedRate() && periodNs(info->rate()) == 0) return 0;
    if (!info->isVariableRate()) return count;
    // A sample needs a stamp to have a time, so the shorter count holds.
    return timeSource ? std::min(count, timeSource->count()) : 0;
}

bool Source::bind(Velmora5::ItemHandle dataItem, const quor::Rational& baseUnit) {
    dataBookmark = VM5_createBookmark(dataItem);
    const auto found = SampleBytes::ofItem(dataItem);
    if (!found) {
        info->message = quor::translate("Data is missing in file");
        return false;
    }
    bytes = *found;
    const auto offset = Velmora5::getValueOr<int64_t>(dataItem, VID_RATE_OFFSET_64, 0);
    startTime = 0;
    if (baseUnit.denominator != 0 && offset != 0)
        startTime =
            evaluateLinear(multiply(baseUnit.normalised(), {nanosecondsPerSecond, 1}), {0, 1}, offset);
    info->setSampleCount(sampleCount());
    return true;
}

void Source::rebind(const Velmora5::Session& session) {
    const uint64_t size = bytes.size();
    bytes = SampleBytes::ofItem(findBookmarked(session, dataBookmark)).value_or(SampleBytes());
    // The item still has all its bytes, so an earlier cut by `limitTo` is made again.
    bytes.limitTo(size);
}

void Source::release() {
    bytes = {};
    timeSource = nullptr;
    dataBookmark = -1;
    info->setSampleCount(0);
}

void Source::limitTo(LogTime runTime) {
    // Counts whole periods: 95 ms at 10 ms a sample leaves 9 samples.
    if (const LogTime period = periodNs(info->rate()); period > 0 && info->isFixedRate())
        bytes.limitTo(uint64_t(runTime / period) * info->layout.rawSize);
    info->setSampleCount(sampleCount());
}

} // namespace qtr::stf
