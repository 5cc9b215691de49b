#pragma once

#include <cstdint>
#include <memory>

#include "can/ports/can_id_filter.h"
#include "framework/base/string.h"

namespace quor {
class WorkProgress;
namespace qcap {
class File;
}
} // namespace quor

namespace canmonitor {

enum class ExportFormat {
    Qcap, ///< all records as they are
    Asc,  ///< the frames that pass the filter, as a trace
};

struct ExportTask {
    std::shared_ptr<const quor::qcap::File> capture;
    quor::String destination;
    ExportFormat format;
    CanIdFilter filter = {};
    uint32_t channel = 1; ///< on the lines of a trace
};

/// Writes the records that the capture holds at the start, while it may go on growing. Throws a
/// quor::Exception when that fails, and an OperationAbortedException when it is cancelled: the destination
/// stays as it was then. Answers how many damaged records were left out.
uint64_t exportCapture(const ExportTask& task, quor::WorkProgress& progress);

/// A saved capture, to be read. Throws a quor::Exception that tells the user why it isn't one.
std::shared_ptr<quor::qcap::File> importCapture(const quor::String& path);

} // namespace canmonitor
