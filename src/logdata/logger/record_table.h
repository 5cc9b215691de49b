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

/// What a display logs, and the cycle of steps in which it does so. Whoever tells what of a setup is logged
/// asks it. It only reads the setup; see RecordTableBuilder. Its records hold items of that setup.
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
    /// How much that has a rate the logger doesn't take: a line for each port and each reason.
    quor::StringList warnings() const;
    /// Whether a source is part of that. Its handle is that of the setup's store.
    bool leavesOut(Velmora5::ItemHandle source) const { return leftOut.contains(source); }
    bool isComplete() const { return leftOut.empty(); }

    /// The time from one step to the next.
    uint16_t stepMs() const;
    /// For each step of the cycle, the ids of the records that are due, the fastest first, and `endOfStep`.
    /// Last comes `endOfTable`.
    std::vector<uint16_t> schedule() const;

    uint64_t bytesPerSecond() const;
    /// Until the memory is full; 0 when nothing is logged.
    std::chrono::seconds runTime() const;

  private:
    enum class Loss : uint8_t { Message, Signal, Port, Input }; ///< as `lossTexts` tell them

    void addCanSources(const SetupItemAdaptor& root, CanLogging canLogging);
    void addCanMessages(const CanMessageGroups& groups, unsigned bus, unsigned firstNumber);
    void addInput(const SetupItemAdaptor& source, unsigned firstId);
    /// False, and nothing changes, when its id is taken.
    bool add(LogRecord record);
    void addOrLeaveOut(LogRecord record);
    void leaveOut(const CanDbcMessage& message, Loss loss, unsigned bus);

    std::vector<LogRecord> logged;
    std::unordered_set<uint16_t> takenIds{endOfStep, endOfTable};
    std::unordered_set<Velmora5::ItemHandle> leftOut;   // sources
    std::map<std::pair<unsigned, Loss>, size_t> losses; // of each port
    const DisplayTypeInfo& type;
};
