#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "setup/displaytypes/firmware_version.h"

// The protocol between the PC and a display. All numbers are little-endian. The PC sends a command and its
// payload. The display only answers commands that ask for data. It uses a payload only when the payload is
// complete.
namespace Display {

enum class Opcode : int32_t {
    SetupImage = 0,
    Firmware = 1,      ///< the payload is the name, the version and the file
    ModelFirmware = 2, ///< an empty payload erases it
    SetClock = 3,      ///< sets the clock to the `ClockStamp` in the arguments
    ListLog = 9,       ///< answered with a 16-bit count, and that many entries
    EraseLog = 11,
    ReadSourceSetup = 13, ///< answered with a 32-bit length, and that many bytes
    ReadDeviceInfo = 14,  ///< answered with a 16-bit length, and the record
    SourceSetup = 15,
    LogSetup = 16,
    EraseSourceSetup = 17,
    TrackDatabase = 18,
    ReadBootCodeVersion = 19, ///< answered with a version
    Reserved = 22,            ///< its payload is ignored
    ReadTrackDatabase = 25    ///< answered like `ReadSourceSetup`
};

/// True if a payload follows the command. The command holds the payload's length.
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
    /// There have to be `size` bytes.
    static Command decode(std::string_view bytes);
};

/// The record in which a display describes itself:
///
///      0  the model, followed by the firmware's version, in 24 characters
///     24  the version, if it doesn't follow the model
///     29  the state
///     30  the serial number, 32 bits
///     34  the display type, 16 bits
///     36  the memory for a setup, 32 bits
///     40  features, 16 bits; bit 0: it can store tracks
///     42  the CRC-32 of the last payload
struct DeviceInfo {
    enum class State : uint8_t { Ready, Busy, Refused };
    static constexpr size_t size = 46;

    std::string model = {};
    std::optional<FirmwareVersion> firmware = {};
    State state = State::Ready;
    uint32_t serialNumber = 0;
    uint16_t displayType = 0;
    uint32_t setupMemory = 0; ///< in bytes; 0 if the display doesn't report it
    bool keepsTracks = false;
    uint32_t payloadCrc = 0;

    std::string encode() const;
    /// Throws an Error if there are too few bytes. Additional ones are ignored.
    static DeviceInfo decode(std::string_view bytes);
};

/// Returns the CRC of a payload. If it comes in blocks, `start` is the CRC of the blocks before.
uint32_t payloadCrc(std::string_view bytes, uint32_t start = 0);
/// Returns a text cut to a width, or filled up with zeros.
std::string fixedText(std::string_view text, size_t width);
/// Returns a text up to the first zero, without white space around it.
std::string trimmedText(std::string_view field);

/// The offsets of the fields in a display's answer to the discovery.
namespace presence {
constexpr size_t typeNameAt = 24, typeNameWidth = 32;
constexpr size_t codeAt = 56, codeWidth = 8;
constexpr size_t serialNumberAt = 64;
constexpr size_t tcpPortAt = 84;
/// The code of simulated displays.
constexpr std::string_view simulatedCode = "01X00";
} // namespace presence

} // namespace Display
