/*
 * Keeps the tracks of a folder up to date by scanning it in a worker thread and reporting
 * differences in the UI thread. Every request gets a number, and a scan gives up when it sees a
 * newer one. Both maps last from scan to scan, so that unchanged files needn't be read again and
 * known problems can be repeated.
 */
#include "features/tracks/track_loader.h"

#include <algorithm>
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

namespace {

bool hasSeveralStartLines(const TrackDefinition& track) {
    // Counts just the kind at which laps begin. One start/finish line and one start line are
    // therefore not several.
    return std::ranges::count(track.lines, track.requireStartLine().kind, &TrackLine::kind) > 1;
}

} // namespace

TrackLoader::TrackLoader(String folder) : folder(std::move(folder)) {
    watcher.watch(this->folder, this, [this](const String&) { requestScan(); });
    requestScan();
}

TrackLoader::~TrackLoader() {
    // Makes a running scan outdated, so that it stops before its next file and the worker can end
    // soon.
    ++newestScan;
}

void TrackLoader::requestScan() {
    // The number is taken now and not when the worker begins, so that scans still waiting are
    // outdated too.
    worker.post([this, number = ++newestScan] { scan(number); });
}

template <class Signal, class... Values>
void TrackLoader::post(const Signal& signal, Values... values) {
    quor::MessageDelegateServer::instance().post([self = quor::Guard(this), &signal, values...] {
        // The signal is a member of the loader, so it may be touched only after this check. The
        // values were copied and don't depend on the loader.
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
    for (const String& path : seen) {
        if (!isNewest()) return;
        load(path);
    }
    quor::StringList texts;
    std::erase_if(problems, [&](const auto& known) { return !seen.contains(known.first); });
    for (const auto& [path, problem] : problems) texts.push_back(path + ": " + problem.text);
    // The exchange comes first so that the flag is updated in every case. Scans with 2, 0 and 0
    // problems emit two texts, then an empty list, then nothing.
    if (std::exchange(hasToldProblems, !texts.empty()) || !texts.empty()) post(loadingFailed, texts);
    // If the folder can't be read, its files may still exist.
    if (!isNewest() || (!isWhole && quor::pathExists(folder))) return;
    std::erase_if(tracks, [&](const auto& known) {
        const bool isGone = !seen.contains(known.first);
        if (isGone) post(trackRemoved, known.second);
        return isGone;
    });
}

void TrackLoader::load(const String& path) {
    const auto known = tracks.find(path);
    // Holds the old track, as its entry in the map is replaced below while the receivers still
    // need it to find their row.
    const TrackPtr former = known == tracks.end() ? nullptr : known->second;
    const auto problem = problems.find(path);
    const bool isUnread = problem != problems.end() && problem->second.isUnread;
    // A file that couldn't be read is always read again.
    if (former && !isUnread && former->fileTime == quor::getFileModifiedTime(path)) return;
    problems.erase(path);
    try {
        const TrackPtr track = std::make_shared<TrackDefinition>(readKmlTrack(path));
        tracks[path] = track;
        post(trackLoaded, track, former);
        if (hasSeveralStartLines(*track))
            problems[path] = {
                translate("The file has several start lines, and the display gets the first one alone. Save "
                          "each track in a file of its own.")};
    } catch (const quor::Exception& error) {
        // The former track stays in the map and in the list while its file can't be read.
        problems[path] = {error.message(), true};
        quor::logging::Log::writeError("Error loading track: ", path + ": " + error.message());
    }
}
