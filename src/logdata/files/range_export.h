#pragma once

#include "logdata/files/log_data_source.h"

namespace qtr::stf {

/// Saves a part of a log as a file of its own: the named channels with all that they are made of, and their
/// samples from one time to another. Times begin anew there. The part begins and ends a little further out,
/// so that all channels with a period go on from its start.
///
/// Throws a quor::OperationAbortedException when it is cancelled, and a quor::Exception when it fails; no
/// file is written then.
void exportRange(File& file, const LogDataSource::ExportRequest& request, quor::WorkProgress& progress);

} // namespace qtr::stf
