#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <stop_token>
#include <vector>

#include "framework/base/uuid.h"
#include "logdata/channels/i_log_data_source.h"
#include "logdata/channels/log_data_lap_info.h"
#include "logdata/channels/published.h"
#include "logdata/channels/rw_mutex.h"

namespace quor {
class WorkProgress;
}

namespace quorcom {
class EcuIdentity;
}

namespace qtr::stf {
class File;
}

namespace qtr {

struct ChannelLists;
struct ChannelsState;
struct DistanceSettings;
class LogChannelInfo;
class LoggerSetupStu;
struct MathLayers;
struct SampleBlock;
class SetupAclInterface;

/// The content of one log: its channels, markers and laps, and what can be done with its file. Any thread may
/// call. What can fail throws a quor::Exception that tells the user why.
///
/// Compiled scripts hold their source, so its owner calls `close` before letting go of it.
class LogDataSource : public ILogDataSource {
  public:
    struct Info {
        uint64_t channelCount = 0;
        uint64_t outputCount = 0; ///< the maths channels that its file holds
        LogTime duration = 0;
        uint8_t lapBeacon = noLapBeacon;
    };
    /// A part of a log that becomes a file of its own.
    struct ExportRequest {
        quor::String path;
        std::vector<quor::String> channels;
        LogTimeRange range; ///< with its end
        quor::String notesText{}, notesXml{};
    };

    /// The host may be null.
    explicit LogDataSource(LogDataSourceHost* host);
    ~LogDataSource() override;

    /// Null also after `forgetHost`. What the host knows is empty without one.
    LogDataSourceHost* host() const override { return owner; }
    /// For a host that ends, once it has closed the source: others may still hold that.
    void forgetHost() { owner = nullptr; }
    quor::RwMutex& mutex() const { return lock; }
    bool isLockedHere() const override { return lock.isHeldExclusivelyHere(); }
    quor::String path() const override;
    std::shared_ptr<const MathInfo> mathInfo() const override;
    /// That of `mathInfo`, or else the program's.
    std::shared_ptr<const quor::units::UnitSystem> unitSystem() const override;

    // Opening and closing. No lock may be held.

    /// A failure leaves it closed.
    void open(const quor::String& path);
    /// Its channels have no samples any more, and let go of all that they hold.
    void close();
    /// Any thread may call this before `close`: long work on the file ends soon, and opening it fails.
    void abandon() { abandonment.request_stop(); }
    bool isOpen() const { return opened; }
    /// Whether it shall rest, as it does at first. It follows in `updateActive`.
    void setSuspended(bool isSuspended);
    /// Ends or begins the work on its channels.
    void updateActive();
    bool isActive() const { return active; }
    /// Compiles the channels that have to be, unless it rests, and prepares the distance channel. Only the
    /// thread that owns the log calls this and whatever else changes its lists.
    void startChannels();
    /// Whether limits are still to be found. Channels that never change stay without a range.
    bool hasChannelWithoutRange() const;
    /// Without its file at hand it reads all into memory.
    void setKeepFileMapped(bool isMapped);

    // Channels

    /// As they are now. It stays so for whoever keeps it.
    std::shared_ptr<const ChannelsState> channelsState() const { return state.get(); }
    std::vector<quor::RCPtr<LogChannel>> channels() const override;
    quor::RCPtr<LogChannel> findChannel(const quor::String& name) const override;
    quor::RCPtr<LogChannel> findChannelByGuid(const quor::Uuid& id) const override;
    quor::RCPtr<LogChannel> distanceChannel() const override;
    quor::RCPtr<LogChannel> finestChannel() const override;
    void addChannel(const quor::RCPtr<LogChannel>& channel) override;
    void removeChannel(const quor::RCPtr<LogChannel>& channel) override;
    /// Makes one of the three lists of maths channels follow its definitions, and answers whether it has
    /// changed. Scripts with layers belong into the global layer, all others into logs.
    bool updateMathChannels(size_t list, std::span<const std::shared_ptr<LogChannelInfo>> definitions);
    /// Whether it belongs to no log, and its scripts read those that are laid over one another.
    virtual bool isGlobalLayer() const { return false; }
    /// What scripts can read beside this log.
    void setLayers(const MathLayers& layers);
    /// Chooses the channel that tells distance; null when none does.
    quor::RCPtr<LogChannel> selectDistanceChannel(const DistanceSettings& settings);

    void notifyChannelChanged(LogChannel& channel) override;
    void notifyUnitsChanged(LogChannel& channel) override;

    void startLimits(LogChannel& channel) override;
    void stopLimits(LogChannel& channel) override;
    void prioritiseLimits(LogChannel& channel) override;

    // Markers and laps; null before it was opened.

    std::shared_ptr<const LogDataMarkerInfo> markerInfo() const { return markers.get(); }
    /// In any order. The laps follow them.
    void setMarkers(LogDataMarkerInfo newMarkers);
    /// Answers whether it is another one. Markers and laps follow with the next `setMarkers`.
    bool selectLapBeacon(uint8_t beacon);
    std::shared_ptr<const LogDataLapInfo> ownLapInfo() const { return laps.get(); }
    /// Those of the host, if there is one.
    std::shared_ptr<const LogDataLapInfo> currentLapInfo() const override;
    /// Replaces its own laps, if they differ.
    void setLapInfo(const LogDataLapInfo& info);

    // What each kind of log tells of its file. For who holds the lock; `getSummary` takes it.

    virtual Info info() const = 0;
    Info getSummary() const;
    LogTime length() const override { return getSummary().duration; }
    /// Of a recorded channel, and of a maths channel that the file holds.
    virtual std::shared_ptr<const LogChannelInfo> channelInfo(size_t position) const;
    virtual std::shared_ptr<const LogChannelInfo> outputInfo(size_t position) const;
    /// When the first sample of a recorded channel was taken.
    virtual LogTime startTime(size_t) const { return 0; }

    // What LogChannel tells, for the recorded channel at a position. These take the lock.

    virtual size_t readSamples(size_t position, SampleBlock& block, uint64_t first);
    virtual std::optional<uint64_t> findSample(size_t position, LogTime time);
    virtual LogTime sampleTime(size_t position, uint64_t index);
    virtual LogTime endTime(const LogChannel& channel);

    // What not every kind can do. The others know nothing, ignore what they are told, and fail to do it.
    // These take the lock.

    virtual bool isStreamed() const { return false; }
    virtual quor::String fileExtension() const { return {}; }
    virtual quor::String notesText() const { return {}; }
    virtual quor::String notesXml() const { return {}; }
    /// Both are not set where the notes don't tell. In place of the second, the date of logging goes before,
    /// and that of the file comes last.
    quor::DateTime loggedDate() const;
    quor::DateTime createdDate() const;
    virtual void setNotesText(const quor::String&) {}
    virtual void setNotesXml(const quor::String&) {}
    virtual void setLoggerVersion(const quor::String&) {}
    virtual void setLoggerSerial(const quor::String&) {}
    virtual void addMathsDefinition(const std::shared_ptr<LogChannelInfo>&) {}

    /// An empty path stands for that of the file.
    virtual void save(const quor::String& path) = 0;
    /// Leaves everything else in the file as it was.
    virtual void saveNotes(const quor::String& path) { save(path); }
    virtual void exportChannels(const ExportRequest& request, quor::WorkProgress& progress);
    /// Copies the logger's setup.
    virtual void extractSetupInto(stf::File& file);
    virtual std::unique_ptr<LoggerSetupStu> createLoggerSetup();

    virtual bool isEcuLog() const { return false; }
    virtual quorcom::EcuIdentity ecuIdentity() const;
    virtual bool hasCalibration() const { return false; }
    virtual void loadCalibration();
    virtual void saveCalibration(const quor::String& path);
    /// Null for a log that anybody may see.
    virtual SetupAclInterface* accessControl() { return nullptr; }

  protected:
    /// Both are called with the lock held exclusively.
    ///
    /// Reads the file, answers its markers, and sets `lapBeacon`.
    virtual LogDataMarkerInfo load(const quor::String& path) = 0;
    /// Lets go of the file, also of one that couldn't be loaded.
    virtual void unload() {}
    /// The source begins its work, or ends it. This one takes the lock.
    virtual void loadIntoMemory(bool) {}
    /// The same, but with the lock held exclusively.
    virtual void keepFileMapped(bool) {}

    std::stop_token abandoned() const { return abandonment.get_token(); }

    uint8_t lapBeacon = noLapBeacon; ///< of `info`; the lock guards it

    /// Publishes a changed copy of the channels. Scripts that name others now have to be compiled.
    void changeChannels(const std::function<void(ChannelLists&)>& change);

  private:
    void beforeDelete() override;
    bool mayWork() const { return active || !suspended; }
    void linkDerivedChannels();
    void publishMarkers(LogDataMarkerInfo newMarkers);
    void tellChannels(bool (LogChannel::*news)());
    /// For one that isn't listed any more.
    void retire(LogChannel& dropped);
    void tellHost(void (LogDataSourceHost::*news)());

    std::atomic<LogDataSourceHost*> owner;
    std::stop_source abandonment;
    mutable quor::RwMutex lock;
    std::atomic<bool> opened = false, suspended = true, active = true;
    Published<ChannelsState> state;
    Published<LogDataMarkerInfo> markers;
    Published<LogDataLapInfo> laps;
};

} // namespace qtr
