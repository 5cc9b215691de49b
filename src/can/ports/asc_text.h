#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "can/ports/can_frame.h"
#include "can/ports/capture_record.h"

// ASC traces are text files in which CAN tools exchange the frames of a bus. Each frame has a line:
//
//     1.500000 1 123 Rx d 3 01 02 0A
//     3.000000 CANFD 1 Tx 00012345x 0 0 9 12 00 01 02 03 04 05 06 07 08 09 0A 0B 0 0 0 0 0 0 0 0

/// Returns the first lines of a trace, with the present date and time.
std::string ascHeader();
/// Returns the line for a record, with its line feed. Empty if the record isn't a data or remote frame.
std::string formatAscLine(const quor::qcap::Record& record, uint32_t channel);
/// Formats a time as seconds with six decimals.
std::string formatAscTime(uint64_t microseconds);
/// Formats a standard identifier as three hexadecimal digits, and an extended one as eight digits and an "x".
std::string formatAscCanId(quor::CanId id);
/// Formats each byte as a space and two hexadecimal digits.
std::string formatAscBytes(quor::qcap::Bytes bytes);

/// The frame that a line of a trace describes.
struct AscFrame {
    uint64_t time = 0; ///< in microseconds, as written in the line
    uint8_t channel = 0;
    bool isReceived = false;
    /// The frame's length isn't checked.
    quor::CanFrame frame;

    bool operator==(const AscFrame&) const = default;
};

/// The number base of identifiers and data.
enum class AscBase { Decimal = 10, Hexadecimal = 16 };

/// How a trace writes its numbers. The default values are for traces without a "base" line.
struct AscNotation {
    AscBase base = AscBase::Hexadecimal;
    bool hasRelativeTimes = false; ///< true if each time counts from the line before

    bool operator==(const AscNotation&) const = default;
};

/// Returns the frame of a line. Empty for comments, events, error frames and damaged lines.
std::optional<AscFrame> parseAscFrame(std::string_view line, AscBase base = AscBase::Hexadecimal);
/// True if a line describes a sent or received frame, even if `parseAscFrame` can't read it.
bool isAscFrameLine(std::string_view line);
/// Returns the time at the start of a line, in microseconds; empty if there is none.
std::optional<uint64_t> parseAscTime(std::string_view line);
/// Returns the notation that a "base" line sets; empty for all other lines.
std::optional<AscNotation> parseAscNotation(std::string_view line);
