// Loads as many tracks as a display can store.

#include <benchmark/benchmark.h>
#include <wx/sstream.h>
#include <wx/xml/xml.h>

#include "features/tracks/drawn_track.h"
#include "features/tracks/kml_reader.h"
#include "features/tracks/track_db_model.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "support/temporary_folder.h"

namespace {

/// Saves tracks of a thousand points each.
std::vector<quor::String> saveTracks(const TemporaryFolder& folder) {
    // KML lists longitude, latitude and height, with a space between points. Point 7 is
    // "5.1000007,50.2000007,0". Counting from a million keeps seven decimals without having to pad
    // with zeros.
    std::string points;
    for (int point = 0; point < 1000; ++point)
        points +=
            "5." + std::to_string(1'000'000 + point) + ",50." + std::to_string(2'000'000 + point) + ",0 ";
    std::vector<quor::String> paths;
    // The files differ in name alone.
    for (size_t number = 0; number < mostDatabaseTracks; ++number) {
        paths.push_back(quor::fromSystemPath(folder.path / (std::to_string(number) + ".kml")));
        // The start line begins at 5.1,50.2, which is also the first point of the track.
        quor::writeFileBytes(
            paths.back(), drawnKml(drawnPath("Track", points) + drawnPath("Start", "5.1,50.2 5.1001,50.2")));
    }
    return paths;
}

void loadTracks(benchmark::State& state) {
    // Must outlive the loop, which reads the files from it again in each round.
    const TemporaryFolder folder;
    const auto paths = saveTracks(folder);
    // One round reads all the files, so the time is for a full set and not for one track.
    for ([[maybe_unused]] const auto round : state)
        for (const quor::String& path : paths) benchmark::DoNotOptimize(readKmlTrack(path));
}
BENCHMARK(loadTracks)->Unit(benchmark::kMillisecond);

/// For comparison: the toolkit's parser, without making tracks.
void loadDocuments(benchmark::State& state) {
    const TemporaryFolder folder;
    const auto paths = saveTracks(folder);
    for ([[maybe_unused]] const auto round : state)
        for (const quor::String& path : paths) benchmark::DoNotOptimize(wxXmlDocument(path).IsOk());
}
BENCHMARK(loadDocuments)->Unit(benchmark::kMillisecond);

void findConflicts(benchmark::State& state) {
    TrackDatabase database;
    for (int64_t number = 0; number < state.range(0); ++number) {
        TrackDefinition track{.name = quor::toString(number)};
        // The tracks lie in rows of a thousand, 0.02 apart: track 1500 gets the centre {1.0,
        // 0.03}, and track 500 has {1.0, 0.01}.
        track.lines.push_back({.centre = {double(number % 1000) / 500, double(number) / 50'000, 0}});
        database.tracks.push_back(std::make_shared<TrackDefinition>(std::move(track)));
    }
    TrackDbModel model;
    // Merged once, ahead of the loop, so just the search for conflicts is timed.
    model.mergeTracks(database);
    for ([[maybe_unused]] const auto round : state) benchmark::DoNotOptimize(model.findConflicts());
    state.SetComplexityN(state.range(0));
}
// The sizes are both ends and the powers of four between them: 128, 256, 1,024, 4,096, 16,384 and
// 32,768.
BENCHMARK(findConflicts)->RangeMultiplier(4)->Range(128, 32768)->Unit(benchmark::kMicrosecond)->Complexity();

} // namespace
