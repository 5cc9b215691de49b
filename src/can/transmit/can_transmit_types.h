#pragma once

#include <cstdint>
#include <span>

#include "framework/base/can_bit_field.h"
#include "framework/base/string.h"
#include "setup/channels/can_signal_layout.h"

/// The type of a sent signal. Setups store these numbers, and may also have unknown ones.
enum class CanTransmitType : uint16_t {
    DoubleLE = 0,
    FloatLE = 1,
    UInt32BE = 2,
    UInt32LE = 3,
    Int32BE = 4,
    Int32LE = 5,
    UInt16BE = 6,
    UInt16LE = 7,
    Int16BE = 8,
    Int16LE = 9,
    Int8 = 10,
    UInt8 = 11,
    Hour = 12,
    Minutes = 13,
    Seconds = 14,
    MinutesAndSecondsBE = 15,
    MinutesAndSecondsLE = 16,
    SerialNumber = 17,
    VersionText = 18,
    UInt64BE = 19,
    UInt64LE = 20,
    Int64BE = 21,
    Int64LE = 22,
    DoubleBE = 33,
    FloatBE = 34,
    Boolean = 35,
    Day = 36,
    Month = 37,
    Year = 38,
    Hundredths = 39,
    ThousandthsBE = 40,
    ThousandthsLE = 41,
    YearSince1980 = 42,
    SetupVersion = 43,
    SetupName = 46,
    Serial32 = 48,
    PcbSerial = 49,
    Counter = 53,
    Crc = 54,
};

/// The properties of a type. Size, byte order and data type are for byte-aligned messages: DBC signals have
/// their own.
struct CanTransmitTypeInfo {
    enum class Content : uint8_t {
        Number, ///< the number of a channel
        Truth,  ///< a channel's value as true or false
        Time,
        Date,
        Identity,  ///< describes the display or its setup
        Generated, ///< computed for each frame
        Unknown
    };

    CanTransmitType type;
    const char* name;
    uint8_t byteLength;
    quor::CanEndian byteOrder;
    CanDataType dataType;
    Content content;

    bool isFedByChannel() const { return content == Content::Number || content == Content::Truth; }
    /// True if a signal of this type has the type's name, and not that of its channel.
    bool namesItsSignal() const { return content != Content::Number; }
    bool isScaledInDbc() const { return content != Content::Identity && content != Content::Generated; }
};

/// Returns the properties of a type. An unknown type is called "Undefined", and has no bytes.
const CanTransmitTypeInfo& canTransmitTypeInfo(CanTransmitType type);
/// Returns the name that the user sees.
quor::String canTransmitTypeName(CanTransmitType type);

// The types that users can choose, in the order shown.

std::span<const CanTransmitType> numericCanTransmitTypes();
/// The display's own values.
std::span<const CanTransmitType> specialCanTransmitTypes();
/// Returns the types that only DBC messages can have.
std::span<const CanTransmitType> counterAndCrcTypes();
