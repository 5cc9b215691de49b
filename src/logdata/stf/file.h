#pragma once

#include <string>
#include <vector>

#include "ecu/model/ecu_identity.h"
#include "ecu/model/i_calibration.h"
#include "ecu/qin/definition_provider.h"
#include "logdata/channels/math_library.h"
#include "logdata/stf/can_transmit_setup.h"
#include "logdata/stf/lap_mark.h"
#include "logdata/stf/log_notes.h"
#include "logdata/stf/logger_options.h"
#include "logdata/stf/output.h"
#include "logdata/stf/source.h"
#include "maths/math_info.h"

namespace qtr::stf {

/// What the item of a log tells of it.
struct LogFacts {
    uint16_t loggerType; ///< the TID of that item
    uint32_t runTimeMs = 0;
    quor::Rational baseUnit{1, 1000}; ///< seconds; rates and starts count in it
    bool isEcuLog = false;
    bool isImported = false; ///< from another format
    bool isDisplayLog = false;
    bool hasData = false;
    quorcom::EcuIdentity ecuIdentity;
    quor::String definitionPath; ///< of the ECU

    LogTime runTime() const { return LogTime(runTimeMs) * 1'000'000; }
};

/// A store-based log: its open session, and the logger's setup and samples as objects.
///
/// It has no lock. All that it gives away belongs to it, and is valid until it opens another file, or closes.
class File final : public LogFacts, public MathInfoProvider {
  public:
    File();
    ~File() override;

    // The objects, each kind in the order of its items. Whoever adds or removes some calls the functions
    // below.

    std::vector<quor::RCPtr<Source>> sources;
    std::vector<quor::RCPtr<TimeSource>> timeSources;
    std::vector<quor::RCPtr<LogSensorInfo>> sensors;
    std::vector<quor::RCPtr<Output>> outputs;
    MathLibrary maths; ///< only its channels
    LoggerOptions options;
    std::string applicationId;
    CanTransmitSetup canTransmit;
    quor::String freeNotes;
    LogNotes notes;
    /// Loggers of the XQ1 family compare it like a channel; null for all others.
    std::shared_ptr<LogChannelInfo> beaconChannel;
    std::shared_ptr<const quor::units::UnitSystem> units;
    quor::RefCountedGuardedPtr<quorcom::ICalibration> calibration;
    /// Asked before the process's own one.
    quorcom::DefinitionProvider definitionProvider;

    // Files. Both reading functions throw a quor::Exception with the reason; what was read before that stays.

    void open(const quor::String& path, Velmora5::FileReading reading);
    /// Opens the store alone, also an enciphered one; answers its error code, 0 for success.
    static uint32_t openStore(Velmora5::Session& session, const quor::String& path,
                              Velmora5::FileReading reading);
    /// Reads what the session holds: all but the samples, or with them.
    void readSetup();
    void load();
    /// Whether the file that was opened is enciphered. It is saved in the same way.
    bool isEnciphered() const { return enciphered; }
    void setEnciphered(bool isOn) { enciphered = isOn; }
    const quor::String& path() const { return filePath; }
    void setPath(const quor::String& path) { filePath = path; }
    void close();
    /// Goes on with an empty session.
    void reset();
    /// Reads all values that are still in the file, which is free then. Throws a VelmoraError.
    void moveToRam();

    /// Without a handle while it is closed.
    Velmora5::Session& session() { return openSession; }
    const Velmora5::Session& session() const { return openSession; }
    /// Null where there is none.
    Velmora5::ItemHandle logItem() const;
    /// Makes a session and the item if they are missing.
    Velmora5::ItemHandle makeLogItem();
    /// The first child of a root that is a log, whatever its logger; null without one.
    static Velmora5::ItemHandle findLogItem(Velmora5::ItemHandle root);
    /// Of an open log, this only changes the item. Throws a VelmoraError when the store refuses it.
    void setLoggerType(uint16_t type);

    // Look-ups. They answer null for what they don't find.

    Output* findOutput(const quor::String& name) const;
    /// The output or the source that an item stands for.
    Channel* channelOfItem(Velmora5::ItemHandle item) const;
    Channel* channelOfInfo(const LogChannelInfo& info) const;

    // Edits of the setup, here and in the session.

    void addSource(const std::shared_ptr<LogChannelInfo>& info);
    void addOutput(const std::shared_ptr<LogChannelInfo>& info);
    void addSensor(const quor::RCPtr<LogSensorInfo>& sensor);
    void addMathChannel(const std::shared_ptr<LogChannelInfo>& info);
    /// What it fed has no source then.
    void removeSource(const LogChannelInfo& info);
    void removeOutput(const LogChannelInfo& info);
    void removeMathChannel(const std::shared_ptr<LogChannelInfo>& info);
    /// Removes all samples, so that a bare setup is left.
    void clearData();

    // Markers

    /// Sorted.
    const LogDataMarkerInfo& markers() const { return lapMarks.markers(); }
    /// Of the beacon that begins a lap.
    uint8_t lapStartCode() const { return lapMarks.lapStartCode(); }
    /// Also in the session. Throws as `LapMarks::replace` does.
    void setMarkers(LogDataMarkerInfo markers, uint8_t lapStartCode) {
        lapMarks.replace(makeLogItem(), std::move(markers), lapStartCode);
    }

    uint64_t totalSamples() const;
    /// Writes what the log itself tells into its notes.
    void updateNotes();

    /// The outputs and then the maths channels.
    std::shared_ptr<const MathInfo> getMathInfo() const override;
    /// To be called for changes of these that went past the functions above.
    void invalidateMathInfo() { mathInfo.reset(); }

  private:
    void readNotes();
    void adoptLoggerType(uint16_t type);
    /// A bookmark of the new item; -1 without a parent.
    int32_t append(Velmora5::ItemHandle parent, uint16_t tid);
    void detachOutputsOf(const Channel& channel);
    void deleteItem(int32_t& bookmark);

    Velmora5::Session openSession;
    quor::String filePath;
    bool enciphered = false;
    LapMarks lapMarks;
    mutable std::shared_ptr<const MathInfo> mathInfo;
};

} // namespace qtr::stf
