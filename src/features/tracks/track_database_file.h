#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "features/tracks/track_definition.h"

namespace quor {
class Stream;
}

/// The tracks that a display knows, by which it times laps. Of each it has the name and the line at which
/// laps begin.
struct TrackDatabase {
    quor::String name; ///< which displays keep, and the user never sees
    std::vector<TrackPtr> tracks;
};

/// The tracks of one database of whose names another one has none.
std::vector<TrackPtr> findMissingTracks(const TrackDatabase& present, const TrackDatabase& next);

// Numbers are little-endian. The file begins with 64 bytes:
//
//      0  "TRACKDB01V00"
//     12  the database's name, 16 bytes
//     28  "01V00", 6 bytes
//     34  how many tracks follow, 32 bits
//
// and has 64 more for each track:
//
//      0  the name in UTF-8, at most 35 of 36 bytes
//     36  the line's width in metres, 32 bits
//     40  the longitude, the latitude and the heading, in degrees, as three doubles
//
// Texts are filled up with zeros.

constexpr size_t mostDatabaseTracks = 2047;
constexpr size_t longestTrackName = 35; ///< in bytes of UTF-8

/// Throws when the stream holds no such file, or not all of it.
TrackDatabase readTrackDatabase(quor::Stream& stream);
/// Orders the tracks by their names, capitals first. Throws before anything is written when there are too
/// many, or when laps begin nowhere on one.
void writeTrackDatabase(TrackDatabase database, quor::Stream& stream);
/// Gives such a file the name of the one that it replaces. Does nothing when that has none, and to other
/// bytes.
void keepDatabaseName(std::string& file, std::string_view replaced);
