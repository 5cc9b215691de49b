#pragma once

#include "logdata/access/setup_acl_interface.h"
#include "logdata/files/log_data_source.h"
#include "logdata/files/stf_channel_reader.h"

namespace qtr {

/// A store-based log.
class LogDataSourceStf final : public LogDataSource {
  public:
    explicit LogDataSourceStf(LogDataSourceHost* host);
    ~LogDataSourceStf() override;

    Info info() const override;
    std::shared_ptr<const LogChannelInfo> channelInfo(size_t position) const override;
    std::shared_ptr<const LogChannelInfo> outputInfo(size_t position) const override;
    LogTime startTime(size_t position) const override;

    size_t readSamples(size_t position, SampleBlock& block, uint64_t first) override;
    std::optional<uint64_t> findSample(size_t position, LogTime time) override;
    LogTime sampleTime(size_t position, uint64_t index) override;
    LogTime endTime(const LogChannel& channel) override;

    bool isStreamed() const override;
    quor::String fileExtension() const override;
    quor::String notesText() const override;
    quor::String notesXml() const override;
    void setNotesText(const quor::String& text) override;
    /// Ignores a text that contains no notes.
    void setNotesXml(const quor::String& xml) override;
    void setLoggerVersion(const quor::String& version) override;
    void setLoggerSerial(const quor::String& serial) override;
    void addMathsDefinition(const std::shared_ptr<LogChannelInfo>& info) override;

    void save(const quor::String& path) override;
    void saveNotes(const quor::String& path) override;
    void exportChannels(const ExportRequest& request, quor::WorkProgress& progress) override;
    /// Throws a quor::Exception if the user may not extract the setup.
    void extractSetupInto(stf::File& target) override;
    /// Returns the log's setup. If the user may not extract it, returns the default setup. Throws a
    /// quor::InternalException for an ECU's logger without calibration. Call this on the UI thread.
    std::unique_ptr<LoggerSetupStu> createLoggerSetup() override;

    bool isEcuLog() const override;
    quorcom::EcuIdentity ecuIdentity() const override;
    bool hasCalibration() const override;
    void loadCalibration() override;
    void saveCalibration(const quor::String& path) override;
    SetupAclInterface* accessControl() override { return &access; }

  protected:
    LogDataMarkerInfo load(const quor::String& path) override;
    void unload() override;
    void loadIntoMemory(bool isWanted) override;
    void keepFileMapped(bool isKept) override;

  private:
    struct Definition {
        quorcom::EcuIdentity identity;
        quor::RefCountedGuardedPtr<quorcom::Qin> found; ///< null if there is none
    };

    stf::Source* sourceAt(size_t position) const;
    quor::RefCountedGuardedPtr<quorcom::Qin> findDefinition(const quorcom::EcuIdentity& identity);
    void requireOpen() const;

    std::optional<Definition> definition;
    stf::File file;
    SetupAclInterface access{file.session()};
    StfChannelReader reader{file};
    bool keepsFile = true;
};

} // namespace qtr
