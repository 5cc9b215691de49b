#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "setup/displaytypes/firmware_version.h"

// The language of the link. All numbers are little-endian. The PC sends a command and its payload; the
// display answers only those that ask for something. It uses a payload once it is whole.
namespace Display {

enum class Opcode : int32_t {
    SetupImage = 0,
    Firmware = 1,      ///< the name, the version, then the file
    ModelFirmware = 2, ///< an empty one erases it
    SetClock = 3,      ///< to the `ClockStamp` in the arguments
    ListLog = 9,       ///< answered with a count of 16 bits, and so many entries
    EraseLog = 11,
    ReadSourceSetup = 13, ///< answered with a length of 32 bits, and so many bytes
    ReadDeviceInfo = 14,  ///< answered with a length of 16 bits, and the record
    SourceSetup = 15,
    LogSetup = 16,
    EraseSourceSetup = 17,
    TrackDatabase = 18,
    ReadBootCodeVersion = 19, ///< answered with a version
    Reserved = 22,            ///< its payload is passed over
    ReadTrackDatabase = 25    ///< answered like `ReadSourceSetup`
};

/// Whether a display heeds the command's length.
bool takesPayload(Opcode opcode);

constexpr size_t versionLength = 5;
constexpr size_t firmwareNameLength = 8;
constexpr size_t logEntrySize = 12;

struct Command {
    static constexpr size_t size = 20;

    Opcode opcode;
    std::array<uint8_t, 12> arguments = {};
    uint32_t payloadLength = 0;

    std::string encode() const;
    /// There must be `size` bytes.
    static Command decode(std::string_view bytes);
};

/// What a display tells of itself:
///
///      0  the model, followed by the firmware's version, in 24 characters
///     24  the version, when it isn't there
///     29  the state
///     30  the serial number, 32 bits
///     34  the display type, 16 bits
///     36  the memory for a setup, 32 bits
///     40  features, 16 bits; bit 0: it keeps tracks
///     42  the CRC-32 of the last payload
struct DeviceInfo {
    enum class State : uint8_t { Ready, Busy, Refused };
    static constexpr size_t size = 46;

    std::string model = {};
    std::optional<FirmwareVersion> firmware = {};
    State state = State::Ready;
    uint32_t serialNumber = 0;
    uint16_t displayType = 0;
    uint32_t setupMemory = 0; ///< in bytes; 0 when it doesn't tell
    bool keepsTracks = false;
    uint32_t payloadCrc = 0;

    std::string encode() const;
    /// Throws an Error when bytes are missing. Further ones are passed over.
    static DeviceInfo decode(std::string_view bytes);
};

/// Goes on from the CRC of the bytes before.
uint32_t payloadCrc(std::string_view bytes, uint32_t start = 0);
/// Cut, or filled up with zeros.
std::string fixedText(std::string_view text, size_t width);
/// Up to the first zero, without white space around it.
std::string trimmedText(std::string_view field);

/// Where a display's answer to the discovery has its fields.
namespace presence {
constexpr size_t typeNameAt = 24, typeNameWidth = 32;
constexpr size_t codeAt = 56, codeWidth = 8;
constexpr size_t serialNumberAt = 64;
constexpr size_t tcpPortAt = 84;
/// The code of a display that is only simulated.
constexpr std::string_view simulatedCode = "01X00";
} // namespace presence

} // namespace Display
