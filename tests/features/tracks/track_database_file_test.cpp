/*
 * Writes track databases into a string and then unpacks them with Python or reads them back. The
 * helpers build sample tracks, wrap the two stream functions and turn an exception into text that
 * can be compared. The tests cover the 64-byte records, the round trip, the limits on count and
 * content, and input that is cut or altered.
 */
#include "features/tracks/track_database_file.h"

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/services/files.h"
#include "support/damaged_input.h"
#include "support/printed_by.h"
#include "support/temporary_folder.h"

using quor::String;

namespace {

// A split line goes in ahead of the line of the given kind, so a start line has to be found by its
// kind and not by its position.
TrackPtr track(const String& name, TrackLine::Kind kind = TrackLine::Kind::StartFinish, double width = 12) {
    TrackDefinition track{.name = name};
    track.lines.push_back({.kind = TrackLine::Kind::Split, .width = 1});
    track.lines.push_back({.kind = kind,
                           .centre = {5.5 * radiansPerDegree, -50.25 * radiansPerDegree, 300},
                           .heading = 1.5 * radiansPerDegree,
                           .width = width});
    return std::make_shared<TrackDefinition>(std::move(track));
}

std::string write(const TrackDatabase& database) {
    quor::StdStringStream stream;
    writeTrackDatabase(database, stream);
    return stream.take();
}

TrackDatabase read(const std::string& file) {
    quor::ConstMemRefStream stream(file.data(), std::ssize(file));
    return readTrackDatabase(stream);
}

template <class Action>
std::string complaint(Action act) {
    try {
        act();
        return "none";
    } catch (const quor::Exception& error) {
        return error.message().toUtf8();
    }
}

} // namespace

TEST(TrackDatabases, TellWhatAnotherOneLacks) {
    const TrackDatabase present{.tracks = {track("Kept"), track("Gone"), track("Kept")}};
    // The name decides, not the kind of line, and one Kept in the other database answers for both
    // here. Gone is returned as the same object, not as a copy.
    const std::vector<TrackPtr> missing =
        findMissingTracks(present, {.tracks = {track("Kept", TrackLine::Kind::Start), track("New")}});
    ASSERT_EQ(missing.size(), 1u);
    EXPECT_EQ(missing[0], present.tracks[1]);
}

TEST(TrackDatabases, AreReadByOtherPrograms) {
    const TemporaryFolder folder;
    const std::string file = (folder.path / "tracks.dat").string();
    // With the two bytes of é the name would fill all 36 bytes of its field. The whole letter is
    // dropped, as half of it would make `decode` fail.
    const std::string shortened(34, 'x');
    quor::writeFileBytes(
        String(file),
        write({.name = "a name of 16 bytes",
               .tracks = {track("b"), track("A", TrackLine::Kind::Start, 12.2), track(shortened + "é")}}));
    // The header takes 12 + 16 + 6 + 4 + 26 = 64 bytes and a track 36 + 4 + 3 * 8 = 64,
    // little-endian and unpadded.
    const std::string python =
        "/usr/bin/python3 -c '\n"
        "import struct, sys\n"
        "file = open(sys.argv[1], \"rb\").read()\n"
        "print(struct.unpack_from(\"<12s16s6sI26s\", file))\n"
        "for at in range(64, len(file), 64):\n"
        "    name, *rest = struct.unpack_from(\"<36sIddd\", file, at)\n"
        "    print(name.rstrip(b\"\\0\").decode(), *(round(n, 9) for n in rest))' ";
    // Tracks come out sorted by name, not in the order given, and the width of 12.2 is rounded up
    // to 13.
    EXPECT_EQ(
        printedBy(python + file), "(b'TRACKDB01V00', b'a name of 16 byt', b'01V00\\x00', 3, b'" +
                                      [] {
                                          std::string zeros;
                                          for (int byte = 0; byte < 26; ++byte) zeros += "\\x00";
                                          return zeros;
                                      }() +
                                      "')\nA 13 5.5 -50.25 1.5\nb 12 5.5 -50.25 1.5\n" + shortened +
                                      " 12 5.5 -50.25 1.5\n");
}

TEST(TrackDatabases, ComeBackEqual) {
    const std::string file = write({.name = "München", .tracks = {track("Spa"), track("Ähre")}});
    const TrackDatabase database = read(file);
    ASSERT_EQ(database.tracks.size(), 2);
    const TrackLine& line = database.tracks[0]->requireStartLine();
    EXPECT_EQ(database.name, "München");
    EXPECT_EQ(database.tracks[0]->summary(), "Spa\n50° 15'00.00\" S 5° 30'00.00\" E, Course: 2°");
    // Cars cross the line to the north, so it is drawn from the east to the west.
    EXPECT_GT(line.first.longitude, line.second.longitude);
    EXPECT_EQ(write(database), file);
    EXPECT_TRUE(survivesDamage(file, [](const std::string& damaged) { read(damaged); }));
}

TEST(TrackDatabases, RefuseWhatDisplaysCannotHold) {
    EXPECT_EQ(write({}).size(), 64);
    const std::vector<TrackPtr> most(2047, track("Spa"));
    const std::string full = write({.tracks = most});
    // Both refusals must come before the first byte is written. The second list begins with a
    // valid track, so checking each one just before writing it would already leave output behind.
    quor::StdStringStream untouched;
    auto tooMany = most;
    tooMany.push_back(track("Spa"));
    EXPECT_EQ(complaint([&] { writeTrackDatabase({.tracks = tooMany}, untouched); }),
              "Too many tracks to export: 2048");
    EXPECT_EQ(complaint([&] {
                  writeTrackDatabase({.tracks = {track("A"), track("B", TrackLine::Kind::Finish)}},
                                     untouched);
              }),
              "Track must have a start or start/finish split.");
    EXPECT_EQ(untouched.size(), 0);

    // Bytes 34 and 35 are the low half of the count (12 + 16 + 6 = 34), which now claims 65535
    // tracks where 2047 follow. Byte 12 starts the name.
    std::string boastful = full;
    boastful[34] = boastful[35] = '\xFF';
    boastful[12] = '\x01';
    EXPECT_EQ(read(boastful).tracks.size(), 2047);
    EXPECT_EQ(read(boastful).name, "?");
    EXPECT_EQ(complaint([] {
                  read(
                      "TRACKDB\x02"
                      "2V00 and more");
              }),
              "Track database version not supported: TRACKDB?2V00");
    // 1000 bytes hold the header, 14 whole tracks and part of another, while the count says 2047.
    EXPECT_NE(complaint([&] { read(full.substr(0, 1000)); }), "none");
}
