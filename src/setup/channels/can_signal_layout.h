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

    /// Reads the signal of a channel. Returns nothing if the channel isn't received by CAN.
    static std::optional<CanDbcData> read(const SetupItemAdaptor& source);
    /// Stores in `target` which bytes the signal uses, for displays that can't read single bits. Changes
    /// belong to the caller's undo step.
    void insertCompatibleCanMask(SetupItemAdaptor target) const;
};

/// What an OBD-II request asks for.
struct ObdiiParameter {
    uint8_t mode = 1; ///< the service
    uint16_t pid = 0;

    auto operator<=>(const ObdiiParameter&) const = default;
};

/// A CAN frame and the signals that are read from it.
struct CanDbcMessage {
    quor::CanId id;
    bool isMultiplexed = false;
    uint32_t multiplexIndex = 0; ///< the value of the multiplexor in frames that contain the signals
    uint8_t multiplexStartBit = 0;
    uint8_t multiplexLength = 1;
    std::optional<ObdiiParameter> parameter; ///< set if the frame answers an OBD-II request
    std::optional<uint8_t> rate;             ///< a code of setup/model/rate_code.h
    std::vector<CanDbcData> signals;

    /// Adds a channel's signal, and reads the frame's settings. False if the channel isn't received by CAN.
    bool addSignal(const SetupItemAdaptor& source);
};
