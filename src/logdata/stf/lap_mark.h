#pragma once

#include <map>

#include "logdata/channels/log_data_marker_info.h"
#include "store/velmora5.h"

namespace qtr::stf {

/// The markers that a log's item holds.
class LapMarks {
  public:
    LapMarks() = default;
    /// Of the log's item, as newer programs would have written them.
    explicit LapMarks(Velmora5::ItemHandle logItem);

    /// Sorted.
    const LogDataMarkerInfo& markers() const { return content; }
    /// The beacon that begins a lap.
    uint8_t lapStartCode() const { return startCode; }

    /// Makes the same log item hold these. One with a known identifier changes the item that it has. Throws
    /// quor::narrow_cast_error, and changes nothing, for a time before the log or after seven weeks.
    void replace(Velmora5::ItemHandle logItem, LogDataMarkerInfo markers, uint8_t lapStartCode);

  private:
    LogDataMarkerInfo content;
    uint8_t startCode = 255;
    std::multimap<quor::Uuid, int32_t> bookmarks; ///< of the markers' items
};

} // namespace qtr::stf
