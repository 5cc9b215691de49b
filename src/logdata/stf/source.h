#pragma once

#include "logdata/stf/channel.h"
#include "logdata/stf/sample_bytes.h"
#include "logdata/stf/time_source.h"

namespace qtr::stf {

/// An input that a logger has recorded, with its samples.
class Source final : public Channel {
  public:
    /// Makes a source with raw samples.
    explicit Source(std::shared_ptr<LogChannelInfo> info);

    static constexpr uint8_t noStorageType = 255;
    /// The storage type in the file's record of this channel. It is written back unchanged.
    uint8_t recordedStorageType = noStorageType;

    SampleBytes bytes;
    int32_t dataBookmark = -1;
    LogTime startTime = 0;              ///< of the first sample, if there is no `timeSource`
    quor::RCPtr<TimeSource> timeSource; ///< null for samples with a period

    /// Returns 0 if the size or the times of the samples aren't known.
    uint64_t sampleCount() const;

    /// Connects the source with the samples of a TID_DATA item. If these are missing, returns false and sets
    /// the message in `info`.
    bool bind(Velmora5::ItemHandle dataItem, const quor::Rational& baseUnit);
    /// Finds the samples again after the session has moved them.
    void rebind(const Velmora5::Session& session);
    /// Releases the samples. Call this before their item is removed.
    void release();
    /// Leaves out samples after the log's run time, if the source has a fixed rate.
    void limitTo(LogTime runTime);

    Source* source() override { return this; }
};

} // namespace qtr::stf
