#pragma once

#include <map>

#include "logdata/channels/log_data_marker_info.h"
#include "store/velmora5.h"

namespace qtr::stf {

/// The markers in a log's item.
class LapMarks {
  public:
    LapMarks() = default;
    /// Reads the markers of a log's item. Markers of old loggers are changed to the form that newer loggers
    /// use.
    explicit LapMarks(Velmora5::ItemHandle logItem);

    /// Returns the markers, sorted by time.
    const LogDataMarkerInfo& markers() const { return content; }
    /// The beacon that begins a lap.
    uint8_t lapStartCode() const { return startCode; }

    /// Replaces the markers, also in the log's item. Throws, and changes nothing, if a marker's time is out
    /// of range, or if there are more than 65535 markers.
    void replace(Velmora5::ItemHandle logItem, LogDataMarkerInfo markers, uint8_t lapStartCode);

  private:
    LogDataMarkerInfo content;
    uint8_t startCode = 255;
    std::multimap<quor::Uuid, int32_t> bookmarks; ///< bookmarks of the markers' items
};

} // namespace qtr::stf
