#pragma once

#include <optional>

#include "logdata/channels/log_channel_fields.h"
#include "logdata/channels/peak_data.h"

namespace qtr {

/// Keeps what was found in a recorded channel's samples until its log is opened again. It counts for one
/// state of the log's file and of the channel's settings.
class ChannelCacheFile {
  public:
    struct Content {
        ChannelLimits limits;
        PeakData peaks;
    };

    ChannelCacheFile(const quor::String& logPath, const LogChannelFields& channel);

    /// Nothing for a file that is missing, damaged or outdated. Throws as `SampleCache::reserve` does.
    std::optional<Content> load() const;
    /// Where that fails, the samples are read again next time.
    void save(const ChannelLimits& limits, const PeakData& peaks) const;

  private:
    std::string header() const;

    const quor::String path;
    const uint64_t stamp; ///< when the log was written; 0 where nobody knows
    const std::string digest;
};

} // namespace qtr
