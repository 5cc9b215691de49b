#pragma once

#include "logdata/files/log_data_source.h"

namespace qtr::stf {

/// Saves a part of a log to a new file: the named channels, all channels that they are computed from, and
/// their samples in the range. Times in the new file count from the start of the range. The range is extended
/// to whole periods of the channels.
///
/// Throws, and writes no file, if the export fails or is cancelled.
void exportRange(File& file, const LogDataSource::ExportRequest& request, quor::WorkProgress& progress);

} // namespace qtr::stf
