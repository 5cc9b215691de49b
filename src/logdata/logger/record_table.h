#pragma once

#include <chrono>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <unordered_set>
#include <utility>
#include <vector>

#include "framework/base/string_list.h"
#include "logdata/logger/can_message_groups.h"

struct DisplayTypeInfo;

/// One record in a display's log: the value of a source, or bytes of a CAN frame.
struct LogRecord {
    enum class Kind : uint8_t {
        Input,     ///< identified by its number
        CanSignal, ///< identified by a gauge, like a CanMessage
        CanMessage
    };

    uint16_t id = 0;  ///< the high byte has the kind and the size, the low byte the number
    uint8_t rate = 0; ///< a code up to LoggerChannel::slowestRate
    Kind kind = Kind::Input;
    SetupItemAdaptor source; ///< for a message, its first source
    uint32_t byteMask = 0;   ///< only for messages

    unsigned byteCount() const;
};

/// What a display logs, and when. The records refer to items of the setup.
class RecordTable {
  public:
    static constexpr uint16_t endOfStep = 0x00FF;
    static constexpr uint16_t endOfTable = 0xFFFF;
    /// The size of a display's log memory, which is assumed to be the same for all displays.
    static constexpr uint64_t logMemoryBytes = 200 * 1024 * 1024;

    /// `root` is the root of a setup's store.
    RecordTable(const SetupItemAdaptor& root, CanLogging canLogging);

    /// All records have different ids.
    const std::vector<LogRecord>& records() const { return logged; }
    /// Returns texts about sources that have a rate, but aren't logged.
    quor::StringList warnings() const;
    /// True if a source has a rate, but isn't logged. The handle must belong to the setup's store.
    bool leavesOut(Velmora5::ItemHandle source) const { return leftOut.contains(source); }
    bool isComplete() const { return leftOut.empty(); }

    /// The period of `schedule`'s steps.
    uint16_t stepMs() const;
    /// Returns the repeated steps: for each, the ids of the records that are due, the fastest first, and then
    /// `endOfStep`. The last word is `endOfTable`.
    std::vector<uint16_t> schedule() const;

    uint64_t bytesPerSecond() const;
    /// Returns the time until the memory is full; 0 if nothing is logged.
    std::chrono::seconds runTime() const;

  private:
    enum class Loss : uint8_t { Message, Signal, Port, Input }; ///< in the order of `lossTexts`

    void addCanSources(const SetupItemAdaptor& root, CanLogging canLogging);
    void addCanMessages(const CanMessageGroups& groups, unsigned bus, unsigned firstNumber);
    void addInput(const SetupItemAdaptor& source, unsigned firstId);
    /// Returns false, and changes nothing, if the record's id is taken.
    bool add(LogRecord record);
    void addOrLeaveOut(LogRecord record);
    void leaveOut(const CanDbcMessage& message, Loss loss, unsigned bus);

    std::vector<LogRecord> logged;
    std::unordered_set<uint16_t> takenIds{endOfStep, endOfTable};
    std::unordered_set<Velmora5::ItemHandle> leftOut;   // sources
    std::map<std::pair<unsigned, Loss>, size_t> losses; // counts for each port and reason
    const DisplayTypeInfo& type;
};
