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

/// One log: its channels, markers and laps, and the operations on its file. Thread-safe. Functions that can
/// fail throw a quor::Exception with a message for the user.
///
/// The owner must call `close` before it releases the source, since compiled scripts hold references to the
/// source.
class LogDataSource : public ILogDataSource {
  public:
    struct Info {
        uint64_t channelCount = 0;
        uint64_t outputCount = 0; ///< number of maths channels in the file
        LogTime duration = 0;
        uint8_t lapBeacon = noLapBeacon;
    };
    /// A part of a log that is exported to a new file.
    struct ExportRequest {
        quor::String path;
        std::vector<quor::String> channels;
        LogTimeRange range; ///< includes its end
        quor::String notesText{}, notesXml{};
    };

    /// The host may be null.
    explicit LogDataSource(LogDataSourceHost* host);
    ~LogDataSource() override;

    /// Null without a host, and after `forgetHost`.
    LogDataSourceHost* host() const override { return owner; }
    /// Call this when the host is destroyed, after `close`: others may still hold the source.
    void forgetHost() { owner = nullptr; }
    quor::RwMutex& mutex() const { return lock; }
    bool isLockedHere() const override { return lock.isHeldExclusivelyHere(); }
    quor::String path() const override;
    std::shared_ptr<const MathInfo> mathInfo() const override;
    /// Returns the unit system in `mathInfo`, or else the default one.
    std::shared_ptr<const quor::units::UnitSystem> unitSystem() const override;

    // Opening and closing. Call these without holding any lock.

    /// If this fails, the source stays closed.
    void open(const quor::String& path);
    /// Closes the file. Afterwards, its channels have no samples, and their scripts hold no references.
    void close();
    /// Makes long operations on the file end soon. Any thread may call this before `close`.
    void abandon() { abandonment.request_stop(); }
    bool isOpen() const { return opened; }
    /// Sets whether the next `updateActive` suspends or resumes the source. A new source is suspended.
    void setSuspended(bool isSuspended);
    /// Stops or starts the work on the channels, as `setSuspended` has asked.
    void updateActive();
    bool isActive() const { return active; }
    /// Compiles the channels that are out of date, and prepares the distance channel. Does nothing while the
    /// source is suspended. This function, and those that change the lists of channels, may only be called by
    /// the log's own thread.
    void startChannels();
    /// True while a channel has no range yet.
    bool hasChannelWithoutRange() const;
    /// If `isMapped` is false, reads a store-based log into memory, and doesn't use its file afterwards.
    void setKeepFileMapped(bool isMapped);

    // Channels

    /// Returns the present channels. The returned object never changes.
    std::shared_ptr<const ChannelsState> channelsState() const { return state.get(); }
    std::vector<quor::RCPtr<LogChannel>> channels() const override;
    quor::RCPtr<LogChannel> findChannel(const quor::String& name) const override;
    quor::RCPtr<LogChannel> findChannelByGuid(const quor::Uuid& id) const override;
    quor::RCPtr<LogChannel> distanceChannel() const override;
    quor::RCPtr<LogChannel> finestChannel() const override;
    void addChannel(const quor::RCPtr<LogChannel>& channel) override;
    void removeChannel(const quor::RCPtr<LogChannel>& channel) override;
    /// Updates one of the three lists of maths channels from these definitions. Returns true if anything has
    /// changed. Scripts that read layers are used only in the global layer, all others only in logs.
    bool updateMathChannels(size_t list, std::span<const std::shared_ptr<LogChannelInfo>> definitions);
    /// True for the source that belongs to no log. Its scripts compare logs, which they read as layers.
    virtual bool isGlobalLayer() const { return false; }
    /// Sets the layers that scripts can read.
    void setLayers(const MathLayers& layers);
    /// Chooses the log's distance channel, and returns it. Null if there is none.
    quor::RCPtr<LogChannel> selectDistanceChannel(const DistanceSettings& settings);

    void notifyChannelChanged(LogChannel& channel) override;
    void notifyUnitsChanged(LogChannel& channel) override;

    void startLimits(LogChannel& channel) override;
    void stopLimits(LogChannel& channel) override;
    void prioritiseLimits(LogChannel& channel) override;

    // Markers and laps. They are null until the source has been opened.

    std::shared_ptr<const LogDataMarkerInfo> markerInfo() const { return markers.get(); }
    /// Sets the markers, in any order, and updates the laps.
    void setMarkers(LogDataMarkerInfo newMarkers);
    /// Returns true if the beacon has changed. Markers and laps are updated by the next `setMarkers`.
    bool selectLapBeacon(uint8_t beacon);
    std::shared_ptr<const LogDataLapInfo> ownLapInfo() const { return laps.get(); }
    /// Returns the host's laps or, without a host, the source's own.
    std::shared_ptr<const LogDataLapInfo> currentLapInfo() const override;
    /// Replaces the source's own laps if `info` has others.
    void setLapInfo(const LogDataLapInfo& info);

    // Each kind of log describes its file here. Call these with the source locked, except `getSummary` and
    // `length`, which lock it themselves.

    virtual Info info() const = 0;
    Info getSummary() const;
    LogTime length() const override { return getSummary().duration; }
    /// These return the info of a logger's channel, and of a maths channel in the file.
    virtual std::shared_ptr<const LogChannelInfo> channelInfo(size_t position) const;
    virtual std::shared_ptr<const LogChannelInfo> outputInfo(size_t position) const;
    /// Returns the time of the first sample of a recorded channel with a fixed rate.
    virtual LogTime startTime(size_t) const { return 0; }

    // These do what LogChannel's functions do, for the recorded channel at a position. They lock the source.

    virtual size_t readSamples(size_t position, SampleBlock& block, uint64_t first);
    virtual std::optional<uint64_t> findSample(size_t position, LogTime time);
    virtual LogTime sampleTime(size_t position, uint64_t index);
    virtual LogTime endTime(const LogChannel& channel);

    // Not every kind of log supports these. By default, they return nothing, do nothing or throw. They lock
    // the source.

    virtual bool isStreamed() const { return false; }
    virtual quor::String fileExtension() const { return {}; }
    virtual quor::String notesText() const { return {}; }
    virtual quor::String notesXml() const { return {}; }
    /// Returns the date of logging in the notes; not set if they have none.
    quor::DateTime loggedDate() const;
    /// Returns `loggedDate`, or else the notes' date of creation, or else the file's date. Not set without
    /// notes.
    quor::DateTime createdDate() const;
    virtual void setNotesText(const quor::String&) {}
    virtual void setNotesXml(const quor::String&) {}
    virtual void setLoggerVersion(const quor::String&) {}
    virtual void setLoggerSerial(const quor::String&) {}
    virtual void addMathsDefinition(const std::shared_ptr<LogChannelInfo>&) {}

    /// An empty path stands for the file that is open.
    virtual void save(const quor::String& path) = 0;
    /// Saves the notes, and leaves everything else in the file as it was.
    virtual void saveNotes(const quor::String& path) { save(path); }
    virtual void exportChannels(const ExportRequest& request, quor::WorkProgress& progress);
    /// Copies the logger's setup into `file`.
    virtual void extractSetupInto(stf::File& file);
    virtual std::unique_ptr<LoggerSetupStu> createLoggerSetup();

    virtual bool isEcuLog() const { return false; }
    virtual quorcom::EcuIdentity ecuIdentity() const;
    virtual bool hasCalibration() const { return false; }
    virtual void loadCalibration();
    virtual void saveCalibration(const quor::String& path);
    /// Null for kinds of logs that everybody may see.
    virtual SetupAclInterface* accessControl() { return nullptr; }

  protected:
    /// Reads the file, sets `lapBeacon`, and returns the markers. Called with the source locked exclusively,
    /// as is `unload`.
    virtual LogDataMarkerInfo load(const quor::String& path) = 0;
    /// Closes the file, even if loading it has failed.
    virtual void unload() {}
    /// Called with true when the source is resumed, and with false when it is suspended. Must lock the source
    /// itself.
    virtual void loadIntoMemory(bool) {}
    /// See `setKeepFileMapped`. Called with the source locked exclusively.
    virtual void keepFileMapped(bool) {}

    std::stop_token abandoned() const { return abandonment.get_token(); }

    uint8_t lapBeacon = noLapBeacon; ///< returned by `info`; protected by the lock

    /// Replaces the channels by a changed copy of the lists.
    void changeChannels(const std::function<void(ChannelLists&)>& change);

  private:
    void beforeDelete() override;
    bool mayWork() const { return active || !suspended; }
    void linkDerivedChannels();
    void publishMarkers(LogDataMarkerInfo newMarkers);
    void tellChannels(bool (LogChannel::*news)());
    /// Closes a channel that has been removed from the lists.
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
