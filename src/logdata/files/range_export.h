#pragma once

#include "logdata/files/log_data_source.h"

namespace qtr::stf {

/// Saves a part of a log to its own file: the named channels, all channels that they are computed from, and
/// their samples in the range. Times in the new file count from the start of the range. The range is made a
/// little longer, so that it begins and ends with whole periods of all channels.
///
/// Throws a quor::OperationAbortedException when it is cancelled, and a quor::Exception when it fails; no
/// file is written then.
void exportRange(File& file, const LogDataSource::ExportRequest& request, quor::WorkProgress& progress);

} // namespace qtr::stf
