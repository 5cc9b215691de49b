#pragma once

#include <any>
#include <cstdint>

#include <boost/container/small_vector.hpp>

#include "ecu/archive/data_ref.h"

namespace quorcom {

/// The kinds of commands to an ECU and of frames from it.
enum class CommandCode : uint16_t {
    Unknown = 0,
    ErrorResponse = 1,
    Read = 2,
    Write = 3,
    Select = 4,
    ControlL = 5,
    ControlBackslash = 6,
    ControlX = 7,
    ControlH = 8,
    ControlN = 9,
    ControlJ = 10,
    LetterG = 11,
    WriteBlock = 12,
    ReadBlockG = 13,
    ReadBlockF = 14,
    LetterZ = 15,
    LetterX = 16,
    LetterS = 17,
    BlockResponse = 18, ///< has no request
    LetterY = 19,
    OtherLetterY = 20,
    Read32 = 21,
    Write32 = 22,
    Write32WithoutData = 23,
    HeaderWithData = 33, ///< this and Header are only received
    Header = 34,
    FirstFileType = 35,
    LastFileType = 37,
    Raw = 40,
};

using CommandData = boost::container::small_vector<uint8_t, 8>;

/// A request to an ECU, or the command to which a received frame belongs.
struct ProtocolCommand {
    // Values of `option`: the kind of checksum at the end of a block, or a write without a response from the
    // ECU.
    static constexpr uint8_t sumCheck = 2, crcLowByteCheck = 3, crcCheck = 4, withoutResponse = 0xFF;

    CommandCode code = CommandCode::Unknown;
    DataRef range{0, 1};
    CommandData data{};
    uint8_t option = 1;
    bool forceLongFrame = false;
    bool forceShortFrame = false; ///< takes precedence over `forceLongFrame`
    /// Commands with addresses of 32 bits need an `unsigned` here.
    std::any extra{};
};

struct ProtocolTransaction {
    ProtocolCommand request;
    CommandData responseData{};
};

} // namespace quorcom
