#pragma once

#include <optional>
#include <vector>

#include "can/transmit/can_transmit_msg.h"

struct CanTransmitImportOptions {
    /// The type of the new signals; empty for the port's usual type. `byteOrder` replaces its byte order.
    std::optional<CanTransmitType> type{};
    quor::CanEndian byteOrder = quor::CanEndian::Little;
    /// New messages get the first free identifiers from this one on.
    quor::CanId startingId = CanTransmitMsg::usualId;
    bool isCanFd = false;
};

/// The channels to send. Each one gets a signal.
struct CanTransmitImport {
    uint32_t port = 0;
    std::vector<quor::RCPtr<SetupItem>> channels{};
    CanTransmitImportOptions options{};
    /// The message that gets all signals. If it is empty, as many new messages are made as needed.
    CanTransmitMsg target{};
};

struct CanTransmitImportFrame {
    quor::CanId id{};
    std::vector<uint16_t> bytePositions{}; ///< the first byte of each new signal in the frame
    uint8_t payloadLength = 0;
};

struct CanTransmitImportPlan {
    /// A text that tells the user why the import is impossible; empty if it is possible.
    quor::String refusal{};
    CanTransmitType type = CanTransmitType::UInt8;
    std::vector<CanTransmitImportFrame> frames{};
};

/// Returns the default type for new signals on a port.
CanTransmitType usualCanTransmitType(const DisplayTypeInfo& display, uint32_t port);

/// Plans the import without writing to the setup.
CanTransmitImportPlan planCanTransmitChannelImport(const Setup& setup, const CanTransmitImport& import);
/// Runs the import in one undo step, and returns the messages that have got signals. If it is refused, throws
/// a quor::Exception and changes nothing.
std::vector<CanTransmitMsg> importCanTransmitChannels(Setup& setup, const CanTransmitImport& import);
