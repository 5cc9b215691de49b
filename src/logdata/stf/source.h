#pragma once

#include "logdata/stf/channel.h"
#include "logdata/stf/sample_bytes.h"
#include "logdata/stf/time_source.h"

namespace qtr::stf {

/// An input that a logger has recorded, with its samples.
class Source final : public Channel {
  public:
    /// Its samples are raw.
    explicit Source(std::shared_ptr<LogChannelInfo> info);

    static constexpr uint8_t noStorageType = 255;
    /// As the file's record of this channel tells it, and shall go on telling.
    uint8_t recordedStorageType = noStorageType;

    SampleBytes bytes;
    int32_t dataBookmark = -1;
    LogTime startTime = 0;              ///< of the first sample
    quor::RCPtr<TimeSource> timeSource; ///< null for samples with a period

    /// None where nothing tells their size or their times.
    uint64_t sampleCount() const;

    /// Takes the samples of a TID_DATA item. False, with a message in `info`, when they are missing.
    bool bind(Velmora5::ItemHandle dataItem, const quor::Rational& baseUnit);
    /// Takes them anew after the session has moved or changed them.
    void rebind(const Velmora5::Session& session);
    /// Lets go of them, before their item goes.
    void release();
    /// A log holds no more samples than its run time has periods.
    void limitTo(LogTime runTime);

    Source* source() override { return this; }
};

} // namespace qtr::stf
