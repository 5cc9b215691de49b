#pragma once

#include <memory>
#include <vector>

#include "logdata/channels/log_channel_info.h"
#include "logdata/stf/logger_options.h"

namespace quorcom {
class ICalibration;
class Qin;
} // namespace quorcom

namespace qtr {

/// The contents of a new setup for one of the older loggers.
struct LoggerDefaults {
    /// Returns the contents for a type of logger. Only the logger in an ECU needs the calibration and the
    /// definition: if one of them is missing, throws a quor::InternalException.
    static LoggerDefaults of(uint16_t loggerType, const quorcom::ICalibration* calibration = nullptr,
                             const quorcom::Qin* definition = nullptr);

    uint16_t loggerType = 0; ///< an FZ10 has the type of a JW24
    stf::LoggerOptions options;
    /// All channels have different names.
    std::vector<std::shared_ptr<LogChannelInfo>> channels;
    /// The blocks of an ECU's memory that are logged, one for each of its log codes. Each block is the
    /// `loggingGroup` of the channels in it.
    std::vector<std::shared_ptr<LogChannelInfo>> ecuGroups;
};

} // namespace qtr
