#pragma once

#include <vector>

#include "logdata/channels/log_data_lap_info.h"
#include "logdata/files/itlog_reader.h"

namespace quor {
class WorkProgress;
}

namespace qtr {

/// Writes a part of an ITLog file to a new one: all records in the range, its end included, with the named
/// channels and the time channels. Ignores names that the file doesn't have.
///
/// The target may be the same file. It is replaced after everything has been written. Throws a
/// quor::Exception if the export fails or is cancelled.
void exportITLog(const ITLogReader& source, const std::vector<quor::String>& channels, LogTimeRange range,
                 const quor::String& target, quor::WorkProgress& progress);

} // namespace qtr
