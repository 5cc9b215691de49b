#pragma once

#include <cstdint>
#include <string_view>

#include "can/ports/can_frame.h"

namespace Message {
class Record;
class RecordWriter;
} // namespace Message

// The interface between this program and a simulator host. A host is a program that runs a display's
// firmware. It is started as
//
//     DurIvov NAME FIRMWARE [--startup-delay=MILLISECONDS] --fsroot=FOLDER
//
// The environment variables JWX_MODEL_DLL and JWX_MODEL_IMAGE have the paths of a model's files. The host
// connects to the Unix-domain socket NAME (platform/local_socket.h), and sends `SharedMemory` and
// `Configuration`. Then it gets the setup, and `Start`. It ends when it gets `Goodbye` or SIGTERM.
//
// A message consists of its number (16 bits), the length of its body (32 bits), and the body. Numbers are
// little-endian, and texts end with a byte 0. Bit 29 of a CAN identifier marks an extended one.

enum class HostMessage : uint16_t {
    Goodbye = 0,          ///< both ways
    Alert = 1,            ///< from the host: u32 code, text
    SharedMemory = 2,     ///< from the host: the name of its memory, see frame_area.h
    Configuration = 3,    ///< from the host: JSON with "setup_path" and "layout", see feed/input_layout.h
    BackgroundColour = 4, ///< to the host: u32 0x00RRGGBB
    Start = 5,            ///< to the host: the setup is in place
    FileData = 6,    ///< to a host without "setup_path": u16 0, u64 offset, u16 length, bytes of the setup
    CanFrame = 7,    ///< both ways: u8 bus, u8 length, u32 identifier, 8 bytes
    SerialData = 8,  ///< both ways: u8 port, u16 length, bytes
    InputEvent = 9,  ///< to the host: u32 code, u64 a, u64 b
    Reserved32 = 10, ///< u32, ignored
    Reserved16 = 11, ///< u16, ignored
    CanFdFrame = 12, ///< both ways: u8 bus, u8 length, u8 1 to switch the bit rate, u32 identifier, 64 bytes
};

/// The codes of `InputEvent`. The code of a beacon is in the host's layout; `a` is 1 if the beacon is on,
/// otherwise 0.
namespace InputEventCode {
inline constexpr uint32_t button = 20001; ///< `a` is the button's index, `b` its value
/// A button's `a2d` in this range is the code of a second event; `a` is the button's value.
inline constexpr uint32_t firstAction = 1000;
inline constexpr uint32_t lastAction = 1999;
/// The number of an analogue input is added to this code. `a` is the raw value of the input.
inline constexpr uint32_t firstAnalogue = 9000;
inline constexpr uint32_t analogueCount = 499;
} // namespace InputEventCode

Message::RecordWriter beginHostMessage(HostMessage id);

/// Makes a message `CanFrame` or `CanFdFrame`, depending on the frame.
Message::RecordWriter writeCanMessage(uint8_t bus, const quor::CanFrame& frame);

struct HostCanFrame {
    uint8_t bus = 0;
    quor::CanFrame frame; ///< may be invalid
};

/// Reads a message `CanFrame` or `CanFdFrame`. Throws a Message::RecordExceptionRead if it is too short.
HostCanFrame readCanMessage(Message::Record& record);
