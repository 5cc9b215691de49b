#pragma once

#include <optional>
#include <string>
#include <string_view>

/// A version as displays report it: two numbers with one character between them, such as "01V00". As optional
/// values, texts that are no version come before all that are.
struct FirmwareVersion {
    std::string text;
    int major = 0;
    int minor = 0;
    char separator = 0;

    /// What stands before the first digit is passed over; after the second number nothing may follow.
    static std::optional<FirmwareVersion> parse(std::string_view text);

    /// Versions with other separators are the same, though sorting puts them in an order.
    bool operator==(const FirmwareVersion& other) const {
        return major == other.major && minor == other.minor;
    }
    bool operator<(const FirmwareVersion& other) const;
    bool operator>(const FirmwareVersion& other) const;
};
