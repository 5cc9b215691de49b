#pragma once

#include <atomic>
#include <map>

#include "features/tracks/track_definition.h"
#include "framework/base/signal.h"
#include "framework/base/string_list.h"
#include "framework/services/async_service.h"
#include "framework/services/directory_watcher.h"

/// Reads all KML and KMZ files in a folder and its sub-folders, and follows what happens to them from then
/// on. It belongs to the UI thread, on which its signals come, and reads on another.
class TrackLoader final : public quor::GuardedObject {
  public:
    explicit TrackLoader(quor::String folder);
    /// Waits for the file that is being read.
    ~TrackLoader() override;

    /// Reads what is new, and tries again what couldn't be read.
    void requestScan();

    /// A track, and the one that its file held before, or null.
    const quor::Signal<const TrackPtr&, const TrackPtr&> trackLoaded;
    /// Its file is gone.
    const quor::Signal<const TrackPtr&> trackRemoved;
    /// After each scan: all files that can't be read, or that hold several tracks, each with what is wrong
    /// with it; none once all are sound again. What a file held before stays while it can't be read, which is
    /// in the log, too.
    const quor::Signal<const quor::StringList&> loadingFailed;

  private:
    struct Problem {
        quor::String text;
        bool isUnread = false; ///< the file, and not only in part
    };

    void scan(unsigned number);
    void load(const quor::String& path);
    template <class Signal, class... Values>
    void post(const Signal& signal, Values... values);

    const quor::String folder;
    std::atomic<unsigned> newestScan = 0; ///< older ones end as soon as they can
    // For the worker alone, by the paths of files
    std::map<quor::String, TrackPtr> tracks;
    std::map<quor::String, Problem> problems;
    bool hasToldProblems = false;
    quor::DirectoryWatcher watcher;
    quor::AsyncService worker{nullptr, 1}; // the last member: its thread ends first
};
