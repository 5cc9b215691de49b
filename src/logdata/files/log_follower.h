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
    Flags ///< changes only whether markers are enabled, visible or splits
};

/// The work that a log's thread has to do. Members that aren't set change nothing.
struct LogWork {
    using Definitions = std::vector<std::shared_ptr<LogChannelInfo>>;
    struct MarkerChange {
        LogDataMarkerInfo markers;
        MarkerEdit edit;
    };

    bool channels = false; ///< channels have been added or removed, or have to be compiled
    bool distance = false, laps = false, cursors = false;
    bool distanceScale = false;        ///< the distance channel's samples or settings have changed
    std::vector<MarkerChange> markers; ///< the oldest first
    std::array<std::optional<Definitions>, 3> maths;
    std::optional<LogCursors> newCursors;
    std::optional<std::vector<double>> referencePoints; ///< metres from the start of each lap
    std::vector<DistanceQuestion> questions;

    bool isAny() const;
};

/// Updates an opened log's maths channels, distance, laps and cursor data, which depend on one another. Only
/// the last three public functions are thread-safe.
class LogFollower {
  public:
    /// Finds the channels whose values are read at the cursors.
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

    /// Does the work, and returns what has changed. If a part fails, the others are still done. Once
    /// `isEnding` returns true, the rest is skipped.
    Changes follow(LogDataSource& source, LogWork work, const std::function<bool()>& isEnding);
    /// True if the distance channel has been compiled since `follow` last checked it.
    bool hasOldDistance() const;
    /// Releases the log's channels.
    void release();

    /// Returns the data at the cursors, as the last call of `follow` has found it.
    std::vector<CursorData> cursorData() const;
    /// These convert between times and metres of the log. They return 0 without a distance channel.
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

    mutable std::mutex mutex; ///< protects all members below
    std::vector<CursorData> cursorResults;
    mutable DistanceLookup sharedDistances;
};

/// Runs a step of the work. Catches and logs its exceptions, so that the other steps can go on.
void attempt(const std::function<void()>& step);

} // namespace qtr
