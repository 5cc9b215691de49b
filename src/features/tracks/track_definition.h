#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "features/tracks/geo_point.h"
#include "framework/base/string.h"

/// A line across a track, at which times are taken.
struct TrackLine {
    enum class Kind { StartFinish, Start, Finish, Split };

    Kind kind = Kind::StartFinish;
    GeoPoint first; ///< the right end for cars that cross the line
    GeoPoint second;
    quor::String name;
    quor::String description;
    GeoPoint centre;
    /// The direction in which cars cross the line: radians clockwise from the north.
    double heading = 0;
    double width = 0; ///< in metres
};

/// A circuit with the lines at which its laps are timed.
struct TrackDefinition {
    quor::String name;
    quor::String description;
    quor::String sourcePath; ///< empty for a track that came from a display
    uint64_t fileTime = 0;   ///< when the file was last changed, counted like `quor::fileTimeNow`
    std::vector<GeoPoint> outline;
    std::vector<TrackLine> lines;

    /// Returns the line at which laps begin: the first start/finish line, or else the first start line. Null
    /// if there is neither.
    const TrackLine* startLine() const;
    /// Returns the line at which laps begin, and throws if there is none.
    const TrackLine& requireStartLine() const;
    /// Returns the middle of the line at which laps begin.
    GeoPoint startPosition() const;
    /// Returns the name, and on a second line the place where laps begin.
    quor::String summary() const;
};

/// Tracks never change after they are made, so any thread may read them.
using TrackPtr = std::shared_ptr<const TrackDefinition>;
