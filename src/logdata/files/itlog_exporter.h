#pragma once

#include <vector>

#include "logdata/channels/log_data_lap_info.h"
#include "logdata/files/itlog_reader.h"

namespace quor {
class WorkProgress;
}

namespace qtr {

/// Writes the named channels of an ITLog file, and those that tell its times, into another one: the records
/// from one time to another, with both. Names that there aren't are skipped.
///
/// The target, which may be the same file, is replaced once all is written. Throws a quor::Exception when
/// that fails, or when it is cancelled.
void exportITLog(const ITLogReader& source, const std::vector<quor::String>& channels, LogTimeRange range,
                 const quor::String& target, quor::WorkProgress& progress);

} // namespace qtr
