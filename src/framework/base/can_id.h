#pragma once

#include <compare>
#include <cstdint>
#include <optional>

#include "framework/base/string.h"

namespace quor {

/// Identifies a frame on a CAN bus: a standard identifier of 11 bits or an extended one of 29, with the flags
/// of its frame.
class CanId {
  public:
    static constexpr uint32_t extendedFlag = 1u << 29;
    static constexpr uint32_t remoteRequestFlag = 1u << 30;
    static constexpr uint32_t errorFlag = 1u << 31;
    static constexpr uint32_t standardMask = 0x7FF;
    static constexpr uint32_t extendedMask = 0x1FFFFFFF;

    /// The standard identifier 0.
    constexpr CanId() = default;
    constexpr explicit CanId(uint32_t bits) : value(bits) {}
    /// These functions make an identifier from the low bits of a number.
    static constexpr CanId standard(uint32_t number) { return CanId(number & standardMask); }
    static constexpr CanId extended(uint32_t number) { return CanId((number & extendedMask) | extendedFlag); }
    static constexpr CanId none() { return CanId(~0u); }

    constexpr uint32_t bits() const { return value; }
    /// Returns the identifier without flags.
    constexpr uint32_t number() const { return value & extendedMask; }
    constexpr bool isNone() const { return value == ~0u; }
    constexpr bool isExtended() const { return !isNone() && (value & extendedFlag) != 0; }
    constexpr bool isRemoteRequest() const { return !isNone() && (value & remoteRequestFlag) != 0; }
    constexpr bool isError() const { return !isNone() && (value & errorFlag) != 0; }
    /// True if a data frame can have this identifier.
    constexpr bool isValid() const {
        return (value & (remoteRequestFlag | errorFlag)) == 0 && (isExtended() || value <= standardMask);
    }

    constexpr auto operator<=>(const CanId&) const = default;

  private:
    uint32_t value = 0;
};

/// Returns "#" and hexadecimal digits: 3 for a standard identifier, and 8 for an extended one.
String formatCanIdText(CanId id);
/// Reads a text that `formatCanIdText` has written. "0x" may stand in place of the "#". An identifier with
/// more than three digits is extended.
std::optional<CanId> parseCanIdText(const String& text);

/// How identifiers are shown to users.
enum class CanIdFormat {
    Hexadecimal, ///< "0x" and 3 digits, or 8 for an extended identifier
    Decimal,
    Register, ///< shifted to the left, as CAN controllers store it
};

String formatCanId(CanId id, CanIdFormat format = CanIdFormat::Hexadecimal);

enum class CanIdKind { Standard, Extended };
/// Reads an identifier that a user has typed. The decimal format also accepts a prefix such as "0x".
std::optional<CanId> parseCanId(const String& text, CanIdKind kind,
                                CanIdFormat format = CanIdFormat::Hexadecimal);

} // namespace quor
