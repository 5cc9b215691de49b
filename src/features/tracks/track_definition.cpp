#include "features/tracks/track_definition.h"

#include <algorithm>

#include "features/tracks/coordinate_text.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"

using quor::translate;

const TrackLine* TrackDefinition::startLine() const {
    for (const auto kind : {TrackLine::Kind::StartFinish, TrackLine::Kind::Start}) {
        const auto line = std::ranges::find(lines, kind, &TrackLine::kind);
        if (line != lines.end()) return &*line;
    }
    return nullptr;
}

const TrackLine& TrackDefinition::requireStartLine() const {
    if (const TrackLine* const line = startLine()) return *line;
    throw quor::Exception(translate("Track must have a start or start/finish split."));
}

GeoPoint TrackDefinition::startPosition() const {
    const TrackLine* const line = startLine();
    return line ? line->centre : GeoPoint();
}

TrackDefinition::Crossing TrackDefinition::startCrossing() const {
    const TrackLine* const line = startLine();
    if (!line || outline.empty()) return Crossing::Counted;
    const TangentPlane ground(line->first);
    const PlanePoint end = ground.project(line->second);
    const double length = end.east * end.east + end.north * end.north;
    Crossing found = Crossing::None;
    // The course is closed, whether it was drawn so or not.
    PlanePoint from = ground.project(outline.back());
    for (const GeoPoint& point : outline) {
        const PlanePoint to = ground.project(point);
        const double before = end.east * from.north - end.north * from.east;
        const double behind = end.east * to.north - end.north * to.east;
        if ((before <= 0) != (behind <= 0)) {
            const double share = before / (before - behind);
            const PlanePoint crossing{from.east + share * (to.east - from.east),
                                      from.north + share * (to.north - from.north)};
            const double along = crossing.east * end.east + crossing.north * end.north;
            if (along >= 0 && along <= length) {
                if (before > 0) return Crossing::Counted;
                found = Crossing::Backwards;
            }
        }
        from = to;
    }
    return found;
}

quor::String TrackDefinition::summary() const {
    const TrackLine* const line = startLine();
    if (!line) return name;
    return name + "\n" +
           translate("%0 %1, Course: %2°")
               .arg(formatLatitude(line->centre.latitude))
               .arg(formatLongitude(line->centre.longitude))
               .arg(line->heading / radiansPerDegree, 0, 'f', 0)
               .text();
}
