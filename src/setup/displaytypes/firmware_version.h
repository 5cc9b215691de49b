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

    /// Returns the version at the end of a text, or nothing if there is none. Ignores all text before the
    /// first digit.
    static std::optional<FirmwareVersion> parse(std::string_view text);

    /// Ignores the separator, which `operator<` takes into account.
    bool operator==(const FirmwareVersion& other) const {
        return major == other.major && minor == other.minor;
    }
    bool operator<(const FirmwareVersion& other) const;
};
