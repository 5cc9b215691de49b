#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "ecu/protocol/protocol_command.h"
#include "ecu/protocol/protocol_settings.h"

namespace quorcom {

using Frame = std::vector<uint8_t>;
using FrameBytes = std::span<const uint8_t>;
/// Whether a response answers a request.
using ResponseMatcher = bool (*)(FrameBytes request, FrameBytes response);

/// As much as the bytes that have come tell of a frame.
struct ParsedFrame {
    ProtocolCommand command{};
    CommandData payload{};
    uint64_t length = 0; ///< of the whole frame, with its check byte; 0 when none is recognised
};

/// Makes and reads the frames of a protocol. It keeps nothing, so that any thread may use it. This class
/// itself is that of XCP and of no protocol at all: it makes and recognises no frames.
class IProtocol {
  public:
    static const IProtocol& of(ProtocolType type);

    explicit constexpr IProtocol(uint32_t maxAddress) : highestAddress(maxAddress) {}
    virtual ~IProtocol() = default;

    uint32_t maxAddress() const { return highestAddress; }

    /// Throws an Exception for a command without a request, and for one whose size or data its frame can't
    /// tell; std::bad_any_cast where `extra` is needed and missing.
    virtual Frame encodeRequest(const ProtocolSettings&, const ProtocolCommand&) const { return {}; }
    virtual ParsedFrame parseFrame(FrameBytes) const { return {}; }
    /// Gives the transaction the frame's payload, and answers its length.
    virtual uint64_t decodeResponse(ProtocolTransaction&, FrameBytes) const { return 0; }

    virtual uint64_t responseLength(const ProtocolSettings&, const ProtocolCommand&) const { return 0; }
    virtual uint64_t requestLength(const ProtocolSettings&, const ProtocolCommand&,
                                   uint32_t /*dataLength*/) const {
        return 0;
    }
    // How many bytes have still to come.
    virtual uint64_t missingResponseBytes(const ProtocolSettings&, const ProtocolCommand&, FrameBytes) const {
        return 0;
    }
    virtual uint64_t missingRequestBytes(const ProtocolSettings&, const ProtocolCommand&, FrameBytes) const {
        return 0;
    }
    /// Null where responses can't be told apart.
    virtual ResponseMatcher responseMatcher(const ProtocolSettings&, const ProtocolCommand&) const {
        return nullptr;
    }
    /// As much of the command's size as one frame carries.
    virtual uint32_t normalizedSize(const ProtocolSettings&, const ProtocolCommand& command) const {
        return command.range.size;
    }
    virtual bool isControlCommand(const ProtocolCommand&) const { return false; }
    virtual bool usesLongFrame(const ProtocolSettings&, const ProtocolCommand&) const { return false; }

  private:
    uint32_t highestAddress;
};

} // namespace quorcom
