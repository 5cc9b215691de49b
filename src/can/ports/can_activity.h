#pragma once

#include <array>
#include <deque>
#include <memory>

#include "can/ports/can_id_filter.h"

namespace quor::qcap {
class File;
}

/// The part of a capture that the user sees, as texts: the newest records of a port, or one page of a file.
class CanActivity {
  public:
    static constexpr size_t capacity = 1536; ///< the most rows, and the number of records in a page
    /// Time, direction, identifier and data.
    using Row = std::array<quor::String, 4>;
    static Row rowOf(const quor::qcap::Record& record);

    const std::deque<Row>& rows() const { return shown; }
    /// Returns how many records of a port came too fast to be shown.
    uint64_t skipped() const { return skippedCount; }
    const CanIdFilter& filter() const { return wanted; }

    /// Sets the filter for records that are read later.
    void setFilter(const CanIdFilter& filter) { wanted = filter; }
    /// Removes all rows. The next reading also adds rows for old records.
    void reset();

    // Both functions add rows for new records, and return true if the rows may have changed. The rows of
    // another capture are removed first.

    /// Reads the newest 2048 records at most, so that a busy bus costs little time.
    bool readNewest(const std::shared_ptr<const quor::qcap::File>& capture);
    bool readPage(const std::shared_ptr<const quor::qcap::File>& capture, uint64_t pageStart);

  private:
    bool follow(const std::shared_ptr<const quor::qcap::File>& capture, uint64_t start, uint64_t end);
    bool readUpTo(uint64_t end);

    std::deque<Row> shown;
    CanIdFilter wanted;
    std::shared_ptr<const quor::qcap::File> followed;
    uint64_t generation = 0;
    uint64_t next = 0;
    uint64_t skippedCount = 0;
};
