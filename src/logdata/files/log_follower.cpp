#include "logdata/files/log_follower.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "framework/base/log.h"

namespace qtr {

namespace {

/// Copies the flags of the edited markers to the markers with the same kind, time and beacon.
LogDataMarkerInfo withFlagsOf(LogDataMarkerInfo markers, const LogDataMarkerInfo& edited) {
    for (LogMarker& marker : markers) {
        const auto found = std::ranges::find_if(edited, [&](const LogMarker& other) {
            return other.kind == marker.kind && other.time == marker.time && other.beacon == marker.beacon;
        });
        if (found == edited.end()) continue;
        marker.isEnabled = found->isEnabled;
        marker.isVisible = found->isVisible;
        marker.isSplit = found->isSplit;
    }
    return markers;
}

} // namespace

void attempt(const std::function<void()>& step) {
    try {
        step();
    } catch (const quor::Exception&) { // it has been logged
    } catch (const std::exception& reason) {
        quor::logging::Log::writeError("LogFile: ", quor::String(reason.what()));
    }
}

bool LogWork::isAny() const {
    return channels || distance || distanceScale || laps || cursors || !markers.empty() || newCursors ||
           referencePoints || !questions.empty() ||
           std::ranges::any_of(maths, [](const auto& list) { return list.has_value(); });
}

LogFollower::Changes LogFollower::follow(LogDataSource& source, LogWork work,
                                         const std::function<bool()>& isEnding) {
    const auto takeStep = [&](const std::function<void()>& step) {
        if (!isEnding()) attempt(step);
    };
    Changes changes;
    for (LogWork::MarkerChange& change : work.markers)
        takeStep([&] { changeMarkers(source, std::move(change)); });
    changes.channels = work.channels;
    for (size_t list = 0; list < work.maths.size(); ++list)
        if (work.maths[list])
            takeStep([&] { changes.channels |= source.updateMathChannels(list, *work.maths[list]); });
    if (work.distance || work.distanceScale || changes.channels)
        takeStep([&] { changes.distance = followDistance(source, work.distanceScale); });
    if (changes.channels) {
        takeStep([&] { source.startChannels(); });
        cursorReader.clear();
    }
    if (work.referencePoints) referencePoints = *std::move(work.referencePoints);
    changes.laps = work.laps || work.referencePoints || !work.markers.empty() || changes.distance;
    if (changes.laps) takeStep([&] { followLaps(source); });
    if (work.newCursors) cursors = *std::move(work.newCursors);
    changes.cursors = work.cursors || work.newCursors || changes.laps || changes.channels;
    if (changes.cursors) takeStep([&] { followCursors(source); });
    for (const DistanceQuestion& question : work.questions) {
        if (isEnding()) break;
        if (question.future->isCancelled()) continue;
        DistanceQuestion::Report report = [future = question.future] { future->cancel(); };
        attempt([&] { report = question.answer(distances); });
        changes.answers.push_back(std::move(report));
    }
    return changes;
}

void LogFollower::changeMarkers(LogDataSource& source, LogWork::MarkerChange change) {
    if (change.edit == MarkerEdit::Flags) change.markers = withFlagsOf(*source.markerInfo(), change.markers);
    source.setMarkers(std::move(change.markers));
}

bool LogFollower::hasOldDistance() const {
    const quor::RCPtr<LogChannel>& channel = distances.channel();
    return channel && channel->compiledGeneration() != distanceGeneration;
}

bool LogFollower::followDistance(LogDataSource& source, bool hasOtherScale) {
    const quor::RCPtr<LogChannel> channel = source.selectDistanceChannel(settings);
    const int generation = channel ? channel->compiledGeneration() : 0;
    if (!hasOtherScale && channel == distances.channel() && generation == distanceGeneration) return false;
    distanceGeneration = generation;
    distances.bind(channel);
    const std::lock_guard lock(mutex);
    sharedDistances.bind(channel);
    return true;
}

void LogFollower::followLaps(LogDataSource& source) {
    const LogDataSource::Info summary = source.getSummary();
    LogDataLapInfo laps = buildLapTable(*source.markerInfo(), summary.lapBeacon, summary.duration);
    distances.setReferencePoints(laps, referencePoints);
    source.setLapInfo(laps);
}

void LogFollower::followCursors(LogDataSource& source) {
    std::vector<CursorData> found =
        cursorReader.read(cursors, channels.names(), channels.find, distances, source.ownLapInfo().get());
    const std::lock_guard lock(mutex);
    cursorResults.swap(found);
}

void LogFollower::release() {
    distances.bind(nullptr);
    cursorReader.clear();
    const std::lock_guard lock(mutex);
    sharedDistances.bind(nullptr);
}

std::vector<CursorData> LogFollower::cursorData() const {
    const std::lock_guard lock(mutex);
    return cursorResults;
}

double LogFollower::timeToDistance(LogTime time) const {
    const std::lock_guard lock(mutex);
    return sharedDistances.distanceAt(time);
}

LogTime LogFollower::distanceToTime(double metres) const {
    const std::lock_guard lock(mutex);
    return sharedDistances.timeAtDistance(metres);
}

} // namespace qtr
