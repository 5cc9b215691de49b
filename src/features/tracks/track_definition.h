#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "features/tracks/geo_point.h"
#include "framework/base/string.h"

/// A line across a track, at which a lap or a part of one is timed.
struct TrackLine {
    enum class Kind { StartFinish, Start, Finish, Split };

    Kind kind = Kind::StartFinish;
    GeoPoint first; ///< to the right of those who cross it
    GeoPoint second;
    quor::String name;
    quor::String description;
    GeoPoint centre;
    double heading = 0; ///< in which cars cross it: radians from the north clockwise, from 0 to below 2π
    double width = 0;   ///< in metres
};

/// A circuit with the lines at which its laps are timed.
struct TrackDefinition {
    quor::String name;
    quor::String description;
    quor::String sourcePath; ///< empty for a track that came from a display
    uint64_t fileTime = 0;   ///< when that file was last changed, as files tell it
    std::vector<GeoPoint> outline;
    std::vector<TrackLine> lines;

    /// Where laps begin: the first start/finish line, or else the first start line. Null without either.
    const TrackLine* startLine() const;
    /// The same, but throws without either.
    const TrackLine& requireStartLine() const;
    /// The middle of that line.
    GeoPoint startPosition() const;
    /// The name, and on a second line where laps begin.
    quor::String summary() const;
};

/// Tracks don't change once they are made, and any thread may read them.
using TrackPtr = std::shared_ptr<const TrackDefinition>;
