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

/// A moment at which a user looks at a log.
struct LogCursor {
    int32_t id = 0;
    LogTime time = 0;
    LogTime timeFromReference = 0; ///< counts in place of `time` while cursors follow the reference
    LogTime timeShift = 0;
    double distanceShift = 0; ///< metres

    bool operator==(const LogCursor&) const = default;
};

struct LogCursors {
    std::vector<LogCursor> cursors;
    bool followReference = false;
    LogTime referenceTime = 0;
    double distanceShift = 0; ///< metres, of all cursors that don't follow the reference

    bool operator==(const LogCursors&) const = default;
};

/// A channel's sample at a cursor.
struct CursorValue {
    quor::String name;
    quor::RCPtr<LogChannel> channel{}; ///< null where the log has none of that name
    std::optional<uint64_t> index{};   ///< none where the channel has no sample that can be read
    LogTime time = 0;
    quor::TaggedNumber value{}; ///< as the user wants to see it
    quor::String text{};
    int decimals = 4;
};

/// What a log has at one cursor.
struct CursorData {
    int32_t cursorId = 0;
    LogTime cursorTime = 0;
    LogTime time = 0;       ///< of the samples: the cursor's with all its shifts
    double distance = 0;    ///< metres, at the cursor's own time
    double driven = 0;      ///< metres from there to the time of the samples
    LogTime lapTime = 0;    ///< since the lap's start; 0 without laps
    double lapDistance = 0; ///< the same in metres
    std::vector<CursorValue> values;
};

/// Reads channels at cursors, and keeps its place in each of them. One thread uses it at a time.
class CursorValueReader {
  public:
    using FindChannel = std::function<quor::RCPtr<LogChannel>(const quor::String& name)>;

    /// Distances are 0, and don't shift cursors, where the lookup has no channel. The laps may be null.
    std::vector<CursorData> read(const LogCursors& cursors, std::span<const quor::String> channelNames,
                                 const FindChannel& findChannel, DistanceLookup& distances,
                                 const LogDataLapInfo* laps);
    /// Lets go of the channels.
    void clear() { readers.clear(); }

  private:
    CursorValue readChannel(const quor::String& name, const quor::RCPtr<LogChannel>& channel, LogTime time);
    void readSample(CursorValue& found, const LogChannelInfo& info, LogTime time);

    std::map<quor::String, MathChannelReader> readers;
};

} // namespace qtr
