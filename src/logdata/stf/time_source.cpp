/*
 * Turns the raw stamps of irregular samples into nanoseconds, and finds the sample for a time. The
 * constructor checks the item, loads the linear time base and takes the stamps; only if this
 * succeeds does `stampBytes` become more than 0, and with it `count`. `readTimes` does the reading
 * and converts each stamp with `timeOfStamp`; `timeAt` asks it for one time, and `indexAt`
 * searches with `timeAt`.
 */
#include "logdata/stf/time_source.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <ranges>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "logdata/stf/channel.h"
#include "setup/store/ids.h"
#include "setup/store/item_uuid.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"

namespace qtr::stf {

using quor::translate;
using Velmora5::getItemAt;
using Velmora5::getValueOr;

namespace {

constexpr uint32_t longestStamp = 8;

/// Converts a fraction from seconds to nanoseconds.
quor::Rational nanosecondsOf(int64_t numerator, int64_t denominator) {
    return quor::multiply({numerator, denominator}, {nanosecondsPerSecond, 1}).normalised();
}

} // namespace

TimeSource::TimeSource(Velmora5::ItemHandle item)
    : name(Velmora5::getString(item, VID_NAME)),
      guid(Velmora5::readUuid(item).value_or(quor::Uuid::create())),
      bookmark(VM5_createBookmark(item)) {
    const auto size = getValueOr<uint8_t>(item, VID_BYTE_LENGTH, 0);
    if (getValueOr<uint32_t>(item, VID_TIME_INDEX_TYPE, 0) != 0)
        message = translate("Unsupported time index type");
    else if (size > longestStamp)
        message = translate("Raw sample size cannot exceed 64bits for time channels");
    else if (size == 0)
        message = translate("TimeSource: Invalid sample size");
    else
        loadTimeBase(getItemAt(item, TID_TIME_BASE, 0));
    const Velmora5::ItemHandle data = getItemAt(item, TID_DATA, 0);
    if (!message.empty() || !data) return;
    dataBookmark = VM5_createBookmark(data);
    if (const auto found = SampleBytes::ofItem(data)) {
        bytes = *found;
        stampBytes = size;
    } else {
        message = translate("Data is missing in file");
    }
}

void TimeSource::loadTimeBase(Velmora5::ItemHandle item) {
    try {
        scale = nanosecondsOf(getValueOr<int64_t>(item, VID_MULTIPLIER_64, 1),
                              getValueOr<int64_t>(item, VID_DIVISOR_64, 1));
        offset = nanosecondsOf(getValueOr<int64_t>(item, VID_OFFSET_64, 0),
                               getValueOr<int64_t>(item, VID_OFFSET_DIVISOR_64, 1));
        // A trial, so that a time base that can't be evaluated is reported here and not at the
        // first read.
        evaluateLinear(scale, offset, 1);
    } catch (const std::exception&) { // such as a divisor of 0
        message = translate("Invalid time base");
    }
}

LogTime TimeSource::timeOfStamp(uint64_t stamp) const {
    constexpr LogTime latest = std::numeric_limits<LogTime>::max();
    // A stamp above the largest signed value would turn negative in the cast.
    const auto x = int64_t(std::min(stamp, uint64_t(latest)));
    LogTime time = 0;
    // Whole numbers need no fractions: a multiplier of 1 and a divisor of 1000 make the scale
    // 1000000, so stamp 5 is 5000000 ns. An overflow gives the latest time.
    if (scale.denominator == 1 && offset.denominator == 1)
        return __builtin_mul_overflow(x, scale.numerator, &time) ||
                       __builtin_add_overflow(time, offset.numerator, &time)
                   ? latest
                   : time;
    try {
        return evaluateLinear(scale, offset, x);
    } catch (const std::domain_error&) {
        return latest;
    }
}

LogTime TimeSource::timeAt(uint64_t index, Velmora5::StreamHandle stream) const {
    LogTime time = 0;
    readTimes(index, {&time, 1}, stream);
    return time;
}

std::optional<uint64_t> TimeSource::indexAt(LogTime time, Velmora5::StreamHandle stream) const {
    if (count() == 0) return std::nullopt;
    // Sample 0 is left out, as it is the answer when no time fits. With the times 10, 20 and 30,
    // time 25 stops at index 2, one step from the start of the range, which gives sample 1. The
    // times must not decrease.
    const std::ranges::iota_view further(uint64_t(1), count());
    const auto later =
        std::ranges::partition_point(further, [&](uint64_t index) { return timeAt(index, stream) <= time; });
    return uint64_t(later - further.begin());
}

void TimeSource::readTimes(uint64_t first, std::span<LogTime> times, Velmora5::StreamHandle stream) const {
    if (times.empty()) return;
    if (count() == 0) {
        std::ranges::fill(times, 0);
        return;
    }
    first = std::min(first, count() - 1);
    const size_t stored = std::min<uint64_t>(times.size(), count() - first);
    // Reads the stamps into the end of the buffer, and converts them to times from its front on.
    const std::span<char> stamps =
        std::span(reinterpret_cast<char*>(times.data()), stored * sizeof(LogTime)).last(stored * stampBytes);
    bytes.read(stream, first * stampBytes, stamps);
    // Going forwards, a time never overwrites a stamp that is still to be read, as no stamp is
    // longer than a time. Three stamps of 2 bytes lie in bytes 18 to 23, and the first time fills
    // bytes 0 to 7.
    for (size_t index = 0; index < stored; ++index) {
        uint64_t stamp = 0;
        std::memcpy(&stamp, &stamps[index * stampBytes], stampBytes);
        times[index] = timeOfStamp(stamp);
    }
    std::ranges::fill(times.subspan(stored), times[stored - 1]);
}

void TimeSource::rebind(const Velmora5::Session& session) {
    if (stampBytes == 0) return;
    bytes = SampleBytes::ofItem(findBookmarked(session, dataBookmark)).value_or(SampleBytes());
}

} // namespace qtr::stf
