#pragma once

#include <atomic>
#include <map>
#include <optional>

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
    /// All files that couldn't be read this time, each with what is wrong with it; they are in the log, too.
    /// Whatever they held before stays.
    const quor::Signal<const quor::StringList&> loadingFailed;

  private:
    void scan(unsigned number);
    /// Answers what is wrong with the file.
    std::optional<quor::String> load(const quor::String& path);
    template <class Signal, class... Values>
    void post(const Signal& signal, Values... values);

    const quor::String folder;
    std::atomic<unsigned> newestScan = 0;    ///< older ones end as soon as they can
    std::map<quor::String, TrackPtr> tracks; ///< by the paths of their files; for the worker alone
    quor::DirectoryWatcher watcher;
    quor::AsyncService worker{nullptr, 1}; // the last member: its thread ends first
};
