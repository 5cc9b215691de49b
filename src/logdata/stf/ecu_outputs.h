#pragma once

#include "logdata/stf/file.h"

namespace qtr::stf {

/// Finds the definition of the log's ECU, and loads the log's calibration for it. Returns null if there is no
/// definition. Throws a quor::OperationAbortedException if the search is cancelled. After any other failure,
/// the log has no calibration.
quor::RefCountedGuardedPtr<quorcom::Qin> loadEcu(File& file);

/// An output such as "Param_0x0D1000" logs bytes of the ECU's memory. Adds an output for each object that the
/// definition has in these bytes. If there are any, hides the original output.
void addObjectsInMemory(File& file, const quor::RCPtr<Output>& memory, const quorcom::Qin& definition);

} // namespace qtr::stf
