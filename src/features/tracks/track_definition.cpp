/*
 * Finds the line at which a track's laps begin, and derives the start position and the summary for
 * lists from it.
 */
#include "features/tracks/track_definition.h"

#include <algorithm>
#include <cmath>

#include "features/tracks/coordinate_text.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"

using quor::translate;

const TrackLine* TrackDefinition::startLine() const {
    // The order of the kinds matters: a start/finish line wins even if a start line comes before
    // it in `lines`. The result points into `lines`, so it is valid only as long as they are.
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

quor::String TrackDefinition::summary() const {
    const TrackLine* const line = startLine();
    if (!line) return name;
    // The remainder turns a rounded 360 into 0, for example with a heading of 359.7°.
    return name + "\n" +
           translate("%0 %1, Course: %2°")
               .arg(formatLatitude(line->centre.latitude))
               .arg(formatLongitude(line->centre.longitude))
               .arg(std::lround(line->heading / radiansPerDegree) % 360)
               .text();
}
