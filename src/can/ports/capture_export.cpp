/*
 * Copies the records of a capture to a new file, either as a QCap capture or as a text trace, and
 * opens saved captures. Each attempt works on the range of records that existed when it began, and
 * reads it in small portions while the capture may go on growing. If records are overwritten
 * meanwhile, the attempt is dropped before its commit and a new one starts from the records that
 * are left.
 */
#include "can/ports/capture_export.h"

#include "can/ports/asc_text.h"
#include "can/ports/capture_file.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/replacing_file_stream.h"
#include "framework/services/work_progress.h"

namespace canmonitor {

using namespace quor::qcap;
using quor::Exception;
using quor::translate;

namespace {

constexpr uint64_t recordsAtOnce = 256;

/// One attempt at an export.
class CaptureExport {
  public:
    explicit CaptureExport(const ExportTask& task) : task(task) {}

    /// Returns false if records were overwritten before they could be read.
    bool run(quor::WorkProgress& progress) {
        if (task.format == ExportFormat::Asc) file.write(ascHeader());
        for (uint64_t next = first; next < end;) {
            progress.throwIfCancelled();
            progress.setFraction(double(next - first) / double(end - first));
            // The span can be shorter than requested, so `next` advances by its real size. It
            // isn't empty, as read() throws in that case, so the loop ends.
            const Span records = read(next, std::min(next + recordsAtOnce, end));
            if (!write(records)) return false;
            next += records.size();
        }
        // The receiver has written only full blocks. The last one is written whole, with zeros
        // after its records. An empty capture still gives one block.
        if (task.format == ExportFormat::Qcap) writeBlock(blocks.block());
        // This is the last chance to cancel before the destination changes.
        progress.throwIfCancelled();
        file.commit();
        if (task.format == ExportFormat::Qcap || !task.filter.id) task.capture->noteSaved(generation, end);
        progress.setFraction(1);
        return true;
    }

    // Indices count from 0, so the first index still present is also the number of records
    // overwritten before it.
    MissingRecords missing() const { return {damaged, first}; }

  private:
    Span read(uint64_t from, uint64_t to) const {
        Span records;
        // After a clear, `from` may exceed the record count, which File::read answers with an
        // InternalException. Skipping the read leads to the message for the user instead.
        if (from <= task.capture->recordCount()) records = task.capture->read(from, to);
        // The generation is compared after the read, so that a clear during the read is noticed
        // too.
        if (records.size() > 0 && task.capture->generation() == generation) return records;
        throw Exception(
            translate("The capture could not be read completely at record %0 (%1 records read; expected %2). "
                      "It may have changed or been overwritten. Please try again.")
                .arg(from)
                .arg(records.size())
                .arg(to - from));
    }

    bool write(const Span& records) {
        std::string lines;
        for (size_t place = 0; place < records.size(); ++place) {
            const Record record = records[place];
            if (record.isLost()) {
                // A lost record is either overwritten by now, which calls for a new attempt, or
                // damaged, which a new attempt wouldn't cure. Damaged ones are skipped and
                // counted.
                if (records.first() + place < task.capture->firstRecord()) return false;
                ++damaged;
                continue;
            }
            if (task.format == ExportFormat::Qcap)
                blocks.append(record.bytes);
            else if (task.filter.passes(record))
                lines += formatAscLine(record, task.channel);
        }
        file.write(lines);
        return true;
    }

    void writeBlock(Bytes block) { file.write(block.data(), int64_t(block.size())); }

    const ExportTask& task;
    quor::ReplacingFileStream file{task.destination};
    BlockWriter blocks{[this](Bytes block, const BlockHead&) { writeBlock(block); }};
    // Read before the two counts. If the capture is cleared in between, read() sees another
    // generation and throws, rather than mixing old counts with new records.
    const uint64_t generation = task.capture->generation();
    const uint64_t first = task.capture->firstRecord();
    const uint64_t end = task.capture->recordCount();
    uint64_t damaged = 0;
};

} // namespace

MissingRecords exportCapture(const ExportTask& task, quor::WorkProgress& progress) {
    progress.throwIfCancelled();
    // A full capture may overwrite its oldest block while the export reads it.
    constexpr int attempts = 3;
    for (int attempt = 0; attempt < attempts; ++attempt) {
        const uint64_t oldest = task.capture->firstRecord();
        CaptureExport attempted(task);
        if (attempted.run(progress)) return attempted.missing();
        // A new attempt helps only if the oldest block has been given up since, so that the next
        // range starts later.
        if (task.capture->firstRecord() == oldest) break;
    }
    throw Exception(
        translate("Some capture records are no longer available. Clear the capture and try again."));
}

std::shared_ptr<File> importCapture(const quor::String& path) {
    try {
        // The constructor also loads the index, so a file that is no capture fails here too.
        return std::make_shared<File>(FileOptions{FileOptions::Mode::Read, path});
    } catch (const std::exception& error) {
        throw Exception(translate("Cannot open capture '%0': %1. Select a readable QCap file.")
                            .arg(path)
                            .arg(error.what()));
    }
}

} // namespace canmonitor
