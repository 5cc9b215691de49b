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
    Qcap, ///< all records, unchanged
    Asc,  ///< a trace of the frames that pass the filter
};

struct ExportTask {
    std::shared_ptr<quor::qcap::File> capture;
    quor::String destination;
    ExportFormat format;
    CanIdFilter filter = {};
    uint32_t channel = 1; ///< the channel number in the lines of a trace
};

/// The numbers of records that are missing in an exported file.
struct MissingRecords {
    uint64_t damaged = 0;
    uint64_t overwritten = 0; ///< overwritten in the capture before the export
};

/// Writes the records that the capture has at the start of the export. If the export fails or is cancelled,
/// throws a quor::Exception and leaves the destination unchanged. Otherwise the capture's records count as
/// saved, unless a filter was used.
MissingRecords exportCapture(const ExportTask& task, quor::WorkProgress& progress);

/// Opens a saved capture for reading. Throws a quor::Exception if that fails.
std::shared_ptr<quor::qcap::File> importCapture(const quor::String& path);

} // namespace canmonitor
