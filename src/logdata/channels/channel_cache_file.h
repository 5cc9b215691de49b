#pragma once

#include <optional>

#include "logdata/channels/log_channel_fields.h"
#include "logdata/channels/peak_data.h"

namespace qtr {

/// Stores the limits and peak data of a recorded channel, for the next time that its log is opened. They are
/// valid only while the log's file and the channel's settings stay the same.
class ChannelCacheFile {
  public:
    struct Content {
        ChannelLimits limits;
        PeakData peaks;
    };

    ChannelCacheFile(const quor::String& logPath, const LogChannelFields& channel);

    /// Returns nothing if the cache file is missing, damaged or outdated. Throws like `SampleCache::reserve`.
    std::optional<Content> load() const;
    /// Saves the data, and throws nothing if that fails.
    void save(const ChannelLimits& limits, const PeakData& peaks) const;

  private:
    std::string header() const;

    const quor::String path;
    const uint64_t stamp; ///< when the log's file was last changed; 0 if unknown
    const std::string digest;
};

} // namespace qtr
