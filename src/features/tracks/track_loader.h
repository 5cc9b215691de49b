#pragma once

#include <atomic>
#include <map>

#include "features/tracks/track_definition.h"
#include "framework/base/signal.h"
#include "framework/base/string_list.h"
#include "framework/services/async_service.h"
#include "framework/services/directory_watcher.h"

/// Reads all KML and KMZ files in a folder and its subfolders, and follows their changes. To be used in the
/// UI thread, in which its signals are emitted. Files are read in another thread.
class TrackLoader final : public quor::GuardedObject {
  public:
    explicit TrackLoader(quor::String folder);
    /// Waits until the worker has finished the file that it is reading.
    ~TrackLoader() override;

    /// Reads new and changed files, and those that couldn't be read before.
    void requestScan();

    /// Emitted when a track was read. The second track is the file's former one, or null.
    const quor::Signal<const TrackPtr&, const TrackPtr&> trackLoaded;
    /// Emitted when the file of a track was deleted.
    const quor::Signal<const TrackPtr&> trackRemoved;
    /// Emitted after each scan that has found problems, with a text for each problem. When all problems are
    /// solved, emitted once with an empty list.
    const quor::Signal<const quor::StringList&> loadingFailed;

  private:
    struct Problem {
        quor::String text;
        bool isUnread = false; ///< true if the file couldn't be read
    };

    void scan(unsigned number);
    void load(const quor::String& path);
    template <class Signal, class... Values>
    void post(const Signal& signal, Values... values);

    const quor::String folder;
    std::atomic<unsigned> newestScan = 0; ///< older scans end as soon as they can
    // Only used by the worker; the keys are the paths of files
    std::map<quor::String, TrackPtr> tracks;
    std::map<quor::String, Problem> problems;
    bool hasToldProblems = false;
    quor::DirectoryWatcher watcher;
    quor::AsyncService worker{nullptr, 1}; // the last member, so that its thread ends first
};
