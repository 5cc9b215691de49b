#pragma once

#include <cstdint>
#include <span>
#include <stop_token>
#include <string>
#include <vector>

#include "framework/serial/streams/file_stream.h"
#include "logdata/channels/sample_block.h"
#include "logdata/files/itlog_clock.h"

namespace qtr {

/// What stands before the records of an ITLog file.
struct ITLogHeader {
    struct Channel {
        explicit Channel(std::string fullName);

        std::string fullName;       ///< with the unit behind it, as in "Engine Speed [rpm]"
        quor::String name, unit;    ///< its parts; the unit may be empty
        bool isTimeHigh, isTimeLow; ///< half of the records' times

        /// Times are whole numbers, all others floating ones.
        quor::TaggedNumber::Tag sampleType() const {
            return isTimeHigh || isTimeLow ? quor::TaggedNumber::UInt32 : quor::TaggedNumber::Float;
        }
    };

    std::vector<Channel> channels;
    bool isBigEndian = false;
    uint16_t word = 0; ///< nobody knows what this and the trailer mean; copies keep them
    std::string trailer;

    /// Throws a quor::Exception for any other file.
    static ITLogHeader read(quor::Stream& stream);
    void write(quor::Stream& stream) const;
};

/// An ITLog file: records of one moment each, in which every channel has four bytes. Threads may read it at
/// once.
class ITLogReader {
  public:
    /// Records that were read together, for one thread to read on.
    struct Block {
        uint64_t first = 0, count = 0;
        std::vector<uint8_t> bytes{};
    };

    /// Reads the whole file once, for its clock. Throws a quor::Exception with the reason, as all reading
    /// does; a quor::OperationAbortedException once a stop is requested.
    explicit ITLogReader(const quor::String& path, const std::stop_token& stop = {});

    const ITLogHeader& header() const { return fileHeader; }
    uint64_t recordCount() const { return records; }
    size_t recordSize() const { return 4 * fileHeader.channels.size(); }
    /// The last record's time. That of the first is 0.
    LogTime endTime() const { return lastTime; }
    /// Behind the last record, too.
    LogTime timeOf(uint64_t record) const;
    /// The last record that isn't later than a time, or else the first; `recordCount` for a time behind the
    /// end.
    uint64_t findRecord(LogTime time) const;

    /// Fills a block of one channel's samples, and answers with how many.
    size_t readSamples(size_t channel, SampleBlock& samples, uint64_t first, Block& block) const;
    /// The bytes of an existing record, and of some that follow it.
    std::span<const uint8_t> recordsFrom(uint64_t record, Block& block) const;
    /// From the bytes of that record.
    LogTime timeIn(const uint8_t* bytes, uint64_t record) const {
        return clock.timeOf(record, stampIn(bytes));
    }

  private:
    void dropUnwrittenEnd(const std::stop_token& stop);
    void readClock(const std::stop_token& stop);
    void readAt(uint64_t record, size_t offset, void* bytes, size_t count) const;
    uint32_t wordAt(const uint8_t* bytes) const;
    uint64_t stampIn(const uint8_t* bytes) const {
        return uint64_t(wordAt(bytes + timeHigh)) << 32 | wordAt(bytes + timeLow);
    }
    uint64_t stampOf(uint64_t record) const;

    quor::FileStream stream;
    ITLogHeader fileHeader;
    int64_t dataStart = 0;
    uint64_t records = 0;
    size_t timeHigh = 0, timeLow = 0; ///< where they lie in a record
    ITLogClock clock;
    LogTime lastTime = 0;
};

} // namespace qtr
