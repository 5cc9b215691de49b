#pragma once

#include <functional>
#include <map>
#include <optional>
#include <span>
#include <vector>

#include "logdata/channels/log_data_lap_info.h"
#include "logdata/channels/math_channel_reader.h"
#include "logdata/evaluation/distance_lookup.h"

namespace qtr {

/// A cursor that the user has set in a log.
struct LogCursor {
    int32_t id = 0;
    LogTime time = 0;
    LogTime timeFromReference = 0; ///< used instead of `time` if `followReference` is true
    LogTime timeShift = 0;
    double distanceShift = 0; ///< metres

    bool operator==(const LogCursor&) const = default;
};

struct LogCursors {
    std::vector<LogCursor> cursors;
    bool followReference = false;
    LogTime referenceTime = 0;
    double distanceShift = 0; ///< metres, for all cursors; ignored if `followReference` is true

    bool operator==(const LogCursors&) const = default;
};

/// A channel's sample at a cursor.
struct CursorValue {
    quor::String name;
    quor::RCPtr<LogChannel> channel{}; ///< null if the log has no channel of that name
    std::optional<uint64_t> index{};   ///< empty if the channel has no sample there
    LogTime time = 0;
    quor::TaggedNumber value{}; ///< scaled by the channel's `unitGain` and `unitOffset`
    quor::String text{};
    int decimals = 4;
};

/// A log's data at one cursor.
struct CursorData {
    int32_t cursorId = 0;
    LogTime cursorTime = 0;
    LogTime time = 0;       ///< time of the samples: the cursor's time with all shifts
    double distance = 0;    ///< metres at `cursorTime`
    double driven = 0;      ///< metres from `cursorTime` to `time`
    LogTime lapTime = 0;    ///< since the lap's start; 0 without laps
    double lapDistance = 0; ///< metres since the lap's start
    std::vector<CursorValue> values;
};

/// Reads the values of channels at cursors. Keeps a reader for each channel, so that the next call is faster.
/// Only one thread may use this object at a time.
class CursorValueReader {
  public:
    using FindChannel = std::function<quor::RCPtr<LogChannel>(const quor::String& name)>;

    /// Returns the data at each cursor. If `distances` has no channel, all distances are 0, and shifts by a
    /// distance are ignored. `laps` may be null.
    std::vector<CursorData> read(const LogCursors& cursors, std::span<const quor::String> channelNames,
                                 const FindChannel& findChannel, DistanceLookup& distances,
                                 const LogDataLapInfo* laps);
    /// Releases the channels.
    void clear() { readers.clear(); }

  private:
    CursorValue readChannel(const quor::String& name, const quor::RCPtr<LogChannel>& channel, LogTime time);
    void readSample(CursorValue& found, const LogChannelInfo& info, LogTime time);

    std::map<quor::String, MathChannelReader> readers;
};

} // namespace qtr
