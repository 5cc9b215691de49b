#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "ecu/protocol/protocol_command.h"
#include "ecu/protocol/protocol_settings.h"

namespace quorcom {

using Frame = std::vector<uint8_t>;
using FrameBytes = std::span<const uint8_t>;
/// Returns whether a response belongs to a request.
using ResponseMatcher = bool (*)(FrameBytes request, FrameBytes response);

/// The data of a frame, as far as its bytes have been received.
struct ParsedFrame {
    ProtocolCommand command{};
    CommandData payload{};
    uint64_t length = 0; ///< the length of the whole frame with its check byte; 0 if it isn't recognised
};

/// Creates and reads the frames of a protocol. It has no state, so that any thread may use it. This base
/// class is used for XCP, and creates and recognises no frames.
class IProtocol {
  public:
    static const IProtocol& of(ProtocolType type);

    explicit constexpr IProtocol(uint32_t maxAddress) : highestAddress(maxAddress) {}
    virtual ~IProtocol() = default;

    uint32_t maxAddress() const { return highestAddress; }

    /// Throws an Exception if the command doesn't fit into a frame.
    virtual Frame encodeRequest(const ProtocolSettings&, const ProtocolCommand&) const { return {}; }
    virtual ParsedFrame parseFrame(FrameBytes) const { return {}; }
    /// Stores the payload of the frame in the transaction. Returns the length of the frame.
    virtual uint64_t decodeResponse(ProtocolTransaction&, FrameBytes) const { return 0; }

    virtual uint64_t responseLength(const ProtocolSettings&, const ProtocolCommand&) const { return 0; }
    virtual uint64_t requestLength(const ProtocolSettings&, const ProtocolCommand&,
                                   uint32_t /*dataLength*/) const {
        return 0;
    }
    virtual uint64_t missingResponseBytes(const ProtocolSettings&, const ProtocolCommand&, FrameBytes) const {
        return 0;
    }
    virtual uint64_t missingRequestBytes(const ProtocolSettings&, const ProtocolCommand&, FrameBytes) const {
        return 0;
    }
    /// Returns null if the responses can't be checked.
    virtual ResponseMatcher responseMatcher(const ProtocolSettings&, const ProtocolCommand&) const {
        return nullptr;
    }
    /// Returns how many bytes of the command one frame can transfer.
    virtual uint32_t normalizedSize(const ProtocolSettings&, const ProtocolCommand& command) const {
        return command.range.size;
    }
    virtual bool isControlCommand(const ProtocolCommand&) const { return false; }
    virtual bool usesLongFrame(const ProtocolSettings&, const ProtocolCommand&) const { return false; }

  private:
    uint32_t highestAddress;
};

} // namespace quorcom
