#pragma once

#include "logdata/files/itlog_reader.h"
#include "logdata/files/lease_pool.h"
#include "logdata/files/log_data_source.h"

namespace qtr {

/// A log in an ITLog file. It can't be saved, but parts of it can be exported.
class LogDataSourceITLog final : public LogDataSource {
  public:
    using LogDataSource::LogDataSource;

    Info info() const override;
    std::shared_ptr<const LogChannelInfo> channelInfo(size_t position) const override;

    size_t readSamples(size_t position, SampleBlock& block, uint64_t first) override;
    std::optional<uint64_t> findSample(size_t position, LogTime time) override;
    LogTime sampleTime(size_t position, uint64_t index) override;
    /// Returns the time of the last record, for every channel.
    LogTime endTime(const LogChannel& channel) override;

    bool isStreamed() const override { return true; }
    quor::String fileExtension() const override;
    void save(const quor::String& path) override;
    void exportChannels(const ExportRequest& request, quor::WorkProgress& progress) override;

  protected:
    LogDataMarkerInfo load(const quor::String& path) override;
    void unload() override;

  private:
    std::unique_ptr<const ITLogReader> file; ///< null while it is closed
    quor::String filePath;
    std::vector<std::shared_ptr<const LogChannelInfo>> infos;
    LeasePool<ITLogReader::Block> blocks;
};

} // namespace qtr
