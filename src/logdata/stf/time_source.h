#pragma once

#include "framework/base/uuid.h"
#include "logdata/channels/rational.h"
#include "logdata/channels/time_span.h"
#include "logdata/stf/sample_bytes.h"

namespace qtr::stf {

/// The times of samples that were recorded irregularly. Sources with the same times share one.
///
/// Reading goes through a stream or has the session for itself, as for SampleBytes.
class TimeSource final : public quor::RCObject {
  public:
    /// Of the item that sources refer to. What is wrong with it stands in `message`; it has no times then.
    explicit TimeSource(Velmora5::ItemHandle item);

    quor::String name;
    quor::Uuid guid;
    quor::String message;
    const int32_t bookmark;

    uint64_t count() const { return stampBytes == 0 ? 0 : bytes.size() / stampBytes; }
    /// Of the last one for an index behind it; 0 without any.
    LogTime timeAt(uint64_t index, Velmora5::StreamHandle stream = nullptr) const;
    /// The last one that isn't later, or else the first; nothing without any.
    std::optional<uint64_t> indexAt(LogTime time, Velmora5::StreamHandle stream = nullptr) const;
    /// Fills all of them from an index on. Those behind the last one repeat it; without any they are 0.
    void readTimes(uint64_t first, std::span<LogTime> times, Velmora5::StreamHandle stream = nullptr) const;

    /// To be read anew after the session has moved its values.
    void rebind(const Velmora5::Session& session);

  private:
    void loadTimeBase(Velmora5::ItemHandle item);
    LogTime timeOfStamp(uint64_t stamp) const;

    uint32_t stampBytes = 0;                  ///< 1 to 8, or 0 where there are no stamps
    quor::Rational scale{1, 1}, offset{0, 1}; ///< nanoseconds
    SampleBytes bytes;
    int32_t dataBookmark = -1;
};

} // namespace qtr::stf
