/*
 * Splits versions such as "01V00" into two numbers and a separator, and orders them by value.
 */
#include "setup/displaytypes/firmware_version.h"

#include <algorithm>
#include <charconv>
#include <tuple>

#include "framework/base/characters.h"

std::optional<FirmwareVersion> FirmwareVersion::parse(std::string_view text) {
    const char* const end = text.data() + text.size();
    // Skips any prefix. Without a digit this is `end`, and `from_chars` then fails on the empty
    // range.
    const char* const firstDigit = std::find_if(text.data(), end, quor::isDigit);
    FirmwareVersion version{std::string(text)};
    const auto [afterMajor, majorError] = std::from_chars(firstDigit, end, version.major);
    if (majorError != std::errc() || afterMajor == end) return {};
    version.separator = *afterMajor;
    // `from_chars` would accept a minus sign, so the minor number must start with a digit.
    if (afterMajor + 1 == end || !quor::isDigit(afterMajor[1])) return {};
    const auto [afterMinor, minorError] = std::from_chars(afterMajor + 1, end, version.minor);
    if (minorError != std::errc() || afterMinor != end) return {};
    return version;
}

bool FirmwareVersion::operator<(const FirmwareVersion& other) const {
    // Unsigned bytes keep the order independent of whether `char` is signed.
    const auto byte = [](char character) { return static_cast<unsigned char>(character); };
    return std::tuple(major, minor, byte(separator)) <
           std::tuple(other.major, other.minor, byte(other.separator));
}
