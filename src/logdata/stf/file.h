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

/// The data that a log's item has about the log itself.
struct LogFacts {
    uint16_t loggerType; ///< the TID of the log's item
    uint32_t runTimeMs = 0;
    quor::Rational baseUnit{1, 1000}; ///< in seconds; the unit of rates and start times
    bool isEcuLog = false;
    bool isImported = false; ///< from another format
    bool isDisplayLog = false;
    bool hasData = false;
    quorcom::EcuIdentity ecuIdentity;
    quor::String definitionPath; ///< path of the ECU's definition

    LogTime runTime() const { return LogTime(runTimeMs) * 1'000'000; }
};

/// A store-based log: its open session, and the logger's setup and samples as objects.
///
/// Not thread-safe. Everything that it returns belongs to it, and is valid until it opens another file or is
/// closed.
class File final : public LogFacts, public MathInfoProvider {
  public:
    File();
    ~File() override;

    // The objects, each kind in the order of its items. To add or remove one, use the functions below.

    std::vector<quor::RCPtr<Source>> sources;
    std::vector<quor::RCPtr<TimeSource>> timeSources;
    std::vector<quor::RCPtr<LogSensorInfo>> sensors;
    std::vector<quor::RCPtr<Output>> outputs;
    MathLibrary maths; ///< without functions
    LoggerOptions options;
    std::string applicationId;
    CanTransmitSetup canTransmit;
    quor::String freeNotes;
    LogNotes notes;
    /// Stands for the beacon in conditions of the XQ1 family's loggers. Null for all other loggers.
    std::shared_ptr<LogChannelInfo> beaconChannel;
    std::shared_ptr<const quor::units::UnitSystem> units;
    quor::RefCountedGuardedPtr<quorcom::ICalibration> calibration;
    /// If set, replaces the process's own provider.
    quorcom::DefinitionProvider definitionProvider;

    // Files. `open`, `readSetup` and `load` throw a quor::Exception with the reason if they fail.

    void open(const quor::String& path, Velmora5::FileReading reading);
    /// Opens only the store, which may be enciphered. Returns its error code; 0 for success.
    static uint32_t openStore(Velmora5::Session& session, const quor::String& path,
                              Velmora5::FileReading reading);
    /// These read the session: `readSetup` without the samples, `load` with them.
    void readSetup();
    void load();
    /// True if saving enciphers the file. `open` sets this for enciphered files.
    bool isEnciphered() const { return enciphered; }
    void setEnciphered(bool isOn) { enciphered = isOn; }
    const quor::String& path() const { return filePath; }
    void setPath(const quor::String& path) { filePath = path; }
    void close();
    /// Closes the file, and begins an empty session.
    void reset();
    /// Loads all values that are still in the file, and releases the file. Throws a VelmoraError.
    void moveToRam();

    /// The session has no handle while the file is closed.
    Velmora5::Session& session() { return openSession; }
    const Velmora5::Session& session() const { return openSession; }
    /// Null if there is none.
    Velmora5::ItemHandle logItem() const;
    /// Returns the log's item. Makes the session and the item if they are missing.
    Velmora5::ItemHandle makeLogItem();
    /// Returns the first child of a root that is a log's item, for any type of logger; null if there is none.
    static Velmora5::ItemHandle findLogItem(Velmora5::ItemHandle root);
    /// Sets the logger's type, also in the session.
    void setLoggerType(uint16_t type);

    // These return null if they find nothing.

    Output* findOutput(const quor::String& name) const;
    /// Returns the output or the source that an item belongs to.
    Channel* channelOfItem(Velmora5::ItemHandle item) const;
    Channel* channelOfInfo(const LogChannelInfo& info) const;

    // These edit the setup, here and in the session.

    void addSource(const std::shared_ptr<LogChannelInfo>& info);
    void addOutput(const std::shared_ptr<LogChannelInfo>& info);
    void addSensor(const quor::RCPtr<LogSensorInfo>& sensor);
    void addMathChannel(const std::shared_ptr<LogChannelInfo>& info);
    /// Removes a source and its samples. Outputs that are derived from this source then have no source.
    void removeSource(const LogChannelInfo& info);
    void removeOutput(const LogChannelInfo& info);
    void removeMathChannel(const std::shared_ptr<LogChannelInfo>& info);
    /// Removes all samples, so that only the setup is left.
    void clearData();

    // Markers

    /// Returns the markers, sorted by time.
    const LogDataMarkerInfo& markers() const { return lapMarks.markers(); }
    /// The code of the beacon that begins a lap.
    uint8_t lapStartCode() const { return lapMarks.lapStartCode(); }
    /// Replaces the markers, also in the session. Throws like `LapMarks::replace`.
    void setMarkers(LogDataMarkerInfo markers, uint8_t lapStartCode) {
        lapMarks.replace(makeLogItem(), std::move(markers), lapStartCode);
    }

    uint64_t totalSamples() const;
    /// Updates the notes with data of the log, such as its run time.
    void updateNotes();

    /// Lists the outputs first, and then the maths channels.
    std::shared_ptr<const MathInfo> getMathInfo() const override;
    /// Makes `getMathInfo` collect the names again. Call this after outputs or maths channels were changed
    /// without the functions above.
    void invalidateMathInfo() { mathInfo.reset(); }

  private:
    void readNotes();
    void adoptLoggerType(uint16_t type);
    /// Adds an item, and returns its bookmark; -1 if `parent` is null.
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
