#pragma once

#include <optional>

#include "features/tracks/track_definition.h"

/// A track as it lies on flat ground, for its picture.
class TrackOutline {
  public:
    struct Line {
        TrackLine::Kind kind;
        PlanePoint middle;
        PlanePoint direction; ///< of a length of 1, in which cars cross it
    };
    struct Bounds {
        PlanePoint southWest;
        PlanePoint northEast;

        /// The longer side.
        double extent() const;
    };

    explicit TrackOutline(const TrackDefinition& track);

    const std::vector<PlanePoint>& course() const { return points; }
    const std::vector<Line>& lines() const { return crossings; }
    /// Around the course and the lines. Nothing when there is no course, or no area that it takes.
    std::optional<Bounds> bounds() const;

  private:
    PlanePoint add(const GeoPoint& point, const TangentPlane& ground);

    std::vector<PlanePoint> points;
    std::vector<Line> crossings;
    std::optional<Bounds> box;
};
