#pragma once

#include "framework/base/uuid.h"
#include "logdata/channels/rational.h"
#include "logdata/channels/time_span.h"
#include "logdata/stf/sample_bytes.h"

namespace qtr::stf {

/// The times of samples that were recorded irregularly. Sources with the same times share a TimeSource.
///
/// Reading needs a stream, or a session that no other thread uses: see `SampleBytes::read`.
class TimeSource final : public quor::RCObject {
  public:
    /// Reads the item that sources refer to. If the item is faulty, `message` tells why, and there are no
    /// times.
    explicit TimeSource(Velmora5::ItemHandle item);

    quor::String name;
    quor::Uuid guid;
    quor::String message;
    const int32_t bookmark;

    uint64_t count() const { return stampBytes == 0 ? 0 : bytes.size() / stampBytes; }
    /// Returns a sample's time. After the end, returns the last time.
    LogTime timeAt(uint64_t index, Velmora5::StreamHandle stream = nullptr) const;
    /// Returns the last sample at or before the time, or the first sample if there is none. Returns nothing
    /// if there are no times.
    std::optional<uint64_t> indexAt(LogTime time, Velmora5::StreamHandle stream = nullptr) const;
    /// Fills all of `times`, beginning with sample `first`. After the end, the last time is repeated.
    void readTimes(uint64_t first, std::span<LogTime> times, Velmora5::StreamHandle stream = nullptr) const;

    /// Finds the times again after the session has moved the item's values.
    void rebind(const Velmora5::Session& session);

  private:
    void loadTimeBase(Velmora5::ItemHandle item);
    LogTime timeOfStamp(uint64_t stamp) const;

    uint32_t stampBytes = 0;                  ///< 1 to 8; 0 if there are no stamps
    quor::Rational scale{1, 1}, offset{0, 1}; ///< nanoseconds
    SampleBytes bytes;
    int32_t dataBookmark = -1;
};

} // namespace qtr::stf
