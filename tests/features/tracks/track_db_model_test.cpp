/*
 * Drives the list of tracks through real files in a temporary folder and through databases merged
 * into it. Changes on disk reach the model only while events are handled, so the tests change a
 * file and then wait with `runUntil` or `becomes` for the rows, notifications or signals to
 * follow. Two tests use a `TrackLoader` directly, to count what it loads and what it reports as
 * failed. The others check the rows, their check marks, the conflicts between checked tracks, and
 * pictures of the grid and its icons.
 */
#include "features/tracks/track_db_model.h"

#include <gmock/gmock.h>
#include <wx/statbmp.h>

#include "features/tracks/drawn_track.h"
#include "features/tracks/kml_reader.h"
#include "features/tracks/track_loader.h"
#include "features/tracks/track_outline_icon_source.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "support/printed_by.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"
#include "widgets/dialogs/notification.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/windows/app.h"
#include "widgets/windows/panel.h"

using quor::String;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

/// Makes a track near the equator. The radius is that of the meridian's curve there.
TrackPtr trackAt(const String& name, double metresNorth) {
    constexpr double radius = 6335439.3;
    TrackDefinition track{.name = name};
    // The height grows by 1000 m with each letter of the name. Tracks that are neighbours on the
    // ground can thus lie far apart in height, which shows whether height enters a comparison.
    track.lines.push_back({.centre = {1, metresNorth / radius, 1000 * double(track.name.size())}});
    return std::make_shared<TrackDefinition>(std::move(track));
}

std::vector<std::string> namesOf(const std::vector<TrackPtr>& tracks) {
    std::vector<std::string> names;
    for (const TrackPtr& track : tracks) names.push_back(track->name.toUtf8());
    return names;
}

class TrackLists : public WindowTest {
  protected:
    void save(const std::string& file, const std::string& text) {
        quor::writeFileBytes(quor::fromSystemPath(folder.path / file), text);
    }
    void shell(const std::string& command) { printedBy("cd '" + folder.path.string() + "' && " + command); }
    /// Returns the names of all tracks, with a star after those that are checked.
    std::vector<std::string> listed() const {
        std::vector<std::string> names;
        for (const TrackDbModelNode& row : model.rows())
            names.push_back(row.track->name.toUtf8() + (row.isChecked ? "*" : ""));
        return names;
    }
    // Waits for exactly these rows in this order, and if they do not come, puts the rows there are
    // into the failure message.
    testing::AssertionResult becomes(const std::vector<std::string>& expected) {
        if (runUntil([&] { return listed() == expected; })) return testing::AssertionSuccess();
        return testing::AssertionFailure() << testing::PrintToString(listed());
    }
    void check(int row) { model.setValue(model.index(row, 0), quor::ValueRole::CheckState, true); }

    // Members are destroyed in reverse order, so the model is gone before the folder that it may
    // follow is removed. Keep the folder first.
    const TemporaryFolder folder;
    TrackDbModel model;
};

} // namespace

TEST_F(TrackLists, FollowTheirFolder) {
    save("a.kml", drawnTrack("Adria", 12, 45));
    shell("mkdir -p sub/deep && touch notes.txt");
    save("sub/deep/b.kml", drawnTrack("Brno", 16, 49));
    model.followFolder(quor::fromSystemPath(folder.path));
    EXPECT_TRUE(becomes({"Adria", "Brno"}));
    check(0);
    // The file keeps its path, so its row keeps both its place and its check mark although the
    // name and the position of the track change.
    save("a.kml", drawnTrack("Adria North", 12, 45.1));
    EXPECT_TRUE(becomes({"Adria North*", "Brno"}));
    // A copy under another path is a row of its own, unchecked and at the end, even though its
    // track has the same name.
    shell("cp a.kml c.kml");
    EXPECT_TRUE(becomes({"Adria North*", "Brno", "Adria North"}));
    // A moved file counts as one removed and one added, so Brno goes to the end of the list.
    shell("mv sub/deep/b.kml b.kml");
    EXPECT_TRUE(becomes({"Adria North*", "Adria North", "Brno"}));
    // Holding the old track keeps its memory in use. A newly read track therefore cannot get the
    // same address, and comparing the pointers does show that the file was read again.
    const TrackPtr former = model.rows()[0].track;
    shell("touch -d 2020-01-01 a.kml");
    EXPECT_TRUE(runUntil([&] { return model.rows()[0].track != former; }));
    EXPECT_TRUE(becomes({"Adria North*", "Adria North", "Brno"}));
    shell("rm c.kml");
    EXPECT_TRUE(becomes({"Adria North*", "Brno"}));
    // Removes and restores the folder, as programs do that synchronise folders.
    const std::string whole = folder.path.string();
    shell("cp -r '" + whole + "' '" + whole + ".kept' && rm -r '" + whole + "'");
    EXPECT_TRUE(becomes({}));
    // `shell` would first change into the folder, which does not exist at this point, so the
    // command runs without it. The check mark does not survive the removal.
    printedBy("mv '" + whole + ".kept' '" + whole + "'");
    EXPECT_TRUE(becomes({"Adria North", "Brno"}));
}

TEST_F(TrackLists, TellOfAllBrokenFiles) {
    struct Sink : quor::logging::LoggerPolicy {
        explicit Sink(std::string& lines) : lines(lines) {}
        void writeLine(const std::string& line) override { lines += line + "\n"; }
        void flush() override {}
        std::string& lines;
    };
    std::string log;
    // The sink writes into the local `log` by reference, so it has to be taken out before this
    // function returns. An ASSERT in between could return early and leave it installed.
    quor::logging::Log::install(std::make_unique<Sink>(log));
    qwx::NotificationController::instance().setMainWindow(frame);
    save("a.kml", "<broken & <");
    save("b.kml", "");
    save("c.kml", drawnTrack("Cadwell", 0, 53));
    model.followFolder(quor::fromSystemPath(folder.path));
    EXPECT_TRUE(becomes({"Cadwell"}));
    quor::logging::Log::install(nullptr);
    EXPECT_THAT(
        log, HasSubstr("Error loading track: " + folder.path.string() + "/a.kml: Failed to parse kml file."));
    EXPECT_THAT(log, HasSubstr("/b.kml: Failed to parse kml file."));
    const auto isTold = [] { return !!qwx::NotificationController::instance().find("TrackDbModel/error"); };
    ASSERT_TRUE(runUntil(isTold));
    const auto notice = qwx::NotificationController::instance().find("TrackDbModel/error");
    EXPECT_THAT(notice->html.toUtf8(),
                testing::AllOf(HasSubstr("/a.kml: Failed"), HasSubstr("<br>"), HasSubstr("/b.kml: Failed")));
    // Without closing this notice, the next search could find it again instead of the one that
    // follows the change to b.kml.
    notice->close();
    save("b.kml", drawnTrack("Brno", 16, 49));
    EXPECT_TRUE(becomes({"Cadwell", "Brno"}));
    EXPECT_TRUE(runUntil(isTold));
    const auto next = qwx::NotificationController::instance().find("TrackDbModel/error");
    EXPECT_THAT(next->html.toUtf8(), testing::Not(HasSubstr("/b.kml")));
    next->close();
    // Reading the folder again on request reports a.kml once more, although that file has not
    // changed, and adds no second rows for the two good ones.
    model.readFolderAgain();
    EXPECT_TRUE(runUntil(isTold));
    EXPECT_EQ(model.rowCount(), 2);
}

TEST_F(TrackLists, FindARestoredFileSound) {
    save("a.kml", drawnTrack("Adria", 12, 45));
    // The option -p keeps the time of the file, so the restored a.kml has the size and time of the
    // one loaded first. It is loaded a second time only if the failure in between has replaced
    // what the loader remembers of it.
    shell("cp -p a.kml kept.txt");
    TrackLoader loader(quor::fromSystemPath(folder.path));
    int loaded = 0, failures = 0;
    loader.trackLoaded.connect(&model, [&](const auto&, const auto&) { ++loaded; });
    loader.loadingFailed.connect(&model, [&](const quor::StringList& files) { failures += !files.empty(); });
    ASSERT_TRUE(runUntil([&] { return loaded == 1; }));
    save("a.kml", "");
    ASSERT_TRUE(runUntil([&] { return failures > 0; }));
    shell("cp -p kept.txt a.kml");
    EXPECT_TRUE(runUntil([&] { return loaded == 2; }));
    // The loading of b.kml proves that another scan has run. a.kml must not be reported in it, as
    // its failure is over.
    const int before = failures;
    loader.requestScan();
    save("b.kml", drawnTrack("Brno", 16, 49));
    EXPECT_TRUE(runUntil([&] { return loaded == 3; }));
    EXPECT_EQ(failures, before);
}

TEST_F(TrackLists, TellOfADoubtfulFileWhenTheyAreReadAgainMeanwhile) {
    const std::string two = drawnPath("Start", "5,50 5,51") + drawnPath("Start", "6,50 6,51");
    save("a.kml", drawnKml(two));
    // The many files keep the first scan at work when its first loaded track asks for another.
    // What was found out about a.kml has to outlast that interruption.
    for (int number = 0; number < 300; ++number)
        save("b" + std::to_string(number) + ".kml", drawnTrack("Brno", 16, 49));
    TrackLoader loader(quor::fromSystemPath(folder.path));
    bool isFirst = true;
    std::string told;
    loader.trackLoaded.connect(&model, [&](const auto&, const auto&) {
        // Asks only once, since a request for each loaded track would start scan after scan.
        if (std::exchange(isFirst, false)) loader.requestScan();
    });
    loader.loadingFailed.connect(&model, [&](const quor::StringList& texts) { told += texts[0].toUtf8(); });
    EXPECT_TRUE(runUntil([&] { return !told.empty(); }));
    EXPECT_THAT(told, HasSubstr("a.kml: The file has several start lines"));
}

TEST_F(TrackLists, FindWhatADisplayWouldMixUp) {
    // Tracks conflict when they share a name or lie close together on the ground. A and B are 249
    // m apart and conflict, while B and C, and A and D, are 251 m apart and do not. The two called
    // Far conflict over 400 km, and D and Off over 1 m, despite 2000 m between their heights.
    model.mergeTracks({.tracks = {trackAt("A", 0), trackAt("B", 249), trackAt("Far", 5e5), trackAt("C", 500),
                                  trackAt("Far", 0.9e6), trackAt("D", -251), trackAt("Off", -252)}});
    EXPECT_THAT(namesOf(model.findConflicts()), ElementsAre("A", "B", "Far", "Far", "D", "Off"));
    // Only checked tracks count. Without Off, D has no neighbour within reach and leaves the
    // result too.
    model.setValue(model.index(6, 0), quor::ValueRole::CheckState, false);
    EXPECT_THAT(namesOf(model.findConflicts()), ElementsAre("A", "B", "Far", "Far"));
    model.setAllChecked(false);
    EXPECT_TRUE(model.findConflicts().empty());
}

TEST_F(TrackLists, TakeOverWhatADisplayHas) {
    EXPECT_EQ(model.checkState(), wxCHK_UNCHECKED);
    model.append({trackAt("Old", 0), true});
    EXPECT_EQ(model.checkState(), wxCHK_CHECKED);
    model.append({trackAt("Spa", 1000), false});
    EXPECT_EQ(model.checkState(), wxCHK_UNDETERMINED);
    // Merging makes the check marks match the display: Old is not there and loses its mark, Spa
    // gains one although the display has it 2000 m away, and New is added. The name of the
    // database is taken over as well.
    model.mergeTracks({.name = "Mine", .tracks = {trackAt("New", 2000), trackAt("Spa", 3000)}});
    EXPECT_THAT(listed(), ElementsAre("Old", "Spa*", "New*"));
    EXPECT_EQ(model.checkedDatabase().name, "Mine");
    EXPECT_THAT(namesOf(model.checkedDatabase().tracks), ElementsAre("Spa", "New"));
}

TEST_F(TrackLists, ListEachTrackOnce) {
    model.append({trackAt("Club", 9000), false});
    model.append({trackAt("Club", 4000), false});
    // Among rows of the same name the nearest is taken: the Club at 4010 m belongs to the second
    // row, 10 m away, not to the first, 4990 m away. The second Spa falls on the row that the
    // first has just added.
    model.mergeTracks({.tracks = {trackAt("Club", 4010), trackAt("Spa", 0), trackAt("Spa", 10)}});
    EXPECT_THAT(listed(), ElementsAre("Club", "Club*", "Spa*"));
    EXPECT_TRUE(model.findConflicts().empty());

    save("a.kml", drawnTrack("Adria", 12, 45));
    const TrackDefinition drawn = readKmlTrack(quor::fromSystemPath(folder.path / "a.kml"));
    // Keeps just the start line of the drawn track, so the row has a name and a place but no file
    // behind it.
    TrackDefinition stored{.name = "Adria"};
    stored.lines.push_back(drawn.requireStartLine());
    model.mergeTracks({.tracks = {std::make_shared<TrackDefinition>(std::move(stored))}});
    EXPECT_THAT(listed(), ElementsAre("Club", "Club", "Spa", "Adria*"));
    // The track from the file takes the place of the matching row and keeps its check mark, so
    // there are still four rows.
    model.followFolder(quor::fromSystemPath(folder.path));
    EXPECT_TRUE(runUntil([&] { return !model.rows().back().track->sourcePath.empty(); }));
    EXPECT_THAT(listed(), ElementsAre("Club", "Club", "Spa", "Adria*"));
}

TEST_F(TrackLists, AreShownInBothThemesAtBothScales) {
    save("oval.kml", drawnTrack("Oval", 5, 50));
    save("lines.kml", drawnKml("<name>Lines alone</name>" + drawnPath("Start", "5,50 5.0001,50")));
    model.followFolder(quor::fromSystemPath(folder.path));
    EXPECT_TRUE(becomes({"Lines alone", "Oval"}));
    model.mergeTracks({.tracks = {trackAt("From a display", 0)}});
    for (const bool isDark : {false, true}) {
        qwx::App::useTheme(isDark ? qwx::ThemeMode::Dark : qwx::ThemeMode::Light);
        qwx::registerThemeColours();
        auto* const grid = new qwx::ModelGridAuto(frame);
        grid->setCellRenderer(new qwx::ModelTraitsRenderer(model));
        grid->setRowHeight(TrackOutlineIconSource::side);
        grid->setModel(&model);
        settle();
        keepPicture(*grid, isDark ? "tracks_dark" : "tracks_light");
        grid->Destroy();
        // Shows the icons pixel by pixel, as a monitor at 200 percent does.
        auto* const panel = new qwx::Panel(frame);
        for (const int row : {0, 1}) {
            // At 200 percent the bitmap has 128 pixels a side and a scale of 2, which makes 64
            // logical units. With the scale set to 1 below, each of its pixels is drawn as one,
            // and steps of 140 leave a gap of 12 between the icons.
            wxBitmap large = model.rows()[row].icon.bitmapAtPercent(200);
            EXPECT_EQ(large.GetSize(), wxSize(128, 128));
            EXPECT_EQ(large.GetScaleFactor(), 2);
            large.SetScaleFactor(1);
            new wxStaticBitmap(panel, wxID_ANY, large, {row * 140, 0});
        }
        settle();
        keepPicture(*panel, isDark ? "tracks_200_dark" : "tracks_200_light");
        panel->Destroy();
    }
    // The theme belongs to the whole application, so it is put back for the tests that run
    // afterwards.
    qwx::App::useTheme(qwx::ThemeMode::Native);
}
