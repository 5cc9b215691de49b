#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "framework/base/can_id.h"
#include "setup/store/setup_item_adaptor.h"

/// The type of the number in a signal's bits.
enum class CanDataType : uint8_t { Signed, Unsigned, Float, Double };

/// The position of a signal in its CAN frame.
struct CanDbcData {
    std::string name;
    uint16_t startBit = 0; ///< the position of its least significant bit
    uint16_t length = 0;   ///< in bits
    CanDataType dataType = CanDataType::Signed;
    bool isLittleEndian = false;
    SetupItemAdaptor item; ///< the channel from which it was read

    /// Reads the signal of a channel. Returns nothing if the channel isn't received by CAN. Also reads older
    /// channels, which only store the used bytes.
    static std::optional<CanDbcData> read(const SetupItemAdaptor& source);
    /// Stores in `target` which bytes the signal uses. Displays need this if they can't read single bits.
    /// Such displays can't use bytes after the eighth. Changes belong to the caller's undo step. Throws a
    /// quor::InternalException for an unknown data type, before anything is written.
    void insertCompatibleCanMask(SetupItemAdaptor target) const;
};

/// A CAN frame and the signals that are read from it.
struct CanDbcMessage {
    quor::CanId id;
    bool isMultiplexed = false;
    uint32_t multiplexIndex = 0; ///< the value of the multiplexor in frames that contain the signals
    uint8_t multiplexStartBit = 0;
    uint8_t multiplexLength = 1;
    std::optional<uint8_t> pid;  ///< the number of an OBD-II value
    std::optional<uint8_t> rate; ///< a code of setup/model/rate_code.h
    std::vector<CanDbcData> signals;

    /// Adds the signal of a channel, and reads the other members from it. False if it isn't received by CAN.
    bool addSignal(const SetupItemAdaptor& source);
};
