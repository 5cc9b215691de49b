/*
 * Turns the records of a capture into a bounded list of text rows. Both readNewest and readPage
 * first call follow, which starts afresh if the capture or the position no longer fits, and then
 * readUpTo, which continues from the position that the last call reached. They return true if
 * records were waiting or the rows were removed, so a caller knows when to refresh its view.
 */
#include "can/ports/can_activity.h"

#include "can/ports/asc_text.h"
#include "can/ports/capture_file.h"
#include "framework/base/translate.h"

using quor::String;
using quor::translate;
using quor::qcap::Record;
using quor::qcap::RecordKind;

namespace {

// Bounds the work of a single readNewest call, however many records have arrived since the last
// one.
constexpr uint64_t mostRecordsOfATick = 2048;
constexpr uint64_t recordsOfAReading = 256;

const char* recordKindText(RecordKind kind) {
    switch (kind) {
        case RecordKind::Sent:
            return "TX";
        case RecordKind::Received:
            return "RX";
        case RecordKind::Warning:
            return "Warning";
        case RecordKind::Error:
        case RecordKind::SendError:
        case RecordKind::ReceiveError:
            return "Error";
        default:
            return "Info";
    }
}

String recordDataText(const Record& record) {
    constexpr size_t longestNote = 512;
    const size_t length = record.data.size();
    const auto id = record.canId();
    if (!id && record.head.tag == quor::qcap::textTag)
        return std::string_view(reinterpret_cast<const char*>(record.data.data()),
                                std::min(length, longestNote));
    if (!id) return translate("Record with %0 bytes").arg(length);
    if (id->isError()) return translate("CAN error frame");
    if (id->isRemoteRequest()) return translate("RTR, requested length %0").arg(length);

    // The text of formatAscBytes begins with a space, which is removed here. The minimum keeps the
    // span within the record and limits the row to the bytes of one FD frame.
    const String bytes =
        formatAscBytes(record.data.first(std::min<size_t>(length, quor::CanFrame::fdCapacity))).erase(0, 1);
    return length > quor::CanFrame::classicCapacity ? translate("FD: %0").arg(bytes).text() : bytes;
}

} // namespace

CanActivity::Row CanActivity::rowOf(const Record& record) {
    const auto id = record.canId();
    return {formatAscTime(uint64_t(record.head.time)), translate(recordKindText(record.head.kind)),
            id ? formatAscCanId(*id) : std::string(), recordDataText(record)};
}

void CanActivity::reset() {
    shown.clear();
    followed.reset();
    next = skippedCount = 0;
}

bool CanActivity::readNewest(const std::shared_ptr<const quor::qcap::File>& capture) {
    const uint64_t end = capture->recordCount();
    // The minimum keeps the unsigned subtraction from wrapping: 5000 records give 2952, and 100
    // records give 0.
    const uint64_t start = end - std::min(end, mostRecordsOfATick);
    const bool isAnew = follow(capture, start, end);
    // If next is 1000 and start is 2952, the 1952 records between them are counted as skipped, and
    // reading goes on at 2952.
    if (next < start) skippedCount += start - std::exchange(next, start);
    // The reading must be the left operand; after a true isAnew it would not run at all.
    return readUpTo(end) || isAnew;
}

bool CanActivity::readPage(const std::shared_ptr<const quor::qcap::File>& capture, uint64_t pageStart) {
    // If the capture has fewer records than pageStart, the end becomes pageStart and nothing is
    // read.
    const uint64_t end = std::clamp(capture->recordCount(), pageStart, pageStart + capacity);
    const bool isAnew = follow(capture, pageStart, end);
    return readUpTo(end) || isAnew;
}

/// Removes all rows and returns true if the capture is another one, or has been cleared.
bool CanActivity::follow(const std::shared_ptr<const quor::qcap::File>& capture, uint64_t start,
                         uint64_t end) {
    const uint64_t current = capture->generation();
    // A position beyond the end also means that the rows no longer belong to the requested range.
    if (capture == followed && current == generation && next <= end) return false;
    // The reset clears followed and next, so it must come before they are set.
    reset();
    followed = capture;
    generation = current;
    next = start;
    return true;
}

bool CanActivity::readUpTo(uint64_t end) {
    // True even if the filter then turns down all the new records.
    const bool hasNews = next < end;
    while (next < end) {
        const uint64_t last = std::min(next + recordsOfAReading, end);
        const quor::qcap::Span records = followed->read(next, last);
        for (size_t place = 0; place < records.size(); ++place) {
            const Record record = records[place];
            if (record.head.kind == RecordKind::Lost || !wanted.passes(record)) continue;
            if (shown.size() == capacity) shown.pop_front();
            shown.push_back(rowOf(record));
        }
        // A reading may return fewer records than requested. The missing ones count as skipped,
        // and next moves past them, so the loop ends in any case. Records that the filter turns
        // down aren't counted.
        skippedCount += last - next - records.size();
        next = last;
    }
    return hasNews;
}
