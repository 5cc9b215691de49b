#pragma once

#include <optional>
#include <vector>

#include "can/transmit/can_transmit_msg.h"

struct CanTransmitImportOptions {
    /// A type of numbers, in either byte order. Nothing for the one that is usual on the port.
    std::optional<CanTransmitType> type{};
    quor::CanEndian byteOrder = quor::CanEndian::Little;
    /// New messages get the free identifiers from this one on.
    quor::CanId startingId = CanTransmitMsg::usualId;
    bool isCanFd = false;
};

/// Channels that are to be sent, a signal each.
struct CanTransmitImport {
    uint32_t port = 0;
    std::vector<quor::RCPtr<SetupItem>> channels{};
    CanTransmitImportOptions options{};
    /// The message that takes them all. Without one, as many are made as they need.
    CanTransmitMsg target{};
};

struct CanTransmitImportFrame {
    quor::CanId id{};
    std::vector<uint16_t> bytePositions{}; ///< of the next channels
    uint8_t payloadLength = 0;
};

struct CanTransmitImportPlan {
    /// Why it can't be done, for the user to read; empty when it can.
    quor::String refusal{};
    CanTransmitType type = CanTransmitType::UInt8;
    std::vector<CanTransmitImportFrame> frames{};
};

/// Floats for a model's processor, else 16 bits without a sign.
CanTransmitType usualCanTransmitType(const DisplayTypeInfo& display, uint32_t port);

/// Writes nothing.
CanTransmitImportPlan planCanTransmitChannelImport(const Setup& setup, const CanTransmitImport& import);
/// One undo step, all or nothing. Answers the messages that it has filled; throws a refusal as a
/// quor::Exception.
std::vector<CanTransmitMsg> importCanTransmitChannels(Setup& setup, const CanTransmitImport& import);
