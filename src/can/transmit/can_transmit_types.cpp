/*
 * Describes the types of sent signals in one constant table, and lists those that users can pick.
 * Lookups go through canTransmitTypeInfo, which answers an unknown number with a shared fallback
 * entry, so callers needn't check the result. The lists hold bare types, whose names and sizes
 * come from the table. A new type therefore needs a table entry and, to be offered, a place in one
 * of the lists. All of it is static, so the references and spans returned stay valid until the
 * program ends.
 */
#include "can/transmit/can_transmit_types.h"

#include <algorithm>

#include "framework/base/translate.h"

// Searches for the type and doesn't use it as an index, because the numbers have gaps: DoubleBE is
// number 33, but stands at index 23.
const CanTransmitTypeInfo& canTransmitTypeInfo(CanTransmitType type) {
    using enum CanTransmitType;
    using enum quor::CanEndian;
    using enum CanDataType;
    using enum CanTransmitTypeInfo::Content;
    // The last value of an entry decides how the signal behaves: Number and Truth need a channel,
    // the others don't. Boolean is Truth, so it takes a channel but is named after its type.
    // Counter and Crc have 0 bytes, as they occur only in DBC messages, where the signal has its
    // own length.
    static constexpr CanTransmitTypeInfo types[] = {
        {DoubleLE, "Double LE", 8, Little, Double, Number},
        {FloatLE, "Float LE", 4, Little, Float, Number},
        {UInt32BE, "Unsigned Int32 BE", 4, Big, Unsigned, Number},
        {UInt32LE, "Unsigned Int32 LE", 4, Little, Unsigned, Number},
        {Int32BE, "Signed Int32 BE", 4, Big, Signed, Number},
        {Int32LE, "Signed Int32 LE", 4, Little, Signed, Number},
        {UInt16BE, "Unsigned Int16 BE", 2, Big, Unsigned, Number},
        {UInt16LE, "Unsigned Int16 LE", 2, Little, Unsigned, Number},
        {Int16BE, "Signed Int16 BE", 2, Big, Signed, Number},
        {Int16LE, "Signed Int16 LE", 2, Little, Signed, Number},
        {Int8, "Signed Int8", 1, Big, Signed, Number},
        {UInt8, "Unsigned Int8", 1, Big, Unsigned, Number},
        {Hour, "Hour", 1, Big, Unsigned, Time},
        {Minutes, "Minutes", 1, Big, Unsigned, Time},
        {Seconds, "Seconds", 1, Big, Unsigned, Time},
        {MinutesAndSecondsBE, "Minutes & Seconds BE", 1, Big, Unsigned, Time},
        {MinutesAndSecondsLE, "Minutes & Seconds LE", 1, Little, Unsigned, Time},
        {SerialNumber, "Serial Number", 2, Big, Unsigned, Identity},
        {VersionText, "Version Text", 5, Big, Unsigned, Identity},
        {UInt64BE, "Unsigned Int64 BE", 8, Big, Unsigned, Number},
        {UInt64LE, "Unsigned Int64 LE", 8, Little, Unsigned, Number},
        {Int64BE, "Signed Int64 BE", 8, Big, Signed, Number},
        {Int64LE, "Signed Int64 LE", 8, Little, Signed, Number},
        {DoubleBE, "Double BE", 8, Big, Double, Number},
        {FloatBE, "Float BE", 4, Big, Float, Number},
        {Boolean, "Boolean (8 bit)", 1, Big, Unsigned, Truth},
        {Day, "Day", 1, Big, Unsigned, Date},
        {Month, "Month", 1, Big, Unsigned, Date},
        {Year, "Year", 1, Big, Unsigned, Date},
        {Hundredths, "Hundredths", 1, Big, Unsigned, Time},
        {ThousandthsBE, "Thousandths BE", 2, Big, Unsigned, Time},
        {ThousandthsLE, "Thousandths LE", 2, Little, Unsigned, Time},
        {YearSince1980, "Year Since 1980", 1, Big, Unsigned, Date},
        {SetupVersion, "Setup Version", 8, Big, Unsigned, Identity},
        {SetupName, "Setup Name", 8, Big, Unsigned, Identity},
        {Serial32, "Serial (32-bit)", 4, Big, Unsigned, Identity},
        {PcbSerial, "PCB Serial", 4, Big, Unsigned, Identity},
        {Counter, "Counter", 0, Big, Unsigned, Generated},
        {Crc, "CRC", 0, Big, Unsigned, Generated},
    };
    // 0xFFFF is not an enumerator, so this can't be mistaken for a real type. The entry doesn't
    // carry the number that was asked for: a lookup of 23 returns an info whose type is 0xFFFF.
    static constexpr CanTransmitTypeInfo undefined{
        CanTransmitType(0xFFFF), "Undefined", 0, Big, Unsigned, Unknown};
    const auto found = std::ranges::find(types, type, &CanTransmitTypeInfo::type);
    return found == std::end(types) ? undefined : *found;
}

// The table is constexpr and holds the untranslated names, so the translation happens at each
// call.
quor::String canTransmitTypeName(CanTransmitType type) {
    return quor::translate(canTransmitTypeInfo(type).name);
}

// These are exactly the types for which isFedByChannel() is true: the 18 with the content Number,
// and Boolean.
std::span<const CanTransmitType> numericCanTransmitTypes() {
    using enum CanTransmitType;
    static constexpr CanTransmitType types[] = {
        Boolean, UInt8,    Int8,     UInt16BE, UInt16LE, Int16BE,  Int16LE,  UInt32BE, UInt32LE, Int32BE,
        Int32LE, UInt64BE, UInt64LE, Int64BE,  Int64LE,  DoubleLE, DoubleBE, FloatLE,  FloatBE};
    return types;
}

// The types with the content Time, Date or Identity, grouped in that order. None of them reads a
// channel.
std::span<const CanTransmitType> specialCanTransmitTypes() {
    using enum CanTransmitType;
    static constexpr CanTransmitType types[] = {Hour,
                                                Minutes,
                                                Seconds,
                                                MinutesAndSecondsBE,
                                                MinutesAndSecondsLE,
                                                Hundredths,
                                                ThousandthsBE,
                                                ThousandthsLE,
                                                Day,
                                                Month,
                                                Year,
                                                YearSince1980,
                                                SerialNumber,
                                                Serial32,
                                                PcbSerial,
                                                VersionText,
                                                SetupVersion,
                                                SetupName};
    return types;
}

// Kept apart from the display's own values so that they can be left out for byte-aligned messages.
// With the 19 numeric and 18 special types, these two complete the 39 entries of the table.
std::span<const CanTransmitType> counterAndCrcTypes() {
    static constexpr CanTransmitType types[] = {CanTransmitType::Counter, CanTransmitType::Crc};
    return types;
}
