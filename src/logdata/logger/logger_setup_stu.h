#pragma once

#include <memory>

#include "logdata/channels/log_channel_info_model.h"
#include "logdata/logger/log_rate_model.h"
#include "logdata/logger/xcp_groups.h"
#include "logdata/stf/file.h"

namespace qtr {

struct LoggerDefaults;

/// The editable setup of one of the older loggers. It keeps it as a store-based log without samples. UI
/// thread.
class LoggerSetupStu {
  public:
    /// Of the default logger, without channels.
    LoggerSetupStu();

    /// Begins anew with what a new setup of a logger holds. The ECU is only asked for the logger inside it,
    /// which throws a quor::InternalException without it. Finishes.
    void create(uint16_t loggerType, const quorcom::ICalibration* calibration = nullptr,
                const quorcom::Qin* definition = nullptr);

    stf::File& file() { return *setupFile; }
    const stf::LoggerOptions& options() const { return setupFile->options; }
    void setOptions(const stf::LoggerOptions& options) { setupFile->options = options; }

    /// One that lies in a logging group reads that, which must have been added before.
    void addChannel(const std::shared_ptr<LogChannelInfo>& channel);
    /// Null without one of that name.
    std::shared_ptr<LogChannelInfo> findChannel(const quor::String& name) const;

    /// Brings the lists up to date with the file, and tells that the setup has changed.
    void finish();

    // These lists are as they were when the setup was finished last.

    LogChannelInfoModel channels; ///< inputs, and then outputs
    LogSensorInfoModel sensors;   ///< of the outputs
    LoggerSetupXcpGroups xcpGroups;
    const LogRateModel rates;

    const quor::Signal<> changed;

  private:
    std::unique_ptr<stf::File> setupFile;
};

} // namespace qtr
