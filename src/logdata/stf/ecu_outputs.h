#pragma once

#include "logdata/stf/file.h"

namespace qtr::stf {

/// Finds the definition of the log's ECU, and loads the log's calibration for it. Returns null if there is no
/// definition. Throws a quor::OperationAbortedException if the search is cancelled.
quor::RefCountedGuardedPtr<quorcom::Qin> loadEcu(File& file);

/// Adds outputs for the definition's objects in a part of the ECU's memory. This part was recorded as the
/// output `memory`, whose name tells the address, as in "Param_0x0D1000". Hides `memory` if it has objects.
void addObjectsInMemory(File& file, const quor::RCPtr<Output>& memory, const quorcom::Qin& definition);

} // namespace qtr::stf
