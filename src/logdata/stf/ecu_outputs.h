#pragma once

#include "logdata/stf/file.h"

namespace qtr::stf {

/// Finds the definition of the log's ECU, if there is one, and loads the calibration that the log holds for
/// it. Throws a quor::OperationAbortedException when finding it is cancelled; whatever else fails leaves the
/// log without them.
quor::RefCountedGuardedPtr<quorcom::Qin> loadEcu(File& file);

/// An output such as "Param_0x0D1000" logs bytes of the ECU's memory. This adds an output for each object of
/// the definition that lies there, and hides the original if there are any.
void addObjectsInMemory(File& file, const quor::RCPtr<Output>& memory, const quorcom::Qin& definition);

} // namespace qtr::stf
