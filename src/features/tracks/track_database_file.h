#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "features/tracks/track_definition.h"

namespace quor {
class Stream;
}

/// The tracks that a display uses for lap timing. The display only stores the name of each track, and the
/// line at which laps begin.
struct TrackDatabase {
    quor::String name; ///< stored by displays, but never shown to users
    std::vector<TrackPtr> tracks;
};

/// Returns the tracks of `present` whose names `next` doesn't contain.
std::vector<TrackPtr> findMissingTracks(const TrackDatabase& present, const TrackDatabase& next);

// A database file is little-endian, and begins with 64 bytes:
//
//      0  "TRACKDB01V00"
//     12  the database's name, 16 bytes
//     28  "01V00", 6 bytes
//     34  how many tracks follow, 32 bits
//
// and has 64 more bytes for each track:
//
//      0  the name in UTF-8, at most 35 of 36 bytes
//     36  the line's width in metres, 32 bits
//     40  the longitude, the latitude and the heading, in degrees, as three doubles
//
// Texts are filled up with zeros.

constexpr size_t mostDatabaseTracks = 2047;
constexpr size_t longestTrackName = 35; ///< in bytes of UTF-8

/// Reads a database. Throws if the stream doesn't contain a complete one.
TrackDatabase readTrackDatabase(quor::Stream& stream);
/// Writes the tracks, sorted by name. Throws before writing if there are too many tracks, or if a track has
/// no start line.
void writeTrackDatabase(TrackDatabase database, quor::Stream& stream);
/// Copies the database name from `replaced` to `file`.
void keepDatabaseName(std::string& file, std::string_view replaced);
