#pragma once

#include <optional>

#include "features/tracks/track_definition.h"

/// A track projected on flat ground, for its picture.
class TrackOutline {
  public:
    struct Line {
        TrackLine::Kind kind;
        PlanePoint middle;
        PlanePoint direction; ///< the direction in which cars cross it, with the length 1
    };
    struct Bounds {
        PlanePoint southWest;
        PlanePoint northEast;

        /// The length of the longer side.
        double extent() const;
    };

    explicit TrackOutline(const TrackDefinition& track);

    const std::vector<PlanePoint>& course() const { return points; }
    const std::vector<Line>& lines() const { return crossings; }
    /// The bounds of the course and the lines. Empty if the course covers no area.
    std::optional<Bounds> bounds() const;

  private:
    PlanePoint add(const GeoPoint& point, const TangentPlane& ground);

    std::vector<PlanePoint> points;
    std::vector<Line> crossings;
    std::optional<Bounds> box;
};
