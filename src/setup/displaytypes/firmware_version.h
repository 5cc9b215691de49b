#pragma once

#include <optional>
#include <string>
#include <string_view>

/// A version as displays report it: two numbers with one character between them, such as "01V00".
struct FirmwareVersion {
    std::string text;
    int major = 0;
    int minor = 0;
    char separator = 0;

    /// Reads a version from the first digit to the end of a text. Returns nothing if there is none.
    static std::optional<FirmwareVersion> parse(std::string_view text);

    /// Ignores the separator, unlike `operator<`.
    bool operator==(const FirmwareVersion& other) const {
        return major == other.major && minor == other.minor;
    }
    bool operator<(const FirmwareVersion& other) const;
};
