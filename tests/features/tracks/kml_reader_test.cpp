/*
 * Writes KML and KMZ files into a temporary folder, reads them as tracks and checks the lines,
 * names, outlines and error messages. Most tests pass a text to the fixture, which stores it under
 * one fixed file name and calls the reader on that path. Error texts are compared word for word,
 * since they tell users how to repair their drawing.
 */
#include "features/tracks/kml_reader.h"

#include <gmock/gmock.h>

#include "features/tracks/drawn_track.h"
#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "support/damaged_input.h"
#include "support/printed_by.h"
#include "support/temporary_folder.h"

using quor::String;

namespace {

class KmlFiles : public testing::Test {
  protected:
    String write(const char* name, const std::string& text) {
        const String path = quor::fromSystemPath(folder.path / name);
        quor::writeFileBytes(path, text);
        return path;
    }
    // The file name matters: a track without a name of its own is called "Spa", the part before
    // the first dot.
    TrackDefinition read(const std::string& text) { return readKmlTrack(write("Spa.2024.kml", text)); }
    // Returns "none" for a readable text, so accepted and refused inputs fit into one table. Other
    // types of exceptions are not caught and fail the test.
    std::string complaint(const std::string& text) {
        try {
            read(text);
            return "none";
        } catch (const quor::Exception& error) {
            return error.message().toUtf8();
        }
    }

    const TemporaryFolder folder;
    const std::string start = drawnPath("Start", "5,50 5.0001,50");
};

} // namespace

/// The expected courses and widths were calculated by PROJ 9.1: `geod -I +ellps=WGS84`
TEST_F(KmlFiles, LinesAreMeasuredAsTheyAreCrossed) {
    const TrackDefinition track = read(drawnKml(
        drawnPath("Track", "5.98514113549748,50.4422584532374,400 5.97,50.43,390 5.96,50.44") +
        drawnPath("Start/Finish", "5.985225533363579,50.44229111541969 5.985056737631387,50.44222579105512") +
        drawnPath("split", "5.965050984127196,50.43796684996025 5.965100811333541,50.43786371895854") +
        drawnPath("SPLIT 2", "5.967748992257087,50.43246904607224 5.967643027930807,50.43255319156734")));
    ASSERT_EQ(track.lines.size(), 3);
    // Pairs of width in metres and heading in degrees. The heading is the direction from the first
    // point of a line to its second, turned right by 90°: the last line runs at about 321°, and
    // 321 + 90 - 360 gives 51.
    const std::pair<double, double> expected[] = {
        {14.020551, 328.783343}, {12.005751, 252.851693}, {12.012287, 51.188576}};
    for (size_t line = 0; line < 3; ++line) {
        EXPECT_NEAR(track.lines[line].width, expected[line].first, 0.002);
        EXPECT_NEAR(track.lines[line].heading / radiansPerDegree, expected[line].second, 0.02);
    }
    EXPECT_EQ(track.summary(), "Spa\n50° 26'32.13\" N 5° 59'06.51\" E, Course: 329°");
}

/// The files are as written by the two drivers of GDAL.
TEST_F(KmlFiles, AnyWhiteSpaceAndMarkupOfTextsWillDo) {
    // Combines a byte order mark, a name made of an entity and a CDATA section, surrounding white
    // space, and styles between the name and the points.
    const TrackDefinition flat = read(
        "\xEF\xBB\xBF<kml><Document id=\"root_doc\"><Folder><name> Spa &amp; <![CDATA[<back>]]>\n</name>"
        "<description>Two &#233;t&eacute;s</description>\n  <Placemark>\n\t<name>Track</name>\n"
        "\t<Style><LineStyle><color>ff0000ff</color></LineStyle></Style>\n      <LineString><coordinates>"
        "5,50,1 5.01,50,2 5.01,50.01</coordinates></LineString>\n  </Placemark>" +
        start + "</Folder></Document></kml>");
    EXPECT_EQ(flat.name, "Spa & <back>");
    EXPECT_EQ(flat.description, "Two étés");
    // The name of the nested document is not taken for the track, so the file name supplies "Spa".
    // Line ends, tabs and spaces all separate points.
    const TrackDefinition indented = read(
        "<kml><Document><Document id=\"a\"><name><![CDATA[Other]]></name><Placemark "
        "id=\"a.1\">\n<name>Track</name>"
        "<LineString>\n<coordinates>\n  5,50,1\r\n  5.01,50,2\n\t5.01,50.01  </coordinates></LineString>"
        "</Placemark>" +
        start + "</Document></Document></kml>");
    EXPECT_EQ(indented.name, "Spa");
    for (const auto& outline : {flat.outline, indented.outline}) {
        ASSERT_EQ(outline.size(), 3);
        EXPECT_DOUBLE_EQ(outline[1].longitude, 5.01 * radiansPerDegree);
        EXPECT_EQ(outline[1].altitude, 2);
        EXPECT_DOUBLE_EQ(outline[2].latitude, 50.01 * radiansPerDegree);
    }
}

TEST_F(KmlFiles, OnlyTheirNamesMakeLines) {
    const std::string place = "5,50 5.0001,50";
    // The paths share one place, so their names alone decide. "Spl" is no split, the three
    // spellings of "Start" give one line together, and a single point makes no line even if it is
    // called "Start/Finish".
    const TrackDefinition track =
        read(drawnKml(drawnPath("Finish", place) + drawnPath("split-a", place) + drawnPath("Spl", place) +
                      drawnPath(" Start", place) + drawnPath("start", place) + start +
                      "<Placemark><name>Start/Finish</name><Point><coordinates>5,50</coordinates></Point>"
                      "</Placemark>"));
    using enum TrackLine::Kind;
    std::vector<TrackLine::Kind> kinds;
    for (const TrackLine& line : track.lines) kinds.push_back(line.kind);
    // The lines keep the order of the file, so a finish may come before the start.
    EXPECT_EQ(kinds, (std::vector{Finish, Split, Start}));
    // The result points into the lines of the track itself and is no copy.
    EXPECT_EQ(track.startLine(), &track.lines[2]);
}

TEST_F(KmlFiles, TellWhatIsWrongWithThem) {
    // The limit counts bytes: 35 letters and an "é" of two bytes make 37.
    const std::string longName = "<name>" + std::string(35, 'x') + "é</name>";
    const std::string course = drawnPath("Track", "5,50 5.1,50 5.1,50.1");
    const char* const noStart =
        "Track must have a start or start/finish split. Call the path of two points across the track "
        "\"Start/Finish\", with these capitals.";
    // Each text is paired with its exact message. The long name is refused only together with a
    // course, as the folder without a "Track" path passes. "30.13,-97.64" shows swapped
    // coordinates: the second number is read as latitude, and 97.64 is beyond 90.
    const std::pair<std::string, const char*> cases[] = {
        {"", "Failed to parse kml file."},
        {"\x89PNG", "Failed to parse kml file."},
        {drawnKml(start).substr(0, 150), "Failed to parse kml file."},
        {"<kml/></kml>", "Unexpected end of kml."},
        {"<kml><a></b></kml>", "Mismatched closing tag b."},
        {drawnKml(course), noStart},
        {drawnKml(drawnPath("Finish", "5,50 5.0001,50")), noStart},
        {drawnKml(start + drawnPath("Pit lane", "5,50 5,51 5,52")),
         "The path \"Pit lane\" has to be called \"Track\", as it has more than two points."},
        {drawnKml(start + drawnPath("Split 1", "5,50 5,51 5,52")),
         "Start/Finish/Split lines must have exactly two points."},
        {drawnKml(longName + course + start), "Track name is too long (max 35 Utf-8 encoded length)."},
        {drawnKml(longName + start), "none"},
        {drawnKml(drawnPath("Start", "5 6,7")), "Invalid coordinate: 5"},
        {drawnKml(drawnPath("Start", ",5 6,7")), "Invalid coordinate: ,5"},
        {drawnKml(drawnPath("Start", "abc,xyz 6,7")), "Invalid latitude: xyz"},
        {drawnKml(drawnPath("Start", "nan,50 6,7")), "Invalid longitude: nan"},
        {drawnKml(drawnPath("Start", "8.56;49.32,0 6,7")), "Invalid coordinate: 8.56;49.32,0"},
        {drawnKml(drawnPath("Start", "30.13,-97.64 30.14,-97.64")),
         "The latitude -97.64 is beyond 90°. In KML files, the longitude comes first."},
        {drawnKml(drawnPath("Start", "5deg,50,high,9 6,7")), "none"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(complaint(text), expected) << text;
    EXPECT_TRUE(survivesDamage(drawnTrack("Spa", 5, 50), [this](const std::string& text) { read(text); }));
}

TEST_F(KmlFiles, TellTheCourseInWholeDegrees) {
    TrackDefinition track = read(drawnTrack("Spa", 5, 50));
    // 359.6 rounds to 360, which has to be shown as 0, while 359.4 rounds down to 359. The first
    // line is the start line, whose heading the summary tells.
    for (const auto& [degrees, shown] : {std::pair(359.6, "Course: 0°"), {359.4, "Course: 359°"}}) {
        track.lines.front().heading = degrees * radiansPerDegree;
        EXPECT_THAT(track.summary().toUtf8(), testing::EndsWith(shown));
    }
}

TEST_F(KmlFiles, ArchivesMayBeginWithAPicture) {
    write("logo.png", "\x89PNG");
    write("doc.KML", drawnTrack("Spa", 5, 50));
    const std::string inFolder = "cd '" + folder.path.string() + "' && ";
    // The picture is added first, so the reader has to look past the first entry for the KML file,
    // whose extension is in capitals. This needs the zip program on the machine.
    printedBy(inFolder + "zip -q Track.kmz logo.png doc.KML && zip -q Picture.KMZ logo.png");
    const TrackDefinition track = readKmlTrack(quor::fromSystemPath(folder.path / "Track.kmz"));
    EXPECT_EQ(track.name, "Spa");
    EXPECT_EQ(track.outline.size(), 7);
    for (const char* const name : {"Picture.KMZ", "Broken.kmz"}) {
        const String path = quor::fromSystemPath(folder.path / name);
        // The archive with nothing but a picture exists already and must be kept. The other name
        // gets a file that is no archive, and both have to end in the same message.
        if (!quor::pathExists(path)) quor::writeFileBytes(path, "no archive");
        try {
            readKmlTrack(path);
            // Without this, a reader that returned normally would let the test pass.
            ADD_FAILURE() << name;
        } catch (const quor::Exception& error) {
            EXPECT_EQ(error.message(), "Failed to unzip kmz file.");
        }
    }
}
