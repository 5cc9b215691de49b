#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <unordered_set>
#include <vector>

#include "framework/base/string_list.h"
#include "logdata/logger/can_message_groups.h"

/// What the display writes into its log in one go: a source's value, or bytes of a CAN frame.
struct LogRecord {
    enum class Kind : uint8_t {
        Input,     ///< the display knows it by its number
        CanSignal, ///< these two by a gauge that leads to their channel
        CanMessage
    };

    uint16_t id = 0;  ///< the high byte tells its kind and size, the low byte which one it is
    uint8_t rate = 0; ///< a code up to LoggerChannel::slowestRate
    Kind kind = Kind::Input;
    SetupItemAdaptor source; ///< of a message: its first one
    uint32_t byteMask = 0;   ///< of a message

    unsigned byteCount() const;
};

/// What a display logs, and the cycle of steps in which it does so. It only reads the setup; see
/// RecordTableBuilder. Its records hold items of that setup.
class RecordTable {
  public:
    static constexpr uint16_t endOfStep = 0x00FF;
    static constexpr uint16_t endOfTable = 0xFFFF;
    /// Taken for every display.
    static constexpr uint64_t logMemoryBytes = 200 * 1024 * 1024;

    /// Of the root of a setup's store.
    RecordTable(const SetupItemAdaptor& root, CanLogging canLogging);

    /// No two have the same id.
    const std::vector<LogRecord>& records() const { return logged; }
    /// One for each source that is left out because its id was taken.
    const quor::StringList& warnings() const { return leftOut; }

    /// The time from one step to the next.
    uint16_t stepMs() const;
    /// For each step of the cycle, the ids of the records that are due, the fastest first, and `endOfStep`.
    /// Last comes `endOfTable`.
    std::vector<uint16_t> schedule() const;

    uint64_t bytesPerSecond() const;
    /// Until the memory is full; 0 when nothing is logged.
    std::chrono::seconds runTime() const;

  private:
    void addCanSources(const SetupItemAdaptor& root, CanLogging canLogging);
    void addCanMessages(const CanMessageGroups& groups, unsigned bus, unsigned firstNumber);
    void addInput(const SetupItemAdaptor& source, unsigned firstId);
    void add(LogRecord record);

    std::vector<LogRecord> logged;
    std::unordered_set<uint16_t> takenIds{endOfStep, endOfTable};
    quor::StringList leftOut;
};
