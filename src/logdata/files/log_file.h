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

/// One opened log, or the layer of maths channels that all logs share. It loads on a thread of its own, which
/// then follows all changes: of channels, distance, laps and cursors.
///
/// A `Pointer` holds it. The UI thread makes, uses and destroys it, and hears the news. What
/// `LogDataSourceHost` names, and looking for channels, is for any thread.
class LogFile final : public quor::RefCountedGuardedObject, public LogDataSourceHost {
  public:
    using Pointer = quor::RefCountedGuardedPtr<LogFile>;
    using Channel = quor::RCPtr<LogChannel>;
    using Definitions = LogWork::Definitions;
    using MarkerEdit = qtr::MarkerEdit;
    using DistanceRange = qtr::DistanceRange;

    /// In place of a file's path.
    static constexpr const char* globalLayerPath = "qtr:/global_layer";

    struct Options {
        quor::String path;
        Pointer globalLayer{}; ///< where channels are looked for that the log hasn't; may be null
        MathInfoProvider* language = nullptr; ///< what scripts may use, beside channels. It outlives the log
        DistanceSettings distance{};
        std::optional<uint8_t> lapBeacon{}; ///< else that of the file
        bool loadsQuietly = false;          ///< gives way to other work while it loads
        bool isSuspended = false;
        bool keepsFileMapped = true; ///< else it is read into memory, and free then
    };

    /// Begins to load.
    explicit LogFile(Options options);
    ~LogFile() override;
    /// Ends all work on the log, and waits for that. Its channels have no samples any more.
    void close();

    // News. All of them come later than what has caused them.

    /// Whether it worked, and else why not.
    const quor::Signal<bool, const quor::String&> loaded;
    const quor::Signal<> distanceChanged;
    const quor::Signal<> cursorDataChanged;
    const quor::Signal<> lapsChanged;
    const quor::Signal<const Channel&> channelChanged;
    const quor::Signal<const Channel&> peakDataChanged;
    const quor::Signal<> baseUnitsChanged;
    /// Some have come, gone or changed.
    const quor::Signal<> channelsChanged;
    const quor::Signal<> limitsChanged;

    bool isLoaded() const { return isReady; }
    /// Why it couldn't be loaded, or why the ECU's definition wasn't found.
    quor::String errorMessage() const;
    /// Whether it works, or has limits to find.
    bool isBusy() const;
    /// Null until it is loaded.
    quor::RCPtr<LogDataSource> dataSource() const;

    // These continue in the global layer.

    Channel findChannel(const quor::String& name) const;
    std::vector<Channel> channels() const;
    std::vector<quor::String> channelNames() const;

    /// Between times and metres of the log; 0 without a distance channel.
    double timeToDistance(LogTime time) const { return follower.timeToDistance(time); }
    LogTime distanceToTime(double metres) const { return follower.distanceToTime(metres); }

    // What the thread shall do, also before the log is loaded. The last of each counts, but flags of markers
    // change those that were set before.

    void setSuspended(bool isSuspended);
    void setCursors(LogCursors cursors);
    /// For the cursors that were set, or for earlier ones.
    std::vector<CursorData> cursorData() const { return follower.cursorData(); }
    void setMarkers(LogDataMarkerInfo markers, MarkerEdit edit = MarkerEdit::Replace);
    /// Metres from the start of each lap.
    void setReferencePoints(std::vector<double> metres);
    /// Replaces one of the three lists of maths channels.
    void setMathChannels(size_t list, Definitions definitions);
    /// Tells all channels that scripts may use other units.
    void unitsChanged();

    // Questions for the thread. The answer comes to the UI thread, while the receiver lives.

    using Future = std::shared_ptr<LogDataFuture>;
    /// How many metres lie between two times; negative when the first is the earlier one.
    Future requestDistance(LogTime first, LogTime second, const quor::GuardedObject* receiver,
                           std::function<void(double metres)> report);
    /// Where times lie, seen from a reference.
    Future requestDistances(LogTime reference, LogTimeRange times, const quor::GuardedObject* receiver,
                            std::function<void(DistanceRange)> report);
    /// The times that lie so many metres from a reference.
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
    /// What waits for the UI thread.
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
    /// Null until the user may see it.
    quor::RCPtr<LogDataSource> visibleSource() const;
    void workOn(LogWork work);

    /// Changes what is to be done or told, under the lock, and wakes who does it.
    template <class Change>
    void demand(Change change);
    template <class Change>
    void tell(Change change);
    void postNews();
    void deliverNews();
    Future ask(DistanceQuestion question);

    /// Runs a function on the UI thread, and waits. Nothing when the log closes meanwhile.
    template <class Answer>
    std::optional<Answer> askUiThread(std::function<Answer()> question) const;
    void updateMathInfo();

    const Options options;
    const quor::Signal<> closing;

    mutable std::mutex mutex; ///< guards all up to the next comment; nothing else is called under it
    mutable std::condition_variable changed;
    quor::RCPtr<LogDataSource> source; ///< also while it loads
    quor::String error;
    LogWork pending;
    News news;
    bool areNewsPosted = false;
    bool isSuspendedNow;

    std::atomic<bool> isVisible = false, isLoading = true, isReady = false, isWorking = false;
    Published<MathInfo> mathInfo;

    LogFollower follower;

    Worker worker{*this}; ///< the last member: its thread ends first
};

} // namespace qtr
