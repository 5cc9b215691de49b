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
    std::shared_ptr<quor::qcap::File> capture;
    quor::String destination;
    ExportFormat format;
    CanIdFilter filter = {};
    uint32_t channel = 1; ///< on the lines of a trace
};

/// How many records aren't in an exported file.
struct MissingRecords {
    uint64_t damaged = 0;
    uint64_t overwritten = 0; ///< before the export
};

/// Writes the records that the capture holds at the start, while it may go on growing. Throws a
/// quor::Exception when that fails, and an OperationAbortedException when it is cancelled: the destination
/// stays as it was then. The capture notes that all its records are saved, unless a filter held some back.
MissingRecords exportCapture(const ExportTask& task, quor::WorkProgress& progress);

/// A saved capture, to be read. Throws a quor::Exception that tells the user why it isn't one.
std::shared_ptr<quor::qcap::File> importCapture(const quor::String& path);

} // namespace canmonitor
