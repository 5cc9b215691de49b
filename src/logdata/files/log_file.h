#pragma once

#include <atomic>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <optional>

#include "framework/services/thread.h"
#include "logdata/channels/log_data_source_host.h"
#include "logdata/files/log_follower.h"

namespace qtr {

/// One opened log, or the global layer: the maths channels that all logs share. The log is loaded on its own
/// thread. That thread then updates channels, distance, laps and cursor data after every change.
///
/// Hold it in a `Pointer`, and use it on the UI thread. Only functions of `LogDataSourceHost`, and those that
/// find channels, may be called from any thread.
class LogFile final : public quor::RefCountedGuardedObject, public LogDataSourceHost {
  public:
    using Pointer = quor::RefCountedGuardedPtr<LogFile>;
    using Channel = quor::RCPtr<LogChannel>;
    using Definitions = LogWork::Definitions;
    using MarkerEdit = qtr::MarkerEdit;
    using DistanceRange = qtr::DistanceRange;

    /// The path of the global layer, which has no file.
    static constexpr const char* globalLayerPath = "qtr:/global_layer";

    struct Options {
        quor::String path;
        Pointer globalLayer{}; ///< searched for channels that the log doesn't have; may be null
        MathInfoProvider* language = nullptr; ///< what scripts can use besides channels; must outlive the log
        DistanceSettings distance{};
        std::optional<uint8_t> lapBeacon{}; ///< overrides the file's lap beacon
        bool loadsQuietly = false;          ///< loads with a low priority
        bool isSuspended = false;
        bool keepsFileMapped = true; ///< see `LogDataSource::setKeepFileMapped`
    };

    /// Begins to load the log.
    explicit LogFile(Options options);
    ~LogFile() override;
    /// Stops all work on the log, and waits until it has ended. Afterwards, its channels have no samples.
    void close();

    // Signals. They are emitted some time after the change.

    /// Emitted when loading has ended, with true if it has succeeded, and with the `errorMessage`.
    const quor::Signal<bool, const quor::String&> loaded;
    const quor::Signal<> distanceChanged;
    const quor::Signal<> cursorDataChanged;
    const quor::Signal<> lapsChanged;
    const quor::Signal<const Channel&> channelChanged;
    const quor::Signal<const Channel&> peakDataChanged;
    const quor::Signal<> baseUnitsChanged;
    /// Emitted when channels have been added, removed or changed.
    const quor::Signal<> channelsChanged;
    const quor::Signal<> limitsChanged;

    bool isLoaded() const { return isReady; }
    /// Returns why the log couldn't be loaded, or why the definition of its ECU wasn't found.
    quor::String errorMessage() const;
    /// True while the log loads or computes.
    bool isBusy() const;
    /// Null until the log is loaded.
    quor::RCPtr<LogDataSource> dataSource() const;

    // These include the channels of the global layer.

    Channel findChannel(const quor::String& name) const;
    std::vector<Channel> channels() const;
    std::vector<quor::String> channelNames() const;

    /// These convert between times and metres of the log. They return 0 without a distance channel.
    double timeToDistance(LogTime time) const { return follower.timeToDistance(time); }
    LogTime distanceToTime(double metres) const { return follower.distanceToTime(metres); }

    // These give orders to the log's thread, even before the log is loaded.

    void setSuspended(bool isSuspended);
    void setCursors(LogCursors cursors);
    /// Returns the data at the cursors. After `setCursors`, this is the old data until `cursorDataChanged` is
    /// emitted.
    std::vector<CursorData> cursorData() const { return follower.cursorData(); }
    void setMarkers(LogDataMarkerInfo markers, MarkerEdit edit = MarkerEdit::Replace);
    /// Sets the reference points, in metres from the start of each lap.
    void setReferencePoints(std::vector<double> metres);
    /// Replaces one of the three lists of maths channels.
    void setMathChannels(size_t list, Definitions definitions);
    /// Updates the log after `Options::language` has changed.
    void unitsChanged();

    // These ask the log's thread. `report` gets the answer on the UI thread, unless the receiver has been
    // destroyed.

    using Future = std::shared_ptr<LogDataFuture>;
    /// Asks for the metres between two times. They are negative if `first` is the earlier one.
    Future requestDistance(LogTime first, LogTime second, const quor::GuardedObject* receiver,
                           std::function<void(double metres)> report);
    /// Asks how many metres two times are from the reference.
    Future requestDistances(LogTime reference, LogTimeRange times, const quor::GuardedObject* receiver,
                            std::function<void(DistanceRange)> report);
    /// Asks for the times that are this many metres from the reference.
    Future requestTimes(LogTime reference, DistanceRange distances, const quor::GuardedObject* receiver,
                        std::function<void(LogTimeRange)> report);

    // LogDataSourceHost

    std::shared_ptr<const MathInfo> getMathInfo() const override { return mathInfo.get(); }
    void notifyChannelsChanged() override;
    void notifyChannelChanged(LogChannel& channel) override;
    void notifyBaseUnitsChanged() override;
    void notifyLimitsChanged() override;
    void notifyPeakDataChanged(LogChannel& channel) override;
    std::shared_ptr<const LogDataLapInfo> lapInfo() const override;
    quor::String path() const override { return options.path; }
    quor::RefCountedGuardedPtr<quorcom::Qin> threadOpenQin(const quorcom::EcuIdentity& identity) override;

  private:
    struct Worker final : quor::Thread {
        explicit Worker(LogFile& log) : log(log) {}
        ~Worker() override { stop(); }
        void run() override { log.run(); }
        void wake() override;
        LogFile& log;
    };
    /// Notifications for the UI thread that haven't been delivered.
    struct News {
        bool loaded = false, distance = false, cursors = false, laps = false, units = false, channels = false,
             limits = false;
        std::vector<Channel> changed, peaks;
        std::vector<std::function<void()>> answers;

        bool isAny() const;
    };

    bool isGlobalLayer() const { return options.path == globalLayerPath; }
    void run();
    void workOnce();
    void load();
    void openSource();
    void throwIfClosing() const;
    void requireAccess(const quor::RCPtr<LogDataSource>& opened);
    /// Null until it is certain that the user may see the log.
    quor::RCPtr<LogDataSource> visibleSource() const;
    void workOn(LogWork work);

    /// Calls `change` under the lock, and wakes the log's thread.
    template <class Change>
    void demand(Change change);
    template <class Change>
    void tell(Change change);
    void postNews();
    void deliverNews();
    Future ask(DistanceQuestion question);

    /// Runs a function on the UI thread, and waits for the answer. Returns nothing if the function throws, or
    /// if the log is closed meanwhile.
    template <class Answer>
    std::optional<Answer> askUiThread(std::function<Answer()> question) const;
    void updateMathInfo();

    const Options options;
    const quor::Signal<> closing;

    mutable std::mutex mutex; ///< protects the members from `source` to `isSuspendedNow`
    mutable std::condition_variable changed;
    quor::RCPtr<LogDataSource> source; ///< set before the log is loaded
    quor::String error;
    LogWork pending;
    News news;
    bool areNewsPosted = false;
    bool isSuspendedNow;

    std::atomic<bool> isVisible = false, isLoading = true, isReady = false, isWorking = false;
    Published<MathInfo> mathInfo;

    LogFollower follower;

    Worker worker{*this}; ///< must be the last member, so that its thread ends first
};

} // namespace qtr
