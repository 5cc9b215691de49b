#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "framework/base/can_id.h"
#include "setup/store/setup_item_adaptor.h"

/// What the bits of a signal stand for.
enum class CanDataType : uint8_t { Signed, Unsigned, Float, Double };

/// Where a signal lies in its frame.
struct CanDbcData {
    std::string name;
    uint16_t startBit = 0; ///< of its least significant bit
    uint16_t length = 0;   ///< in bits
    CanDataType dataType = CanDataType::Signed;
    bool isLittleEndian = false;
    SetupItemAdaptor item; ///< the source from which it was read

    /// Nothing for a source that isn't received by CAN. Older sources only tell which bytes they use.
    static std::optional<CanDbcData> read(const SetupItemAdaptor& source);
    /// Tells a source which bytes it uses, for displays that know nothing finer: none beyond the eighth. In
    /// the caller's undo step. Throws a quor::InternalException, and writes nothing, for an unknown data
    /// type.
    void insertCompatibleCanMask(SetupItemAdaptor target) const;
};

/// A frame and the signals that are read from it.
struct CanDbcMessage {
    quor::CanId id;
    bool isMultiplexed = false;
    uint32_t multiplexIndex = 0; ///< the multiplexor's value in frames with the signal
    uint8_t multiplexStartBit = 0;
    uint8_t multiplexLength = 1;
    std::optional<uint8_t> pid;  ///< of a value of OBD-II
    std::optional<uint8_t> rate; ///< a code of setup/model/rate_code.h
    std::vector<CanDbcData> signals;

    /// Takes in a source, and what it tells of its frame. Whether it is received by CAN.
    bool addSignal(const SetupItemAdaptor& source);
};
