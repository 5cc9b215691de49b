#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "can/ports/can_frame.h"
#include "can/ports/capture_record.h"

// ASC traces are the texts in which CAN tools exchange what ran on a bus, a frame a line:
//
//     1.500000 1 123 Rx d 3 01 02 0A
//     3.000000 CANFD 1 Tx 00012345x 0 0 9 12 00 01 02 03 04 05 06 07 08 09 0A 0B 0 0 0 0 0 0 0 0

/// The lines that a trace begins with, dated now.
std::string ascHeader();
/// With its line feed. Empty for channel 0, and for a record that is no frame which a trace can hold.
std::string formatAscLine(const quor::qcap::Record& record, uint32_t channel);
/// As seconds with six decimals.
std::string formatAscTime(uint64_t microseconds);
/// Three hexadecimal digits, or eight and an "x".
std::string formatAscCanId(quor::CanId id);
/// Each as a space and two digits.
std::string formatAscBytes(quor::qcap::Bytes bytes);

/// What a line says about a frame.
struct AscFrame {
    uint64_t time = 0; ///< in microseconds, as the line tells it
    uint8_t channel = 0;
    bool isReceived = false;
    /// Its length is the line's, whether such a frame can have it or not.
    quor::CanFrame frame;

    bool operator==(const AscFrame&) const = default;
};

/// How identifiers and data are written.
enum class AscBase { Decimal = 10, Hexadecimal = 16 };

/// How a trace tells its numbers, unless it says otherwise.
struct AscNotation {
    AscBase base = AscBase::Hexadecimal;
    bool hasRelativeTimes = false; ///< each counts from the line before it

    bool operator==(const AscNotation&) const = default;
};

/// Nothing for any other line: comments, events, error frames and damaged ones.
std::optional<AscFrame> parseAscFrame(std::string_view line, AscBase base = AscBase::Hexadecimal);
/// Whether a line means to tell of a frame that was sent or received, be it readable or not.
bool isAscFrameLine(std::string_view line);
/// In microseconds, of a frame or any other event.
std::optional<uint64_t> parseAscTime(std::string_view line);
/// Nothing unless it is the line that tells it.
std::optional<AscNotation> parseAscNotation(std::string_view line);
