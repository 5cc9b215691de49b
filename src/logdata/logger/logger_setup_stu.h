#pragma once

#include <memory>

#include "logdata/channels/log_channel_info_model.h"
#include "logdata/logger/log_rate_model.h"
#include "logdata/logger/xcp_groups.h"
#include "logdata/stf/file.h"

namespace qtr {

/// The editable setup of one of the older loggers. It is stored as a store-based log without samples. Use it
/// on the UI thread.
class LoggerSetupStu {
  public:
    /// Makes a setup of the default logger, without channels.
    LoggerSetupStu();

    /// Replaces everything by a new setup for this logger, and calls `finish`. Only the logger in an ECU
    /// needs the calibration and the definition: if one of them is missing, throws a
    /// quor::InternalException.
    void create(uint16_t loggerType, const quorcom::ICalibration* calibration = nullptr,
                const quorcom::Qin* definition = nullptr);

    stf::File& file() { return *setupFile; }
    const stf::LoggerOptions& options() const { return setupFile->options; }
    void setOptions(const stf::LoggerOptions& options) { setupFile->options = options; }

    /// Adds a channel. If the channel belongs to a logging group, that group must have been added before.
    void addChannel(const std::shared_ptr<LogChannelInfo>& channel);
    /// Null if there is no channel of that name.
    std::shared_ptr<LogChannelInfo> findChannel(const quor::String& name) const;

    /// Updates the lists below after edits, and emits `changed`.
    void finish();

    LogChannelInfoModel channels; ///< inputs, and then outputs
    LogSensorInfoModel sensors;   ///< of the outputs
    LoggerSetupXcpGroups xcpGroups;
    const LogRateModel rates;

    const quor::Signal<> changed;

  private:
    std::unique_ptr<stf::File> setupFile;
};

} // namespace qtr
