#pragma once

#include <array>
#include <functional>
#include <mutex>
#include <optional>
#include <vector>

#include "logdata/files/cursor_values.h"
#include "logdata/files/distance_channel.h"
#include "logdata/files/distance_questions.h"
#include "logdata/files/log_data_source.h"

namespace qtr {

enum class MarkerEdit {
    Replace,
    Flags ///< only which ones count, are shown and are splits
};

/// What a log's thread is to do. What isn't set stays.
struct LogWork {
    using Definitions = std::vector<std::shared_ptr<LogChannelInfo>>;
    struct MarkerChange {
        LogDataMarkerInfo markers;
        MarkerEdit edit;
    };

    bool channels = false; ///< some have come or gone, or have to be compiled
    bool distance = false, laps = false, cursors = false;
    bool distanceScale = false;        ///< the distance channel has other samples
    std::vector<MarkerChange> markers; ///< the oldest first
    std::array<std::optional<Definitions>, 3> maths;
    std::optional<LogCursors> newCursors;
    std::optional<std::vector<double>> referencePoints; ///< metres from the start of each lap
    std::vector<DistanceQuestion> questions;

    bool isAny() const;
};

/// Keeps an opened log's maths channels, distance, laps and cursors in step with one another. Its log's
/// thread owns it; the last three members are for any thread.
class LogFollower {
  public:
    /// Where cursors find their channels.
    struct Channels {
        CursorValueReader::FindChannel find;
        std::function<std::vector<quor::String>()> names;
    };
    struct Changes {
        bool channels = false, distance = false, laps = false, cursors = false;
        std::vector<DistanceQuestion::Report> answers{};
    };

    LogFollower(DistanceSettings settings, Channels channels)
        : settings(std::move(settings)), channels(std::move(channels)) {}

    /// A part that fails leaves the rest of the work as it is. Questions that come after `isEnding` holds
    /// have no answer.
    Changes follow(LogDataSource& source, LogWork work, const std::function<bool()>& isEnding);
    /// Whether the distance channel was compiled without it.
    bool hasOldDistance() const;
    /// Lets go of the log's channels.
    void release();

    /// For the cursors that were set, or for earlier ones.
    std::vector<CursorData> cursorData() const;
    /// Between times and metres of the log; 0 without a distance channel.
    double timeToDistance(LogTime time) const;
    LogTime distanceToTime(double metres) const;

  private:
    static void changeMarkers(LogDataSource& source, LogWork::MarkerChange change);
    bool followDistance(LogDataSource& source, bool hasOtherScale);
    void followLaps(LogDataSource& source);
    void followCursors(LogDataSource& source);

    const DistanceSettings settings;
    const Channels channels;
    DistanceLookup distances;
    int distanceGeneration = 0;
    CursorValueReader cursorReader;
    LogCursors cursors;
    std::vector<double> referencePoints;

    mutable std::mutex mutex; ///< guards all that follows
    std::vector<CursorData> cursorResults;
    mutable DistanceLookup sharedDistances;
};

/// A part of a log that can't be read leaves the rest of it at work.
void attempt(const std::function<void()>& step);

} // namespace qtr
