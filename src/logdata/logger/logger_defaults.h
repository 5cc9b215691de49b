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

/// What a new setup of one of the older loggers holds.
struct LoggerDefaults {
    /// The ECU is only asked for the logger inside it, which throws a quor::InternalException without it.
    static LoggerDefaults of(uint16_t loggerType, const quorcom::ICalibration* calibration = nullptr,
                             const quorcom::Qin* definition = nullptr);

    uint16_t loggerType = 0; ///< an FZ10 has the setup of a JW24
    stf::LoggerOptions options;
    /// No two have the same name.
    std::vector<std::shared_ptr<LogChannelInfo>> channels;
    /// The blocks of an ECU's memory that are logged, one for each of its log codes. Each is the
    /// `loggingGroup` of the channels that lie in it.
    std::vector<std::shared_ptr<LogChannelInfo>> ecuGroups;
};

} // namespace qtr
