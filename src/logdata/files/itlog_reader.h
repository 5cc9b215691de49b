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

/// The header of an ITLog file, which is followed by the records.
struct ITLogHeader {
    struct Channel {
        explicit Channel(std::string fullName);

        std::string fullName;       ///< with its unit, such as "Engine Speed [rpm]"
        quor::String name, unit;    ///< its parts; the unit may be empty
        bool isTimeHigh, isTimeLow; ///< true for the channel with this half of a record's time

        quor::TaggedNumber::Tag sampleType() const {
            return isTimeHigh || isTimeLow ? quor::TaggedNumber::UInt32 : quor::TaggedNumber::Float;
        }
    };

    std::vector<Channel> channels;
    bool isBigEndian = false;
    uint16_t word = 0; ///< the meaning of this and of `trailer` is unknown; exports keep both
    std::string trailer;

    /// Throws a quor::Exception if the file isn't an ITLog file.
    static ITLogHeader read(quor::Stream& stream);
    void write(quor::Stream& stream) const;
};

/// Reads an ITLog file. Each record belongs to one time, and has four bytes for every channel. Several
/// threads may read at the same time.
class ITLogReader {
  public:
    /// Records that were read together. Each thread needs its own block.
    struct Block {
        uint64_t first = 0, count = 0;
        std::vector<uint8_t> bytes{};
    };

    /// Reads the whole file once, to find the times of its records. Throws a quor::OperationAbortedException
    /// if `stop` is requested.
    explicit ITLogReader(const quor::String& path, const std::stop_token& stop = {});

    const ITLogHeader& header() const { return fileHeader; }
    uint64_t recordCount() const { return records; }
    size_t recordSize() const { return 4 * fileHeader.channels.size(); }
    /// Returns the last record's time. The first record has the time 0.
    LogTime endTime() const { return lastTime; }
    /// Returns a record's time. Records after the end have the time of the last one.
    LogTime timeOf(uint64_t record) const;
    /// Returns the last record at or before the time, or the first record if there is none. For a time after
    /// the last record, returns `recordCount`.
    uint64_t findRecord(LogTime time) const;

    /// Reads samples of one channel into `samples`, and returns how many.
    size_t readSamples(size_t channel, SampleBlock& samples, uint64_t first, Block& block) const;
    /// Returns the bytes of a record, and of some that follow it. The record must exist.
    std::span<const uint8_t> recordsFrom(uint64_t record, Block& block) const;
    /// Returns a record's time, which is read from the record's bytes.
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
    size_t timeHigh = 0, timeLow = 0; ///< the byte offsets of the time channels in a record
    ITLogClock clock;
    LogTime lastTime = 0;
};

} // namespace qtr
