/*
 * Converts track databases between TrackDatabase objects and the byte layout that the header
 * describes. Reading and writing pass through the fields in the same order: magic, name, version,
 * count, unused bytes, then one block per track. A change in one direction therefore needs its
 * counterpart in the other. Angles are degrees in the file and radians in memory. The ends of a
 * line aren't stored, so reading works them out from its centre, heading and width.
 */
#include "features/tracks/track_database_file.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "framework/base/exception.h"
#include "framework/base/text_range.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/stream.h"

using quor::translate;

namespace {

constexpr std::string_view magic = "TRACKDB01V00";
constexpr std::string_view version = "01V00";
constexpr int64_t databaseNameSize = 16;
constexpr int64_t versionSize = 6;
// One byte more than the longest name, so that a zero follows even a name of 35 bytes.
constexpr int64_t trackNameSize = longestTrackName + 1;
constexpr int64_t unusedHeaderSize = 26;

/// Reads a text that is filled up with zeros.
std::string readField(quor::Stream& stream, int64_t size) {
    std::string bytes(size, '\0');
    stream.read(bytes.data(), size);
    return bytes.substr(0, bytes.find('\0'));
}

/// Writes a text, filled up with zeros. Cuts long texts between two characters.
void writeField(quor::Stream& stream, quor::String text, int64_t size, size_t longest) {
    // Each character takes at least one byte, so this never cuts too much. It spares the loop
    // below most of its work with very long texts.
    text.Truncate(longest);
    while (text.toUtf8().size() > longest) text.RemoveLast();
    std::string bytes = text.toUtf8();
    bytes.resize(size);
    stream.write(bytes);
}

double readDegrees(quor::Stream& stream) {
    const auto degrees = std::bit_cast<double>(stream.readValue<uint64_t>());
    // Refuses NaN and infinity here, before they can spread through the sines and projections in
    // readTrack.
    if (!std::isfinite(degrees)) throw quor::Exception(translate("The track database is damaged."));
    return degrees * radiansPerDegree;
}

void writeDegrees(quor::Stream& stream, double angle) {
    stream.writeValue(std::bit_cast<uint64_t>(angle / radiansPerDegree));
}

TrackPtr readTrack(quor::Stream& stream) {
    const auto track = std::make_shared<TrackDefinition>();
    track->name = quor::String(readField(stream, trackNameSize));
    TrackLine& line = track->lines.emplace_back();
    line.width = stream.readValue<uint32_t>();
    line.centre.longitude = readDegrees(stream);
    line.centre.latitude = readDegrees(stream);
    line.heading = readDegrees(stream);
    // Points from the centre to the left end, as seen by cars that cross the line. With heading 0
    // and width 20 it is 10 m to the west, so `second` lies there and `first` lies 10 m to the
    // east.
    const PlanePoint half{-std::cos(line.heading) * line.width / 2, std::sin(line.heading) * line.width / 2};
    const TangentPlane ground(line.centre);
    line.first = ground.unproject({-half.east, -half.north});
    line.second = ground.unproject(half);
    return track;
}

void writeTrack(quor::Stream& stream, const TrackDefinition& track) {
    const TrackLine& line = track.requireStartLine();
    writeField(stream, track.name, trackNameSize, longestTrackName);
    // The file has whole metres, and rounding up keeps the line from getting narrower: 12.3
    // becomes 13.
    stream.writeValue(static_cast<uint32_t>(std::ceil(line.width)));
    writeDegrees(stream, line.centre.longitude);
    writeDegrees(stream, line.centre.latitude);
    writeDegrees(stream, line.heading);
}

} // namespace

std::vector<TrackPtr> findMissingTracks(const TrackDatabase& present, const TrackDatabase& next) {
    std::vector<TrackPtr> missing;
    std::ranges::copy_if(present.tracks, std::back_inserter(missing), [&next](const TrackPtr& track) {
        return std::ranges::none_of(next.tracks,
                                    [&](const TrackPtr& each) { return each->name == track->name; });
    });
    return missing;
}

TrackDatabase readTrackDatabase(quor::Stream& stream) {
    const std::string found = readField(stream, magic.size());
    if (found != magic)
        throw quor::Exception(
            translate("Track database version not supported: %0").arg(quor::toPrintable(found)));
    TrackDatabase database{.name = quor::toPrintable(readField(stream, databaseNameSize))};
    readField(stream, versionSize);
    // Larger counts are cut to 2047, so at most that many blocks are read.
    const auto count = std::min<size_t>(stream.readValue<uint32_t>(), mostDatabaseTracks);
    stream.seek(unusedHeaderSize, quor::Stream::Origin::Current);
    while (database.tracks.size() < count) database.tracks.push_back(readTrack(stream));
    return database;
}

void writeTrackDatabase(TrackDatabase database, quor::Stream& stream) {
    std::vector<TrackPtr>& tracks = database.tracks;
    if (tracks.size() > mostDatabaseTracks)
        throw quor::Exception(translate("Too many tracks to export: %0").arg(tracks.size()));
    // Checked for all tracks before the first byte, because writeTrack would otherwise throw in
    // the middle of the file.
    for (const TrackPtr& track : tracks) track->requireStartLine();
    // Sorts the function's own copy of the list. Tracks with equal names keep their order.
    std::ranges::stable_sort(tracks, {}, [](const TrackPtr& track) { return track->name.view(); });

    stream.write(std::string(magic));
    writeField(stream, database.name, databaseNameSize, databaseNameSize);
    writeField(stream, version, versionSize, version.size());
    stream.writeValue(static_cast<uint32_t>(tracks.size()));
    stream.writeZeros(unusedHeaderSize);
    for (const TrackPtr& track : tracks) writeTrack(stream, *track);
}

void keepDatabaseName(std::string& file, std::string_view replaced) {
    const auto isDatabase = [](std::string_view bytes) {
        return bytes.starts_with(magic) && bytes.size() >= magic.size() + databaseNameSize;
    };
    // Both must have the magic and a whole name field, 28 bytes in total. If the name in
    // `replaced` begins with a zero it is empty, and `file` keeps its own.
    if (isDatabase(file) && isDatabase(replaced) && replaced[magic.size()] != '\0')
        file.replace(magic.size(), databaseNameSize, replaced.substr(magic.size(), databaseNameSize));
}
