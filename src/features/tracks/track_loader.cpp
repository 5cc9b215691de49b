#include "features/tracks/track_loader.h"

#include <set>

#include "features/tracks/kml_reader.h"
#include "framework/base/exception.h"
#include "framework/base/log.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/services/folder_scan.h"

using quor::String;
using quor::translate;

TrackLoader::TrackLoader(String folder) : folder(std::move(folder)) {
    watcher.watch(this->folder, this, [this](const String&) { requestScan(); });
    requestScan();
}

TrackLoader::~TrackLoader() {
    ++newestScan;
}

void TrackLoader::requestScan() {
    worker.post([this, number = ++newestScan] { scan(number); });
}

template <class Signal, class... Values>
void TrackLoader::post(const Signal& signal, Values... values) {
    quor::MessageDelegateServer::instance().post([self = quor::Guard(this), &signal, values...] {
        if (self.isAlive()) signal.emit(values...);
    });
}

void TrackLoader::scan(unsigned number) {
    const auto isNewest = [this, number] { return newestScan == number; };
    bool isWhole = true;
    const auto files = quor::findFiles(
        folder, {"*.kml", "*.kmz"},
        {.isRecursive = true, .onEntry = isNewest, .onError = [&](const String&) { isWhole = false; }});
    const std::set<String> seen = files ? std::set<String>(files->begin(), files->end()) : std::set<String>();
    quor::StringList problems;
    for (const String& path : seen) {
        if (!isNewest()) return;
        if (const std::optional<String> problem = load(path)) problems.push_back(*problem);
    }
    if (!problems.empty()) post(loadingFailed, problems);
    // A folder that can't be read for now may still have them all.
    if (!isNewest() || (!isWhole && quor::pathExists(folder))) return;
    std::erase_if(tracks, [&](const auto& known) {
        const bool isGone = !seen.contains(known.first);
        if (isGone) post(trackRemoved, known.second);
        return isGone;
    });
}

std::optional<String> TrackLoader::load(const String& path) {
    const auto known = tracks.find(path);
    const TrackPtr former = known == tracks.end() ? nullptr : known->second;
    if (former && former->fileTime == quor::getFileModifiedTime(path)) return std::nullopt;
    try {
        const TrackPtr track = std::make_shared<TrackDefinition>(readKmlTrack(path));
        tracks[path] = track;
        post(trackLoaded, track, former);
        const TrackDefinition::Crossing crossing = track->startCrossing();
        if (crossing == TrackDefinition::Crossing::Counted) return std::nullopt;
        return String("%0: %1").arg(path).arg(
            translate(crossing == TrackDefinition::Crossing::None
                          ? "The path \"Track\" doesn't cross the start line."
                          : "Laps count against the direction in which the path \"Track\" was drawn. If the "
                            "car drives as drawn, draw the start line from its other end."));
    } catch (const quor::Exception& error) {
        const String text = String("%0: %1").arg(path).arg(error.message());
        quor::logging::Log::writeError("Error loading track: ", text);
        return text;
    }
}
